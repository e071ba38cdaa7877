/*
 * Runs procedures on condition, in loops, and under a guard that catches failures. Leaving is
 * itself a failure: exit, stop and quit fail with a status of their own, the false result travels
 * outwards through the running operators, and a loop or Stopped decides whether it ends there.
 * Each operator takes its procedures off the stack before it runs them.
 */
#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

// How a loop ends whose body failed. Exit ends it, stop and quit pass out through it, and other
// failures end it in silence.
bool EndLoop(CRV_PostscriptVM& vm) {
    return vm.TakeExit() || !vm.IsLeaving();
}

bool Exec(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    // A plain failure inside ends here and counts as done; only one that is leaving goes on
    // outwards.
    return vm.Run(std::move(object)) || !vm.IsLeaving();
}

bool If(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    bool condition = false;
    if (!vm.TakeProcedure(procedure) || !vm.Take(condition)) return false;
    return !condition || vm.Run(procedure.Object());
}

bool IfElse(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> if_false, if_true;
    bool condition = false;
    if (!vm.TakeProcedure(if_false) || !vm.TakeProcedure(if_true) || !vm.Take(condition)) {
        return false;
    }
    return vm.Run((condition ? if_true : if_false).Object());
}

template <class Number, class Make>
bool Count(CRV_PostscriptVM& vm, const PsObject& procedure, Number value, Number increment,
           Number limit, Make&& make) {
    // The sign of the increment tells on which side the limit lies: 3 -1 1 runs for 3, 2 and 1.
    // The test comes before the first run, so the body may not run at all.
    for (; increment > 0 ? value <= limit : value >= limit; value += increment) {
        vm.Push(make(value));
        if (!vm.Run(procedure)) return EndLoop(vm);
    }
    return true;
}

bool For(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    PsObject limit, increment, initial;
    if (!vm.TakeProcedure(procedure) || !vm.Take(limit, increment, initial)) return false;
    int integers = 0;
    for (const PsObject& number : {limit, increment, initial}) {
        if (!number.IsNumber()) return vm.Fail(PsStatus::TypeCheck);
        integers += number.Is(PsType::Integer);
    }
    // A single real among the three makes the whole count real: 0 0.25 1 runs five times.
    if (integers < 3) {
        return Count(vm, procedure.Object(), initial.ToReal(), increment.ToReal(), limit.ToReal(),
                     PsObject::Real);
    }
    // Counts in 64 bits, so that the value can pass a limit of 2147483647 and end the loop; in 32
    // bits that step would overflow.
    return Count<std::int64_t>(
        vm, procedure.Object(), initial.ToInteger(), increment.ToInteger(), limit.ToInteger(),
        [](std::int64_t value) { return PsObject::Integer(static_cast<std::int32_t>(value)); });
}

bool Repeat(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    std::int32_t count = 0;
    if (!vm.TakeProcedure(procedure) || !vm.Take(count)) return false;
    // Zero and negative counts run nothing.
    for (; count > 0; --count) {
        if (!vm.Run(procedure.Object())) return EndLoop(vm);
    }
    return true;
}

bool Loop(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    if (!vm.TakeProcedure(procedure)) return false;
    while (vm.Run(procedure.Object())) {
    }
    // The loop ends only when a run fails. Exit makes that a success; unlike in EndLoop, any other
    // failure is passed on.
    return vm.TakeExit();
}

template <PsStatus Status>
bool Leave(CRV_PostscriptVM& vm) {
    return vm.Fail(Status);
}

bool Stopped(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    const bool failed = !vm.Run(std::move(object));
    // A spent budget and quit must not be caught, or the program could go on after either.
    if (vm.budget.Spent() || (failed && vm.last_error == PsStatus::Quit)) return false;
    // Cleared because the failure is dealt with here; the program learns of it from the boolean.
    if (failed) vm.last_error = PsStatus::None;
    vm.Push(PsObject::Boolean(failed));
    return true;
}

constexpr PsOperator kOperators[] = {
    {"break", Leave<PsStatus::Stop>},
    {"countexecstack", PsNoEffect},
    {"exec", Exec},
    {"execstack", PsNoEffect},
    {"exit", Leave<PsStatus::Exit>},
    {"for", For},
    {"if", If},
    {"ifelse", IfElse},
    {"loop", Loop},
    {"quit", Leave<PsStatus::Quit>},
    {"repeat", Repeat},
    {"start", PsNoEffect},
    {"stop", Leave<PsStatus::Stop>},
    {"stopped", Stopped},
};

}  // namespace

std::span<const PsOperator> PsControlOperators() {
    return kOperators;
}
