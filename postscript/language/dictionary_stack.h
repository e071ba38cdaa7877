#pragma once

#include <string_view>
#include <vector>

#include "postscript/language/composites.h"
#include "postscript/language/names.h"

// Where names get their meaning: the topmost dictionary that has one decides.
class PsDictStack {
public:
    PsDictStack(PsHeap& heap, PsNames& names);

    struct Found {
        const PsObject* value = nullptr;
        PsDictionary* dictionary = nullptr;
    };
    [[nodiscard]] Found Lookup(PsName name) const;
    // For a name that is run: also what only drawing programs write.
    [[nodiscard]] const PsObject* Meaning(PsName name) const;
    // In the topmost dictionary that has the name, else in the top one.
    void Store(PsName name, PsObject value);
    // The lowest dictionary that is itself called so.
    [[nodiscard]] PsDictionary* FindCalled(std::string_view name) const;

    [[nodiscard]] bool IsFull() const { return stack_.size() >= kMost; }
    void Push(PsDictionary& dictionary) { stack_.emplace_back(dictionary); }
    // False for the three that always stay.
    [[nodiscard]] bool Pop();
    [[nodiscard]] PsDictionary& Top() const { return At(stack_.size() - 1); }
    [[nodiscard]] PsDictionary& At(std::size_t i) const { return *stack_[i]; }
    [[nodiscard]] std::size_t Size() const { return stack_.size(); }

    // Named by operators; only the first three are on the stack.
    const PsHeld<PsDictionary> system;
    const PsHeld<PsDictionary> global;
    const PsHeld<PsDictionary> user;
    const PsHeld<PsDictionary> error;
    const PsHeld<PsDictionary> internal;
    const PsHeld<PsDictionary> page_device;
    const PsHeld<PsDictionary> fonts;

private:
    static constexpr std::size_t kPermanent = 3;
    static constexpr std::size_t kMost = 1000;

    PsBudget& budget_;
    std::vector<PsHeld<PsDictionary>> stack_;
    const PsHeld<PsDictionary> drawing_;
    // Searched when no dictionary of the stack has the name.
    const PsHeld<PsDictionary> further_;
    const PsHeld<PsDictionary> further_drawing_;
};
