#include "panels/layers_list.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "document/object/object.h"
#include "document/page/layer_commands.h"
#include "document/page/page.h"
#include "toolkit/controls/color_choice.h"
#include "toolkit/controls/menu.h"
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
    : SelfDrawnControl(kWindowClass, DialogKeys::Takes),
      workspace_(workspace),
      scroll_bar_(scroll_bar) {}

// ---- the rows

void CRV_VexoControlLayers::RebuildRows() {
    rows_.clear();
    const CRV_VexoPage* page = workspace_.GetPage();
    if (!page) return;
    for (auto layer = page->layers.rbegin(); layer != page->layers.rend(); ++layer) AddRow(**layer);
}

void CRV_VexoControlLayers::AddRow(CRV_VexoLayer& layer) {
    rows_.push_back(&layer);
    if (!layer.folder || !layer.expanded) return;
    for (auto child = layer.children.rbegin(); child != layer.children.rend(); ++child)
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
    Invalidate();
}

int CRV_VexoControlLayers::TopRow() const {
    return scroll_bar_.GetHandle() ? scroll_bar_.GetPosition() : 0;
}

CRV_VexoLayer* CRV_VexoControlLayers::LayerAtY(int y) const {
    const CRV_VexoPage* page = workspace_.GetPage();
    return page && y >= 0 ? PageFindLayerByRow(*page, TopRow() + y / LayerRow::kHeight) : nullptr;
}

// ---- what shows of the rows

CRV_VexoControlLayers::Choice CRV_VexoControlLayers::GetChoice() const {
    const CRV_VexoPage* const page = workspace_.GetPage();
    const CRV_VexoLayer* const layer = page ? page->current_layer : nullptr;
    if (!layer) return {};
    return {layer->id, std::ranges::any_of(layer->Objects(), [&](const auto& object) {
                return page->selection.Contains(object.get());
            })};
}

void CRV_VexoControlLayers::ShowChosenRow() {
    const Choice choice = GetChoice();
    const Choice last = std::exchange(shown_, choice);
    if (choice.layer == 0 || (choice.layer == last.layer && choice.is_selected <= last.is_selected))
        return;
    // In a folder that is closed its row stands for what it holds.
    const CRV_VexoLayer* layer = workspace_.GetPage()->current_layer;
    auto place = std::ranges::find(rows_, layer);
    while (place == rows_.end() && (layer = layer->parent)) place = std::ranges::find(rows_, layer);
    if (place == rows_.end()) return;
    const auto row = static_cast<int>(place - rows_.begin());
    const int whole_rows = std::max(GetHeight() / LayerRow::kHeight, 1);
    scroll_bar_.SetPosition(std::clamp(TopRow(), std::max(row - whole_rows + 1, 0), row));
}

// ---- drawing

void CRV_VexoControlLayers::Paint(CRV_DrawSurface& picture) {
    const int width = picture.Width();
    const int height = picture.Height();
    const int hidden = CountHiddenRows(height);
    if (TopRow() > hidden) scroll_bar_.SetPosition(hidden);
    DrawSurfaceClear(picture, 0x323232);
    int top = 0;
    for (auto row = static_cast<std::size_t>(TopRow()); row < rows_.size() && top < height; ++row) {
        painter_.Draw(picture, {0, top, width, top + LayerRow::kHeight}, *rows_[row]);
        top += LayerRow::kHeight;
    }
    if (!drop_place_) return;
    const int left = kDepthStart + drop_place_->depth * LayerRow::kIndent;
    const int y = (drop_place_->index - TopRow()) * LayerRow::kHeight;
    DrawSurfaceFillRect(picture, {left, y - 1, width, y + 1}, 0);
}

// ---- the mouse

void CRV_VexoControlLayers::OnPress(const MouseAt& mouse) {
    const auto [x, y, shift, control] = mouse;
    // A path that has only begun goes with its row.
    workspace_.FinishWork();
    CRV_VexoLayer* layer = LayerAtY(y);
    if (!layer || ClickMark(*layer, x)) return;
    SelectLayer(*layer);
    // Empty texts go when they are no longer selected, and their rows with them.
    if (LayerAtY(y) != layer) {
        Redraw();
        return;
    }
    const int depth = layer->GetDepth() * LayerRow::kIndent;
    if (CanUnfold(*layer) && x > depth + LayerRow::kExpandLeft &&
        x < depth + LayerRow::kExpandRight) {
        layer->expanded = !layer->expanded;
        layer->MarkChanged();
        workspace_.Refresh(WorkspacePart::Layers);
    }
    Redraw();
    DragCurrentLayer(mouse);
}

