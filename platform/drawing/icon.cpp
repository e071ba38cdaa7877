/*
 * Turns SVG resources into icons, image lists and cursors, painting each at the pixel size it is
 * needed in instead of stretching a bitmap. Icons and image lists live in handle tables until they
 * are destroyed; a cursor handle is merely the resource or system id cast to a pointer, which
 * NativeCursor resolves later. IconDrawing does the painting for both paths: DrawIconEx takes it
 * through the picture kept in the icon, and Qt's controls through an icon engine. The Native
 * functions at the end hand Qt values to other code.
 */
#include "platform/drawing/icon.h"

#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QSvgRenderer>
#include <cmath>
#include <memory>
#include <numbers>
#include <unordered_map>

#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_target.h"
#include "platform/drawing/native_drawing.h"
#include "platform/system/resource_files.h"
#include "platform/windows/handle_table.h"
#include "platform/windows/windows.h"

namespace {

constexpr double kFaded = 0.35;

QImage EmptyPicture(const QSize& pixels) {
    QImage picture(pixels, QImage::Format_ARGB32_Premultiplied);
    // The memory of a new QImage is not initialised, so it has to be cleared before anything is
    // painted over it.
    picture.fill(Qt::transparent);
    return picture;
}

// The shape of a picture in white, grown to all sides.
QImage GrownShape(const QImage& picture, double distance) {
    // The picture is drawn sixteen times, shifted along a circle in steps of 22.5 degrees.
    // Direction 0 moves it by `distance` to the right, direction 4 by the same amount down.
    // Together the copies cover the shape and a border around it.
    constexpr int kDirections = 16;
    QImage grown = EmptyPicture(picture.size());
    QPainter painter(&grown);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (int direction = 0; direction < kDirections; ++direction) {
        const double angle = direction * 2 * std::numbers::pi / kDirections;
        painter.drawImage(QPointF(std::cos(angle) * distance, std::sin(angle) * distance), picture);
    }
    // SourceIn keeps the opacity of what is already there and replaces its colour, which turns the
    // copies into one white shape.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(grown.rect(), Qt::white);
    return grown;
}

// What an icon shows, at any size.
class IconDrawing {
public:
    // Copies of an IconDrawing share the renderer. CutOut on one of them therefore changes what
    // the others show, while the rim flag belongs to each copy.
    explicit IconDrawing(const QByteArray& svg) : drawing_(std::make_shared<QSvgRenderer>(svg)) {}

    [[nodiscard]] bool IsValid() const { return drawing_->isValid(); }
    // After CutOut this is the size of the part, not of the whole drawing.
    [[nodiscard]] QSize Size() const { return drawing_->viewBox().size(); }
    // Shows only a part of the drawing.
    void CutOut(const QRect& part) { drawing_->setViewBox(part); }
    // Dark lines with a light rim stand out on any ground.
    void AddRim() { has_rim_ = true; }

    [[nodiscard]] QImage Paint(const QSize& pixels) const {
        QImage picture = EmptyPicture(pixels);
        QPainter painter(&picture);
        drawing_->render(&painter);
        if (!has_rim_) return picture;
        constexpr double kRimOpacity = 0.9;
        // Makes the rim one unit of the drawing wide at any size: a drawing 24 units wide painted
        // at 48 pixels gets a rim of 2 pixels.
        const double scale = static_cast<double>(pixels.width()) / Size().width();
        // DestinationOver puts the rim behind the lines that are already painted.
        painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
        painter.setOpacity(kRimOpacity);
        // The painter is still active on the picture, so the shape is grown from a separate copy
        // of it.
        painter.drawImage(0, 0, GrownShape(picture.copy(), scale));
        return picture;
    }

private:
    std::shared_ptr<QSvgRenderer> drawing_;
    bool has_rim_ = false;
};

// An icon painted at the size it is needed in; the last painting is kept.
struct IconPicture {
    IconDrawing drawing;
    QImage painted;

