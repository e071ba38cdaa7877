/*
 * Supplies the main window's menu commands as a table that ties an id, or a run of ids, to its
 * condition, the function that carries it out and, for some, a test of its present state. Handlers
 * work on the workspace they are given and go through GetMainWindow() for projects, panels and
 * layouts. Changes to the mat or material end in MatChanged, which updates the cut area, the
 * recovery copy and the views. Handlers of a run of ids subtract the first id to get an index, so
 * the menus must number their items in list order.
 */
#include "app/main_window_commands.h"

#include <algorithm>

#include "app/cut_commands.h"
#include "app/main_window.h"
#include "app/preference_panes.h"
#include "app/saved_workspaces.h"
#include "cutdialogs/size_dialogs.h"
#include "cutter/cutter_list.h"
#include "dialogs/project_notes_dialog.h"
#include "foundation/string_buffer.h"
#include "panels/panel_ids.h"
#include "platform/system/resources.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/commands/view_commands.h"
#include "workspace/importing/library_shapes.h"

namespace {

using Window = CRV_VexoWorkspaceDialog;
using Workspace = CRV_VexoWorkspaceUI;

// A command that is one operation of the window.
template <auto Operation>
void Do(Workspace&) {
    (GetMainWindow()->*Operation)();
}

void New(Workspace&) {
    if (GetMainWindow()->AskSaveChanges()) GetMainWindow()->NewDocument();
}

void OpenRecent(Workspace&, int id) {
    const RecentProjectsList& recent = GetMainWindow()->GetRecentProjects();
    const int index = id - CommandId::FirstRecentProject;
    // The table reserves a fixed run of ids, which can be longer than the list that is shown now;
    // an id past its end does nothing.
    if (index >= recent.ShownCount()) return;
    // A copy keeps the path valid whatever opening a project does to the list.
    const std::string path = recent.paths[static_cast<std::size_t>(index)];
    GetMainWindow()->OpenProject(path, OpenProjectFlags::AskFirst);
}

// Notes make no undo step; they are a part of the project all the same.
void EditNotes(Workspace& workspace) {
    // The dialog works on a copy, so neither cancelling nor confirming the same text marks the
    // project as changed.
    CRV_VexoProjectNotes notes = workspace.document.notes;
    if (!CRV_VexoProjectNotesDialog(notes).Ask(workspace.window)) return;
    if (notes == workspace.document.notes) return;
    workspace.document.notes = notes;
    workspace.MarkChanged();
    // As no undo step is recorded for notes, the recovery copy has to be asked for here; otherwise
    // a crash could lose them.
    workspace.undo.KeepForRecovery(workspace.document);
    workspace.TellIfNotRecoverable();
}

// ---- the mat

struct MatSize {
    CommandId::Id id;
    // They describe the lying mat, so the longer side comes first: 12x24 is stored as 24000 by
    // 12000.
    int width, height;  // thousandths of an inch
};
// Setting a size, testing for it and recognising a custom one all read this table, so a size added
// here needs no change in those functions, only a command row of its own.
constexpr MatSize kMatSizes[] = {
    {CommandId::Mat12x12, 12000, 12000},
    {CommandId::Mat12x24, 24000, 12000},
    {CommandId::MatLetter, 11000, 8500},
};
constexpr MatSize kMaterialSizes[] = {
    {CommandId::Material12x12, 12000, 12000}, {CommandId::MaterialLetter, 11000, 8500},
    {CommandId::Material8x8, 8000, 8000},     {CommandId::Material6x6, 6000, 6000},
    {CommandId::MaterialA4, 11690, 8270},     {CommandId::Material12x24, 24000, 12000},
};

// The result points into one of the constant tables and stays valid. It is null for an id the
// table doesn't hold, which the setters take as nothing to do and the tests as false.
const MatSize* FindSize(std::span<const MatSize> sizes, int id) {
    for (const MatSize& size : sizes)
        if (size.id == id) return &size;
    return nullptr;
}

// The mat is no part of an undo step, but of the project.
void MatChanged(Workspace& workspace) {
    // The cut area is renewed first, so that the recovery copy and the redrawn views both get the
    // document in its final state.
    DocumentUpdateCutArea(workspace.document);
    workspace.MarkChanged();
    workspace.undo.KeepForRecovery(workspace.document);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Properties | WorkspacePart::Commands);
}

