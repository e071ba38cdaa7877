#include "app/main_window_commands.h"

#include <algorithm>

#include "app/main_window.h"
#include "app/saved_workspaces.h"
#include "app/splash.h"
#include "app/update_notice.h"
#include "cutdialogs/size_dialogs.h"
#include "cutter/cutter_list.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "foundation/update_check.h"
#include "platform/system/resources.h"
#include "toolkit/help_file.h"
#include "toolkit/message_boxes.h"
#include "workspace/app_settings.h"

namespace {

using Window = CRV_VexoWorkspaceDialog;
using Workspace = CRV_VexoWorkspaceUI;

Window& Of(Workspace& workspace) {
    return static_cast<Window&>(workspace);
}
const Window& Of(const Workspace& workspace) {
    return static_cast<const Window&>(workspace);
}

// A command that is one operation of the window.
template <auto Operation>
void Do(Workspace& workspace, int) {
    (Of(workspace).*Operation)();
}

void New(Workspace& workspace, int) {
    if (Of(workspace).AskSaveChanges()) Of(workspace).NewDocument();
}

void OpenRecent(Workspace& workspace, int id) {
    const RecentProjectsList& recent = Of(workspace).GetRecentProjects();
    const int index = id - 5000;
    if (index >= recent.ShownCount()) return;
    const std::string path = recent.paths[static_cast<std::size_t>(index)];
    Of(workspace).OpenProject(path, OpenProjectFlags::AskFirst);
}

// ---- the mat

struct MatSize {
    int id, width, height;  // thousandths of an inch
};
constexpr MatSize kMatSizes[] = {
    {32796, 12000, 12000}, {32797, 24000, 12000}, {33199, 11000, 8500}};
constexpr MatSize kMaterialSizes[] = {{33231, 12000, 12000}, {33232, 11000, 8500},
                                      {33233, 8000, 8000},   {33234, 6000, 6000},
                                      {33235, 8270, 11690},  {33236, 24000, 12000}};

const MatSize* FindSize(std::span<const MatSize> sizes, int id) {
    for (const MatSize& size : sizes)
        if (size.id == id) return &size;
    return nullptr;
}

// The mat is no part of an undo step, but of the project.
void MatChanged(Workspace& workspace) {
    DocumentUpdateCutArea(workspace.document);
    workspace.MarkChanged();
    workspace.undo.KeepForRecovery(workspace.document);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Properties | WorkspacePart::Commands);
}

void SetMatSize(Workspace& workspace, int id) {
    const MatSize* const size = FindSize(kMatSizes, id);
    if (!size) return;
    const bool changed = workspace.document.mat_width != size->width ||
                         workspace.document.mat_height != size->height;
    DocumentSetMatSize(workspace.document, size->width, size->height);
    MatChanged(workspace);
    if (changed) workspace.commands.Run(workspace, 32879);
}

bool HasMatSize(const Workspace& workspace, int id) {
    const MatSize* const size = FindSize(kMatSizes, id);
    return size && workspace.document.mat_width == size->width &&
           workspace.document.mat_height == size->height;
}

void SetMaterialSize(Workspace& workspace, int id) {
    CRV_VexoDocument& document = workspace.document;
    const MatSize* const size = FindSize(kMaterialSizes, id);
    if (size && DocumentSetMaterialSize(document, std::min(size->width, document.mat_width),
                                        std::min(size->height, document.mat_height)))
        MatChanged(workspace);
}

// The item tells the size from then on, height first like the others.
void SetCustomMatSize(Workspace& workspace, int id) {
    int width = workspace.document.mat_width;
    int height = workspace.document.mat_height;
    if (CRV_VexoCustomMatSizeDialog(width, height).Run(workspace.window) != IDOK) return;
    DocumentSetMatSize(workspace.document, width, height);
    CRV_Menu(GetMenu(workspace.window))
        .SetItemText(FormatText("%s (%.2f\" x %.2f\")", LoadString(414).c_str(), height / 1000.0,
                                width / 1000.0),
                     id);
    MatChanged(workspace);
    workspace.commands.Run(workspace, 32879);
}

bool HasCustomMatSize(const Workspace& workspace, int) {
    return std::ranges::none_of(
        kMatSizes, [&](const MatSize& size) { return HasMatSize(workspace, size.id); });
}

