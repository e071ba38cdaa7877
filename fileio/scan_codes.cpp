#include "fileio/scan_codes.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "document/object/group.h"
#include "fileio/object_importer.h"
#include "fileio/painted_thing.h"
#include "foundation/curve.h"
#include "foundation/matrix.h"

namespace {

bool IsBox(const CRV_VexoObject& shape) {
    constexpr std::size_t kMostNodes = 6;
    const ObjectAppearance& look = shape.appearance;
    return look.fill_type == FillType::Color && look.stroke_type == StrokeType::None &&
           look.cutdraw_type == CutDrawType::Cut && !shape.GetDashPattern() &&
           shape.sub_paths.size() == 1 && shape.sub_paths.front()->nodes.size() <= kMostNodes &&
           PaintedPath(shape).IsRectangle();
}

// Three corners of a code have a mark: a square in a ring. Nothing else is taken for one.
bool HasMarks(std::span<CRV_VexoObject* const> boxes, CRV_Point corner, double square, int across) {
    const auto is_dark = [&](int column, int row) {
        const CRV_Point centre = corner + CRV_Point(column + .5, row + .5) * square;
        return std::ranges::any_of(boxes, [&](const CRV_VexoObject* box) {
            const auto& [left, low, right, high] = box->bounds;
            return left < centre.x && centre.x < right && low < centre.y && centre.y < high;
        });
    };
    constexpr int kMark = 7, kMiddle = kMark / 2, kGap = 2;
    const auto is_mark = [&](int left, int low) {
        for (int i = 0; i < kMark * kMark; ++i) {
            const int column = i % kMark, row = i / kMark;
            const int ring = std::max(std::abs(column - kMiddle), std::abs(row - kMiddle));
            if (is_dark(left + column, low + row) != (ring != kGap)) return false;
        }
        return true;
    };
    const int far = across - kMark;
    return is_mark(0, 0) + is_mark(far, 0) + is_mark(0, far) + is_mark(far, far) == 3;
}

// The squares that a code lies on; none for all else.
struct Grid {
    CRV_Point corner;
    double square;

    [[nodiscard]] CRV_Point Snap(double x, double y) const {
        return corner +
               CRV_Point(std::round((x - corner.x) / square), std::round((y - corner.y) / square)) *
                   square;
    }
};
std::optional<Grid> FindCode(std::span<CRV_VexoObject* const> boxes) {
    constexpr int kLeastAcross = 21, kMostAcross = 177, kStep = 4;
    constexpr double kNear = .05;  // of a square
    if (boxes.empty()) return {};
    CRV_Bounds all = boxes.front()->bounds;
    for (const CRV_VexoObject* const box : boxes) BoundsExtend(all, box->bounds);
    for (int across = kLeastAcross; across <= kMostAcross; across += kStep) {
        const Grid grid{{all.min_x, all.min_y}, all.Width() / across};
        const double near = kNear * grid.square;
        const auto is_on_grid = [&](const CRV_VexoObject* box) {
            const auto& [left, low, right, high] = box->bounds;
            return VectorLength(grid.Snap(left, low) - CRV_Point(left, low)) < near &&
                   VectorLength(grid.Snap(right, high) - CRV_Point(right, high)) < near;
        };
        if (std::abs(all.Height() - all.Width()) < near && std::ranges::all_of(boxes, is_on_grid))
            return HasMarks(boxes, grid.corner, grid.square, across) ? std::optional(grid)
                                                                     : std::nullopt;
    }
    return {};
}

// The first one gets the lines of all, without the gaps that rounded numbers leave.
unsigned Join(CRV_VexoObjectGroup& group, std::span<CRV_VexoObject* const> boxes,
              const Grid& grid) {
    CRV_VexoObject& code = *boxes.front();
    PaintedThing thing{.fill = code.appearance.fill_color};
    for (const CRV_VexoObject* const box : boxes) {
        const auto& [left, low, right, high] = box->bounds;
        thing.path.MoveTo(grid.Snap(left, low));
        thing.path.LineTo(grid.Snap(right, low));
        thing.path.LineTo(grid.Snap(right, high));
        thing.path.LineTo(grid.Snap(left, high));
        thing.path.Close();
    }
    for (CRV_VexoObject* const box : boxes.subspan(1)) {
        std::unique_ptr<CRV_VexoObject> removed;
        group.RemoveChild(box, &removed);
    }
    return thing.DrawInto(code, {}) ? JoinFilledStrokes(code, true) : 0;
}

}  // namespace

unsigned JoinScanCodes(CRV_VexoObjectGroup& drawing) {
    unsigned notes = 0;
    std::vector<CRV_VexoObject*> boxes;  // that stand side by side in one colour
    const auto end_boxes = [&] {
        if (const std::optional<Grid> grid = FindCode(boxes)) notes |= Join(drawing, boxes, *grid);
        boxes.clear();
    };
    const std::vector<CRV_VexoObject*> members(drawing.children.begin(), drawing.children.end());
    for (CRV_VexoObject* const member : members) {
        const bool is_box = IsBox(*member);
        if (!boxes.empty() &&
            (!is_box || member->appearance.fill_color != boxes.front()->appearance.fill_color))
            end_boxes();
        if (is_box) boxes.push_back(member);
        if (member->IsGroup()) notes |= JoinScanCodes(static_cast<CRV_VexoObjectGroup&>(*member));
    }
    end_boxes();
    return notes;
}
