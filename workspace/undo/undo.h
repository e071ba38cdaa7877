#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "workspace/text/typing.h"
#include "workspace/undo/project_state.h"
#include "workspace/undo/session_record.h"

class CRV_VexoDocument;

// Tells states of the project apart: two equal revisions are the same work.
struct DocumentRevision {
    unsigned step = 0;   // goes back with undo
    unsigned loose = 0;  // changes that no undo takes back

    bool operator==(const DocumentRevision&) const = default;
};

namespace UndoFlags {
enum : unsigned {
    CurrentPage = 0,
    WholeDocument = 1,  // for steps that change the list of pages, or more than one of them
    Nudge = 2,          // several of the same objects in a row are one step
    Typing = 4,         // in one text; in a full history neighbours become one step
};
}

// Something that the user did and can take back: the project before and after it.
class CRV_UndoAction_Vexo {
public:
    CRV_UndoAction_Vexo(CRV_VexoDocument& document, const std::string& folder, std::string label,
                        unsigned flags);

    // A failure makes the step one that can't be taken back.
    bool SaveUndoSnapshot();
    [[nodiscard]] bool SaveRedoSnapshot();
    // Whether the next step goes on with what this one did to the same objects: UndoFlags::Nudge
    // or UndoFlags::Typing.
    [[nodiscard]] bool IsContinuedBy(const CRV_UndoAction_Vexo& next, unsigned what) const;
    [[nodiscard]] bool IsTyping() const { return (flags_ & UndoFlags::Typing) != 0; }
    // Whether a text comes back that the step before has emptied.
    [[nodiscard]] bool FillsEmptiedText() const;
    [[nodiscard]] CRV_VexoDocument& Document() const { return document_; }

    std::string label;  // as the Edit menu shows it
    std::shared_ptr<const ProjectState> before, after;
    // Where letters were written before and after it, for UndoFlags::Typing.
    TextCaret caret_before, caret_after;

private:
    CRV_VexoDocument& document_;
    std::string undo_path_, redo_path_;  // how the names of its files begin
    unsigned flags_;
};

// The history of the open project.
class CRV_UndoManager_Vexo {
public:
    // The folder of this running program; created when missing.
    explicit CRV_UndoManager_Vexo(std::string folder);

    // Drops what was undone, and the oldest steps beyond the maximum.
    void Push(std::unique_ptr<CRV_UndoAction_Vexo> action);
    [[nodiscard]] bool CanUndo() const { return position_ > 0; }
    [[nodiscard]] bool CanRedo() const { return position_ < steps_.size(); }
    // Give the layers that took the place of others; none when nothing could be taken back, or
    // brought back. Steps that can't be reached any more are no longer offered.
    std::optional<ExchangedLayers> Undo();
    std::optional<ExchangedLayers> Redo();
    void Clear();
    // Where the letters stood that Undo takes back, or Redo brings back; null for other steps.
    [[nodiscard]] const TextCaret* GetUndoCaret() const;
    [[nodiscard]] const TextCaret* GetRedoCaret() const;
    // The last step, when it was typing and the same is selected since; null otherwise.
    [[nodiscard]] const CRV_UndoAction_Vexo* GetLastTyping() const;

    // The project has become another one, or something has changed without a step.
    bool KeepForRecovery(CRV_VexoDocument& document) { return KeepSession(document, true); }
    // Whether somebody has deleted its files, as programs do that tidy up.
    [[nodiscard]] bool HasLostFiles() const { return session_.HasLostFiles(); }
    // After that, with its folder made anew: earlier steps are lost, later ones aren't.
    void StartAnew(CRV_VexoDocument& document);
    // A new, empty project. It isn't offered after a crash until something is done in it.
    void StartRecord(CRV_VexoDocument& document) { KeepSession(document, true, false); }
    // False while a crash would bring back something older than the last step.
    [[nodiscard]] bool CanRecover() const { return session_.IsUpToDate(); }

    // The labels of the Edit menu; null when there is no such step.
    [[nodiscard]] const std::string* GetUndoLabel() const;
    [[nodiscard]] const std::string* GetRedoLabel() const;
    [[nodiscard]] std::size_t GetCount() const { return steps_.size(); }
    [[nodiscard]] std::size_t GetPosition() const { return position_; }
    [[nodiscard]] const std::string& GetFolder() const { return folder_; }

    [[nodiscard]] DocumentRevision GetRevision() const { return revision_; }
    // Whether the step that led to this revision has not been taken back, however long ago.
    [[nodiscard]] bool IsInEffect(unsigned step) const;
    [[nodiscard]] bool HasUnsavedChanges() const { return revision_ != saved_; }
    // An older state that a crash would bring back is worth nothing any more.
    void MarkSaved();
    // A change that makes no undo step: what is hidden or locked, the notes.
    void MarkChanged() { ++revision_.loose; }

private:
    struct Step {
        std::unique_ptr<CRV_UndoAction_Vexo> action;
        unsigned before, after;  // revisions
    };

    void RenewState(CRV_UndoAction_Vexo& action, std::shared_ptr<const ProjectState>& state);
    // The same for a text that was emptied and filled again. The state in between lacks it, so the
    // one beyond is renewed as long as the text is there.
    void RenewTextIn(CRV_UndoAction_Vexo& action, std::shared_ptr<const ProjectState>& state);
    void JoinSteps(std::size_t first);
    void KeepWithinMaximum();
    bool KeepSession(CRV_VexoDocument& document, bool whole, bool offer = true);

    std::string folder_;
    std::vector<Step> steps_;
    std::size_t position_ = 0;  // how many of them are in effect
    bool goes_on_ = false;      // nothing has happened since the last step
    DocumentRevision revision_, saved_;
    unsigned last_revision_ = 0;
    std::vector<unsigned> in_effect_{0};  // the steps of the revisions up to the present one
    SessionRecord session_;
};
