#pragma once

#include <string>

// Hands things over to the desktop.

// Opens a web page, a letter to write (http, https, mailto) or a file or folder with the program
// that the desktop has for it. Nothing else is opened.
bool ShellOpen(const std::string& target);
// Moves a file or folder to the desktop's bin.
[[nodiscard]] bool ShellMoveToBin(const std::string& path);
// Shows the file in the desktop's file manager, or else the folder that it lies in.
bool ShellRevealFile(const std::string& path);
