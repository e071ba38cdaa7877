#include "workspace/tools/draw_tool.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "toolkit/windows/keys.h"
#include "workspace/tools/node_hit.h"
#include "workspace/workspace_ui.h"

namespace {

// The first node, or the anchor behind the first node's loose handle.
bool IsStart(CRV_VexoNodeRef node) {
    const CRV_VexoNodeRef before = node.Prev();
    return !before || (before->IsControl() && !before.Prev());
}

// From there a line goes on.
bool IsOpenEnd(CRV_VexoNodeRef node) {
    return node && !node.sub_path->closed && !(node.Prev() && node.Next());
}

std::size_t IndexOf(const CRV_VexoObject& object, const CRV_VexoSubPath* line) {
    const auto found =
        std::ranges::find(object.sub_paths, line, &std::unique_ptr<CRV_VexoSubPath>::get);
    return static_cast<std::size_t>(found - object.sub_paths.begin());
}

// How near to its start a click closes the path, given the node laid last. Who draws short sides,
// or a needle, aims well.
double StartReach(CRV_VexoNodeRef last, const MatView& view) {
    constexpr std::size_t kOneSideAndFloating = 3;
    if (!last || last.sub_path->nodes.size() <= kOneSideAndFloating) return view.GetReach();
    double reach = view.GetReach(kNodeReach);
    while (const CRV_VexoNodeRef before = NodePrevAnchor(last.Prev())) {
        reach = std::min(reach, VectorLength(last->Position() - before->Position()) / 2);
        last = before;
    }
    return std::max(reach, view.GetReach());
}

}  // namespace

CRV_Point ConstrainDirection(CRV_Point from, CRV_Point to) {
    constexpr double kStep = std::numbers::pi / 4;
    const CRV_Point way = to - from;
    const double angle = kStep * std::round(std::atan2(way.y, way.x) / kStep);
    const double length = std::hypot(way.x, way.y);
    return {from.x + length * std::cos(angle), from.y + length * std::sin(angle)};
}

DrawTool::DrawTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag) : MatTool(workspace, drag) {
    overlay_.handles = false;
}

MatToolAnswer DrawTool::Start() {
    MatToolAnswer answer;
    answer.cursor = MatCursor::PenStart;
    return answer;
}

void DrawTool::Mark(CRV_VexoObject* object, CRV_VexoNodeRef node) {
    overlay_.marked_object = node ? object : nullptr;
    overlay_.marked_node = node;
}

void DrawTool::DocumentReplaced() {
    MatTool::DocumentReplaced();
    overlay_.handles = false;
    path_ = nullptr;
    workspace_.drawing = nullptr;
    step_.reset();
    over_start_ = on_last_node_ = false;
}

// ---- press

MatToolAnswer DrawTool::Press(const MatMouse& mouse) {
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    new_path_ = continuing_ = click_is_done_ = all_taken_back_ = false;
    if (path_ == nullptr) {
        Mark(nullptr, {});
        overlay_.highlighted = nullptr;
        const Target target = FindTarget(place);
        if (target.object != nullptr && PressOnPath(target, place)) {
            click_is_done_ = true;
            answer.objects.AddAll();
            return answer;
        }
        if (path_ == nullptr) BeginPath(target.start.value_or(place));
        click_is_done_ = continuing_ || target.start;
    } else {
        FollowMouse(place, mouse.shift);
    }
    MatDragBegin(drag_, MatDragMode::DrawPath, place);
    dragging_handle_ = false;
    last_pixel_ = mouse.pixel;
    return answer;
}

MatToolAnswer DrawTool::DoubleClick(const MatMouse&) {
    // The second click belongs to the first one.
    MatToolAnswer answer;
    answer.taken = click_is_done_;
    return answer;
}

