#pragma once

#include <QRect>

class QScreen;

// What the desktop's bars leave of a monitor, in logical pixels.
[[nodiscard]] QRect GetFreeArea(const QScreen& screen);
