#include <QPainterPath>
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_objects.h"
#include "platform/drawing/drawing_target.h"

namespace {

QRect ToQRect(const RECT& rect) {
    return QRect(rect.left, rect.top, std::max(rect.right - rect.left, 0),
                 std::max(rect.bottom - rect.top, 0));
}

// Lines of the other operations are drawn by turning or mixing what is there.
QPainter::CompositionMode LineMode(int raster_operation) {
    switch (raster_operation) {
        case R2_NOT:
            return QPainter::RasterOp_NotDestination;
        case R2_NOTXORPEN:
            return QPainter::RasterOp_NotSourceXorDestination;
        default:
            return QPainter::CompositionMode_SourceOver;
    }
}

// The pixels of a thin line from one point up to but without the other.
template <typename Put>
void EachLinePixel(POINT from, POINT to, Put put) {
    const int dx = to.x - from.x;
    const int dy = to.y - from.y;
    const int steps = std::max(std::abs(dx), std::abs(dy));
    for (int i = 0; i < steps; ++i) {
        const double part = static_cast<double>(i) / steps;
        put(from.x + static_cast<int>(std::lround(dx * part)),
            from.y + static_cast<int>(std::lround(dy * part)));
    }
}

void DrawThinLine(ContextPainter& painter, const DrawingPen& pen, POINT from, POINT to) {
    if (pen.style == PS_SOLID && (from.x == to.x || from.y == to.y)) {
        const bool back = to.x < from.x || to.y < from.y;
        const int length = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
        const int shift = back ? length - 1 : 0;
        const QRect line = from.y == to.y ? QRect(from.x - shift, from.y, length, 1)
                                          : QRect(from.x, from.y - shift, 1, length);
        if (length > 0) painter->fillRect(line, pen.color);
        return;
    }
    int count = 0;
    EachLinePixel(from, to, [&](int x, int y) {
        if (pen.style != PS_DOT || count % 6 < 3) painter->fillRect(x, y, 1, 1, pen.color);
        ++count;
    });
}

QPen ToQPen(const DrawingPen& pen) {
    if (pen.style == PS_NULL) return QPen(Qt::NoPen);
    QPen result(pen.color, pen.width);
    result.setCapStyle(Qt::RoundCap);
    result.setJoinStyle(Qt::MiterJoin);
    if (pen.style == PS_DOT) result.setStyle(Qt::DotLine);
    return result;
}

// The pixels of a picture that a rectangle of its context covers.
QRect CoveredPixels(const QImage& image, QPoint offset, const QRect& rect) {
    const double scale = image.devicePixelRatio();
    return QRectF((rect.x() + offset.x()) * scale, (rect.y() + offset.y()) * scale,
                  rect.width() * scale, rect.height() * scale)
        .toAlignedRect();
}

bool CopyPicture(HDC target, const QRect& to, HDC source, const QRect& from, bool average) {
    const DeviceContext* source_context = FindDeviceContext(source);
    const DeviceContext* target_context = FindDeviceContext(target);
    if (source_context == nullptr || target_context == nullptr) return false;
    if (to.isEmpty() || from.isEmpty()) return false;
    QPoint offset;
    QImage picture = ContextImage(*source_context, offset);
    if (picture.isNull()) return false;
    QRect pixels = CoveredPixels(picture, offset, from);

    const bool printing = target_context->printer != nullptr;
    double target_scale = 1;
    bool same_pixels = false;
    if (!printing) {
        QPoint unused;
        const QImage below = ContextImage(*target_context, unused);
        target_scale = below.devicePixelRatio();
        same_pixels = below.constBits() == picture.constBits();
    }
    const QSize size(std::max(1, static_cast<int>(std::lround(to.width() * target_scale))),
                     std::max(1, static_cast<int>(std::lround(to.height() * target_scale))));
    // A copy of its own keeps the picture whole while it is drawn over or stretched.
    if (same_pixels || size != pixels.size()) {
        picture = picture.copy(pixels);
        pixels = picture.rect();
    }
    if (size != pixels.size()) {
        picture = picture.scaled(size, Qt::IgnoreAspectRatio,
                                 average ? Qt::SmoothTransformation : Qt::FastTransformation);
        pixels = picture.rect();
    }
    ContextPainter painter(target);
    if (!painter) return false;
    painter->save();
    if (!printing) painter->setCompositionMode(QPainter::CompositionMode_Source);
    painter->drawImage(QRectF(to), picture, QRectF(pixels));
    painter->restore();
    return true;
}

}  // namespace

