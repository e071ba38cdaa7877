#pragma once

#include <optional>
#include <vector>

#include "document/object/object.h"
#include "document/outline/polygon_rows.h"
#include "foundation/box_index.h"
#include "geometry/kept_dashes.h"
#include "geometry/line_tree.h"

// An area that is taken out of a card, as for a window, or the card itself. Folds and the like end
// at its edges. The object has to stay as long.
class TakenArea {
public:
    explicit TakenArea(const CRV_VexoObject& object) : TakenArea(GetAreas(object)) {}
    TakenArea(TakenArea&&) = default;  // a copy would search the boxes of the first

    // The pieces of the line that lie outside; nothing for a line that doesn't reach in. The dashes
    // on them keep their places.
    [[nodiscard]] std::optional<SubPathList> CutOff(const CRV_VexoSubPath& line,
                                                    const LaidDashes& dashes = {}) const;
    // Those that lie inside.
    [[nodiscard]] SubPathList Keep(const CRV_VexoSubPath& line) const;
    // Where a part's lines lie. Those outside, but no further than that, count as on the edge.
    struct Sides {
        bool inside = false, on_edge = false, outside = false;
    };
    [[nodiscard]] Sides SidesOf(const CRV_VexoObject& part, double by_eye = 0) const;
    // Nothing of the line lies outside. It may run along an edge.
    [[nodiscard]] bool Covers(const CRV_VexoSubPath& line) const;
    [[nodiscard]] bool Covers(const CRV_VexoObject& part) const;

private:
    enum class Side { Outside, Edge, Inside };
    struct Stretch {
        double from, to;  // places on the line
        Side side;
    };

    [[nodiscard]] bool IsNearEdge(CRV_Point point, double distance) const;
    [[nodiscard]] Side SideOf(CRV_Point point) const;
    [[nodiscard]] bool StaysNearEdge(const Stretch& stretch, const LineTree& tree,
                                     double distance) const;
    [[nodiscard]] std::vector<Stretch> Divide(const CRV_VexoSubPath& line,
                                              const LineTree& tree) const;

    using Lines = std::vector<const CRV_VexoSubPath*>;
    [[nodiscard]] static Lines GetAreas(const CRV_VexoObject& object);
    explicit TakenArea(const Lines& lines);

    std::vector<CRV_Bounds> boxes_;  // of the lines
    BoxIndex index_;
    std::vector<LineTree> edges_;
    std::vector<PolygonRows> polygons_;
};
