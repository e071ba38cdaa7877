#pragma once

#include <QColor>
#include <QFont>
#include <QImage>
#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "platform/drawing/font.h"
#include "platform/windows/window_types.h"

// What the handles of pens, brushes, fonts and bitmaps stand for.

struct DrawingPen {
    int style = 0;
    int width = 1;
    QColor color;
};

struct DrawingBrush {
    std::optional<QColor> color;  // none: paints nothing
};

struct DrawingFont {
    LOGFONT description;
    QFont font;
};

// The image lies over `bits` where the program reaches the bytes. The first row in memory is then
// the bottom one of a bottom-up bitmap.
struct DrawingBitmap {
    QImage image;
    std::vector<std::uint8_t> bits;
    int bits_per_pixel = 32;
    bool bottom_up = false;

    // The picture the right way up.
    [[nodiscard]] QImage Upright() const { return bottom_up ? image.mirrored() : image; }
};

using DrawingObject = std::variant<DrawingPen, DrawingBrush, DrawingFont, DrawingBitmap>;

// Keeps the object until DeleteObject and answers its handle.
[[nodiscard]] HGDIOBJ AddDrawingObject(DrawingObject object);
// Null for null and unknown handles.
[[nodiscard]] DrawingObject* FindDrawingObject(HGDIOBJ handle);

template <typename T>
[[nodiscard]] T* FindDrawing(HGDIOBJ handle) {
    DrawingObject* object = FindDrawingObject(handle);
    return object != nullptr ? std::get_if<T>(object) : nullptr;
}

[[nodiscard]] inline QColor ToQColor(COLORREF color) {
    return QColor(static_cast<int>(color & 0xff), static_cast<int>((color >> 8) & 0xff),
                  static_cast<int>((color >> 16) & 0xff));
}
[[nodiscard]] inline COLORREF ToColorRef(const QColor& color) {
    return RGB(color.red(), color.green(), color.blue());
}
