#include "platform/controls/control.h"

#include <QApplication>
#include <QCoreApplication>

#include "platform/drawing/device_context.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/dialogs.h"

Window::Window() = default;
Window::~Window() = default;

QSize Control::Fit(const Window&, QSize size) const {
    return size;
}
HWND Control::KeyWindow(const Window& window) const {
    return window.handle;
}
bool Control::IsOwnerDrawn(const Window&) const {
    return false;
}

void PrepareWidget(QWidget& widget) {
    widget.setFocusPolicy(Qt::TabFocus);
    widget.setMouseTracking(true);
    widget.setAttribute(Qt::WA_NoMousePropagation);
}

LRESULT GiveText(const QString& text, LPARAM buffer) {
    const QByteArray bytes = text.toUtf8();
    std::copy_n(bytes.constData(), bytes.size() + 1, reinterpret_cast<char*>(buffer));
    return bytes.size();
}

LRESULT NotifyCommand(const Window& window, int code) {
    return SendMessageA(window.parent, WM_COMMAND, MAKEWPARAM(window.id, code),
                        reinterpret_cast<LPARAM>(window.handle));
}

LRESULT NotifyParent(const Window& window, UINT code, NMHDR& header) {
    header.hwndFrom = window.handle;
    header.idFrom = static_cast<std::uintptr_t>(window.id);
    header.code = code;
    return SendMessageA(window.parent, WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

LRESULT Control::Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN: {
            if (TakesFocus() && GetFocus() != KeyWindow(window)) {
                const unsigned loops = LoopCount();
                SetFocus(window.handle);
                if (!IsWindow(window.handle)) return 0;
                if (LoopCount() != loops) {
                    PressWasInterrupted(window);
                    return 0;
                }
            }
            PlayBack(window.handle, message);
            return 0;
        }
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL: {
            const QEvent* event = TakesWheel() ? CurrentEvent(window.handle, message) : nullptr;
            if (event && PlayBack(window.handle, message) && event->isAccepted()) return 0;
            return SendMessageA(window.parent, message, wParam, lParam);
        }
        case WM_MOUSEMOVE:
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONUP:
        case WM_RBUTTONDBLCLK:
        case WM_MBUTTONUP:
        case WM_MBUTTONDBLCLK:
        case WM_KEYUP:
        case WM_SYSKEYUP:
            PlayBack(window.handle, message);
            return 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            // Keys that make characters wait for their character message.
            if (CharactersOf(CurrentEvent(window.handle, message)).empty()) {
                PlayBack(window.handle, message);
            }
            return 0;
        case WM_SYSCHAR:
            return 0;  // a letter with Alt chooses something, it isn't written
        case WM_CHAR:
            if (wParam != VK_TAB) PlayBack(window.handle, message);
            return 0;
        case WM_SETFONT:
            if (window.widget) window.widget->setFont(NativeFont(reinterpret_cast<HFONT>(wParam)));
            return DefWindowProcA(window.handle, message, wParam, lParam);
        case WM_SETCURSOR:
            RestoreCursor(window.handle);
            return TRUE;
        case WM_PAINT:
            // Only what nobody else has painted shows the control's own look.
            if (!window.invalid.isEmpty()) {
                window.invalid = {};
                window.program_painted = false;
                if (window.widget) window.widget->update();
            }
            return 0;
        case WM_ERASEBKGND: {
            RECT client;
            GetClientRect(window.handle, &client);
            FillRect(reinterpret_cast<HDC>(wParam), client, GetSysColorBrush(COLOR_BTNFACE));
            return 1;
        }
        default:
            return DefWindowProcA(window.handle, message, wParam, lParam);
    }
}

LRESULT ControlProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    Window* window = FindWindowRecord(handle);
    return window && window->control ? window->control->Handle(*window, message, wParam, lParam)
                                     : 0;
}

std::vector<WindowClass> StandardControlClasses() {
    struct Entry {
        const char* name;
        ControlMaker make;
    };
    constexpr Entry kControls[] = {
        {"BUTTON", MakeButton},
        {"EDIT", MakeEdit},
        {"COMBOBOX", MakeComboBox},
        {"STATIC", MakeStatic},
        {"LISTBOX", MakeListBox},
        {"SCROLLBAR", MakeScrollBar},
        {"msctls_trackbar32", MakeTrackBar},
        {"msctls_progress32", MakeProgressBar},
        {"msctls_updown32", MakeUpDown},
        {"msctls_statusbar32", MakeStatusBar},
        {"ToolbarWindow32", MakeToolbar},
        {"tooltips_class32", MakeTooltips},
        {"SysListView32", MakeListView},
        {"SysTreeView32", MakeTreeView},
        {"SysTabControl32", MakeTabControl},
    };
    std::vector<WindowClass> classes;
    for (const Entry& entry : kControls) {
        WindowClass record;
        record.name = entry.name;
        record.style = CS_DBLCLKS;
        record.procedure = ControlProcedure;
        record.make_control = entry.make;
        classes.push_back(record);
    }
    WindowClass dialog;
    dialog.name = "#32770";
    dialog.style = CS_DBLCLKS;
    dialog.procedure = DefDlgProcA;
    classes.push_back(dialog);
    return classes;
}

BOOL InitCommonControlsEx(DWORD) {
    EnsureApplication();
    return TRUE;
}
