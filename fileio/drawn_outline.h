#pragma once

#include "document/object/object.h"
#include "foundation/matrix.h"

// Draws into an object what a drawing of another program says, in its own units. What has no size
// on the mat, or none that numbers can tell, is left out.
class DrawnOutline {
public:
    // With `close_lines` every line ends where it has begun.
    DrawnOutline(CRV_VexoObject& object, const CRV_Matrix3& matrix, bool close_lines)
        : object_(object), matrix_(matrix), close_lines_(close_lines) {}

    void MoveTo(CRV_Point point);
    void LineTo(CRV_Point point);
    void CurveTo(CRV_Point control1, CRV_Point control2, CRV_Point point);
    void QuadTo(CRV_Point control, CRV_Point point);
    struct Arc {
        double rx, ry;
        double angle;  // of the x axis, degrees
        bool large, sweep;
    };
    void ArcTo(const Arc& arc, CRV_Point point);
    void Close();
    // Where the next segment starts.
    [[nodiscard]] CRV_Point Pen() const { return pen_; }

    // Ends the drawing. False when nothing of it is longer than a point.
    [[nodiscard]] bool Finish();

private:
    [[nodiscard]] bool Place(CRV_Point point, CRV_Point& on_mat) const;
    [[nodiscard]] bool StartLine();
    void EndLine();

    CRV_VexoObject& object_;
    const CRV_Matrix3& matrix_;
    bool close_lines_;
    bool started_ = false;  // the line has its first node
    CRV_Point pen_, start_;
};
