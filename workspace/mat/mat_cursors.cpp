#include "workspace/mat/mat_cursors.h"

#include <algorithm>
#include <array>

#include "platform/windows/windows.h"

namespace {

struct MatCursor {
    int id;  // of the system, or of the resources
    double x = 0, y = 0;
};

// By kind.
constexpr std::array<MatCursor, 26> kCursors{{
    {IDC_ARROW}, {106},         {330},        {331},        {332},          {333, 6, 1},
    {334, 6, 1}, {337, 6, 1},   {335, 6, 1},  {336, 6, 1},  {338, 6, 1},    {290},
    {378},       {IDC_SIZEALL}, {IDC_SIZENS}, {IDC_SIZEWE}, {IDC_SIZENWSE}, {IDC_SIZENESW},
    {IDC_IBEAM}, {IDC_IBEAM},   {108, 8, 8},  {109, 8, 8},  {339, 8, 8},    {291},
    {292},       {496, -16, 4},
}};
constexpr MatCursor kOther{106};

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

HCURSOR LoadMatCursor(int kind) {
    return LoadCursorA(nullptr, CursorOf(kind).id);
}

CRV_Point CursorCorrection(int kind) {
    return {CursorOf(kind).x, CursorOf(kind).y};
}

int CursorKindOfTool(MatToolId tool) {
    const auto* const found = std::ranges::find(kToolCursors, tool, &ToolCursor::tool);
    return found == std::end(kToolCursors) ? 1 : found->kind;
}