void ChangeMatSize(Workspace& workspace, int width, int height) {
    CRV_VexoDocument& document = workspace.document;
    // Choosing the size that the mat already has must neither mark the project as changed nor
    // throw away the user's zoom, which WorkspaceZoomFit below would do.
    if (width == document.mat_width && height == document.mat_height) return;
    DocumentSetMatSize(document, width, height);
    MatChanged(workspace);
    WorkspaceZoomFit(workspace);
}

void SetMatSize(Workspace& workspace, int id) {
    const MatSize* const size = FindSize(kMatSizes, id);
    if (size) ChangeMatSize(workspace, size->width, size->height);
}

bool HasMatSize(const Workspace& workspace, int id) {
    const MatSize* const size = FindSize(kMatSizes, id);
    // The comparison is exact: a mat of 12001 by 12000 matches no entry and counts as custom.
    return size && workspace.document.mat_width == size->width &&
           workspace.document.mat_height == size->height;
}

// No larger than the mat.
void ChangeMaterialSize(Workspace& workspace, int width, int height) {
    CRV_VexoDocument& document = workspace.document;
    // Each side is limited by itself. On a mat of 11000 by 8500, asking for 12x12 gives 11000 by
    // 8500, and the test for Letter then holds, not the one for 12x12. The limit comes before the
    // comparison, so asking again changes nothing.
    width = std::min(width, document.mat_width);
    height = std::min(height, document.mat_height);
    if (width == document.material_width && height == document.material_height) return;
    // The document may turn the size down; only an accepted one counts as a change.
    if (DocumentSetMaterialSize(document, width, height)) MatChanged(workspace);
}

void SetMaterialSize(Workspace& workspace, int id) {
    const MatSize* const size = FindSize(kMaterialSizes, id);
    if (size) ChangeMaterialSize(workspace, size->width, size->height);
}

// The sizes of a project are those of the lying mat. The user types them as the mat shows them.
template <class Dialog>
bool AskSize(const Workspace& workspace, int& width, int& height) {
    const bool upright = workspace.document.orientation == MatOrientation::Vertical;
    // On an upright mat the two variables themselves trade places. A mat stored as 24000 by 12000
    // is offered as 12000 by 24000, and what the user types for the first side lands in height, so
    // the caller has nothing to swap back.
    Dialog dialog(upright ? height : width, upright ? width : height);
    return dialog.Run(workspace.window) == IDOK;
}

void SetCustomMatSize(Workspace& workspace) {
    // The dialog starts from the present size. Where it is confirmed unchanged, ChangeMatSize
    // finds nothing new and returns.
    int width = workspace.document.mat_width;
    int height = workspace.document.mat_height;
    if (AskSize<CRV_VexoCustomMatSizeDialog>(workspace, width, height))
        ChangeMatSize(workspace, width, height);
}

// The unnamed id is there only to fit the table's signature; CustomMatLabel passes 0 for it. The
// answer is the opposite of all preset tests together, so exactly one kind of item holds for a
// given mat.
bool HasCustomMatSize(const Workspace& workspace, int) {
    return std::ranges::none_of(
        kMatSizes, [&](const MatSize& size) { return HasMatSize(workspace, size.id); });
}

void SetCustomMaterialSize(Workspace& workspace) {
    int width = workspace.document.material_width;
    int height = workspace.document.material_height;
    if (AskSize<CRV_VexoCustomMaterialSizeDialog>(workspace, width, height))
        ChangeMaterialSize(workspace, width, height);
}

