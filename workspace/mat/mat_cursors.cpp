/*
 * Looks up the number of a cursor by using the MatCursor value as an index into a table, so the
 * two orders must stay in step.
 */
#include "workspace/mat/mat_cursors.h"

#include <array>

#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/picture_ids.h"

namespace {

// In the order of MatCursor.
constexpr std::array<int, 26> kCursors{
    Cursors::Arrow,        CursorId::Select,       CursorId::Node,     CursorId::NodeSegment,
    CursorId::NodePoint,   CursorId::Pen,          CursorId::PenAdd,   CursorId::PenRemove,
    CursorId::PenContinue, CursorId::PenClose,     CursorId::PenStart, CursorId::Hand,
    CursorId::HandClosed,  Cursors::SizeAll,       Cursors::SizeDown,  Cursors::SizeAcross,
    Cursors::SizeFalling,  Cursors::SizeRising,    Cursors::Text,      Cursors::Text,
    CursorId::Text,        CursorId::TextVertical, CursorId::TextPath, CursorId::ZoomIn,
    CursorId::ZoomOut,     CursorId::Eyedropper,
};

}  // namespace

int CursorIdOf(MatCursor cursor) {
    const auto index = static_cast<std::size_t>(cursor);
    // A value beyond the table, or a negative one, which turns huge as size_t, gets the selection
    // cursor instead of a read outside the array.
    return index < kCursors.size() ? kCursors[index] : CursorId::Select;
}
