#pragma once

#include <string>

#include "platform/desktop/shell.h"

// Opens the program's help; its path is remembered at the start.
inline bool ShowHelpFile(const std::string& path) {
    return ShellOpen(path);
}

// Opens a web page in the desktop's browser.
inline bool OpenWebPage(const std::string& address) {
    return ShellOpen(address);
}
