#include "platform/windows/scrolled_dialog.h"

#include <QApplication>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyle>
#include <algorithm>

#include "platform/windows/dialogs.h"
#include "platform/windows/picture_widget.h"
#include "platform/windows/window_table.h"

namespace {

constexpr int kLine = 20;  // pixels that an arrow of the scroll bar goes
constexpr int kGap = 6;    // around the buttons, and around what was scrolled into sight

bool IsPushButton(const Window& window) {
    const LRESULT code = SendMessageA(window.handle, WM_GETDLGCODE, 0, 0);
    return (code & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) != 0;
}

// The outside of a dialog that scrolls.
class ScrolledFrame : public QWidget {
public:
    ScrolledFrame(const Window& dialog, QWidget* parent, Qt::WindowFlags flags)
        : QWidget(parent, flags), dialog_(dialog.handle), area_(new QScrollArea(this)) {
        setAttribute(Qt::WA_NoMousePropagation);
        area_->setFrameShape(QFrame::NoFrame);
        area_->setFocusPolicy(Qt::NoFocus);
        area_->setWidgetResizable(true);
        for (QScrollBar* bar : {area_->verticalScrollBar(), area_->horizontalScrollBar()}) {
            bar->setSingleStep(kLine);
            connect(bar, &QScrollBar::valueChanged, this, [this] { PlaceButtons(); });
            connect(bar, &QScrollBar::rangeChanged, this, [this] { PlaceButtons(); });
        }
    }

    void Take(QWidget& client, const std::vector<HWND>& buttons) {
        client.setMinimumSize(client.size());
        area_->setWidget(&client);
        buttons_ = buttons;
        behind_buttons_ = new QWidget(&client);
        behind_buttons_->setAutoFillBackground(true);
        behind_buttons_->show();
        for (const HWND button : buttons_) FindWindowRecord(button)->widget->raise();
    }

    void Show(const Window& control) {
        if (std::ranges::find(buttons_, control.handle) != buttons_.end()) return;
        const QRect part(control.widget->mapTo(area_->widget(), QPoint(0, 0)),
                         control.widget->size());
        QRect seen(-area_->widget()->pos(), area_->viewport()->size());
        if (behind_buttons_->isVisible()) seen.setBottom(behind_buttons_->y());
        const auto way = [](int before, int after) {
            return before < 0 ? before : std::max(0, std::min(after, before));
        };
        ScrollBy({way(part.left() - kGap - seen.left(), part.right() + kGap - seen.right()),
                  way(part.top() - kGap - seen.top(), part.bottom() + kGap - seen.bottom())});
    }

    void ScrollBy(const QPoint& way) {
        for (const auto& [bar, pixels] : {std::pair(area_->horizontalScrollBar(), way.x()),
                                          std::pair(area_->verticalScrollBar(), way.y())})
            bar->setValue(bar->value() + pixels);
    }

protected:
    bool event(QEvent* event) override {
        if (HandleTopLevelEvent(dialog_, *event)) return true;
        const auto type = event->type();
        const bool handled = QWidget::event(event);
        if (type == QEvent::Move) TellGeometry(dialog_);
        return handled;
    }

    void resizeEvent(QResizeEvent*) override {
        area_->setGeometry(rect());
        PlaceButtons();
    }

private:
    // The buttons stand as if the dialog were scrolled to its end.
    void PlaceButtons() {
        const Window* const dialog = FindWindowRecord(dialog_);
        if (!dialog || !behind_buttons_) return;
        const QScrollBar& across = *area_->horizontalScrollBar();
        const QScrollBar& down = *area_->verticalScrollBar();
        const QPoint shift(across.value() - across.maximum(), down.value() - down.maximum());
        QRect row;
        for (const HWND handle : buttons_) {
            Window* const button = FindWindowRecord(handle);
            if (!button || !button->widget) continue;
            const QPoint place = button->widget->pos() - button->shift;
            button->shift = shift;
            button->widget->move(place + shift);
            row |= QRect(place, button->widget->size());
        }
        if (row.isNull()) return behind_buttons_->hide();
        const QPoint corner(LeftOf(*dialog, row), row.top() - kGap);
        const QPoint end = area_->widget()->rect().bottomRight();
        behind_buttons_->setGeometry(QRect(corner, end).translated(shift));
    }

