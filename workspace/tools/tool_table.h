#pragma once

#include <memory>
#include <optional>
#include <span>

#include "workspace/tools/mat_tool.h"
#include "workspace/workspace_ui.h"

// When a tool makes way for another one.
namespace MakesWay {
enum : unsigned {
    ForSelection = 1,          // while Ctrl is held
    ForHand = 2,               // while Space is held
    ForSelectionOnEscape = 4,  // for good
};
}

// What the program knows about a tool of the mat, besides what it does.
struct MatToolRow {
    MatToolId id;
    // None for a tool that the program doesn't have (yet); its button is grey.
    std::unique_ptr<MatTool> (*make)(CRV_VexoWorkspaceUI& workspace, MatDragState& drag) = nullptr;
    char key = 0;  // chooses it, unless letters are being typed
    MatCursor cursor = MatCursor::Select;
    const char* name = "";                       // in the status bar
    int hint = 0;                                // the page of the hints panel; 0: none
    std::optional<PropertySections> sections{};  // of the properties panel; none: as before
    unsigned makes_way = 0;                      // bits of MakesWay
    bool types = false;                          // letters are text
};

[[nodiscard]] std::span<const MatToolRow> MatTools();
// Null for a number that no tool has.
[[nodiscard]] const MatToolRow* FindMatTool(MatToolId id);
