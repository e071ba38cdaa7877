#include "panels/library/library_grid.h"

#include <algorithm>
#include <utility>

#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/picture_ids.h"
#include "toolkit/windows/keys.h"

namespace {

constexpr int kLargest = 100;  // pixels of a thumbnail, frame included
constexpr int kFrame = 12;     // around the picture in it
constexpr std::uint32_t kGrey = 0xDDDDDD;
constexpr int kLeaveCheck = 500;  // milliseconds

}  // namespace

CRV_VexoControlSvgThumbnails::CRV_VexoControlSvgThumbnails()
    : SelfDrawnControl("WNDCLASS_CONTROLVEXOSVGTHUMB"), frame_(IconId::ThumbnailFrame) {}

void CRV_VexoControlSvgThumbnails::ShowFolder(const std::string& folder) {
    Hover(-1);
    thumbnails_.clear();
    entries_.clear();
    if (folder != folder_) scroll_offset_ = 0;
    folder_ = folder;
    stamp_ = FileGetStamp(folder);
    if (!folder.empty()) {
        for (const std::string& path : FolderListEntries(folder)) {
            if (FolderExists(path)) continue;
            if (auto entry = MakeFileEntry(path)) entries_.push_back(std::move(entry));
        }
    }
    scroll_offset_ = std::min(scroll_offset_, GetScrollRange());
    if (on_layout) on_layout();
    Redraw();
}

void CRV_VexoControlSvgThumbnails::SetCellSize(int size) {
    cell_size_ = std::max(size, 1);
    scroll_offset_ = 0;
    if (on_layout) on_layout();
    Redraw();
}

void CRV_VexoControlSvgThumbnails::SetScrollOffset(int offset) {
    scroll_offset_ = std::clamp(offset, 0, GetScrollRange());
    Redraw();
}

int CRV_VexoControlSvgThumbnails::CountColumns() const {
    return std::max(GetWidth() / cell_size_, 1);
}

int CRV_VexoControlSvgThumbnails::GetScrollRange() const {
    const int rows = (static_cast<int>(entries_.size()) + CountColumns() - 1) / CountColumns();
    return std::max(rows * cell_size_ - GetHeight(), 0);
}

CRV_IntRect CRV_VexoControlSvgThumbnails::CellOf(int index) const {
    const int left = index % CountColumns() * cell_size_;
    const int top = index / CountColumns() * cell_size_ - scroll_offset_;
    return {left, top, left + cell_size_, top + cell_size_};
}

int CRV_VexoControlSvgThumbnails::IndexAt(const MouseAt& mouse) const {
    const bool is_inside = mouse.x >= 0 && mouse.y >= 0 && mouse.x < CountColumns() * cell_size_ &&
                           mouse.y < GetHeight();
    if (!is_inside) return -1;
    const int index =
        (mouse.y + scroll_offset_) / cell_size_ * CountColumns() + mouse.x / cell_size_;
    return index < static_cast<int>(entries_.size()) ? index : -1;
}

// ---- pictures

bool CRV_VexoControlSvgThumbnails::LoadThumbnail(CRV_VexoFileEntry& entry) {
    if (thumbnails_.contains(&entry)) return true;
    CRV_DrawSurface picture;
    if (!entry.LoadContent() ||
        !DrawSurfaceCreate(picture, kLargest, kLargest, DrawSurfaceKind::Image, GetPictureScale()))
        return false;
    DrawSurfaceClear(picture, kGrey);
    frame_.Draw(picture, 2, 2, kLargest - 4);
    entry.DrawPreview(picture, {kFrame, kFrame, kLargest - kFrame, kLargest - kFrame});
    // The picture is all that is shown of the file.
    entry.UnloadContent();
    thumbnails_.emplace(&entry, std::move(picture));
    return true;
}

void CRV_VexoControlSvgThumbnails::LoadVisible() {
    const std::size_t count = entries_.size();
    const auto is_visible = [this](int index) {
        const CRV_IntRect cell = CellOf(index);
        return cell.bottom > 0 && cell.top < GetHeight();
    };
    for (int index = 0; index < static_cast<int>(entries_.size());) {
        const auto place = entries_.begin() + index;
        if (!is_visible(index)) {
            thumbnails_.erase(place->get());
            ++index;
        } else if (thumbnails_.contains(place->get())) {
            ++index;
        } else {
            const WaitCursor wait;
            if (LoadThumbnail(**place)) {
                ++index;
            } else {
                entries_.erase(place);
            }
        }
    }
    if (entries_.size() == count) return;
    hovered_ = -1;
    scroll_offset_ = std::min(scroll_offset_, GetScrollRange());
    if (on_layout) on_layout();
}