void SetCustomMaterialSize(Workspace& workspace, int) {
    CRV_VexoDocument& document = workspace.document;
    int width = document.material_width;
    int height = document.material_height;
    if (CRV_VexoCustomMaterialSizeDialog(width, height).Run(workspace.window) == IDOK &&
        DocumentSetMaterialSize(document, std::min(width, document.mat_width),
                                std::min(height, document.mat_height)))
        MatChanged(workspace);
}

// Either way round: A4 is set upright, but may lie in a project.
bool HasMaterialSize(const Workspace& workspace, int id) {
    const MatSize* const size = FindSize(kMaterialSizes, id);
    const int width = workspace.document.material_width;
    const int height = workspace.document.material_height;
    return size && ((width == size->width && height == size->height) ||
                    (id == 33235 && width == size->height && height == size->width));
}

bool HasCustomMaterialSize(const Workspace& workspace, int) {
    return std::ranges::none_of(
        kMaterialSizes, [&](const MatSize& size) { return HasMaterialSize(workspace, size.id); });
}

void SetOrientation(Workspace& workspace, int id) {
    workspace.document.orientation =
        id == 33195 ? MatOrientation::Horizontal : MatOrientation::Vertical;
    MatChanged(workspace);
}

bool HasOrientation(const Workspace& workspace, int id) {
    return (workspace.document.orientation == MatOrientation::Horizontal) == (id == 33195);
}

// ---- snapping: the items of each unit are a range of their own

struct SnapRange {
    int first_id, first_index;
};
constexpr SnapRange kSnapRanges[] = {{6300, 19}, {6200, 10}, {6100, 0}};

int SnapIndexOf(int id) {
    for (const SnapRange& range : kSnapRanges)
        if (id >= range.first_id) return id - range.first_id + range.first_index;
    return 0;
}

void SetSnap(Workspace& workspace, int id) {
    AppSettingsSetGrid(AppSettings, SnapIndexOf(id));
    workspace.Refresh(WorkspacePart::Commands);
}

bool HasSnap(const Workspace&, int id) {
    return AppSettings.snapto == SnapIndexOf(id);
}

// ---- cutters

void ChooseCutter(Workspace& workspace, int id) {
    CRV_VexoCutterManager& list = *CutterManagerFind(kUserCutters);
    const auto index = static_cast<std::size_t>(id - 6400);
    list.current = index < list.cutters.size() ? list.cutters[index] : nullptr;
    Of(workspace).UpdateCutWithLabel();
}

bool IsChosenCutter(const Workspace&, int id) {
    const CRV_VexoCutterManager& list = *CutterManagerFind(kUserCutters);
    return list.current && CutterManagerIndexOf(list, list.current) == id - 6400;
}

// ---- panels

struct PanelItem {
    int id, panel;
};
constexpr PanelItem kPanelItems[] = {{32910, 246}, {32909, 254}, {32816, 254},
                                     {32825, 264}, {33050, 347}, {33207, 405}};

int PanelOf(int id) {
    for (const PanelItem& item : kPanelItems)
        if (item.id == id) return item.panel;
    return 0;
}

void TogglePanel(Workspace& workspace, int id) {
    Of(workspace).ShowPanel(PanelOf(id), !Of(workspace).IsPanelVisible(PanelOf(id)));
}

bool HasPanel(const Workspace& workspace, int id) {
    return Of(workspace).GetPanel(PanelOf(id)) != nullptr;
}

bool IsPanelShown(const Workspace& workspace, int id) {
    return Of(workspace).IsPanelVisible(PanelOf(id));
}

void Arrange(Workspace& workspace, int id) {
    constexpr int kBasic = 32896;
    Of(workspace).ArrangePanels(id >= kBasic ? id - kBasic : id - 6000 + kFirstSavedLayout);
}

void NextWindow(Workspace& workspace, int id) {
    constexpr int kBack = 57681;
    Of(workspace).GoToNextWindow(id == kBack);
}

