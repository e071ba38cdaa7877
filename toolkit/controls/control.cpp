/*
 * Ties an object to a window and gives all controls their common geometry, text and focus calls.
 * The window's user data holds the object's address, and a set of living objects tells whether
 * that address still counts; FromWindow needs both. Messages of a subclassed window go through
 * WindowProc to OnMessage and from there to the procedure that was there before. Notices come by
 * HandleNotice and end in the listener. Release undoes these ties, and destroys the window if the
 * control made it.
 */
#include "toolkit/controls/control.h"

#include <unordered_set>

#include "platform/controls/controls.h"
#include "platform/drawing/device_context.h"
#include "platform/system/resources.h"
#include "platform/system/text_encoding.h"
#include "platform/windows/dialogs.h"

namespace {

// Tells objects of controls from whatever else a window's user data may hold.
std::unordered_set<const CRV_Control*>& LiveControls() {
    // Made within the constructor of the first control, so it is ready for static controls and
    // outlives them at the end of the program.
    static std::unordered_set<const CRV_Control*> controls;
    return controls;
}

BOOL DisableWindowCallback(HWND window, LPARAM) {
    EnableWindow(window, FALSE);
    // TRUE keeps the enumeration going.
    return TRUE;
}

// The first so many characters of a window's text.
std::string ReadText(HWND window, int most) {
    std::string text = WindowText(window);
    int characters = 0;
    for (std::size_t place = 0; place < text.size(); ++place) {
        // Counts the first bytes of characters, so the cut never falls inside one. With a limit of
        // 2 and a two-byte é, "aéb" is cut at byte 3, where b would be the third character, and
        // "aé" remains.
        if (!ContinuesCharacter(text[place]) && characters++ == most) {
            text.resize(place);
            break;
        }
    }
    return text;
}

}  // namespace

CRV_Control::CRV_Control() {
    LiveControls().insert(this);
}

CRV_Control::~CRV_Control() {
    // Must come before the erasing: FromWindow no longer knows an erased object, and the window
    // would keep its procedure and the dead address.
    ReleaseWindow();
    LiveControls().erase(this);
}

bool CRV_Control::CreateFromResource(HWND, int, const RECT&, int) {
    // The base makes no window; it merely answers whether the control is still free for one.
    return window_ == nullptr;
}

bool CRV_Control::Create(HWND, int, const RECT&, const std::string&) {
    return window_ == nullptr;
}

bool CRV_Control::CreateAlternate(HWND, int, const RECT&, const std::string&) {
    return window_ == nullptr;
}

bool CRV_Control::Attach(int id, HWND dialog) {
    const HWND item = GetDlgItem(dialog, id);
    if (!item) return false;
    // Another window is let go first, and destroyed if the control made it. An item that isn't
    // found leaves the old tie as it was.
    if (window_ != item) ReleaseWindow();
    window_ = item;
    parent_window_ = dialog;
    id_ = id;
    return OnAttached();
}

bool CRV_Control::CreateControlWindow(const char* window_class, const std::string& text,
                                      DWORD style, DWORD extended_style, HWND dialog, int id,
                                      const RECT& rect) {
    if (window_) return false;
    window_ =
        CreateWindowExA(extended_style, window_class, text.c_str(), style | WS_CHILD | WS_VISIBLE,
                        rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, dialog,
                        ChildId(id), nullptr, this);
    if (!window_) {
        // Read at once, before another system call can replace the error.
        last_result_ = static_cast<int>(GetLastError());
        return false;
    }
    parent_window_ = dialog;
    id_ = id;
    owns_window_ = true;
    // The kind sets itself up before the font arrives, so a subclassed control sees WM_SETFONT in
    // its OnMessage.
    OnAttached();
    return FinishCreate(id, dialog);
}

bool CRV_Control::FinishCreate(int id, HWND dialog) {
    if (!window_) return false;
    parent_window_ = dialog;
    id_ = id;
    // A new control would otherwise show the old system font.
    SendMessageA(window_, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)),
                 TRUE);
    owns_window_ = true;
    return true;
}

