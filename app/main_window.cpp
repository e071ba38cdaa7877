#include "app/main_window.h"

#include <algorithm>
#include <cstring>

#include "app/cut_commands.h"
#include "app/main_window_commands.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "platform/controls/menu.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/icon.h"
#include "platform/system/ascii.h"
#include "platform/system/text_encoding.h"
#include "toolkit/message_boxes.h"
#include "toolkit/picture_ids.h"
#include "toolkit/text_ids.h"

namespace {

CRV_VexoWorkspaceDialog* main_window = nullptr;

constexpr std::uintptr_t kImportRequest = 1000;

// The texts that the toolbar's buttons show under the mouse.
struct ToolTip {
    CommandId::Id command;
    TextId::Id text;
};
constexpr ToolTip kToolTips[] = {
    {CommandId::NewProject, TextId::NewProject},
    {CommandId::OpenProject, TextId::OpenProject},
    {CommandId::SaveProject, TextId::SaveProject},
    {CommandId::Import, TextId::Import},
    {CommandId::TraceImage, TextId::TraceImage},
    {CommandId::ShapesLibrary, TextId::ShapesLibrary},
    {CommandId::CutPreview, TextId::Preview},
    {CommandId::CutWithCutter, TextId::CutWithCutter},
    {CommandId::Help, TextId::Help},
    {CommandId::Undo, TextId::Undo},
    {CommandId::Redo, TextId::Redo},
    {CommandId::CutPreviewAll, TextId::PreviewAll},
    {CommandId::PrintAndCut, TextId::PrintAndCut},
    {CommandId::LaserCutPreview, TextId::LaserCutPreview},
};

std::string HistoryText(const char* name, const std::string* label, const char* keys) {
    const std::string text = label ? FormatText("%s (%s)", name, label->c_str()) : name;
    return text + '\t' + keys;
}

}  // namespace

CRV_VexoWorkspaceDialog* GetMainWindow() {
    return main_window;
}

CRV_VexoWorkspaceDialog::CRV_VexoWorkspaceDialog()
    : workspace(GetAppTempFolder()),
      page_bar_(workspace),
      mat_(workspace),
      layers_panel_(workspace),
      tools_panel_(workspace) {
    main_window = this;
    AddAllCommands(workspace.commands);
    workspace.commands.Add(MainWindowCommands());
    workspace.commands.Add(CutCommands());
    workspace.AddView(*this);
}

CRV_VexoWorkspaceDialog::~CRV_VexoWorkspaceDialog() {
    workspace.RemoveView(*this);
    main_window = nullptr;
}

// ---- what the window shows

void CRV_VexoWorkspaceDialog::Refresh(unsigned parts) {
    if (!started_) return;
    if (parts & WorkspacePart::Mat) BuildGridMenu();
    if (parts & WorkspacePart::Commands) {
        if (snap_units_ != workspace.document.units) BuildGridMenu();
        ShowHistoryLabels();
        CRV_Menu menu(menu_bar_);
        workspace.commands.ShowStates(workspace, menu);
        for (const int command : toolbar_.GetCommands())
            toolbar_.EnableButton(command, workspace.commands.IsEnabled(workspace, command));
    }
    if (parts & (WorkspacePart::Mat | WorkspacePart::Scroll)) ShowScrollBars();
    if (parts & WorkspacePart::Title) ShowTitle();
    if (parts & WorkspacePart::Status) {
        status_bar_.SetPartText(0, workspace.status_position);
        status_bar_.SetPartText(1, workspace.status_text);
    }
}

void CRV_VexoWorkspaceDialog::ShowScrollBars() {
    horizontal_bar_.SetRange(workspace.mat_view.GetScrollRangeX());
    vertical_bar_.SetRange(workspace.mat_view.GetScrollRangeY());
    horizontal_bar_.SetPosition(workspace.mat_view.GetScrollX());
    vertical_bar_.SetPosition(workspace.mat_view.GetScrollY());
}

void CRV_VexoWorkspaceDialog::ShowHistoryLabels() {
    CRV_Menu menu(menu_bar_);
    menu.SetItemText(HistoryText("&Undo", workspace.undo.GetUndoLabel(), "Ctrl+Z"),
                     CommandId::Undo);
    menu.SetItemText(HistoryText("&Redo", workspace.undo.GetRedoLabel(), "Ctrl+Shift+Z"),
                     CommandId::Redo);
}

void CRV_VexoWorkspaceDialog::OnScroll(long) {
    workspace.mat_view.SetScroll(horizontal_bar_.GetPosition(), vertical_bar_.GetPosition());
    workspace.Refresh(WorkspacePart::Scroll);
}

void CRV_VexoWorkspaceDialog::ScrollByWheel(const DialogMessage& message) {
    POINT cursor;
    ::GetCursorPos(&cursor);
    const HWND below = WindowFromPoint(cursor);
    if (below != window_ && below != mat_.GetHandle()) return;
    constexpr double kLine = 20;  // pixels
    const double steps = static_cast<std::int16_t>(HIWORD(message.wParam)) / double{WHEEL_DELTA};
    const double way = steps * kLine * GetWheelScrollLines();
    (message.message == WM_MOUSEWHEEL ? wheel_rest_.y : wheel_rest_.x) +=
        message.message == WM_MOUSEWHEEL ? -way : way;
    const int across = static_cast<int>(wheel_rest_.x), down = static_cast<int>(wheel_rest_.y);
    wheel_rest_ = {wheel_rest_.x - across, wheel_rest_.y - down};
    workspace.mat_view.SetScroll(workspace.mat_view.GetScrollX() + across,
                                 workspace.mat_view.GetScrollY() + down);
    workspace.Refresh(WorkspacePart::Scroll);
}

