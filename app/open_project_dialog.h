#pragma once

#include <string>

#include "toolkit/windows/window_ref.h"

// Lets the user choose a project, first in the folder, with its picture beside the files. False
// when cancelled.
[[nodiscard]] bool ChooseProjectFileToOpen(WindowRef owner, const std::string& folder,
                                           std::string& path);
