#include "toolkit/windows/form.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <utility>

#include "document/project/ruler_units.h"
#include "platform/drawing/device_context.h"
#include "toolkit/controls/tooltip.h"

namespace {

constexpr std::uintptr_t kTimer = 19116;
constexpr UINT kRunAction = WM_USER + 99;

// What other threads have asked for, by the number that the window gets.
class WaitingActions {
public:
    std::uintptr_t Add(std::function<void()> action) {
        const std::lock_guard lock(mutex_);
        actions_[++last_] = std::move(action);
        return last_;
    }
    std::function<void()> Take(std::uintptr_t number) {
        const std::lock_guard lock(mutex_);
        auto node = actions_.extract(number);
        return node ? std::move(node.mapped()) : std::function<void()>();
    }

private:
    std::mutex mutex_;
    std::map<std::uintptr_t, std::function<void()>> actions_;
    std::uintptr_t last_ = 0;
};

WaitingActions& Waiting() {
    static WaitingActions actions;
    return actions;
}

}  // namespace

void RunInWindow(WindowRef form, std::function<void()> action) {
    const std::uintptr_t number = Waiting().Add(std::move(action));
    if (!PostMessageA(form, kRunAction, number, 0)) Waiting().Take(number);
}

std::intptr_t Form::RunModal(int template_id, HWND owner) {
    // Those of an earlier run.
    fields_.clear();
    own_fields_.clear();
    value_takers_.clear();
    anchors_.clear();
    tooltip_ = nullptr;
    return CRV_Dialog::RunModal(template_id, owner);
}

void Form::End(int result) {
    EndDialog(window_, result);
}

void Form::GoToNextField() {
    SendMessageA(window_, WM_NEXTDLGCTL, 0, 0);
}

void Form::GoToItem(int item) {
    SendMessageA(window_, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(GetDlgItem(window_, item)), TRUE);
}

void Form::StandBeside(const CRV_IntRect& place) {
    constexpr int kGap = 12;
    const WindowFrame frame = GetWindowFrame(window_);
    const CRV_IntRect screen = GetWorkArea(window_);
    const int last_left = std::max(screen.left, screen.right - frame.width);
    const int last_top = std::max(screen.top, screen.bottom - frame.height);
    int left = std::clamp(place.right + kGap, screen.left, last_left);
    int top = std::clamp(place.top, screen.top, last_top);
    if (place.right + kGap > last_left) {
        const int on_the_left = place.left - kGap - frame.width;
        const int below = place.bottom + kGap;
        if (on_the_left >= screen.left) {
            left = on_the_left;
        } else if (below <= last_top) {
            left = std::clamp(place.left, screen.left, last_left);
            top = below;
        }
    }
    MoveWindowTo(window_, {left, top, 0, 0, false});
}

void Form::SetTitle(const std::string& title) {
    SetWindowTextA(window_, title.c_str());
}

void Form::SetWindowIcon(int icon_id) {
    SetClassLongPtrA(window_, GCL_HICON, reinterpret_cast<std::uintptr_t>(LoadIcon(icon_id)));
}

void Form::SetTip(int command, int text_id) {
    tips_[command] = text_id;
}

void Form::AddTip(CRV_Control& control, int text_id) {
    if (tooltip_ != nullptr || TooltipCreate(tooltip_, window_))
        TooltipAddToolFromResource(text_id, control.GetHandle(), tooltip_);
}

void Form::SetBackground(COLORREF color) {
    background_ = CreateSolidBrush(color);
}

