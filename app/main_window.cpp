#include "app/main_window.h"

#include <algorithm>
#include <cstring>

#include "app/cut_commands.h"
#include "app/help_commands.h"
#include "app/main_window_commands.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "objects/patterns/pattern_library.h"
#include "platform/system/text_encoding.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/picture_ids.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/importing/placement.h"
#include "workspace/text/text_settings.h"
#include "workspace/undo/edit_command.h"

namespace {

CRV_VexoWorkspaceDialog* main_window = nullptr;

constexpr std::uintptr_t kImportRequest = 1000;

std::string HistoryText(const char* name, const std::string* label, const char* keys) {
    const std::string text = label ? FormatText("%s (%s)", name, label->c_str()) : name;
    return text + '\t' + keys;
}

}  // namespace

CRV_VexoWorkspaceDialog* GetMainWindow() {
    return main_window;
}

CRV_VexoWorkspaceDialog::CRV_VexoWorkspaceDialog()
    : Form(kTemplate),
      workspace(GetAppTempFolder()),
      page_bar_(workspace),
      mat_(workspace),
      pages_button_(IconId::PageMenu),
      layers_panel_(workspace),
      tools_panel_(workspace),
      hints_panel_(workspace),
      properties_panel_(workspace),
      font_table_(workspace),
      shapes_panel_(workspace),
      personal_library_panel_(workspace, [this](const std::string& path) {
          return OpenProject(path, OpenProjectFlags::Merge);
      }) {
    main_window = this;
    AddAllCommands(workspace.commands);
    workspace.commands.Add(MainWindowCommands());
    workspace.commands.Add(CutCommands());
    workspace.commands.Add(HelpCommands());
    workspace.AddView(*this);
}

CRV_VexoWorkspaceDialog::~CRV_VexoWorkspaceDialog() {
    workspace.RemoveView(*this);
    main_window = nullptr;
}

// ---- what the window shows

void CRV_VexoWorkspaceDialog::Refresh(unsigned parts) {
    if (!started_) return;
    if (parts & WorkspacePart::Fonts) BuildFontMenu();
    if (parts & WorkspacePart::Commands) {
        if (snap_units_ != workspace.document.units) BuildGridMenu();
        ShowLabels();
        workspace.commands.ShowStates(workspace, menu_bar_);
        for (const int command : toolbar_.GetCommands())
            toolbar_.EnableButton(command, workspace.commands.IsEnabled(workspace, command));
    }
    if (parts & (WorkspacePart::Mat | WorkspacePart::Scroll)) ShowScrollBars();
    if (parts & WorkspacePart::Title) ShowTitle();
    if (parts & WorkspacePart::Status) status_bar_.SetPartText(0, workspace.status_position);
    if (parts & (WorkspacePart::Status | WorkspacePart::Properties))
        status_bar_.SetPartText(1, workspace.GetShownStatusText());
}

void CRV_VexoWorkspaceDialog::ShowScrollBars() {
    horizontal_bar_.SetRange(workspace.mat_view.GetScrollRangeX());
    vertical_bar_.SetRange(workspace.mat_view.GetScrollRangeY());
    horizontal_bar_.SetPosition(workspace.mat_view.GetScrollX());
    vertical_bar_.SetPosition(workspace.mat_view.GetScrollY());
}

void CRV_VexoWorkspaceDialog::ShowLabels() {
    menu_bar_.SetItemText(HistoryText("&Undo", WorkspaceGetUndoLabel(workspace), "Ctrl+Z"),
                          CommandId::Undo);
    menu_bar_.SetItemText(HistoryText("&Redo", WorkspaceGetRedoLabel(workspace), "Ctrl+Shift+Z"),
                          CommandId::Redo);
    menu_bar_.SetItemText(CustomMatLabel(workspace), CommandId::CustomMat);
}

void CRV_VexoWorkspaceDialog::FollowScrollBars() {
    workspace.mat_view.SetScroll(horizontal_bar_.GetPosition(), vertical_bar_.GetPosition());
    workspace.Refresh(WorkspacePart::Scroll);
}

void CRV_VexoWorkspaceDialog::OnWheel(int delta, bool across) {
    if (!IsUnderMouse() && !mat_.IsUnderMouse()) return;
    constexpr double kNotch = 120, kLine = 20;  // pixels
    const double way = delta / kNotch * kLine * GetWheelLines();
    (across ? wheel_rest_.x : wheel_rest_.y) += across ? way : -way;
    const int right = static_cast<int>(wheel_rest_.x), down = static_cast<int>(wheel_rest_.y);
    wheel_rest_ = {wheel_rest_.x - right, wheel_rest_.y - down};
    workspace.mat_view.SetScroll(workspace.mat_view.GetScrollX() + right,
                                 workspace.mat_view.GetScrollY() + down);
    workspace.Refresh(WorkspacePart::Scroll);
}

void CRV_VexoWorkspaceDialog::ReportLostUndo() {
    if (told_lost_undo_) return;
    told_lost_undo_ = true;
    ErrorBoxFromResources(window_, TextId::Undo, TextId::StepNotKept);
}

void CRV_VexoWorkspaceDialog::ReportLostRecovery() {
    ErrorBoxFromResources(window_, TextId::RecoverTitle, TextId::StepsNotKept);
}

// ---- messages

bool CRV_VexoWorkspaceDialog::OnChosen(int command) {
    return workspace.commands.Run(workspace, command);
}

bool CRV_VexoWorkspaceDialog::OnClose() {
    Exit();
    return true;
}

void CRV_VexoWorkspaceDialog::OnResized() {
    status_bar_.FollowWindow();
    toolbar_.FollowWindow();
    if (started_) ShowScrollBars();
}

// ---- files from outside

void CRV_VexoWorkspaceDialog::OnFileDropped(const std::string& path, const POINT&) {
    if (PathHasExtension(path, "vexoorder"))
        downloads_.AddOrder(path, window_);
    else
        WorkspaceImportFile(workspace, path);
}

void CRV_VexoWorkspaceDialog::TakeDownload(const std::string& kind, const std::string& path) {
    if (kind == "vexofont") {
        WorkspaceReloadFonts(workspace);
    } else if (kind == "vexopat") {
        if (CRV_VexoPatternLibrary* const library = GetPatternLibrary())
            library->entries.push_back(std::make_unique<CRV_VexoFillPattern_Digi>(path));
    } else {
        personal_library_panel_.Reload();
    }
}

void CRV_VexoWorkspaceDialog::OnRequest(std::uintptr_t number, const std::string& data) {
    if (number != kImportRequest) return;
    std::u16string name(data.size() / sizeof(char16_t), u'\0');
    std::memcpy(name.data(), data.data(), name.size() * sizeof(char16_t));
    ImportRequested(Utf8FromUtf16(name));
    RaiseWindow(window_);
}

void CRV_VexoWorkspaceDialog::ImportRequested(const std::string& name) {
    if (name.empty()) return;
    if (const auto path = PathInsideFolder(GetImportFolder(), name + ".svg"))
        WorkspaceImportFile(workspace, *path);
}

// ---- panels

WindowRef CRV_VexoWorkspaceDialog::GetPanel(int template_id) const {
    const auto panel = panels_.find(template_id);
    return panel == panels_.end() ? nullptr : panel->second->GetHandle();
}

bool CRV_VexoWorkspaceDialog::IsPanelVisible(int template_id) const {
    return GetWindowFrame(GetPanel(template_id)).shown;
}
