#include "app/cut_commands.h"

#include "app/main_window.h"
#include "cutdialogs/cut_launcher.h"
#include "cutdialogs/cutter_dialogs.h"
#include "cutdialogs/preview_options_dialog.h"
#include "cutter/cutter_list.h"
#include "document/page/page.h"
#include "foundation/registry.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/commands/command_conditions.h"

namespace {

constexpr double kHundredths = 100.0;

void CuttersChanged() {
    StoreCutters();
    GetMainWindow()->BuildCutterMenu();
}

void ManageCutters(CRV_VexoWorkspaceUI& workspace) {
    CRV_VexoCutterManagerDialog dialog;
    dialog.Run(workspace.window);
    if (dialog.HasChanged()) CuttersChanged();
}

void ChoosePreviewOptions(CRV_VexoWorkspaceUI& workspace) {
    PreviewOptions options{AppSettings.show_preview_nodes, AppSettings.show_preview_print_margins,
                           AppSettings.show_preview_pen_colors, AppSettings.show_preview_reg_marks};
    if (CRV_VexoPreviewOptionsDialog(options).Run(workspace.window) != IDOK) return;
    AppSettings.show_preview_nodes = options.nodes;
    AppSettings.show_preview_print_margins = options.print_margins;
    AppSettings.show_preview_pen_colors = options.pen_colors;
    AppSettings.show_preview_reg_marks = options.reg_marks;
    workspace.Refresh(WorkspacePart::Mat);
}

void PrintPage(CRV_VexoWorkspaceUI& workspace, WindowRef owner, bool needs_marks) {
    // What goes wrong is told there.
    static_cast<void>(PrintPageWithDialog({.document = workspace.document,
                                           .printer = workspace.printer,
                                           .project_path = workspace.project_path,
                                           .owner = owner,
                                           .needs_marks = needs_marks}));
}

void SetUpPrinter(CRV_VexoWorkspaceUI& workspace) {
    workspace.printer.SelectPrinter(workspace.window);
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::CutPreview, When::Always,
     [](CRV_VexoWorkspaceUI& workspace) {
         WorkspaceCutPreview(workspace, AppSettings.show_preview_nodes);
     }},
    {CommandId::CutPreviewOptions, When::Always, ChoosePreviewOptions},
    {CommandId::CutWithCutter, When::Always, CutWithCurrentCutter},
    {CommandId::ManageCutters, When::Always, ManageCutters},
    {CommandId::Print, When::PageIsOpen,
     [](CRV_VexoWorkspaceUI& workspace) { PrintPage(workspace, workspace.window, false); }},
    {CommandId::PrintSetup, When::Always, SetUpPrinter},
};

}  // namespace

void StoreCutters() {
    CRV_RegistryKey key;
    if (key.Open(RegistryAccess::Write))
        CutterManagerSaveToRegistry(key, *CutterManagerFind(kUserCutters));
    if (!RegistryKeyCloseChecked(key))
        ErrorBoxFromResources(GetMainWindow()->GetHandle(), TextId::Preferences,
                              TextId::PreferencesNotSaved);
}

std::span<const WorkspaceCommand> CutCommands() {
    return kCommands;
}

void WorkspaceCutPreview(CRV_VexoWorkspaceUI& workspace, bool show_nodes) {
    workspace.FinishWork();
    if (workspace.canvas == nullptr) return;
    const WaitCursor cursor;
    const CRV_VexoCutPathSet set =
        CutPathSetPrepare(PageCollectCutObjects(workspace.GetPage()),
                          GetCutOptions(workspace.document, AppSettings.auto_simplify,
                                        AppSettings.auto_simplify_thresh / kHundredths));
    workspace.canvas->ShowCutPreview(set, show_nodes);
}

void CutWithCurrentCutter(CRV_VexoWorkspaceUI& workspace) {
    workspace.FinishWork();
    if (GetCurrentCutter() == nullptr) {
        if (CRV_VexoCutterChooserDialog().Run(workspace.window) != IDOK) return;
        CuttersChanged();
    }
    StartCutForCutter(
        {.document = workspace.document,
         .job = workspace.cut_job,
         .owner = workspace.window,
         .simplify = AppSettings.auto_simplify,
         .simplify_tolerance = AppSettings.auto_simplify_thresh / kHundredths,
         .keep_mat_visible = AppSettings.keep_mat_visible,
         .settings_changed = StoreCutters,
         .print_sheet = [&workspace](WindowRef owner) { PrintPage(workspace, owner, true); }},
        *GetCurrentCutter());
}
