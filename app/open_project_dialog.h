#pragma once

#include <string>

#include "platform/windows/window_types.h"

// Lets the user choose a project, first in the folder, with its picture beside the files. False
// when cancelled.
[[nodiscard]] bool ChooseProjectFileToOpen(HWND owner, const std::string& folder,
                                           std::string& path);
