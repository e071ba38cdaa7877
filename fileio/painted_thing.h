#pragma once

#include <optional>
#include <string_view>

#include "document/object/object_color.h"
#include "fileio/painted_path.h"

struct CRV_Matrix3;

// A path that a drawing paints, as one sees it. The knife follows each line that shows once, and
// many programs paint it several times: a shape and then its stroke, or its shadow first. So every
// format asks the last thing whether it takes the next one, before it makes a shape of that.
//
// It does so only for a path that stands beside the last one: in the same group, or with only
// groups between that have no name. One with a name is a layer, and what stands in two layers is
// cut from two papers, or once with a knife and once with a pen. Pages of PDF and EPS files don't
// tell their layers. There all is beside, but only strokes are taken.
struct PaintedThing {
    PaintedPath path;
    std::optional<ObjectColor> fill, stroke;  // as far as they show
    bool even_odd = false;
    bool is_dashed = false;  // a fold, or a perforation
    // Of the path itself. A stroke with a name is a thing of its own, unless its shape has the
    // same: then both show one path.
    std::string_view name = {};

    // True when the next thing, which stands beside this one, has no lines of its own. This one has
    // got what it adds, and must be drawn anew.
    [[nodiscard]] bool Takes(PaintedThing& next);

    // Gives the shape its lines and colours. False when it has no lines.
    [[nodiscard]] bool DrawInto(CRV_VexoObject& shape, const CRV_Matrix3& to_units) const;

private:
    [[nodiscard]] bool IsStrokeFor(const PaintedThing& shape) const;
};
