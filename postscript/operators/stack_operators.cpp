#include <algorithm>

#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

// ---- the operand stack

bool Exchange(CRV_PostscriptVM& vm) {
    PsObject b, a;
    if (!vm.Take(b, a)) return false;
    vm.Push(std::move(b));
    vm.Push(std::move(a));
    return true;
}

bool Duplicate(CRV_PostscriptVM& vm) {
    const PsObject* const top = vm.operands.Peek();
    if (!top) return vm.Fail(PsStatus::StackUnderflow);
    vm.Push(*top);
    return true;
}

bool CopyElements(CRV_PostscriptVM& vm, const PsObject& from, const PsObject& to);

bool Copy(CRV_PostscriptVM& vm) {
    PsObject top, source;
    if (!vm.Take(top)) return false;
    if (!top.Is(PsType::Integer)) return vm.Take(source) && CopyElements(vm, source, top);
    const std::int32_t count = top.ToInteger();
    if (count <= 0 || static_cast<std::size_t>(count) > vm.operands.Size()) return true;
    if (!vm.operands.HasRoom(static_cast<std::size_t>(count))) {
        return vm.Fail(PsStatus::RangeCheck);
    }
    vm.operands.CopyTop(static_cast<std::size_t>(count));
    return true;
}

bool Index(CRV_PostscriptVM& vm) {
    std::int32_t n = 0;
    if (!vm.Take(n)) return false;
    if (const PsObject* const object = vm.operands.Peek(n)) vm.Push(PsObject(*object));
    return true;
}

bool Roll(CRV_PostscriptVM& vm) {
    std::int32_t steps = 0, count = 0;
    if (!vm.Take(steps, count)) return false;
    if (count > 0 && static_cast<std::size_t>(count) <= vm.operands.Size()) {
        vm.operands.Roll(static_cast<std::size_t>(count), steps);
    }
    return true;
}

bool Clear(CRV_PostscriptVM& vm) {
    vm.operands.Clear();
    return true;
}

bool Count(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Count(vm.operands.Size()));
    return true;
}

bool ClearToMark(CRV_PostscriptVM& vm) {
    vm.operands.ClearToMark();
    return true;
}

bool CountToMark(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Count(vm.operands.CountToMark().value_or(vm.operands.Size())));
    return true;
}

bool PushMark(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Mark(PsMark::Array));
    return true;
}

bool CloseArray(CRV_PostscriptVM& vm) {
    const auto above = vm.operands.CountToMark(PsMark::Array);
    if (!above) {
        vm.operands.Clear();
        return vm.Fail(PsStatus::TypeCheck);
    }
    std::vector<PsObject> elements = vm.operands.PopMany(*above);
    vm.operands.Drop(1);
    vm.PushArray(std::move(elements));
    return true;
}

bool CloseDictionary(CRV_PostscriptVM& vm) {
    const auto above = vm.operands.CountToMark(PsMark::Dictionary);
    if (!above) return true;
    if (*above % 2 != 0) return vm.Fail(PsStatus::RangeCheck);
    std::vector<PsObject> entries = vm.operands.PopMany(*above);
    vm.operands.Drop(1);
    PsDictionary& dictionary = vm.heap.Make<PsDictionary>();
    const PsObject held(dictionary);
    for (std::size_t i = 0; i < entries.size(); i += 2) {
        dictionary.Put(vm.names.Key(entries[i]), std::move(entries[i + 1]));
    }
    vm.Push(held);
    return true;
}

// ---- arrays, strings and dictionaries

// None when there is no such element.
std::optional<PsObject> ElementAt(const PsObject& container, std::int64_t i) {
    const auto has = [i](const auto* sequence) {
        return i >= 0 && i < static_cast<std::int64_t>(sequence->Size());
    };
    const auto place = static_cast<std::size_t>(i);
    if (PsArray* const array = container.As<PsArray>(); array && has(array)) return (*array)[place];
    if (PsString* const string = container.As<PsString>(); string && has(string)) {
        return PsObject::Integer(static_cast<unsigned char>((*string)[place]));
    }
    return std::nullopt;
}