    // Where the row begins: behind what stands beside the buttons and scrolls.
    [[nodiscard]] int LeftOf(const Window& dialog, const QRect& row) const {
        int left = 0;
        for (const HWND handle : dialog.children) {
            const Window* const child = FindWindowRecord(handle);
            if (!child || !(child->style & WS_VISIBLE) ||
                std::ranges::find(buttons_, handle) != buttons_.end())
                continue;
            const QRect place = child->widget->geometry();
            if (place.bottom() >= row.top() && place.right() < row.left())
                left = std::max(left, place.right() + kGap);
        }
        return left;
    }

    HWND dialog_;
    QScrollArea* area_;
    std::vector<HWND> buttons_;
    QPointer<QWidget> behind_buttons_;
};

ScrolledFrame* FrameAround(const Window& window) {
    const Window* const top = FindWindowRecord(GetAncestor(window.handle, GA_ROOT));
    return top ? dynamic_cast<ScrolledFrame*>(top->frame.data()) : nullptr;
}

// The buttons in the row of the one that Enter presses, or that ends the dialog.
std::vector<HWND> ButtonRow(const Window& dialog) {
    const Window* model = nullptr;
    for (const int id : {dialog.dialog->default_button, IDOK, IDCANCEL})
        if (!model && id != 0) model = FindWindowRecord(GetDlgItem(dialog.handle, id));
    std::vector<HWND> row;
    for (const HWND handle : dialog.children) {
        const Window* const child = FindWindowRecord(handle);
        if (model && child && IsPushButton(*child) && child->widget->y() == model->widget->y())
            row.push_back(handle);
    }
    return row;
}

}  // namespace

void FitToScreen(Window& dialog) {
    MONITORINFO monitor;
    if (dialog.IsChild() || dialog.frame ||
        !GetMonitorInfoA(MonitorFromWindow(dialog.handle, MONITOR_DEFAULTTONEAREST), &monitor))
        return;
    const RECT& area = monitor.rcWork;
    const QSize room =
        QSize(area.right - area.left, area.bottom - area.top).shrunkBy(FrameOf(dialog));
    const QSize whole = dialog.widget->size();
    if (whole.boundedTo(room) == whole) {
        // Made smaller, its controls would lie on each other.
        if (dialog.style & WS_THICKFRAME) dialog.widget->setMinimumSize(whole);
        return;
    }

    dialog.smooth_wheel = true;
    const std::vector<HWND> buttons = ButtonRow(dialog);
    auto made = std::make_unique<ScrolledFrame>(dialog, dialog.widget->parentWidget(),
                                                dialog.widget->windowFlags());
    ScrolledFrame& frame = *made;
    PutIntoFrame(dialog, std::move(made));
    frame.Take(*dialog.widget, buttons);
    const int bar = QApplication::style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    ResizeInside(dialog, (whole + QSize(bar, bar)).boundedTo(room));
    RECT place;
    GetWindowRect(dialog.handle, &place);
    SetWindowPos(dialog.handle, nullptr,
                 std::max(area.left, std::min(place.left, area.right - place.right + place.left)),
                 std::max(area.top, std::min(place.top, area.bottom - place.bottom + place.top)), 0,
                 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ScrollIntoSight(const Window& control) {
    ScrolledFrame* const frame = FrameAround(control);
    if (frame && control.widget) frame->Show(control);
}

void ScrollByWheel(const Window& dialog, int delta, bool across) {
    ScrolledFrame* const frame = FrameAround(dialog);
    if (!frame) return;
    const int way = delta * kLine * QApplication::wheelScrollLines() / WHEEL_DELTA;
    frame->ScrollBy(across ? QPoint(way, 0) : QPoint(0, -way));
}
