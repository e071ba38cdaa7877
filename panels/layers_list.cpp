#include "panels/layers_list.h"

#include <algorithm>
#include <cstdlib>

#include "document/object/object.h"
#include "document/page/layer_commands.h"
#include "document/page/page.h"
#include "foundation/draw_surface_window.h"
#include "platform/drawing/device_context.h"
#include "platform/windows/messages.h"
#include "toolkit/color_choice.h"
#include "toolkit/menu.h"
#include "workspace/commands/layers.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_CONTROLVEXOLAYER";
constexpr int kDragThreshold = 5;
constexpr int kWheelRows = 2;
// What a row's own depth moves its name and its drop line to.
constexpr int kDepthStart = LayerRow::kNameStart + 32;

bool IsWithin(int x, int left, int right) {
    return x >= left && x <= right;
}

}  // namespace

CRV_VexoControlLayers::CRV_VexoControlLayers(CRV_VexoWorkspaceUI& workspace,
                                             CRV_ControlScrollBar& scroll_bar)
    : workspace_(workspace), scroll_bar_(scroll_bar) {
    RegisterControlClass(kWindowClass, Background(), CS_DBLCLKS);
}

bool CRV_VexoControlLayers::OnAttached() {
    StoreInWindow();
    return true;
}

// ---- the rows

void CRV_VexoControlLayers::RebuildRows() {
    rows_.clear();
    const CRV_VexoPage* page = workspace_.GetPage();
    if (!page) return;
    for (auto node = page->layers.rbegin(); node != page->layers.rend(); ++node) AddRow(**node);
}

void CRV_VexoControlLayers::AddRow(CRV_VexoLayer& node) {
    rows_.push_back(&node);
    if (!node.folder || !node.expanded) return;
    for (auto child = node.children.rbegin(); child != node.children.rend(); ++child)
        AddRow(**child);
}

void CRV_VexoControlLayers::ForgetRows() {
    rows_.clear();
}

int CRV_VexoControlLayers::CountHiddenRows(int height) {
    RebuildRows();
    const int total = LayerRow::kHeight * static_cast<int>(rows_.size());
    if (height >= total) return 0;
    return (total - height + LayerRow::kHeight - 1) / LayerRow::kHeight;
}

void CRV_VexoControlLayers::SyncScrollPosition() {
    if (GetHandle()) InvalidateRect(GetHandle(), nullptr, FALSE);
}

int CRV_VexoControlLayers::TopRow() const {
    return scroll_bar_.GetHandle() ? scroll_bar_.GetPosition() : 0;
}

CRV_VexoLayer* CRV_VexoControlLayers::LayerAtY(int y) const {
    const CRV_VexoPage* page = workspace_.GetPage();
    return page && y >= 0 ? PageFindLayerByRow(*page, TopRow() + y / LayerRow::kHeight) : nullptr;
}

// ---- drawing

void CRV_VexoControlLayers::RenderRows() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    const int hidden = CountHiddenRows(height);
    if (TopRow() > hidden) scroll_bar_.SetPosition(hidden);
    if (!DrawSurfaceCreate(picture_, width, height, DrawSurfaceKind::Window, GetScreenScale()))
        return;
    DrawSurfaceClear(picture_, 0x323232);
    int top = 0;
    for (auto row = static_cast<std::size_t>(TopRow()); row < rows_.size() && top < height; ++row) {
        painter_.Draw(picture_, {0, top, width, top + LayerRow::kHeight}, *rows_[row]);
        top += LayerRow::kHeight;
    }
}

void CRV_VexoControlLayers::Present() {
    if (!GetHandle()) return;
    RenderRows();
    DrawSurfaceBlitToWindow(GetHandle(), picture_);
}

void CRV_VexoControlLayers::ShowDropPlace(const DropPlace& place) {
    RenderRows();
    const int left = kDepthStart + place.depth * LayerRow::kIndent;
    const int y = (place.index - TopRow()) * LayerRow::kHeight;
    DrawSurfaceFillRect(picture_, {left, y - 1, picture_.Width(), y + 1}, 0);
    DrawSurfaceBlitToWindow(GetHandle(), picture_);
}

