#include "platform/controls/menu.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/picture_widget.h"
#include "platform/windows/window_record.h"

void PutIntoFrame(Window& window, std::unique_ptr<QWidget> frame) {
    QWidget& client = *window.widget;
    frame->setWindowTitle(client.windowTitle());
    frame->setWindowIcon(client.windowIcon());
    frame->setGeometry(client.geometry());
    client.setMinimumSize(0, 0);
    client.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
    client.setParent(frame.get(), Qt::Widget);
    client.show();
    window.frame = frame.release();
    BindWidget(window.frame, window.handle);
}

bool SetMenu(HWND handle, HMENU menu) {
    Window* window = FindWindowRecord(handle);
    if (!window || window->IsChild() || !window->widget) return false;
    window->menu = menu;
    if (!menu && !window->frame) return true;
    const bool was_visible = window->Outer()->isVisible();
    const QSize client = window->widget->size();
    if (!window->frame)
        PutIntoFrame(*window, std::make_unique<MenuFrame>(handle, window->widget->parentWidget(),
                                                          window->widget->windowFlags()));
    auto& frame = static_cast<MenuFrame&>(*window->frame);
    ShowMenuBar(frame.Bar(), menu, handle);
    frame.Bar().setVisible(menu != nullptr);
    ResizeInside(*window, client + QSize(0, frame.BarHeight()));
    TellGeometry(handle);
    frame.Place(*window->widget);
    if (was_visible) frame.show();
    return true;
}

HMENU GetMenu(HWND handle) {
    const Window* window = FindWindowRecord(handle);
    return window ? window->menu : nullptr;
}
