#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "fileio/library/file_entry.h"
#include "foundation/files.h"
#include "toolkit/drawing/resource_icon.h"
#include "toolkit/drawing/self_drawn_control.h"

// The drawings and projects of a folder as framed pictures. The one under the mouse is shown
// larger. A file is read when its row shows; one that can't be read drops out.
class CRV_VexoControlSvgThumbnails : public SelfDrawnControl {
public:
    CRV_VexoControlSvgThumbnails();

    // Empty for none.
    void ShowFolder(const std::string& folder);
    // The side of a picture in pixels.
    void SetCellSize(int size);
    // How far the rows are moved up, in pixels, and how far they can be.
    void SetScrollOffset(int offset);
    [[nodiscard]] int GetScrollOffset() const { return scroll_offset_; }
    [[nodiscard]] int GetScrollRange() const;

    std::function<void(const CRV_VexoFileEntry*)> on_hover;  // null for none
    std::function<void(const CRV_VexoFileEntry&)> on_click, on_menu;
    // Pulled to another place on the screen.
    std::function<void(const CRV_VexoFileEntry&, const POINT& screen)> on_drop;
    std::function<void()> on_layout;  // the scroll range has changed

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnPress(const MouseAt& mouse) override;
    void OnMove(const MouseAt& mouse) override;
    void OnMenu(const MouseAt& mouse) override;
    bool OnWheel(int delta) override;
    void OnSize(int width, int height) override;
    void OnTimer() override;

private:
    [[nodiscard]] int CountColumns() const;
    [[nodiscard]] CRV_IntRect CellOf(int index) const;
    [[nodiscard]] int IndexAt(const MouseAt& mouse) const override;
    // Reads what shows now, and forgets the rest.
    void LoadVisible();
    [[nodiscard]] bool LoadThumbnail(CRV_VexoFileEntry& entry);
    void DrawThumbnail(CRV_DrawSurface& picture, const CRV_VexoFileEntry& entry,
                       const CRV_IntRect& cell) const;
    void Hover(int index);

    std::string folder_;
    FileStamp stamp_;  // of the folder as it was read
    std::vector<std::unique_ptr<CRV_VexoFileEntry>> entries_;
    std::map<const CRV_VexoFileEntry*, CRV_DrawSurface> thumbnails_;
    ResourceIcon frame_;
    int cell_size_ = 80;
    int scroll_offset_ = 0;
    int hovered_ = -1;
};
