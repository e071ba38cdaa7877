/*
 * Holds the operators that compare, combine bits and search strings, with the table of their
 * names. Operands come off the stack topmost first, so b is the one pushed last. Comparisons work
 * on two numbers or two texts, and one template serves several operators through the function it
 * is given.
 */
#include <functional>

#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

template <bool Wanted>
bool AreEqual(CRV_PostscriptVM& vm) {
    PsObject b, a;
    if (!vm.Take(b, a)) return false;
    // Two texts are equal when their characters are, whatever kind of text object each is;
    // everything else is left to the objects' own comparison.
    const bool equal = a.IsText() && b.IsText() ? vm.TextOf(a) == vm.TextOf(b) : a == b;
    vm.Push(PsObject::Boolean(equal == Wanted));
    return true;
}

template <class Comparison>
bool Compare(CRV_PostscriptVM& vm) {
    PsObject b, a;
    if (!vm.Take(b, a)) return false;
    if (a.IsNumber() && b.IsNumber()) {
        vm.Push(PsObject::Boolean(Comparison()(a.ToReal(), b.ToReal())));
    } else if (a.IsText() && b.IsText()) {
        vm.Push(PsObject::Boolean(Comparison()(vm.TextOf(a), vm.TextOf(b))));
    } else {
        return vm.Fail(PsStatus::TypeCheck);
    }
    return true;
}

// Of two booleans a boolean, else of all bits.
template <class Function>
bool Combine(CRV_PostscriptVM& vm) {
    PsObject b, a;
    if (!vm.Take(b, a)) return false;
    const std::int32_t result = Function()(a.ToInteger(), b.ToInteger());
    if (a.Is(PsType::Boolean) && b.Is(PsType::Boolean)) {
        // The bits are worked out the same way for both kinds; for booleans only zero or not zero
        // counts.
        vm.Push(PsObject::Boolean(result != 0));
    } else if (b.IsNumber()) {
        vm.Push(PsObject::Integer(result));
    } else {
        return vm.Fail(PsStatus::TypeCheck);
    }
    return true;
}

bool Not(CRV_PostscriptVM& vm) {
    PsObject a;
    if (!vm.Take(a)) return false;
    if (a.Is(PsType::Boolean)) {
        // Not done with ~, which would turn 1 into -2, and that is still not zero.
        vm.Push(PsObject::Boolean(a.ToInteger() == 0));
    } else if (a.Is(PsType::Integer)) {
        vm.Push(PsObject::Integer(~a.ToInteger()));
    } else {
        return vm.Fail(PsStatus::TypeCheck);
    }
    return true;
}

bool ShiftBits(CRV_PostscriptVM& vm) {
    std::int32_t shift = 0, value = 0;
    if (!vm.Take(shift, value)) return false;
    const auto places = static_cast<std::uint32_t>(shift);
    const auto bits = static_cast<std::uint32_t>(value);
    // Positive shifts go left, others right: -4 becomes 4 places once negated without sign, so -64
    // gives -4, as the sign is kept. The remainder keeps the count below 32, since C++ does not
    // define longer shifts.
    vm.Push(PsObject::Integer(shift > 0 ? static_cast<std::int32_t>(bits << (places % 32))
                                        : value >> (-places % 32)));
    return true;
}

template <bool OnlyAtStart>
bool Search(CRV_PostscriptVM& vm) {
    PsObject seek, whole;
    if (!vm.Take(seek, whole)) return false;
    const std::string text = vm.TextOf(whole), wanted = vm.TextOf(seek);
    // Charged by the length of both: 1000 characters searched for 128 cost 2000, and a wanted text
    // under 64 costs nothing.
    vm.budget.Work(text.size() * (wanted.size() / 64));
    const std::size_t place =
        OnlyAtStart ? (text.starts_with(wanted) ? 0 : std::string::npos) : text.find(wanted);
    if (place == std::string::npos) {
        vm.Push(whole);
    } else {
        // What follows the match goes deepest. Searching "abcde" for "cd" pushes "e", "cd", "ab"
        // and then true; without a match the whole text returns under false.
        vm.PushString(text.substr(place + wanted.size()));
        vm.PushString(wanted);
        if (!OnlyAtStart) vm.PushString(text.substr(0, place));
    }
    vm.Push(PsObject::Boolean(place != std::string::npos));
    return true;
}

constexpr PsOperator kOperators[] = {
    {"and", Combine<std::bit_and<>>},
    {"anchorsearch", Search<true>},
    {"bitshift", ShiftBits},
    {"eq", AreEqual<true>},
    {"false", PsAnswerBoolean<0, false>},
    {"ge", Compare<std::greater_equal<>>},
    {"gt", Compare<std::greater<>>},
    {"le", Compare<std::less_equal<>>},
    {"lt", Compare<std::less<>>},
    {"ne", AreEqual<false>},
    {"not", Not},
    {"or", Combine<std::bit_or<>>},
    {"search", Search<false>},
    {"true", PsAnswerBoolean<0, true>},
    {"xor", Combine<std::bit_xor<>>},
};

}  // namespace

std::span<const PsOperator> PsComparisonOperators() {
    return kOperators;
}
