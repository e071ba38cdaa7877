#pragma once

#include <QImage>
#include <QPainter>
#include <QPrinter>
#include <QRect>
#include <memory>

#include "platform/windows/window_types.h"

struct _cairo_surface;

// What a device context's handle stands for: where it draws and with what.
struct DeviceContext {
    // One of these holds the pixels; a context in memory has none until a bitmap is selected.
    QImage* image = nullptr;            // someone else's
    _cairo_surface* surface = nullptr;  // with `view` over its pixels
    QImage view;
    HBITMAP bitmap = nullptr;
    std::unique_ptr<QPrinter> printer;
    std::unique_ptr<QPainter> page;  // of the printer, while a document is being printed
    int page_count = 0;

    QRect area;        // part of the image that the context covers; empty: all
    double scale = 1;  // of bitmaps made to go with this context

    HPEN pen = nullptr;
    HBRUSH brush = nullptr;
    HFONT font = nullptr;
    COLORREF text_color = 0;
    COLORREF background = 0xFFFFFF;
    int background_mode = 2;
    int raster_operation = 13;
    int stretch_mode = 3;
    POINT brush_origin;
    POINT position;
};

[[nodiscard]] HDC AddDeviceContext(DeviceContext context);
// Null for null and unknown handles.
[[nodiscard]] DeviceContext* FindDeviceContext(HDC dc);

// Paints on a context, in its coordinates, as long as the object lives. False when there is nothing
// to paint on.
class ContextPainter {
public:
    explicit ContextPainter(HDC dc);
    ~ContextPainter();
    ContextPainter(const ContextPainter&) = delete;
    ContextPainter& operator=(const ContextPainter&) = delete;

    explicit operator bool() const { return painter_ != nullptr; }
    QPainter* operator->() const { return painter_; }
    QPainter& operator*() const { return *painter_; }
    DeviceContext& context() const { return *context_; }

private:
    DeviceContext* context_;
    QPainter own_;
    QPainter* painter_ = nullptr;  // own_, or the printer's page
};

// The picture that a context shows, the right way up, with its device pixel ratio; `offset` gets
// the place of the context's (0, 0) in it.
[[nodiscard]] QImage ContextImage(const DeviceContext& context, QPoint& offset);