bool MoveToEx(HDC dc, int x, int y, POINT* previous) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr) return false;
    const POINT old = std::exchange(context->position, POINT{x, y});
    if (previous != nullptr) *previous = old;
    return true;
}

bool LineTo(HDC dc, int x, int y) {
    ContextPainter painter(dc);
    if (!painter) return false;
    DeviceContext& context = painter.context();
    const POINT from = std::exchange(context.position, POINT{x, y});
    const DrawingPen* pen = FindDrawing<DrawingPen>(context.pen);
    if (pen == nullptr || pen->style == PS_NULL) return true;
    painter->save();
    painter->setCompositionMode(LineMode(context.raster_operation));
    if (pen->width <= 1) {
        DrawThinLine(painter, *pen, from, POINT{x, y});
    } else {
        // Turned pixels must be whole ones, or drawing twice would leave traces.
        painter->setRenderHint(QPainter::Antialiasing, context.raster_operation == R2_COPYPEN);
        painter->setPen(ToQPen(*pen));
        painter->drawLine(QPointF(from.x + 0.5, from.y + 0.5), QPointF(x + 0.5, y + 0.5));
    }
    painter->restore();
    return true;
}

bool Rectangle(HDC dc, int left, int top, int right, int bottom) {
    ContextPainter painter(dc);
    if (!painter) return false;
    const DeviceContext& context = painter.context();
    const QRect rect(left, top, right - left, bottom - top);
    const DrawingBrush* brush = FindDrawing<DrawingBrush>(context.brush);
    if (brush != nullptr && brush->color) painter->fillRect(rect, *brush->color);
    const DrawingPen* pen = FindDrawing<DrawingPen>(context.pen);
    if (pen == nullptr || pen->style == PS_NULL) return true;
    const int width = pen->width;
    QPainterPath frame;
    frame.addRect(rect);
    frame.addRect(rect.adjusted(width, width, -width, -width));
    painter->fillPath(frame, pen->color);
    return true;
}

bool FillRect(HDC dc, const RECT& rect, HBRUSH brush) {
    const DrawingBrush* fill = FindDrawing<DrawingBrush>(brush);
    ContextPainter painter(dc);
    if (!painter || fill == nullptr) return false;
    if (fill->color) painter->fillRect(ToQRect(rect), *fill->color);
    return true;
}

bool FrameRect(HDC dc, const RECT& rect, HBRUSH brush) {
    const DrawingBrush* fill = FindDrawing<DrawingBrush>(brush);
    ContextPainter painter(dc);
    if (!painter || fill == nullptr) return false;
    const QRect frame = ToQRect(rect);
    if (!fill->color || frame.isEmpty()) return true;
    painter->fillRect(frame.x(), frame.y(), frame.width(), 1, *fill->color);
    painter->fillRect(frame.x(), frame.bottom(), frame.width(), 1, *fill->color);
    painter->fillRect(frame.x(), frame.y(), 1, frame.height(), *fill->color);
    painter->fillRect(frame.right(), frame.y(), 1, frame.height(), *fill->color);
    return true;
}

bool DrawFocusRect(HDC dc, const RECT& rect) {
    ContextPainter painter(dc);
    if (!painter) return false;
    const QRect frame = ToQRect(rect);
    if (frame.isEmpty()) return true;
    painter->save();
    painter->setCompositionMode(QPainter::RasterOp_NotDestination);
    const auto dot = [&](int x, int y) {
        if ((x + y) % 2 == 0) painter->fillRect(x, y, 1, 1, Qt::black);
    };
    for (int x = frame.left(); x <= frame.right(); ++x) {
        dot(x, frame.top());
        if (frame.height() > 1) dot(x, frame.bottom());
    }
    for (int y = frame.top() + 1; y < frame.bottom(); ++y) {
        dot(frame.left(), y);
        if (frame.width() > 1) dot(frame.right(), y);
    }
    painter->restore();
    return true;
}

bool BitBlt(HDC target, int x, int y, int width, int height, HDC source, int source_x, int source_y,
            DWORD operation) {
    if (operation != SRCCOPY) return false;
    return CopyPicture(target, QRect(x, y, width, height), source,
                       QRect(source_x, source_y, width, height), true);
}

bool StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int source_x,
                int source_y, int source_width, int source_height, DWORD operation) {
    const DeviceContext* context = FindDeviceContext(target);
    if (operation != SRCCOPY || context == nullptr) return false;
    return CopyPicture(target, QRect(x, y, width, height), source,
                       QRect(source_x, source_y, source_width, source_height),
                       context->stretch_mode == HALFTONE);
}
