#include "platform/windows/picture_widget.h"

#include <QEvent>
#include <QPaintEvent>
#include <QPainter>
#include <QStyleOptionFrame>

#include "platform/drawing/native_drawing.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/window_record.h"

PictureWidget::PictureWidget(HWND window, QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags), window_(window) {
    setFocusPolicy(Qt::TabFocus);
    setMouseTracking(true);
    setAttribute(Qt::WA_NoMousePropagation);
    setAttribute(Qt::WA_OpaquePaintEvent);
}

bool PictureWidget::event(QEvent* event) {
    if (isWindow() && HandleTopLevelEvent(window_, *event)) return true;
    const bool handled = QWidget::event(event);
    if (event->type() == QEvent::Resize || event->type() == QEvent::Move) TellGeometry(window_);
    return handled;
}

void PictureWidget::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    const Window* window = FindWindowRecord(window_);
    if (!window) return;
    const int border = window->Border();
    if (border > 0) {
        painter.fillRect(rect(), palette().window());
        QStyleOptionFrame frame;
        frame.initFrom(this);
        frame.lineWidth = border;
        frame.midLineWidth = 0;
        frame.frameShape = QFrame::StyledPanel;
        frame.state |= QStyle::State_Sunken;
        style()->drawControl(QStyle::CE_ShapedFrame, &frame, &painter, this);
    }
    painter.setClipRect(event->rect().intersected(ClientArea(*window)));
    if (!window->picture) {
        painter.fillRect(rect(), palette().window());
        return;
    }
    painter.drawImage(QPointF(0, 0), *window->picture);
}

bool PictureWidget::focusNextPrevChild(bool) {
    return false;  // Tab is the dialog's business
}

MenuFrame::MenuFrame(HWND window, QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags), window_(window), bar_(new QMenuBar(this)) {
    bar_->setNativeMenuBar(false);
    setAttribute(Qt::WA_NoMousePropagation);
}

int MenuFrame::BarHeight() const {
    const int fitting = bar_->heightForWidth(width());
    return fitting > 0 ? fitting : bar_->sizeHint().height();
}

void MenuFrame::Place(QWidget& client) {
    client_ = &client;
    const int height = BarHeight();
    bar_->setGeometry(0, 0, width(), height);
    client.setGeometry(0, height, width(), std::max(0, this->height() - height));
}

bool MenuFrame::event(QEvent* event) {
    if (HandleTopLevelEvent(window_, *event)) return true;
    const auto type = event->type();
    const bool handled = QWidget::event(event);
    if (type == QEvent::DeferredDelete) return handled;  // this widget is gone
    if (client_ && (type == QEvent::Resize || type == QEvent::LayoutRequest)) Place(*client_);
    if (type == QEvent::Move) TellGeometry(window_);
    return handled;
}

bool HandleTopLevelEvent(HWND window, QEvent& event) {
    if (event.type() == QEvent::Close) {
        event.ignore();
        // From the desktop's task list it can be closed while another program is in use.
        NoteUserIsBack();
        if (!IsBlocked(window)) PostMessageA(window, WM_CLOSE, 0, 0);
        return true;
    }
    return false;
}
