#pragma once

#include <optional>

#include "fileio/painted_dashes.h"
#include "foundation/matrix.h"
#include "postscript/graphics/color.h"
#include "postscript/graphics/path.h"
#include "postscript/language/object.h"

// False, and the matrix as it was, only where none undoes it, however small it scales.
[[nodiscard]] bool PsInvert(CRV_Matrix3& matrix);

// What a program sets before it paints, as it is at first.
struct PsSettings {
    CRV_Matrix3 ctm;
    // The current point, where it lies on the page.
    CRV_Point point;
    PsColor color;
    // A name, or an array that begins with one; null for gray.
    PsObject color_space;
    double line_width = 1;
    PaintedDashes dashes;
    double dash_offset = 0;  // where in them a line begins
    std::int32_t line_cap = 0;
    std::int32_t line_join = 0;
    double miter_limit = 10;
    double flatness = 1;
    bool stroke_adjust = false;
};

struct PsGState : PsSettings {
    explicit PsGState(PsBudget& budget) : path(budget) {}

    PsPath path;
    // Drawing programs have a colour of its own for fills.
    PsColor fill_color;
    // That the painter keeps until the graphics are restored.
    std::size_t clips = 0, clip_bytes = 0;
    // Made by `save`: its `restore` ends it.
    bool begins_save = false;

    [[nodiscard]] CRV_Point OnPage(CRV_Point user) const { return MatrixTransformPoint(ctm, user); }
    // From the current point, in the program's own directions.
    [[nodiscard]] CRV_Point OnPageFromPoint(CRV_Point offset) const;
    // None when the matrix can't be undone.
    [[nodiscard]] std::optional<CRV_Point> UserPoint() const;

    // All take places on the page.
    void MoveTo(CRV_Point to);
    void LineTo(CRV_Point to);
    void CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to);
    // In user space and degrees, clockwise when backwards. A line leads to its start.
    void Arc(CRV_Point centre, double radius, double from, double to, bool backwards);
};

// One that a program keeps as a value.
class PsStoredGState : public PsComposite {
public:
    static constexpr PsType kType = PsType::GState;
    PsStoredGState(PsHeap& heap, PsGState kept) : PsComposite(heap), state(std::move(kept)) {}
    void Empty() override { state.color_space = {}; }

    PsGState state;
};
