#pragma once

#include <optional>
#include <vector>

#include "toolkit/drawing/gdi_canvas.h"
#include "toolkit/drawing/resource_icon.h"
#include "toolkit/drawing/self_drawn_control.h"
#include "workspace/workspace_view.h"

class CRV_VexoPage;
class CRV_VexoWorkspaceUI;

// The tabs of the project's pages, above the mat. A click shows a page, dragging moves it among the
// others; each tab has a mark that deletes its page, the last button adds one. With more pages than
// fit, the bar shows those around the current one.
class CRV_VexoControlPageBar : public SelfDrawnControl, public WorkspaceView {
public:
    explicit CRV_VexoControlPageBar(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoControlPageBar() override;

    void Refresh(unsigned parts) override;
    // Right edges of the tabs as they were drawn last.
    [[nodiscard]] const std::vector<int>& GetTabEdges() const { return tab_edges_; }

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnPress(const MouseAt& mouse) override;
    void OnDoubleClick(const MouseAt& mouse) override;

private:
    // Between which tabs a dragged page would go, and where that is on the bar.
    struct Boundary {
        int index = 0;
        int x = 0;
    };

    void PlaceTabs(int width);
    void DrawTab(CRV_DrawSurface& picture, const CRV_VexoPage& page, bool current, const RECT& tab);
    void DrawAddButton(CRV_DrawSurface& picture, int left);

    [[nodiscard]] bool IsOnMenu(const MouseAt& mouse) const;
    // The number of tabs when x lies beyond them.
    [[nodiscard]] int TabAt(int x) const;
    [[nodiscard]] int TabLeft(int index) const;
    [[nodiscard]] Boundary BoundaryAt(int x) const;
    void DragPage(int index, int press);
    // Brings the tabs in that lie beyond the edge where the mouse is.
    void PullTabs(int x);
    void ShowPageMenu();

    CRV_VexoWorkspaceUI& workspace_;
    int start_ = 0;  // of the first tab; below 0 where it is out of sight
    std::vector<int> tab_edges_;
    int add_left_ = 0;
    bool is_held_ = false;                // a tab, which then stays under the mouse
    std::optional<Boundary> drop_place_;  // while a page is dragged
    ResourceIcon delete_icon_;
    ResourceIcon add_icon_;
    CRV_GdiFont font_;
};
