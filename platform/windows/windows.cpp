#include "platform/windows/windows.h"

#include <strings.h>

#include <QApplication>
#include <algorithm>
#include <list>

#include "platform/controls/control.h"
#include "platform/controls/menu.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/native_drawing.h"
#include "platform/system/text_encoding.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/picture_widget.h"
#include "platform/windows/window_record.h"
#include "platform/windows/window_table.h"

namespace {

constexpr DWORD kInvalidWindow = 1400;
constexpr DWORD kUnknownClass = 1407;
constexpr DWORD kClassExists = 1410;

thread_local DWORD last_error = 0;
int call_depth = 0;

std::list<WindowClass>& Classes() {
    static std::list<WindowClass> classes = [] {
        const auto standard = StandardControlClasses();
        return std::list<WindowClass>(standard.begin(), standard.end());
    }();
    return classes;
}

WindowClass* FindClass(const char* name) {
    if (!name) return nullptr;
    for (auto& candidate : Classes()) {
        if (strcasecmp(candidate.name.c_str(), name) == 0) return &candidate;
    }
    return nullptr;
}

Qt::WindowFlags TopLevelFlags(DWORD style, DWORD extended_style, bool owned) {
    Qt::WindowFlags flags = owned ? Qt::Dialog : Qt::Window;
    if (extended_style & WS_EX_TOOLWINDOW) flags = Qt::Tool;
    if (extended_style & WS_EX_TOPMOST) flags |= Qt::WindowStaysOnTopHint;
    const bool has_caption = (style & WS_CAPTION) == WS_CAPTION || !(style & WS_POPUP);
    if (!has_caption) return flags | Qt::FramelessWindowHint;
    flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint;
    if (style & WS_SYSMENU) flags |= Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
    if (style & WS_MINIMIZEBOX) flags |= Qt::WindowMinimizeButtonHint;
    if (style & WS_MAXIMIZEBOX) flags |= Qt::WindowMaximizeButtonHint;
    return flags;
}

QWidget* MakeWidget(Window& window) {
    Window* parent = FindWindowRecord(window.parent);
    if (window.IsChild()) {
        QWidget* inside = parent ? parent->widget.data() : nullptr;
        if (window.control) return window.control->CreateWidget(window, inside);
        return std::make_unique<PictureWidget>(window.handle, inside, Qt::Widget).release();
    }
    QWidget* owner = parent ? parent->Outer() : nullptr;
    const auto flags = TopLevelFlags(window.style, window.extended_style, owner != nullptr);
    if (window.control) {
        QWidget* widget = window.control->CreateWidget(window, owner);
        widget->setWindowFlags(flags);
        return widget;
    }
    return std::make_unique<PictureWidget>(window.handle, owner, flags).release();
}

void FollowWidgetsEnd(Window& window) {
    const HWND handle = window.handle;
    QObject::connect(window.widget, &QObject::destroyed, qApp, [handle] {
        if (FindWindowRecord(handle)) DestroyWindow(handle);
    });
}

// The owner of a top-level window is always a top-level window.
HWND OwnerFor(HWND parent) {
    return parent ? GetAncestor(parent, GA_ROOT) : nullptr;
}

}  // namespace

DWORD GetLastError() {
    return last_error;
}
void SetLastError(DWORD error) {
    last_error = error;
}

WORD RegisterClassA(const WNDCLASSA* window_class) {
    if (!window_class || !window_class->lpszClassName || !window_class->lpfnWndProc) return 0;
    if (FindClass(window_class->lpszClassName)) {
        SetLastError(kClassExists);
        return 0;
    }
    WindowClass record;
    record.name = window_class->lpszClassName;
    record.style = window_class->style;
    record.procedure = window_class->lpfnWndProc;
    record.cursor = window_class->hCursor;
    record.background = window_class->hbrBackground;
    record.icon = window_class->hIcon;
    Classes().push_back(record);
    return static_cast<WORD>(0xC000 + Classes().size());
}

