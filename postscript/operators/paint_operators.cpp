#include "postscript/interpreter.h"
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

bool ClipPath(CRV_PostscriptVM& vm) {
    vm.Graphics().path.Clear();
    return true;
}

constexpr PsOperator kOperators[] = {
    {"clip", PsNoEffect},
    {"clippath", ClipPath},
    {"eoclip", PsNoEffect},
    {"eofill", Fill<true>},
    {"erasepage", PsNoEffect},
    {"fill", Fill<false>},
    {"image", PsPassImage},
    {"imagemask", PsPassMask},
    {"ineofill", PsAnswerOutside<0>},
    {"infill", PsAnswerOutside<0>},
    {"initclip", PsNoEffect},
    {"shfill", PsTakeOnly<1>},
    {"stroke", Stroke},
    {"ueofill", PsTakeOnly<1>},
    {"ufill", PsTakeOnly<1>},
};

}  // namespace

std::span<const PsOperator> PsPaintOperators() {
    return kOperators;
}
