#pragma once

#include <memory>
#include <string>
#include <vector>

#include "document/project/project_xml_context.h"

class CRV_VexoDocument;

// Tells states of the project apart: two equal revisions are the same work.
struct DocumentRevision {
    unsigned step = 0;   // goes back with undo
    unsigned loose = 0;  // changes that no undo takes back

    bool operator==(const DocumentRevision&) const = default;
};

// The project, or one page of it, as it was at one moment, in a file of its own.
struct ProjectSnapshot {
    std::string path;
    bool whole = false;  // all pages
    int page_id = 0;     // of the one page
    bool written = false;
    SideFileShares side_files;  // pictures that the file names

    [[nodiscard]] bool Write(CRV_VexoDocument& document);
    [[nodiscard]] bool Read(CRV_VexoDocument& document) const;
};

namespace UndoFlags {
enum : unsigned {
    CurrentPage = 0,
    WholeDocument = 1,  // for steps that change the list of pages, or more than one of them
};
}

// Something that the user did and can take back: the project before and after it. Its files go with
// it.
class CRV_UndoAction_Vexo {
public:
    CRV_UndoAction_Vexo(CRV_VexoDocument& document, const std::string& folder, std::string label,
                        unsigned flags);
    ~CRV_UndoAction_Vexo();
    CRV_UndoAction_Vexo(const CRV_UndoAction_Vexo&) = delete;
    CRV_UndoAction_Vexo& operator=(const CRV_UndoAction_Vexo&) = delete;

    // A failure makes the step one that can't be taken back.
    bool SaveUndoSnapshot();
    [[nodiscard]] bool SaveRedoSnapshot();
    // False when the state couldn't be brought back; the project is as before then.
    [[nodiscard]] bool Undo() { return before.Read(document_); }
    [[nodiscard]] bool Redo() { return after.Read(document_); }

    std::string label;  // as the Edit menu shows it
    ProjectSnapshot before, after;

private:
    CRV_VexoDocument& document_;
};

// What is needed to go on after a crash: every page as it was after the last finished step. It lies
// in the folder of the running program; a folder without a living program is a crashed session.
class SessionRecord {
public:
    explicit SessionRecord(std::string folder) : folder_(std::move(folder)) {}

    // The project is now as in the snapshot; the pages that it doesn't hold are as before.
    bool Keep(const ProjectSnapshot& snapshot);
    // The project has become another one. An empty one isn't offered after a crash until something
    // is done in it.
    bool KeepAll(CRV_VexoDocument& document, bool empty);

private:
    struct Part {
        std::string name;
        bool whole;
        int page_id;
        SideFileShares side_files;
    };
    bool Store(std::vector<Part> parts, bool offer);
    [[nodiscard]] std::string NextName();

    std::string folder_;
    std::vector<Part> parts_;  // the whole project, then pages that have changed since
    unsigned next_ = 0;
};

// Whether the folder holds a session that can be offered.
[[nodiscard]] bool SessionExists(const std::string& folder);
// Reads the last state of a crashed session. False when any page of it couldn't be read; the
// document then holds what could be.
[[nodiscard]] bool SessionRecover(const std::string& folder, CRV_VexoDocument& document);

// The history of the open project.
class CRV_UndoManager_Vexo {
public:
    // The folder of this running program; created when missing.
    explicit CRV_UndoManager_Vexo(std::string folder);

    // Drops what was undone, and the oldest steps beyond the maximum.
    void Push(std::unique_ptr<CRV_UndoAction_Vexo> action);
    [[nodiscard]] bool CanUndo() const { return position_ > 0; }
    [[nodiscard]] bool CanRedo() const { return position_ < steps_.size(); }
    // False when nothing could be taken back, or brought back. Steps that can't be reached any more
    // are no longer offered.
    bool Undo();
    bool Redo();
    void Clear();
    // The project has become another one, or something has changed without a step.
    bool KeepForRecovery(CRV_VexoDocument& document) { return session_.KeepAll(document, false); }
    // A new, empty project.
    void StartRecord(CRV_VexoDocument& document) { session_.KeepAll(document, true); }

    // The labels of the Edit menu; null when there is no such step.
    [[nodiscard]] const std::string* GetUndoLabel() const;
    [[nodiscard]] const std::string* GetRedoLabel() const;
    [[nodiscard]] std::size_t GetCount() const { return steps_.size(); }
    [[nodiscard]] std::size_t GetPosition() const { return position_; }
    void SetMaximum(std::size_t maximum) { maximum_ = maximum; }
    [[nodiscard]] const std::string& GetFolder() const { return folder_; }

    [[nodiscard]] DocumentRevision GetRevision() const { return revision_; }
    [[nodiscard]] bool HasUnsavedChanges() const { return revision_ != saved_; }
    void MarkSaved() { saved_ = revision_; }
    // A change that makes no undo step: what is hidden or locked, the notes.
    void MarkChanged() { ++revision_.loose; }

private:
    struct Step {
        std::unique_ptr<CRV_UndoAction_Vexo> action;
        unsigned before, after;  // revisions
    };

    std::string folder_;
    std::vector<Step> steps_;
    std::size_t position_ = 0;  // how many of them are in effect
    std::size_t maximum_ = 25;
    DocumentRevision revision_, saved_;
    unsigned last_revision_ = 0;
    SessionRecord session_;
};
