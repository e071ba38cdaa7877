#pragma once

#include <QMargins>

// The title bar and borders that the desktop puts around windows, in logical pixels. It is asked
// for them, since windows are placed before the first one shows. None without such a desktop.
[[nodiscard]] QMargins AskForFrame();

class QDialog;

// Runs one of Qt's own dialogs with its title bar on the screen; answers what it ended with.
int RunDialog(QDialog& dialog);
