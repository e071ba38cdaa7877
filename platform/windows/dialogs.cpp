#include "platform/windows/dialogs.h"

#include <QApplication>
#include <QFontMetrics>

#include "platform/controls/controls.h"
#include "platform/controls/menu.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/icon.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/scrolled_dialog.h"

namespace {

constexpr const char* kDialogClass = "#32770";

int ScaleX(int units) {
    return (units * LOWORD(static_cast<DWORD>(GetDialogBaseUnits())) + 2) / 4;
}
int ScaleY(int units) {
    return (units * HIWORD(static_cast<DWORD>(GetDialogBaseUnits())) + 4) / 8;
}

DialogState* StateOf(HWND dialog) {
    Window* window = FindWindowRecord(dialog);
    return window ? window->dialog.get() : nullptr;
}

void SetItemImage(HWND control, const DialogItem& item) {
    if (item.image == 0) return;
    const bool is_button = (item.style & (BS_ICON | BS_BITMAP)) != 0;
    const bool is_icon =
        is_button ? (item.style & BS_ICON) != 0 : (item.style & SS_TYPEMASK) == SS_ICON;
    const auto image = is_icon ? reinterpret_cast<LPARAM>(LoadIcon(item.image))
                               : reinterpret_cast<LPARAM>(LoadBitmap(item.image));
    SendMessageA(control, is_button ? BM_SETIMAGE : STM_SETIMAGE,
                 is_icon ? IMAGE_ICON : IMAGE_BITMAP, image);
}

void CreateItem(Window& dialog, const DialogItem& item, HINSTANCE instance) {
    const DWORD style = item.style | WS_CHILD | (item.hidden ? 0 : WS_VISIBLE);
    const int left = ScaleX(item.x);
    const int top = ScaleY(item.y);
    const HWND control = CreateWindowExA(
        item.extended_style, item.window_class.c_str(), item.text.c_str(), style, left, top,
        ScaleX(item.x + item.width) - left, ScaleY(item.y + item.height) - top, dialog.handle,
        ChildId(item.id), instance, nullptr);
    if (!control) return;
    SendMessageA(control, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)),
                 FALSE);
    SetItemImage(control, item);
    const bool is_default =
        item.window_class == "BUTTON" && (item.style & BS_TYPEMASK) == BS_DEFPUSHBUTTON;
    if (is_default && dialog.dialog->default_button == 0) dialog.dialog->default_button = item.id;
}

