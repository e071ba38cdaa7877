#include "panels/page_bar.h"

#include <algorithm>

#include "document/page/page.h"
#include "document/project/document.h"
#include "panels/page_menu.h"
#include "platform/drawing/device_context.h"
#include "platform/windows/messages.h"
#include "toolkit/menu.h"
#include "toolkit/picture_ids.h"
#include "workspace/commands/pages.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_CONTROLVEXOPAGEBAR";
constexpr int kIconSize = 16;
// What a tab has beside its name: the gaps, the colour of the page and the mark that deletes it.
constexpr int kTabExtra = 44;
constexpr int kDeleteWidth = 18;
constexpr int kAddWidth = 24;
constexpr int kMenuWidth = 50;

constexpr COLORREF kDropColor = RGB(0x3B, 0x8F, 0xD4);

}  // namespace

CRV_VexoControlPageBar::CRV_VexoControlPageBar(CRV_VexoWorkspaceUI& workspace)
    : workspace_(workspace) {
    RegisterControlClass(kWindowClass, Background(), CS_DBLCLKS);
    font_.SetPointSize(12);
    workspace_.AddView(*this);
}

CRV_VexoControlPageBar::~CRV_VexoControlPageBar() {
    workspace_.RemoveView(*this);
    DestroyIcon(delete_icon_);
    DestroyIcon(add_icon_);
}

bool CRV_VexoControlPageBar::OnAttached() {
    StoreInWindow();
    delete_icon_ = LoadIcon(IconId::Delete);
    add_icon_ = LoadIcon(IconId::AddPage);
    return true;
}

void CRV_VexoControlPageBar::Invalidate() {
    InvalidateRect(GetHandle(), nullptr, TRUE);
}

void CRV_VexoControlPageBar::Refresh(unsigned parts) {
    if (GetHandle() != nullptr && (parts & WorkspacePart::Pages)) Invalidate();
}

// ---- drawing

bool CRV_VexoControlPageBar::FitCanvas() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    const RECT& size = canvas_.GetRect();
    if (size.right == width && size.bottom == height) return canvas_.IsCreated();
    if (!canvas_.Create(width, height, 32)) return false;
    canvas_.SelectFont(font_);
    return true;
}

void CRV_VexoControlPageBar::Render() {
    tab_edges_.clear();
    if (!FitCanvas()) return;
    const RECT& bar = canvas_.GetRect();
    canvas_.FillRect(0x969696, {0, 0, bar.right, bar.bottom / 2});
    canvas_.FillRect(0x878787, {0, bar.bottom / 2, bar.right, bar.bottom});
    const CRV_VexoDocument& document = workspace_.document;
    int left = 0;
    for (const auto& page : document.pages) {
        SIZE name;
        if (!GetTextExtentPoint32A(canvas_.GetDC(), page->name, name)) name = {};
        const RECT tab{left, 0, left + name.cx + kTabExtra, bar.bottom};
        DrawTab(*page, page.get() == document.current_page, tab, name.cx);
        tab_edges_.push_back(tab.right);
        left = tab.right;
    }
    DrawAddButton(left);
    canvas_.FrameRect(0x646464, bar);
}