bool CRV_VexoControlLayers::ClickMark(CRV_VexoLayer& layer, int x) {
    if (x >= LayerRow::kNameStart) return false;
    if (IsWithin(x, LayerRow::kVisibleLeft, LayerRow::kLockedLeft)) {
        WorkspaceSetLayerVisible(workspace_, layer, !layer.visible);
    } else if (IsWithin(x, LayerRow::kLockedLeft, LayerRow::kLockedRight)) {
        WorkspaceSetLayerLocked(workspace_, layer, !layer.locked);
    } else if (IsWithin(x, LayerRow::kColorLeft, LayerRow::kColorRight) &&
               layer.stype != LayerStype::Folder) {
        ChooseLayerColor(layer);
    }
    Redraw();
    return true;
}

void CRV_VexoControlLayers::ChooseLayerColor(CRV_VexoLayer& layer) {
    COLORREF color = layer.color;
    if (!ChooseColorSimple(color, color, GetParentWindow())) return;
    WorkspaceSetLayerColor(workspace_, layer, color);
}

void CRV_VexoControlLayers::SelectLayer(CRV_VexoLayer& layer) {
    CRV_VexoPage& page = *workspace_.GetPage();
    PageMakeLayerCurrent(page, &layer);
    SelectionClear(page.selection);
    if (layer.visible) {
        for (const auto& object : layer.Objects()) SelectionAddMarked(page.selection, *object);
    }
    workspace_.NoteChoice();
    shown_ = GetChoice();  // it shows where it was clicked
    WorkspaceUpdateForSelection(workspace_);
    workspace_.Refresh(WorkspacePart::Canvas);
}

void CRV_VexoControlLayers::OnDoubleClick(const MouseAt& mouse) {
    workspace_.FinishWork();
    CRV_VexoLayer* layer = LayerAtY(mouse.y);
    if (!layer || mouse.x < LayerRow::kNameStart || mouse.x >= GetWidth()) return;
    if (mouse.x <= layer->GetDepth() * LayerRow::kIndent + kDepthStart + 14) return;
    PageMakeLayerCurrent(*workspace_.GetPage(), layer);
    WorkspaceEditLayerProperties(workspace_);
}

void CRV_VexoControlLayers::OnMenu(const MouseAt& mouse) {
    workspace_.FinishWork();
    CRV_VexoLayer* layer = LayerAtY(mouse.y);
    if (!layer) return;
    SelectLayer(*layer);
    Redraw();
    if (LayerAtY(mouse.y) == layer) ShowContextMenu(*layer);
}

void CRV_VexoControlLayers::ShowContextMenu(const CRV_VexoLayer& layer) {
    PopupMenu menu(MenuId::Layer);
    menu.SetItemText(layer.visible ? "Hide" : "Show", CommandId::ShowLayer);
    menu.SetItemText(layer.locked ? "Unlock" : "Lock", CommandId::LockLayer);
    workspace_.commands.ShowStates(workspace_, menu);
    const int command = menu.ShowAtMouse(GetHandle());
    if (command != 0) workspace_.commands.Run(workspace_, command);
}

// ---- dragging

void CRV_VexoControlLayers::DragCurrentLayer(const MouseAt& press) {
    RebuildRows();
    const bool finished = FollowDrag([&](int x, int y) {
        if (!drop_place_ && std::abs(x - press.x) <= kDragThreshold &&
            std::abs(y - press.y) <= kDragThreshold)
            return;
        drop_place_ = FindDropPlace(x, y);
        Redraw();
    });
    const std::optional<DropPlace> place = std::exchange(drop_place_, std::nullopt);
    if (place && finished) DropCurrentLayer(*place);
    SyncScrollPosition();
}

CRV_VexoControlLayers::DropPlace CRV_VexoControlLayers::FindDropPlace(int x, int y) const {
    const int count = static_cast<int>(rows_.size());
    const int row = y / LayerRow::kHeight;
    const bool lower_half = y - row * LayerRow::kHeight > LayerRow::kHeight / 2;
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
    const int depth = std::max((x - kDepthStart) / LayerRow::kIndent, 0);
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

bool CRV_VexoControlLayers::OnWheel(int delta) {
    scroll_bar_.ScrollBy(delta > 0 ? -kWheelRows : kWheelRows);
    SyncScrollPosition();
    return true;
}
