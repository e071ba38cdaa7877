#include <QAbstractItemView>
#include <QComboBox>
#include <QLineEdit>
#include <QSignalBlocker>

#include "platform/controls/control.h"
#include "platform/drawing/native_drawing.h"

namespace {

// Tells when the list opens, so that its owner may fill it, and when it has closed.
class ComboBox : public QComboBox {
public:
    ComboBox(HWND window, QWidget* parent) : QComboBox(parent), window_(window) {}

    void showPopup() override {
        if (const Window* window = FindWindowRecord(window_)) NotifyCommand(*window, CBN_DROPDOWN);
        if (!IsWindow(window_)) return;
        QComboBox::showPopup();
        view()->window()->installEventFilter(this);
    }

    bool eventFilter(QObject* object, QEvent* event) override {
        const Window* const window = FindWindowRecord(window_);
        if (window && event->type() == QEvent::Hide && object == view()->window())
            PostMessageA(window->parent, WM_COMMAND, MAKEWPARAM(window->id, CBN_CLOSEUP),
                         reinterpret_cast<LPARAM>(window_));
        return QComboBox::eventFilter(object, event);
    }

private:
    HWND window_;
};

class ComboControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto combo = std::make_unique<ComboBox>(window.handle, parent);
        PrepareWidget(*combo);
        combo->setInsertPolicy(QComboBox::NoInsert);
        const HWND handle = window.handle;
        // The choice arrives from the open list, in the middle of Qt's own work: it is reported
        // when that is done.
        QObject::connect(combo.get(), &QComboBox::activated, [handle] {
            const Window* record = FindWindowRecord(handle);
            if (!record) return;
            PostMessageA(record->parent, WM_COMMAND, MAKEWPARAM(record->id, CBN_SELCHANGE),
                         reinterpret_cast<LPARAM>(handle));
        });
        if ((window.style & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST) {
            combo->setEditable(true);
            combo->setCompleter(nullptr);
            PrepareWidget(*combo->lineEdit());
        }
        return combo.release();
    }

    // The height given counts the open list; the closed box has its own.
    QSize Fit(const Window& window, QSize size) const override {
        if (!window.widget) return size;
        const int closed = window.widget->sizeHint().height();
        return {size.width(), size.height() > closed * 3 / 2 ? closed : size.height()};
    }

