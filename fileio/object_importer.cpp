#include "fileio/object_importer.h"

#include <algorithm>
#include <span>

#include "document/object/group.h"
#include "fileio/scan_codes.h"
#include "foundation/curve.h"
#include "geometry/join_strokes.h"

namespace {

constexpr double kNear = 0.01;

// Whether the line runs to the second of three nodes and straight back.
bool IsSpike(std::span<const CRV_VexoPathNode, 3> nodes) {
    constexpr double kShortest = 2;
    const CRV_Point from = nodes[0].Position(), tip = nodes[1].Position(), to = nodes[2].Position();
    return std::ranges::none_of(nodes, &CRV_VexoPathNode::IsControl) &&
           std::min(VectorLength(from - tip), VectorLength(to - tip)) > kShortest &&
           std::min(PointSegmentDistance(tip, to, from), PointSegmentDistance(tip, from, to)) <
               kNear;
}

}  // namespace

void LeaveOutSpikes(CRV_VexoObject& shape) {
    for (const auto& line : shape.sub_paths) {
        std::vector<CRV_VexoPathNode> nodes;
        for (const CRV_VexoPathNode& node : line->nodes) {
            nodes.push_back(node);
            while (nodes.size() > 2 && IsSpike(std::span(nodes).last<3>())) {
                nodes.erase(nodes.end() - 2);
                if (VectorLength(nodes.back().Position() - nodes.end()[-2].Position()) < kNear)
                    nodes.pop_back();
            }
        }
        // What is nothing but a line stays one.
        if (nodes.size() > 2) line->nodes.swap(nodes);
    }
}

unsigned JoinFilledStrokes(CRV_VexoObject& shape, bool joins_touching) {
    const bool is_code = StraightenScanCode(shape);
    const JoinResult result = JoinStrokes(shape.sub_paths, joins_touching || is_code);
    if (result == JoinResult::TooMuchWork || result == JoinResult::DoesntClose)
        return ImportNotes::CrossingStrokes;
    return 0;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporter::FinishDrawing(
    std::unique_ptr<CRV_VexoObjectGroup> drawing) {
    if (!drawing || drawing->children.empty()) return nullptr;
    drawing->UpdateGeometry();
    const CRV_Bounds box = drawing->bounds;
    drawing->ShiftAndFlipNodes(box.min_x, box.max_x, box.min_y, box.max_y, true);
    return drawing;
}