HWND CreateWindowExA(DWORD extended_style, const char* window_class, const char* text, DWORD style,
                     int x, int y, int width, int height, HWND parent, HMENU menu,
                     HINSTANCE instance, void* parameter) {
    EnsureApplication();
    WindowClass* known_class = FindClass(window_class);
    if (!known_class) {
        SetLastError(kUnknownClass);
        return nullptr;
    }
    Window* parent_record = FindWindowRecord(parent);
    const bool is_child = (style & WS_CHILD) != 0;
    if ((is_child || parent) && !parent_record) {
        SetLastError(kInvalidWindow);
        return nullptr;
    }

    auto made = std::make_unique<Window>();
    made->window_class = known_class;
    made->procedure = known_class->procedure;
    made->style = style & ~WS_VISIBLE;
    made->extended_style = extended_style;
    made->parent = is_child ? parent : OwnerFor(parent);
    made->text = text ? text : "";
    if (is_child) made->id = static_cast<int>(reinterpret_cast<std::intptr_t>(menu));
    if (known_class->make_control) made->control = known_class->make_control();
    Window& window = AddWindowRecord(std::move(made));
    const HWND handle = window.handle;

    window.widget = MakeWidget(window);
    BindWidget(window.widget, handle);
    FollowWidgetsEnd(window);
    if (is_child) {
        parent_record->children.push_back(handle);
    } else {
        ListTopLevel(handle, true);
        window.widget->setWindowTitle(QString::fromUtf8(window.text));
    }
    if (width == CW_USEDEFAULT) width = 400;
    if (height == CW_USEDEFAULT) height = 300;
    if (!is_child && menu) SetMenu(handle, menu);
    const UINT keep_place = x == CW_USEDEFAULT ? SWP_NOMOVE : 0;
    SetWindowPos(handle, nullptr, x, y, width, height,
                 keep_place | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
    if (style & WS_DISABLED) EnableWindow(handle, FALSE);

    const CREATESTRUCTA create{parameter,
                               instance,
                               menu,
                               parent,
                               height,
                               width,
                               y,
                               x,
                               static_cast<LONG>(style),
                               text,
                               window_class,
                               extended_style};
    const LRESULT answer = CallWindow(window, WM_CREATE, 0, reinterpret_cast<LPARAM>(&create));
    if (!FindWindowRecord(handle)) return nullptr;
    if (answer == -1) {
        DestroyWindow(handle);
        return nullptr;
    }
    window.created = true;
    window.tell_at_show = !is_child;
    if (is_child) TellGeometry(handle);
    InvalidateRect(handle, nullptr, TRUE);
    if (style & WS_VISIBLE) {
        ShowWindow(handle, SW_SHOW);
    } else if (is_child && !(window.style & WS_VISIBLE)) {
        window.widget->hide();  // else it would come up with its parent
    }
    return FindWindowRecord(handle) ? handle : nullptr;
}

BOOL DestroyWindow(HWND handle) {
    Window* window = FindWindowRecord(handle);
    if (!window || window->ending) {
        SetLastError(kInvalidWindow);
        return FALSE;
    }
    window->ending = true;
    const Window* around = window->IsChild() ? FindWindowRecord(window->parent) : nullptr;
    if (window->Outer() && !(around && around->ending)) {
        LeaveNativeFocus(*window);
        window->Outer()->hide();
    }
    for (const HWND other : TopLevelWindows()) {
        const Window* owned = FindWindowRecord(other);
        if (owned && owned->parent == handle) DestroyWindow(other);
    }
    CallWindow(*window, WM_DESTROY, 0, 0);
    const auto children = window->children;
    for (const HWND child : children) DestroyWindow(child);
    CallWindow(*window, WM_NCDESTROY, 0, 0);

    if (Window* parent = FindWindowRecord(window->parent)) std::erase(parent->children, handle);
    EndWindowRecord(handle);
    ForgetFocus(handle);
    ForgetPainting(handle);
    ForgetTimers(handle);
    ForgetCursor(handle);
    // The widgets inside of one that goes, go with it.
    if (window->Outer() && !(around && around->ending)) window->Outer()->deleteLater();
    if (window->dialog) PostMessageA(nullptr, WM_NULL, 0, 0);
    return TRUE;
}

BOOL IsWindow(HWND window) {
    return FindWindowRecord(window) ? TRUE : FALSE;
}

LRESULT CallWindow(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    ++call_depth;
    const LRESULT result = window.procedure(window.handle, message, wParam, lParam);
    --call_depth;
    return result;
}

int CallDepth() {
    return call_depth;
}

LRESULT SendMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Window* record = FindWindowRecord(window);
    return record ? CallWindow(*record, message, wParam, lParam) : 0;
}

LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam,
                        LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}

std::intptr_t GetWindowLongPtrA(HWND window, int index) {
    const Window* record = FindWindowRecord(window);
    if (!record) return 0;
    switch (index) {
        case GWL_WNDPROC:
            return reinterpret_cast<std::intptr_t>(record->procedure);
        case GWL_HWNDPARENT:
            return reinterpret_cast<std::intptr_t>(record->parent);
        case GWL_ID:
            return record->id;
        case GWL_STYLE:
            return static_cast<std::intptr_t>(record->style | (record->enabled ? 0 : WS_DISABLED));
        case GWL_EXSTYLE:
            return static_cast<std::intptr_t>(record->extended_style);
        case GWL_USERDATA:
            return record->user_data;
        case DWL_MSGRESULT:
            return record->message_result;
        default:
            return 0;
    }
}

std::intptr_t SetWindowLongPtrA(HWND window, int index, std::intptr_t value) {
    Window* record = FindWindowRecord(window);
    if (!record) return 0;
    const std::intptr_t previous = GetWindowLongPtrA(window, index);
    switch (index) {
        case GWL_WNDPROC:
            record->procedure = reinterpret_cast<WNDPROC>(value);
            InvalidateRect(window, nullptr, TRUE);
            break;
        case GWL_ID:
            record->id = static_cast<int>(value);
            break;
        case GWL_STYLE:
            record->style = (static_cast<DWORD>(value) & ~(WS_VISIBLE | WS_DISABLED)) |
                            (record->style & WS_VISIBLE);
            break;
        case GWL_EXSTYLE:
            record->extended_style = static_cast<DWORD>(value);
            break;
        case GWL_USERDATA:
            record->user_data = value;
            break;
        case DWL_MSGRESULT:
            record->message_result = value;
            break;
        default:
            break;
    }
    return previous;
}

std::uintptr_t GetClassLongPtrA(HWND window, int index) {
    const Window* record = FindWindowRecord(window);
    if (!record) return 0;
    const WindowClass& window_class = *record->window_class;
    switch (index) {
        case GCL_STYLE:
            return window_class.style;
        case GCL_HCURSOR:
            return reinterpret_cast<std::uintptr_t>(window_class.cursor);
        case GCL_HICON:
            return reinterpret_cast<std::uintptr_t>(window_class.icon);
        case GCL_HBRBACKGROUND:
            return reinterpret_cast<std::uintptr_t>(window_class.background);
        default:
            return 0;
    }
}

