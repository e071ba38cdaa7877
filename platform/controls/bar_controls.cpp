/*
 * Builds status bars, toolbars and tooltips that are driven by Windows messages but drawn by Qt
 * widgets. CreateWidget makes the widget, and Handle turns each message into calls on it, leaving
 * the rest to Control. In the other direction, toolbar clicks and tip requests are sent to the
 * parent window as WM_COMMAND and WM_NOTIFY. Callbacks keep a window handle and look its record up
 * when they run, since the window may be gone by then.
 */
#include <QAction>
#include <QHelpEvent>
#include <QLabel>
#include <QStatusBar>
#include <QToolBar>
#include <QToolTip>
#include <vector>

#include "platform/controls/control.h"
#include "platform/drawing/native_drawing.h"
#include "platform/system/resources.h"

namespace {

// A status bar whose lower edge stays on the lower edge of its parent when its own height changes.
class StatusBarWidget : public QStatusBar {
public:
    using QStatusBar::QStatusBar;

protected:
    // Its texts may make it higher.
    void resizeEvent(QResizeEvent* event) override {
        QStatusBar::resizeEvent(event);
        // In a parent 600 high, a bar that grows from 22 to 30 moves up from 578 to 570. Moving
        // doesn't resize, so this doesn't call itself again.
        if (const QWidget* parent = parentWidget()) move(0, parent->height() - height());
    }
};

// Stands at the bottom of its parent, whatever size it is told.
class StatusBarControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto bar = std::make_unique<StatusBarWidget>(parent);
        // Keeps mouse events that the bar ignores from going on to the parent widget as if they
        // had happened there.
        bar->setAttribute(Qt::WA_NoMousePropagation);
        // Whatever colour the window behind it has.
        bar->setAutoFillBackground(true);
        bar->setSizeGripEnabled(window.style & SBARS_SIZEGRIP);
        // One part across the whole width, so that part 0 can take a text before any SB_SETPARTS.
        SetParts(*bar, {-1});
        return bar.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* bar = WidgetAs<QStatusBar>(window);
        if (!bar) return Control::Handle(window, message, wParam, lParam);
        // SB_SETTEXTA carries drawing flags above the low byte, so only that byte is the part.
        // SB_SETPARTS uses the whole wParam as its count instead.
        const std::size_t part = wParam & 0xff;
        switch (message) {
            case WM_CREATE:
            case WM_SIZE:
                // The size in the message is ignored; Dock works it out from the parent and the
                // size hint.
                Dock(*bar);
                return 0;
            case WM_GETDLGCODE:
                return DLGC_STATIC;
            case SB_SETPARTS: {
                const auto* edges = reinterpret_cast<const int*>(lParam);
                SetParts(*bar, std::vector<int>(edges, edges + wParam));
                // New labels can change the height that the bar asks for.
                Dock(*bar);
                return TRUE;
            }
            case SB_SETTEXTA:
                if (part >= labels_.size()) return FALSE;
                labels_[part]->setText(QString::fromUtf8(reinterpret_cast<const char*>(lParam)));
                return TRUE;
            case SB_GETTEXTA:
                // A part that doesn't exist gives a length of 0.
                return part < labels_.size() ? GiveText(labels_[part]->text(), lParam) : 0;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesFocus() const override { return false; }

private:
    static void Dock(QStatusBar& bar) {
        const QWidget* parent = bar.parentWidget();
        if (!parent) return;
        const int height = bar.sizeHint().height();
        bar.setGeometry(0, parent->height() - height, parent->width(), height);
    }

    // The numbers are right edges; -1 reaches to the end.
    void SetParts(QStatusBar& bar, const std::vector<int>& edges) {
        // Texts are carried over by position, so changing the widths doesn't blank the parts that
        // remain.
        std::vector<QString> texts;
        for (QLabel* label : labels_) {
            texts.push_back(label->text());
            bar.removeWidget(label);
            // removeWidget only hides a label. Deleting it later lets events still under way for
            // it finish.
            label->deleteLater();
        }
        labels_.clear();
        int left = 0;
        for (const int edge : edges) {
            auto label = std::make_unique<QLabel>();
            // Keeps Qt from reading a text with angle brackets as markup.
            label->setTextFormat(Qt::PlainText);
            label->setContentsMargins(4, 0, 4, 0);
            const bool fills = edge < 0;
            // The 6 allows for margins between parts: edges 100, 250 and -1 give widths of 94 and
            // 144 and a last part that stretches. A part narrower than that gets 0, not a negative
            // width.
            if (!fills) label->setFixedWidth(std::max(0, edge - left - 6));
            // The size of labels_ is the place of the label being made, as it is added just below.
            // Parts beyond the old count start empty.
            if (labels_.size() < texts.size()) label->setText(texts[labels_.size()]);
            labels_.push_back(label.get());
            // From here the bar owns the label; labels_ only points to it and has to be cleared
            // whenever the labels are replaced.
            bar.addWidget(label.release(), fills ? 1 : 0);
            left = edge;
        }
    }

    std::vector<QLabel*> labels_;
};

// Asks the owner for a button's tip when it is about to show.
class ToolbarWidget : public QToolBar {
public:
    ToolbarWidget(HWND window, QWidget* parent) : QToolBar(parent), window_(window) {}

protected:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() != QEvent::ToolTip) return QToolBar::eventFilter(object, event);
        const auto* help = static_cast<const QHelpEvent*>(event);
        const auto* button = qobject_cast<QWidget*>(object);
        // The position in the event is relative to the button, so the global one is mapped into
        // the bar to find the action.
        const QAction* action = actionAt(mapFromGlobal(help->globalPos()));
        const Window* window = FindWindowRecord(window_);
        // Returning true stops the event even without a tip, else Qt would show the action's own
        // text.
        if (!action || !button || !window) return true;
        NMTTDISPINFOA request;
        request.hdr.hwndFrom = window_;
        request.hdr.idFrom = static_cast<std::uintptr_t>(action->data().toInt());
        request.hdr.code = TTN_GETDISPINFO;
        // The owner can write into this buffer or point lpszText elsewhere; TextOf follows the
        // pointer in both cases.
        request.lpszText = request.szText;
        SendMessageA(window->parent, WM_NOTIFY, request.hdr.idFrom,
                     reinterpret_cast<LPARAM>(&request));
        // An empty text hides a tip that is still showing.
        QToolTip::showText(help->globalPos(), TextOf(request));
        return true;
    }

    void actionEvent(QActionEvent* event) override {
        // The base class makes the button for the action, so it has to run before widgetForAction
        // can find one.
        QToolBar::actionEvent(event);
        if (event->type() != QEvent::ActionAdded) return;
        if (QWidget* button = widgetForAction(event->action())) {
            PrepareWidget(*button);
            // Clicking a tool button leaves the focus where it was, such as in a field being
            // edited.
            button->setFocusPolicy(Qt::NoFocus);
            button->installEventFilter(this);
        }
    }

