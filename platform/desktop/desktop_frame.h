#pragma once

#include <QMargins>

// The title bar and borders that the desktop puts around windows, in logical pixels. It is asked
// for them, since windows are placed before the first one shows. None without such a desktop.
[[nodiscard]] QMargins AskForFrame();
// What it answered first.
[[nodiscard]] QMargins GetDesktopFrame();

class QDialog;
class QWidget;

// Lets a window that shows take another size: KDE's desktop holds one that is as high as the screen
// for maximised.
void FreeSize(const QWidget& window);

// Runs one of Qt's own dialogs with its title bar on the screen; answers what it ended with.
int RunDialog(QDialog& dialog);
