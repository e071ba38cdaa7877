/*
 * Holds the arithmetic operators and the table that binds them to their names. Each takes its
 * operands from the stack of the machine, the topmost first, and pushes one result, apart from the
 * one that seeds the random numbers. The templates carry what is common to several operators, and
 * the table fills in the function. An operator that returns false has failed.
 */
#include <cmath>
#include <functional>
#include <numbers>

#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"

namespace {

constexpr double kRadians = std::numbers::pi / 180;

// Integers stay integers, and run over into the other sign.
template <class Function>
bool Calculate(CRV_PostscriptVM& vm) {
    PsObject b, a;
    if (!vm.Take(b, a)) return false;
    if (!b.IsNumber() || !a.IsNumber()) return vm.Fail(PsStatus::TypeCheck);
    if (a.Is(PsType::Integer) && b.Is(PsType::Integer)) {
        const auto bits = [](const PsObject& number) {
            // Unsigned arithmetic wraps, where signed overflow would be undefined: 2147483647 plus
            // 1 becomes -2147483648.
            return static_cast<std::uint32_t>(number.ToInteger());
        };
        vm.Push(PsObject::Integer(static_cast<std::int32_t>(Function()(bits(a), bits(b)))));
    } else {
        vm.PushReals({Function()(a.ToReal(), b.ToReal())});
    }
    return true;
}

template <auto Function>
bool Real(CRV_PostscriptVM& vm) {
    double value = 0;
    if (!vm.Take(value)) return false;
    vm.PushReals({Function(value)});
    return true;
}

// Gives integers back as they are.
template <auto Function>
bool ToWhole(CRV_PostscriptVM& vm) {
    PsObject number;
    if (!vm.Take(number)) return false;
    if (!number.IsNumber()) return vm.Fail(PsStatus::TypeCheck);
    // For round, floor(x + 0.5) sends halves upwards: 2.5 gives 3 and -2.5 gives -2.
    vm.Push(number.Is(PsType::Integer) ? number : PsObject::Real(Function(number.ToReal())));
    return true;
}

template <bool Remainder>
bool DivideWhole(CRV_PostscriptVM& vm) {
    std::int32_t b = 0, a = 0;
    if (!vm.Take(b, a)) return false;
    if (b == 0) return vm.Fail(PsStatus::RangeCheck);
    // In 64 bits, because -2147483648 / -1 is 2147483648, which 32 bits cannot hold; the test
    // below then refuses it. The remainder has the sign of the dividend: -5 mod 3 is -2.
    const std::int64_t result = Remainder ? std::int64_t{a} % b : std::int64_t{a} / b;
    if (result > INT32_MAX) return vm.Fail(PsStatus::RangeCheck);
    vm.Push(PsObject::Integer(static_cast<std::int32_t>(result)));
    return true;
}

template <bool Absolute>
bool ChangeSign(CRV_PostscriptVM& vm) {
    PsObject number;
    if (!vm.Take(number)) return false;
    if (!number.IsNumber()) return vm.Fail(PsStatus::TypeCheck);
    if (Absolute && number.ToReal() >= 0) {
        vm.Push(number);
    } else if (number.Is(PsType::Real)) {
        vm.PushReals({-number.ToReal()});
    } else {
        // Negated without sign, so that the least integer, which has no positive counterpart,
        // comes back as itself and does not overflow.
        vm.Push(PsObject::Integer(
            static_cast<std::int32_t>(-static_cast<std::uint32_t>(number.ToInteger()))));
    }
    return true;
}

bool Divide(CRV_PostscriptVM& vm) {
    double b = 0, a = 0;
    if (!vm.Take(b, a)) return false;
    vm.PushReals({a / b});
    return true;
}

bool Power(CRV_PostscriptVM& vm) {
    double exponent = 0, base = 0;
    if (!vm.Take(exponent, base)) return false;
    vm.PushReals({std::pow(base, exponent)});
    return true;
}

bool Angle(CRV_PostscriptVM& vm) {
    double den = 0, num = 0;
    if (!vm.Take(den, num)) return false;
    const double degrees = std::atan2(num, den) / kRadians;
    // atan2 gives angles from -180 to 180 degrees; the negative ones are turned once round. With
    // num -1 and den 0, -90 becomes 270.
    vm.PushReals({degrees < 0 ? degrees + 360 : degrees});
    return true;
}

bool Random(CRV_PostscriptVM& vm) {
    // Each number follows from the state alone, so the same seed brings the same sequence. Bits 16
    // to 30 are handed out, a range of 0 to 32767.
    vm.random_state = vm.random_state * 214013 + 2531011;
    vm.Push(PsObject::Integer(static_cast<std::int32_t>(vm.random_state >> 16 & 0x7FFF)));
    return true;
}

bool SeedRandom(CRV_PostscriptVM& vm) {
    std::int32_t seed = 0;
    if (!vm.Take(seed)) return false;
    vm.random_state = static_cast<std::uint32_t>(seed);
    return true;
}

constexpr PsOperator kOperators[] = {
    {"abs", ChangeSign<true>},
    {"add", Calculate<std::plus<>>},
    {"atan", Angle},
    {"ceiling", Real<[](double x) { return std::ceil(x); }>},
    {"cos", Real<[](double x) { return std::cos(x * kRadians); }>},
    {"div", Divide},
    {"exp", Power},
    {"floor", Real<[](double x) { return std::floor(x); }>},
    {"idiv", DivideWhole<false>},
    {"ln", Real<[](double x) { return std::log(x); }>},
    {"log", Real<[](double x) { return std::log10(x); }>},
    {"mod", DivideWhole<true>},
    {"mul", Calculate<std::multiplies<>>},
    {"neg", ChangeSign<false>},
    {"rand", Random},
    {"round", ToWhole<[](double x) { return std::floor(x + 0.5); }>},
    {"rrand", Random},
    {"sin", Real<[](double x) { return std::sin(x * kRadians); }>},
    {"sqrt", Real<[](double x) { return std::sqrt(x); }>},
    {"srand", SeedRandom},
    {"sub", Calculate<std::minus<>>},
    {"truncate", ToWhole<[](double x) { return std::trunc(x); }>},
};

}  // namespace

std::span<const PsOperator> PsArithmeticOperators() {
    return kOperators;
}
