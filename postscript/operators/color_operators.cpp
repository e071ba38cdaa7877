/*
 * Sets and reports the current colour, which the graphics state holds as red, green and blue
 * whatever space it was given in. Operators that name a colour model set it straight from their
 * operands. The general one goes by the stored colour space instead, and PsTakeColor works out
 * from that space how many operands to take and how to turn them into a colour. On the way it may
 * run a procedure of the program and then call itself for another space.
 */
#include <algorithm>

#include "postscript/interpreter.h"
#include "postscript/operators/color_spaces.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

// What the parts of a colour are. Those of calibrated spaces are taken as they are.
enum class Model { Gray, Rgb, Cmyk };
struct PlainSpace {
    std::string_view name;
    Model model;
};
// Only a space listed here gets its colour straight from its operands; the others need the special
// cases in PsTakeColor.
constexpr PlainSpace kPlainSpaces[] = {
    {"DeviceGray", Model::Gray},   {"DeviceRGB", Model::Rgb},   {"DeviceCMYK", Model::Cmyk},
    {"CIEBasedA", Model::Gray},    {"CIEBasedABC", Model::Rgb}, {"CIEBasedDEF", Model::Rgb},
    {"CIEBasedDEFG", Model::Cmyk},
};

const PlainSpace* FindPlainSpace(std::string_view name) {
    const auto* const space = std::ranges::find(kPlainSpaces, name, &PlainSpace::name);
    return space == std::end(kPlainSpaces) ? nullptr : space;
}

bool IsInk(std::string_view space) {
    return space == "Separation" || space == "DeviceN";
}

// A space is null before one is chosen, a bare name, or an array that begins with its name. Null
// counts as gray. SetColorSpace stores no empty array, so the first element is there for a space
// that it stored.
std::string SpaceName(const PsObject& space) {
    if (space.Is(PsType::Null)) return "DeviceGray";
    const PsArray* const array = space.As<PsArray>();
    return (array ? (*array)[0] : space).ToText();
}

bool TakePlainColor(CRV_PostscriptVM& vm, Model model) {
    // The operands come off the stack last part first, which is why the variables are listed
    // backwards.
    PsColor& color = vm.Graphics().color;
    double a = 0, b = 0, c = 0, d = 0;
    switch (model) {
        case Model::Gray:
            if (!vm.TakeAsReals(a)) return false;
            color = {a, a, a};
            return true;
        case Model::Rgb:
            if (!vm.TakeAsReals(c, b, a)) return false;
            color = {a, b, c};
            return true;
        case Model::Cmyk:
            if (!vm.TakeAsReals(d, c, b, a)) return false;
            color = CmykToRgb({a, b, c, d});
            return true;
    }
    return true;
}

template <Model Kind>
bool SetPlainColor(CRV_PostscriptVM& vm) {
    constexpr int kParts = Kind == Model::Gray ? 1 : Kind == Model::Rgb ? 3 : 4;
    // Looks at all parts before any is taken, so a missing or wrong one is found while the
    // operands still stand on the stack.
    for (int i = 0; i < kParts; ++i) {
        const PsObject* const part = vm.operands.Peek(i);
        if (!part) return vm.Fail(PsStatus::StackUnderflow);
        if (!part->IsNumber()) return vm.Fail(PsStatus::TypeCheck);
    }
    return TakePlainColor(vm, Kind);
}

bool SetHsbColor(CRV_PostscriptVM& vm) {
    PsHsbColor color;
    if (!vm.Take(color.brightness, color.saturation, color.hue)) return false;
    vm.Graphics().color = HsbToRgb(color);
    return true;
}

bool CurrentGray(CRV_PostscriptVM& vm) {
    const PsColor& color = vm.Graphics().color;
    // The plain mean, without weights for the eye: pure red gives one third.
    vm.PushReals({(color.red + color.green + color.blue) / 3});
    return true;
}

bool CurrentRgbColor(CRV_PostscriptVM& vm) {
    const PsColor& color = vm.Graphics().color;
    vm.PushReals({color.red, color.green, color.blue});
    return true;
}

bool CurrentHsbColor(CRV_PostscriptVM& vm) {
    const PsHsbColor color = RgbToHsb(vm.Graphics().color);
    vm.PushReals({color.hue, color.saturation, color.brightness});
    return true;
}

bool CurrentCmykColor(CRV_PostscriptVM& vm) {
    // Worked out from red, green and blue, so the four parts need not be those that were set.
    const PsCmykColor color = RgbToCmyk(vm.Graphics().color);
    vm.PushReals({color.cyan, color.magenta, color.yellow, color.black});
    return true;
}

bool SetColorSpace(CRV_PostscriptVM& vm) {
    PsObject space;
    if (!vm.Take(space)) return false;
    if (const PsArray* const array = space.As<PsArray>()) {
        // An empty array names no space; the old one stays and the operator still succeeds.
        if (array->Size() == 0) return true;
        // The program may go on changing its own.
        std::vector<PsObject> elements;
        // Copied one by one into a new array, so later writes to the program's array do not reach
        // the stored space.
        for (std::size_t i = 0; i < array->Size(); ++i) elements.push_back((*array)[i]);
        vm.budget.Work(elements.size());
        vm.Graphics().color_space = PsObject(vm.heap.Make<PsArray>(std::move(elements)));
    } else {
        vm.Graphics().color_space = PsObject::Name(vm.names.Key(space));
    }
    return true;
}

