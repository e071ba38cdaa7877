#include "postscript/operators/path_steps.h"

#include "postscript/interpreter.h"

namespace {

using Place = CRV_Point (PsGState::*)(CRV_Point) const;

template <Place Locate>
bool Move(CRV_PostscriptVM& vm) {
    CRV_Point to;
    if (!vm.TakeAsReals(to.y, to.x)) return false;
    PsGState& graphics = vm.Graphics();
    graphics.MoveTo((graphics.*Locate)(to));
    return true;
}

template <Place Locate>
bool Line(CRV_PostscriptVM& vm) {
    CRV_Point to;
    if (!vm.TakeAsReals(to.y, to.x)) return false;
    PsGState& graphics = vm.Graphics();
    graphics.LineTo((graphics.*Locate)(to));
    return true;
}

template <Place Locate>
bool Curve(CRV_PostscriptVM& vm) {
    CRV_Point handle1, handle2, to;
    if (!vm.TakeAsReals(to.y, to.x, handle2.y, handle2.x, handle1.y, handle1.x)) return false;
    PsGState& graphics = vm.Graphics();
    graphics.CurveTo((graphics.*Locate)(handle1), (graphics.*Locate)(handle2),
                     (graphics.*Locate)(to));
    return true;
}

}  // namespace

bool PsMoveTo(CRV_PostscriptVM& vm) {
    return Move<&PsGState::OnPage>(vm);
}
bool PsLineTo(CRV_PostscriptVM& vm) {
    return Line<&PsGState::OnPage>(vm);
}
bool PsCurveTo(CRV_PostscriptVM& vm) {
    return Curve<&PsGState::OnPage>(vm);
}
bool PsRelativeMoveTo(CRV_PostscriptVM& vm) {
    return Move<&PsGState::OnPageFromPoint>(vm);
}
bool PsRelativeLineTo(CRV_PostscriptVM& vm) {
    return Line<&PsGState::OnPageFromPoint>(vm);
}
bool PsRelativeCurveTo(CRV_PostscriptVM& vm) {
    return Curve<&PsGState::OnPageFromPoint>(vm);
}

bool PsClosePath(CRV_PostscriptVM& vm) {
    vm.Graphics().path.Close();
    return true;
}
