#pragma once

#include <string>

#include "toolkit/windows/window_ref.h"

// Lets the user choose a picture file; empty when there is none.
[[nodiscard]] std::string ChooseImageFile(WindowRef owner);
// Why the file has just not been taken as a picture: the number of a text that tells it.
[[nodiscard]] int ImageFailureText(const std::string& path);
