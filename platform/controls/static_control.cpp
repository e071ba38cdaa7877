#include <QFontMetrics>
#include <QLabel>

#include "platform/controls/control.h"
#include "platform/drawing/icon.h"
#include "platform/drawing/native_drawing.h"

namespace {

// The text without its shortcut marks: "&&" stands for one "&".
QString WithoutMarks(const QString& text) {
    QString plain;
    for (qsizetype index = 0; index < text.size(); ++index) {
        if (text[index] == '&' && index + 1 < text.size()) ++index;
        plain += text[index];
    }
    return plain;
}

// A text, picture or line that is only looked at.
class StaticControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto label = std::make_unique<QLabel>(parent);
        label->setMouseTracking(true);
        label->setAttribute(Qt::WA_NoMousePropagation);
        label->setTextFormat(Qt::PlainText);
        const DWORD type = window.style & SS_TYPEMASK;
        if (type == SS_ETCHEDHORZ) {
            label->setFrameShape(QFrame::HLine);
            label->setFrameShadow(QFrame::Sunken);
            return label.release();
        }
        Qt::Alignment alignment = Qt::AlignLeft;
        if (type == SS_CENTER) alignment = Qt::AlignHCenter;
        if (type == SS_RIGHT) alignment = Qt::AlignRight;
        const bool centered = window.style & SS_CENTERIMAGE;
        label->setAlignment(alignment | (centered ? Qt::AlignVCenter : Qt::AlignTop));
        if (type == SS_ICON || type == SS_BITMAP) return label.release();
        if (window.style & WS_BORDER) label->setFrameShape(QFrame::StyledPanel);
        Show(window, *label);
        return label.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* label = WidgetAs<QLabel>(window);
        switch (message) {
            case WM_SETTEXT:
                window.text = reinterpret_cast<const char*>(lParam);
                if (label) Show(window, *label);
                return TRUE;
            case WM_SIZE:
                if (label) WrapIfHigh(*label);
                return 0;
            case WM_NCHITTEST:
                return (window.style & SS_NOTIFY) ? HTCLIENT : HTTRANSPARENT;
            case WM_GETDLGCODE:
                return DLGC_STATIC;
            case WM_LBUTTONDOWN:
                if (window.style & SS_NOTIFY) NotifyCommand(window, STN_CLICKED);
                return 0;
            case STM_GETIMAGE:
                return image_;
            case STM_SETIMAGE:
                return SetImage(window, static_cast<UINT>(wParam), lParam);
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

protected:
    bool TakesFocus() const override { return false; }

private:
    static void Show(const Window& window, QLabel& label) {
        const QString text = QString::fromUtf8(window.text);
        label.setText((window.style & SS_NOPREFIX) ? text : WithoutMarks(text));
    }

    static void WrapIfHigh(QLabel& label) {
        label.setWordWrap(label.height() >= 2 * label.fontMetrics().height());
    }

    LRESULT SetImage(Window& window, UINT kind, LPARAM image) {
        const LPARAM previous = image_;
        image_ = image;
        auto* label = WidgetAs<QLabel>(window);
        if (!label) return previous;
        if (kind == IMAGE_ICON) {
            const auto icon = reinterpret_cast<HICON>(image);
            const SIZE size = icon ? GetIconSize(icon) : SIZE{};
            label->setPixmap(
                NativeIcon(icon).pixmap(QSize(size.cx, size.cy), label->devicePixelRatioF()));
        } else {
            label->setPixmap(NativePixmap(reinterpret_cast<HBITMAP>(image)));
        }
        return previous;
    }

    LPARAM image_ = 0;
};

}  // namespace

std::unique_ptr<Control> MakeStatic() {
    return std::make_unique<StaticControl>();
}
