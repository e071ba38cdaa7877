#include <algorithm>

#include "postscript/interpreter.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

// Null stands for what a file expects the system to have.
bool AsDictionary(CRV_PostscriptVM& vm, PsObject& object) {
    if (object.Is(PsType::Null)) object = PsObject(vm.heap.Make<PsDictionary>());
    return object.Is(PsType::Dictionary);
}

bool Begin(CRV_PostscriptVM& vm) {
    PsObject object;
    if (!vm.Take(object)) return false;
    if (!AsDictionary(vm, object)) {
        // A name without a value, or a procedure that gives the dictionary.
        if (const PsName name = object.AsName()) {
            PsDictionary* const called = vm.dictionaries.FindCalled(*name);
            if (!called) return vm.Fail(PsStatus::TypeCheck);
            object = PsObject(*called);
        } else if (object.IsExecutable()) {
            if (!vm.Run(std::move(object)) || !vm.Take(object)) return false;
        }
    }
    if (!AsDictionary(vm, object)) return vm.Fail(PsStatus::TypeCheck);
    if (vm.dictionaries.IsFull()) return vm.Fail(PsStatus::RangeCheck);
    vm.dictionaries.Push(*object.As<PsDictionary>());
    return true;
}

bool End(CRV_PostscriptVM& vm) {
    return vm.dictionaries.Pop() || vm.Fail(PsStatus::StackUnderflow);
}

bool Define(CRV_PostscriptVM& vm) {
    PsObject value, key;
    if (!vm.Take(value, key)) return false;
    if (!key.IsNumber() && (!key.Is(PsType::Name) || key.IsExecutable())) {
        return vm.Fail(PsStatus::TypeCheck);
    }
    vm.dictionaries.Top().Put(vm.names.Key(key), std::move(value));
    return true;
}

bool MakeDictionary(CRV_PostscriptVM& vm) {
    double size = 0;
    if (!vm.Take(size)) return false;
    vm.PushDictionary();
    return true;
}

template <auto Member>
bool Named(CRV_PostscriptVM& vm) {
    vm.Push(vm.dictionaries.*Member);
    return true;
}

bool InternalDictionary(CRV_PostscriptVM& vm) {
    return PsTakeOnly<1>(vm) && Named<&PsDictStack::internal>(vm);
}

bool CurrentDictionary(CRV_PostscriptVM& vm) {
    vm.Push(PsObject(vm.dictionaries.Top()));
    return true;
}

bool CountDictionaries(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Count(vm.dictionaries.Size()));
    return true;
}

bool ListDictionaries(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> array;
    if (!vm.Take(array)) return false;
    const std::size_t count = vm.dictionaries.Size();
    for (std::size_t i = 0; i < std::min(count, array->Size()); ++i) {
        array->Put(i, PsObject(vm.dictionaries.At(i)));
    }
    if (count <= array->Size()) vm.Push(PsObject(vm.heap.Make<PsArray>(*array, 0, count)));
    return true;
}

bool Known(CRV_PostscriptVM& vm) {
    PsObject key, object;
    if (!vm.Take(key, object)) return false;
    // There is nothing in what a file expects the system to have: the letters of a font.
    const PsDictionary* const dictionary = object.As<PsDictionary>();
    if (!dictionary && !object.Is(PsType::Null)) return vm.Fail(PsStatus::TypeCheck);
    vm.Push(PsObject::Boolean(dictionary && dictionary->Find(vm.names.Key(key))));
    return true;
}

bool Load(CRV_PostscriptVM& vm) {
    PsObject key;
    if (!vm.Take(key)) return false;
    const PsObject* const value = vm.dictionaries.Lookup(vm.names.Key(key)).value;
    if (!value) return vm.Fail(PsStatus::Undefined);
    vm.Push(PsObject(*value));
    return true;
}

bool Where(CRV_PostscriptVM& vm) {
    PsObject key;
    if (!vm.Take(key)) return false;
    PsDictionary* const dictionary = vm.dictionaries.Lookup(vm.names.Key(key)).dictionary;
    if (dictionary) vm.Push(PsObject(*dictionary));
    vm.Push(PsObject::Boolean(dictionary != nullptr));
    return true;
}

bool Store(CRV_PostscriptVM& vm) {
    PsObject value, key;
    if (!vm.Take(value, key)) return false;
    vm.dictionaries.Store(vm.names.Key(key), std::move(value));
    return true;
}

bool MaxLength(CRV_PostscriptVM& vm) {
    PsHeld<PsDictionary> dictionary;
    if (!vm.Take(dictionary)) return false;
    vm.Push(PsObject::Count(dictionary->Size()));
    return true;
}