private:
    static QString TextOf(const NMTTDISPINFOA& request) {
        if (!request.hinst) return QString::fromUtf8(request.lpszText);
        // With hinst set, lpszText is no address but a string's resource number stored in the
        // pointer.
        const auto id = static_cast<int>(reinterpret_cast<std::intptr_t>(request.lpszText));
        return QString::fromStdString(LoadString(id));
    }

    HWND window_;
};

// Images and button size are remembered here and applied again whenever buttons are added, so
// these messages may come in any order. An action carries its command number as data and its place
// in the image list as a property.
class ToolbarControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto bar = std::make_unique<ToolbarWidget>(window.handle, parent);
        bar->setAttribute(Qt::WA_NoMousePropagation);
        // Whatever colour the window behind it has.
        bar->setAutoFillBackground(true);
        bar->setMovable(false);
        bar->setContextMenuPolicy(Qt::PreventContextMenu);
        const HWND handle = window.handle;
        // Qt sends this signal for clicks but not for setChecked, so TB_CHECKBUTTON doesn't send a
        // command back to the owner.
        QObject::connect(bar.get(), &QToolBar::actionTriggered, [handle](const QAction* action) {
            const Window* record = FindWindowRecord(handle);
            if (!record) return;
            SendMessageA(record->parent, WM_COMMAND, MAKEWPARAM(action->data().toInt(), 0),
                         reinterpret_cast<LPARAM>(handle));
        });
        return bar.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* bar = WidgetAs<QToolBar>(window);
        if (!bar) return Control::Handle(window, message, wParam, lParam);
        // Only the messages about a single button carry a command in wParam; the others don't use
        // this result.
        QAction* action = Find(*bar, static_cast<int>(wParam));
        switch (message) {
            case WM_SIZE:
            case TB_AUTOSIZE:
                Dock(*bar);
                return 0;
            case TB_BUTTONSTRUCTSIZE:
                return 0;
            case TB_SETBITMAPSIZE:
                bar->setIconSize({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
                return TRUE;
            case TB_SETBUTTONSIZE:
                button_size_ = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
                ApplyButtonSize(*bar);
                return TRUE;
            case TB_SETIMAGELIST: {
                // The previous list goes back to the sender, as the message promises. The control
                // keeps just the handle and frees neither list.
                const LPARAM previous = images_;
                images_ = lParam;
                ApplyImages(*bar);
                return previous;
            }
            case TB_ADDBUTTONSA:
                for (std::size_t index = 0; index < wParam; ++index) {
                    Add(*bar, reinterpret_cast<const TBBUTTON*>(lParam)[index]);
                }
                // Buttons just added have neither icon nor fixed size until the remembered ones
                // are applied.
                ApplyImages(*bar);
                ApplyButtonSize(*bar);
                return TRUE;
            case TB_BUTTONCOUNT:
                // Separators are actions too and are counted.
                return bar->actions().size();
            case TB_ENABLEBUTTON:
                if (action) action->setEnabled(LOWORD(static_cast<std::uintptr_t>(lParam)) != 0);
                return action != nullptr;
            case TB_CHECKBUTTON:
                // An action has to be checkable to show as checked, so a button added without
                // TBSTYLE_CHECK becomes checkable here first.
                if (action) action->setCheckable(true);
                if (action) action->setChecked(LOWORD(static_cast<std::uintptr_t>(lParam)) != 0);
                return action != nullptr;
            case TB_ISBUTTONENABLED:
                return action && action->isEnabled();
            case TB_ISBUTTONCHECKED:
                return action && action->isChecked();
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesFocus() const override { return false; }

private:
    static constexpr const char* kPicture = "picture";

    static QAction* Find(const QToolBar& bar, int command) {
        for (QAction* action : bar.actions()) {
            // A separator has no data, which reads as 0, so without this test command 0 could find
            // one.
            if (!action->isSeparator() && action->data().toInt() == command) return action;
        }
        return nullptr;
    }

    static void Add(QToolBar& bar, const TBBUTTON& button) {
        if (button.fsStyle & TBSTYLE_SEP) {
            bar.addSeparator();
            return;
        }
        QAction* action = bar.addAction(QString::fromUtf8(button.iString));
        action->setData(button.idCommand);
        action->setProperty(kPicture, button.iBitmap);
        action->setEnabled(button.fsState & TBSTATE_ENABLED);
        action->setVisible(!(button.fsState & TBSTATE_HIDDEN));
        action->setCheckable(button.fsStyle & TBSTYLE_CHECK);
        action->setChecked(button.fsState & TBSTATE_CHECKED);
    }

    void ApplyImages(const QToolBar& bar) const {
        const auto icons = NativeImages(reinterpret_cast<HIMAGELIST>(images_));
        for (QAction* action : bar.actions()) {
            const auto place = static_cast<std::size_t>(action->property(kPicture).toInt());
            // A negative picture number turns into a huge place and fails the range test, so such
            // a button keeps its text without an icon.
            if (!action->isSeparator() && place < icons.size()) action->setIcon(icons[place]);
        }
    }

    void ApplyButtonSize(const QToolBar& bar) const {
        // The size is invalid until TB_SETBUTTONSIZE comes, and until then Qt chooses the sizes.
        if (button_size_.isEmpty()) return;
        for (QAction* action : bar.actions()) {
            QWidget* button = bar.widgetForAction(action);
            if (button && !action->isSeparator()) button->setFixedSize(button_size_);
        }
    }

    static void Dock(QToolBar& bar) {
        const QWidget* parent = bar.parentWidget();
        if (parent) bar.setGeometry(0, 0, parent->width(), bar.sizeHint().height());
    }

    LPARAM images_ = 0;
    QSize button_size_;
};

// Holds the tips of other windows; its own never shows.
class TooltipsControl : public Control {
public:
    QWidget* CreateWidget(Window&, QWidget* parent) override {
        return std::make_unique<QWidget>(parent).release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        // Followed only in the cases that carry a tool; for other messages lParam may be something
        // else entirely.
        const auto* tool = reinterpret_cast<const TOOLINFOA*>(lParam);
        switch (message) {
            case TTM_ACTIVATE:
                active_ = wParam != 0;
                // Switching off takes the tips from the widgets but keeps their texts here, so
                // switching on can put them back.
                for (const auto& [target, text] : tips_) Show(target, text);
                return 0;
            case TTM_ADDTOOLA:
            case TTM_UPDATETIPTEXTA: {
                const auto target = reinterpret_cast<HWND>(tool->uId);
                // Dropping the old entry first leaves one tip per window. Adding and updating can
                // therefore share this code, and updating an unknown window adds it.
                Remove(target);
                tips_.emplace_back(target, QString::fromUtf8(tool->lpszText));
                Show(target, tips_.back().second);
                return TRUE;
            }
            case TTM_DELTOOLA:
                Remove(reinterpret_cast<HWND>(tool->uId));
                return 0;
            case WM_DESTROY:
                // The target windows may live on, so their tips are cleared when their holder
                // goes.
                active_ = false;
                for (const auto& [target, text] : tips_) Show(target, text);
                return 0;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

private:
    void Show(HWND target, const QString& text) const {
        // A target may have been destroyed since its tip was added; its entry is then passed over.
        const Window* window = FindWindowRecord(target);
        if (!window || !window->widget) return;
        // As rich text long tips break into lines; the text itself stays plain.
        window->widget->setToolTip(active_ ? "<qt>" + text.toHtmlEscaped() + "</qt>" : QString());
    }

    void Remove(HWND target) {
        std::erase_if(tips_, [target](const auto& tip) { return tip.first == target; });
    }

    std::vector<std::pair<HWND, QString>> tips_;
    bool active_ = true;
};

}  // namespace

std::unique_ptr<Control> MakeStatusBar() {
    return std::make_unique<StatusBarControl>();
}
std::unique_ptr<Control> MakeToolbar() {
    return std::make_unique<ToolbarControl>();
}
std::unique_ptr<Control> MakeTooltips() {
    return std::make_unique<TooltipsControl>();
}
