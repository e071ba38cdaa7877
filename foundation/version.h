#pragma once

#include <string>

// The program's version, as the user, the update check and project files are told it.
inline constexpr int kVersionMajor = 3;
inline constexpr int kVersionMinor = 44;

// "3.044"
[[nodiscard]] std::string VersionText();
