#include "workspace/commands/transform_commands.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "dialogs/copy_dialogs.h"
#include "dialogs/lattice_dialog.h"
#include "dialogs/transform_dialogs.h"
#include "document/object/object.h"
#include "document/page/page.h"
#include "document/page/selection_style.h"
#include "platform/system/resources.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/mat/live_preview.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

using SelectionChange = std::function<void(CRV_VexoSelection& selection)>;

// How far the selection reaches and how large it is, together in inches.
double ReachOf(const CRV_VexoSelection& selection) {
    double x = 0, y = 0, width = 0, height = 0;
    SelectionGetPosition(selection, x, y);
    SelectionGetSize(selection, width, height);
    return std::hypot(x, y, std::hypot(width, height));
}

template <void (*Operation)(CRV_VexoSelection& selection)>
void Change(CRV_VexoPage& page) {
    static_cast<void>(TransformSelection(page, Operation));
}

void ChangeSelected(Workspace& workspace, const char* label, const SelectionChange& change) {
    bool within_reach = true;
    const bool changed = WorkspaceCommandStep(workspace, label, [&](CRV_VexoPage& page) {
        within_reach = TransformSelection(page, change);
    });
    if (!within_reach) ErrorBox(workspace.window, label, LoadString(TextId::ResultTooLarge));
    if (changed) WorkspaceUpdateForSelection(workspace);
}

// ---- moving, turning, scaling

void Move(Workspace& workspace) {
    ChangeSelected(workspace, "Move Object", [&](CRV_VexoSelection& selection) {
        CRV_VexoObjectMoveDialog(selection, workspace.document.units).Run(workspace.window);
    });
}

void Rotate(Workspace& workspace) {
    ChangeSelected(workspace, "Rotate Object", [&](CRV_VexoSelection& selection) {
        CRV_VexoObjectRotateDialog(selection).Run(workspace.window);
    });
}

void Scale(Workspace& workspace) {
    ChangeSelected(workspace, "Scale Object", [&](CRV_VexoSelection& selection) {
        CRV_VexoObjectScaleDialog(selection).Run(workspace.window);
    });
}

// Inches of the mat as it lies now. A sixteenth is left free on each side.
AlignRect GetFittingRect(const CRV_VexoDocument& document) {
    constexpr double kMargin = 0.0625;
    const bool lies = document.orientation == MatOrientation::Horizontal;
    const CutArea reach = DocumentGetCutAreaOriented(document);
    AlignRect rect{reach.left, reach.top, reach.right, reach.bottom};
    rect = {rect.left + kMargin, rect.top + kMargin, rect.right - kMargin, rect.bottom - kMargin};

    const SizeInches mat = DocumentGetMatSizeOriented(document);
    const SizeInches material = DocumentGetMaterialSizeOriented(document);
    if (material.width < rect.right - rect.left) rect.right -= mat.width - material.width;
    if (material.height < rect.bottom - rect.top) {
        // On a lying mat the material lies at the bottom.
        const double spare = mat.height - material.height;
        (lies ? rect.top : rect.bottom) += lies ? spare : -spare;
    }
    // What reaches less far than the material may still lie partly beside it.
    const CRV_Bounds place = DocumentGetMaterialPlace(document);
    return {rect.left, std::max(rect.top, place.min_y + kMargin),
            std::min(rect.right, place.max_x - kMargin),
            std::min(rect.bottom, place.max_y - kMargin)};
}

bool Fills(const CRV_VexoSelection& selection, const AlignRect& rect) {
    constexpr double kNear = 1e-6;
    CRV_Bounds box;
    return SelectionBounds(selection, box) &&
           std::abs(box.min_x - rect.left) + std::abs(box.max_x - rect.right) +
                   std::abs(box.min_y - rect.top) + std::abs(box.max_y - rect.bottom) <
               kNear;
}

// ---- copies

using NewObjects = std::vector<std::unique_ptr<CRV_VexoObject>>;

// What OK adds shows on the mat while the dialog is open. Nothing is added after Cancel.
NewObjects AskWithPreview(Workspace& workspace, PreviewedDialog& dialog, const auto& get_settings,
                          const auto& build) {
    workspace.FinishWork();
    LivePreview preview(workspace);
    std::optional<decltype(get_settings())> shown;
    const auto show = [&](bool possible) {
        const UncountedEdits trying;
        preview.Show(possible ? build(workspace.GetPage()->selection) : NewObjects());
        shown = get_settings();
    };
    dialog.SetPreview(preview.GetPlace(), show);
    if (!dialog.Ask(workspace.window)) return {};
    // The last value may have come with Enter.
    const WaitCursor wait;
    if (shown != get_settings()) show(true);
    return preview.Take();
}

