#include "workspace/mat/mat_canvas.h"

#include <utility>

#include "cutter/cutter_list.h"
#include "document/page/page.h"
#include "toolkit/drawing/resource_icon.h"
#include "toolkit/windows/keys.h"
#include "workspace/app_settings.h"
#include "workspace/commands/clipboard_commands.h"
#include "workspace/mat/cut_preview.h"
#include "workspace/mat/mat_cursors.h"
#include "workspace/mat/mat_zoom.h"
#include "workspace/tools/selection_tool.h"
#include "workspace/tools/shape_tool.h"
#include "workspace/tools/tool_table.h"
#include "workspace/tools/transform_handles.h"
#include "workspace/undo/edit_command.h"

namespace {

bool MakesWayFor(MatToolId tool, unsigned reason) {
    const MatToolRow* const row = FindMatTool(tool);
    return row && (row->makes_way & reason);
}

}  // namespace

CRV_VexoControlMat::CRV_VexoControlMat(CRV_VexoWorkspaceUI& workspace)
    : SelfDrawnControl("WNDCLASS_CONTROLVEXOPAGE", DialogKeys::Takes),
      workspace_(workspace),
      drag_(workspace) {
    for (const MatToolRow& row : MatTools())
        if (row.make) tools_[row.id] = row.make(workspace_, drag_);
    workspace_.canvas = this;
    workspace_.AddView(*this);
}

CRV_VexoControlMat::~CRV_VexoControlMat() {
    workspace_.RemoveView(*this);
    workspace_.canvas = nullptr;
}

bool CRV_VexoControlMat::OnAttached() {
    StoreInWindow();
    document_menu_.DeleteItem(CommandId::Mat12x6);
    LoadHandles();
    int width = 0, height = 0;
    if (GetClientSize(width, height)) OnSize(width, height);
    SwitchTool(workspace_.tool);
    return true;
}

void CRV_VexoControlMat::LoadHandles() {
    for (std::size_t i = 0; i < TransformHandles.size(); ++i) {
        CRV_DrawSurface& picture = display_.handle_pictures[i];
        if (DrawSurfaceCreate(picture, TransformHandleSize, TransformHandleSize,
                              DrawSurfaceKind::Image, GetPictureScale()))
            ResourceIcon(TransformHandles[i].icon).Draw(picture, 0, 0, TransformHandleSize);
    }
}

void CRV_VexoControlMat::OnSize(int width, int height) {
    workspace_.mat_view.SetWindowSize(width, height);
    mat_changed_ = true;
    if (!display_.Resize(width, height, GetPictureScale())) return;
    workspace_.Refresh(WorkspacePart::Scroll);
}

// ---- following the workspace

void CRV_VexoControlMat::DocumentReplaced() {
    MatDragEnd(drag_);
    for (const auto& [id, tool] : tools_) tool->DocumentReplaced();
    display_.previews.clear();
    display_.MarkObjects();
}

void CRV_VexoControlMat::FinishWork() {
    if (MatTool* const tool = CurrentTool()) Apply(tool->Finish());
    MatDragEnd(drag_);
}

void CRV_VexoControlMat::Refresh(unsigned parts) {
    if (parts & WorkspacePart::Tool) SwitchTool(workspace_.tool);
    if (parts & (WorkspacePart::Mat | WorkspacePart::Scroll)) {
        mat_changed_ = true;
        // The mouse is over another place now, or the units have changed.
        if (!workspace_.status_position.empty())
            WorkspaceShowZoomAndPosition(workspace_,
                                         workspace_.mat_view.ToInches(mouse_.x, mouse_.y));
    }
    if (parts & (WorkspacePart::Canvas | WorkspacePart::Pages)) display_.MarkObjects();
    constexpr unsigned kShownHere = WorkspacePart::Canvas | WorkspacePart::Mat |
                                    WorkspacePart::Scroll | WorkspacePart::Layers |
                                    WorkspacePart::Pages | WorkspacePart::Tool;
    if (!(parts & kShownHere) || GetHandle() == nullptr) return;
    showing_cut_ = false;
    Invalidate();
}

