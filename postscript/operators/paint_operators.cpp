#include "postscript/interpreter.h"
#include "postscript/operators/gstate_settings.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/pictures.h"
#include "postscript/operators/stack_effects.h"

namespace {

template <bool EvenOdd>
bool Fill(CRV_PostscriptVM& vm) {
    PsGState& graphics = vm.Graphics();
    vm.PaintPath(graphics.path, {.fill = graphics.color, .stroke = {}, .even_odd = EvenOdd});
    return true;
}

bool Stroke(CRV_PostscriptVM& vm) {
    PsGState& graphics = vm.Graphics();
    vm.PaintPath(graphics.path, {.fill = {}, .stroke = graphics.color, .even_odd = false});
    return true;
}

template <bool EvenOdd>
bool Clip(CRV_PostscriptVM& vm) {
    vm.ClipTo(vm.Graphics().path, EvenOdd);
    return true;
}

bool PaintGradient(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<1>(vm)) return false;
    vm.PaintGradient();
    return true;
}

bool ClipPath(CRV_PostscriptVM& vm) {
    vm.Graphics().path.Clear();
    return true;
}

constexpr PsOperator kOperators[] = {
    {"clip", Clip<false>},
    {"clippath", ClipPath},
    {"eoclip", Clip<true>},
    {"eofill", Fill<true>},
    {"erasepage", PsNoEffect},
    {"fill", Fill<false>},
    {"image", PsPassImage},
    {"imagemask", PsPassMask},
    {"ineofill", PsAnswerOutside<0>},
    {"infill", PsAnswerOutside<0>},
    {"initclip", PsEndClipping},
    {"shfill", PaintGradient},
    {"stroke", Stroke},
    {"ueofill", PsTakeOnly<1>},
    {"ufill", PsTakeOnly<1>},
};

}  // namespace

std::span<const PsOperator> PsPaintOperators() {
    return kOperators;
}