void CRV_Control::ReleaseWindow() {
    // The window may be gone already or belong to another object by now; then its data stays
    // untouched.
    if (FromWindow(window_) == this) {
        // If someone else has subclassed the window since, putting the old procedure back would
        // cut them off.
        if (previous_procedure_ && GetWindowProc(window_) == WindowProc) {
            SetWindowProc(window_, previous_procedure_);
        }
        // Cleared before the window is destroyed, so the messages of its end don't reach an object
        // that is itself ending.
        SetWindowLongPtrA(window_, GWL_USERDATA, 0);
    }
    previous_procedure_ = nullptr;
    if (owns_window_) ::DestroyWindow(window_);
    window_ = nullptr;
    owns_window_ = false;
}

bool CRV_Control::DestroyWindow() {
    if (owns_window_) ReleaseWindow();
    return true;
}

CRV_Control* CRV_Control::FromWindow(HWND window) {
    auto* object = WindowObject<CRV_Control>(window);
    // The address is looked up, not followed, so a stale one gives null. Methods use this to learn
    // whether they still exist after foreign code has run.
    return object && LiveControls().contains(object) ? object : nullptr;
}

bool CRV_Control::IsAlive(const CRV_Control* control) {
    return LiveControls().contains(control);
}

void CRV_Control::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_COMMAND) return;
    if (notice.code == BN_UNPUSHED) LetKeysGo();
    if (notice.code == BN_CLICKED) TellListener();
}

void CRV_Control::TellListener() {
    // A copy, since ending the control destroys listener_ while it would still be running. No
    // member is touched after the call.
    const auto listener = listener_;
    if (listener) listener();
}

void CRV_Control::StoreInWindow() {
    SetWindowLongPtrA(window_, GWL_USERDATA, reinterpret_cast<std::intptr_t>(this));
}

void CRV_Control::SubclassWindow() {
    StoreInWindow();
    // A second call must not store WindowProc as its own predecessor, or OnMessage would call
    // itself without end. For the classes registered here there is no predecessor, and OnMessage
    // falls back to DefWindowProcA.
    if (GetWindowProc(window_) != WindowProc) {
        previous_procedure_ = SetWindowProc(window_, WindowProc);
    }
}

void CRV_Control::RegisterControlClass(const char* name, HBRUSH background, UINT style) {
    WNDCLASSA window_class;
    window_class.style = style;
    window_class.lpfnWndProc = WindowProc;
    window_class.hCursor = LoadCursorA(nullptr, IDC_ARROW);
    window_class.hbrBackground = background;
    window_class.lpszClassName = name;
    RegisterClassA(&window_class);
}

LRESULT CRV_Control::WindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    CRV_Control* control = FromWindow(window);
    // Messages that come before the object is stored, or after it has ended, get the default
    // treatment.
    return control ? control->OnMessage(message, wParam, lParam)
                   : DefWindowProcA(window, message, wParam, lParam);
}

LRESULT CRV_Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!previous_procedure_) return DefWindowProcA(window_, message, wParam, lParam);
    return CallWindowProcA(previous_procedure_, window_, message, wParam, lParam);
}

bool CRV_Control::HandleScrollRequest(WPARAM) {
    return false;
}

bool CRV_Control::GetWindowBounds(RECT& bounds) const {
    ::GetWindowRect(window_, &bounds);
    return true;
}

bool CRV_Control::GetWindowRect(RECT& rect) const {
    ::GetWindowRect(window_, &rect);
    return true;
}

void CRV_Control::GetPosition(int& x, int& y) const {
    // The placement gives the restored position, even while the window is minimized or maximized.
    WINDOWPLACEMENT placement;
    GetWindowPlacement(window_, &placement);
    x = placement.rcNormalPosition.left;
    y = placement.rcNormalPosition.top;
}

bool CRV_Control::Move(int x, int y) {
    return SetWindowPos(window_, nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE) !=
           FALSE;
}

int CRV_Control::GetX() const {
    int x = 0;
    int y = 0;
    GetPosition(x, y);
    return x;
}

bool CRV_Control::SetX(int x) {
    return Move(x, GetY());
}

int CRV_Control::GetY() const {
    int x = 0;
    int y = 0;
    GetPosition(x, y);
    return y;
}

bool CRV_Control::SetY(int y) {
    return Move(GetX(), y);
}

