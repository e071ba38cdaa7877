#pragma once

#include <optional>
#include <vector>

#include "document/object/object.h"
#include "document/outline/polygon_rows.h"
#include "geometry/kept_dashes.h"
#include "geometry/line_tree.h"

// An area that is taken out of a card, as for a window. Folds and the like end at its edges. The
// object has to stay as long.
class TakenArea {
public:
    explicit TakenArea(const CRV_VexoObject& object);

    // The pieces of the line that lie outside; nothing for a line that doesn't reach in. The dashes
    // on them keep their places.
    [[nodiscard]] std::optional<SubPathList> CutOff(const CRV_VexoSubPath& line,
                                                    const LaidDashes& dashes = {}) const;
    // Nothing of the line lies outside. It may run along an edge.
    [[nodiscard]] bool Covers(const CRV_VexoSubPath& line) const;
    [[nodiscard]] bool Covers(const CRV_VexoObject& part) const;

private:
    enum class Side { Outside, Edge, Inside };
    struct Stretch {
        double from, to;  // places on the line
        Side side;
    };

    [[nodiscard]] Side SideOf(CRV_Point point) const;
    [[nodiscard]] std::vector<Stretch> Divide(const CRV_VexoSubPath& line,
                                              const LineTree& tree) const;

    std::vector<LineTree> edges_;
    std::vector<PolygonRows> polygons_;
};
