#pragma once

#include <memory>
#include <string>
#include <vector>

#include "workspace/undo/project_state.h"

// What is needed to go on after a crash: every page as it was after the last finished step. It lies
// in the folder of the running program; a folder without a living program is a crashed session.
class SessionRecord {
public:
    explicit SessionRecord(std::string folder) : folder_(std::move(folder)) {}

    // The project is now in this state; the pages that it doesn't hold are as before. An empty
    // project isn't offered after a crash until something is done in it.
    bool Keep(const CRV_VexoDocument& document, std::shared_ptr<const ProjectState> state,
              bool offer = true);
    // Whether a crash would now bring back the last step.
    [[nodiscard]] bool IsUpToDate() const { return up_to_date_; }
    // Whether somebody has deleted what it needs.
    [[nodiscard]] bool HasLostFiles() const;
    // What it holds is no longer offered after a crash. Needs no room on the disk.
    void Withdraw();

private:
    struct Part {
        std::string name;
        std::shared_ptr<const ProjectState> state;  // its files are needed as long
    };
    bool Store(std::vector<Part> parts, bool offer);

    std::string folder_;
    std::vector<Part> parts_;  // the whole project, then pages that have changed since
    unsigned next_ = 0;
    bool up_to_date_ = true;
};

// Whether the folder holds a session that can be offered.
[[nodiscard]] bool SessionExists(const std::string& folder);
// The file of the session's project; empty for one that was never saved.
void SessionSetProject(const std::string& folder, const std::string& path);
// That file, and when the project was changed last: tells one session from another.
[[nodiscard]] std::string SessionDescribe(const std::string& folder);
// Reads the last state of a crashed session. False when any page or picture that is there couldn't
// be read; the document then holds what could be. `picture_error` gets the reason why a picture is
// missing (errno): ENOENT when it is gone for good.
[[nodiscard]] bool SessionRecover(const std::string& folder, CRV_VexoDocument& document,
                                  int* picture_error = nullptr);
