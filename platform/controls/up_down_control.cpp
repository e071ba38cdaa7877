#include <QLineEdit>
#include <QToolButton>

#include "platform/controls/control.h"

namespace {

// An arrow was pressed; lParam is the direction.
constexpr UINT kStep = WM_USER + 200;
constexpr UINT kLetGo = WM_USER + 201;
constexpr int kMillisecondsBetweenSteps = 30;

// The two arrows beside a field, one above the other.
class Arrows : public QWidget {
public:
    explicit Arrows(HWND window, QWidget* parent) : QWidget(parent), window_(window) {
        PrepareWidget(*this);
        setCursor(Qt::ArrowCursor);
        Prepare(up_, Qt::UpArrow, 1);
        Prepare(down_, Qt::DownArrow, -1);
    }

protected:
    void resizeEvent(QResizeEvent*) override {
        const int half = height() / 2;
        up_.setGeometry(0, 0, width(), half);
        down_.setGeometry(0, half, width(), height() - half);
    }

private:
    void Prepare(QToolButton& button, Qt::ArrowType arrow, int direction) {
        PrepareWidget(button);
        button.setArrowType(arrow);
        button.setAutoRaise(true);
        button.setAutoRepeat(true);
        button.setAutoRepeatInterval(kMillisecondsBetweenSteps);
        button.setIconSize(QSize(7, 7));
        const HWND window = window_;
        connect(&button, &QToolButton::clicked,
                [window, direction] { SendMessageA(window, kStep, 0, direction); });
        // The last step comes after this signal, which every repetition sends, too.
        connect(&button, &QToolButton::released, [window, &button] {
            if (!button.isDown()) PostMessageA(window, kLetGo, 0, 0);
        });
    }

    HWND window_;
    QToolButton up_{this};
    QToolButton down_{this};
};

class UpDownControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto arrows = std::make_unique<Arrows>(window.handle, parent);
        if (auto* line = qobject_cast<QLineEdit*>(parent)) {
            constexpr int kArrowWidth = 16;
            line->setTextMargins(0, 0, kArrowWidth, 0);
        }
        return arrows.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
            case UDM_SETRANGE:
                maximum_ = GET_X_LPARAM(lParam);
                minimum_ = GET_Y_LPARAM(lParam);
                return 0;
            case UDM_GETRANGE:
                return MAKELPARAM(maximum_, minimum_);
            case kStep:
                return Step(window, static_cast<int>(lParam));
            case kLetGo:
                return SendMessageA(window.parent, WM_VSCROLL, SB_ENDSCROLL,
                                    reinterpret_cast<LPARAM>(window.handle));
            case UDM_SETPOS:
                position_ = std::clamp(static_cast<int>(lParam), minimum_, maximum_);
                return position_;
            case UDM_GETPOS:
                return position_;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesFocus() const override { return false; }

private:
    // The parent may refuse the step; the value itself is the parent's.
    LRESULT Step(Window& window, int direction) {
        NMUPDOWN notice;
        notice.iPos = position_;
        notice.iDelta = direction;
        if (NotifyParent(window, UDN_DELTAPOS, notice.hdr)) return position_;
        position_ = std::clamp(position_ + notice.iDelta, minimum_, maximum_);
        return position_;
    }

    int minimum_ = 0;
    int maximum_ = 100;
    int position_ = 0;
};

}  // namespace

std::unique_ptr<Control> MakeUpDown() {
    return std::make_unique<UpDownControl>();
}
