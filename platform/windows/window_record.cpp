#include "platform/windows/window_record.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QMenuBar>
#include <QScrollArea>
#include <QStyle>
#include <clocale>
#include <unordered_map>

#include "platform/desktop/application_style.h"
#include "platform/drawing/screen_scale.h"
#include "platform/windows/input_filter.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/window_table.h"

namespace {

struct Table {
    std::uintptr_t last = 0x10000;
    std::unordered_map<HWND, std::unique_ptr<Window>> windows;
    std::unordered_map<const QWidget*, HWND> widgets;
    std::vector<HWND> top_levels;
    std::vector<std::unique_ptr<Window>> ended;
    bool widgets_ended = false;
};

Table& TheTable() {
    static Table table;
    return table;
}

}  // namespace

int Window::Border() const {
    if (!IsChild() || dialog) return 0;
    if (extended_style & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE)) return 2;
    return (style & WS_BORDER) ? 1 : 0;
}

QSize Window::ClientSize() const {
    if (!widget) return {0, 0};
    const int border = Border();
    const QSize size = widget->size() - QSize(2 * border, 2 * border);
    return size.expandedTo(QSize(0, 0));
}

Window* FindWindowRecord(HWND window) {
    const auto& windows = TheTable().windows;
    const auto found = windows.find(window);
    return found == windows.end() ? nullptr : found->second.get();
}

Window& AddWindowRecord(std::unique_ptr<Window> window) {
    Table& table = TheTable();
    window->handle = reinterpret_cast<HWND>(++table.last);
    Window& record = *window;
    table.windows.emplace(record.handle, std::move(window));
    return record;
}

void EndWindowRecord(HWND window) {
    Table& table = TheTable();
    const auto found = table.windows.find(window);
    if (found == table.windows.end()) return;
    table.ended.push_back(std::move(found->second));
    table.windows.erase(found);
    std::erase_if(table.widgets, [window](const auto& entry) { return entry.second == window; });
    std::erase(table.top_levels, window);
    table.widgets_ended = true;
}

void ListTopLevel(HWND window, bool is_top_level) {
    auto& list = TheTable().top_levels;
    std::erase(list, window);
    if (is_top_level) list.push_back(window);
}

std::vector<HWND> TopLevelWindows() {
    return TheTable().top_levels;
}

void BindWidget(const QWidget* widget, HWND window) {
    TheTable().widgets[widget] = window;
}

HWND WindowOfWidget(const QWidget* widget) {
    const auto& widgets = TheTable().widgets;
    for (; widget; widget = widget->parentWidget()) {
        const auto found = widgets.find(widget);
        if (found != widgets.end()) return found->second;
        if (widget->isWindow() || qobject_cast<const QMenuBar*>(widget) ||
            qobject_cast<const QScrollArea*>(widget))
            return nullptr;
    }
    return nullptr;
}

void ForgetEndedWindows() {
    Table& table = TheTable();
    if (!table.widgets_ended) return;
    table.widgets_ended = false;
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    table.ended.clear();
}

void EnsureApplication() {
    if (QCoreApplication::instance()) {
        InstallInputFilter();
        return;
    }
    static std::string name = "vexora";
    static char* arguments[] = {name.data(), nullptr};
    StartWindowSystem(1, arguments);
}

void StartWindowSystem(int argc, char** argv) {
    if (QCoreApplication::instance()) return;
    // Under Wayland a window can't place itself, so X11 is asked for where there is one.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM") && qEnvironmentVariableIsSet("DISPLAY")) {
        qputenv("QT_QPA_PLATFORM", "xcb");
    }
    static int count = argc;
    static std::unique_ptr<QApplication> application;
    application = std::make_unique<QApplication>(count, argv);
    if (FitScaleToScreen()) {
        application.reset();
        application = std::make_unique<QApplication>(count, argv);
    }
    std::setlocale(LC_NUMERIC, "C");
    QApplication::setQuitOnLastWindowClosed(false);
    // Slow hands take that long for a double click.
    constexpr int kDoubleClick = 500;  // milliseconds
    QApplication::setDoubleClickInterval(
        std::max(QApplication::doubleClickInterval(), kDoubleClick));
    ImproveStyle();
    InstallInputFilter();
    FollowUser();
    // The application must outlive every other static object that holds a widget or a font.
    static_cast<void>(application.release());
}

bool HasWindowSystem() {
    return QCoreApplication::instance() != nullptr;
}

QWidget* NativeWidget(HWND window) {
    const Window* record = FindWindowRecord(window);
    return record ? record->widget.data() : nullptr;
}
