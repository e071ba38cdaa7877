#include "toolkit/windows/dialog.h"

#include <strings.h>

#include <algorithm>

namespace {

constexpr UINT kUserMessage = WM_USER + 1;

// The modal dialogs that are running, the innermost last.
struct ModalRun {
    const CRV_Dialog* dialog = nullptr;
    HWND window = nullptr;
    HACCEL accelerators = nullptr;
};

std::vector<ModalRun>& ModalRuns() {
    static std::vector<ModalRun> runs;
    return runs;
}

HHOOK accelerator_hook = nullptr;

// Lets the dialog in front translate its keys before the dialog keys see them.
LRESULT DialogAcceleratorHookProc(int code, WPARAM wParam, LPARAM lParam) {
    auto* message = reinterpret_cast<MSG*>(lParam);
    if (code >= 0 && message && !ModalRuns().empty()) {
        const ModalRun run = ModalRuns().back();
        if (run.window && run.accelerators &&
            TranslateAcceleratorA(run.window, run.accelerators, message)) {
            *message = {};
        }
    }
    return CallNextHookEx(accelerator_hook, code, wParam, lParam);
}

void DialogInstallAcceleratorHook(const CRV_Dialog& dialog, HWND window, HACCEL accelerators) {
    auto& runs = ModalRuns();
    if (runs.empty() || runs.back().dialog != &dialog) return;
    runs.back().window = window;
    runs.back().accelerators = accelerators;
    if (!accelerators || accelerator_hook) return;
    accelerator_hook =
        SetWindowsHookEx(WH_GETMESSAGE, DialogAcceleratorHookProc, nullptr, GetCurrentThreadId());
}

void EndModalRun(const CRV_Dialog& dialog) {
    auto& runs = ModalRuns();
    std::erase_if(runs, [&](const ModalRun& run) { return run.dialog == &dialog; });
    const bool is_needed = std::any_of(
        runs.begin(), runs.end(), [](const ModalRun& run) { return run.accelerators != nullptr; });
    if (is_needed || !accelerator_hook) return;
    UnhookWindowsHookEx(accelerator_hook);
    accelerator_hook = nullptr;
}

std::string DroppedPath(HDROP drop, UINT index) {
    std::string path(DragQueryFileA(drop, index, nullptr, 0) + 1, '\0');
    path.resize(DragQueryFileA(drop, index, path.data(), static_cast<UINT>(path.size())));
    return path;
}

int Truncated(int recorded, int growth, double ratio) {
    return static_cast<int>(recorded + growth * ratio);
}

}  // namespace

CRV_Dialog::~CRV_Dialog() {
    EndModalRun(*this);
    if (!IsWindow(window_)) return;
    // The window must not call an object that is ending.
    SetWindowLongPtrA(window_, GWL_USERDATA, 0);
    if (!keep_window_) DestroyWindow(window_);
}

template <typename Run>
std::intptr_t CRV_Dialog::RunWith(HWND owner, ThreadWindowsDisabler::Windows waiting, Run run) {
    owner_ = owner;
    modal_running_ = true;
    ModalRuns().push_back({this, nullptr, nullptr});
    const HWND focus = GetFocus();
    std::intptr_t result = 0;
    {
        const ThreadWindowsDisabler disabled(owner, waiting);
        result = run();
    }
    if (IsWindow(focus) && IsWindowVisible(focus)) SetFocus(focus);
    modal_running_ = false;
    EndModalRun(*this);
    return result;
}

std::intptr_t CRV_Dialog::RunModal(int template_id, HWND owner) {
    return RunWith(owner, ThreadWindowsDisabler::Windows::All, [&] {
        return DialogBoxParamA(nullptr, template_id, owner, DialogWindowProc,
                               reinterpret_cast<LPARAM>(this));
    });
}

std::intptr_t CRV_Dialog::RunModalIndirect(const RECT& rect, HWND owner, DWORD style) {
    const auto units = static_cast<DWORD>(GetDialogBaseUnits());
    DialogTemplate dialog;
    dialog.style = style;
    dialog.x = rect.left;
    dialog.y = rect.top;
    dialog.width = (rect.right - rect.left) * 4 / LOWORD(units);
    dialog.height = (rect.bottom - rect.top) * 8 / HIWORD(units);
    const auto waiting = (style & DS_SYSMODAL) ? ThreadWindowsDisabler::Windows::All
                                               : ThreadWindowsDisabler::Windows::OwnedByOwner;
    return RunWith(owner, waiting, [&] {
        return DialogBoxIndirectParamA(nullptr, dialog, owner, DialogWindowProc,
                                       reinterpret_cast<LPARAM>(this));
    });
}