bool CRV_Control::GetClientSize(int& width, int& height) const {
    RECT rect;
    ::GetClientRect(window_, &rect);
    // A client area begins at 0, 0, so its right and bottom edges are its width and height.
    width = rect.right;
    height = rect.bottom;
    return true;
}

bool CRV_Control::Resize(int width, int height) {
    return SetWindowPos(window_, nullptr, 0, 0, width, height,
                        SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE) != FALSE;
}

int CRV_Control::GetWidth() const {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    return width;
}

bool CRV_Control::SetWidth(int width) {
    return Resize(width, GetHeight());
}

int CRV_Control::GetHeight() const {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    return height;
}

bool CRV_Control::SetHeight(int height) {
    return Resize(GetWidth(), height);
}

void CRV_Control::UseSmoothWheel() {
    SetSmoothWheel(window_);
}

bool CRV_Control::Update() {
    UpdateWindow(window_);
    return true;
}

bool CRV_Control::Enable(bool enable) {
    EnableWindow(window_, enable);
    return false;
}

bool CRV_Control::IsEnabled() const {
    return IsWindowEnabled(window_) != FALSE;
}

bool CRV_Control::DisableAll() {
    EnableWindow(window_, FALSE);
    // Reaches children of children as well.
    EnumChildWindows(window_, DisableWindowCallback, 0);
    return false;
}

void CRV_Control::TakeFocus() {
    SetFocus(window_);
}

void CRV_Control::LetKeysGo() {
    const HWND focus = GetFocus();
    // The focus may lie in an inner window, such as the edit field of a combo box. Sent, not
    // posted: the parent has dealt with it on return.
    if (focus == window_ || IsChild(window_, focus)) SendMessageA(parent_window_, kKeysLetGo, 0, 0);
}

bool CRV_Control::Show(bool show) {
    return ShowWindow(window_, show ? SW_SHOW : SW_HIDE) != FALSE;
}

bool CRV_Control::IsShown() const {
    return IsWindowVisible(window_) != FALSE;
}

bool CRV_Control::IsUnderMouse() const {
    POINT cursor;
    ::GetCursorPos(&cursor);
    // Without the test for null, a control that has no window would match a point where no window
    // lies.
    return window_ != nullptr && WindowFromPoint(cursor) == window_;
}

bool CRV_Control::Hide() {
    return ShowWindow(window_, SW_HIDE) != FALSE;
}

bool CRV_Control::GetClientRect(RECT& rect) const {
    return ::GetClientRect(window_, &rect) != FALSE;
}

bool CRV_Control::GetScreenRect(RECT& rect) const {
    return ::GetWindowRect(window_, &rect) != FALSE;
}

POINT CRV_Control::GetCursorPoint() const {
    POINT point;
    GetCursorPos(point);
    return point;
}

bool CRV_Control::GetCursorPos(POINT& point) const {
    // False if either step fails; after a failed conversion the point isn't in client coordinates.
    return ::GetCursorPos(&point) && ScreenToClient(window_, &point);
}

POINT CRV_Control::FromScreen(POINT point) const {
    ScreenToClient(window_, &point);
    return point;
}

void CRV_Control::Invalidate() {
    InvalidateRect(window_, nullptr, TRUE);
}

bool CRV_Control::SetText(const std::string& text) {
    const bool set = SetWindowTextA(window_, text.c_str()) != FALSE;
    // Paints at once, so the text shows even if the program is busy afterwards.
    UpdateWindow(window_);
    return set;
}

bool CRV_Control::SetTextFromResource(int text_id) {
    return SetText(LoadString(text_id));
}
bool CRV_Control::SetTextInt(int value) {
    return SetText(std::to_string(value));
}
bool CRV_Control::ClearText() {
    return SetText({});
}
std::string CRV_Control::GetText() const {
    return ReadText(window_, 511);
}
std::string CRV_Control::GetLongText() const {
    return ReadText(window_, 1023);
}
std::string CRV_Control::GetWholeText() const {
    std::string text = WindowText(window_);
    // Edit fields end lines with two characters: "a\r\nb" becomes "a\nb".
    std::erase(text, '\r');
    return text;
}
