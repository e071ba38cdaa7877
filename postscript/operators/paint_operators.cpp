#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/pictures.h"
#include "postscript/operators/stack_effects.h"

namespace {

bool Fill(CRV_PostscriptVM& vm) {
    PsGState& graphics = vm.Graphics();
    vm.PaintPath(graphics.path, {.fill = graphics.color, .stroke = {}});
    return true;
}

bool Stroke(CRV_PostscriptVM& vm) {
    PsGState& graphics = vm.Graphics();
    vm.PaintPath(graphics.path, {.fill = {}, .stroke = graphics.color});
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
    {"eofill", Fill},
    {"erasepage", PsNoEffect},
    {"fill", Fill},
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