    HWND KeyWindow(const Window& window) const override {
        return window.children.empty() ? window.handle : window.children.front();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* combo = WidgetAs<QComboBox>(window);
        if (!combo) return Control::Handle(window, message, wParam, lParam);
        const auto* text = reinterpret_cast<const char*>(lParam);
        const auto index = static_cast<int>(wParam);
        const bool exists = index >= 0 && index < combo->count();
        switch (message) {
            case WM_CREATE:
                if (combo->isEditable()) CreateEditPart(window, *combo);
                return 0;
            case WM_SETTEXT:
                if (combo->isEditable()) combo->setEditText(QString::fromUtf8(text));
                return combo->isEditable();
            case WM_GETTEXT:
                return CopyText(combo->currentText().toStdString(), reinterpret_cast<char*>(lParam),
                                index);
            case WM_GETTEXTLENGTH:
                return combo->currentText().toUtf8().size();
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS | DLGC_WANTCHARS;
            case WM_COMMAND:
                return ReportEditPart(window, HIWORD(wParam));
            case WM_SETFOCUS:
                NotifyCommand(window, CBN_SETFOCUS);
                return 0;
            case WM_KILLFOCUS:
                NotifyCommand(window, CBN_KILLFOCUS);
                return 0;
            case CB_ADDSTRING:
                return Insert(
                    *combo, (window.style & CBS_SORT) ? SortedPlace(*combo, text) : combo->count(),
                    text);
            case CB_INSERTSTRING:
                if (index != -1 && (index < 0 || index > combo->count())) return CB_ERR;
                return Insert(*combo, index == -1 ? combo->count() : index, text);
            case CB_DELETESTRING:
                if (!exists) return CB_ERR;
                Remove(*combo, index);
                return combo->count();
            case CB_RESETCONTENT: {
                const QSignalBlocker quiet(combo);
                combo->clear();
                return 0;
            }
            case CB_GETCOUNT:
                return combo->count();
            case CB_GETCURSEL:
                return combo->currentIndex();
            case CB_SETCURSEL: {
                const QSignalBlocker quiet(combo);
                combo->setCurrentIndex(exists ? index : -1);
                return exists ? index : CB_ERR;
            }
            case CB_GETLBTEXT:
                return exists ? GiveText(combo->itemText(index), lParam) : CB_ERR;
            case CB_GETLBTEXTLEN:
                return exists ? combo->itemText(index).toUtf8().size() : CB_ERR;
            case CB_FINDSTRING:
                return Find(*combo, index, text, Qt::MatchStartsWith);
            case CB_FINDSTRINGEXACT:
                return Find(*combo, index, text, Qt::MatchFixedString);
            case CB_GETITEMDATA:
                return exists ? static_cast<LRESULT>(combo->itemData(index).toLongLong()) : CB_ERR;
            case CB_SETITEMDATA:
                if (!exists) return CB_ERR;
                combo->setItemData(index, QVariant::fromValue<qlonglong>(lParam));
                return 0;
            case CB_SETITEMBITMAP: {
                if (!exists) return CB_ERR;
                const QPixmap picture = NativePixmap(reinterpret_cast<HBITMAP>(lParam));
                combo->setIconSize(picture.deviceIndependentSize().toSize());
                combo->setItemIcon(index, QIcon(picture));
                return TRUE;
            }
            case CB_SHOWDROPDOWN:
                wParam ? combo->showPopup() : combo->hidePopup();
                return TRUE;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesWheel() const override { return false; }

private:
    static void CreateEditPart(const Window& window, const QComboBox& combo) {
        const QRect place = combo.lineEdit()->geometry();
        CreateWindowExA(0, "EDIT", "", WS_CHILD | WS_VISIBLE, place.x(), place.y(), place.width(),
                        place.height(), window.handle, ChildId(1001), nullptr, nullptr);
    }

    static LRESULT ReportEditPart(const Window& window, int code) {
        if (code == EN_SETFOCUS) return NotifyCommand(window, CBN_SETFOCUS);
        if (code == EN_KILLFOCUS) return NotifyCommand(window, CBN_KILLFOCUS);
        if (code == EN_CHANGE) return NotifyCommand(window, CBN_EDITCHANGE);
        return 0;
    }

    // Qt chooses the first item by itself; here nothing is chosen until someone does.
    static LRESULT Insert(QComboBox& combo, int place, const char* text) {
        const QSignalBlocker quiet(combo);
        const int chosen = combo.currentIndex();
        const QString typed = combo.isEditable() ? combo.currentText() : QString();
        combo.insertItem(place, QString::fromUtf8(text));
        combo.setCurrentIndex(chosen >= place ? chosen + 1 : chosen);
        if (combo.isEditable()) combo.setEditText(typed);
        return place;
    }

    static void Remove(QComboBox& combo, int index) {
        const QSignalBlocker quiet(combo);
        const int chosen = combo.currentIndex();
        combo.removeItem(index);
        if (chosen == index) combo.setCurrentIndex(-1);
    }

    static int SortedPlace(const QComboBox& combo, const char* text) {
        const QString added = QString::fromUtf8(text);
        int place = 0;
        while (place < combo.count() &&
               combo.itemText(place).compare(added, Qt::CaseInsensitive) <= 0) {
            ++place;
        }
        return place;
    }

    // Looks behind the given item first, then from the top.
    static LRESULT Find(const QComboBox& combo, int after, const char* text, Qt::MatchFlag how) {
        const QString wanted = QString::fromUtf8(text);
        for (int step = 1; step <= combo.count(); ++step) {
            const int index = (std::max(after, -1) + step) % combo.count();
            const QString item = combo.itemText(index);
            const bool found = how == Qt::MatchStartsWith
                                   ? item.startsWith(wanted, Qt::CaseInsensitive)
                                   : item.compare(wanted, Qt::CaseInsensitive) == 0;
            if (found) return index;
        }
        return CB_ERR;
    }
};

}  // namespace

std::unique_ptr<Control> MakeComboBox() {
    return std::make_unique<ComboControl>();
}

BOOL GetComboBoxInfo(HWND handle, COMBOBOXINFO* info) {
    const Window* window = FindWindowRecord(handle);
    const auto* combo = window ? WidgetAs<QComboBox>(*window) : nullptr;
    if (!combo || !info) return FALSE;
    info->hwndCombo = handle;
    info->hwndItem = window->children.empty() ? nullptr : window->children.front();
    return TRUE;
}
