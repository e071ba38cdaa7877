#include "postscript/interpreter.h"
#include "postscript/operators/gstate_settings.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

bool SaveGraphics(CRV_PostscriptVM& vm) {
    vm.SaveGraphics();
    return true;
}

bool RestoreGraphics(CRV_PostscriptVM& vm) {
    vm.RestoreGraphics();
    return true;
}

// Back to where the last `save` began, which stays.
bool RestoreAllGraphics(CRV_PostscriptVM& vm) {
    while (!vm.Graphics().begins_save && vm.RestoreGraphics()) {
    }
    if (vm.Graphics().begins_save) {
        vm.RestoreGraphics();
        vm.SaveGraphics(true);
    }
    return true;
}

bool Save(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Save(vm.heap.saves.Begin(vm.gstates.size())));
    vm.SaveGraphics(true);
    return true;
}

bool Restore(CRV_PostscriptVM& vm) {
    PsObject save;
    if (!vm.Take(save)) return false;
    if (!save.Is(PsType::Save)) return vm.Fail(PsStatus::TypeCheck);
    const std::optional<std::size_t> level = vm.heap.saves.Restore(save.SaveNumber());
    while (level && vm.gstates.size() > *level) vm.RestoreGraphics();
    return true;
}

// What a program keeps as a value never belongs to a `save`.
PsGState CopyOf(const PsGState& state, bool begins_save = false) {
    PsGState copy = state;
    copy.begins_save = begins_save;
    return copy;
}

bool MakeGState(CRV_PostscriptVM& vm) {
    vm.Push(PsObject(vm.heap.Make<PsStoredGState>(CopyOf(vm.Graphics()))));
    return true;
}

bool CurrentGState(CRV_PostscriptVM& vm) {
    PsHeld<PsStoredGState> stored;
    if (!vm.Take(stored)) return false;
    stored->state = CopyOf(vm.Graphics());
    vm.Push(stored);
    return true;
}

bool SetGState(CRV_PostscriptVM& vm) {
    PsHeld<PsStoredGState> stored;
    if (!vm.Take(stored)) return false;
    PsGState& graphics = vm.Graphics();
    const std::size_t clips = graphics.clips, clip_bytes = graphics.clip_bytes;
    graphics = CopyOf(stored->state, graphics.begins_save);
    graphics.clips = clips;
    graphics.clip_bytes = clip_bytes;
    vm.EndClipping();
    return true;
}

bool InitGraphics(CRV_PostscriptVM& vm) {
    static_cast<PsSettings&>(vm.Graphics()) = {};
    vm.EndClipping();
    return true;
}

template <auto Member>
bool Current(CRV_PostscriptVM& vm) {
    vm.PushReals({static_cast<double>(vm.Graphics().*Member)});
    return true;
}

bool SetStrokeAdjust(CRV_PostscriptVM& vm) {
    PsObject value;
    if (!vm.Take(value)) return false;
    vm.Graphics().stroke_adjust = value.ToInteger() != 0;
    return true;
}

bool CurrentStrokeAdjust(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Boolean(vm.Graphics().stroke_adjust));
    return true;
}

bool CurrentDash(CRV_PostscriptVM& vm) {
    std::vector<PsObject> lengths;
    for (const double length : vm.Graphics().dashes.Lengths())
        lengths.push_back(PsObject::Real(length));
    vm.PushArray(std::move(lengths));
    vm.PushReals({vm.Graphics().dash_offset});
    return true;
}

// ---- screens and transfer functions, which nothing that is imported depends on

bool CurrentScreen(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Integer(60));
    vm.Push(PsObject::Integer(0));
    vm.Push(PsObject());
    return true;
}

template <int Count>
bool TakeProcedures(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    for (int i = 0; i < Count; ++i) {
        if (!vm.TakeProcedure(procedure)) return false;
    }
    return true;
}

template <int Count>
bool EmptyProcedures(CRV_PostscriptVM& vm) {
    for (int i = 0; i < Count; ++i) PsAnswerProcedure<0>(vm);
    return true;
}

bool SetOverprint(CRV_PostscriptVM& vm) {
    bool value = false;
    return vm.Take(value);
}

constexpr PsOperator kHalftone[] = {
    {"HalftoneType", PsAnswerInteger<0, 1>},
    {"Frequency", PsAnswerInteger<0, 1>},
    {"Angle", PsAnswerInteger<0, 1>},
    {"SpotFunction", PsNoEffect},
};

bool CurrentHalftone(CRV_PostscriptVM& vm) {
    if (!vm.halftone) {
        vm.halftone = PsHeld<PsDictionary>(vm.heap.Make<PsDictionary>("current"));
        for (const PsOperator& row : kHalftone) {
            vm.halftone->Put(vm.names.Get(row.name), PsObject::Operator(row));
        }
    }
    vm.Push(vm.halftone);
    return true;
}

constexpr PsOperator kOperators[] = {
    {"currentblackgeneration", EmptyProcedures<1>},
    {"currentcolorscreen", PsNoEffect},
    {"currentcolortransfer", EmptyProcedures<4>},
    {"currentdash", CurrentDash},
    {"currentflat", Current<&PsSettings::flatness>},
    {"currentgstate", CurrentGState},
    {"currenthalftone", CurrentHalftone},
    {"currentlinecap", Current<&PsSettings::line_cap>},
    {"currentlinejoin", Current<&PsSettings::line_join>},
    {"currentlinewidth", Current<&PsSettings::line_width>},
    {"currentmiterlimit", Current<&PsSettings::miter_limit>},
    {"currentscreen", CurrentScreen},
    {"currentstrokeadjust", CurrentStrokeAdjust},
    {"currenttransfer", EmptyProcedures<1>},
    {"currentundercolorremoval", EmptyProcedures<1>},
    {"grestore", RestoreGraphics},
    {"grestoreall", RestoreAllGraphics},
    {"gsave", SaveGraphics},
    {"gstate", MakeGState},
    {"initgraphics", InitGraphics},
    {"restore", Restore},
    {"save", Save},
    {"setcolorscreen", PsNoEffect},
    {"setcolortransfer", TakeProcedures<4>},
    {"setdash", PsSetDash},
    {"setflat", PsSet<&PsSettings::flatness>},
    {"setgstate", SetGState},
    {"sethalftone", PsTakeOnly<1>},
    {"setlinecap", PsSet<&PsSettings::line_cap>},
    {"setlinejoin", PsSet<&PsSettings::line_join>},
    {"setlinewidth", PsSet<&PsSettings::line_width>},
    {"setmiterlimit", PsSet<&PsSettings::miter_limit>},
    {"setoverprint", SetOverprint},
    {"setscreen", PsNoEffect},
    {"setstrokeadjust", SetStrokeAdjust},
    {"settransfer", TakeProcedures<1>},
};

}  // namespace

std::span<const PsOperator> PsGStateOperators() {
    return kOperators;
}
