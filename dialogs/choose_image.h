#pragma once

#include <string>

#include "toolkit/windows/window_ref.h"

// Lets the user choose a picture file; empty when there is none.
[[nodiscard]] std::string ChooseImageFile(WindowRef owner);
