#include "workspace/tools/shape_tool.h"

#include <algorithm>
#include <utility>

#include "document/page/page.h"
#include "workspace/tools/node_hit.h"
#include "workspace/tools/rubber_band.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

bool IsNodeDrag(MatDragMode mode) {
    return mode == MatDragMode::MoveNodes || mode == MatDragMode::MoveSegment;
}

// By what stays the same when the page is read again.
struct PickedNode {
    int object_id;
    std::size_t line;
    int node, handle;
};

std::vector<PickedNode> GetPickedNodes(const CRV_VexoPage& page) {
    std::vector<PickedNode> picked;
    for (const auto& [object, node, handle] : page.selection.nodes) {
        const SubPathList& lines = object->DisplayedOutline();
        const auto line =
            std::ranges::find(lines, node.sub_path, &std::unique_ptr<CRV_VexoSubPath>::get);
        if (line == lines.end()) continue;
        picked.push_back(
            {object->id, static_cast<std::size_t>(line - lines.begin()), node.index, handle.index});
    }
    return picked;
}

void PickNodes(CRV_VexoPage& page, const std::vector<PickedNode>& picked) {
    for (const auto& [id, line, node, handle] : picked) {
        CRV_VexoObject* const object = page.FindObject(id);
        if (object == nullptr || line >= object->DisplayedOutline().size()) continue;
        NodeSelectionToggle(page.selection.nodes, object,
                            {object->DisplayedOutline()[line].get(), handle >= 0 ? handle : node},
                            false);
    }
}

MatToolAnswer Taken() {
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    return answer;
}

}  // namespace

ShapeTool::ShapeTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag)
    : MatTool(workspace, drag) {
    overlay_.handles = false;
}

MatToolAnswer ShapeTool::Start() {
    MatToolAnswer answer = Taken();
    answer.cursor = MatCursor::Node;
    return answer;
}

void ShapeTool::Mark(CRV_VexoObject* object, CRV_VexoNodeRef node) {
    overlay_.marked_object = node ? object : nullptr;
    overlay_.marked_node = node;
}

void ShapeTool::DocumentReplaced() {
    MatTool::DocumentReplaced();
    overlay_.handles = false;
    segment_ = {};
    bent_ = nullptr;
}

// ---- press

MatToolAnswer ShapeTool::Press(const MatMouse& mouse) {
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    Mark(nullptr, {});
    nodes_moved_ = false;
    CRV_VexoObject* const object = FindObjectByNodes(workspace_, place);
    if (object != nullptr) {
        if (!page->selection.Contains(object)) {
            if (!mouse.shift) SelectionClear(page->selection);
            SelectionAddMarked(page->selection, *object);
            WorkspaceUpdateForSelection(workspace_);
        }
        CRV_VexoObject& edited = *EditedOutlineOf(object);
        if (PressOnNode(edited, place, mouse.shift) || PressOnSegment(edited, place))
            return Taken();
    }
    if (!mouse.shift) {
        SelectionClear(page->selection);
        WorkspaceUpdateForSelection(workspace_);
    }
    MatDragBegin(drag_, MatDragMode::NodeRubberBand, place);
    return Taken();
}

bool ShapeTool::PressOnNode(CRV_VexoObject& object, CRV_Point place, bool add) {
    const CRV_VexoNodeRef node =
        PathFindNodeNear(object, NodeSearch::ShownHandlesOnly, place.x, place.y,
                         workspace_.mat_view.GetReach(kNodeReach));
    if (!node) return false;
    NodeSelection& nodes = workspace_.GetPage()->selection.nodes;
    if (!add && !node->selected) NodeSelectionClear(nodes);
    if (!add) NodeSelectionDropHandles(nodes);
    NodeSelectionToggle(nodes, &object, node, add);
    MatDragBegin(drag_, MatDragMode::MoveNodes, place);
    return true;
}

bool ShapeTool::PressOnSegment(CRV_VexoObject& object, CRV_Point place) {
    PathSegment segment;
    if (!ObjectFindSegmentNear(object, segment, place.x, place.y,
                               workspace_.mat_view.GetReach(kSegmentReach)))
        return false;
    segment_ = {};
    segment_.segment = segment;
    bent_ = &object;
    MatDragBegin(drag_, MatDragMode::MoveSegment, place);
    return true;
}

// ---- move

MatToolAnswer ShapeTool::Move(const MatMouse& mouse) {
    if (workspace_.GetPage() == nullptr) return {};
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    if (drag_.mode == MatDragMode::NodeRubberBand) return PullRubberBand(drag_, overlay_, place);
    return IsNodeDrag(drag_.mode) ? Drag(place) : Hover(place);
}