    // The reference is to the kept painting, which a later call with another size replaces. A new
    // icon holds a null image and is painted at its first use.
    const QImage& At(const QSize& pixels) {
        if (painted.size() != pixels) painted = drawing.Paint(pixels);
        return painted;
    }
};

// Lets Qt's own controls ask for the drawing at the size and scale that they have.
class DrawingIconEngine : public QIconEngine {
public:
    explicit DrawingIconEngine(IconDrawing drawing) : drawing_(std::move(drawing)) {}

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
        // The drawing is painted in device pixels and then fitted into the logical rectangle. At a
        // scale of 2 a 16 by 16 rectangle gets a picture of 32 by 32 and stays sharp.
        const double scale = painter->device()->devicePixelRatioF();
        painter->save();
        if (mode == QIcon::Disabled) painter->setOpacity(kFaded);
        painter->drawImage(rect, drawing_.Paint((QSizeF(rect.size()) * scale).toSize()));
        painter->restore();
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap result(size);
        result.fill(Qt::transparent);
        QPainter painter(&result);
        paint(&painter, QRect(QPoint(), size), mode, state);
        return result;
    }
    QSize actualSize(const QSize& size, QIcon::Mode, QIcon::State) override {
        // Keeps the proportions: a square drawing offered 32 by 16 answers 16 by 16.
        return drawing_.Size().scaled(size, Qt::KeepAspectRatio);
    }
    [[nodiscard]] QIconEngine* clone() const override {
        // The caller takes ownership of the raw pointer. The new engine shares the renderer with
        // this one.
        return std::make_unique<DrawingIconEngine>(drawing_).release();
    }

private:
    IconDrawing drawing_;
};

QIcon ToQIcon(const IconDrawing& drawing) {
    // QIcon takes over the engine and deletes it with its last copy.
    return QIcon(std::make_unique<DrawingIconEngine>(drawing).release());
}

// The size is the one given at creation; ImageList_Add does not compare new pictures with it.
struct ImageList {
    QSize size;
    std::vector<QIcon> images;
};

HandleTable<HICON, IconPicture>& Icons() {
    static HandleTable<HICON, IconPicture> table;
    return table;
}

HandleTable<HIMAGELIST, ImageList>& ImageLists() {
    static HandleTable<HIMAGELIST, ImageList> table;
    return table;
}

struct PointerShape {
    int id;
    Qt::CursorShape shape;
};

constexpr PointerShape kSystemPointers[] = {
    {IDC_ARROW, Qt::ArrowCursor},        {IDC_IBEAM, Qt::IBeamCursor},
    {IDC_WAIT, Qt::WaitCursor},          {IDC_CROSS, Qt::CrossCursor},
    {IDC_SIZENWSE, Qt::SizeFDiagCursor}, {IDC_SIZENESW, Qt::SizeBDiagCursor},
    {IDC_SIZEWE, Qt::SizeHorCursor},     {IDC_SIZENS, Qt::SizeVerCursor},
    {IDC_SIZEALL, Qt::SizeAllCursor},    {IDC_NO, Qt::ForbiddenCursor},
    {IDC_HAND, Qt::PointingHandCursor},
};

QCursor DrawnCursor(const ResourcePicture& picture) {
    QSvgRenderer drawing(ReadResourceFile(picture.file));
    const double scale = GetScreenScale();
    QPixmap pixmap(drawing.defaultSize() * scale);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    drawing.render(&painter);
    // Painting has to end before the pixmap is changed and copied into the cursor.
    painter.end();
    // The pixmap was made larger by the scale, and this ratio brings it back to its logical size
    // on the screen.
    pixmap.setDevicePixelRatio(scale);
    // X11 wants it in device pixels.
    const QPoint hot_spot =
        picture.hot_spot * (QGuiApplication::platformName() == "xcb" ? scale : 1);
    return QCursor(pixmap, hot_spot.x(), hot_spot.y());
}

}  // namespace

HICON LoadIcon(int id) {
    const ResourcePicture* picture = FindResourcePicture("ICON", id);
    if (picture == nullptr) return nullptr;
    IconDrawing drawing(ReadResourceFile(picture->file));
    if (!drawing.IsValid()) return nullptr;
    constexpr int kSmall = 24;  // larger ones bring an outline of their own
    if (drawing.Size().width() <= kSmall) drawing.AddRim();
    // Each call adds an icon of its own, to be released with DestroyIcon. The empty image makes
    // the first drawing paint it.
    return Icons().Add({std::move(drawing), QImage()});
}

bool DestroyIcon(HICON icon) {
    return Icons().Remove(icon);
}

SIZE GetIconSize(HICON handle) {
    const IconPicture* icon = Icons().Find(handle);
    if (icon == nullptr) return {};
    const QSize size = icon->drawing.Size();
    return SIZE{size.width(), size.height()};
}

