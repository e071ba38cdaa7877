#pragma once

#include <string>

#include "toolkit/windows/window_ref.h"

class CRV_FtdiDll;

// What the support needs to know of the user's computer: its system, memory, screens and disks, and
// every way to a cutting machine that it finds.
[[nodiscard]] std::string MakeSystemReport(WindowRef main_window, CRV_FtdiDll& driver);
// Replaces the file at the path; false when that fails.
[[nodiscard]] bool WriteSystemReport(const std::string& path, WindowRef main_window);
