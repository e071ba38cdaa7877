#include "workspace/tools/distort_tool.h"

#include <algorithm>

#include "document/object/object.h"
#include "document/page/page.h"
#include "workspace/tools/node_hit.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

void ExtendByNodes(const CRV_VexoObject& object, CRV_Bounds& reach) {
    for (const CRV_VexoObject* const child : object.children) ExtendByNodes(*child, reach);
    BoundsExtend(reach, OutlineNodeBounds(object.sub_paths));
}

}  // namespace

DistortTool::DistortTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag)
    : MatTool(workspace, drag) {
    overlay_.frame = false;
}

// ---- the frame

DistortTool::Subject DistortTool::CurrentSubject() const {
    const CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return {};
    return {page, page->selection.Objects(), workspace_.undo.GetRevision()};
}

void DistortTool::FollowPage() {
    if (drag_.mode == MatDragMode::Distort) return;
    Subject subject = CurrentSubject();
    if (subject == subject_) return;
    subject_ = std::move(subject);
    LayFrame();
}

void DistortTool::LayFrame() {
    has_frame_ = false;
    overlay_.pins.reset();
    if (subject_.objects.empty()) return;
    const CRV_VexoSelection& selection = subject_.page->selection;
    double x = 0, y = 0, width = 0, height = 0;
    SelectionGetPosition(selection, x, y);
    SelectionGetSize(selection, width, height);
    const CRV_Bounds box{x * InternalUnitsPerInch, y * InternalUnitsPerInch,
                         (x + width) * InternalUnitsPerInch, (y + height) * InternalUnitsPerInch};
    const DistortPins pins = PinsAround(box);
    // A line has no sheet that could be seen at a slant.
    if (!MayStandThere(pins, pins, box)) return;
    pins_ = pins;
    has_frame_ = true;
    overlay_.pins = pins_;
}

void DistortTool::DocumentReplaced() {
    MatTool::DocumentReplaced();
    overlay_.frame = false;
    subject_ = {};
    has_frame_ = false;
}

// ---- pulling a pin

MatToolAnswer DistortTool::Press(const MatMouse& mouse) {
    FollowPage();
    if (!has_frame_) return {};
    const auto distance = [&](CRV_Point pin) {
        const CRV_Point inches = pin * (1 / InternalUnitsPerInch);
        return VectorLength(mouse.pixel - workspace_.mat_view.ToWindow(inches.x, inches.y));
    };
    const auto* const nearest = std::ranges::min_element(pins_, {}, distance);
    if (distance(*nearest) > kNodeReach) return {};
    pin_ = static_cast<std::size_t>(nearest - pins_.begin());
    before_ = pins_;
    MatDragBegin(drag_, MatDragMode::Distort,
                 workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y));
    MatToolAnswer answer;
    answer.taken = true;
    return answer;
}

void DistortTool::BeginStep() {
    if (drag_.undo_action) return;
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    drag_.undo_action = WorkspaceBeginStep(workspace_, "Distort");
    SelectionBakeTransformTrees(selection);
    reach_ = EmptyBounds;
    for (const CRV_VexoObject* const object : selection.Objects()) ExtendByNodes(*object, reach_);
}

MatToolAnswer DistortTool::Move(const MatMouse& mouse) {
    if (drag_.mode != MatDragMode::Distort || workspace_.GetPage() == nullptr) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    MatToolAnswer answer;
    answer.taken = true;
    if (!drag_.undo_action && place == drag_.start) return answer;
    BeginStep();
    drag_.current = place;

    // As far along the way to the mouse as the frame allows.
    const CRV_Point way = (place - drag_.start) * InternalUnitsPerInch;
    const auto pull = [&](double part) {
        pins_[pin_] = before_[pin_] + way * part;
        return MayStandThere(pins_, before_, reach_);
    };
    if (!pull(1)) {
        constexpr int kHalvings = 30;
        double far = 0;
        for (double step = 0.5, halving = 0; halving < kHalvings; ++halving, step /= 2)
            if (pull(far + step)) far += step;
        pull(far);
    }
    SelectionApplyProjective(workspace_.GetPage()->selection, MapBetweenPins(before_, pins_),
                             false);
    overlay_.pins = pins_;
    overlay_.moving_selection = true;
    answer.overlay.AddAll();
    workspace_.Refresh(WorkspacePart::Place);
    return answer;
}

MatToolAnswer DistortTool::EndPull() {
    if (drag_.mode != MatDragMode::Distort) return {};
    MatToolAnswer answer;
    answer.taken = true;
    if (drag_.undo_action) {
        CRV_VexoSelection& selection = workspace_.GetPage()->selection;
        SelectionApplyProjective(selection, MapBetweenPins(before_, pins_), true);
        MatDragCommitUndo(drag_);
        answer.objects.AddAll();
    }
    overlay_.moving_selection = false;
    MatDragEnd(drag_);
    // This change is its own.
    subject_ = CurrentSubject();
    workspace_.Refresh(WorkspacePart::Properties | WorkspacePart::Layers);
    return answer;
}
