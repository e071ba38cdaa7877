#pragma once

#include <QMargins>

// The title bar and borders that the desktop puts around windows, in logical pixels. It is asked
// for them, since windows are placed before the first one shows. None without such a desktop.
[[nodiscard]] QMargins AskForFrame();
