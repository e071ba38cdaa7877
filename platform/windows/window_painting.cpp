#include <QApplication>
#include <QPainter>
#include <QWindow>
#include <map>
#include <set>

#include "platform/controls/control.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

struct OpenContext {
    HWND window = nullptr;
    std::shared_ptr<QImage> picture;  // lives on when the window gets a new one
};

std::map<HDC, OpenContext>& OpenContexts() {
    static std::map<HDC, OpenContext> contexts;
    return contexts;
}

// Older windows stand first: what surrounds is painted before what it holds.
std::set<HWND>& WaitingWindows() {
    static std::set<HWND> windows;
    return windows;
}

QColor BackgroundOf(const Window& window) {
    const HBRUSH brush = window.window_class->background;
    return brush ? NativeBrushColor(brush) : QApplication::palette().color(QPalette::Window);
}

bool PaintsItself(const Window& window) {
    return !window.control || window.procedure != ControlProcedure ||
           window.control->IsOwnerDrawn(window);
}

HDC OpenContextOf(Window& window) {
    if (!window.picture) ResizePicture(window);
    const HDC context = CreateImageDC(*window.picture, ClientArea(window));
    if (context) OpenContexts()[context] = {window.handle, window.picture};
    return context;
}

void CloseContext(HDC context) {
    DeleteDC(context);
    OpenContexts().erase(context);
}

// A window that has just been made shows its first picture only once the screen knows of it.
void ShowNow(QWidget& widget) {
    widget.repaint();
    const QWidget* top = widget.window();
    if (!top->isVisible() || top->isMinimized()) return;
    const QWindow* native = top->windowHandle();
    if (native && !native->isExposed()) {
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
}

}  // namespace

QRect ClientArea(const Window& window) {
    const int border = window.Border();
    return QRect(QPoint(border, border), window.ClientSize());
}

void ResizePicture(Window& window) {
    if (!window.widget) return;
    const double scale = GetScreenScale();
    const QSize pixels = (QSizeF(window.widget->size()) * scale).toSize().expandedTo(QSize(1, 1));
    if (window.picture && window.picture->size() == pixels) return;
    auto picture = std::make_shared<QImage>(pixels, QImage::Format_RGB32);
    picture->setDevicePixelRatio(scale);
    picture->fill(BackgroundOf(window));
    if (window.picture) QPainter(picture.get()).drawImage(QPointF(0, 0), *window.picture);
    window.picture = std::move(picture);
    InvalidateRect(window.handle, nullptr, TRUE);
}

BOOL InvalidateRect(HWND handle, const RECT* rectangle, BOOL erase) {
    Window* window = FindWindowRecord(handle);
    if (!window || !window->widget) return FALSE;
    if (!PaintsItself(*window)) {
        window->program_painted = false;
        window->widget->update();
        return TRUE;
    }
    const QRect client(QPoint(0, 0), window->ClientSize());
    window->invalid += rectangle ? client.intersected(QRect(rectangle->left, rectangle->top,
                                                            rectangle->right - rectangle->left,
                                                            rectangle->bottom - rectangle->top))
                                 : client;
    window->erase = window->erase || erase;
    WaitingWindows().insert(handle);
    WakeLoop();
    return TRUE;
}

BOOL UpdateWindow(HWND handle) {
    Window* window = FindWindowRecord(handle);
    if (!window || !window->widget) return FALSE;
    if (!IsWindowVisible(handle)) return TRUE;
    if (PaintsItself(*window) && WaitingWindows().erase(handle) > 0 && !window->invalid.isEmpty()) {
        CallWindow(*window, WM_PAINT, 0, 0);
    }
    if (IsWindow(handle) && window->widget) ShowNow(*window->widget);
    return TRUE;
}

HWND NextWindowToPaint() {
    auto& waiting = WaitingWindows();
    for (const HWND handle : waiting) {
        if (!IsWindowVisible(handle)) continue;
        waiting.erase(handle);
        return handle;
    }
    return nullptr;
}

bool HasWindowToPaint() {
    const auto& waiting = WaitingWindows();
    return std::any_of(waiting.begin(), waiting.end(),
                       [](HWND window) { return IsWindowVisible(window) != FALSE; });
}

void ForgetPainting(HWND window) {
    WaitingWindows().erase(window);
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    Window* window = FindWindowRecord(handle);
    if (!window || !window->widget || !paint) return nullptr;
    *paint = {};
    if (window->control) {
        window->program_painted = true;
        ResizePicture(*window);
    }
    const QRect area = window->invalid.boundingRect();
    const bool erase = window->erase;
    window->invalid = {};
    window->erase = false;
    WaitingWindows().erase(handle);
    paint->rcPaint = ToRect(area);
    paint->hdc = OpenContextOf(*window);
    if (erase) {
        const auto context = reinterpret_cast<WPARAM>(paint->hdc);
        paint->fErase = CallWindow(*window, WM_ERASEBKGND, context, 0) == 0;
    }
    return paint->hdc;
}

BOOL EndPaint(HWND handle, const PAINTSTRUCT* paint) {
    if (!paint) return FALSE;
    CloseContext(paint->hdc);
    const Window* window = FindWindowRecord(handle);
    if (window && window->widget) window->widget->update();
    return TRUE;
}

HDC GetDC(HWND handle) {
    Window* window = FindWindowRecord(handle);
    return window && window->widget ? OpenContextOf(*window) : CreateCompatibleDC(nullptr);
}

int ReleaseDC(HWND handle, HDC context) {
    if (!context) return 0;
    const bool drew_here = OpenContexts().contains(context);
    CloseContext(context);
    const Window* window = FindWindowRecord(handle);
    if (drew_here && window && window->widget && IsWindowVisible(handle) &&
        (!window->control || window->program_painted)) {
        ShowNow(*window->widget);
    }
    return 1;
}

void ShowHeldDrawing() {
    for (const auto& [context, open] : OpenContexts()) {
        const Window* window = FindWindowRecord(open.window);
        if (window && window->widget) window->widget->update();
    }
}

bool PaintForControl(QWidget& widget) {
    const Window* window = FindWindowRecord(WindowOfWidget(&widget));
    if (!window || !window->program_painted || window->widget != &widget) return false;
    QPainter(&widget).drawImage(QPointF(0, 0), *window->picture);
    return true;
}
