#include "workspace/tools/selection_tool.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "document/object/object.h"
#include "document/page/page.h"
#include "document/page/selection.h"
#include "document/page/selection_style.h"
#include "workspace/app_settings.h"
#include "workspace/tools/node_hit.h"
#include "workspace/tools/rubber_band.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr double kDegreesPerRadian = 57.29577951308232;

bool IsTransform(MatDragMode mode) {
    return mode >= MatDragMode::Move && mode <= MatDragMode::MoveHorizontally;
}
bool IsRotation(MatDragMode mode) {
    return mode == MatDragMode::Rotate || mode == MatDragMode::RotateLeft;
}
bool IsScaling(MatDragMode mode) {
    return mode >= MatDragMode::ScaleWidth && mode <= MatDragMode::ScaleHeight;
}

const char* LabelOf(MatDragMode mode) {
    const auto* const handle = std::ranges::find(TransformHandles, mode, &TransformHandle::mode);
    return handle->label;
}

// Between letters either their text is meant or what lies behind it, such as its plate: what is
// selected already, or with Shift the other one, and else the text. On the bare mat only a click
// means it: a pull draws a band.
CRV_VexoObject* FindObject(const CRV_VexoWorkspaceUI& workspace, CRV_Point place, bool add,
                           bool is_click) {
    CRV_VexoPage& page = *workspace.GetPage();
    const double reach = workspace.mat_view.GetReach();
    CRV_VexoSelection scratch;
    scratch.keep_flags = true;
    CRV_VexoObject* const hit = PageSelectAt(page, &scratch, false, place.x, place.y, reach);
    CRV_VexoObject* const text = PageFindTextAround(page, hit, place.x, place.y, reach);
    if (!text || page.selection.Contains(add ? text : hit)) return hit;
    return hit || is_click || page.selection.Contains(text) ? text : nullptr;
}

// What lies on a step, by the number that its field shows, may be a hair before it, and no hand
// pulls it quite straight.
double SnapDown(double value, double step, double hair) {
    hair = std::copysign(std::min(hair, step / 2), value);
    return step > 0 ? step * std::trunc((value + hair) / step) : value;
}

// The nearest size on a step. In place of nothing comes one step, or what was less before the pull.
double SnapNearest(double size, double by, double step) {
    if (!(step > 0)) return size + by;
    return std::max(step * std::floor((size + by) / step + 0.5), std::min(size, step));
}

}  // namespace

double ConstrainAngle(double degrees, double step) {
    return step * std::trunc(degrees / step);
}

CRV_Point SelectionTool::ToInches(const MatMouse& mouse) const {
    return workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
}

// ---- press

MatToolAnswer SelectionTool::Press(const MatMouse& mouse) {
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return {};
    const CRV_Point place = ToInches(mouse);
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    on_one_of_several_ = on_handle_ = false;

    SelectionNotifyParentsMoved(page->selection);
    if (const auto frame = GetSelectionFrame(page->selection, workspace_.mat_view)) {
        if (const TransformHandle* const handle = FindTransformHandle(*frame, mouse.pixel)) {
            const bool flat = (handle->mode == MatDragMode::ScaleWidth && frame->Width() == 0) ||
                              (handle->mode == MatDragMode::ScaleHeight && frame->Height() == 0);
            BeginTransform(flat ? MatDragMode::None : handle->mode, place);
            on_handle_ = true;
            return answer;
        }
    }

    if (Select(FindObject(workspace_, place, mouse.shift, false), mouse.shift)) {
        BeginTransform(MatDragMode::Move, place);
        on_one_of_several_ = !mouse.shift && page->selection.Objects().size() > 1;
    } else {
        MatDragBegin(drag_, MatDragMode::RubberBand, place);
    }
    return answer;
}

bool SelectionTool::Select(CRV_VexoObject* object, bool add) {
    CRV_VexoPage& page = *workspace_.GetPage();
    if (object != nullptr && page.selection.Contains(object)) return true;
    if (object == nullptr) {
        if (!add) SelectionClear(page.selection);
    } else {
        if (!add) PageDeselectAll(page);
        SelectionAddMarked(page.selection, *object);
        PageMakeLayerCurrent(page, object->layer);
    }
    workspace_.NoteChoice();
    WorkspaceUpdateForSelection(workspace_);
    return object != nullptr;
}

void SelectionTool::SelectBelowHandle(CRV_Point place, bool add) {
    CRV_VexoObject* const below = FindObject(workspace_, place, add, true);
    const ObjectList& selected = workspace_.GetPage()->selection.Objects();
    const bool around = below && std::ranges::all_of(selected, [&](CRV_VexoObject* object) {
                            return below->ContainsBoundsOf(object);
                        });
    // A click that misses a small shape doesn't mean the card below. With Shift it does.
    if (below && (add || !around)) Select(below, add);
}

