#include "workspace/tools/eyedropper_tool.h"

#include <ranges>

#include "document/object/object.h"
#include "document/page/page.h"
#include "document/page/selection_style.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

// The next new object gets the same.
void ApplyFill(CRV_VexoSelection& selection, const CRV_VexoObject& source, AppearanceHolder& last) {
    FillType type = FillType::None;
    source.GetFillType(type);
    last.fill_type = type;
    source.GetFillColor(last.fill_color);
    SetFillPatternCopy(last, source.GetPatternFillSource());
    if (type == FillType::Pattern && source.GetPatternFillSource() != nullptr)
        SelectionSetPatternFill(selection, source.GetPatternFillSource());
    ObjectColor color = 0;
    if (type == FillType::Color && source.GetFillColor(color) == ValueAnswer::Common)
        SelectionSetFillColor(selection, color);
    SelectionSetFillType(selection, type);
}

void ApplyStroke(CRV_VexoSelection& selection, const CRV_VexoObject& source,
                 AppearanceHolder& last) {
    StrokeType type = StrokeType::None;
    source.GetStrokeType(type);
    const CRV_VexoStrokePen* pen = nullptr;
    source.GetStrokePen(pen);
    last.stroke_type = type;
    source.GetStrokeColor(last.stroke_color);
    SetStrokePenCopy(last, pen);
    SelectionSetStrokeType(selection, type);  // it brings a pen of its own
    if (type == StrokeType::Pen && pen != nullptr) SelectionSetStrokePen(selection, pen);
    ObjectColor color = 0;
    if (type == StrokeType::Color && source.GetStrokeColor(color) == ValueAnswer::Common)
        SelectionSetStrokeColor(selection, color);
}

// Of a text the letter at the place, the foremost one.
CRV_VexoObject& LetterAt(CRV_VexoObject& object, CRV_Point place, double reach) {
    for (CRV_VexoObject* const member : std::views::reverse(object.children))
        if (member->visible && member->HitTestBounds(place.x, place.y, reach, reach) &&
            member->HitTestOutline(place.x, place.y, reach))
            return LetterAt(*member, place, reach);
    return object;
}

}  // namespace

EyedropperTool::EyedropperTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag)
    : MatTool(workspace, drag) {
    overlay_.handles = false;
}

void EyedropperTool::DocumentReplaced() {
    MatTool::DocumentReplaced();
    overlay_.handles = false;
    workspace_.sample = {};
}

void EyedropperTool::ShowSample(const CRV_VexoObject* object, bool stroke) {
    if (workspace_.sample.object == object && workspace_.sample.stroke == stroke) return;
    workspace_.sample = {object, stroke};
    workspace_.Refresh(WorkspacePart::Properties);
}

MatToolAnswer EyedropperTool::Pick(const MatMouse& mouse) {
    const double reach = workspace_.mat_view.GetReach();
    const CRV_Point place = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    CRV_VexoObject* found = PageFindMember(*workspace_.GetPage(), place.x, place.y, reach);
    if (found != nullptr) found = &LetterAt(*found, place, reach);
    MatToolAnswer answer;
    answer.taken = true;
    if (found != overlay_.highlighted) answer.overlay.AddAll();
    overlay_.highlighted = found;
    ShowSample(found, mouse.shift);
    return answer;
}

MatToolAnswer EyedropperTool::Press(const MatMouse& mouse) {
    if (workspace_.GetPage() == nullptr) return {};
    MatDragBegin(drag_, MatDragMode::Eyedropper,
                 workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y));
    return Pick(mouse);
}

MatToolAnswer EyedropperTool::Move(const MatMouse& mouse) {
    const bool picking = drag_.mode == MatDragMode::Eyedropper && workspace_.GetPage() != nullptr;
    return picking ? Pick(mouse) : MatToolAnswer{};
}

MatToolAnswer EyedropperTool::Release(const MatMouse& mouse) {
    if (drag_.mode != MatDragMode::Eyedropper || workspace_.GetPage() == nullptr) return End();
    Pick(mouse);
    const CRV_VexoObject* const source = overlay_.highlighted;
    MatToolAnswer answer = End();
    if (source == nullptr) return answer;
    auto step = WorkspaceBeginStep(workspace_, mouse.shift ? "Stroke" : "Fill");
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    if (mouse.shift)
        ApplyStroke(selection, *source, workspace_.document.appearance);
    else
        ApplyFill(selection, *source, workspace_.document.appearance);
    if (WorkspaceEndStep(workspace_, std::move(step))) answer.objects.AddAll();
    workspace_.Refresh(WorkspacePart::Properties | WorkspacePart::Layers);
    return answer;
}

MatToolAnswer EyedropperTool::End() {
    MatToolAnswer answer;
    if (drag_.mode != MatDragMode::Eyedropper) return answer;
    overlay_.highlighted = nullptr;
    ShowSample(nullptr, false);
    MatDragEnd(drag_);
    answer.taken = true;
    answer.overlay.AddAll();
    return answer;
}
