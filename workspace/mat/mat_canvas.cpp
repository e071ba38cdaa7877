#include "workspace/mat/mat_canvas.h"

#include <utility>

#include "cutter/cutter_list.h"
#include "document/page/page.h"
#include "platform/controls/menu.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/icon.h"
#include "workspace/app_settings.h"
#include "workspace/commands/clipboard_commands.h"
#include "workspace/mat/cut_preview.h"
#include "workspace/mat/mat_cursors.h"
#include "workspace/mat/mat_zoom.h"
#include "workspace/tools/draw_tool.h"
#include "workspace/tools/eyedropper_tool.h"
#include "workspace/tools/selection_tool.h"
#include "workspace/tools/shape_tool.h"
#include "workspace/tools/transform_handles.h"
#include "workspace/tools/view_tools.h"
#include "workspace/undo/edit_command.h"

namespace {

template <class Tool>
std::unique_ptr<MatTool> Make(CRV_VexoWorkspaceUI& workspace, MatDragState& drag) {
    return std::make_unique<Tool>(workspace, drag);
}

// The tools that the mat has; any other number leaves the mouse without effect.
struct ToolMaker {
    MatToolId id;
    std::unique_ptr<MatTool> (*make)(CRV_VexoWorkspaceUI&, MatDragState&);
};
constexpr ToolMaker kToolMakers[] = {
    {MatToolId::Selection, Make<SelectionTool>},
    {MatToolId::Shape, Make<ShapeTool>},
    {MatToolId::ZoomIn, Make<ZoomInTool>},
    {MatToolId::ZoomOut, Make<ZoomOutTool>},
    {MatToolId::Hand, Make<HandTool>},
    {MatToolId::Draw, Make<DrawTool>},
    {MatToolId::Eyedropper, Make<EyedropperTool>},
};

// Letters that choose a tool while no text is being typed.
struct ToolKey {
    char letter;
    MatToolId tool;
};
constexpr ToolKey kToolKeys[] = {{'a', MatToolId::Shape},  {'h', MatToolId::Hand},
                                 {'t', MatToolId::Type},   {'v', MatToolId::Selection},
                                 {'z', MatToolId::ZoomIn}, {'p', MatToolId::Draw}};

bool IsTypeTool(MatToolId tool) {
    return tool == MatToolId::Type || tool == MatToolId::VerticalType ||
           tool == MatToolId::TextOnPath;
}

bool LendsToSelection(MatToolId tool) {
    return (tool >= MatToolId::Type && tool <= MatToolId::Hand) || tool == MatToolId::Eyedropper;
}

bool LendsToHand(MatToolId tool) {
    return tool == MatToolId::Selection || tool == MatToolId::Shape || tool == MatToolId::ZoomIn ||
           tool == MatToolId::ZoomOut;
}

// The others make way for the selection tool.
bool StaysOnEscape(MatToolId tool) {
    return tool == MatToolId::Selection || tool == MatToolId::Shape || tool == MatToolId::ZoomIn ||
           tool == MatToolId::Draw;
}

// The window's own picture has whole pixels only where the screen's scale divides evenly: so
// copies begin and end there.
CRV_IntRect Widened(const CRV_IntRect& rect) {
    constexpr int kStep = 4;
    return {rect.left / kStep * kStep, rect.top / kStep * kStep,
            (rect.right + kStep - 1) / kStep * kStep, (rect.bottom + kStep - 1) / kStep * kStep};
}

}  // namespace

CRV_VexoControlMat::CRV_VexoControlMat(CRV_VexoWorkspaceUI& workspace)
    : workspace_(workspace), drag_(workspace) {
    static const HBRUSH background = CreateSolidBrush(RGB(179, 213, 151));
    RegisterControlClass("WNDCLASS_CONTROLVEXOPAGE", background, CS_DBLCLKS);
    for (const ToolMaker& maker : kToolMakers) tools_[maker.id] = maker.make(workspace_, drag_);
    workspace_.canvas = this;
    workspace_.AddView(*this);
}

CRV_VexoControlMat::~CRV_VexoControlMat() {
    workspace_.RemoveView(*this);
    workspace_.canvas = nullptr;
    DestroyMenu(document_menu_);
    DestroyMenu(object_menu_);
}