void CRV_VexoControlPageBar::DrawTab(const CRV_VexoPage& page, bool current, const RECT& tab,
                                     int name_width) {
    const int middle = tab.bottom / 2;
    if (current) {
        canvas_.FillRect(0xEBEBEB, {tab.left, 0, tab.right, middle});
        canvas_.FillRect(0xD7D7D7, {tab.left, middle, tab.right, tab.bottom});
    }
    canvas_.FrameRect(current ? 0xFFFFFF : 0xAFAFAF,
                      {tab.left + 1, 1, tab.right - 1, tab.bottom - 1});
    canvas_.FillRect(0x646464, {tab.right - 1, 0, tab.right, tab.bottom});
    RECT name{tab.left + 4, 0, tab.left + 4 + name_width, tab.bottom};
    canvas_.DrawText(page.name, name, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    const int swatch_left = tab.left + name_width + 8;
    const RECT swatch{swatch_left, 6, swatch_left + 8, tab.bottom - 6};
    canvas_.FillRect(page.color, swatch);
    canvas_.FrameRect(0, swatch);
    DrawIconEx(canvas_.GetDC(), tab.right - kDeleteWidth, middle - kIconSize / 2, delete_icon_,
               kIconSize, kIconSize);
}

void CRV_VexoControlPageBar::DrawAddButton(int left) {
    const int bottom = canvas_.GetRect().bottom;
    canvas_.FillRect(0xD7D7D7, {left, 0, left + kAddWidth, bottom});
    canvas_.FrameRect(0xFFFFFF, {left + 1, 1, left + kAddWidth - 1, bottom - 1});
    DrawIconEx(canvas_.GetDC(), left + (kAddWidth - kIconSize) / 2, bottom / 2 - kIconSize / 2,
               add_icon_, kIconSize, kIconSize);
}

void CRV_VexoControlPageBar::Present() {
    Render();
    canvas_.BlitToWindow(nullptr, nullptr, GetHandle());
}

// ---- the mouse

bool CRV_VexoControlPageBar::IsOnMenu(int x, int y) const {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    return x > width - kMenuWidth && x < width && y > 0 && y < height;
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

bool CRV_VexoControlPageBar::OnLeftButtonDown(int x, int y) {
    if (IsOnMenu(x, y)) {
        ShowPageMenu();
        return true;
    }
    const int index = TabAt(x);
    if (index == static_cast<int>(tab_edges_.size())) {
        if (x < TabLeft(index) + kAddWidth) WorkspaceAddPage(workspace_);
        return false;
    }
    const int right = tab_edges_[static_cast<std::size_t>(index)];
    WorkspaceSelectPage(workspace_, index);
    if (x > right - kDeleteWidth) {
        WorkspaceDeletePage(workspace_);
    } else {
        DragPage(index, x);
    }
    return true;
}

bool CRV_VexoControlPageBar::OnDoubleClick(int x, int y) {
    if (IsOnMenu(x, y)) {
        ShowPageMenu();
        return true;
    }
    const int index = TabAt(x);
    if (index == static_cast<int>(tab_edges_.size())) return false;
    WorkspaceSelectPage(workspace_, index);
    WorkspacePageProperties(workspace_);
    return true;
}

void CRV_VexoControlPageBar::DragPage(int index, int press) {
    SetCapture(GetHandle());
    bool dragging = false;
    Boundary boundary;
    DragLoopState state = DragLoopState::Dragging;
    while (state == DragLoopState::Dragging) {
        POINT cursor;
        state = DragLoopPumpMessage(cursor, GetHandle());
        ScreenToClient(GetHandle(), &cursor);
        dragging = dragging || cursor.x != press;
        if (!dragging) continue;
        boundary = BoundaryAt(cursor.x);
        ShowBoundary(boundary.x);
    }
    if (!dragging) return;
    if (state == DragLoopState::Finished) WorkspaceMovePage(workspace_, index, boundary.index);
    Invalidate();
}

void CRV_VexoControlPageBar::ShowBoundary(int x) {
    Render();
    canvas_.FillRect(kDropColor, {x - 2, 0, x + 2, canvas_.GetRect().bottom});
    canvas_.BlitToWindow(nullptr, nullptr, GetHandle());
}

void CRV_VexoControlPageBar::ShowPageMenu() {
    RECT bar;
    GetWindowRect(bar);
    ShowPagesMenu(workspace_, GetHandle(), {bar.right - 20, bar.bottom});
}

LRESULT CRV_VexoControlPageBar::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTALLKEYS;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            SetFocus(GetHandle());
            const int x = GET_X_LPARAM(lParam), y = GET_Y_LPARAM(lParam);
            const bool taken =
                message == WM_LBUTTONDOWN ? OnLeftButtonDown(x, y) : OnDoubleClick(x, y);
            if (workspace_.canvas) workspace_.canvas->TakeFocus();
            return taken;
        }
        default:
            return SelfDrawnControl::OnMessage(message, wParam, lParam);
    }
}
