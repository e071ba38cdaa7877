#include <cmath>
#include <numbers>

#include "foundation/curve.h"
#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/path_steps.h"
#include "postscript/operators/stack_effects.h"

namespace {

bool NewPath(CRV_PostscriptVM& vm) {
    vm.Graphics().path.Clear();
    return true;
}

bool StrokePath(CRV_PostscriptVM& vm) {
    vm.Graphics().path.BecomeStroke();
    return true;
}

bool CurrentPoint(CRV_PostscriptVM& vm) {
    const CRV_Point point = vm.Graphics().UserPoint().value_or(CRV_Point{});
    vm.PushReals({point.x, point.y});
    return true;
}

constexpr std::size_t kArcSteps = 30;

template <bool Backwards>
bool Arc(CRV_PostscriptVM& vm) {
    double to = 0, from = 0, radius = 0, y = 0, x = 0;
    if (!vm.TakeAsReals(to, from, radius, y, x)) return false;
    vm.budget.Work(kArcSteps);
    vm.Graphics().Arc({x, y}, radius, from, to, Backwards);
    return true;
}

// Rounds the corner between the lines from the current point to `corner` and on to `end`. A program
// may ask where the arc touches them.
template <bool TellsPoints>
bool RoundCorner(CRV_PostscriptVM& vm) {
    double radius = 0, end_y = 0, end_x = 0, corner_y = 0, corner_x = 0;
    if (!vm.TakeAsReals(radius, end_y, end_x, corner_y, corner_x)) return false;
    PsGState& graphics = vm.Graphics();
    const auto start = graphics.UserPoint();
    if (!start) return vm.Fail(PsStatus::RangeCheck);

    const CRV_Point corner{corner_x, corner_y};
    const CRV_Point in = VectorNormalize(*start - corner);
    const CRV_Point out = VectorNormalize(CRV_Point{end_x, end_y} - corner);
    const double turn = VectorCross(in, out);
    CRV_Point first = corner, last = corner;
    if (std::abs(turn) < 1e-9) {
        graphics.LineTo(graphics.OnPage(corner));
    } else {
        // The tangent of half the angle between the lines.
        const double distance = std::abs(radius) * (1 + VectorDot(in, out)) / std::abs(turn);
        first = corner + in * distance;
        last = corner + out * distance;
        const CRV_Point across = turn > 0 ? CRV_Point{-in.y, in.x} : CRV_Point{in.y, -in.x};
        const CRV_Point centre = first + across * std::abs(radius);
        const auto angle = [&](CRV_Point point) {
            return std::atan2(point.y - centre.y, point.x - centre.x) * 180 / std::numbers::pi;
        };
        graphics.Arc(centre, std::abs(radius), angle(first), angle(last), turn > 0);
    }
    if (TellsPoints) vm.PushReals({first.x, first.y, last.x, last.y});
    return true;
}

bool PathBox(CRV_PostscriptVM& vm) {
    vm.PushReals({0, 0, 0, 0});
    return true;
}

// Runs one of four procedures for each step of the path, with its points as the program gave them.
// One that does nothing for curves expects their lines: programs make the path flat before.
bool ForEachStep(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> close, curve, line, move;
    if (!vm.TakeProcedure(close) || !vm.TakeProcedure(curve) || !vm.TakeProcedure(line) ||
        !vm.TakeProcedure(move)) {
        return false;
    }
    CRV_Matrix3 to_program = vm.Graphics().ctm;
    if (!PsInvert(to_program)) return vm.Fail(PsStatus::RangeCheck);
    const auto step = [&](const PsHeld<PsArray>& procedure,
                          std::initializer_list<CRV_Point> points) {
        for (const CRV_Point point : points) {
            const CRV_Point given = MatrixTransformPoint(to_program, point);
            vm.PushReals({given.x, given.y});
        }
        return vm.Run(procedure.Object()) || !vm.IsLeaving();
    };
    const auto bend = [&](CRV_Point from, CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
        constexpr int kLines = 16;
        if (curve->Size() > 0) return step(curve, {handle1, handle2, to});
        bool goes_on = true;
        for (int i = 1; i <= kLines && goes_on; ++i) {
            const double part = static_cast<double>(i) / kLines;
            goes_on = step(line, {BezierPointAt(from, handle1, handle2, to, part)});
        }
        return goes_on;
    };

    // The procedures may change it.
    const PsPath path = vm.Graphics().path;
    for (const PsSubPath& sub_path : path.SubPaths()) {
        const auto at = [&](std::size_t i) { return sub_path.points[i].at; };
        bool goes_on = step(move, {at(0)});
        // The line that closes it is the last one.
        const std::size_t end = sub_path.points.size() - (sub_path.closed ? 1 : 0);
        for (std::size_t i = 1; i < end && goes_on; ++i) {
            if (sub_path.points[i].is_control) {
                goes_on = bend(at(i - 1), at(i), at(i + 1), at(i + 2));
                i += 2;
            } else {
                goes_on = step(line, {at(i)});
            }
        }
        if (goes_on && sub_path.closed) goes_on = step(close, {});
        if (!goes_on) return vm.TakeExit();
    }
    return true;
}

constexpr PsOperator kOperators[] = {
    {"arc", Arc<false>},           {"arcn", Arc<true>},
    {"arct", RoundCorner<false>},  {"arcto", RoundCorner<true>},
    {"closepath", PsClosePath},    {"currentpoint", CurrentPoint},
    {"curveto", PsCurveTo},        {"flattenpath", PsNoEffect},
    {"lineto", PsLineTo},          {"moveto", PsMoveTo},
    {"newpath", NewPath},          {"pathbbox", PathBox},
    {"pathforall", ForEachStep},   {"rcurveto", PsRelativeCurveTo},
    {"reversepath", PsNoEffect},   {"rlineto", PsRelativeLineTo},
    {"rmoveto", PsRelativeMoveTo}, {"strokepath", StrokePath},
};

}  // namespace

std::span<const PsOperator> PsPathOperators() {
    return kOperators;
}
