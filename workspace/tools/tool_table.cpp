#include "workspace/tools/tool_table.h"

#include <algorithm>

#include "workspace/tools/distort_tool.h"
#include "workspace/tools/draw_tool.h"
#include "workspace/tools/eyedropper_tool.h"
#include "workspace/tools/selection_tool.h"
#include "workspace/tools/shape_tool.h"
#include "workspace/tools/type_tool.h"
#include "workspace/tools/view_tools.h"

namespace {

template <class Tool>
std::unique_ptr<MatTool> Make(CRV_VexoWorkspaceUI& workspace, MatDragState& drag) {
    return std::make_unique<Tool>(workspace, drag);
}

template <MatToolId Id>
std::unique_ptr<MatTool> MakeTypeTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag) {
    return std::make_unique<TypeTool>(workspace, drag, Id);
}

constexpr unsigned kForBoth = MakesWay::ForSelection | MakesWay::ForHand;
constexpr unsigned kForSelection = MakesWay::ForSelection | MakesWay::ForSelectionOnEscape;

constexpr MatToolRow kTools[] = {
    {.id = MatToolId::Selection,
     .make = Make<SelectionTool>,
     .key = 'v',
     .name = "Selection Tool",
     .hint = 1,
     .makes_way = MakesWay::ForHand},
    {.id = MatToolId::Shape,
     .make = Make<ShapeTool>,
     .key = 'a',
     .cursor = MatCursor::Node,
     .name = "Shape Tool",
     .hint = 2,
     .sections = PropertySections::PositionAndAppearance,
     .makes_way = MakesWay::ForHand},
    {.id = MatToolId::Type,
     .make = MakeTypeTool<MatToolId::Type>,
     .key = 't',
     .cursor = MatCursor::Text,
     .name = "Type Tool",
     .hint = 4,
     .sections = PropertySections::AppearanceAndText,
     .makes_way = kForSelection,
     .types = true},
    {.id = MatToolId::VerticalType,
     .make = MakeTypeTool<MatToolId::VerticalType>,
     .cursor = MatCursor::VerticalText,
     .name = "Vertical Type Tool",
     .hint = 4,
     .sections = PropertySections::AppearanceAndText,
     .makes_way = kForSelection,
     .types = true},
    {.id = MatToolId::TextOnPath,
     .make = MakeTypeTool<MatToolId::TextOnPath>,
     .cursor = MatCursor::TextOnPath,
     .name = "Text On Path Tool",
     .hint = 8,
     .sections = PropertySections::AppearanceAndText,
     .makes_way = kForSelection,
     .types = true},
    {.id = MatToolId::TextOnCircle, .makes_way = kForSelection},
    {.id = MatToolId::ZoomIn,
     .make = Make<ZoomInTool>,
     .key = 'z',
     .cursor = MatCursor::ZoomIn,
     .name = "Zoom In Tool",
     .hint = 5,
     .makes_way = kForBoth},
    {.id = MatToolId::ZoomOut,
     .make = Make<ZoomOutTool>,
     .cursor = MatCursor::ZoomOut,
     .name = "Zoom Out Tool",
     .hint = 6,
     .makes_way = kForBoth | MakesWay::ForSelectionOnEscape},
    {.id = MatToolId::Hand,
     .make = Make<HandTool>,
     .key = 'h',
     .cursor = MatCursor::Hand,
     .name = "Hand Tool",
     .hint = 7,
     .makes_way = kForSelection},
    {.id = MatToolId::Draw,
     .make = Make<DrawTool>,
     .key = 'p',
     .cursor = MatCursor::PenStart,
     .name = "Draw Tool",
     .hint = 3},
    {.id = MatToolId::Distort,
     .make = Make<DistortTool>,
     .makes_way = MakesWay::ForSelectionOnEscape},
    {.id = MatToolId::Eyedropper,
     .make = Make<EyedropperTool>,
     .cursor = MatCursor::Eyedropper,
     .makes_way = kForSelection},
};

}  // namespace

std::span<const MatToolRow> MatTools() {
    return kTools;
}

const MatToolRow* FindMatTool(MatToolId id) {
    const auto* const found = std::ranges::find(kTools, id, &MatToolRow::id);
    return found == std::end(kTools) ? nullptr : found;
}