// Projects hold A4 either way round.
bool HasMaterialSize(const Workspace& workspace, int id) {
    // An A4 sheet stored as 8270 by 11690 matches as well. Without the turned comparison
    // HasCustomMaterialSize, which is built on this test, would call it custom.
    const MatSize* const size = FindSize(kMaterialSizes, id);
    const int width = workspace.document.material_width;
    const int height = workspace.document.material_height;
    return size &&
           ((width == size->width && height == size->height) ||
            (id == CommandId::MaterialA4 && width == size->height && height == size->width));
}

bool HasCustomMaterialSize(const Workspace& workspace, int) {
    return std::ranges::none_of(
        kMaterialSizes, [&](const MatSize& size) { return HasMaterialSize(workspace, size.id); });
}

template <MatOrientation Orientation>
bool HasOrientation(const Workspace& workspace, int) {
    return workspace.document.orientation == Orientation;
}

template <MatOrientation Orientation>
void SetOrientation(Workspace& workspace) {
    if (HasOrientation<Orientation>(workspace, 0)) return;
    // Only the orientation changes. Width and height stay those of the lying mat, so nothing may
    // swap them here.
    workspace.document.orientation = Orientation;
    MatChanged(workspace);
}

// ---- snapping: the items of each unit are a range of their own

struct SnapRange {
    // The id of a range's first menu item and the snap index that this item stands for.
    int first_id, first_index;
};
// The search in SnapIndexOf takes the first range whose start isn't above the id, so the ranges
// must stand here with the highest ids first. The indices leave room for the menus' entries:
// inches use 0 to 8, centimetres 10 to 17, millimetres 19 to 25.
constexpr SnapRange kSnapRanges[] = {{CommandId::FirstSnapMillimetres, 19},
                                     {CommandId::FirstSnapCentimetres, 10},
                                     {CommandId::FirstSnapInches, 0}};

int SnapIndexOf(int id) {
    // The third millimetre item, "20 mm", has the id FirstSnapMillimetres + 2 and so gives 2 + 19
    // = 21. An id below all ranges falls through to 0.
    for (const SnapRange& range : kSnapRanges)
        if (id >= range.first_id) return id - range.first_id + range.first_index;
    return 0;
}

void SetSnap(Workspace& workspace, int id) {
    // Snapping belongs to the settings and not to the project, so the document isn't marked as
    // changed.
    AppSettingsSetGrid(AppSettings, SnapIndexOf(id));
    workspace.Refresh(WorkspacePart::Commands);
}

bool HasSnap(const Workspace& workspace, int id) {
    return AppSettingsGetSnapEntry(AppSettings, workspace.document.units) == SnapIndexOf(id);
}

// ---- preferences

template <int Pane>
void AskPreferences(Workspace&) {
    GetMainWindow()->AskPreferences(Pane);
}

// ---- cutters

void ChooseCutter(Workspace&, int id) {
    CRV_VexoCutterManager& list = *CutterManagerFind(kUserCutters);
    const auto index = static_cast<std::size_t>(id - CommandId::FirstUserCutter);
    // An id below the first would wrap round to a huge index, so this one test covers both ends.
    // An index outside the list leaves no cutter chosen.
    list.current = index < list.cutters.size() ? list.cutters[index] : nullptr;
    StoreCutters();
    // This does more than the label: it also renews the cut area and refreshes the mat and the
    // commands for the new choice.
    GetMainWindow()->UpdateCutWithLabel();
}

bool IsChosenCutter(const Workspace&, int id) {
    const CRV_VexoCutterManager& list = *CutterManagerFind(kUserCutters);
    return list.current &&
           CutterManagerIndexOf(list, list.current) == id - CommandId::FirstUserCutter;
}

// ---- panels

struct PanelItem {
    // Several items may lead to the same panel, as both font table commands do.
    int id, panel;
};
constexpr PanelItem kPanelItems[] = {
    {CommandId::LayersPanel, PanelId::Layers},
    {CommandId::FontTable, PanelId::FontTable},
    {CommandId::FontTableByKey, PanelId::FontTable},
    {CommandId::ShapesLibrary, PanelId::Shapes},
    {CommandId::PersonalLibrary, PanelId::PersonalLibrary},
    {CommandId::ShowHints, PanelId::Hints},
};

