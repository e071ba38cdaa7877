#pragma once

#include <vector>

#include "platform/windows/windows.h"

// Holds back the user's input to the program's top-level windows while a message, a file dialog or
// a modal dialog runs, and puts every window back as it was. Windows made meanwhile aren't touched.
class ThreadWindowsDisabler {
public:
    enum class Windows { All, OwnedByOwner };

    // Without an owner nothing is disabled.
    explicit ThreadWindowsDisabler(HWND owner, Windows which = Windows::All);
    ~ThreadWindowsDisabler();
    ThreadWindowsDisabler(const ThreadWindowsDisabler&) = delete;
    ThreadWindowsDisabler& operator=(const ThreadWindowsDisabler&) = delete;

private:
    std::vector<HWND> disabled_;
};