void CRV_VexoControlSvgThumbnails::DrawThumbnail(CRV_DrawSurface& picture,
                                                 const CRV_VexoFileEntry& entry,
                                                 const CRV_IntRect& cell) const {
    const auto thumbnail = thumbnails_.find(&entry);
    if (thumbnail == thumbnails_.end()) return;
    const double scale = static_cast<double>(cell.Width()) / kLargest;
    cairo_t* const cairo = picture.Cairo();
    cairo_save(cairo);
    cairo_translate(cairo, cell.left, cell.top);
    cairo_scale(cairo, scale, scale);
    cairo_set_source_surface(cairo, thumbnail->second.surface.get(), 0, 0);
    cairo_paint(cairo);
    cairo_restore(cairo);
}

void CRV_VexoControlSvgThumbnails::Paint(CRV_DrawSurface& picture) {
    LoadVisible();
    DrawSurfaceClear(picture, kGrey);
    for (int index = 0; index < static_cast<int>(entries_.size()); ++index)
        DrawThumbnail(picture, *entries_[static_cast<std::size_t>(index)], CellOf(index));
    if (hovered_ < 0) return;
    const CRV_IntRect cell = CellOf(hovered_);
    const int grown = std::max(kLargest - cell_size_, 0) / 2 + 2;
    DrawThumbnail(picture, *entries_[static_cast<std::size_t>(hovered_)],
                  {cell.left - grown, cell.top - grown, cell.right + grown, cell.bottom + grown});
}

// ---- the mouse

void CRV_VexoControlSvgThumbnails::Hover(int index) {
    if (index == hovered_) return;
    hovered_ = index;
    if (on_hover) on_hover(index < 0 ? nullptr : entries_[static_cast<std::size_t>(index)].get());
    if (index >= 0) StartTimer(kLeaveCheck);
    Redraw();
}

void CRV_VexoControlSvgThumbnails::OnMove(const MouseAt& mouse) {
    // Another program has put a file there, or taken one away.
    if (FileGetStamp(folder_) != stamp_) ShowFolder(std::string(folder_));
    Hover(IndexAt(mouse));
}

void CRV_VexoControlSvgThumbnails::OnTimer() {
    const POINT mouse = GetCursorPoint();
    const bool is_inside =
        mouse.x >= 0 && mouse.y >= 0 && mouse.x < GetWidth() && mouse.y < GetHeight();
    if (is_inside) return;
    StopTimer();
    Hover(-1);
}

void CRV_VexoControlSvgThumbnails::OnPress(const MouseAt& mouse) {
    MouseAt release = mouse;
    const bool is_let_go = FollowDrag([&](int x, int y) {
        release.x = x;
        release.y = y;
    });
    if (!is_let_go || IndexAt(mouse) < 0) return;
    const CRV_VexoFileEntry& entry = *entries_[static_cast<std::size_t>(IndexAt(mouse))];
    if (!IsClick(mouse, release)) {
        RECT place;
        GetScreenRect(place);
        if (on_drop) on_drop(entry, {place.left + release.x, place.top + release.y});
    } else if (on_click && !Keys::IsQuickClick()) {  // once for a double click
        on_click(entry);
    }
}

void CRV_VexoControlSvgThumbnails::OnMenu(const MouseAt& mouse) {
    const int index = IndexAt(mouse);
    if (index >= 0 && on_menu) on_menu(*entries_[static_cast<std::size_t>(index)]);
}

bool CRV_VexoControlSvgThumbnails::OnWheel(int delta) {
    constexpr int kNotch = 120;
    SetScrollOffset(scroll_offset_ - delta * cell_size_ / kNotch);
    if (on_layout) on_layout();
    return true;
}

void CRV_VexoControlSvgThumbnails::OnSize(int /*width*/, int /*height*/) {
    scroll_offset_ = std::min(scroll_offset_, GetScrollRange());
    if (on_layout) on_layout();
    Redraw();
}