std::uintptr_t SetClassLongPtrA(HWND window, int index, std::uintptr_t value) {
    Window* record = FindWindowRecord(window);
    if (!record) return 0;
    const std::uintptr_t previous = GetClassLongPtrA(window, index);
    WindowClass& window_class = *record->window_class;
    switch (index) {
        case GCL_STYLE:
            window_class.style = static_cast<UINT>(value);
            break;
        case GCL_HCURSOR:
            window_class.cursor = reinterpret_cast<HCURSOR>(value);
            break;
        case GCL_HICON:
            window_class.icon = reinterpret_cast<HICON>(value);
            if (QWidget* outer = record->Outer())
                outer->setWindowIcon(NativeIcon(window_class.icon));
            // Messages that belong to no window have it too.
            if (QApplication::windowIcon().isNull())
                QApplication::setWindowIcon(NativeIcon(window_class.icon));
            break;
        case GCL_HBRBACKGROUND:
            window_class.background = reinterpret_cast<HBRUSH>(value);
            break;
        default:
            break;
    }
    return previous;
}

int CopyText(const std::string& text, char* out, int size) {
    if (!out || size <= 0) return 0;
    std::size_t length = std::min(text.size(), static_cast<std::size_t>(size - 1));
    if (length < text.size()) {
        while (length > 0 && ContinuesCharacter(text[length])) --length;
    }
    std::copy_n(text.data(), length, out);
    out[length] = '\0';
    return static_cast<int>(length);
}

int GetClassNameA(HWND window, char* name, int size) {
    const Window* record = FindWindowRecord(window);
    return record ? CopyText(record->window_class->name, name, size) : 0;
}

BOOL SetWindowTextA(HWND window, const char* text) {
    if (!IsWindow(window)) return FALSE;
    return SendMessageA(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : "")) != 0;
}

int GetWindowTextA(HWND window, char* text, int size) {
    if (text && size > 0) *text = '\0';
    return static_cast<int>(SendMessageA(window, WM_GETTEXT, static_cast<WPARAM>(std::max(size, 0)),
                                         reinterpret_cast<LPARAM>(text)));
}

int GetWindowTextLengthA(HWND window) {
    return static_cast<int>(SendMessageA(window, WM_GETTEXTLENGTH, 0, 0));
}

std::string WindowText(HWND window) {
    std::string text(static_cast<std::size_t>(GetWindowTextLengthA(window)) + 1, '\0');
    const int length = GetWindowTextA(window, text.data(), static_cast<int>(text.size()));
    text.resize(static_cast<std::size_t>(length));
    return text;
}

LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Window* record = FindWindowRecord(window);
    if (!record) return 0;
    switch (message) {
        case WM_SETTEXT:
            record->text = reinterpret_cast<const char*>(lParam);
            if (QWidget* outer = record->Outer(); outer && outer->isWindow()) {
                outer->setWindowTitle(QString::fromUtf8(record->text));
            }
            return TRUE;
        case WM_GETTEXT:
            return CopyText(record->text, reinterpret_cast<char*>(lParam),
                            static_cast<int>(wParam));
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(record->text.size());
        case WM_SETFONT:
            record->font = reinterpret_cast<HFONT>(wParam);
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(record->font);
        case WM_CLOSE:
            DestroyWindow(window);
            return 0;
        case WM_ERASEBKGND: {
            if (!record->window_class->background) return 0;
            RECT client;
            GetClientRect(window, &client);
            FillRect(reinterpret_cast<HDC>(wParam), client, record->window_class->background);
            return 1;
        }
        case WM_PAINT: {
            PAINTSTRUCT paint;
            BeginPaint(window, &paint);
            EndPaint(window, &paint);
            return 0;
        }
        case WM_NCHITTEST:
            return HTCLIENT;
        case WM_SETCURSOR:
            if (!record->window_class->cursor) return FALSE;
            SetCursor(record->window_class->cursor);
            return TRUE;
        case WM_CANCELMODE:
            // Who still follows the mouse in there would keep it from the dialog that opens.
            if (GetCapture() == window || IsChild(window, GetCapture())) ReleaseCapture();
            if (record->widget) LetGoOfPressed(record->widget);
            return 0;
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
            return record->IsChild() ? SendMessageA(record->parent, message, wParam, lParam) : 0;
        default:
            return 0;
    }
}