DrawTool::Target DrawTool::FindTarget(CRV_Point place) const {
    // Lines often begin on the edge of a shape, or where another line ends, that isn't meant
    // itself.
    CRV_VexoObject* const selected =
        FindSelectedByNodes(workspace_, place, NodeSearch::SkipHandles);
    if (selected == nullptr || !workspace_.chosen_for_nodes.contains(selected->id)) return {};
    CRV_VexoObject* const object = EditedOutlineOf(selected);
    const MatView& view = workspace_.mat_view;
    const CRV_VexoNodeRef node = PathFindNodeNear(*object, NodeSearch::SkipHandles, place.x,
                                                  place.y, view.GetReach(kNodeReach));
    if (IsOpenEnd(node)) {
        if (!HasEnded(*object, node.sub_path))
            return {selected, object, node, {}, MatCursor::PenContinue};
        Target beginning;
        beginning.start = node->Position() * (1 / InternalUnitsPerInch);
        return beginning;
    }
    if (node) return {selected, object, node, {}, MatCursor::PenRemove};
    PathSegment segment;
    if (!ObjectFindSegmentNear(*object, segment, place.x, place.y, view.GetReach(kSegmentReach)))
        return {};
    return {selected, object, {}, segment, MatCursor::PenAdd};
}

bool DrawTool::HasEnded(const CRV_VexoObject& object, const CRV_VexoSubPath* line) const {
    return std::ranges::any_of(workspace_.ended_lines, [&](const auto& ended) {
        // Without some of its lines, nobody knows which one it was.
        const bool may_be_it =
            ended.sub_path == IndexOf(object, line) || ended.sub_paths != object.sub_paths.size();
        return ended.object == object.id && may_be_it && workspace_.undo.IsInEffect(ended.step);
    });
}

bool DrawTool::PressOnPath(const Target& target, CRV_Point place) {
    if (target.cursor == MatCursor::PenContinue) {
        ContinuePath(target);
        return false;
    }
    if (target.cursor == MatCursor::PenRemove)
        RemoveNode(*target.object, target.node);
    else if (!InsertNode(*target.object, target.segment, place))
        return false;
    workspace_.Refresh(WorkspacePart::Layers | WorkspacePart::Properties);
    return true;
}

void DrawTool::ContinuePath(const Target& target) {
    step_ = WorkspaceBeginStep(workspace_, "Draw Path");
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    SelectionClear(selection);  // with its nodes, since the line may be turned round
    ObjectSettleOutline(*target.object);
    if (!PenResumeAt(*target.object, target.node)) {
        step_.reset();
        return;
    }
    continuing_ = true;
    SelectionAddMarked(selection, *target.selected);
    Draw(*target.object);
}

void DrawTool::Draw(CRV_VexoObject& path) {
    path_ = overlay_.drawn_path = &path;
    workspace_.drawing = this;
    clicks_.clear();
    laid_ = 0;
    workspace_.Refresh(WorkspacePart::Layers | WorkspacePart::Commands);
}

void DrawTool::RemoveNode(CRV_VexoObject& object, CRV_VexoNodeRef node) {
    auto step = WorkspaceBeginStep(workspace_, "Remove Node");
    NodeSelection& nodes = workspace_.GetPage()->selection.nodes;
    NodeSelectionClear(nodes);
    NodeSelectionToggle(nodes, &object, node, false);
    DeleteSelectedNodes(workspace_);
    CountDocumentEdit();
    WorkspaceEndStep(workspace_, std::move(step));
}

bool DrawTool::InsertNode(CRV_VexoObject& object, const PathSegment& segment, CRV_Point place) {
    auto step = WorkspaceBeginStep(workspace_, "Draw Segment");
    NodeSelectionClear(workspace_.GetPage()->selection.nodes);  // those behind it move on
    ObjectSettleOutline(object);
    if (!PathInsertNodeOnSegment(segment, place.x, place.y)) return false;
    object.UpdateGeometry();
    object.CountEdit();
    WorkspaceEndStep(workspace_, std::move(step));
    return true;
}

void DrawTool::BeginPath(CRV_Point place) {
    CRV_VexoPage& page = *workspace_.GetPage();
    step_ = WorkspaceBeginStep(workspace_, "Draw Path");
    SelectionClear(page.selection);
    auto made = std::make_unique<CRV_VexoObjectShape>();
    CRV_VexoObject* const object = made.get();
    CRV_VexoLayer* const row = PageAddObject(page, std::move(made));
    if (row == nullptr) {
        step_.reset();
        return;
    }
    LayerSetName(*row, "<path>");
    LayerPaletteAdvance(page);
    object->SetFillColor(row->color);
    object->SetStrokeColor(row->color);
    ObjectBeginPath(*object, place.x * InternalUnitsPerInch, place.y * InternalUnitsPerInch);
    new_path_ = true;
    SelectionAddMarked(page.selection, *object);
    Draw(*object);
}

