#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>

#include "toolkit/control.h"
#include "workspace/mat/mat_display.h"
#include "workspace/workspace_ui.h"

struct CRV_VexoCutPathSet;

// The cutting mat in the main window: it shows the current page on the machine's mat, and hands the
// mouse and the keys to the tool in use.
class CRV_VexoControlMat : public CRV_Control, public WorkspaceView {
public:
    explicit CRV_VexoControlMat(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoControlMat() override;

    void DocumentReplaced() override;
    void FinishWork() override;
    void Refresh(unsigned parts) override;

    // The keys go to the mat: after a choice beside it the user goes on there.
    void TakeFocus() { SetFocus(GetHandle()); }
    // False for a tool that the mat can't offer (yet).
    [[nodiscard]] bool HasTool(MatToolId tool) const { return tools_.contains(tool); }
    // What Delete and Backspace do: away with the selected objects, or nodes in the shape tool.
    void DeleteSelection();
    // Shows what the machine will do in place of the page, until the next change. Bit 0 of the
    // flags shows the nodes too.
    void ShowCutPreview(const CRV_VexoCutPathSet& set, unsigned flags);
    // Objects that a dialog shows in green while it tries its settings; an empty list ends it.
    void ShowPreviews(std::vector<CRV_VexoObject*> objects);
    // False when the point of the screen lies beside the mat.
    [[nodiscard]] bool ScreenToMat(const POINT& screen, CRV_Point& inches) const;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void FollowSize(int width, int height);
    void SwitchTool(MatToolId tool);
    // Until a key is released or the drag ends.
    void BorrowTool(MatToolId tool);
    void ReturnTool();
    [[nodiscard]] MatTool* CurrentTool() const;

    bool OnMouse(UINT message, WPARAM keys, LPARAM place);
    [[nodiscard]] MatMouse MouseAt(LPARAM place, WPARAM keys);
    void Apply(const MatToolAnswer& answer);
    void CancelDrag();
    bool OnKeyDown(int key);
    bool OnCharacter(int character);
    void Nudge(int key);
    void OnRightButtonDown(LPARAM place, WPARAM keys);
    void ShowContextMenu();

    void SetCursorKind(int kind);
    void LoadHandles();
    void Paint();
    void RenderMatPicture();
    [[nodiscard]] MatShown Shown() const;

    CRV_VexoWorkspaceUI& workspace_;
    MatDragState drag_;
    std::map<MatToolId, std::unique_ptr<MatTool>> tools_;
    MatToolId tool_ = MatToolId::Selection;  // what the canvas has been switched to
    std::optional<MatToolId> lender_;        // comes back after a borrowed tool

    MatDisplay display_;
    bool mat_changed_ = true;
    bool showing_cut_ = false;  // in place of the page
    CRV_Point mouse_;

    int cursor_kind_ = 0;
    std::map<int, HCURSOR> cursors_;
    HMENU document_menu_ = nullptr, object_menu_ = nullptr;
};