MatToolAnswer ShapeTool::Drag(CRV_Point place) {
    if (place == drag_.current) return Taken();
    NodeSelection& nodes = workspace_.GetPage()->selection.nodes;
    const bool segment = drag_.mode == MatDragMode::MoveSegment;
    if (!nodes_moved_) {
        nodes_moved_ = true;
        drag_.undo_action = WorkspaceBeginStep(workspace_, segment ? "Move Segment" : "Move Node");
        if (segment) {
            ObjectSettleOutline(*bent_);
            SegmentDragBegin(segment_, drag_.start.x, drag_.start.y);
        } else {
            NodeSelectionRefreshObjects(nodes);
        }
    }
    CountDocumentEdit();
    if (segment) {
        SegmentDragMove(segment_, place.x, place.y);
        bent_->UpdateGeometry();
    } else {
        NodeSelectionMove(nodes, place.x - drag_.current.x, place.y - drag_.current.y);
    }
    drag_.current = place;
    overlay_.moving_selection = true;
    workspace_.Refresh(WorkspacePart::Place);
    return Taken();
}

MatToolAnswer ShapeTool::Hover(CRV_Point place) {
    MatToolAnswer answer;
    answer.cursor = MatCursor::Node;
    CRV_VexoObject* const object = EditedOutlineOf(FindObjectByNodes(workspace_, place));
    CRV_VexoNodeRef node;
    if (object != nullptr) {
        PathSegment segment;
        node = PathFindNodeNear(*object, NodeSearch::ShownHandlesOnly, place.x, place.y,
                                workspace_.mat_view.GetReach(kNodeReach));
        if (node)
            answer.cursor = MatCursor::NodePoint;
        else if (ObjectFindSegmentNear(*object, segment, place.x, place.y,
                                       workspace_.mat_view.GetReach(kSegmentReach)))
            answer.cursor = MatCursor::NodeSegment;
    }
    if (!(node == overlay_.marked_node)) answer.overlay.AddAll();
    Mark(object, node);
    return answer;
}

// ---- release

MatToolAnswer ShapeTool::Release(const MatMouse&) {
    MatToolAnswer answer;
    if (IsNodeDrag(drag_.mode)) answer = EndDrag();
    if (drag_.mode == MatDragMode::NodeRubberBand) answer = FinishBand();
    MatDragEnd(drag_);
    workspace_.NoteChoice();
    return answer;
}

MatToolAnswer ShapeTool::EndDrag() {
    overlay_.moving_selection = false;
    segment_ = {};
    MatToolAnswer answer = Taken();
    if (!drag_.undo_action) return answer;
    MatDragCommitUndo(drag_);
    answer.objects.AddAll();
    workspace_.Refresh(WorkspacePart::Layers | WorkspacePart::Properties);
    return answer;
}

MatToolAnswer ShapeTool::FinishBand() {
    overlay_.band.reset();
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return Taken();
    constexpr double kClick = 0.01;  // inches
    const CRV_Bounds band = GetRubberBand(drag_);
    if (band.Width() < kClick && band.Height() < kClick) {
        CRV_VexoObject* const object =
            PageFindOutline(*page, band.min_x, band.min_y, workspace_.mat_view.GetReach());
        // With Shift there may be others.
        if (object != nullptr) SelectionAddMarked(page->selection, *object);
    } else {
        SelectionClear(page->selection);
        if (PageSelectIntersecting(*page, band.min_x, band.min_y, band.Width(), band.Height()) > 0)
            SelectionSelectNodesInRect(page->selection, band.min_x, band.min_y, band.Width(),
                                       band.Height());
    }
    WorkspaceUpdateForSelection(workspace_);
    return Taken();
}

MatToolAnswer ShapeTool::Cancel() {
    if (IsNodeDrag(drag_.mode) && drag_.undo_action) PutBack();
    return EndWork();
}

void ShapeTool::PutBack() {
    const std::vector<PickedNode> picked = GetPickedNodes(*workspace_.GetPage());
    auto step = std::exchange(drag_.undo_action, nullptr);
    if (!WorkspaceUndoStep(workspace_, *step)) {
        drag_.undo_action = std::move(step);
        return;
    }
    DocumentReplaced();
    PickNodes(*workspace_.GetPage(), picked);
}

MatToolAnswer ShapeTool::EndWork() {
    MatToolAnswer answer;
    if (IsNodeDrag(drag_.mode)) answer = EndDrag();
    if (drag_.mode == MatDragMode::NodeRubberBand) {
        overlay_.band.reset();
        answer = Taken();
    }
    MatDragEnd(drag_);
    return answer;
}

MatToolAnswer ShapeTool::Finish() {
    MatToolAnswer answer = EndWork();
    if (overlay_.marked_node) answer.overlay.AddAll();
    Mark(nullptr, {});
    return answer;
}

MatToolAnswer ShapeTool::DeleteNodes() {
    Finish();
    CRV_VexoPage* const page = workspace_.GetPage();
    MatToolAnswer answer = Taken();
    if (page == nullptr || page->selection.nodes.empty()) return answer;
    auto step = WorkspaceBeginStep(workspace_, "Delete Nodes");
    DeleteSelectedNodes(workspace_);
    CountDocumentEdit();
    WorkspaceEndStep(workspace_, std::move(step));
    answer.objects.AddAll();
    workspace_.Refresh(WorkspacePart::Layers | WorkspacePart::Properties);
    return answer;
}
