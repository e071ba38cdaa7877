#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>

#include "toolkit/controls/menu.h"
#include "toolkit/drawing/self_drawn_control.h"
#include "workspace/mat/mat_display.h"
#include "workspace/workspace_ui.h"

struct CRV_VexoCutPathSet;

// The cutting mat in the main window: it shows the current page on the machine's mat, and hands the
// mouse and the keys to the tool in use.
class CRV_VexoControlMat : public SelfDrawnControl, public WorkspaceView {
public:
    explicit CRV_VexoControlMat(CRV_VexoWorkspaceUI& workspace);
    ~CRV_VexoControlMat() override;

    void DocumentReplaced() override;
    void FinishWork() override;
    void Refresh(unsigned parts) override;

    // False for a tool that the mat can't offer (yet).
    [[nodiscard]] bool HasTool(MatToolId tool) const { return tools_.contains(tool); }
    // What the mouse works with: the workspace's tool, or the one that a held key lends.
    [[nodiscard]] MatToolId GetToolInHand() const { return tool_; }
    // What Delete and Backspace do: away with the selected objects, or nodes in the shape tool.
    void DeleteSelection();
    // Shows what the machine will do in place of the page, until the next change.
    void ShowCutPreview(const CRV_VexoCutPathSet& set, bool with_nodes);
    // Objects that a dialog shows in green while it tries its settings; an empty list ends it.
    void ShowPreviews(std::vector<CRV_VexoObject*> objects);
    // False when the point of the screen lies beside the mat.
    [[nodiscard]] bool ScreenToMat(const POINT& screen, CRV_Point& inches) const;

protected:
    bool OnAttached() override;
    ReadyPicture PreparePicture(const CRV_IntRect& exposed) override;
    void OnSize(int width, int height) override;
    void OnPress(const MouseAt& mouse) override;
    void OnDoubleClick(const MouseAt& mouse) override;
    void OnMove(const MouseAt& mouse) override;
    void OnRelease(const MouseAt& mouse) override;
    void OnMenuPress(const MouseAt& mouse) override;
    void OnMenu(const MouseAt& mouse) override;
    void OnMouseLost() override;
    void OnKey(int key) override;
    void OnKeyReleased(int key) override;
    void OnCharacter(char32_t character) override;
    void OnFocus(bool focused) override;
    void OnTimer() override;

private:
    // To another one than the workspace's until a key is released or the drag ends.
    void SwitchTool(MatToolId tool);
    void ReturnTool() { SwitchTool(workspace_.tool); }
    [[nodiscard]] MatTool* CurrentTool() const;

    void PressTool(const MouseAt& mouse, bool twice);
    // Remembers where the mouse is, for what is drawn there.
    [[nodiscard]] MatMouse NoteMouse(const MouseAt& mouse);
    void Apply(const MatToolAnswer& answer);
    void CancelDrag();
    void Nudge(int key);

    void ShowCursor(MatCursor cursor);
    void LoadHandles();
    // The caret blinks from when it stands somewhere else.
    void FollowCaret();
    void RenderMatPicture();
    [[nodiscard]] MatShown Shown() const;

    CRV_VexoWorkspaceUI& workspace_;
    MatDragState drag_;
    std::map<MatToolId, std::unique_ptr<MatTool>> tools_;
    MatToolId tool_ = MatToolId::Selection;

    MatDisplay display_;
    bool mat_changed_ = true;
    bool showing_cut_ = false;  // in place of the page
    CRV_Point mouse_;

    std::optional<CaretLine> blinking_caret_;
    bool caret_shown_ = false;

    MatCursor cursor_ = MatCursor::None;
    PopupMenu document_menu_{MenuId::Mat}, object_menu_{MenuId::Object};
};