// The parts of the current colour in the given space; null where there is no telling.
std::vector<PsObject> ColorParts(CRV_PostscriptVM& vm, std::string_view space) {
    const PsColor& color = vm.Graphics().color;
    if (space == "Indexed") return {PsObject::Real(color.red), PsObject(), PsObject()};
    if (IsInk(space)) return {PsObject(), PsObject(), PsObject()};
    const PlainSpace* const plain = FindPlainSpace(space);
    if (!plain) return {PsObject()};
    if (plain->model == Model::Gray) return {PsObject::Real(color.red)};
    if (plain->model == Model::Rgb) {
        return {PsObject::Real(color.red), PsObject::Real(color.green), PsObject::Real(color.blue)};
    }
    const PsCmykColor inks = RgbToCmyk(color);
    return {PsObject::Real(inks.cyan), PsObject::Real(inks.magenta), PsObject::Real(inks.yellow),
            PsObject::Real(inks.black)};
}

bool CurrentColor(CRV_PostscriptVM& vm) {
    vm.PushArray(ColorParts(vm, SpaceName(vm.Graphics().color_space)));
    return true;
}

// What stands behind the name of a space that was chosen by it: the parts of the colour, or values
// in place of a table or an ink that nobody has told.
std::vector<PsObject> SpaceParts(CRV_PostscriptVM& vm, std::string_view space) {
    if (space == "Indexed")
        return {PsObject::Integer(0), PsObject::Integer(255), PsObject::Integer(0)};
    if (IsInk(space)) {
        return {PsObject::Name(vm.names.Get("")), PsObject::Name(vm.names.Get("DeviceGray")),
                PsObject::Real(0)};
    }
    // A space that is neither listed nor handled above, such as Pattern, adds nothing, and only
    // its name is reported.
    return FindPlainSpace(space) ? ColorParts(vm, space) : std::vector<PsObject>();
}

bool CurrentColorSpace(CRV_PostscriptVM& vm) {
    const PsObject space = vm.Graphics().color_space;
    std::vector<PsObject> elements;
    // An array already has the name as its first element and is given back element by element. A
    // space chosen by name gets its further parts from SpaceParts.
    if (const PsArray* const array = space.As<PsArray>()) {
        for (std::size_t i = 0; i < array->Size(); ++i) elements.push_back((*array)[i]);
    } else {
        const std::string name = SpaceName(space);
        elements.push_back(PsObject::Name(vm.names.Get(name)));
        std::ranges::copy(SpaceParts(vm, name), std::back_inserter(elements));
    }
    vm.PushArray(std::move(elements));
    return true;
}

bool SetColor(CRV_PostscriptVM& vm) {
    return PsTakeColor(vm, vm.Graphics().color_space);
}

constexpr PsOperator kOperators[] = {
    {"currentcmykcolor", CurrentCmykColor},
    {"currentcolor", CurrentColor},
    {"currentcolorspace", CurrentColorSpace},
    {"currentgray", CurrentGray},
    {"currenthsbcolor", CurrentHsbColor},
    {"currentrgbcolor", CurrentRgbColor},
    {"setcmykcolor", SetPlainColor<Model::Cmyk>},
    {"setcolor", SetColor},
    {"setcolorspace", SetColorSpace},
    {"setgray", SetPlainColor<Model::Gray>},
    {"sethsbcolor", SetHsbColor},
    {"setrgbcolor", SetPlainColor<Model::Rgb>},
};

}  // namespace

// Spaces with a fixed model are done at once. For ink spaces the operands are left on the stack
// for the program's own mixing procedure, and its results are then taken as a colour of the other
// space. With [/Separation /Spot /DeviceCMYK {...}], one operand goes into the procedure and four
// are expected back.
bool PsTakeColor(CRV_PostscriptVM& vm, const PsObject& space) {
    const std::string name = SpaceName(space);
    if (const PlainSpace* const plain = FindPlainSpace(name))
        return TakePlainColor(vm, plain->model);

    const PsHeld<PsArray> array(space);
    const std::size_t size = array ? array->Size() : 0;
    if (name == "Pattern") {
        // The pattern itself stands on top and has to go first, before the parts of the colour
        // below it.
        if (!PsTakeOnly<1>(vm)) return false;
        // A pattern without colours of its own stands behind the parts of one.
        if (size >= 2) return PsTakeColor(vm, (*array)[1]);
        vm.Graphics().color = kPsPatternColor;
        return true;
    }
    // An ink space needs four elements: its name, the inks, the other space and the procedure.
    // With fewer, or for a space not known here, one operand is asked for and no colour is set.
    if (!IsInk(name) || size < 4) return PsTakeOnly<1>(vm);
    // The program knows how to mix its inks from the parts of another space.
    const PsArray* const inks = (*array)[1].As<PsArray>();
    // DeviceN lists its inks in an array and takes one operand for each; Separation has a single
    // name there, hence 1.
    if (vm.operands.Size() < (inks ? inks->Size() : 1)) return vm.Fail(PsStatus::StackUnderflow);
    // Copied before the run, because space may refer to the one in the graphics state, which the
    // procedure can replace.
    const PsObject other = (*array)[2], mix = (*array)[3];
    if (!mix.IsProcedure()) return PsTakeOnly<1>(vm);
    // A procedure that merely fails leaves the colour alone and counts as done; one that is
    // leaving passes that on.
    if (!vm.Run(mix)) return !vm.IsLeaving();
    // Only spaces with a fixed model are followed, so one ink space cannot lead to the procedure
    // of another.
    if (!FindPlainSpace(SpaceName(other))) return PsTakeOnly<1>(vm);
    return PsTakeColor(vm, other);
}

std::span<const PsOperator> PsColorOperators() {
    return kOperators;
}