bool CRV_Dialog::CreateModeless(int template_id, HWND parent) {
    InitCommonControlsEx(ICC_PROGRESS_CLASS);
    owner_ = parent;
    window_ = CreateDialogParamA(nullptr, template_id, parent, DialogWindowProc,
                                 reinterpret_cast<LPARAM>(this));
    return window_ != nullptr;
}

bool CRV_Dialog::CreateChild(int template_id, const RECT* rect, HWND parent) {
    if (!CreateModeless(template_id, parent)) return false;
    modeless_child_ = true;
    if (!rect) return true;
    SetWindowPos(window_, nullptr, rect->left, rect->top, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    SetWindowPos(window_, nullptr, 0, 0, rect->right - rect->left, rect->bottom - rect->top,
                 SWP_NOMOVE | SWP_NOZORDER);
    return true;
}

LRESULT CRV_Dialog::DialogWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        auto* dialog = reinterpret_cast<CRV_Dialog*>(lParam);
        if (!dialog) return FALSE;
        SetWindowLongPtrA(window, GWL_USERDATA, lParam);
        dialog->window_ = window;
        DialogInstallAcceleratorHook(*dialog, window, dialog->accelerators_);
        dialog->OnInitDialog();
        return TRUE;
    }
    auto* dialog = WindowObject<CRV_Dialog>(window);
    if (!dialog) return FALSE;
    const DialogMessage record{window, message, wParam, lParam};
    if (dialog->PreTranslateMessage(record)) return TRUE;
    // The object may have ended with the message.
    if (WindowObject<CRV_Dialog>(window) != dialog) return FALSE;
    LRESULT result = FALSE;
    if (dialog->Route(record, result)) return result != FALSE ? result : TRUE;
    return result;
}

bool CRV_Dialog::Route(const DialogMessage& message, LRESULT& result) {
    const auto low = LOWORD(static_cast<std::uintptr_t>(message.lParam));
    const auto high = HIWORD(static_cast<std::uintptr_t>(message.lParam));
    switch (message.message) {
        case WM_DESTROY:
            EndModalRun(*this);
            OnDestroy();
            return false;
        case WM_CLOSE:
            return OnClose();
        case WM_PAINT:
            return OnPaint();
        case WM_COMMAND:
            return RouteCommand(message);
        case WM_ACTIVATE:
            return OnActivate(LOWORD(message.wParam) != WA_INACTIVE);
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            return OnFocus(message.message == WM_SETFOCUS);
        case WM_SIZE:
            return OnSize(low, high);
        case WM_MOVING:
            return OnMoving(*reinterpret_cast<RECT*>(message.lParam),
                            static_cast<int>(message.wParam));
        case WM_MOVE:
            return OnMove(low, high);
        case WM_HSCROLL:
        case WM_VSCROLL:
            return RouteScroll(message);
        case WM_SHOWWINDOW:
            return OnShowWindow(message.wParam == 1);
        case WM_NOTIFY:
            return OnNotify(static_cast<int>(message.wParam),
                            *reinterpret_cast<NMHDR*>(message.lParam));
        case WM_DRAWITEM:
            return OnDrawItem(static_cast<int>(message.wParam),
                              *reinterpret_cast<const DRAWITEMSTRUCT*>(message.lParam));
        case WM_MOUSEWHEEL:
            return OnMouseWheel(GET_Y_LPARAM(static_cast<LPARAM>(message.wParam)), message);
        case WM_DROPFILES:
            return OnDropFiles(reinterpret_cast<HDROP>(message.wParam));
        case WM_KEYDOWN:
            return OnKeyDown(message);
        case WM_CTLCOLORDLG:
            result = reinterpret_cast<LRESULT>(background_);
            return false;
        case kUserMessage:
            OnUserMessage(message.wParam, message.lParam);
            return false;
        default:
            return RouteMouse(message);
    }
}

