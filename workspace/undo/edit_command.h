#pragma once

#include <functional>
#include <memory>
#include <string>

#include "workspace/undo/undo.h"

class CRV_VexoPage;
class CRV_VexoWorkspaceUI;

// Runs one change of the document as one undo step: ends unfinished work, keeps the state before,
// changes, shows the page again, and keeps the step if `change` has changed anything. Answers
// whether it has. Nothing happens without a current page.
//
//   WorkspaceCommandStep(workspace, "Group", [](CRV_VexoPage& page) {
//       PageGroupSelection(page, false);
//   });
//
// A dialog runs inside `change`; after Cancel it has just changed nothing. Flags are UndoFlags.
bool WorkspaceCommandStep(CRV_VexoWorkspaceUI& workspace, const std::string& label,
                          const std::function<void(CRV_VexoPage&)>& change,
                          unsigned flags = UndoFlags::CurrentPage);

// A step whose dialog shows its changes on the mat at once. When `ask` answers false the page comes
// back as it was.
bool WorkspaceTryStep(CRV_VexoWorkspaceUI& workspace, const std::string& label,
                      const std::function<bool(CRV_VexoPage&)>& ask);

// The same in two parts, for a drag of the mouse and the like. The first keeps the state before and
// sets VexoModificationCounter to 0; the second makes it a step if the counter has moved, and
// answers whether it has. Nothing sets it to 0 in between: what is no edit goes into
// UncountedEdits, and a part of the step compares it with what it was before that part. To drop a
// step, destroy it.
[[nodiscard]] std::unique_ptr<CRV_UndoAction_Vexo> WorkspaceBeginStep(
    CRV_VexoWorkspaceUI& workspace, const std::string& label,
    unsigned flags = UndoFlags::CurrentPage);
bool WorkspaceEndStep(CRV_VexoWorkspaceUI& workspace, std::unique_ptr<CRV_UndoAction_Vexo> step);
// Brings the page back as it was when the step began, in place of ending it. False when that can't
// be read: then the step still has to end.
[[nodiscard]] bool WorkspaceUndoStep(CRV_VexoWorkspaceUI& workspace,
                                     const CRV_UndoAction_Vexo& step);

// A step that is made click by click, and can be taken back so until it ends.
class StepOfClicks {
public:
    virtual void TakeBackClick() = 0;
    virtual void BringBackClick() = 0;
    [[nodiscard]] virtual bool CanBringBackClick() const = 0;
    [[nodiscard]] virtual const std::string& GetStepLabel() const = 0;

protected:
    ~StepOfClicks() = default;
};

// While a path is being drawn, these two go through its clicks.
void WorkspaceUndo(CRV_VexoWorkspaceUI& workspace);
void WorkspaceRedo(CRV_VexoWorkspaceUI& workspace);
// What they would work on, for the Edit menu; null when there is nothing.
[[nodiscard]] const std::string* WorkspaceGetUndoLabel(const CRV_VexoWorkspaceUI& workspace);
[[nodiscard]] const std::string* WorkspaceGetRedoLabel(const CRV_VexoWorkspaceUI& workspace);