bool DrawIconEx(HDC dc, int x, int y, HICON handle, int width, int height, bool faded) {
    IconPicture* icon = Icons().Find(handle);
    ContextPainter painter(dc);
    if (icon == nullptr || !painter) return false;
    const SIZE own = GetIconSize(handle);
    // Each side falls back by itself: width 0 and height 32 draw a 24 by 24 icon at 24 by 32.
    const QSize size(width > 0 ? width : own.cx, height > 0 ? height : own.cy);
    const double scale = painter->device()->devicePixelRatioF();
    painter->save();
    if (faded) painter->setOpacity(kFaded);
    // The picture is requested in device pixels and drawn into the logical rectangle, as in the
    // icon engine.
    painter->drawImage(QRect(QPoint(x, y), size), icon->At((QSizeF(size) * scale).toSize()));
    painter->restore();
    return true;
}

HCURSOR LoadCursorA(HINSTANCE, int id) {
    // Ids below IDC_ARROW are looked up among the resources only, without drawing them yet. From
    // IDC_ARROW on, NativeCursor is asked, and its blank cursor means that the id is unknown.
    const bool known =
        id < IDC_ARROW
            ? FindResourcePicture("CURSOR", id) != nullptr
            : NativeCursor(reinterpret_cast<HCURSOR>(static_cast<std::intptr_t>(id))).shape() !=
                  Qt::BlankCursor;
    return known ? reinterpret_cast<HCURSOR>(static_cast<std::intptr_t>(id)) : nullptr;
}

QCursor NativeCursor(HCURSOR cursor) {
    const int id = static_cast<int>(reinterpret_cast<std::intptr_t>(cursor));
    // The system shapes come first, so a resource with the same id would not be reached.
    for (const PointerShape& pointer : kSystemPointers)
        if (pointer.id == id) return QCursor(pointer.shape);
    // A drawn cursor is made once for each id and keeps the screen scale of that moment. Ids that
    // are not found are not remembered and are looked up again.
    static std::unordered_map<int, QCursor> drawn;
    const auto found = drawn.find(id);
    if (found != drawn.end()) return found->second;
    const ResourcePicture* picture = FindResourcePicture("CURSOR", id);
    if (picture == nullptr) return QCursor(Qt::BlankCursor);
    return drawn.emplace(id, DrawnCursor(*picture)).first->second;
}

HIMAGELIST ImageList_Create(int width, int height) {
    return ImageLists().Add({QSize(width, height), {}});
}

int ImageList_Add(HIMAGELIST handle, HBITMAP bitmap) {
    ImageList* list = ImageLists().Find(handle);
    const QPixmap picture = NativePixmap(bitmap);
    // A failure answers -1, since 0 is the index of the first image.
    if (list == nullptr || picture.isNull()) return -1;
    list->images.emplace_back(picture);
    return static_cast<int>(list->images.size()) - 1;
}

HIMAGELIST ImageList_LoadImage(int bitmap_id, int width) {
    const ResourcePicture* picture = FindResourcePicture("BITMAP", bitmap_id);
    if (picture == nullptr || width <= 0) return nullptr;
    const QByteArray strip = ReadResourceFile(picture->file);
    const QSize size = QSvgRenderer(strip).defaultSize();
    ImageList list{QSize(width, size.height()), {}};
    // Only whole images count: a strip 100 wide with images of 16 gives six, and the last 4 units
    // are left out. A strip narrower than one image gives an empty list, still with a valid
    // handle.
    for (int place = 0; (place + 1) * width <= size.width(); ++place) {
        // Each image needs a renderer of its own, because CutOut changes the view box in the
        // renderer and copies would share it.
        IconDrawing part(strip);
        part.AddRim();
        part.CutOut(QRect(place * width, 0, width, size.height()));
        list.images.push_back(ToQIcon(part));
    }
    return ImageLists().Add(std::move(list));
}

bool ImageList_Destroy(HIMAGELIST list) {
    return ImageLists().Remove(list);
}

QIcon NativeIcon(HICON handle) {
    const IconPicture* icon = Icons().Find(handle);
    // The QIcon holds a share of the renderer, so it still works after DestroyIcon.
    return icon != nullptr ? ToQIcon(icon->drawing) : QIcon();
}

std::vector<QIcon> NativeImages(HIMAGELIST handle) {
    const ImageList* list = ImageLists().Find(handle);
    // The caller gets a copy of the list, which does not show images added later.
    return list != nullptr ? list->images : std::vector<QIcon>();
}

QSize NativeImageSize(HIMAGELIST handle) {
    const ImageList* list = ImageLists().Find(handle);
    // An unknown handle gives an invalid size of -1 by -1, not 0 by 0.
    return list != nullptr ? list->size : QSize();
}
