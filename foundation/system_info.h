#pragma once

#include <string>

// The machine in the words and numbers of the system report.

// "Debian GNU/Linux 12 (bookworm), Linux 6.1.0-18-amd64, 64", with a line end.
[[nodiscard]] std::string GetWindowsVersionName();
// The version of the system's kernel; 0 when it can't be asked.
[[nodiscard]] int GetWindowsMajorVersion();
[[nodiscard]] int GetWindowsMinorVersion();
[[nodiscard]] int GetProcessorCount();
// 0 for 32-bit Intel, 5 and 12 for ARM with 32 and 64 bits, 6 for Itanium, 9 for x86-64, 65535 for
// any other.
[[nodiscard]] int GetProcessorArchitecture();
[[nodiscard]] int GetCpuSpeedMhz();
// Whether the system has 64 bits.
[[nodiscard]] bool IsWindows64Bit();
