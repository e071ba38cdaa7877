#pragma once

#include <QWidget>
#include <functional>

#include "platform/windows/window_types.h"

// The Qt side of windows, for the sources of this folder only.

// The widget behind a window; null for null and unknown handles. As a parent of Qt's own dialogs
// and menus take its window().
[[nodiscard]] QWidget* NativeWidget(HWND window);

// Runs a loop of Qt's own (a menu's or a dialog's exec) and answers what it answered. Meanwhile
// the thread's queue goes on being dispatched: painting, timers, posted messages.
int RunNativeLoop(const std::function<int()>& loop);

// The user has gone over to another program: what shows now leaves the keys there.
[[nodiscard]] bool IsUserElsewhere();
void NoteUserIsBack();
// Called once, when the application is made.
void FollowUser();
