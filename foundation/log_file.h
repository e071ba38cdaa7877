#pragma once

#include <string>

// The start-up log, which the user asks for when something is wrong. It is written line by line,
// so that it still tells the last step after a crash.

// Starts an empty log file.
[[nodiscard]] bool LogFileInit(const std::string& path);
// What is written from then on goes nowhere.
void LogFileEnd();
// Adds a line; does nothing while no log file has been started or when it has been deleted.
[[gnu::format(printf, 1, 2)]] void LogFileWrite(const char* format, ...);