void Form::ShowPicture(const CRV_GdiCanvas& picture) {
    picture_ = &picture;
    const RECT& size = picture.GetRect();
    RECT outer, inner;
    GetWindowRect(window_, &outer);
    GetClientRect(inner);
    SetWindowPos(window_, nullptr, 0, 0, outer.right - outer.left - inner.right + size.right,
                 outer.bottom - outer.top - inner.bottom + size.bottom,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool Form::OnPaint() {
    if (picture_ == nullptr) return false;
    PAINTSTRUCT paint;
    BeginPaint(window_, &paint);
    picture_->BlitToWindow(nullptr, nullptr, window_);
    EndPaint(window_, &paint);
    return true;
}

void Form::AcceptFiles() {
    DragAcceptFiles(window_, TRUE);
}

void Form::AcceptRequests(const char* name) {
    ListenForRequests(window_, name);
}

void Form::UseSmoothWheel() {
    SetSmoothWheel(window_);
}

int Form::GetWheelLines() {
    return GetWheelScrollLines();
}

MenuRef Form::GetMenuBar() const {
    return GetMenu(window_);
}

bool Form::IsUnderMouse() const {
    POINT cursor;
    ::GetCursorPos(&cursor);
    return WindowFromPoint(cursor) == window_;
}

bool Form::OpenInside(const Form& around) {
    return CreateChild(template_id_, nullptr, around.GetHandle());
}

void Form::MoveTo(int x, int y) {
    SetWindowPos(window_, nullptr, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void Form::Show(bool show) {
    ShowWindow(window_, show ? SW_SHOW : SW_HIDE);
}

void Form::PaintNow() {
    UpdateWindow(window_);
}

bool Form::IsShown() const {
    return window_ != nullptr && IsWindowVisible(window_);
}

// ---- fields

void Form::Bind(CRV_Control& field, int item, Action changed) {
    if (field.Attach(item, window_)) Listen(field, std::move(changed));
}

void Form::Listen(CRV_Control& field, Action changed) {
    field.SetListener(std::move(changed));
    fields_.push_back(&field);
}

template <typename Field>
Field& Form::Make(int item, Action changed) {
    auto made = std::make_unique<Field>();
    Field& field = *made;
    own_fields_.push_back(std::move(made));
    Bind(field, item, std::move(changed));
    return field;
}

CRV_ControlButton& Form::Bind(int item, Action pressed) {
    return Make<CRV_ControlButton>(item, std::move(pressed));
}

CRV_ControlCheckBox& Form::Bind(int item, bool& value, Action changed) {
    auto& box = Make<CRV_ControlCheckBox>(item, std::move(changed));
    box.SetChecked(value);
    value_takers_.emplace_back([&] { value = box.IsChecked(); });
    return box;
}

CRV_ControlEditBox& Form::Bind(int item, std::string& value, Action changed) {
    auto& box = Make<CRV_ControlEditBox>(item, std::move(changed));
    box.SetText(value);
    value_takers_.emplace_back([&] { value = box.GetWholeText(); });
    return box;
}

CRV_ControlEditBox& Form::Bind(int item, int& value, Action changed) {
    auto& box = Make<CRV_ControlEditBox>(item, std::move(changed));
    box.SetKind(EditKind::Integer);
    box.SetTextInt(value);
    value_takers_.emplace_back([&] { value = box.GetIntValue(); });
    return box;
}

CRV_ControlEditBox& Form::Bind(int item, double& value, EditKind kind, Action changed) {
    auto& box = Make<CRV_ControlEditBox>(item, std::move(changed));
    box.SetKind(kind);
    box.SetDoubleText(2, value);
    value_takers_.emplace_back([&, first = value, shown = box.GetText()] {
        value = box.GetText() == shown ? first : box.GetDoubleValue();
    });
    return box;
}

CRV_ControlEditBox& Form::BindLength(int item, int unit_label, double& inches, MatUnits units,
                                     EditKind kind, Action changed) {
    auto& box = Make<CRV_ControlEditBox>(item, std::move(changed));
    box.SetKind(kind);
    box.SetDoubleText(LengthDecimals(units), inches * UnitsPerInch(units));
    SetItemText(unit_label, UnitName(units));
    value_takers_.emplace_back([&, units, first = inches, shown = box.GetText()] {
        inches = box.GetText() == shown ? first : box.GetDoubleValue() / UnitsPerInch(units);
    });
    return box;
}

CRV_ControlColorButton& Form::Bind(int item, COLORREF& value, Action changed) {
    auto& button = Make<CRV_ControlColorButton>(item, std::move(changed));
    button.SetColor(value);
    value_takers_.emplace_back([&] { value = button.GetColor(); });
    return button;
}

CRV_ControlDropList& Form::Bind(int item, int& chosen, const std::vector<std::string>& entries,
                                Action changed) {
    auto& list = Make<CRV_ControlDropList>(item, std::move(changed));
    for (const std::string& entry : entries) list.AddItem(entry);
    list.SelectItem(chosen);
    value_takers_.emplace_back([&] { chosen = list.GetSelectedItem(); });
    return list;
}

void Form::TakeValues() {
    for (const Action& take : value_takers_) take();
}

void Form::AddItem(const std::string& kind, const std::string& text, int item,
                   const CRV_IntRect& place) {
    DialogItem made = MakeDialogItem(kind);
    made.text = text;
    made.id = item;
    made.x = place.left;
    made.y = place.top;
    made.width = place.Width();
    made.height = place.Height();
    AddDialogItem(window_, made);
}

void Form::SetItemText(int item, const std::string& text) {
    SetDlgItemTextA(window_, item, text.c_str());
}

void Form::ShowItem(int item, bool show) {
    ShowWindow(GetDlgItem(window_, item), show ? SW_SHOW : SW_HIDE);
}

void Form::EnableItem(int item, bool enable) {
    EnableWindow(GetDlgItem(window_, item), enable);
}

void Form::CheckItem(int item, bool checked) {
    CheckDlgButton(window_, item, checked ? BST_CHECKED : BST_UNCHECKED);
}

// ---- what they tell

CRV_Control* Form::FindField(int id) const {
    // Fields end before the form does, and their windows may still speak then.
    const auto found = std::ranges::find_if(fields_, [id](const CRV_Control* field) {
        return CRV_Control::IsAlive(field) && field->GetId() == id;
    });
    return found == fields_.end() ? nullptr : *found;
}

bool Form::OnCommand(int command, const DialogMessage& message) {
    const int code = HIWORD(message.wParam);
    // Menus and keys have 0 and 1, buttons 0.
    const bool is_choice = code <= 1;
    // Before the choice takes effect: a dialog that it opens gives the keys back to who has them.
    const auto button = reinterpret_cast<HWND>(message.lParam);
    if (code == BN_CLICKED && button && GetFocus() == button && !IsInputByKey()) OnKeysLetGo();
    CRV_Control* const field = FindField(command);
    if (code == EN_CHANGE) OnTyping();
    if (field != nullptr && (!is_choice || field->HasListener())) {
        field->HandleNotice({WM_COMMAND, code, nullptr});
        return true;
    }
    if (!is_choice) return false;
    FinishField();
    return OnChosen(command);
}

void Form::OnKeysLetGo() {
    if (modal_running_ || GetOwner() == nullptr) return;
    // The control that was used last doesn't get the keys again when the desktop brings the panel
    // forward: those that come to the panel itself are handed on.
    if (GetAncestor(window_, GA_ROOT) == window_) SetFocus(window_);
    SendMessageA(GetOwner(), kKeysLetGo, 0, 0);
}

bool Form::HandKeyOn(const DialogMessage& message) {
    if (modal_running_) return false;
    if (GetFocus() == window_) OnKeysLetGo();
    const HWND focus = GetFocus();
    if (focus == nullptr || focus == window_ || IsChild(window_, focus)) return false;
    SendMessageA(focus, message.message, message.wParam, message.lParam);
    return true;
}

bool Form::OnLButtonDown(int, int, int) {
    OnKeysLetGo();
    return false;
}

bool Form::OnNotify(int id, NMHDR& header) {
    if (header.code == TTN_GETDISPINFO) {
        auto& info = reinterpret_cast<NMTTDISPINFOA&>(header);
        const bool of_window = (info.uFlags & TTF_IDISHWND) != 0;
        const auto tip = tips_.find(of_window ? GetDlgCtrlID(reinterpret_cast<HWND>(header.idFrom))
                                              : static_cast<int>(header.idFrom));
        if (tip == tips_.end()) return false;
        info.hinst = GetModuleHandleA(nullptr);
        info.lpszText = reinterpret_cast<const char*>(static_cast<std::intptr_t>(tip->second));
        return false;
    }
    if (CRV_Control* const field = FindField(id))
        field->HandleNotice({WM_NOTIFY, static_cast<int>(header.code), &header});
    // The list has left an answer for the window that asks.
    return header.code == NM_CUSTOMDRAW;
}

bool Form::OnDrawItem(int id, const DRAWITEMSTRUCT& item) {
    CRV_Control* const field = FindField(id);
    return field != nullptr && field->DrawOwn(item);
}

bool Form::HandleScroll(UINT message, HWND sender) {
    const auto field = std::ranges::find_if(fields_, [sender](const CRV_Control* each) {
        return CRV_Control::IsAlive(each) && each->GetHandle() == sender;
    });
    if (field == fields_.end()) return false;
    (*field)->HandleNotice({message, 0, nullptr});
    return true;
}

bool Form::OnHScroll(WPARAM, LPARAM lParam) {
    return HandleScroll(WM_HSCROLL, reinterpret_cast<HWND>(lParam));
}

bool Form::OnVScroll(WPARAM, LPARAM lParam) {
    return HandleScroll(WM_VSCROLL, reinterpret_cast<HWND>(lParam));
}

CRV_Control* Form::FindFocusedField() const {
    const HWND focus = GetFocus();
    const auto found = std::ranges::find_if(fields_, [focus](const CRV_Control* field) {
        return CRV_Control::IsAlive(field) && field->GetHandle() != nullptr &&
               (field->GetHandle() == focus || IsChild(field->GetHandle(), focus));
    });
    return found == fields_.end() ? nullptr : *found;
}

void Form::FinishField() {
    if (CRV_Control* const field = FindFocusedField()) field->TellIfTyped();
}

void Form::DropField() {
    if (CRV_Control* const field = FindFocusedField()) field->DropTyped();
}

bool Form::PreTranslateMessage(const DialogMessage& message) {
    if (message.message == WM_TIMER && message.wParam == kTimer) {
        const Action tick = tick_;
        if (tick) tick();
        return true;
    }
    if (message.message == WM_MOUSEWHEEL || message.message == WM_MOUSEHWHEEL) {
        OnWheel(GET_Y_LPARAM(static_cast<LPARAM>(message.wParam)),
                message.message == WM_MOUSEHWHEEL);
        return false;
    }
    if (message.message == WM_INITMENUPOPUP) OnMenuOpening();
    if (message.message == WM_FOCUSBYKEY) {
        RECT field;
        GetWindowRect(reinterpret_cast<HWND>(message.lParam), &field);
        POINT corner{field.left, field.top};
        ScreenToClient(window_, &corner);
        OnFieldReached(corner.y, corner.y + field.bottom - field.top);
        return true;
    }
    // Items of menus that show icons draw themselves.
    if (message.message == WM_MEASUREITEM) {
        auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(message.lParam);
        if (item.CtlID == 0 && item.itemData)
            reinterpret_cast<CRV_Menu::MENU_ITEM_DRAW*>(item.itemData)->Measure(window_, item);
        return false;
    }
    if (message.message == WM_DRAWITEM) {
        const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(message.lParam);
        if (item.CtlID == 0 && item.itemData)
            reinterpret_cast<CRV_Menu::MENU_ITEM_DRAW*>(item.itemData)->Draw(window_, item);
        return false;
    }
    if (message.message == WM_COPYDATA) {
        const auto& request = *reinterpret_cast<const COPYDATASTRUCT*>(message.lParam);
        if (request.lpData == nullptr) return false;
        OnRequest(request.dwData, {static_cast<const char*>(request.lpData), request.cbData});
        return false;
    }
    if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST) return HandKeyOn(message);
    if (message.message == kKeysLetGo) {
        OnKeysLetGo();
        return true;
    }
    if (message.message == kRunAction) {
        if (const Action action = Waiting().Take(message.wParam)) action();
        return true;
    }
    return false;
}

void Form::StartTimer(int milliseconds, Action tick) {
    tick_ = std::move(tick);
    SetTimer(window_, kTimer, static_cast<UINT>(milliseconds), nullptr);
}

void Form::StopTimer() {
    KillTimer(window_, kTimer);
}

// ---- size

void Form::Anchor(CRV_Control& control, unsigned follow) {
    if (anchors_.empty()) GetClientRect(first_size_);
    ControlAnchorListAdd(anchors_, control, (follow & Follow::Right) != 0,
                         (follow & Follow::Bottom) != 0, (follow & Follow::Width) != 0,
                         (follow & Follow::Height) != 0);
}

bool Form::OnSize(int width, int height) {
    if (anchors_.empty()) return false;
    ControlAnchorListApply(anchors_, width - first_size_.right, height - first_size_.bottom);
    OnResized();
    return true;
}