// ---- tools

MatTool* CRV_VexoControlMat::CurrentTool() const {
    const auto found = tools_.find(tool_);
    return found == tools_.end() ? nullptr : found->second.get();
}

void CRV_VexoControlMat::SwitchTool(MatToolId tool) {
    if (tool == tool_ && cursor_ != MatCursor::None) return;
    if (MatTool* const left = CurrentTool()) Apply(left->Finish());
    MatDragEnd(drag_);
    tool_ = tool;
    const MatToolRow* const row = FindMatTool(tool);
    ShowCursor(row ? row->cursor : MatCursor::Select);
    if (MatTool* const chosen = CurrentTool()) Apply(chosen->Start());
    display_.MarkNodes();
    if (GetHandle() != nullptr) Invalidate();
}

void CRV_VexoControlMat::Apply(const MatToolAnswer& answer) {
    if (answer.cursor) ShowCursor(*answer.cursor);
    if (!answer.objects.IsEmpty()) display_.MarkObjects();
    if (answer.objects.IsEmpty() && answer.overlay.IsEmpty()) return;
    showing_cut_ = false;
    if (GetHandle() == nullptr) return;
    RequestPaint();
}

void CRV_VexoControlMat::ShowCursor(MatCursor cursor) {
    if (cursor == cursor_) return;
    cursor_ = cursor;
    SetCursorId(CursorIdOf(cursor));
}

void CRV_VexoControlMat::FollowCaret() {
    constexpr int kBlink = 400;  // milliseconds
    const MatTool* const tool = CurrentTool();
    const std::optional<CaretLine> caret = tool ? tool->GetOverlay().caret : std::nullopt;
    if (caret == blinking_caret_ || GetHandle() == nullptr) return;
    blinking_caret_ = caret;
    caret_shown_ = true;
    if (caret)
        StartTimer(kBlink);
    else
        StopTimer();
}

void CRV_VexoControlMat::OnTimer() {
    caret_shown_ = !caret_shown_;
    if (!showing_cut_) RequestPaint();
}

// ---- painting

MatShown CRV_VexoControlMat::Shown() const {
    static const MatOverlay kPlain;
    const MatTool* const tool = CurrentTool();
    return {workspace_.mat_view,
            workspace_.GetPage(),
            tool ? tool->GetOverlay() : kPlain,
            tool_,
            mouse_,
            AppSettings.outlines_only,
            AppSettings.show_rulers,
            caret_shown_};
}

void CRV_VexoControlMat::RenderMatPicture() {
    MatPictureOptions options;
    if (const CRV_VexoCutter* const cutter = GetCurrentCutter()) {
        options.brand = cutter->brand.mat;
        options.label = cutter->brand.matLabel;
        options.origin = cutter->GetOriginCorner(!workspace_.mat_view.IsLandscape());
    }
    options.units = workspace_.document.units;
    options.cut_area = workspace_.document.cut_area;
    options.show_grid = AppSettings.show_grid;
    options.grid_distance = AppSettings.user_grid_hdistance;
    options.grid_subdivisions = AppSettings.user_grid_hsubdivisions;
    options.show_cake_circles = AppSettings.show_mat_cake_circles;
    display_.RenderMatPicture(workspace_.mat_view, options);
}

SelfDrawnControl::ReadyPicture CRV_VexoControlMat::PreparePicture(const CRV_IntRect& exposed) {
    PixelRegion changes;
    if (!showing_cut_) {
        if (std::exchange(mat_changed_, false)) RenderMatPicture();
        if (MatTool* const tool = CurrentTool()) tool->FollowPage();
        FollowCaret();
        changes = display_.Compose(Shown());
    }
    changes.Add(exposed);
    // Many small copies take longer than one large one.
    constexpr std::size_t kMostCopies = 24;
    std::vector<CRV_IntRect> places = changes.GetRects();
    if (places.size() > kMostCopies) places.assign(1, changes.GetBounds());
    return {&display_.Picture(), std::move(places)};
}

