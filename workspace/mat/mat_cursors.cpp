#include "workspace/mat/mat_cursors.h"

#include <array>

#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/picture_ids.h"

namespace {

struct Picture {
    int id;  // of the system, or of the resources
    double x = 0, y = 0;
};

// In the order of MatCursor.
constexpr std::array<Picture, 26> kCursors{{
    {Cursors::Arrow},
    {CursorId::Select},
    {CursorId::Node},
    {CursorId::NodeSegment},
    {CursorId::NodePoint},
    {CursorId::Pen, 6, 1},
    {CursorId::PenAdd, 6, 1},
    {CursorId::PenRemove, 6, 1},
    {CursorId::PenContinue, 6, 1},
    {CursorId::PenClose, 6, 1},
    {CursorId::PenStart, 6, 1},
    {CursorId::Hand},
    {CursorId::HandClosed},
    {Cursors::SizeAll},
    {Cursors::SizeDown},
    {Cursors::SizeAcross},
    {Cursors::SizeFalling},
    {Cursors::SizeRising},
    {Cursors::Text},
    {Cursors::Text},
    {CursorId::Text, 8, 8},
    {CursorId::TextVertical, 8, 8},
    {CursorId::TextPath, 8, 8},
    {CursorId::ZoomIn},
    {CursorId::ZoomOut},
    {CursorId::Eyedropper, -16, 4},
}};
constexpr Picture kOther{CursorId::Select};

const Picture& PictureOf(MatCursor cursor) {
    const auto index = static_cast<std::size_t>(cursor);
    return index < kCursors.size() ? kCursors[index] : kOther;
}

}  // namespace

int CursorIdOf(MatCursor cursor) {
    return PictureOf(cursor).id;
}

CRV_Point CursorCorrection(MatCursor cursor) {
    return {PictureOf(cursor).x, PictureOf(cursor).y};
}
