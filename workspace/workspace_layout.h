#pragma once

#include <span>
#include <string>

#include "document/project/document.h"
#include "foundation/point.h"

class CRV_RegistryKey;

// Where a window of the workspace stands, in pixels of the screen.
struct WindowPlace {
    int x = 0, y = 0, width = 0, height = 0;
    bool visible = false;

    [[nodiscard]] CRV_IntRect Rect() const { return {x, y, x + width, y + height}; }
    bool operator==(const WindowPlace&) const = default;
};

// An arrangement of the main window and its panels that the user has saved under a name.
struct WorkspaceLayout {
    std::string name = "My Workspace";
    MatUnits units = MatUnits::Inches;
    MatOrientation orientation = MatOrientation::Vertical;
    int mat_width = 1200, mat_height = 1200;  // hundredths of an inch
    WindowPlace main_window, tools, properties, layers, shapes, font_table, personal_library, hints;
    bool valid = false;

    bool operator==(const WorkspaceLayout&) const = default;
};

void WorkspaceLayoutWriteRegistry(const WorkspaceLayout& layout, int index, CRV_RegistryKey& key);
[[nodiscard]] WorkspaceLayout WorkspaceLayoutReadRegistry(int index, CRV_RegistryKey& key);

// The same arrangement on these screens. When they have less room than its windows take, what
// stands along the edges keeps its size, and what is between shrinks.
[[nodiscard]] WorkspaceLayout WorkspaceLayoutFit(WorkspaceLayout layout,
                                                 std::span<const CRV_IntRect> screens);