bool PutElement(const PsObject& container, std::int64_t i, const PsObject& value) {
    if (!ElementAt(container, i)) return false;
    const auto place = static_cast<std::size_t>(i);
    if (PsArray* const array = container.As<PsArray>()) {
        array->Put(place, value);
    } else {
        (*container.As<PsString>())[place] = static_cast<char>(value.ToInteger());
    }
    return true;
}

bool IsSequence(const PsObject& object) {
    return object.Is(PsType::Array) || object.Is(PsType::String);
}

std::size_t SizeOf(const PsObject& object) {
    if (const PsArray* const array = object.As<PsArray>()) return array->Size();
    if (const PsString* const string = object.As<PsString>()) return string->Size();
    if (const PsDictionary* const dictionary = object.As<PsDictionary>()) return dictionary->Size();
    return 0;
}

PsObject Interval(CRV_PostscriptVM& vm, const PsObject& whole, std::size_t start,
                  std::size_t size) {
    if (const PsArray* const array = whole.As<PsArray>()) {
        return PsObject(vm.heap.Make<PsArray>(*array, start, size));
    }
    return PsObject(vm.heap.Make<PsString>(*whole.As<PsString>(), start, size));
}

bool CopyElements(CRV_PostscriptVM& vm, const PsObject& from, const PsObject& to) {
    if (from.Type() != to.Type()) return false;
    vm.budget.Work(SizeOf(from));
    if (const PsDictionary* const source = from.As<PsDictionary>()) {
        for (const PsName key : source->Keys()) to.As<PsDictionary>()->Put(key, *source->Find(key));
        vm.Push(to);
        return true;
    }
    if (!IsSequence(from)) return false;
    if (SizeOf(to) < SizeOf(from)) return vm.Fail(PsStatus::RangeCheck);
    for (std::size_t i = 0; i < SizeOf(from); ++i) {
        const auto place = static_cast<std::int64_t>(i);
        PutElement(to, place, *ElementAt(from, place));
    }
    vm.Push(Interval(vm, to, 0, SizeOf(from)));
    return true;
}

bool Get(CRV_PostscriptVM& vm) {
    PsObject key, container;
    if (!vm.Take(key, container)) return false;
    if (IsSequence(container)) {
        auto element = ElementAt(container, key.ToInteger());
        if (!element) return vm.Fail(PsStatus::RangeCheck);
        vm.Push(*std::move(element));
        return true;
    }
    const PsDictionary* dictionary = container.As<PsDictionary>();
    // Drawings name the dictionaries of a prolog that isn't there.
    if (const PsName name = container.AsName()) dictionary = vm.dictionaries.FindCalled(*name);
    if (!dictionary && !container.Is(PsType::Null)) return vm.Fail(PsStatus::TypeCheck);
    const PsObject* const value = dictionary ? dictionary->Find(vm.names.Key(key)) : nullptr;
    vm.Push(value ? PsObject(*value) : PsObject());
    return true;
}

bool Put(CRV_PostscriptVM& vm) {
    PsObject value, key, container;
    if (!vm.Take(value, key, container)) return false;
    if (IsSequence(container)) {
        return PutElement(container, key.ToInteger(), value) || vm.Fail(PsStatus::RangeCheck);
    }
    if (container.Is(PsType::Null)) return true;
    PsDictionary* const dictionary = container.As<PsDictionary>();
    if (!dictionary) return vm.Fail(PsStatus::TypeCheck);
    dictionary->Put(vm.names.Key(key), std::move(value));
    return true;
}

bool Length(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    vm.Push(PsObject::Count(SizeOf(object)));
    return true;
}

bool GetInterval(CRV_PostscriptVM& vm) {
    PsObject count, index, whole;
    if (!vm.Take(count, index, whole)) return false;
    if (!IsSequence(whole)) return vm.Fail(PsStatus::TypeCheck);
    const std::int64_t start = index.ToInteger();
    const std::int64_t size = std::max(count.ToInteger(), 0);
    if (start < 0 || start + size > static_cast<std::int64_t>(SizeOf(whole))) {
        return vm.Fail(PsStatus::RangeCheck);
    }
    vm.Push(Interval(vm, whole, static_cast<std::size_t>(start), static_cast<std::size_t>(size)));
    return true;
}

