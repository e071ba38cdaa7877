#include <charconv>

#include "foundation/number_text.h"
#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"

namespace {

std::string_view TypeName(PsType type) {
    switch (type) {
        case PsType::Boolean:
            return "booleantype";
        case PsType::Integer:
            return "integertype";
        case PsType::Mark:
            return "marktype";
        case PsType::Name:
            return "nametype";
        case PsType::Null:
            return "nulltype";
        case PsType::Operator:
            return "operatortype";
        case PsType::Real:
            return "realtype";
        case PsType::Save:
            return "savetype";
        case PsType::Array:
            return "arraytype";
        case PsType::Dictionary:
            return "dicttype";
        case PsType::File:
            return "filetype";
        case PsType::GState:
            return "gstatetype";
        case PsType::String:
            return "stringtype";
    }
    return {};
}

bool Type(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    vm.Push(PsObject::Name(vm.names.Get(TypeName(object.Type()))));
    return true;
}

// Whoever else holds an array sees the change, too.
template <bool Executable>
bool SetExecutable(CRV_PostscriptVM& vm) {
    PsObject* const top = vm.operands.Peek();
    if (!top) return !Executable || vm.Fail(PsStatus::StackUnderflow);
    top->SetExecutable(Executable);
    return true;
}

template <PsAccess Access>
bool SetAccess(CRV_PostscriptVM& vm) {
    PsObject* const top = vm.operands.Peek();
    if (!top) return vm.Fail(PsStatus::StackUnderflow);
    top->SetAccess(Access);
    return true;
}

template <auto Question>
bool Ask(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    vm.Push(PsObject::Boolean(Question(object)));
    return true;
}

bool IsNumberOrString(const PsObject& object) {
    return object.IsNumber() || object.Is(PsType::String);
}

template <auto Convert>
bool ToNumber(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    if (!IsNumberOrString(object)) return vm.Fail(PsStatus::TypeCheck);
    vm.Push(Convert(object));
    return true;
}

bool ToName(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    if (!IsNumberOrString(object)) return vm.Fail(PsStatus::TypeCheck);
    vm.Push(PsObject::Name(vm.names.Get(vm.TextOf(object)), object.IsExecutable()));
    return true;
}

// Over the first characters of the string; gives only these.
void WriteText(CRV_PostscriptVM& vm, PsString& string, std::string_view text) {
    string.Write(text);
    vm.Push(PsObject(vm.heap.Make<PsString>(string, 0, text.size())));
}

bool ToText(CRV_PostscriptVM& vm) {
    PsHeld<PsString> string;
    PsObject object;
    if (!vm.Take(string, object)) return false;
    WriteText(vm, *string, vm.TextOf(object));
    return true;
}

bool ToTextInRadix(CRV_PostscriptVM& vm) {
    PsHeld<PsString> string;
    std::int32_t radix = 0;
    PsObject number;
    if (!vm.Take(string, radix, number)) return false;
    if (!number.IsNumber()) return vm.Fail(PsStatus::TypeCheck);
    std::string text = radix == 10 ? vm.TextOf(number) : std::to_string(number.ToInteger());
    if (radix == 16 || radix == 8) {
        char digits[16];
        const auto end = std::to_chars(digits, digits + sizeof digits,
                                       static_cast<std::uint32_t>(number.ToInteger()), radix)
                             .ptr;
        text.assign(digits, end);
        for (char& c : text) {
            if (c >= 'a') c = static_cast<char>(c - 'a' + 'A');
        }
    }
    WriteText(vm, *string, text);
    return true;
}

constexpr PsOperator kOperators[] = {
    {"cvi", ToNumber<[](const PsObject& object) { return PsObject::Integer(object.ToInteger()); }>},
    {"cvlit", SetExecutable<false>},
    {"cvn", ToName},
    {"cvr", ToNumber<[](const PsObject& object) { return PsObject::Real(object.ToReal()); }>},
    {"cvrs", ToTextInRadix},
    {"cvs", ToText},
    {"cvx", SetExecutable<true>},
    {"executeonly", SetAccess<PsAccess::ExecuteOnly>},
    {"noaccess", SetAccess<PsAccess::None>},
    {"rcheck", Ask<[](const PsObject& object) { return object.Access() <= PsAccess::ReadOnly; }>},
    {"readonly", SetAccess<PsAccess::ReadOnly>},
    {"type", Type},
    {"wcheck", Ask<[](const PsObject& object) { return object.Access() == PsAccess::Unlimited; }>},
    {"xcheck", Ask<[](const PsObject& object) { return object.IsExecutable(); }>},
};

}  // namespace

std::span<const PsOperator> PsTypeOperators() {
    return kOperators;
}