// ---- move

MatToolAnswer DrawTool::Move(const MatMouse& mouse) {
    if (workspace_.GetPage() == nullptr) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    if (drag_.mode != MatDragMode::DrawPath)
        return path_ != nullptr ? FollowMouse(place, mouse.shift) : Hover(place);

    MatToolAnswer answer;
    answer.taken = true;
    if (path_ == nullptr || mouse.pixel == last_pixel_) return answer;
    if (continuing_ && !dragging_handle_) answer.objects.AddAll();  // its last piece bends
    PullHandle(mouse.pixel);
    drag_.current = place;
    answer.overlay.AddAll();
    return answer;
}

void DrawTool::PullHandle(CRV_Point pixel) {
    if (!dragging_handle_) {
        dragging_handle_ = true;
        if (continuing_) path_->CountEdit();  // the piece that was there bends
        if (new_path_)
            PenAddCurveNode(*path_, false, 0, 0);
        else
            PenMakeCurveHandle(*path_);
    }
    const CRV_Point by = (pixel - last_pixel_) * (1 / workspace_.mat_view.PixelsPerInch());
    PathOffsetCurrentHandle(*path_, by.x, by.y);
    path_->UpdateGeometry();
    last_pixel_ = pixel;
}

MatToolAnswer DrawTool::FollowMouse(CRV_Point place, bool constrain) {
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    if (constrain) {
        const CRV_Point anchor = PathGetCurrentPoint(*path_) * (1 / InternalUnitsPerInch);
        place = ConstrainDirection(anchor, place);
    }
    PathSetCurrentPoint(*path_, place.x * InternalUnitsPerInch, place.y * InternalUnitsPerInch);
    path_->UpdateGeometry();
    const CRV_VexoNodeRef last =
        NodePrevAnchor(CRV_VexoNodeRef{path_->pen.sub_path, path_->pen.current_node}.Prev());
    const CRV_VexoNodeRef node =
        PathFindNodeNear(*path_, NodeSearch::SkipHandles | NodeSearch::SkipSelected, place.x,
                         place.y, StartReach(last, workspace_.mat_view));
    const bool at_start = node && node.sub_path == path_->pen.sub_path && IsStart(node);
    constexpr int kStartAndFloating = 2;
    over_start_ = at_start && SubPathCountAnchors(*node.sub_path) > kStartAndFloating;
    on_last_node_ = last && !over_start_ &&
                    NodeIsNear(*last, place.x * InternalUnitsPerInch,
                               place.y * InternalUnitsPerInch, workspace_.mat_view.GetReach());
    answer.cursor = over_start_ ? MatCursor::PenClose : MatCursor::Pen;
    Mark(path_, node);
    return answer;
}

MatToolAnswer DrawTool::Hover(CRV_Point place) {
    const Target target = FindTarget(place);
    MatToolAnswer answer;
    answer.cursor = target.cursor;
    if (target.object != overlay_.highlighted || !(target.node == overlay_.marked_node))
        answer.overlay.AddAll();
    overlay_.highlighted = target.object;
    Mark(target.object, target.node);
    return answer;
}

// ---- release

MatToolAnswer DrawTool::Release(const MatMouse& mouse) {
    MatToolAnswer answer;
    if (drag_.mode != MatDragMode::DrawPath) return answer;
    answer.taken = true;
    answer.overlay.AddAll();
    if (path_ == nullptr) {
        MatDragEnd(drag_);
        return answer;
    }
    if (!continuing_ && !new_path_ && over_start_) {
        answer = FinishPath(PathEnd::Closed);
        click_is_done_ = true;
        answer.cursor = MatCursor::PenStart;
        return answer;
    }
    const CRV_Point at = drag_.current * InternalUnitsPerInch;
    if (on_last_node_ && !dragging_handle_) {
        // A second click on the node adds nothing to it.
        MatDragEnd(drag_);
        return answer;
    }
    if (dragging_handle_)
        PenAddCurveNode(*path_, mouse.control, at.x, at.y);
    else
        PenAddLineNode(*path_, at.x, at.y);
    path_->UpdateGeometry();
    MatDragEnd(drag_);
    KeepClick();
    return answer;
}