bool CRV_VexoControlMat::OnAttached() {
    StoreInWindow();
    document_menu_ = LoadMenu(MenuId::Mat);
    object_menu_ = LoadMenu(MenuId::Object);
    // The mat's own menu leaves out what is rarely needed.
    constexpr UINT kMaterialSizes = 2;
    DeleteMenu(GetSubMenu(document_menu_, 0), kMaterialSizes, MF_BYPOSITION);
    DeleteMenu(document_menu_, CommandId::Mat12x6, MF_BYCOMMAND);
    LoadHandles();
    int width = 0, height = 0;
    if (GetClientSize(width, height)) FollowSize(width, height);
    SwitchTool(workspace_.tool);
    return true;
}

void CRV_VexoControlMat::LoadHandles() {
    for (std::size_t i = 0; i < TransformHandles.size(); ++i) {
        CRV_DrawSurface& picture = display_.handle_pictures[i];
        const HICON icon = LoadIcon(TransformHandles[i].icon);
        if (icon == nullptr) continue;
        if (DrawSurfaceCreate(picture, TransformHandleSize, TransformHandleSize,
                              DrawSurfaceKind::Image, GetScreenScale())) {
            const HDC dc = CreateSurfaceDC(picture.surface.get());
            DrawIconEx(dc, 0, 0, icon, TransformHandleSize, TransformHandleSize);
            DeleteDC(dc);
            cairo_surface_mark_dirty(picture.surface.get());
        }
        DestroyIcon(icon);
    }
}

void CRV_VexoControlMat::FollowSize(int width, int height) {
    workspace_.mat_view.SetWindowSize(width, height);
    mat_changed_ = true;
    if (!display_.Resize(width, height, GetScreenScale())) return;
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
    if (parts & WorkspacePart::Tool) {
        // A tool that has been chosen isn't a borrowed one.
        if (workspace_.tool != tool_) lender_.reset();
        SwitchTool(workspace_.tool);
    }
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
    if (tool == tool_ && cursor_kind_ != 0) return;
    if (MatTool* const left = CurrentTool()) Apply(left->Finish());
    MatDragEnd(drag_);
    tool_ = tool;
    SetCursorKind(CursorKindOfTool(tool));
    if (MatTool* const chosen = CurrentTool()) Apply(chosen->Start());
    display_.MarkNodes();
    if (GetHandle() != nullptr) Invalidate();
}

void CRV_VexoControlMat::BorrowTool(MatToolId tool) {
    if (!lender_) lender_ = workspace_.tool;
    workspace_.tool = tool;
    SwitchTool(tool);
}

void CRV_VexoControlMat::ReturnTool() {
    if (!lender_) return;
    workspace_.tool = *std::exchange(lender_, std::nullopt);
    SwitchTool(workspace_.tool);
}

void CRV_VexoControlMat::Apply(const MatToolAnswer& answer) {
    if (answer.cursor) SetCursorKind(*answer.cursor);
    if (!answer.objects.IsEmpty()) display_.MarkObjects();
    if (answer.objects.IsEmpty() && answer.overlay.IsEmpty()) return;
    showing_cut_ = false;
    if (GetHandle() == nullptr) return;
    // The picture itself knows what has changed; the window is only told to ask for it.
    const RECT none{0, 0, 1, 1};
    InvalidateRect(GetHandle(), &none, FALSE);
}

void CRV_VexoControlMat::SetCursorKind(int kind) {
    if (kind == cursor_kind_) return;
    cursor_kind_ = kind;
    HCURSOR& cursor = cursors_[kind];
    if (cursor == nullptr) cursor = LoadMatCursor(kind);
    if (GetHandle() != nullptr)
        SetClassLongPtrA(GetHandle(), GCL_HCURSOR, reinterpret_cast<std::uintptr_t>(cursor));
    SetCursor(cursor);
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
            AppSettings.show_rulers};
}

void CRV_VexoControlMat::RenderMatPicture() {
    MatPictureOptions options;
    options.brand = workspace_.document.cutter_brand;
    if (const CRV_VexoCutter* const cutter = GetCurrentCutter())
        options.silhouette_model = cutter->modelIndex;
    options.units = workspace_.document.units;
    options.cut_area = CutAreaBounds;
    options.show_grid = AppSettings.show_grid;
    options.grid_distance = AppSettings.user_grid_hdistance;
    options.grid_subdivisions = AppSettings.user_grid_hsubdivisions;
    options.show_cake_circles = AppSettings.show_mat_cake_circles;
    display_.RenderMatPicture(workspace_.mat_view, options);
}