// ---- the mouse

void CRV_VexoControlLayers::OnLeftButtonDown(int x, int y) {
    // A path that has only begun goes with its row.
    workspace_.FinishWork();
    CRV_VexoLayer* node = LayerAtY(y);
    if (!node || ClickMark(*node, x)) return;
    SelectLayer(*node);
    // Empty texts go when they are no longer selected, and their rows with them.
    if (LayerAtY(y) != node) {
        Present();
        return;
    }
    const int depth = node->GetDepth() * LayerRow::kIndent;
    if (CanUnfold(*node) && x > depth + LayerRow::kExpandLeft &&
        x < depth + LayerRow::kExpandRight) {
        node->expanded = !node->expanded;
        workspace_.Refresh(WorkspacePart::Layers);
    }
    Present();
    DragCurrentLayer({x, y});
}

bool CRV_VexoControlLayers::ClickMark(CRV_VexoLayer& node, int x) {
    if (x >= LayerRow::kNameStart) return false;
    if (IsWithin(x, LayerRow::kVisibleLeft, LayerRow::kLockedLeft)) {
        WorkspaceSetLayerVisible(workspace_, node, !node.visible);
    } else if (IsWithin(x, LayerRow::kLockedLeft, LayerRow::kLockedRight)) {
        WorkspaceSetLayerLocked(workspace_, node, !node.locked);
    } else if (IsWithin(x, LayerRow::kColorLeft, LayerRow::kColorRight) &&
               node.stype != LayerStype::Folder) {
        ChooseLayerColor(node);
    }
    Present();
    return true;
}

void CRV_VexoControlLayers::ChooseLayerColor(CRV_VexoLayer& node) {
    COLORREF color = node.color;
    if (!ChooseColorSimple(color, color, GetParentWindow())) return;
    WorkspaceSetLayerColor(workspace_, node, color);
}

void CRV_VexoControlLayers::SelectLayer(CRV_VexoLayer& node) {
    CRV_VexoPage& page = *workspace_.GetPage();
    PageMakeLayerCurrent(page, &node);
    SelectionClear(page.selection);
    if (node.visible) {
        for (const auto& object : node.Objects()) SelectionAddMarked(page.selection, *object);
    }
    WorkspaceUpdateForSelection(workspace_);
    workspace_.Refresh(WorkspacePart::Canvas);
}

void CRV_VexoControlLayers::OnDoubleClick(int x, int y) {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    workspace_.FinishWork();
    CRV_VexoLayer* node = LayerAtY(y);
    if (!node || x < LayerRow::kNameStart || x >= width) return;
    if (x <= node->GetDepth() * LayerRow::kIndent + kDepthStart + 14) return;
    PageMakeLayerCurrent(*workspace_.GetPage(), node);
    WorkspaceEditLayerProperties(workspace_);
}

void CRV_VexoControlLayers::OnRightButtonUp(int y) {
    workspace_.FinishWork();
    CRV_VexoLayer* node = LayerAtY(y);
    if (!node) return;
    SelectLayer(*node);
    Present();
    if (LayerAtY(y) == node) ShowContextMenu(*node);
}

void CRV_VexoControlLayers::ShowContextMenu(const CRV_VexoLayer& node) {
    CRV_Menu menu(LoadMenu(MenuId::Layer));
    menu.SetItemText(node.visible ? "Hide" : "Show", CommandId::ShowLayer);
    menu.SetItemText(node.locked ? "Unlock" : "Lock", CommandId::LockLayer);
    const HMENU popup = GetSubMenu(menu.GetHandle(), 0);
    workspace_.commands.ShowStates(workspace_, popup);
    POINT place;
    ::GetCursorPos(&place);
    const int command = TrackPopupMenu(popup, TPM_RETURNCMD, place.x, place.y, GetHandle());
    DestroyMenu(menu.GetHandle());
    if (command != 0) workspace_.commands.Run(workspace_, command);
}