bool CRV_Dialog::RouteMouse(const DialogMessage& message) {
    const int x = GET_X_LPARAM(message.lParam);
    const int y = GET_Y_LPARAM(message.lParam);
    const auto keys = static_cast<int>(message.wParam);
    switch (message.message) {
        case WM_LBUTTONDBLCLK:
            return OnLButtonDblClk(x, y, keys);
        case WM_LBUTTONDOWN:
            return OnLButtonDown(x, y, keys);
        case WM_LBUTTONUP:
            return OnLButtonUp(x, y, keys);
        case WM_RBUTTONDOWN:
            return OnRButtonDown(x, y, keys);
        case WM_RBUTTONUP:
            return OnRButtonUp(x, y, keys);
        case WM_MOUSEMOVE:
            return OnMouseMove(x, y, keys);
        default:
            return false;
    }
}

// A scroll bar of the toolkit moves itself; everything else asks the dialog.
bool CRV_Dialog::RouteScroll(const DialogMessage& message) {
    if (auto* control = CRV_Control::FromWindow(reinterpret_cast<HWND>(message.lParam))) {
        control->HandleScrollRequest(message.wParam);
        return true;
    }
    return message.message == WM_HSCROLL ? OnHScroll(message.wParam, message.lParam)
                                         : OnVScroll(message.wParam, message.lParam);
}

bool CRV_Dialog::RouteCommand(const DialogMessage& message) {
    if (HIWORD(message.wParam) == EN_KILLFOCUS) {
        OnUserMessage(reinterpret_cast<WPARAM>(GetFocus()), message.lParam);
        if (WindowObject<CRV_Dialog>(message.window) != this) return true;
    }
    return OnCommand(LOWORD(message.wParam), message);
}

bool CRV_Dialog::OnClose() {
    const HWND window = window_;
    if (modal_running_) {
        const HWND button = GetDlgItem(window, IDCANCEL);
        if (button && !IsWindowEnabled(button)) return true;
        const DialogMessage cancel{window, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED), 0};
        if (!OnCommand(IDCANCEL, cancel)) EndDialog(window, IDCANCEL);
        return true;
    }
    ShowWindow(window, SW_HIDE);
    if (DestroyWindow(window)) window_ = nullptr;
    return true;
}

bool CRV_Dialog::OnDropFiles(HDROP drop) {
    POINT point;
    DragQueryPoint(drop, &point);
    std::vector<std::string> paths;
    const UINT count = DragQueryFileA(drop, 0xFFFFFFFF, nullptr, 0);
    for (UINT index = 0; index < count; ++index) {
        std::string path = DroppedPath(drop, index);
        if (!path.empty()) paths.push_back(std::move(path));
    }
    DragFinish(drop);
    std::stable_sort(paths.begin(), paths.end(), [](const auto& first, const auto& second) {
        return strcasecmp(first.c_str(), second.c_str()) < 0;
    });
    for (const std::string& path : paths) OnFileDropped(path, point);
    return false;
}

bool CRV_Dialog::OnCommand(int, const DialogMessage&) {
    return false;
}
bool CRV_Dialog::OnActivate(bool) {
    return false;
}
bool CRV_Dialog::OnFocus(bool) {
    return false;
}
bool CRV_Dialog::OnSize(int, int) {
    return false;
}
bool CRV_Dialog::OnMoving(RECT&, int) {
    return false;
}
bool CRV_Dialog::OnMove(int, int) {
    return false;
}
bool CRV_Dialog::OnHScroll(WPARAM, LPARAM) {
    return false;
}
bool CRV_Dialog::OnVScroll(WPARAM, LPARAM) {
    return false;
}
bool CRV_Dialog::OnShowWindow(bool) {
    return false;
}
bool CRV_Dialog::OnNotify(int, NMHDR&) {
    return false;
}
bool CRV_Dialog::OnDrawItem(int, const DRAWITEMSTRUCT&) {
    return false;
}
bool CRV_Dialog::OnLButtonDblClk(int, int, int) {
    return false;
}
bool CRV_Dialog::OnLButtonDown(int, int, int) {
    return false;
}
bool CRV_Dialog::OnLButtonUp(int, int, int) {
    return false;
}
bool CRV_Dialog::OnRButtonDown(int, int, int) {
    return false;
}
bool CRV_Dialog::OnRButtonUp(int, int, int) {
    return false;
}
bool CRV_Dialog::OnMouseMove(int, int, int) {
    return false;
}
bool CRV_Dialog::OnMouseWheel(int, const DialogMessage&) {
    return false;
}
bool CRV_Dialog::OnKeyDown(const DialogMessage&) {
    return false;
}
bool CRV_Dialog::OnUserMessage(WPARAM, LPARAM) {
    return false;
}