int PanelOf(int id) {
    for (const PanelItem& item : kPanelItems)
        if (item.id == id) return item.panel;
    return 0;
}

void TogglePanel(Workspace&, int id) {
    GetMainWindow()->ShowPanel(PanelOf(id), !GetMainWindow()->IsPanelVisible(PanelOf(id)));
}

bool HasPanel(const Workspace&, int id) {
    return GetMainWindow()->GetPanel(PanelOf(id)) != nullptr;
}

bool IsPanelShown(const Workspace&, int id) {
    return GetMainWindow()->IsPanelVisible(PanelOf(id));
}

// Layouts 0 and 1 are the basic and the advanced one; the user's own are numbered from
// kFirstSavedLayout.
template <int Arrangement>
void Arrange(Workspace&) {
    GetMainWindow()->ArrangePanels(Arrangement);
}

void ArrangeAsSaved(Workspace&, int id) {
    // The third saved item gives kFirstSavedLayout + 2. This holds only while BuildWorkspaceMenu
    // numbers its items in the order of AppSettings.workspaces.
    GetMainWindow()->ArrangePanels(id - CommandId::FirstSavedWorkspace + kFirstSavedLayout);
}

template <bool Back>
void GoToWindow(Workspace&) {
    GetMainWindow()->GoToNextWindow(Back);
}

void SaveArrangement(Workspace& workspace) {
    WorkspaceLayout layout;
    if (CRV_VexoSaveWorkspaceDialog(layout.name).Run(workspace.window) != IDOK) return;
    // CaptureLayout replaces the whole object, so the name typed in the dialog is set aside and
    // put back afterwards.
    const std::string name = layout.name;
    layout = GetMainWindow()->CaptureLayout();
    layout.name = name;
    AppSettings.workspaces.push_back(layout);
    // The layout just added becomes the current one. With three saved, its number is
    // kFirstSavedLayout + 3 - 1, the same that its menu item will give.
    AppSettings.current_workspace =
        kFirstSavedLayout + static_cast<int>(AppSettings.workspaces.size()) - 1;
    GetMainWindow()->BuildWorkspaceMenu();
}

void ManageArrangements(Workspace& workspace) {
    CRV_VexoManageWorkspaceDialog().Run(workspace.window);
    // The menu is rebuilt however the dialog was closed, since its result isn't looked at.
    GetMainWindow()->BuildWorkspaceMenu();
}

void AddLibrary(Workspace& workspace) {
    WorkspaceAddLibrary(workspace);
}

// Panels come and go while a path is being drawn.
constexpr WorkspaceCommand PanelRow(CommandId::Id id) {
    // HasPanel stands where other rows have a When condition, so the command depends on its panel
    // being there.
    WorkspaceCommand row(id, HasPanel, TogglePanel, IsPanelShown);
    row.leaves_work = true;
    return row;
}