void CRV_VexoControlMat::ShowCutPreview(const CRV_VexoCutPathSet& set, bool with_nodes) {
    if (std::exchange(mat_changed_, false)) RenderMatPicture();
    display_.ShowInstead(Shown(), [&](CRV_DrawSurface& surface) {
        DrawCutPreview(surface, workspace_, set, with_nodes);
    });
    showing_cut_ = true;
    Invalidate();
    Update();
}

void CRV_VexoControlMat::ShowPreviews(std::vector<CRV_VexoObject*> objects) {
    display_.previews = std::move(objects);
    Refresh(WorkspacePart::Canvas);
}

bool CRV_VexoControlMat::ScreenToMat(const POINT& screen, CRV_Point& inches) const {
    if (GetHandle() == nullptr) return false;
    const POINT point = FromScreen(screen);
    const MatView& view = workspace_.mat_view;
    inches = view.ToInches(point.x, point.y);
    return inches.x >= 0 && inches.x <= view.GetWholeWidth() && inches.y >= 0 &&
           inches.y <= view.GetWholeHeight();
}

// ---- the mouse

MatMouse CRV_VexoControlMat::NoteMouse(const MouseAt& mouse) {
    mouse_ = {static_cast<double>(mouse.x), static_cast<double>(mouse.y)};
    return {mouse_, mouse.shift, mouse.control};
}

void CRV_VexoControlMat::OnPress(const MouseAt& mouse) {
    PressTool(mouse, false);
}

void CRV_VexoControlMat::OnDoubleClick(const MouseAt& mouse) {
    PressTool(mouse, true);
}

void CRV_VexoControlMat::PressTool(const MouseAt& place, bool twice) {
    if (place.control && MakesWayFor(tool_, MakesWay::ForSelection))
        SwitchTool(MatToolId::Selection);
    if (workspace_.GetPage() == nullptr) return;
    const MatMouse mouse = NoteMouse(place);
    // Only a click picks other nodes.
    display_.MarkNodes();
    MatTool* const tool = CurrentTool();
    if (tool == nullptr) return;
    // A quick second click is a click for the tools that work with single ones.
    MatToolAnswer answer;
    if (twice) answer = tool->DoubleClick(mouse);
    if (!answer.taken) answer = tool->Press(mouse);
    Apply(answer);
    if (drag_.mode != MatDragMode::None) HoldMouse();
}

void CRV_VexoControlMat::OnRelease(const MouseAt& place) {
    const MatMouse mouse = NoteMouse(place);
    display_.MarkNodes();
    if (MatTool* const tool = CurrentTool()) Apply(tool->Release(mouse));
    MatDragEnd(drag_);
    ReleaseMouse();
    ReturnTool();
}

void CRV_VexoControlMat::OnMove(const MouseAt& place) {
    if (workspace_.GetPage() == nullptr) return;
    const MatMouse mouse = NoteMouse(place);
    const CRV_Point inches = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    WorkspaceShowZoomAndPosition(workspace_, inches);
    if (MatTool* const tool = CurrentTool()) Apply(tool->Move(mouse));
    // The rulers show where the mouse is.
    if (!showing_cut_) RequestPaint();
}

void CRV_VexoControlMat::OnMouseLost() {
    if (drag_.mode != MatDragMode::None) CancelDrag();
    ReturnTool();
}

void CRV_VexoControlMat::OnMenuPress(const MouseAt& mouse) {
    if (drag_.mode != MatDragMode::None) return;
    workspace_.FinishWork();
    auto& selection_tool = static_cast<SelectionTool&>(*tools_[MatToolId::Selection]);
    Apply(selection_tool.SelectForMenu(NoteMouse(mouse)));
}

