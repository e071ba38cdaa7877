#pragma once

#include <string>

#include "platform/window_types.h"

// Lets the user choose a project, with its picture beside the files. False when cancelled.
[[nodiscard]] bool ChooseProjectFileToOpen(HWND owner, std::string& path);
