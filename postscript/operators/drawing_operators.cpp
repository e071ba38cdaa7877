#include <functional>

#include "postscript/interpreter.h"
#include "postscript/operators/gstate_settings.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/path_steps.h"
#include "postscript/operators/stack_effects.h"

// What drawing programs write in place of the language: one or two letters for each step. Small
// letters mean fills, large ones strokes.

namespace {

constexpr auto kFillColor = &PsGState::fill_color;
constexpr auto kStrokeColor = &PsGState::color;

// ---- paths

// The first handle is where the pen is.
bool CurveFromPen(CRV_PostscriptVM& vm) {
    CRV_Point handle, to;
    if (!vm.TakeAsReals(to.y, to.x, handle.y, handle.x)) return false;
    PsGState& graphics = vm.Graphics();
    const CRV_Point pen = graphics.path.HasPen() ? graphics.path.Pen() : graphics.point;
    graphics.CurveTo(pen, graphics.OnPage(handle), graphics.OnPage(to));
    return true;
}

// The second handle is the end.
bool CurveIntoEnd(CRV_PostscriptVM& vm) {
    CRV_Point handle, to;
    if (!vm.TakeAsReals(to.y, to.x, handle.y, handle.x)) return false;
    PsGState& graphics = vm.Graphics();
    const CRV_Point end = graphics.OnPage(to);
    graphics.CurveTo(graphics.OnPage(handle), end, end);
    return true;
}

// Converters write pages with the operators of PDF, which has these two besides.
bool AddRectangle(CRV_PostscriptVM& vm) {
    CRV_Point corner, size;
    if (!vm.TakeAsReals(size.y, size.x, corner.y, corner.x)) return false;
    PsGState& graphics = vm.Graphics();
    PsPath& path = graphics.path;
    path.MoveTo(graphics.OnPage(corner));
    path.LineTo(graphics.OnPage({corner.x + size.x, corner.y}));
    path.LineTo(graphics.OnPage(corner + size));
    path.LineTo(graphics.OnPage({corner.x, corner.y + size.y}));
    path.Close();
    return true;
}

bool Concatenate(CRV_PostscriptVM& vm) {
    double a = 0, b = 0, c = 0, d = 0, e = 0, f = 0;
    if (!vm.TakeAsReals(f, e, d, c, b, a)) return false;
    CRV_Matrix3& ctm = vm.Graphics().ctm;
    MatrixMultiplyInto(ctm, {{a, b, 0, c, d, 0, e, f, 1}}, ctm);
    return true;
}

// ---- painting

enum class Line { Open, Closed };

template <Line Ends, bool Fills, bool Strokes, bool EvenOdd = false>
bool Paint(CRV_PostscriptVM& vm) {
    PsGState& graphics = vm.Graphics();
    if (Ends == Line::Closed) graphics.path.Close();
    CRV_PostscriptVM::Paint paint;
    if (Fills) paint.fill = graphics.*kFillColor;
    if (Strokes) paint.stroke = graphics.*kStrokeColor;
    paint.even_odd = EvenOdd;
    vm.PaintPath(graphics.path, paint);
    return true;
}

bool Discard(CRV_PostscriptVM& vm) {
    vm.Graphics().path.Clear();
    return true;
}

bool BeginCompound(CRV_PostscriptVM& vm) {
    vm.BeginCompound();
    return true;
}

bool EndCompound(CRV_PostscriptVM& vm) {
    vm.EndCompound();
    return true;
}

// ---- colours

template <auto Color>
bool SetGray(CRV_PostscriptVM& vm) {
    double gray = 0;
    if (!vm.Take(gray)) return false;
    vm.Graphics().*Color = {gray, gray, gray};
    return true;
}

template <auto Color>
bool SetRgb(CRV_PostscriptVM& vm) {
    PsColor color;
    if (!vm.Take(color.blue, color.green, color.red)) return false;
    vm.Graphics().*Color = color;
    return true;
}

template <auto Color>
bool SetCmyk(CRV_PostscriptVM& vm) {
    PsCmykColor color;
    if (!vm.Take(color.black, color.yellow, color.magenta, color.cyan)) return false;
    vm.Graphics().*Color = CmykToRgb(color);
    return true;
}

// A named ink: the parts before its name are its colour.
template <auto Color>
bool SetCmykInk(CRV_PostscriptVM& vm) {
    double tint = 0;
    PsHeld<PsString> name;
    return vm.Take(tint, name) && SetCmyk<Color>(vm);
}

template <auto Color>
bool SetInk(CRV_PostscriptVM& vm) {
    constexpr std::int32_t kRgb = 1;
    std::int32_t type = 0;
    double tint = 0;
    PsHeld<PsString> name;
    if (!vm.Take(type, tint, name)) return false;
    return type == kRgb ? SetRgb<Color>(vm) : SetCmyk<Color>(vm);
}

// ---- what nothing that is imported depends on

bool NameLayer(CRV_PostscriptVM& vm) {
    PsHeld<PsString> name;
    return vm.Take(name);
}

// A picture; its data stand in a section that is passed over.
bool PassRaster(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> matrix;
    return PsTakeOnly<12>(vm) && vm.Take(matrix);
}

constexpr PsOperator kOperators[] = {
    {"m", PsMoveTo},
    {"l", PsLineTo},
    {"L", PsLineTo},
    {"c", PsCurveTo},
    {"C", PsCurveTo},
    {"v", CurveFromPen},
    {"V", CurveFromPen},
    {"y", CurveIntoEnd},
    {"Y", CurveIntoEnd},
    {"h", PsClosePath},
    {"H", PsClosePath},
    {"n", Discard},
    {"N", Discard},
    {"f", Paint<Line::Closed, true, false>},
    {"F", Paint<Line::Open, true, false>},
    {"s", Paint<Line::Closed, false, true>},
    {"S", Paint<Line::Open, false, true>},
    {"b", Paint<Line::Closed, true, true>},
    {"B", Paint<Line::Open, true, true>},
    {"g", SetGray<kFillColor>},
    {"G", SetGray<kStrokeColor>},
    {"k", SetCmyk<kFillColor>},
    {"K", SetCmyk<kStrokeColor>},
    {"Xa", SetRgb<kFillColor>},
    {"XA", SetRgb<kStrokeColor>},
    {"Lb", PsTakeOnly<9>},
    {"LB", PsNoEffect},
    {"Ln", NameLayer},
    {"XR", PsTakeOnly<1>},
    {"D", PsTakeOnly<1>},
    {"A", PsTakeOnly<1>},
    {"Ap", PsTakeOnly<1>},
    {"Ar", PsTakeOnly<1>},
    {"O", PsTakeOnly<1>},
    {"R", PsTakeOnly<1>},
    {"Np", PsNoEffect},
    {"XI", PassRaster},
    {"w", PsSet<&PsSettings::line_width>},
    {"j", PsSet<&PsSettings::line_join>},
    {"J", PsSet<&PsSettings::line_cap>},
    {"M", PsSet<&PsSettings::miter_limit>},
    {"d", PsSetDash},
    {"i", PsSet<&PsSettings::flatness>},
};

constexpr PsOperator kFurtherOperators[] = {
    {"x", SetCmykInk<kFillColor>},
    {"X", SetCmykInk<kStrokeColor>},
    {"Xx", SetInk<kFillColor>},
    {"XX", SetInk<kStrokeColor>},
    {"q",
     [](CRV_PostscriptVM& vm) {
         vm.SaveGraphics();
         return true;
     }},
    {"Q",
     [](CRV_PostscriptVM& vm) {
         vm.RestoreGraphics();
         return true;
     }},
    {"u", PsNoEffect},
    {"U", PsNoEffect},
    {"W", PsNoEffect},
    {"*u", BeginCompound},
    {"*U", EndCompound},
    {"cm", Concatenate},
    {"re", AddRectangle},
    {"rg", SetRgb<kFillColor>},
    {"RG", SetRgb<kStrokeColor>},
    {"f*", Paint<Line::Closed, true, false, true>},
    {"B*", Paint<Line::Open, true, true>},
    {"b*", Paint<Line::Closed, true, true>},
    {"W*", PsNoEffect},
};

}  // namespace

std::span<const PsOperator> PsDrawingOperators() {
    return kOperators;
}
std::span<const PsOperator> PsFurtherDrawingOperators() {
    return kFurtherOperators;
}

bool PsIsDrawingOperator(const PsOperator& row) {
    const std::less<const PsOperator*> before;
    return !before(&row, std::begin(kOperators)) && before(&row, std::end(kOperators));
}
