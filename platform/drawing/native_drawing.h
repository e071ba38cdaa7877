#pragma once

#include <QCursor>
#include <QFont>
#include <QIcon>
#include <QImage>
#include <QMenuBar>
#include <QPixmap>
#include <QRect>
#include <vector>

#include "platform/windows/window_types.h"

// The Qt side of fonts, pictures, contexts and menus, for the windows of this folder only.

// Draws into an image that someone else keeps (it must outlive the context, with its device pixel
// ratio set). `area` is the part that drawing may touch, in logical pixels of the image; its top
// left corner is the context's (0, 0). DeleteDC ends it.
[[nodiscard]] HDC CreateImageDC(QImage& image, const QRect& area);

// Empty answers for null and unknown handles.
[[nodiscard]] QFont NativeFont(HFONT font);
[[nodiscard]] QIcon NativeIcon(HICON icon);
[[nodiscard]] QCursor NativeCursor(HCURSOR cursor);
[[nodiscard]] QPixmap NativePixmap(HBITMAP bitmap);
[[nodiscard]] QColor NativeBrushColor(HBRUSH brush);
[[nodiscard]] std::vector<QIcon> NativeImages(HIMAGELIST list);
[[nodiscard]] QSize NativeImageSize(HIMAGELIST list);

// Fills a window's menu bar; its menus follow later changes of the menu by themselves when they
// open. Commands go to the owner as WM_COMMAND. Call it again when the bar's own items changed.
void ShowMenuBar(QMenuBar& bar, HMENU menu, HWND owner);