// A row holds the id, its condition and its handler, then optionally the state test and the last
// id of a run. A run without a state test needs nullptr in that place, or its last id would land
// in the wrong field.
constexpr WorkspaceCommand kCommands[] = {
    {CommandId::NewProject, When::Always, New},
    {CommandId::OpenProject, When::Always, Do<&Window::OpenProjectWithDialog>},
    {CommandId::SaveProject, When::Always, Do<&Window::SaveProject>},
    {CommandId::SaveProjectAs, When::Always, Do<&Window::SaveProjectAs>},
    {CommandId::Import, When::PageIsOpen, Do<&Window::ImportWithDialog>},
    {CommandId::Export, When::PageIsOpen, Do<&Window::ExportWithDialog>},
    {CommandId::AddLibrary, When::Always, AddLibrary},
    {CommandId::ProjectNotes, When::Always, EditNotes},
    {CommandId::Exit, When::Always, Do<&Window::Exit>},
    {CommandId::FirstRecentProject, When::Always, OpenRecent, nullptr,
     CommandId::LastRecentProject},

    {CommandId::Mat12x12, When::Always, SetMatSize, HasMatSize},
    {CommandId::Mat12x24, When::Always, SetMatSize, HasMatSize},
    {CommandId::MatLetter, When::Always, SetMatSize, HasMatSize},
    {CommandId::CustomMat, When::Always, SetCustomMatSize, HasCustomMatSize},
    {CommandId::MatLies, When::Always, SetOrientation<MatOrientation::Horizontal>,
     HasOrientation<MatOrientation::Horizontal>},
    {CommandId::MatStands, When::Always, SetOrientation<MatOrientation::Vertical>,
     HasOrientation<MatOrientation::Vertical>},
    {CommandId::Material12x12, When::Always, SetMaterialSize, HasMaterialSize},
    {CommandId::MaterialLetter, When::Always, SetMaterialSize, HasMaterialSize},
    {CommandId::Material8x8, When::Always, SetMaterialSize, HasMaterialSize},
    {CommandId::Material6x6, When::Always, SetMaterialSize, HasMaterialSize},
    {CommandId::MaterialA4, When::Always, SetMaterialSize, HasMaterialSize},
    {CommandId::Material12x24, When::Always, SetMaterialSize, HasMaterialSize},
    {CommandId::CustomMaterial, When::Always, SetCustomMaterialSize, HasCustomMaterialSize},
    {CommandId::FirstSnapInches, When::Always, SetSnap, HasSnap, CommandId::LastSnapInches},
    {CommandId::FirstSnapCentimetres, When::Always, SetSnap, HasSnap,
     CommandId::LastSnapCentimetres},
    {CommandId::FirstSnapMillimetres, When::Always, SetSnap, HasSnap,
     CommandId::LastSnapMillimetres},
    {CommandId::FirstUserCutter, When::Always, ChooseCutter, IsChosenCutter,
     CommandId::LastUserCutter},

    {CommandId::Preferences, When::Always, AskPreferences<PreferencePaneId::General>},
    {CommandId::CustomizeGrid, When::Always, AskPreferences<PreferencePaneId::Grid>},

    PanelRow(CommandId::LayersPanel),
    PanelRow(CommandId::FontTable),
    PanelRow(CommandId::FontTableByKey),
    PanelRow(CommandId::ShapesLibrary),
    PanelRow(CommandId::PersonalLibrary),
    PanelRow(CommandId::ShowHints),
    {CommandId::BasicWorkspace, When::Always, Arrange<0>},
    {CommandId::AdvancedWorkspace, When::Always, Arrange<1>},
    {CommandId::FirstSavedWorkspace, When::Always, ArrangeAsSaved, nullptr,
     CommandId::LastSavedWorkspace},
    {CommandId::SaveWorkspace, When::Always, SaveArrangement},
    {CommandId::ManageWorkspaces, When::Always, ManageArrangements},
    {CommandId::NextWindow, When::Always, GoToWindow<false>},
    {CommandId::PreviousWindow, When::Always, GoToWindow<true>},
    {CommandId::PagesMenu, When::Always, Do<&Window::ShowPagesMenu>},
};

}  // namespace

// The table is a constant of the program, so the span stays valid for as long as it runs.
std::span<const WorkspaceCommand> MainWindowCommands() {
    return kCommands;
}

std::string CustomMatLabel(const CRV_VexoWorkspaceUI& workspace) {
    const std::string name = LoadString(TextId::Custom);
    // A preset size leaves just the name and dots. A custom mat that measures 10 by 20 inches as
    // it stands adds (10.00" x 20.00") to the name.
    if (!HasCustomMatSize(workspace, 0)) return name + "...";
    const SizeInches size = DocumentGetMatSizeOriented(workspace.document);
    return FormatText("%s (%.2f\" x %.2f\")", name.c_str(), size.width, size.height);
}