// ---- the clicks

void DrawTool::KeepClick() {
    clicks_.resize(laid_);
    clicks_.push_back({path_->pen.sub_path->nodes, path_->pen});
    ++laid_;
    workspace_.Refresh(WorkspacePart::Commands);
}

void DrawTool::GoToClick(std::size_t laid) {
    const CRV_VexoNodeRef at_mouse{path_->pen.sub_path, path_->pen.current_node};
    const CRV_Point place = at_mouse->Position() * (1 / InternalUnitsPerInch);
    laid_ = laid;
    path_->pen = clicks_[laid - 1].pen;
    path_->pen.sub_path->nodes = clicks_[laid - 1].nodes;
    FollowMouse(place, false);
    workspace_.Refresh(WorkspacePart::Canvas | WorkspacePart::Commands);
}

void DrawTool::BringBackClick() {
    if (CanBringBackClick()) GoToClick(laid_ + 1);
}

void DrawTool::TakeBackClick() {
    const bool is_pressed = drag_.mode == MatDragMode::DrawPath;
    MatDragEnd(drag_);
    const std::size_t left = is_pressed ? laid_ : laid_ - 1;
    if (left > 0) return GoToClick(left);
    if (clicks_.size() > 1) {
        // As a whole it is a step, which Redo brings back.
        GoToClick(clicks_.size());
        FinishPath(PathEnd::Left);
        WorkspaceUndo(workspace_);
    } else {
        const auto step = std::move(step_);
        workspace_.drawing = nullptr;
        if (!WorkspaceUndoStep(workspace_, *step)) FinishPath(PathEnd::Left);
    }
    DocumentReplaced();
    all_taken_back_ = true;
}

MatToolAnswer DrawTool::Key(int key) {
    if (key == Keys::Enter || key == Keys::Escape) return FinishPath(PathEnd::Ended);
    MatToolAnswer answer;
    if (key != Keys::Backspace) return answer;
    answer.taken = path_ != nullptr || all_taken_back_;
    if (path_ != nullptr) TakeBackClick();
    return answer;
}

MatToolAnswer DrawTool::FinishPath(PathEnd end) {
    MatToolAnswer answer;
    // A pull at a line's end that isn't over has bent the line's last piece.
    if (continuing_ && drag_.mode == MatDragMode::DrawPath) TakeBackClick();
    MatDragEnd(drag_);
    if (overlay_.highlighted != nullptr || overlay_.marked_node || path_ != nullptr)
        answer.overlay.AddAll();
    overlay_.highlighted = overlay_.drawn_path = nullptr;
    Mark(nullptr, {});
    over_start_ = on_last_node_ = click_is_done_ = all_taken_back_ = false;
    workspace_.drawing = nullptr;
    auto step = std::exchange(step_, nullptr);
    CRV_VexoObject* const path = std::exchange(path_, nullptr);
    if (path == nullptr) return answer;

    answer.objects.AddAll();
    const CRV_VexoSubPath* const line = path->pen.sub_path;
    const int nodes = end == PathEnd::Closed ? PenCloseAtStart(*path) : PathListFinish(*path);
    if (nodes > 1) {
        // The first click on a line's end has added nothing.
        if (line->closed || laid_ > 1) path->CountEdit();
        if (WorkspaceEndStep(workspace_, std::move(step)) && end != PathEnd::Left)
            workspace_.ended_lines.push_back({path->id, IndexOf(*path, line),
                                              path->sub_paths.size(),
                                              workspace_.undo.GetRevision().step});
    } else {
        PageDeleteObject(*workspace_.GetPage(), *path);
    }
    WorkspaceUpdateForSelection(workspace_);
    return answer;
}
