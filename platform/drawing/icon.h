#pragma once

#include "platform/windows/window_types.h"

// Icons of the resources are drawings: they are sharp at every size and scale.

// An icon by its number; null when there is none.
[[nodiscard]] HICON LoadIcon(int id);
bool DestroyIcon(HICON icon);
// Its own size.
[[nodiscard]] SIZE GetIconSize(HICON icon);
// With a width or height of 0 the icon keeps its own. What can't be chosen has a faded icon.
bool DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, bool faded = false);

// Pictures of one size for the rows of lists and trees and the buttons of toolbars.
[[nodiscard]] HIMAGELIST ImageList_Create(int width, int height);
// The same with a picture, in a copy.
int ImageList_Add(HIMAGELIST list, HBITMAP picture);
// Cuts a strip of the resources into pictures of that width; null when it is missing.
[[nodiscard]] HIMAGELIST ImageList_LoadImage(int bitmap_id, int width);
bool ImageList_Destroy(HIMAGELIST list);
