#include <QProgressBar>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QSlider>
#include <QStyle>

#include "platform/controls/control.h"

namespace {

int RequestOf(int action) {
    switch (action) {
        case QAbstractSlider::SliderSingleStepAdd:
            return SB_LINEDOWN;
        case QAbstractSlider::SliderSingleStepSub:
            return SB_LINEUP;
        case QAbstractSlider::SliderPageStepAdd:
            return SB_PAGEDOWN;
        case QAbstractSlider::SliderPageStepSub:
            return SB_PAGEUP;
        case QAbstractSlider::SliderToMinimum:
            return SB_TOP;
        case QAbstractSlider::SliderToMaximum:
            return SB_BOTTOM;
        default:
            return SB_THUMBTRACK;
    }
}

void SendScroll(const Window& window, const QAbstractSlider& slider, int request) {
    const UINT message = slider.orientation() == Qt::Vertical ? WM_VSCROLL : WM_HSCROLL;
    const bool has_place = request == SB_THUMBTRACK || request == SB_THUMBPOSITION;
    SendMessageA(window.parent, message,
                 MAKEWPARAM(request, has_place ? slider.sliderPosition() : 0),
                 reinterpret_cast<LPARAM>(window.handle));
}

// Only asks for movement: its owner sets the thumb.
class ScrollBarControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto bar = std::make_unique<QScrollBar>(
            (window.style & SBS_VERT) ? Qt::Vertical : Qt::Horizontal, parent);
        PrepareWidget(*bar);
        bar->setContextMenuPolicy(Qt::NoContextMenu);
        bar->setRange(0, 100);
        const HWND handle = window.handle;
        QScrollBar* widget = bar.get();
        QObject::connect(widget, &QScrollBar::actionTriggered,
                         [this, handle](int action) { Ask(handle, RequestOf(action)); });
        QObject::connect(widget, &QScrollBar::sliderReleased,
                         [this, handle] { Ask(handle, SB_THUMBPOSITION); });
        return bar.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_GETDLGCODE) return DLGC_WANTARROWS;
        return Control::Handle(window, message, wParam, lParam);
    }

    void SetInfo(QScrollBar& bar, const SCROLLINFO& info) {
        const QSignalBlocker quiet(bar);
        if (info.fMask & SIF_RANGE) {
            minimum_ = info.nMin;
            maximum_ = std::max(info.nMin, info.nMax);
        }
        if (info.fMask & SIF_PAGE) page_ = static_cast<int>(info.nPage);
        const int last = std::max(minimum_, maximum_ - std::max(page_ - 1, 0));
        if (info.fMask & SIF_POS) position_ = info.nPos;
        position_ = std::clamp(position_, minimum_, last);
        bar.setRange(minimum_, last);
        bar.setPageStep(page_ > 0 ? page_ : std::max(1, (maximum_ - minimum_) / 10));
        if (!bar.isSliderDown()) bar.setValue(position_);
    }

    void GetInfo(const QScrollBar& bar, SCROLLINFO& info) const {
        if (info.fMask & SIF_RANGE) {
            info.nMin = minimum_;
            info.nMax = maximum_;
        }
        if (info.fMask & SIF_PAGE) info.nPage = static_cast<UINT>(page_);
        if (info.fMask & SIF_POS) info.nPos = position_;
        if (info.fMask & SIF_TRACKPOS) info.nTrackPos = bar.sliderPosition();
    }

protected:
    bool TakesFocus() const override { return false; }

private:
    void Ask(HWND handle, int request) {
        const Window* window = FindWindowRecord(handle);
        auto* bar = window ? WidgetAs<QScrollBar>(*window) : nullptr;
        if (!bar) return;
        SendScroll(*window, *bar, request);
        if (!IsWindow(handle) || bar->isSliderDown()) return;
        const QSignalBlocker quiet(bar);
        bar->setSliderPosition(position_);
    }

    int minimum_ = 0;
    int maximum_ = 100;
    int page_ = 0;
    int position_ = 0;
};

class TrackBarControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto slider = std::make_unique<QSlider>(
            (window.style & TBS_VERT) ? Qt::Vertical : Qt::Horizontal, parent);
        PrepareWidget(*slider);
        slider->setRange(0, 100);
        slider->setPageStep(10);
        if (!(window.style & TBS_NOTICKS)) slider->setTickPosition(QSlider::TicksBelow);
        const HWND handle = window.handle;
        QSlider* widget = slider.get();
        QObject::connect(widget, &QSlider::actionTriggered,
                         [handle](int action) { Report(handle, RequestOf(action)); });
        QObject::connect(widget, &QSlider::sliderReleased, [handle] {
            Report(handle, SB_THUMBPOSITION);
            Report(handle, SB_ENDSCROLL);
        });
        return slider.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* slider = WidgetAs<QSlider>(window);
        if (!slider) return Control::Handle(window, message, wParam, lParam);
        const QSignalBlocker quiet(message >= WM_USER ? slider : nullptr);
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS;
            case TBM_GETPOS:
                return slider->sliderPosition();
            case TBM_SETPOS:
                slider->setValue(static_cast<int>(lParam));
                return 0;
            case TBM_GETRANGEMIN:
                return slider->minimum();
            case TBM_GETRANGEMAX:
                return slider->maximum();
            case TBM_SETRANGE:
                slider->setRange(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
                return 0;
            case TBM_SETRANGEMIN:
                slider->setMinimum(static_cast<int>(lParam));
                return 0;
            case TBM_SETRANGEMAX:
                slider->setMaximum(static_cast<int>(lParam));
                return 0;
            case TBM_SETPAGESIZE:
                slider->setPageStep(static_cast<int>(lParam));
                return 0;
            case TBM_SETLINESIZE:
                slider->setSingleStep(static_cast<int>(lParam));
                return 0;
            case TBM_SETTICFREQ:
                slider->setTickInterval(static_cast<int>(wParam));
                return 0;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesWheel() const override { return false; }

private:
    static void Report(HWND handle, int request) {
        const Window* window = FindWindowRecord(handle);
        const auto* slider = window ? WidgetAs<QSlider>(*window) : nullptr;
        if (slider) SendScroll(*window, *slider, request);
    }
};

class ProgressControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto bar = std::make_unique<QProgressBar>(parent);
        bar->setTextVisible(false);
        bar->setRange(0, (window.style & PBS_MARQUEE) ? 0 : 100);
        bar->setValue(0);
        bar->setAttribute(Qt::WA_NoMousePropagation);
        return bar.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* bar = WidgetAs<QProgressBar>(window);
        if (!bar) return Control::Handle(window, message, wParam, lParam);
        const int previous = bar->value();
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_STATIC;
            case PBM_SETRANGE:
                bar->setRange(LOWORD(static_cast<std::uintptr_t>(lParam)),
                              HIWORD(static_cast<std::uintptr_t>(lParam)));
                return 0;
            case PBM_SETRANGE32:
                bar->setRange(static_cast<int>(wParam), static_cast<int>(lParam));
                return 0;
            case PBM_SETPOS:
                bar->setValue(std::clamp(static_cast<int>(wParam), bar->minimum(), bar->maximum()));
                return previous;
            case PBM_GETPOS:
                return previous;
            case PBM_SETMARQUEE:
                bar->setRange(0, wParam ? 0 : 100);
                return TRUE;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesFocus() const override { return false; }
};

ScrollBarControl* ScrollBarOf(HWND handle) {
    const Window* window = FindWindowRecord(handle);
    return window ? dynamic_cast<ScrollBarControl*>(window->control.get()) : nullptr;
}

}  // namespace

std::unique_ptr<Control> MakeScrollBar() {
    return std::make_unique<ScrollBarControl>();
}
std::unique_ptr<Control> MakeTrackBar() {
    return std::make_unique<TrackBarControl>();
}
std::unique_ptr<Control> MakeProgressBar() {
    return std::make_unique<ProgressControl>();
}

int SetScrollInfo(HWND bar, int, const SCROLLINFO* info, BOOL) {
    ScrollBarControl* control = ScrollBarOf(bar);
    auto* widget = control ? WidgetAs<QScrollBar>(*FindWindowRecord(bar)) : nullptr;
    if (!widget || !info) return 0;
    control->SetInfo(*widget, *info);
    SCROLLINFO now;
    now.fMask = SIF_POS;
    control->GetInfo(*widget, now);
    return now.nPos;
}

BOOL GetScrollInfo(HWND bar, int, SCROLLINFO* info) {
    const ScrollBarControl* control = ScrollBarOf(bar);
    const auto* widget = control ? WidgetAs<QScrollBar>(*FindWindowRecord(bar)) : nullptr;
    if (!widget || !info) return FALSE;
    control->GetInfo(*widget, *info);
    return TRUE;
}