// Names that mean operators of the language now go on meaning them, whatever is defined later. The
// short names of drawing programs stay names: others take them for variables.
void BindNames(CRV_PostscriptVM& vm, PsArray& procedure, int depth = 0) {
    constexpr int kDeepest = 1000;
    if (procedure.is_bound || depth > kDeepest) return;
    procedure.is_bound = true;
    vm.budget.Work(procedure.Size());
    for (std::size_t i = 0; i < procedure.Size(); ++i) {
        PsObject& element = procedure[i];
        if (!element.IsExecutable()) continue;
        if (PsArray* const nested = element.As<PsArray>()) {
            BindNames(vm, *nested, depth + 1);
        } else if (const PsName name = element.AsName()) {
            const PsObject* const value = vm.dictionaries.Lookup(name).value;
            if (value && value->Is(PsType::Operator) && !PsIsDrawingOperator(value->AsOperator())) {
                element = *value;
            }
        }
    }
}

bool Bind(CRV_PostscriptVM& vm) {
    PsHeld<PsArray> procedure;
    if (!vm.Take(procedure)) return false;
    BindNames(vm, *procedure);
    vm.Push(procedure);
    return true;
}

// ---- resources: what a program keeps by category and name

PsDictionary* FindCategory(CRV_PostscriptVM& vm, const PsObject& category) {
    const auto found = vm.resources.find(category.ToText());
    return found == vm.resources.end() ? nullptr : &*found->second;
}

void AddCategory(CRV_PostscriptVM& vm, const std::string& name) {
    if (vm.resources.contains(name)) return;
    vm.budget.Take(name.size());
    const PsHeld<PsDictionary> category(vm.heap.Make<PsDictionary>());
    category->SetLasting();
    vm.resources.emplace(name, category);
}

bool FindResource(CRV_PostscriptVM& vm) {
    PsObject category, key;
    if (!vm.Take(category, key)) return false;
    const PsDictionary* const resources = FindCategory(vm, category);
    const PsObject* const value = resources ? resources->Find(vm.names.Key(key)) : nullptr;
    vm.Push(value ? PsObject(*value) : PsObject());
    return true;
}

bool DefineResource(CRV_PostscriptVM& vm) {
    PsObject category, instance, key;
    if (!vm.Take(category, instance, key)) return false;
    if (PsDictionary* const resources = FindCategory(vm, category)) {
        resources->Put(vm.names.Key(key), instance);
        const bool is_category = resources == &*vm.resources.find("Category")->second;
        if (is_category) AddCategory(vm, *vm.names.Key(key));
    }
    vm.Push(std::move(instance));
    return true;
}

bool UndefineResource(CRV_PostscriptVM& vm) {
    PsObject category, key;
    if (!vm.Take(category, key)) return false;
    if (PsDictionary* const resources = FindCategory(vm, category)) {
        resources->Remove(vm.names.Key(key));
    }
    return true;
}

// ---- the machine

bool MemoryStatus(CRV_PostscriptVM& vm) {
    for (const std::int32_t value : {0, 0, 1}) vm.Push(PsObject::Integer(value));
    return true;
}

bool CurrentGlobal(CRV_PostscriptVM& vm) {
    vm.Push(PsObject::Boolean(vm.heap.saves.global_mode));
    return true;
}

bool SetGlobal(CRV_PostscriptVM& vm) {
    return vm.Take(vm.heap.saves.global_mode);
}

// Prologs take lower ones for printers that can't mix spot colours.
bool Version(CRV_PostscriptVM& vm) {
    vm.PushString("3010");
    return true;
}

bool TakeParameters(CRV_PostscriptVM& vm) {
    PsHeld<PsDictionary> parameters;
    return vm.Take(parameters);
}

constexpr PsOperator kOperators[] = {
    {"$error", Named<&PsDictStack::error>},
    {"GlobalFontDirectory", Named<&PsDictStack::fonts>},
    {"SharedFontDirectory", Named<&PsDictStack::fonts>},
    {"begin", Begin},
    {"bind", Bind},
    {"countdictstack", CountDictionaries},
    {"currentdict", CurrentDictionary},
    {"currentglobal", CurrentGlobal},
    {"currentpagedevice", Named<&PsDictStack::page_device>},
    {"currentsystemparams", PsAnswerDictionary<0>},
    {"def", Define},
    {"defineresource", DefineResource},
    {"dict", MakeDictionary},
    {"dictstack", ListDictionaries},
    {"end", End},
    {"errordict", Named<&PsDictStack::error>},
    {"findresource", FindResource},
    {"globaldict", Named<&PsDictStack::global>},
    {"internaldict", InternalDictionary},
    {"known", Known},
    {"load", Load},
    {"maxlength", MaxLength},
    {"resourceforall", PsTakeOnly<4>},
    {"resourcestatus", PsAnswerBoolean<2, false>},
    {"setglobal", SetGlobal},
    {"setpagedevice", TakeParameters},
    {"setuserparams", TakeParameters},
    {"shareddict", Named<&PsDictStack::global>},
    {"statusdict", Named<&PsDictStack::system>},
    {"store", Store},
    {"systemdict", Named<&PsDictStack::system>},
    {"undef", PsTakeOnly<2>},
    {"undefineresource", UndefineResource},
    {"userdict", Named<&PsDictStack::user>},
    {"usertime", PsAnswerInteger<0, 0>},
    {"version", Version},
    {"vmstatus", MemoryStatus},
    {"where", Where},
};

}  // namespace

std::span<const PsOperator> PsDictionaryOperators() {
    return kOperators;
}
