#include "workspace/mat/mat_cursors.h"

#include <algorithm>
#include <array>

#include "toolkit/cursor.h"
#include "toolkit/picture_ids.h"

namespace {

struct MatCursor {
    int id;  // of the system, or of the resources
    double x = 0, y = 0;
};

// By kind.
constexpr std::array<MatCursor, 26> kCursors{{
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
constexpr MatCursor kOther{CursorId::Select};

const MatCursor& CursorOf(int kind) {
    const auto index = static_cast<std::size_t>(kind);
    return index < kCursors.size() ? kCursors[index] : kOther;
}

struct ToolCursor {
    MatToolId tool;
    int kind;
};
constexpr ToolCursor kToolCursors[] = {
    {MatToolId::Shape, 2},       {MatToolId::Type, 20},   {MatToolId::VerticalType, 21},
    {MatToolId::TextOnPath, 22}, {MatToolId::ZoomIn, 23}, {MatToolId::ZoomOut, 24},
    {MatToolId::Hand, 11},       {MatToolId::Draw, 10},   {MatToolId::Eyedropper, 25},
};

}  // namespace

int CursorIdOf(int kind) {
    return CursorOf(kind).id;
}

CRV_Point CursorCorrection(int kind) {
    return {CursorOf(kind).x, CursorOf(kind).y};
}

int CursorKindOfTool(MatToolId tool) {
    const auto* const found = std::ranges::find(kToolCursors, tool, &ToolCursor::tool);
    return found == std::end(kToolCursors) ? 1 : found->kind;
}
