#pragma once

#include <string>

#include "platform/desktop/shell.h"

// Opens the program's help; its path is remembered at the start.
inline bool ShowHelpFile(const std::string& path) {
    return ShellOpen(path);
}
