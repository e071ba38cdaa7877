#pragma once

// Where the desktop enlarges everything so much that the program's dialogs no longer fit on the
// screen, asks Qt for less, as far as needed. True when that takes a new QApplication.
[[nodiscard]] bool FitScaleToScreen();
