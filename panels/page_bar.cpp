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
    const int width = picture.Width();
    const int height = picture.Height();
    PlaceTabs(width);
    CRV_GdiCanvas canvas(picture);
    const auto draw_ground = [&](int left) {
        canvas.FillRect(0x969696, {left, 0, width, height / 2});
        canvas.FillRect(0x878787, {left, height / 2, width, height});
    };
    draw_ground(0);
    const CRV_VexoDocument& document = workspace_.document;
    int left = start_;
    for (std::size_t i = 0; i < tab_edges_.size(); left = tab_edges_[i++]) {
        const CRV_VexoPage& page = *document.pages[i];
        DrawTab(picture, page, &page == document.current_page, {left, 0, tab_edges_[i], height});
    }
    draw_ground(add_left_);
    DrawAddButton(picture, add_left_);
    canvas.FrameRect(0x646464, canvas.GetRect());
    if (!drop_place_) return;
    const int place = std::clamp(drop_place_->x, 0, add_left_);
    canvas.FillRect(kDropColor, {place - 2, 0, place + 2, height});
}

void CRV_VexoControlPageBar::PlaceTabs(int width) {
    constexpr int kNeighbour = 60;  // is seen of the tab beside the current one
    const int room = std::max(width - kMenuWidth - kAddWidth, 0);
    tab_edges_.clear();
    int right = 0;
    for (const auto& page : workspace_.document.pages) {
        const int left = right;
        right += font_.GetTextSize(page->name).cx + kTabExtra;
        tab_edges_.push_back(right);
        if (is_held_ || page.get() != workspace_.GetPage()) continue;
        const int beside = std::clamp((room - right + left) / 2, 0, kNeighbour);
        start_ = std::max(std::min(start_, room - right - beside), beside - left);
    }
    start_ = std::min(std::max(start_, room - right), 0);
    for (int& edge : tab_edges_) edge += start_;
    add_left_ = std::min(start_ + right, room);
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
    const auto tab = x < add_left_ ? std::upper_bound(tab_edges_.begin(), tab_edges_.end(), x)
                                   : tab_edges_.end();
    return static_cast<int>(tab - tab_edges_.begin());
}

int CRV_VexoControlPageBar::TabLeft(int index) const {
    return index > 0 ? tab_edges_[static_cast<std::size_t>(index - 1)] : start_;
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
        if (mouse.x < add_left_ + kAddWidth) WorkspaceAddPage(workspace_);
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
        WorkspacePageProperties(workspace_);  // of the one that the first click has chosen
    }
}

void CRV_VexoControlPageBar::DragPage(int index, int press) {
    constexpr int kPull = 50;  // milliseconds
    is_held_ = true;
    StartTimer(kPull);
    const bool finished = FollowDrag([&](int x, int) {
        if (!drop_place_ && x == press) return;
        PullTabs(x);
        drop_place_ = BoundaryAt(std::clamp(x, 0, std::max(add_left_ - 1, 0)));
        Redraw();
    });
    StopTimer();
    is_held_ = false;
    const std::optional<Boundary> place = std::exchange(drop_place_, std::nullopt);
    if (place && finished) WorkspaceMovePage(workspace_, index, place->index);
    Invalidate();
}

void CRV_VexoControlPageBar::PullTabs(int x) {
    constexpr int kStep = 30;
    if (x <= 0) start_ += kStep;
    if (x >= add_left_) start_ -= kStep;
    PlaceTabs(GetWidth());
}

void CRV_VexoControlPageBar::ShowPageMenu() {
    RECT bar;
    GetWindowRect(bar);
    ShowPagesMenu(workspace_, GetHandle(), bar.right - 20, bar.bottom);
}
