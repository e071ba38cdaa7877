#pragma once

#include <optional>
#include <string_view>

#include "document/object/object_color.h"
#include "fileio/painted_dashes.h"
#include "fileio/painted_path.h"
#include "foundation/point.h"

struct CRV_Matrix3;

// A path that a drawing paints, and what the drawing says of it. The knife follows what one sees,
// each line once, but many programs paint a shape in several steps: its shadow first, then itself,
// then its stroke. So every format asks the last thing whether it takes the next one, before it
// makes a shape of that.
//
// It asks only for a path that stands beside the last one: in the same group, or with only groups
// between that have no name. One with a name is a layer, and what stands in two layers is cut from
// two papers, or once with a knife and once with a pen. Pages of PDF and EPS files don't tell their
// layers: there all is beside, and two shapes with the same lines stay two.
struct PaintedThing {
    PaintedPath path = {};
    std::optional<ObjectColor> fill = {}, stroke = {};  // as far as they show
    bool even_odd = false;
    double stroke_width = 0;             // in the units of the path; 0 where it isn't known
    PaintedDashes dashes = {};           // of the stroke, in the same
    double inch = InternalUnitsPerInch;  // in the same
    bool is_clear = false;               // what lies below shines through
    // The drawing says one colour, so that a stroke of the same can't be seen on it. Half of a
    // stroke shows through a clear fill.
    bool hides_strokes = false;
    bool is_special = false;  // dashed, or to be drawn with a pen: it is cut for itself
    bool knows_layers = false;
    // Of the path itself. A stroke with a name is a thing of its own, unless its shape has the
    // same: then both show one path.
    std::string_view name = {};
    bool has_own_name = false;     // that the maker gave it: it may be all that a layer holds
    bool is_seen_through = false;  // a clip or a mask, whose outline it has
    bool is_faded = false;         // where it ends can't be told from its own lines

    // On top of what it has. The line is dashed only where all strokes on it are.
    void AddStroke(ObjectColor color, const PaintedDashes& stroke_dashes);

    // What shows of it where only the inside of another path does. Many programs colour a shape
    // by a rectangle around it. Anything else stays whole: false.
    [[nodiscard]] bool ShowsThrough(const PaintedPath& clip, const CRV_Bounds& box,
                                    bool by_even_odd);
    // True for a code to scan that was written in strokes, and is filled now.
    [[nodiscard]] bool FillsCode();

    // True when the next thing, which stands beside this one, has no lines of its own. This one has
    // got what it adds, and must be drawn anew.
    [[nodiscard]] bool Takes(PaintedThing& next);

    // Gives the shape its lines and colours. False when it has no lines.
    [[nodiscard]] bool DrawInto(CRV_VexoObject& shape, const CRV_Matrix3& to_units) const;
    void ColorShape(CRV_VexoObject& shape) const;

    // Its lines show nothing, and are cut only because they are around it.
    [[nodiscard]] bool IsOnlyFilled() const { return fill && !stroke && !is_special; }
    // Once it takes nothing more: strokes that run into each other are one area. Of what is seen
    // through a clip also those that only touch are.
    [[nodiscard]] bool IsOneArea() const;

private:
    [[nodiscard]] bool IsStrokeFor(const PaintedThing& shape) const;
    [[nodiscard]] bool IsBorderInside(const PaintedThing& shape) const;
};
