#include "platform/drawing/bitmap.h"

#include <cmath>
#include <cstdlib>

#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_objects.h"
#include "platform/drawing/drawing_target.h"
#include "platform/drawing/native_drawing.h"

namespace {

constexpr int kMostPixelsAcross = 32767;

bool SizeFits(int width, int height) {
    return width > 0 && height > 0 && width <= kMostPixelsAcross && height <= kMostPixelsAcross;
}

HBITMAP AddBitmap(DrawingBitmap bitmap) {
    return static_cast<HBITMAP>(AddDrawingObject(std::move(bitmap)));
}

// The picture as Qt holds it, in a copy.
QImage ToImage(const PixelRows& rows) {
    const bool alpha = rows.bits_per_pixel == 32;
    const QImage view(rows.pixels, rows.width, rows.height, rows.row_bytes,
                      alpha ? QImage::Format_RGBA8888 : QImage::Format_RGB888);
    return rows.bottom_up ? view.mirrored() : view;
}

}  // namespace

HBITMAP CreateDIBSection(HDC, const BITMAPINFOHEADER& header, std::uint8_t** bits) {
    const int height = std::abs(header.biHeight);
    if (!SizeFits(header.biWidth, height)) return nullptr;
    if (header.biBitCount != 24 && header.biBitCount != 32) return nullptr;
    const int row = (header.biWidth * header.biBitCount + 31) / 32 * 4;
    DrawingBitmap bitmap;
    bitmap.bits.resize(static_cast<std::size_t>(row) * static_cast<std::size_t>(height));
    bitmap.image = QImage(bitmap.bits.data(), header.biWidth, height, row,
                          header.biBitCount == 24 ? QImage::Format_BGR888 : QImage::Format_RGB32);
    bitmap.bits_per_pixel = header.biBitCount;
    bitmap.bottom_up = header.biHeight > 0;
    if (bits != nullptr) *bits = bitmap.bits.data();
    return AddBitmap(std::move(bitmap));
}

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height) {
    const DeviceContext* context = FindDeviceContext(dc);
    const double scale = context != nullptr ? context->scale : GetScreenScale();
    const int pixel_width = static_cast<int>(std::ceil(width * scale));
    const int pixel_height = static_cast<int>(std::ceil(height * scale));
    if (!SizeFits(pixel_width, pixel_height)) return nullptr;
    DrawingBitmap bitmap;
    bitmap.image = QImage(pixel_width, pixel_height, QImage::Format_RGB32);
    if (bitmap.image.isNull()) return nullptr;
    bitmap.image.fill(Qt::black);
    bitmap.image.setDevicePixelRatio(scale);
    return AddBitmap(std::move(bitmap));
}

HBITMAP CreateMonochromeBitmap(int width, int height) {
    if (!SizeFits(width, height)) return nullptr;
    DrawingBitmap bitmap;
    bitmap.image = QImage(width, height, QImage::Format_Mono);
    bitmap.image.fill(0);
    bitmap.bits_per_pixel = 1;
    return AddBitmap(std::move(bitmap));
}

bool GetObjectA(HBITMAP handle, BITMAP& out) {
    DrawingBitmap* bitmap = FindDrawing<DrawingBitmap>(handle);
    if (bitmap == nullptr) return false;
    const double scale = bitmap->image.devicePixelRatio();
    out.bmWidth = static_cast<LONG>(bitmap->image.width() / scale);
    out.bmHeight = static_cast<LONG>(bitmap->image.height() / scale);
    out.bmWidthBytes = static_cast<LONG>(bitmap->image.bytesPerLine());
    out.bmBitsPixel = static_cast<WORD>(bitmap->bits_per_pixel);
    out.bmBits = bitmap->bits.empty() ? nullptr : bitmap->bits.data();
    return true;
}

bool DrawPixels(HDC dc, int x, int y, const PixelRows& rows, bool blend) {
    if (rows.pixels == nullptr || rows.width <= 0 || rows.height <= 0) return false;
    ContextPainter painter(dc);
    if (!painter) return false;
    QImage image = ToImage(rows);
    // Without blending the colours count whatever the alpha is.
    if (!blend && rows.bits_per_pixel == 32) image.reinterpretAsFormat(QImage::Format_RGBX8888);
    painter->drawImage(QPoint(x, y), image);
    return true;
}

QPixmap NativePixmap(HBITMAP handle) {
    const DrawingBitmap* bitmap = FindDrawing<DrawingBitmap>(handle);
    return bitmap != nullptr ? QPixmap::fromImage(bitmap->Upright().copy()) : QPixmap();
}

QColor NativeBrushColor(HBRUSH handle) {
    const DrawingBrush* brush = FindDrawing<DrawingBrush>(handle);
    return brush != nullptr && brush->color ? *brush->color : QColor();
}