// What doesn't fit is left out.
bool PutInterval(CRV_PostscriptVM& vm) {
    PsObject source, index, destination;
    if (!vm.Take(source, index, destination)) return false;
    vm.budget.Work(SizeOf(source));
    for (std::size_t i = 0; IsSequence(source) && i < SizeOf(source); ++i) {
        const auto place = static_cast<std::int64_t>(i);
        PutElement(destination, index.ToInteger() + place, *ElementAt(source, place));
    }
    return true;
}

bool ForAll(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    PsObject container;
    if (!vm.TakeProcedure(procedure) || !vm.Take(container)) return false;
    // False when the walk is over. A pass that merely fails doesn't end it.
    const auto pass = [&] { return vm.Run(procedure.Object()) || !vm.IsLeaving(); };

    if (const PsDictionary* const dictionary = container.As<PsDictionary>()) {
        vm.budget.Work(dictionary->Size());
        for (const PsName key : dictionary->Keys()) {
            // The procedure may have taken it away.
            const PsObject* const value = dictionary->Find(key);
            if (!value) continue;
            vm.Push(PsObject::Name(key));
            vm.Push(PsObject(*value));
            if (!pass()) return vm.TakeExit();
        }
        return true;
    }
    for (std::int64_t i = 0; auto element = ElementAt(container, i); ++i) {
        vm.Push(*std::move(element));
        if (!pass()) return vm.TakeExit();
    }
    return true;
}

bool MakeArray(CRV_PostscriptVM& vm) {
    PsObject size;
    if (!vm.Take(size)) return false;
    const std::int32_t count = size.ToInteger();
    if (count < 0 || static_cast<std::size_t>(count) > kPsMostElements) {
        return vm.Fail(PsStatus::RangeCheck);
    }
    vm.PushArray(std::vector<PsObject>(static_cast<std::size_t>(count)));
    return true;
}

bool MakeString(CRV_PostscriptVM& vm) {
    PsObject size;
    if (!vm.Take(size)) return false;
    if (!size.Is(PsType::Integer)) return vm.Fail(PsStatus::TypeCheck);
    const std::int32_t count = size.ToInteger();
    if (count < 0 || static_cast<std::size_t>(count) > kPsMostElements) {
        return vm.Fail(PsStatus::RangeCheck);
    }
    vm.PushString(std::string(static_cast<std::size_t>(count), '\0'));
    return true;
}

bool LoadArray(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!vm.Take(array)) return false;
    if (!vm.operands.HasRoom(array->Size() + 1)) return vm.Fail(PsStatus::RangeCheck);
    vm.budget.Work(array->Size());
    for (std::size_t i = 0; i < array->Size(); ++i) vm.Push(PsObject((*array)[i]));
    vm.Push(array);
    return true;
}

bool StoreArray(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!vm.Take(array)) return false;
    vm.budget.Work(array->Size());
    PsObject element;
    for (std::size_t i = array->Size(); i-- > 0;) {
        if (!vm.Take(element)) return false;
        array->Put(i, std::move(element));
    }
    vm.Push(array);
    return true;
}

bool SetPacking(CRV_PostscriptVM& vm) {
    return vm.operands.Size() == 0 || vm.Take(vm.packing_mode);
}

bool CurrentPacking(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Boolean(vm.packing_mode));
    return true;
}

constexpr PsOperator kOperators[] = {
    {"aload", LoadArray},
    {"array", MakeArray},
    {"astore", StoreArray},
    {"clear", Clear},
    {"cleartomark", ClearToMark},
    {"copy", Copy},
    {"count", Count},
    {"counttomark", CountToMark},
    {"currentpacking", CurrentPacking},
    {"dup", Duplicate},
    {"exch", Exchange},
    {"forall", ForAll},
    {"get", Get},
    {"getinterval", GetInterval},
    {"index", Index},
    {"length", Length},
    {"mark", PushMark},
    {"pop", PsTakeOnly<1>},
    {"put", Put},
    {"putinterval", PutInterval},
    {"roll", Roll},
    {"setpacking", SetPacking},
    {"string", MakeString},
};

constexpr PsOperator kCloseArray{"]", CloseArray};
constexpr PsOperator kCloseDictionary{">>", CloseDictionary};

}  // namespace

std::span<const PsOperator> PsStackOperators() {
    return kOperators;
}
const PsOperator& PsCloseArray() {
    return kCloseArray;
}
const PsOperator& PsCloseDictionary() {
    return kCloseDictionary;
}