void CRV_VexoControlMat::Paint() {
    PAINTSTRUCT paint;
    const HDC window = BeginPaint(window_, &paint);
    PixelRegion changes;
    if (!showing_cut_) {
        if (std::exchange(mat_changed_, false)) RenderMatPicture();
        changes = display_.Compose(Shown());
    }
    changes.Add(paint.rcPaint);
    if (const HDC picture = CreateSurfaceDC(display_.Picture().surface.get())) {
        // Many small copies take longer than one large one.
        constexpr std::size_t kMostCopies = 24;
        std::vector<CRV_IntRect> places = changes.GetRects();
        if (places.size() > kMostCopies) places.assign(1, changes.GetBounds());
        for (const CRV_IntRect& change : places) {
            const CRV_IntRect rect = Widened(change);
            BitBlt(window, rect.left, rect.top, rect.Width(), rect.Height(), picture, rect.left,
                   rect.top, SRCCOPY);
        }
        DeleteDC(picture);
    }
    EndPaint(window_, &paint);
}

void CRV_VexoControlMat::ShowCutPreview(const CRV_VexoCutPathSet& set, unsigned flags) {
    if (std::exchange(mat_changed_, false)) RenderMatPicture();
    display_.ShowInstead(Shown(), [&](CRV_DrawSurface& surface) {
        DrawCutPreview(surface, workspace_.mat_view, set, flags);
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
    POINT point = screen;
    if (!ScreenToClient(window_, &point)) return false;
    const MatView& view = workspace_.mat_view;
    inches = view.ToInches(point.x, point.y);
    return inches.x >= 0 && inches.x <= view.GetWholeWidth() && inches.y >= 0 &&
           inches.y <= view.GetWholeHeight();
}

// ---- the mouse

MatMouse CRV_VexoControlMat::MouseAt(LPARAM place, WPARAM keys) {
    const auto words = static_cast<std::uintptr_t>(place);
    const CRV_Point hot_spot = CursorCorrection(cursor_kind_);
    mouse_ = {static_cast<std::int16_t>(LOWORD(words)) + hot_spot.x,
              static_cast<std::int16_t>(HIWORD(words)) + hot_spot.y};
    return {mouse_, (keys & MK_SHIFT) != 0, (keys & MK_CONTROL) != 0};
}

bool CRV_VexoControlMat::OnMouse(UINT message, WPARAM keys, LPARAM place) {
    const bool press = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK;
    if (press) {
        SetFocus(window_);
        if ((keys & MK_CONTROL) && LendsToSelection(workspace_.tool))
            BorrowTool(MatToolId::Selection);
    }
    if (workspace_.GetPage() == nullptr && message != WM_LBUTTONUP) return false;
    const MatMouse mouse = MouseAt(place, keys);
    MatTool* const tool = CurrentTool();
    // Only a click picks other nodes.
    if (message != WM_MOUSEMOVE) display_.MarkNodes();
    if (press) {
        // A quick second click is a click for the tools that work with single ones.
        MatToolAnswer answer;
        if (tool && message == WM_LBUTTONDBLCLK) answer = tool->DoubleClick(mouse);
        if (tool && !answer.taken) answer = tool->Press(mouse);
        Apply(answer);
        if (drag_.mode != MatDragMode::None) SetCapture(window_);
        return true;
    }
    if (message == WM_LBUTTONUP) {
        if (tool) Apply(tool->Release(mouse));
        MatDragEnd(drag_);
        if (GetCapture() == window_) ReleaseCapture();
        ReturnTool();
        return true;
    }
    const CRV_Point inches = workspace_.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
    WorkspaceShowZoomAndPosition(workspace_, inches);
    if (tool) Apply(tool->Move(mouse));
    // The rulers show where the mouse is.
    const RECT none{0, 0, 1, 1};
    if (!showing_cut_) InvalidateRect(window_, &none, FALSE);
    return true;
}

void CRV_VexoControlMat::OnRightButtonDown(LPARAM place, WPARAM keys) {
    SetFocus(window_);
    if (drag_.mode != MatDragMode::None) return;
    workspace_.FinishWork();
    auto& selection_tool = static_cast<SelectionTool&>(*tools_[MatToolId::Selection]);
    Apply(selection_tool.SelectForMenu(MouseAt(place, keys)));
}

void CRV_VexoControlMat::ShowContextMenu() {
    CRV_VexoPage* const page = workspace_.GetPage();
    if (page == nullptr || drag_.mode != MatDragMode::None) return;
    const bool selected = !page->selection.Objects().empty();
    const HMENU menu = GetSubMenu(selected ? object_menu_ : document_menu_, 0);
    workspace_.commands.ShowStates(workspace_, menu);
    // On an object, Union is for several of them, not for one group.
    if (page->selection.Objects().size() < 2)
        EnableMenuItem(menu, CommandId::Union, MF_BYCOMMAND | MF_GRAYED);
    POINT cursor;
    ::GetCursorPos(&cursor);
    const int command = TrackPopupMenu(menu, TPM_RETURNCMD, cursor.x, cursor.y, window_);
    if (command == 0) return;
    if (workspace_.window != nullptr)
        SendMessageA(workspace_.window, WM_COMMAND, static_cast<WPARAM>(command), 0);
    else
        workspace_.commands.Run(workspace_, command);
}

void CRV_VexoControlMat::CancelDrag() {
    if (MatTool* const tool = CurrentTool()) Apply(tool->Cancel());
    MatDragEnd(drag_);
    if (GetCapture() == window_) ReleaseCapture();
}

// ---- the keyboard

bool CRV_VexoControlMat::OnKeyDown(int key) {
    switch (key) {
        case VK_BACK:
        case VK_DELETE:
            DeleteSelection();
            return true;
        case VK_RETURN:
            if (tool_ == MatToolId::Draw) FinishWork();
            return true;
        case VK_CONTROL:
            if (LendsToSelection(workspace_.tool) && drag_.mode == MatDragMode::None)
                BorrowTool(MatToolId::Selection);
            return true;
        case VK_SPACE:
            if (LendsToHand(workspace_.tool) && drag_.mode == MatDragMode::None)
                BorrowTool(MatToolId::Hand);
            return true;
        case VK_ESCAPE:
            CancelDrag();
            if (!StaysOnEscape(tool_)) WorkspaceSelectTool(workspace_, MatToolId::Selection);
            return true;
        case VK_LEFT:
        case VK_RIGHT:
        case VK_UP:
        case VK_DOWN:
            if (workspace_.tool == MatToolId::Selection) Nudge(key);
            return true;
        default:
            return false;
    }
}

bool CRV_VexoControlMat::OnCharacter(int character) {
    if (IsTypeTool(workspace_.tool)) return false;
    for (const ToolKey& key : kToolKeys) {
        if (key.letter != character) continue;
        WorkspaceSelectTool(workspace_, key.tool);
        return true;
    }
    return false;
}

void CRV_VexoControlMat::Nudge(int key) {
    const double distance = AppSettings.arrow_key_increment;
    WorkspaceCommandStep(workspace_, "Nudge Object", [&](CRV_VexoPage& page) {
        CRV_VexoSelection& selection = page.selection;
        SelectionNotifyParentsMoved(selection);
        VexoModificationCounter = 0;
        if (key == VK_LEFT) SelectionNudgeLeft(selection, distance);
        if (key == VK_RIGHT) SelectionNudgeRight(selection, distance);
        if (key == VK_UP) SelectionNudgeUp(selection, distance);
        if (key == VK_DOWN) SelectionNudgeDown(selection, distance);
    });
}

void CRV_VexoControlMat::DeleteSelection() {
    if (workspace_.GetPage() == nullptr) return;
    if (tool_ == MatToolId::Shape) {
        Apply(static_cast<ShapeTool&>(*tools_[MatToolId::Shape]).DeleteNodes());
        return;
    }
    WorkspaceDeleteSelection(workspace_);
}

// ---- messages

LRESULT CRV_VexoControlMat::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_SIZE: {
            const auto size = static_cast<std::uintptr_t>(lParam);
            FollowSize(LOWORD(size), HIWORD(size));
            break;
        }
        case WM_PAINT:
            Paint();
            return 0;
        case WM_ERASEBKGND:
            return 1;
        case WM_GETDLGCODE:
            return DLGC_WANTALLKEYS;
        case WM_KEYDOWN:
            OnKeyDown(static_cast<int>(wParam));
            break;
        case WM_KEYUP:
            if (drag_.mode == MatDragMode::None) ReturnTool();
            break;
        case WM_CHAR:
            OnCharacter(static_cast<int>(wParam));
            break;
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
            if (OnMouse(message, wParam, lParam)) return 0;
            break;
        case WM_CAPTURECHANGED:
            // Something else has taken the mouse in the middle of a drag.
            if (drag_.mode != MatDragMode::None && GetCapture() != window_) CancelDrag();
            break;
        case WM_RBUTTONDOWN:
            OnRightButtonDown(lParam, wParam);
            return 0;
        case WM_RBUTTONUP:
            ShowContextMenu();
            return 0;
        default:
            break;
    }
    return CRV_Control::OnMessage(message, wParam, lParam);
}