MatToolAnswer SelectionTool::SelectForMenu(const MatMouse& mouse) {
    const CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return {};
    const auto frame = GetSelectionFrame(page->selection, workspace_.mat_view);
    const bool on_handle = frame && workspace_.tool == MatToolId::Selection &&
                           FindTransformHandle(*frame, mouse.pixel) != nullptr;
    // A member of a group stays selected there, with its picked nodes.
    const bool on_nodes = workspace_.tool == MatToolId::Shape &&
                          FindSelectedByNodes(workspace_, ToInches(mouse)) != nullptr;
    if (on_handle)
        SelectBelowHandle(ToInches(mouse), false);
    else if (!on_nodes)
        Select(FindObject(workspace_, ToInches(mouse), false, true), false);
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    return answer;
}

void SelectionTool::BeginTransform(MatDragMode mode, CRV_Point place) {
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    MatDragBegin(drag_, mode, place);
    double x = 0, y = 0;
    SelectionGetPosition(selection, x, y);
    offset_ = {x - place.x, y - place.y};
    if (!IsRotation(mode)) return;

    rotate_type_ = static_cast<int>(SelectionGetRotateType(selection));
    SelectionGetCentre(selection, x, y);
    centre_ = {x, y};
    start_angle_ = std::atan2(place.y - y, place.x - x) * kDegreesPerRadian;
}

void SelectionTool::BeginUndoStep() {
    if (drag_.undo_action) return;
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    drag_.undo_action = WorkspaceBeginStep(workspace_, LabelOf(drag_.mode));
    if (IsRotation(drag_.mode)) {
        double x = 0, y = 0;
        SelectionGetCentre(selection, x, y);
        SelectionSetRotationCentre(selection, x, y);
        status_before_ = workspace_.status_text;
    }
    SelectionSaveTransforms(selection);
}

// ---- move

MatToolAnswer SelectionTool::Move(const MatMouse& mouse) {
    if (workspace_.GetPage() == nullptr) return {};
    const CRV_Point place = ToInches(mouse);
    if (drag_.mode == MatDragMode::RubberBand) return PullRubberBand(drag_, overlay_, place);
    if (!IsTransform(drag_.mode)) return Hover(mouse);

    MatToolAnswer answer;
    answer.taken = true;
    if (!drag_.undo_action && place == drag_.start) return answer;
    BeginUndoStep();
    answer.overlay.AddAll();
    SelectionRestoreTransforms(workspace_.GetPage()->selection);
    if (IsRotation(drag_.mode))
        DragRotate(mouse);
    else if (IsScaling(drag_.mode))
        DragScale(place, mouse.shift);
    else
        DragMove(place);
    drag_.current = place;
    overlay_.moving_selection = true;
    overlay_.only_place_changes = !IsRotation(drag_.mode) && !IsScaling(drag_.mode);
    workspace_.Refresh(WorkspacePart::Place);
    return answer;
}

void SelectionTool::DragMove(CRV_Point place) {
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    CRV_Point target = place + offset_;
    const double step = AppSettingsGetSnapStep(AppSettings, workspace_.document.units);
    const double hair = 4 / workspace_.mat_view.PixelsPerInch();
    target = {SnapDown(target.x, step, hair), SnapDown(target.y, step, hair)};
    if (AppSettings.keep_drag_objects_on_mat) {
        double width = 0, height = 0;
        SelectionGetSize(selection, width, height);
        target.x = std::clamp(target.x, -width, workspace_.mat_view.GetMatWidth());
        target.y = std::clamp(target.y, -height, workspace_.mat_view.GetMatHeight());
    }
    double x = 0, y = 0;
    SelectionGetPosition(selection, x, y);
    if (drag_.mode == MatDragMode::MoveVertically) target.x = x;
    if (drag_.mode == MatDragMode::MoveHorizontally) target.y = y;
    SelectionMoveTo(selection, target.x, target.y);
}

void SelectionTool::DragScale(CRV_Point place, bool keep) {
    constexpr double kLeast = 0.005;  // inches
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    double x = 0, y = 0, width = 0, height = 0;
    SelectionGetPosition(selection, x, y);
    SelectionGetSize(selection, width, height);
    const double start_width = width, start_height = height;
    const CRV_Point by = place - drag_.start;
    const double step = AppSettingsGetSnapStep(AppSettings, workspace_.document.units);
    if (width != 0 && drag_.mode != MatDragMode::ScaleHeight)
        width = SnapNearest(width, by.x, step);
    if (height != 0 && drag_.mode != MatDragMode::ScaleWidth)
        height = SnapNearest(height, by.y, step);

    if (!keep)
        keep =
            AppSettings.keep_proportions_free_transform && SelectionGetKeepAspectRatio(selection);
    if (keep && start_width != 0 && start_height != 0) {
        if (width != start_width)
            height = width * start_height / start_width;
        else
            width = height * start_width / start_height;
    }
    SelectionSetSize(selection, keep, std::max(width, kLeast), std::max(height, kLeast));
    SelectionMoveTo(selection, x, y);
}

