#pragma once

#include <vector>

#include "platform/drawing/icon.h"
#include "toolkit/gdi_canvas.h"
#include "toolkit/self_drawn_control.h"
#include "workspace/workspace_view.h"

class CRV_VexoPage;
class CRV_VexoWorkspaceUI;

// The tabs of the project's pages, above the mat. A click shows a page, dragging moves it among the
// others; each tab has a mark that deletes its page, the last button adds one.
class CRV_VexoControlPageBar : public SelfDrawnControl, public WorkspaceView {
public:
    explicit CRV_VexoControlPageBar(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoControlPageBar() override;

    void Invalidate() override;
    void Refresh(unsigned parts) override;
    void Present() override;
    void Render();
    // Right edges of the tabs as they were drawn last.
    [[nodiscard]] const std::vector<int>& GetTabEdges() const { return tab_edges_; }

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // Between which tabs a dragged page would go, and where that is on the bar.
    struct Boundary {
        int index = 0;
        int x = 0;
    };

    bool FitCanvas();
    void DrawTab(const CRV_VexoPage& page, bool current, const RECT& tab, int name_width);
    void DrawAddButton(int left);

    bool OnLeftButtonDown(int x, int y);
    bool OnDoubleClick(int x, int y);
    [[nodiscard]] bool IsOnMenu(int x, int y) const;
    // The number of tabs when x lies beyond them.
    [[nodiscard]] int TabAt(int x) const;
    [[nodiscard]] int TabLeft(int index) const;
    [[nodiscard]] Boundary BoundaryAt(int x) const;
    void DragPage(int index, int press);
    void ShowBoundary(int x);
    void ShowPageMenu();

    CRV_VexoWorkspaceUI& workspace_;
    std::vector<int> tab_edges_;
    HICON delete_icon_ = nullptr;
    HICON add_icon_ = nullptr;
    CRV_GdiCanvas canvas_;
    CRV_GdiFont font_;
};