void CRV_VexoControlMat::OnMenu(const MouseAt&) {
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr || drag_.mode != MatDragMode::None) return;
    const bool selected = !page->selection.Objects().empty();
    PopupMenu& menu = selected ? object_menu_ : document_menu_;
    workspace_.commands.ShowStates(workspace_, menu);
    // On an object, Union is for several of them, not for one group.
    if (page->selection.Objects().size() < 2) menu.EnableItem(CommandId::Union, false);
    const int command = menu.ShowAtMouse(GetHandle());
    if (command != 0) workspace_.commands.Run(workspace_, command);
}

void CRV_VexoControlMat::CancelDrag() {
    if (MatTool* const tool = CurrentTool()) Apply(tool->Cancel());
    MatDragEnd(drag_);
    ReleaseMouse();
}

// ---- the keyboard

void CRV_VexoControlMat::OnKey(int key) {
    // Writing goes on while Ctrl lends another tool.
    const MatToolRow* const chosen = FindMatTool(workspace_.tool);
    MatTool* const tool = chosen && chosen->types ? tools_[chosen->id].get() : CurrentTool();
    if (tool) {
        const MatToolAnswer answer = tool->Key(key);
        Apply(answer);
        if (answer.taken) return;
    }
    switch (key) {
        case Keys::Backspace:
        case Keys::Delete:
            DeleteSelection();
            break;
        case Keys::Control:
            if (MakesWayFor(tool_, MakesWay::ForSelection) && drag_.mode == MatDragMode::None)
                SwitchTool(MatToolId::Selection);
            break;
        case Keys::Space:
            if (MakesWayFor(tool_, MakesWay::ForHand) && drag_.mode == MatDragMode::None)
                SwitchTool(MatToolId::Hand);
            break;
        case Keys::Escape: {
            const bool ends_pull = drag_.mode == MatDragMode::Distort;
            CancelDrag();
            if (showing_cut_) Refresh(WorkspacePart::Canvas);
            if (!ends_pull && MakesWayFor(tool_, MakesWay::ForSelectionOnEscape))
                WorkspaceSelectTool(workspace_, MatToolId::Selection);
            break;
        }
        case Keys::Left:
        case Keys::Right:
        case Keys::Up:
        case Keys::Down:
            if (tool_ == MatToolId::Selection) Nudge(key);
            break;
        default:
            break;
    }
}

void CRV_VexoControlMat::OnKeyReleased(int) {
    if (drag_.mode == MatDragMode::None) ReturnTool();
}

// The window that a shortcut opens gets the release of its keys.
void CRV_VexoControlMat::OnFocus(bool focused) {
    if (!focused && drag_.mode == MatDragMode::None) ReturnTool();
}

void CRV_VexoControlMat::OnCharacter(char32_t character) {
    const MatToolRow* const current = FindMatTool(tool_);
    if (character == 0) return;
    if (current && current->types) {
        if (MatTool* const tool = CurrentTool()) Apply(tool->Type(character));
        return;
    }
    for (const MatToolRow& row : MatTools()) {
        if (static_cast<char32_t>(row.key) != character) continue;
        WorkspaceSelectTool(workspace_, row.id);
        return;
    }
}

void CRV_VexoControlMat::Nudge(int key) {
    const double distance = AppSettings.arrow_key_increment;
    WorkspaceCommandStep(
        workspace_, "Nudge Object",
        [&](CRV_VexoPage& page) {
            CRV_VexoSelection& selection = page.selection;
            SelectionNotifyParentsMoved(selection);
            if (key == Keys::Left) SelectionNudgeLeft(selection, distance);
            if (key == Keys::Right) SelectionNudgeRight(selection, distance);
            if (key == Keys::Up) SelectionNudgeUp(selection, distance);
            if (key == Keys::Down) SelectionNudgeDown(selection, distance);
        },
        UndoFlags::Nudge);
}

void CRV_VexoControlMat::DeleteSelection() {
    if (workspace_.GetPage() == nullptr) return;
    if (tool_ == MatToolId::Shape) {
        Apply(static_cast<ShapeTool&>(*tools_[MatToolId::Shape]).DeleteNodes());
        return;
    }
    WorkspaceDeleteSelection(workspace_);
}