// Over the middle of the owner, or of the screen, and never outside of it.
void Center(HWND dialog, HWND owner) {
    MONITORINFO monitor;
    if (!GetMonitorInfoA(MonitorFromWindow(owner, MONITOR_DEFAULTTONEAREST), &monitor)) return;
    const RECT& area = monitor.rcWork;
    RECT around = area;
    if (IsWindowVisible(owner)) GetWindowRect(owner, &around);
    RECT place;
    GetWindowRect(dialog, &place);
    const int width = place.right - place.left;
    const int height = place.bottom - place.top;
    const int left = (around.left + around.right - width) / 2;
    const int top = (around.top + around.bottom - height) / 2;
    SetWindowPos(dialog, nullptr, std::max(area.left, std::min(left, area.right - width)),
                 std::max(area.top, std::min(top, area.bottom - height)), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

Window* MakeDialog(HINSTANCE instance, const DialogTemplate& dialog, HWND parent, DLGPROC procedure,
                   LPARAM parameter, bool modal) {
    EnsureApplication();
    POINT corner{ScaleX(dialog.x), ScaleY(dialog.y)};
    const bool is_child = (dialog.style & WS_CHILD) != 0;
    if (!is_child && parent) ClientToScreen(parent, &corner);
    const int width = ScaleX(dialog.width);
    const int height = ScaleY(dialog.height);
    const HWND handle = CreateWindowExA(dialog.extended_style, kDialogClass, dialog.caption.c_str(),
                                        dialog.style & ~WS_VISIBLE, corner.x, corner.y, width,
                                        height, parent, nullptr, instance, nullptr);
    Window* window = FindWindowRecord(handle);
    if (!window) return nullptr;
    // The template's size is that of the client area.
    ResizeInside(*window, QSize(width, height));
    TellGeometry(handle);
    window->dialog = std::make_unique<DialogState>();
    window->dialog->procedure = procedure;
    window->dialog->modal = modal;
    if (dialog.menu) SetMenu(handle, LoadMenu(dialog.menu));
    for (const DialogItem& item : dialog.items) CreateItem(*window, item, instance);
    if (!is_child && (dialog.style & DS_CENTER)) Center(handle, window->parent);

    const HWND first = GetNextDlgTabItem(handle, nullptr, FALSE);
    window->last_focus = first;
    const LRESULT wants_focus =
        SendMessageA(handle, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), parameter);
    if (!IsWindow(handle)) return window->dialog->modal ? window : nullptr;
    // The text of the field that one begins in is marked, as after Tab.
    if (wants_focus && (SendMessageA(first, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)) {
        SendMessageA(first, EM_SETSEL, 0, -1);
    }
    if (!wants_focus && FocusWindow() && IsChild(handle, FocusWindow())) {
        window->last_focus = FocusWindow();
    }
    if (modal) FitToScreen(*window);
    if ((dialog.style & WS_VISIBLE) && !modal) ShowWindow(handle, SW_SHOW);
    return window;
}

// Dispatches messages until the dialog has an answer or is gone.
std::intptr_t RunDialog(Window& window) {
    const HWND handle = window.handle;
    DialogState& state = *window.dialog;
    if (IsWindow(handle) && !state.ended) ShowWindow(handle, SW_SHOW);
    CountLoop();
    while (IsWindow(handle) && !state.ended) {
        MSG message;
        if (!GetMessageA(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return -1;
        }
        DispatchInLoop(handle, message);
    }
    return state.result;
}

LRESULT EraseDialog(Window& window, HDC context) {
    const auto context_word = reinterpret_cast<WPARAM>(context);
    const auto handle_word = reinterpret_cast<LPARAM>(window.handle);
    HBRUSH brush = nullptr;
    if (window.dialog && window.dialog->procedure) {
        brush = reinterpret_cast<HBRUSH>(
            window.dialog->procedure(window.handle, WM_CTLCOLORDLG, context_word, handle_word));
    }
    RECT client;
    GetClientRect(window.handle, &client);
    FillRect(context, client, brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
    return 1;
}

LRESULT DefaultHandling(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND dialog = window.handle;
    switch (message) {
        case WM_ERASEBKGND:
            return EraseDialog(window, reinterpret_cast<HDC>(wParam));
        case WM_CLOSE: {
            const HWND cancel = GetDlgItem(dialog, IDCANCEL);
            if (cancel && !IsWindowEnabled(cancel)) return 0;
            PostMessageA(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED),
                         reinterpret_cast<LPARAM>(cancel));
            return 0;
        }
        case WM_NEXTDLGCTL: {
            // From the last field of a section it goes on in the next one.
            const HWND whole = GetAncestor(dialog, GA_ROOT);
            const HWND next = lParam ? reinterpret_cast<HWND>(wParam)
                                     : GetNextDlgTabItem(whole, GetFocus(), wParam != 0);
            if (next) FocusByKey(next);
            return 0;
        }
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
            if (!window.IsChild())
                ScrollByWheel(window, GET_Y_LPARAM(wParam), message == WM_MOUSEHWHEEL);
            return DefWindowProcA(dialog, message, wParam, lParam);
        default:
            return DefWindowProcA(dialog, message, wParam, lParam);
    }
}

}  // namespace

LRESULT DefDlgProcA(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    Window* window = FindWindowRecord(dialog);
    if (!window) return 0;
    if (window->dialog && window->dialog->procedure) {
        window->message_result = 0;
        const LRESULT handled = window->dialog->procedure(dialog, message, wParam, lParam);
        if (message == WM_INITDIALOG || message == WM_CTLCOLORDLG) return handled;
        if (handled) return window->message_result;
        if (!IsWindow(dialog)) return 0;
    }
    return DefaultHandling(*window, message, wParam, lParam);
}

std::intptr_t DialogBoxIndirectParamA(HINSTANCE instance, const DialogTemplate& dialog, HWND owner,
                                      DLGPROC procedure, LPARAM parameter) {
    const HWND above = owner ? GetAncestor(owner, GA_ROOT) : nullptr;
    const HWND focus = GetFocus();
    const bool was_disabled = above && EnableWindow(above, FALSE);
    Window* window = MakeDialog(instance, dialog, above, procedure, parameter, true);
    const std::intptr_t result = window ? RunDialog(*window) : -1;
    if (above && !was_disabled) EnableWindow(above, TRUE);
    if (window) DestroyWindow(window->handle);
    if (IsWindow(focus) && !IsBlocked(focus) && IsWindowVisible(focus)) {
        SetFocus(focus);
    } else if (above) {
        SetActiveWindow(above);
    }
    return result;
}

std::intptr_t DialogBoxParamA(HINSTANCE instance, int template_id, HWND owner, DLGPROC procedure,
                              LPARAM parameter) {
    const auto dialog = LoadDialogTemplate(template_id);
    if (!dialog) return -1;
    return DialogBoxIndirectParamA(instance, *dialog, owner, procedure, parameter);
}

HWND CreateDialogIndirectParamA(HINSTANCE instance, const DialogTemplate& dialog, HWND parent,
                                DLGPROC procedure, LPARAM parameter) {
    const Window* window = MakeDialog(instance, dialog, parent, procedure, parameter, false);
    return window ? window->handle : nullptr;
}

HWND CreateDialogParamA(HINSTANCE instance, int template_id, HWND parent, DLGPROC procedure,
                        LPARAM parameter) {
    const auto dialog = LoadDialogTemplate(template_id);
    if (!dialog) return nullptr;
    return CreateDialogIndirectParamA(instance, *dialog, parent, procedure, parameter);
}

BOOL EndDialog(HWND dialog, std::intptr_t result) {
    DialogState* state = StateOf(dialog);
    if (!state) return FALSE;
    state->ended = true;
    state->result = result;
    ShowWindow(dialog, SW_HIDE);
    PostMessageA(dialog, WM_NULL, 0, 0);
    return TRUE;
}

void AddDialogItem(HWND dialog, const DialogItem& item) {
    Window* const window = FindWindowRecord(dialog);
    if (window && window->dialog) CreateItem(*window, item, nullptr);
}

HWND GetDlgItem(HWND dialog, int id) {
    const Window* window = FindWindowRecord(dialog);
    if (!window) return nullptr;
    for (const HWND child : window->children) {
        const Window* item = FindWindowRecord(child);
        if (item && item->id == id) return child;
    }
    return nullptr;
}

int GetDlgCtrlID(HWND control) {
    return static_cast<int>(GetWindowLongPtrA(control, GWL_ID));
}

BOOL SetDlgItemTextA(HWND dialog, int id, const char* text) {
    return SetWindowTextA(GetDlgItem(dialog, id), text);
}

UINT GetDlgItemTextA(HWND dialog, int id, char* text, int size) {
    return static_cast<UINT>(GetWindowTextA(GetDlgItem(dialog, id), text, size));
}

LRESULT SendDlgItemMessageA(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessageA(GetDlgItem(dialog, id), message, wParam, lParam);
}

BOOL CheckDlgButton(HWND dialog, int id, UINT check) {
    const HWND button = GetDlgItem(dialog, id);
    SendMessageA(button, BM_SETCHECK, check, 0);
    return button != nullptr;
}

LONG GetDialogBaseUnits() {
    static const LONG units = [] {
        EnsureApplication();
        const auto font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
        const QFontMetrics metrics(NativeFont(font));
        const QString letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
        const int width = (metrics.horizontalAdvance(letters) / 26 + 1) / 2;
        return static_cast<LONG>(MAKELPARAM(std::max(width, 1), std::max(metrics.height(), 1)));
    }();
    return units;
}