void CRV_VexoWorkspaceDialog::ReportLostUndo() {
    if (told_lost_undo_) return;
    told_lost_undo_ = true;
    ErrorBoxFormat(
        window_, "Undo",
        "This step can't be taken back: its copy in the temporary folder could not be kept.");
}

void CRV_VexoWorkspaceDialog::ReportLostRecovery() {
    ErrorBoxFormat(window_, "Recover Last Project",
                   "The copy that would bring your work back after a crash can't be kept any more. "
                   "The disk may be full: save your project, and free some space.");
}

// ---- messages

bool CRV_VexoWorkspaceDialog::OnCommand(int command, const DialogMessage&) {
    return workspace.commands.Run(workspace, command);
}

bool CRV_VexoWorkspaceDialog::OnClose() {
    Exit();
    return true;
}

bool CRV_VexoWorkspaceDialog::OnSize(int width, int height) {
    if (!started_) return false;
    ControlAnchorListApply(anchors_, std::max(0, width - first_size_.right),
                           std::max(0, height - first_size_.bottom));
    SendMessageA(status_bar_.GetHandle(), WM_SIZE, SIZE_RESTORED, 0);
    SendMessageA(toolbar_.GetHandle(), WM_SIZE, SIZE_RESTORED, 0);
    ShowScrollBars();
    return true;
}

bool CRV_VexoWorkspaceDialog::PreTranslateMessage(const DialogMessage& message) {
    switch (message.message) {
        case WM_MEASUREITEM: {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(message.lParam);
            if (item.CtlID == 0 && item.itemData)
                reinterpret_cast<CRV_Menu::MENU_ITEM_DRAW*>(item.itemData)->Measure(window_, item);
            break;
        }
        case WM_DRAWITEM: {
            const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(message.lParam);
            if (item.CtlID == 0 && item.itemData)
                reinterpret_cast<CRV_Menu::MENU_ITEM_DRAW*>(item.itemData)->Draw(window_, item);
            break;
        }
        case WM_COPYDATA: {
            const auto& request = *reinterpret_cast<const COPYDATASTRUCT*>(message.lParam);
            if (request.dwData != kImportRequest || !request.lpData) break;
            std::u16string name(request.cbData / sizeof(char16_t), u'\0');
            std::memcpy(name.data(), request.lpData, name.size() * sizeof(char16_t));
            ImportRequested(Utf8FromUtf16(name));
            BringWindowToTop(window_);
            break;
        }
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
            ScrollByWheel(message);
            break;
        case kNewVersionMessage:
            MessageBoxFromResources(window_, MB_ICONINFORMATION, TextId::SoftwareUpdate,
                                    TextId::UpdateAvailable);
            break;
        default:
            break;
    }
    return false;
}

bool CRV_VexoWorkspaceDialog::OnNotify(int, NMHDR& header) {
    if (header.code != TTN_GETDISPINFO) return false;
    auto& info = reinterpret_cast<NMTTDISPINFOA&>(header);
    int command = static_cast<int>(header.idFrom);
    if (info.uFlags & TTF_IDISHWND) command = GetDlgCtrlID(reinterpret_cast<HWND>(header.idFrom));
    for (const ToolTip& tip : kToolTips) {
        if (tip.command != command) continue;
        info.hinst = GetModuleHandleA(nullptr);
        info.lpszText = reinterpret_cast<const char*>(static_cast<std::intptr_t>(tip.text));
    }
    return false;
}

bool CRV_VexoWorkspaceDialog::OnDrawItem(int id, const DRAWITEMSTRUCT& item) {
    constexpr int kIconSize = 16;
    if (id != CommandId::PagesMenu) return false;
    static const HICON icon = LoadIcon(IconId::PageMenu);
    const bool pressed = item.itemState & ODS_SELECTED;
    FillRect(item.hDC, item.rcItem, GetSysColorBrush(pressed ? COLOR_BTNSHADOW : COLOR_BTNFACE));
    DrawIconEx(item.hDC, (item.rcItem.left + item.rcItem.right - kIconSize) / 2,
               (item.rcItem.top + item.rcItem.bottom - kIconSize) / 2, icon, kIconSize, kIconSize);
    return true;
}

// ---- files from outside

void CRV_VexoWorkspaceDialog::OnFileDropped(const std::string& path, const POINT&) {
    ImportFile(path);
}

void CRV_VexoWorkspaceDialog::ImportFile(const std::string& path) {
    const auto importer = workspace.importers.find(AsciiLower(PathGetExtension(path)));
    if (importer != workspace.importers.end()) importer->second(workspace, path);
}

void CRV_VexoWorkspaceDialog::ImportRequested(const std::string& name) {
    if (const auto path = PathInsideFolder(GetImportFolder(), name + ".svg")) ImportFile(*path);
}

// ---- panels

HWND CRV_VexoWorkspaceDialog::GetPanel(int template_id) const {
    const auto panel = panels_.find(template_id);
    return panel == panels_.end() ? nullptr : panel->second->GetHandle();
}

bool CRV_VexoWorkspaceDialog::IsPanelVisible(int template_id) const {
    const HWND panel = GetPanel(template_id);
    return panel && IsWindowVisible(panel);
}

void CRV_VexoWorkspaceDialog::ShowPanel(int template_id, bool show) {
    const HWND panel = GetPanel(template_id);
    if (!panel) return;
    ShowWindow(panel, show ? SW_SHOWNOACTIVATE : SW_HIDE);
    if (show) BringWindowToTop(panel);
    workspace.Refresh(WorkspacePart::Commands);
}