void CRV_Dialog::CenterOnScreen() {
    RECT rect;
    GetWindowRect(window_, &rect);
    const int width = rect.right - rect.left;
    const int height = rect.bottom - rect.top;
    MoveWindow(window_, (GetSystemMetrics(SM_CXSCREEN) >> 1) - (width >> 1),
               (GetSystemMetrics(SM_CYSCREEN) >> 1) - (height >> 1), width, height, TRUE);
}

void CRV_Dialog::GetClientRect(RECT& rect) const {
    ::GetClientRect(window_, &rect);
}

void CRV_Dialog::GetNormalRect(RECT& rect) const {
    WINDOWPLACEMENT placement;
    if (GetWindowPlacement(window_, &placement)) {
        rect = placement.rcNormalPosition;
    } else {
        GetWindowRect(window_, &rect);
    }
}

bool CRV_Dialog::GetNormalSize(int& width, int& height) const {
    RECT rect;
    GetNormalRect(rect);
    width = rect.right - rect.left;
    height = rect.bottom - rect.top;
    return true;
}

void CRV_Dialog::GetPosition(int& x, int& y) const {
    RECT rect;
    GetNormalRect(rect);
    x = rect.left;
    y = rect.top;
}

void CRV_Dialog::SetX(int x) {
    RECT rect;
    GetNormalRect(rect);
    MoveWindow(window_, x, rect.top, rect.right - rect.left, rect.bottom - rect.top, TRUE);
}

void CRV_Dialog::SetWidth(int width) {
    RECT rect;
    GetWindowRect(window_, &rect);
    SetWindowPos(window_, nullptr, 0, 0, width, rect.bottom - rect.top,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool CRV_Dialog::GetCursorPos(POINT& point) const {
    return ::GetCursorPos(&point) && ScreenToClient(window_, &point);
}

void ControlAnchorListAdd(ControlAnchorList& list, CRV_Control& control, bool move_x, bool move_y,
                          bool stretch_width, bool stretch_height) {
    CRV_ControlAnchor anchor;
    anchor.control = &control;
    control.GetPosition(anchor.x, anchor.y);
    RECT client;
    control.GetClientRect(client);
    anchor.width = client.right - client.left;
    anchor.height = client.bottom - client.top;
    anchor.move_x = move_x;
    anchor.move_y = move_y;
    anchor.stretch_width = stretch_width;
    anchor.stretch_height = stretch_height;
    list.push_back(anchor);
}

void ControlAnchorListAddProportional(ControlAnchorList& list, CRV_Control& control, bool move_x,
                                      bool stretch_width, bool stretch_height, double x_ratio,
                                      double y_ratio) {
    ControlAnchorListAdd(list, control, move_x, false, stretch_width, stretch_height);
    CRV_ControlAnchor& anchor = list.back();
    RECT window;
    control.GetWindowRect(window);
    anchor.width = window.right - window.left;
    anchor.height = window.bottom - window.top;
    anchor.proportional = true;
    anchor.x_ratio = x_ratio;
    anchor.y_ratio = y_ratio;
}

void ControlAnchorListApply(const ControlAnchorList& list, int dx, int dy) {
    for (const CRV_ControlAnchor& anchor : list) {
        const double x_ratio = anchor.proportional ? anchor.x_ratio : 1.0;
        const double y_ratio = anchor.proportional ? anchor.y_ratio : 1.0;
        anchor.control->Move(anchor.move_x ? Truncated(anchor.x, dx, x_ratio) : anchor.x,
                             anchor.move_y ? Truncated(anchor.y, dy, y_ratio) : anchor.y);
        if (anchor.stretch_width || anchor.stretch_height) {
            anchor.control->Resize(
                anchor.stretch_width ? Truncated(anchor.width, dx, x_ratio) : anchor.width,
                anchor.stretch_height ? Truncated(anchor.height, dy, y_ratio) : anchor.height);
        }
        anchor.control->Update();
    }
}
