#include "platform/drawing/device_context.h"

#include <cairo.h>

#include <QGuiApplication>
#include <QPageLayout>
#include <QScreen>
#include <algorithm>
#include <utility>

#include "platform/drawing/drawing_objects.h"
#include "platform/drawing/drawing_target.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/handle_table.h"

namespace {

HandleTable<HDC, DeviceContext>& Contexts() {
    static HandleTable<HDC, DeviceContext> table;
    return table;
}

QImage* TargetImage(DeviceContext& context) {
    if (context.image != nullptr) return context.image;
    if (context.surface != nullptr) return &context.view;
    DrawingBitmap* bitmap = FindDrawing<DrawingBitmap>(context.bitmap);
    return bitmap != nullptr ? &bitmap->image : nullptr;
}

int PrinterCaps(QPrinter& printer, int index) {
    const QRect paper = printer.pageLayout().fullRectPixels(printer.resolution());
    const QRect printable = printer.pageLayout().paintRectPixels(printer.resolution());
    switch (index) {
        case HORZRES:
            return printable.width();
        case VERTRES:
            return printable.height();
        case BITSPIXEL:
            return 24;
        case LOGPIXELSX:
        case LOGPIXELSY:
            return printer.resolution();
        case PHYSICALWIDTH:
            return paper.width();
        case PHYSICALHEIGHT:
            return paper.height();
        case PHYSICALOFFSETX:
            return printable.left();
        case PHYSICALOFFSETY:
            return printable.top();
        default:
            return 0;
    }
}

int ScreenCaps(int index) {
    const QScreen* screen = qGuiApp != nullptr ? QGuiApplication::primaryScreen() : nullptr;
    switch (index) {
        case HORZRES:
            return screen != nullptr ? screen->geometry().width() : 0;
        case VERTRES:
            return screen != nullptr ? screen->geometry().height() : 0;
        case BITSPIXEL:
            return screen != nullptr ? screen->depth() : 32;
        case LOGPIXELSX:
        case LOGPIXELSY:
            return 96;
        default:
            return 0;
    }
}

template <typename Handle>
HGDIOBJ Exchange(Handle& member, HGDIOBJ object) {
    return std::exchange(member, static_cast<Handle>(object));
}

}  // namespace

double GetScreenScale() {
    return qGuiApp != nullptr ? qGuiApp->devicePixelRatio() : 1.0;
}

HDC AddDeviceContext(DeviceContext context) {
    context.pen = static_cast<HPEN>(GetStockObject(BLACK_PEN));
    context.brush = static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
    context.font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    return Contexts().Add(std::move(context));
}

DeviceContext* FindDeviceContext(HDC dc) {
    return Contexts().Find(dc);
}

HDC CreateCompatibleDC(HDC dc) {
    DeviceContext context;
    const DeviceContext* model = FindDeviceContext(dc);
    context.scale = model != nullptr ? model->scale : GetScreenScale();
    return AddDeviceContext(std::move(context));
}

HDC CreateImageDC(QImage& image, const QRect& area) {
    DeviceContext context;
    context.image = &image;
    context.area = area;
    context.scale = image.devicePixelRatio();
    return AddDeviceContext(std::move(context));
}

HDC CreateSurfaceDC(cairo_surface_t* surface) {
    if (surface == nullptr || cairo_surface_get_type(surface) != CAIRO_SURFACE_TYPE_IMAGE)
        return nullptr;
    const cairo_format_t format = cairo_image_surface_get_format(surface);
    if (format != CAIRO_FORMAT_RGB24 && format != CAIRO_FORMAT_ARGB32) return nullptr;
    cairo_surface_flush(surface);
    DeviceContext context;
    context.surface = surface;
    context.view = QImage(
        cairo_image_surface_get_data(surface), cairo_image_surface_get_width(surface),
        cairo_image_surface_get_height(surface), cairo_image_surface_get_stride(surface),
        format == CAIRO_FORMAT_RGB24 ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    if (context.view.isNull()) return nullptr;
    double scale_x = 1;
    double scale_y = 1;
    cairo_surface_get_device_scale(surface, &scale_x, &scale_y);
    context.view.setDevicePixelRatio(scale_x);
    context.scale = scale_x;
    return AddDeviceContext(std::move(context));
}

bool DeleteDC(HDC dc) {
    return Contexts().Remove(dc);
}

int GetDeviceCaps(HDC dc, int index) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context != nullptr && context->printer != nullptr)
        return PrinterCaps(*context->printer, index);
    return ScreenCaps(index);
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ object) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr) return nullptr;
    const DrawingObject* drawing = FindDrawingObject(object);
    // Taking the last bitmap back leaves a context in memory as it began, with none.
    if (object == nullptr) return Exchange(context->bitmap, nullptr);
    if (drawing == nullptr) return nullptr;
    if (std::holds_alternative<DrawingPen>(*drawing)) return Exchange(context->pen, object);
    if (std::holds_alternative<DrawingBrush>(*drawing)) return Exchange(context->brush, object);
    if (std::holds_alternative<DrawingFont>(*drawing)) return Exchange(context->font, object);
    if (context->image != nullptr || context->surface != nullptr || context->printer != nullptr)
        return nullptr;
    return Exchange(context->bitmap, object);
}