void SaveArrangement(Workspace& workspace, int) {
    WorkspaceLayout layout;
    if (CRV_VexoSaveWorkspaceDialog(layout.name).Run(workspace.window) != IDOK) return;
    const std::string name = layout.name;
    layout = Of(workspace).CaptureLayout();
    layout.name = name;
    AppSettings.workspaces.push_back(layout);
    AppSettings.current_workspace =
        kFirstSavedLayout + static_cast<int>(AppSettings.workspaces.size()) - 1;
    Of(workspace).BuildWorkspaceMenu();
}

void ManageArrangements(Workspace& workspace, int) {
    CRV_VexoManageWorkspaceDialog().Run(workspace.window);
    Of(workspace).BuildWorkspaceMenu();
}

// ---- help

void CheckForUpdates(Workspace& workspace, int) {
    const HCURSOR cursor = SetCursor(LoadCursorA(nullptr, IDC_WAIT));
    CRV_UpdateCheck check;
    const bool answered = UpdateCheckQuery(check);
    SetCursor(cursor);
    if (!answered)
        ErrorBoxFromResources(workspace.window, 133, 190);
    else if (check.IsUpdateAvailable())
        OfferUpdate(workspace.window);
    else
        ErrorBoxFromResources(workspace.window, 191, 193);
}

void ShowHelp(Workspace&, int) {
    ShowHelpFile(MakeProgramFilePath("Vexora 3 Help.chm"));
}

void About(Workspace& workspace, int) {
    ShowAboutBox(workspace.window);
}

void TogglePrintOutlines(Workspace& workspace, int) {
    AppSettings.print_outlines_only = !AppSettings.print_outlines_only;
    workspace.Refresh(WorkspacePart::Commands);
}

bool PrintsOutlines(const Workspace&, int) {
    return AppSettings.print_outlines_only;
}

void Nothing(Workspace&, int) {}

constexpr WorkspaceCommand kCommands[] = {
    {57600, New},
    {57601, Do<&Window::OpenProjectWithDialog>},
    {57603, Do<&Window::SaveProject>},
    {32784, Do<&Window::SaveProjectAs>},
    {33126, Do<&Window::ExportWithDialog>,
     [](const Workspace& workspace, int) { return workspace.GetPage() != nullptr; }},
    {32778, Do<&Window::Exit>},
    {5000, OpenRecent, nullptr, nullptr, 5999},
    {32796, SetMatSize, nullptr, HasMatSize},
    {32797, SetMatSize, nullptr, HasMatSize},
    {33199, SetMatSize, nullptr, HasMatSize},
    {33200, SetCustomMatSize, nullptr, HasCustomMatSize},
    {33237, SetCustomMaterialSize, nullptr, HasCustomMaterialSize},
    {33195, SetOrientation, nullptr, HasOrientation},
    {33196, SetOrientation, nullptr, HasOrientation},
    {33231, SetMaterialSize, nullptr, HasMaterialSize, 33236},
    {6100, SetSnap, nullptr, HasSnap, 6108},
    {6200, SetSnap, nullptr, HasSnap, 6207},
    {6300, SetSnap, nullptr, HasSnap, 6306},
    {6400, ChooseCutter, nullptr, IsChosenCutter, 6499},
    {32910, TogglePanel, HasPanel, IsPanelShown, 0, true},
    {32909, TogglePanel, HasPanel, IsPanelShown, 0, true},
    {32816, TogglePanel, HasPanel, IsPanelShown, 0, true},
    {32825, TogglePanel, HasPanel, IsPanelShown, 0, true},
    {33050, TogglePanel, HasPanel, IsPanelShown, 0, true},
    {33207, TogglePanel, HasPanel, IsPanelShown, 0, true},
    {6000, Arrange, nullptr, nullptr, 6099},
    {32896, Arrange, nullptr, nullptr, 32897},
    {57680, NextWindow, nullptr, nullptr, 57681},
    {1131, Do<&Window::ShowPagesMenu>},
    {32790, About},
    {32783, ShowHelp},
    {33294, CheckForUpdates},
    {32937, SaveArrangement},
    {32938, ManageArrangements},
    {33141, TogglePrintOutlines, nullptr, PrintsOutlines},
    {32942, Nothing},
};

}  // namespace

std::span<const WorkspaceCommand> MainWindowCommands() {
    return kCommands;
}
