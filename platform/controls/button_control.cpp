/*
 * Turns the button styles of Windows into Qt widgets: group boxes, check boxes, options and push
 * buttons. The type bits in window.style choose the widget in CreateWidget and steer Handle and
 * Clicked afterwards. Messages set or read the widget's state, while a click in Qt arrives at
 * Clicked, which settles the check state by type and then notifies the owner. Setting a check by
 * message sends no notification.
 */
#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

#include "platform/controls/control.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/icon.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/dialogs.h"

namespace {

// Room that a picture leaves for the button's edge.
constexpr int kEdge = 4;

DWORD TypeOf(const Window& window) {
    return window.style & BS_TYPEMASK;
}
bool IsOption(DWORD type) {
    return type == BS_RADIOBUTTON || type == BS_AUTORADIOBUTTON;
}
bool IsCheck(DWORD type) {
    return type == BS_CHECKBOX || type == BS_AUTOCHECKBOX || type == BS_AUTO3STATE;
}

bool LooksLikeButton(const Window& window) {
    // BS_PUSHBUTTON is 0 and BS_DEFPUSHBUTTON 1, so the comparison covers both plain kinds. Check
    // boxes and options count only with BS_PUSHLIKE.
    return TypeOf(window) <= BS_DEFPUSHBUTTON || (window.style & BS_PUSHLIKE) != 0;
}

// Of the options from one start of a group to the next only one is chosen.
void UncheckOthers(const Window& window) {
    HWND other = window.handle;
    while (true) {
        // The search goes round the group, so coming back to the starting window ends the loop.
        other = GetNextDlgGroupItem(window.parent, other, FALSE);
        if (!other || other == window.handle) return;
        SendMessageA(other, BM_SETCHECK, BST_UNCHECKED, 0);
    }
}

class ButtonControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        const DWORD type = TypeOf(window);
        if (type == BS_GROUPBOX) {
            auto group = std::make_unique<QGroupBox>(QString::fromUtf8(window.text), parent);
            // A group box returns before any signal is connected. It is no QAbstractButton either,
            // so the button pointer in Handle is null for it.
            group->setAttribute(Qt::WA_NoMousePropagation);
            // What it surrounds lies above it.
            group->lower();
            return group.release();
        }
        std::unique_ptr<QAbstractButton> button;
        // Check boxes and options with this style become checkable push buttons, yet Clicked still
        // treats them by their type.
        const bool is_push_like = (window.style & BS_PUSHLIKE) != 0;
        if (IsCheck(type) && !is_push_like) {
            auto box = std::make_unique<QCheckBox>(parent);
            box->setTristate(type == BS_AUTO3STATE);
            button = std::move(box);
        } else if (IsOption(type) && !is_push_like) {
            button = std::make_unique<QRadioButton>(parent);
            // Qt would make all options under one parent exclude each other. Several groups can
            // share a dialog, so UncheckOthers does this by group instead.
            button->setAutoExclusive(false);
        } else {
            auto push = std::make_unique<QPushButton>(parent);
            // Otherwise Qt would move the default mark with the focus by itself, in conflict with
            // ShowWhatEnterPresses.
            push->setAutoDefault(false);
            push->setDefault(type == BS_DEFPUSHBUTTON);
            push->setCheckable(is_push_like);
            button = std::move(push);
        }
        PrepareWidget(*button);
        SetText(*button, window);
        const HWND handle = window.handle;
        // The handle is captured rather than the record, which may no longer exist when the click
        // comes.
        QObject::connect(button.get(), &QAbstractButton::clicked, [handle] { Clicked(handle); });
        // The look of an owner-drawn button depends on whether it is held down, so both changes
        // need a new drawing.
        const auto redraw = [handle] { InvalidateRect(handle, nullptr, FALSE); };
        QObject::connect(button.get(), &QAbstractButton::pressed, redraw);
        QObject::connect(button.get(), &QAbstractButton::released, redraw);
        return button.release();
    }

    bool IsOwnerDrawn(const Window& window) const override {
        return TypeOf(window) == BS_OWNERDRAW;
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        const DWORD type = TypeOf(window);
        auto* button = WidgetAs<QAbstractButton>(window);
        switch (message) {
            case WM_SETTEXT:
                window.text = reinterpret_cast<const char*>(lParam);
                if (button) SetText(*button, window);
                if (auto* group = WidgetAs<QGroupBox>(window)) {
                    group->setTitle(QString::fromUtf8(window.text));
                }
                return TRUE;
            case WM_NCHITTEST:
                // Lets the mouse reach the controls that the box surrounds.
                return type == BS_GROUPBOX ? HTTRANSPARENT : HTCLIENT;
            case WM_GETDLGCODE:
                return DialogCode(type, button);
            case BM_CLICK:
                // Goes through the same signal as a user's click, so the owner is notified too. Qt
                // ignores it on a disabled button.
                if (button) button->click();
                return 0;
            case BM_GETCHECK:
                return button ? CheckOf(*button) : static_cast<LRESULT>(BST_UNCHECKED);
            case BM_SETCHECK:
                if (button) SetCheck(*button, static_cast<UINT>(wParam), type == BS_AUTO3STATE);
                return 0;
            case BM_SETSTYLE:
                // Replaces the type bits and keeps the other style flags. The widget stays the
                // same, but later messages go by the new type.
                window.style =
                    (window.style & ~BS_TYPEMASK) | (static_cast<DWORD>(wParam) & BS_TYPEMASK);
                if (auto* push = WidgetAs<QPushButton>(window)) {
                    push->setDefault((wParam & BS_TYPEMASK) == BS_DEFPUSHBUTTON);
                }
                return 0;
            case BM_GETIMAGE:
                // Asking for an icon while a bitmap is set, or the other way round, gives 0.
                return wParam == image_kind_ ? image_ : 0;
            case BM_SETIMAGE:
                return SetImage(window, static_cast<UINT>(wParam), lParam);
            case WM_SETFOCUS:
            case WM_KILLFOCUS:
                // Goes on into WM_ENABLE on purpose: an owner-drawn button also shows its focus,
                // so it is redrawn in these cases too.
                ShowWhatEnterPresses(window, message == WM_SETFOCUS);
                [[fallthrough]];
            case WM_ENABLE:
                if (type == BS_OWNERDRAW) InvalidateRect(window.handle, nullptr, FALSE);
                return 0;
            case WM_LBUTTONUP: {
                // The window may be destroyed during PlayBack, so the handle is copied first and
                // the record looked up again before notifying.
                const HWND handle = window.handle;
                PlayBack(handle, message);
                if (const Window* const left = FindWindowRecord(handle))
                    NotifyCommand(*left, BN_UNPUSHED);
                return 0;
            }
            case WM_PAINT:
                if (type != BS_OWNERDRAW || !button) break;
                DrawByOwner(window, *button);
                return 0;
            default:
                break;
        }
        return Control::Handle(window, message, wParam, lParam);
    }