HGDIOBJ GetCurrentObject(HDC dc, UINT type) {
    const DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr) return nullptr;
    switch (type) {
        case OBJ_PEN:
            return context->pen;
        case OBJ_BRUSH:
            return context->brush;
        case OBJ_FONT:
            return context->font;
        case OBJ_BITMAP:
            return context->bitmap;
        default:
            return nullptr;
    }
}

COLORREF SetTextColor(HDC dc, COLORREF color) {
    DeviceContext* context = FindDeviceContext(dc);
    return context != nullptr ? std::exchange(context->text_color, color) : 0;
}

COLORREF SetBkColor(HDC dc, COLORREF color) {
    DeviceContext* context = FindDeviceContext(dc);
    return context != nullptr ? std::exchange(context->background, color) : 0;
}

int SetBkMode(HDC dc, int mode) {
    DeviceContext* context = FindDeviceContext(dc);
    return context != nullptr ? std::exchange(context->background_mode, mode) : 0;
}

int SetROP2(HDC dc, int mode) {
    DeviceContext* context = FindDeviceContext(dc);
    return context != nullptr ? std::exchange(context->raster_operation, mode) : 0;
}

int SetStretchBltMode(HDC dc, int mode) {
    DeviceContext* context = FindDeviceContext(dc);
    return context != nullptr ? std::exchange(context->stretch_mode, mode) : 0;
}

bool SetBrushOrgEx(HDC dc, int x, int y, POINT* previous) {
    DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr) return false;
    const POINT old = std::exchange(context->brush_origin, POINT{x, y});
    if (previous != nullptr) *previous = old;
    return true;
}

ContextPainter::ContextPainter(HDC dc) : context_(FindDeviceContext(dc)) {
    if (context_ == nullptr) return;
    if (context_->printer != nullptr) {
        painter_ = context_->page.get();
        return;
    }
    QImage* image = TargetImage(*context_);
    if (image == nullptr || image->isNull()) return;
    if (context_->surface != nullptr) cairo_surface_flush(context_->surface);
    if (!own_.begin(image)) return;
    painter_ = &own_;
    const DrawingBitmap* bitmap = FindDrawing<DrawingBitmap>(context_->bitmap);
    if (bitmap != nullptr && bitmap->bottom_up) {
        own_.translate(0, image->height() / image->devicePixelRatio());
        own_.scale(1, -1);
    }
    if (!context_->area.isEmpty()) {
        own_.setClipRect(context_->area);
        own_.translate(context_->area.topLeft());
    }
}

ContextPainter::~ContextPainter() {
    if (painter_ != &own_) return;
    own_.end();
    if (context_->surface != nullptr) cairo_surface_mark_dirty(context_->surface);
}

QImage ContextImage(const DeviceContext& context, QPoint& offset) {
    offset = context.area.isEmpty() ? QPoint() : context.area.topLeft();
    if (context.image != nullptr) return *context.image;
    if (context.surface != nullptr) {
        cairo_surface_flush(context.surface);
        return context.view;
    }
    const DrawingBitmap* bitmap = FindDrawing<DrawingBitmap>(context.bitmap);
    return bitmap != nullptr ? bitmap->Upright() : QImage();
}
