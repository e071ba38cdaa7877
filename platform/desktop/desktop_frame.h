#pragma once

#include <QMargins>

// The title bar and borders that the desktop puts around windows, in logical pixels. They are
// found out early, since windows are placed before the first one shows. None without a desktop.
[[nodiscard]] QMargins AskForFrame();
// What it answered first, or once a desktop has come that starts later than the program.
[[nodiscard]] QMargins GetDesktopFrame();

class QDialog;
class QWidget;

// Marks the program in the desktop's task list, until the user comes to it.
void CallUser(const QWidget& window);
// KDE's desktop sets the mark for each window that shows and doesn't want the keys.
void TakeBackCall(const QWidget& window);
// Lets a window that shows take another size: KDE's desktop holds one that is as high as the screen
// for maximised.
void FreeSize(const QWidget& window);

// A dialog or menu that has just closed would stay on the screen during long work: without a
// compositor, the windows behind it must paint first.
void NoteClosedWindow();
void LetClosedWindowsGo();

// Runs one of Qt's own dialogs with its title bar on the screen; answers what it ended with.
int RunDialog(QDialog& dialog);