void Duplicate(Workspace& workspace) {
    CRV_VexoDuplicateDialog dialog(workspace.document.units);
    const auto get_settings = [&] { return dialog.GetSettings(); };
    NewObjects copies =
        AskWithPreview(workspace, dialog, get_settings, [&](const CRV_VexoSelection& selection) {
            NewObjects grid;
            SelectionDuplicateGrid(selection, grid, dialog.GetSettings());
            return grid;
        });
    if (copies.empty()) return;
    WorkspaceCommandStep(workspace, "Duplicate", [&](CRV_VexoPage& page) {
        // The first copies lie on the selected objects, which stand for them; a group has its own,
        // and takes their place.
        if (dialog.GetSettings().asGroup) {
            CRV_VexoObject& group = *copies.front();
            PageAddObjectBehind(page, std::move(copies.front()), *page.selection.Objects().front());
            LayerPaletteAdvance(page);
            PageDeleteSelection(page);
            LayerSetName(*group.layer, "<Group>");
            SelectionAddMarked(page.selection, group);
            PageMarkSelected(page);
            return;
        }
        const auto originals = static_cast<std::ptrdiff_t>(page.selection.Objects().size());
        copies.erase(copies.begin(), copies.begin() + originals);
        for (auto& copy : copies) {
            if (PageAddObject(page, std::move(copy))) LayerPaletteAdvance(page);
        }
        PageMarkSelected(page);
    });
    WorkspaceUpdateForSelection(workspace);
}

void AddShadowLayer(Workspace& workspace) {
    CRV_VexoShadowLayerDialog dialog(AppSettings.default_shadow_size, workspace.document.units);
    const auto get_settings = [&] { return std::pair(dialog.GetSize(), dialog.IsBlackout()); };
    NewObjects shadows =
        AskWithPreview(workspace, dialog, get_settings, [&](const CRV_VexoSelection& selection) {
            NewObjects one;
            if (auto shadow = SelectionBuildShadow(
                    selection, dialog.GetSize(),
                    {dialog.IsBlackout(),
                     {AppSettings.auto_simplify, AppSettings.auto_simplify_thresh / 100.0}}))
                one.push_back(std::move(shadow));
            return one;
        });
    if (shadows.empty()) return;
    WorkspaceCommandStep(workspace, "Shadow Layer", [&](CRV_VexoPage& page) {
        shadows.front()->name = "Shadow";
        PageAddObject(page, std::move(shadows.front()), PageAddBehindSelected);
    });
}

void Lattice(Workspace& workspace) {
    CRV_VexoLatticeSettings settings;
    bool differs = false;
    CRV_VexoPage* const page = workspace.GetPage();
    workspace.FinishWork();
    if (!page || page->selection.Objects().empty()) return;
    SelectionGetLattice(page->selection, settings, differs);
    CRV_VexoLatticeDialog dialog(page->selection.Objects(), settings, workspace.document.units);
    if (!dialog.Ask(workspace.window)) return;
    const WaitCursor wait;
    WorkspaceCommandStep(workspace, "Lattice", [&](CRV_VexoPage& current) {
        SelectionSetLattice(current.selection, dialog.GetSettings());
    });
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::Move, When::ObjectIsSelected, Move},
    {CommandId::Rotate, When::ObjectIsSelected, Rotate},
    {CommandId::Scale, When::ObjectIsSelected, Scale},
    {CommandId::FlipHorizontal, When::ObjectIsSelected, "Flip Horizontally",
     Change<SelectionFlipHorizontal>},
    {CommandId::FlipVertical, When::ObjectIsSelected, "Flip Vertically",
     Change<SelectionFlipVertical>},
    {CommandId::AutoFit, When::ObjectIsSelected, WorkspaceAutoFit},
    {CommandId::Duplicate, When::ObjectIsSelected, Duplicate},
    {CommandId::ShadowLayer, When::ObjectIsSelected, AddShadowLayer},
    {CommandId::Lattice, When::ObjectIsSelected, Lattice},
};

}  // namespace

std::span<const WorkspaceCommand> TransformCommands() {
    return kCommands;
}

bool TransformSelection(CRV_VexoPage& page, const SelectionChange& transform) {
    constexpr double kFarthest = 1e6;
    SelectionNotifyParentsMoved(page.selection);
    SelectionSaveTransforms(page.selection);
    const double farthest = std::max(ReachOf(page.selection), kFarthest);
    const int before = VexoModificationCounter;
    transform(page.selection);
    const bool within_reach = ReachOf(page.selection) <= farthest;
    if (!within_reach) {
        SelectionRestoreTransforms(page.selection);
        VexoModificationCounter = before;
    }
    if (VexoModificationCounter != before) SelectionFinishTransform(page.selection);
    return within_reach;
}

void WorkspaceAutoFit(Workspace& workspace) {
    const AlignRect rect = GetFittingRect(workspace.document);
    if (!(rect.right > rect.left) || !(rect.bottom > rect.top)) return;
    ChangeSelected(workspace, "Auto Fit", [&](CRV_VexoSelection& selection) {
        if (Fills(selection, rect)) return;
        SelectionSetSize(selection, false, rect.right - rect.left, rect.bottom - rect.top);
        SelectionMoveTo(selection, rect.left, rect.top);
    });
}
