#include "panels/page_bar.h"

#include <algorithm>
#include <utility>

#include "document/page/page.h"
#include "document/project/document.h"
#include "panels/page_menu.h"
#include "toolkit/resources/picture_ids.h"
#include "workspace/commands/pages.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kIconSize = 16;
// What a tab has beside its name: the gaps, the colour of the page and the mark that deletes it.
constexpr int kTabExtra = 44;
constexpr int kDeleteWidth = 18;
constexpr int kAddWidth = 24;
constexpr int kMenuWidth = 50;

constexpr COLORREF kDropColor = RGB(0x3B, 0x8F, 0xD4);

}  // namespace

CRV_VexoControlPageBar::CRV_VexoControlPageBar(CRV_VexoWorkspaceUI& workspace)
    : SelfDrawnControl("WNDCLASS_CONTROLVEXOPAGEBAR", DialogKeys::Takes),
      workspace_(workspace),
      delete_icon_(IconId::Delete),
      add_icon_(IconId::AddPage) {
    font_.SetPointSize(12);
    workspace_.AddView(*this);
}

CRV_VexoControlPageBar::~CRV_VexoControlPageBar() {
    workspace_.RemoveView(*this);
}

void CRV_VexoControlPageBar::Refresh(unsigned parts) {
    if (parts & WorkspacePart::Pages) Invalidate();
}

// ---- drawing

void CRV_VexoControlPageBar::Paint(CRV_DrawSurface& picture) {
    tab_edges_.clear();
    const int width = picture.Width();
    const int height = picture.Height();
    CRV_GdiCanvas canvas(picture);
    canvas.FillRect(0x969696, {0, 0, width, height / 2});
    canvas.FillRect(0x878787, {0, height / 2, width, height});
    const CRV_VexoDocument& document = workspace_.document;
    int left = 0;
    for (const auto& page : document.pages) {
        const int right = left + font_.GetTextSize(page->name).cx + kTabExtra;
        DrawTab(picture, *page, page.get() == document.current_page, {left, 0, right, height});
        tab_edges_.push_back(right);
        left = right;
    }
    DrawAddButton(picture, left);
    canvas.FrameRect(0x646464, canvas.GetRect());
    if (drop_place_)
        canvas.FillRect(kDropColor, {drop_place_->x - 2, 0, drop_place_->x + 2, height});
}

void CRV_VexoControlPageBar::DrawTab(CRV_DrawSurface& picture, const CRV_VexoPage& page,
                                     bool current, const RECT& tab) {
    const int middle = tab.bottom / 2;
    const int name_right = tab.right - kTabExtra;
    CRV_GdiCanvas canvas(picture);
    canvas.SelectFont(font_);
    if (current) {
        canvas.FillRect(0xEBEBEB, {tab.left, 0, tab.right, middle});
        canvas.FillRect(0xD7D7D7, {tab.left, middle, tab.right, tab.bottom});
    }
    canvas.FrameRect(current ? 0xFFFFFF : 0xAFAFAF,
                     {tab.left + 1, 1, tab.right - 1, tab.bottom - 1});
    canvas.FillRect(0x646464, {tab.right - 1, 0, tab.right, tab.bottom});
    RECT name{tab.left + 4, 0, name_right + 4, tab.bottom};
    canvas.DrawText(page.name, name, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    const RECT swatch{name_right + 8, 6, name_right + 16, tab.bottom - 6};
    canvas.FillRect(page.color, swatch);
    canvas.FrameRect(0, swatch);
    delete_icon_.Draw(picture, tab.right - kDeleteWidth, middle - kIconSize / 2);
}

void CRV_VexoControlPageBar::DrawAddButton(CRV_DrawSurface& picture, int left) {
    const int bottom = picture.Height();
    CRV_GdiCanvas canvas(picture);
    canvas.FillRect(0xD7D7D7, {left, 0, left + kAddWidth, bottom});
    canvas.FrameRect(0xFFFFFF, {left + 1, 1, left + kAddWidth - 1, bottom - 1});
    add_icon_.Draw(picture, left + (kAddWidth - kIconSize) / 2, bottom / 2 - kIconSize / 2);
}

// ---- the mouse

bool CRV_VexoControlPageBar::IsOnMenu(const MouseAt& mouse) const {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    return mouse.x > width - kMenuWidth && mouse.x < width && mouse.y > 0 && mouse.y < height;
}

int CRV_VexoControlPageBar::TabAt(int x) const {
    const auto tab = std::upper_bound(tab_edges_.begin(), tab_edges_.end(), x);
    return static_cast<int>(tab - tab_edges_.begin());
}

int CRV_VexoControlPageBar::TabLeft(int index) const {
    return index > 0 ? tab_edges_[static_cast<std::size_t>(index - 1)] : 0;
}

CRV_VexoControlPageBar::Boundary CRV_VexoControlPageBar::BoundaryAt(int x) const {
    const int index = TabAt(x);
    const int left = TabLeft(index);
    if (index == static_cast<int>(tab_edges_.size())) return {index, left};
    const int right = tab_edges_[static_cast<std::size_t>(index)];
    return right - x < (right - left) / 2 ? Boundary{index + 1, right} : Boundary{index, left};
}

void CRV_VexoControlPageBar::OnPress(const MouseAt& mouse) {
    const int index = TabAt(mouse.x);
    if (IsOnMenu(mouse)) {
        ShowPageMenu();
    } else if (index == static_cast<int>(tab_edges_.size())) {
        if (mouse.x < TabLeft(index) + kAddWidth) WorkspaceAddPage(workspace_);
    } else {
        const int right = tab_edges_[static_cast<std::size_t>(index)];
        WorkspaceSelectPage(workspace_, index);
        if (mouse.x > right - kDeleteWidth) {
            WorkspaceDeletePage(workspace_);
        } else {
            DragPage(index, mouse.x);
        }
    }
}

void CRV_VexoControlPageBar::OnDoubleClick(const MouseAt& mouse) {
    const int index = TabAt(mouse.x);
    if (IsOnMenu(mouse)) {
        ShowPageMenu();
    } else if (index < static_cast<int>(tab_edges_.size())) {
        WorkspaceSelectPage(workspace_, index);
        WorkspacePageProperties(workspace_);
    }
}

void CRV_VexoControlPageBar::DragPage(int index, int press) {
    const bool finished = FollowDrag([&](int x, int) {
        if (!drop_place_ && x == press) return;
        drop_place_ = BoundaryAt(x);
        Redraw();
    });
    const std::optional<Boundary> place = std::exchange(drop_place_, std::nullopt);
    if (!place) return;
    if (finished) WorkspaceMovePage(workspace_, index, place->index);
    Invalidate();
}

void CRV_VexoControlPageBar::ShowPageMenu() {
    RECT bar;
    GetWindowRect(bar);
    ShowPagesMenu(workspace_, GetHandle(), bar.right - 20, bar.bottom);
}