// ---- dragging

void CRV_VexoControlLayers::DragCurrentLayer(POINT press) {
    SetCapture(GetHandle());
    RebuildRows();
    bool dragging = false;
    DropPlace place;
    DragLoopState state = DragLoopState::Dragging;
    while (state == DragLoopState::Dragging) {
        POINT cursor;
        state = DragLoopPumpMessage(cursor, GetHandle());
        ScreenToClient(GetHandle(), &cursor);
        dragging = dragging || std::abs(cursor.x - press.x) > kDragThreshold ||
                   std::abs(cursor.y - press.y) > kDragThreshold;
        if (!dragging) continue;
        place = FindDropPlace(cursor);
        ShowDropPlace(place);
    }
    if (dragging && state == DragLoopState::Finished) DropCurrentLayer(place);
    SyncScrollPosition();
}

CRV_VexoControlLayers::DropPlace CRV_VexoControlLayers::FindDropPlace(POINT cursor) const {
    const int count = static_cast<int>(rows_.size());
    const int row = cursor.y / LayerRow::kHeight;
    const bool lower_half = cursor.y - row * LayerRow::kHeight > LayerRow::kHeight / 2;
    const int index = std::clamp(TopRow() + row + (lower_half ? 1 : 0), 0, count);
    if (index == 0) return {0, 0};

    const CRV_VexoLayer& above = *rows_[static_cast<std::size_t>(index - 1)];
    int shallowest = 0;
    int deepest = 0;
    if (index == count) {
        if (above.IsPlainFolder()) deepest = above.GetDepth() + 1;
    } else {
        shallowest = rows_[static_cast<std::size_t>(index)]->GetDepth();
        const bool shows_no_rows = above.children.empty() || !above.expanded;
        deepest = shallowest + (CanUnfold(above) && shows_no_rows ? 1 : 0);
        deepest = std::max(deepest, above.GetDepth());
    }
    const int depth = std::max((cursor.x - kDepthStart) / LayerRow::kIndent, 0);
    return {index, std::clamp(depth, shallowest, deepest)};
}

void CRV_VexoControlLayers::DropCurrentLayer(const DropPlace& place) {
    CRV_VexoPage* page = workspace_.GetPage();
    CRV_VexoLayer* moved = page ? page->current_layer : nullptr;
    if (!moved || rows_.empty()) return;
    const auto row_at = [&](int index) {
        return index < 0 ? nullptr : rows_[static_cast<std::size_t>(index)];
    };
    CRV_VexoLayer* above = row_at(place.index - 1);
    if (above && above->IsDescendantOf(*moved)) return;
    const bool is_below =
        place.index < static_cast<int>(rows_.size()) && row_at(place.index) == moved;
    if ((above == moved || is_below) && place.depth == moved->GetDepth()) return;
    if (above == moved) {
        if (moved->folder) return;
        above = row_at(place.index - 2);
    }
    WorkspaceCommandStep(workspace_, "Move Layer", [&](CRV_VexoPage& target) {
        PageMoveSelectedLayers(target, above, place.depth);
    });
}

LRESULT CRV_VexoControlLayers::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const int x = GET_X_LPARAM(lParam);
    const int y = GET_Y_LPARAM(lParam);
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTALLKEYS;
        case WM_LBUTTONDOWN:
            SetFocus(GetHandle());
            OnLeftButtonDown(x, y);
            return 0;
        case WM_LBUTTONDBLCLK:
            SetFocus(GetHandle());
            OnDoubleClick(x, y);
            return 0;
        case WM_RBUTTONUP:
            SetFocus(GetHandle());
            OnRightButtonUp(y);
            return 0;
        case WM_MOUSEWHEEL:
            scroll_bar_.ScrollBy(static_cast<std::int16_t>(HIWORD(wParam)) > 0 ? -kWheelRows
                                                                               : kWheelRows);
            SyncScrollPosition();
            return 0;
        default:
            return SelfDrawnControl::OnMessage(message, wParam, lParam);
    }
}