protected:
    // A question that came up on the way must not keep anyone from leaving.
    void PressWasInterrupted(Window& window) override {
        auto* button = WidgetAs<QAbstractButton>(window);
        // Applies to the Cancel button alone; other interrupted presses stay without effect.
        if (button && window.id == IDCANCEL && button->isVisible()) button->click();
    }

private:
    static void Clicked(HWND handle) {
        Window* window = FindWindowRecord(handle);
        auto* button = window ? WidgetAs<QAbstractButton>(*window) : nullptr;
        if (!button) return;
        const DWORD type = TypeOf(*window);
        // A click leads out of the third state, and only some boxes have it again.
        if (type == BS_AUTOCHECKBOX) SetCheck(*button, static_cast<UINT>(CheckOf(*button)), false);
        if (type == BS_AUTORADIOBUTTON) {
            // Qt has already toggled the option, and without automatic exclusion a second click
            // would have switched it off. A chosen option must stay chosen.
            button->setChecked(true);
            UncheckOthers(*window);
        } else if (type == BS_CHECKBOX || type == BS_RADIOBUTTON) {
            // Takes back Qt's toggle: a box that was off is off again when BN_CLICKED arrives, and
            // changes only if the owner sends BM_SETCHECK.
            button->setChecked(!button->isChecked());  // its owner decides
        }
        // Comes last, so an owner that asks for the check state gets the settled one. The owner
        // may also destroy the window here, so nothing may use it afterwards.
        NotifyCommand(*window, BN_CLICKED);
    }

    // A button that shows only a picture tells its text as a tip.
    static void SetText(QAbstractButton& button, const Window& window) {
        const QString text = QString::fromUtf8(window.text);
        if ((window.style & (BS_ICON | BS_BITMAP)) != 0 && LooksLikeButton(window)) {
            button.setToolTip(text);
            button.setAccessibleName(text);
            return;
        }
        button.setText(text);
        // The dialog acts on the marked letter, after the field left behind has been read.
        button.setShortcut(QKeySequence());
    }

    // Enter presses the button that has the focus, else the dialog's own default.
    static void ShowWhatEnterPresses(const Window& window, bool has_focus) {
        const Window* dialog = FindWindowRecord(GetAncestor(window.handle, GA_ROOT));
        auto* button = WidgetAs<QPushButton>(window);
        // Leaves out check boxes, options, push-like ones and windows that aren't in a dialog.
        if (!button || button->isCheckable() || !dialog || !dialog->dialog) return;
        const HWND usual = GetDlgItem(dialog->handle, dialog->dialog->default_button);
        const Window* usual_window = FindWindowRecord(usual);
        // The usual default needs no change: the button losing the focus has already given the
        // mark back. Going from one button to another, the first returns it and the second then
        // takes it.
        if (usual == window.handle) return;
        button->setDefault(has_focus);
        auto* usual_button = usual_window ? WidgetAs<QPushButton>(*usual_window) : nullptr;
        if (usual_button) usual_button->setDefault(!has_focus);
    }

    static LRESULT DialogCode(DWORD type, const QAbstractButton* button) {
        if (type == BS_GROUPBOX) return DLGC_STATIC;
        if (IsOption(type)) return DLGC_BUTTON | DLGC_RADIOBUTTON;
        const auto* push = qobject_cast<const QPushButton*>(button);
        if (!push) return DLGC_BUTTON;
        return DLGC_BUTTON | (push->isDefault() ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
    }

    static LRESULT CheckOf(const QAbstractButton& button) {
        const auto* box = qobject_cast<const QCheckBox*>(&button);
        // Asked first, since isChecked can't tell the third state from a full check.
        if (box && box->checkState() == Qt::PartiallyChecked) return BST_INDETERMINATE;
        return button.isChecked() ? BST_CHECKED : BST_UNCHECKED;
    }

    static void SetCheck(QAbstractButton& button, UINT check, bool has_third_state) {
        if (auto* box = qobject_cast<QCheckBox*>(&button)) {
            // Qt switches the third state on by itself when a box is set to partially checked,
            // which is why Clicked calls this again for BS_AUTOCHECKBOX.
            box->setTristate(has_third_state);
            constexpr Qt::CheckState kStates[] = {Qt::Unchecked, Qt::Checked, Qt::PartiallyChecked};
            // The table follows the values of BST_UNCHECKED, BST_CHECKED and BST_INDETERMINATE, 0
            // to 2. Anything larger is taken as 2 to stay inside it.
            box->setCheckState(kStates[std::min(check, 2U)]);
            return;
        }
        // A plain push button has no check state to set. For options and push-like buttons, any
        // value but BST_UNCHECKED counts as checked.
        if (check != BST_UNCHECKED && !button.isCheckable()) return;
        button.setChecked(check != BST_UNCHECKED);
    }

    LRESULT SetImage(Window& window, UINT kind, LPARAM image) {
        // The sender gets the previous image back, even when there is no widget. The control
        // doesn't free images.
        const LPARAM previous = image_;
        image_ = image;
        image_kind_ = kind;
        auto* button = WidgetAs<QAbstractButton>(window);
        if (!button) return previous;
        // A button of 40 by 24 leaves 32 by 16 for the picture. One smaller than both edges would
        // give a negative size, so at least 1 by 1 remains.
        const QSize room = (button->size() - QSize(2 * kEdge, 2 * kEdge)).expandedTo(QSize(1, 1));
        if (kind == IMAGE_ICON) {
            const auto icon = reinterpret_cast<HICON>(image);
            // Taking the image away passes a null icon, which has no size to ask for.
            const SIZE size = icon ? GetIconSize(icon) : SIZE{16, 16};
            button->setIcon(NativeIcon(icon));
            button->setIconSize(QSize(size.cx, size.cy).boundedTo(room));
        } else {
            const QPixmap picture = NativePixmap(reinterpret_cast<HBITMAP>(image));
            button->setIcon(QIcon(picture));
            button->setIconSize(picture.deviceIndependentSize().toSize().boundedTo(room));
        }
        return previous;
    }

    static void DrawByOwner(Window& window, const QAbstractButton& button) {
        PAINTSTRUCT paint;
        const HDC context = BeginPaint(window.handle, &paint);
        DRAWITEMSTRUCT item;
        item.CtlType = ODT_BUTTON;
        item.CtlID = static_cast<UINT>(window.id);
        item.hwndItem = window.handle;
        item.hDC = context;
        GetClientRect(window.handle, &item.rcItem);
        if (button.isDown()) item.itemState |= ODS_SELECTED;
        if (!button.isEnabled()) item.itemState |= ODS_DISABLED;
        if (GetFocus() == window.handle) item.itemState |= ODS_FOCUS;
        // The owner draws during this call. The context and the item are valid only until it
        // returns, as EndPaint follows and the item is local.
        SendMessageA(window.parent, WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        EndPaint(window.handle, &paint);
    }

    LPARAM image_ = 0;
    UINT image_kind_ = IMAGE_BITMAP;
};

}  // namespace

std::unique_ptr<Control> MakeButton() {
    return std::make_unique<ButtonControl>();
}