void SelectionTool::DragRotate(const MatMouse& mouse) {
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    const CRV_Point from_centre = ToInches(mouse) - centre_;
    double angle = start_angle_ - std::atan2(from_centre.y, from_centre.x) * kDegreesPerRadian;
    if (mouse.shift) angle = ConstrainAngle(angle, AppSettings.angle_constrain);
    if (rotate_type_ == static_cast<int>(RotateType::Skew))
        SelectionSkew(selection, angle);
    else
        SelectionRotate(selection, angle);

    double shown = std::fmod(360 - angle, 360);
    if (shown < 0) shown += 360;
    char text[32];
    std::snprintf(text, sizeof text, "Rotate (%.2f)", shown);
    workspace_.SetStatusText(text);
}

MatToolAnswer SelectionTool::Hover(const MatMouse& mouse) {
    MatToolAnswer answer;
    const auto frame = GetSelectionFrame(workspace_.GetPage()->selection, workspace_.mat_view);
    const TransformHandle* const handle =
        frame ? FindTransformHandle(*frame, mouse.pixel) : nullptr;
    if (handle != nullptr) {
        answer.cursor = handle->cursor;
        return answer;
    }
    const bool over_object = FindObject(workspace_, ToInches(mouse), false, false) != nullptr;
    answer.cursor = over_object ? MatCursor::Move : MatCursor::Select;
    return answer;
}

// ---- release

MatToolAnswer SelectionTool::Release(const MatMouse& mouse) {
    MatToolAnswer answer;
    const bool singles_out = on_one_of_several_ && !mouse.shift && IsTransform(drag_.mode) &&
                             drag_.undo_action == nullptr;
    const bool clicks_handle = std::exchange(on_handle_, false) && drag_.undo_action == nullptr &&
                               ToInches(mouse) == drag_.start;
    if (drag_.mode == MatDragMode::RubberBand) answer = FinishBand(mouse.shift);
    if (IsTransform(drag_.mode)) answer = EndTransform();
    MatDragEnd(drag_);
    if (clicks_handle) SelectBelowHandle(drag_.start, mouse.shift);
    if (singles_out) {
        CRV_VexoObject* const one = FindObject(workspace_, drag_.start, false, true);
        PageDeselectAll(*workspace_.GetPage());
        Select(one, false);
    }
    return answer;
}

MatToolAnswer SelectionTool::EndTransform() {
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    overlay_.moving_selection = overlay_.only_place_changes = false;
    if (status_before_) workspace_.SetStatusText(*std::exchange(status_before_, std::nullopt));
    if (!drag_.undo_action) return answer;
    SelectionFinishTransform(workspace_.GetPage()->selection);
    MatDragCommitUndo(drag_);
    answer.objects.AddAll();
    workspace_.Refresh(WorkspacePart::Layers | WorkspacePart::Properties);
    return answer;
}

MatToolAnswer SelectionTool::FinishBand(bool touching) {
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    overlay_.band.reset();
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr) return answer;
    const bool is_click = drag_.start == drag_.current;
    CRV_VexoObject* const text =
        is_click ? FindObject(workspace_, drag_.start, touching, true) : nullptr;
    if (text) Select(text, touching);
    // With Shift it has missed, and leaves what is selected.
    if (is_click && !page->selection.Objects().empty()) return answer;
    PageDeselectAll(*page);
    const CRV_Bounds band = GetRubberBand(drag_);
    if (!is_click)
        PageSelectInside(*page, page->selection, touching ? Inside::Partly : Inside::Wholly,
                         band.min_x, band.min_y, band.Width(), band.Height());
    WorkspaceUpdateForSelection(workspace_);
    return answer;
}

MatToolAnswer SelectionTool::Cancel() {
    MatToolAnswer answer;
    on_handle_ = false;
    if (drag_.mode == MatDragMode::RubberBand) answer = FinishBand(false);
    if (IsTransform(drag_.mode)) {
        if (drag_.undo_action) {
            drag_.undo_action.reset();
            SelectionRestoreTransforms(workspace_.GetPage()->selection);
        }
        answer = EndTransform();
        answer.objects.AddAll();
        workspace_.Refresh(WorkspacePart::Properties);
    }
    MatDragEnd(drag_);
    return answer;
}

MatToolAnswer SelectionTool::Finish() {
    on_one_of_several_ = on_handle_ = false;
    return Release({});
}
