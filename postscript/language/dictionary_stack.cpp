/*
 * Makes the dictionaries that a run starts with and finds in them what a name means. `Lookup` goes
 * down the stack from the top and then tries `further_`; `Meaning` adds `further_drawing_` for
 * names that are run, and `Store` uses `Lookup` to choose where a value goes. Both fallbacks stay
 * off the stack, so programs' own definitions come before them.
 */
#include "postscript/language/dictionary_stack.h"

#include <algorithm>

#include "postscript/operators/operator_tables.h"

namespace {

void Define(PsDictionary& dictionary, PsNames& names, std::span<const PsOperator> table) {
    // By reference, because the object keeps the row's address: the tables must outlive the
    // dictionaries.
    for (const PsOperator& row : table) {
        dictionary.Put(names.Get(row.name), PsObject::Operator(row));
    }
}

}  // namespace

PsDictStack::PsDictStack(PsHeap& heap, PsNames& names)
    : system(heap.Make<PsDictionary>("systemdict")),
      global(heap.Make<PsDictionary>("globaldict")),
      user(heap.Make<PsDictionary>("userdict")),
      error(heap.Make<PsDictionary>("errordict")),
      internal(heap.Make<PsDictionary>("internaldict")),
      page_device(heap.Make<PsDictionary>("pagedevicedict")),
      fonts(heap.Make<PsDictionary>("GlobalFontDirectory")),
      budget_(heap.Budget()),
      stack_{system, global, user},
      drawing_(heap.Make<PsDictionary>("systemai_dict")),
      further_(heap.Make<PsDictionary>()),
      further_drawing_(heap.Make<PsDictionary>()) {
    for (const auto* const lasting : {&system, &global, &fonts}) (*lasting)->SetLasting();
    for (const auto table : PsSystemOperators()) Define(*system, names, table);
    system->Put(names.Get("languagelevel"), PsObject::Integer(2));
    Define(*drawing_, names, PsDrawingOperators());
    Define(*further_, names, PsFurtherOperators());
    Define(*further_drawing_, names, PsFurtherDrawingOperators());
    // `drawing_` is declared after `stack_` and isn't made yet when that gets its first three, so
    // it can only be added here. As the fourth, it can be popped.
    stack_.push_back(drawing_);
    page_device->Put(
        names.Get("PageSize"),
        PsObject(heap.Make<PsArray>(std::vector{PsObject::Integer(612), PsObject::Integer(792)})));
}

PsDictStack::Found PsDictStack::Lookup(PsName name) const {
    Found drawing_operator;
    for (std::size_t i = stack_.size(); i-- > 0;) {
        PsDictionary& dictionary = At(i);
        const PsObject* const value = dictionary.Find(name);
        if (!value) continue;
        // Counts the dictionaries searched so far: in a stack of 5, a hit at 3 costs 2.
        budget_.Work(stack_.size() - i);
        // Only a built-in drawing operator gives way to a definition further down. If the program
        // has put something else under that name in `drawing_`, this counts at once. Say
        // `drawing_` is at 3 and userdict at 2, and both have the name: the operator is
        // remembered, the search goes on, and userdict's value is returned.
        if (&dictionary != &*drawing_ ||
            !(value->Is(PsType::Operator) && PsIsDrawingOperator(value->AsOperator())))
            return {value, &dictionary};
        // What the program itself defines further down has that meaning.
        drawing_operator = {value, &dictionary};
    }
    if (drawing_operator.value) return drawing_operator;
    budget_.Work(stack_.size());
    const PsObject* const value = further_->Find(name);
    return {value, value ? &*further_ : nullptr};
}

const PsObject* PsDictStack::Meaning(PsName name) const {
    const PsObject* const value = Lookup(name).value;
    return value ? value : further_drawing_->Find(name);
}

void PsDictStack::Store(PsName name, PsObject value) {
    // A name found only in `further_` goes to the top dictionary, so the built-in entries there
    // stay as they are. A drawing operator that nothing below defines is replaced in `drawing_`
    // itself.
    PsDictionary* const dictionary = Lookup(name).dictionary;
    (dictionary && dictionary != &*further_ ? *dictionary : Top()).Put(name, std::move(value));
}

PsDictionary* PsDictStack::FindCalled(std::string_view name) const {
    const auto called = std::ranges::find_if(
        stack_, [&](const PsHeld<PsDictionary>& entry) { return entry->name == name; });
    budget_.Work(stack_.size());
    return called == stack_.end() ? nullptr : &**called;
}

bool PsDictStack::Pop() {
    // The stack never gets shorter than this, so `Top` needs no check for an empty one.
    if (stack_.size() <= kPermanent) return false;
    stack_.pop_back();
    return true;
}
