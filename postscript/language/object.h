#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "postscript/language/budget.h"
#include "postscript/language/saves.h"

class CRV_PostscriptVM;
class PsHeap;

enum class PsType : std::uint8_t {
    Boolean,
    Integer,
    Mark,
    Name,
    Null,
    Operator,
    Real,
    Save,
    // From here on, all holders share one object.
    Array,
    Dictionary,
    File,
    GState,
    String
};

enum class PsAccess : std::uint8_t { Unlimited, ReadOnly, ExecuteOnly, None };
enum class PsMark : std::uint8_t { Array, Dictionary };

// Every run keeps one copy of each name, so equal names have the same address.
using PsName = const std::string*;

// Towards zero; the nearest integer for what is out of range, 0 for what is no number.
[[nodiscard]] std::int32_t PsTruncate(double value);

// A built-in operator: false when it can't do its work.
struct PsOperator {
    std::string_view name;
    bool (*run)(CRV_PostscriptVM& vm);
};

// What all holders of an object share: the elements of an array or string, the entries of a
// dictionary. The heap owns it and lets it go with its last holder.
class PsComposite {
public:
    explicit PsComposite(PsHeap& heap) : heap_(heap) {}
    virtual ~PsComposite() = default;
    PsComposite(const PsComposite&) = delete;
    PsComposite& operator=(const PsComposite&) = delete;

    // Lets go of what it holds.
    virtual void Empty() {}

    bool executable = false;
    PsAccess access = PsAccess::Unlimited;

protected:
    PsHeap& heap_;

private:
    friend class PsHeap;
    friend class PsObject;
    std::uint32_t holders_ = 0;
    std::size_t place_ = 0;
};

// Any value of a program: a number, a name, a procedure.
class PsObject {
public:
    PsObject() = default;
    PsObject(const PsObject& other) : PsObject(other, other.type_) { Hold(); }
    PsObject(PsObject&& other) noexcept : PsObject(other, other.type_) {
        other.type_ = PsType::Null;
    }
    PsObject& operator=(PsObject other) noexcept {
        std::swap(type_, other.type_);
        std::swap(executable_, other.executable_);
        std::swap(access_, other.access_);
        std::swap(value_, other.value_);
        return *this;
    }
    ~PsObject() { Release(); }

    [[nodiscard]] static PsObject Boolean(bool value) {
        return {PsType::Boolean, {.integer = value}};
    }
    [[nodiscard]] static PsObject Integer(std::int32_t value) {
        return {PsType::Integer, {.integer = value}};
    }
    [[nodiscard]] static PsObject Count(std::size_t value) {
        return Integer(static_cast<std::int32_t>(value));
    }
    [[nodiscard]] static PsObject Real(double value) { return {PsType::Real, {.real = value}}; }
    [[nodiscard]] static PsObject Mark(PsMark mark) {
        return {PsType::Mark, {.integer = static_cast<std::int32_t>(mark)}};
    }
    [[nodiscard]] static PsObject Save(std::uint32_t number) {
        return {PsType::Save, {.integer = static_cast<std::int32_t>(number)}};
    }
    [[nodiscard]] static PsObject Name(PsName name, bool executable = false) {
        return {PsType::Name, {.name = name}, executable};
    }
    [[nodiscard]] static PsObject Operator(const PsOperator& row) {
        return {PsType::Operator, {.row = &row}, true};
    }
    template <std::derived_from<PsComposite> Composite>
    explicit PsObject(Composite& shared) : PsObject(Composite::kType, {.shared = &shared}) {
        Hold();
    }

    [[nodiscard]] PsType Type() const { return type_; }
    [[nodiscard]] bool Is(PsType type) const { return type_ == type; }
    [[nodiscard]] bool IsNumber() const { return Is(PsType::Integer) || Is(PsType::Real); }
    [[nodiscard]] bool IsText() const { return Is(PsType::Name) || Is(PsType::String); }
    [[nodiscard]] bool IsProcedure() const { return Is(PsType::Array) && IsExecutable(); }

    [[nodiscard]] bool IsExecutable() const {
        return IsShared() ? value_.shared->executable : executable_;
    }
    void SetExecutable(bool executable) {
        (IsShared() ? value_.shared->executable : executable_) = executable;
    }
    [[nodiscard]] PsAccess Access() const { return IsShared() ? value_.shared->access : access_; }
    void SetAccess(PsAccess access) { (IsShared() ? value_.shared->access : access_) = access; }

    // Any object as a number: a string by what it spells, 0 for what has no number.
    [[nodiscard]] std::int32_t ToInteger() const;
    [[nodiscard]] double ToReal() const;
    // Any object as a text, as programs print it and as dictionaries keep their keys.
    [[nodiscard]] std::string ToText() const;

    [[nodiscard]] PsName AsName() const { return Is(PsType::Name) ? value_.name : nullptr; }
    [[nodiscard]] std::uint32_t SaveNumber() const {
        return static_cast<std::uint32_t>(value_.integer);
    }
    [[nodiscard]] const PsOperator& AsOperator() const { return *value_.row; }
    [[nodiscard]] bool IsMark(PsMark mark) const {
        return Is(PsType::Mark) && value_.integer == static_cast<std::int32_t>(mark);
    }
    template <class Composite>
    [[nodiscard]] Composite* As() const {
        return Is(Composite::kType) ? static_cast<Composite*>(value_.shared) : nullptr;
    }

    // Equal in value; what is shared is equal when it is the same one.
    friend bool operator==(const PsObject& a, const PsObject& b);

private:
    union Value {
        std::int32_t integer;
        double real;
        PsName name;
        const PsOperator* row;
        PsComposite* shared;
    };

    PsObject(PsType type, Value value, bool executable = false)
        : type_(type), executable_(executable), value_(value) {}
    PsObject(const PsObject& other, PsType type)
        : type_(type),
          executable_(other.executable_),
          access_(other.access_),
          value_(other.value_) {}

    [[nodiscard]] bool IsShared() const { return type_ >= PsType::Array; }
    void Hold() {
        if (IsShared()) ++value_.shared->holders_;
    }
    void Release() {
        if (IsShared() && --value_.shared->holders_ == 0) LetGo(*value_.shared);
    }
    static void LetGo(PsComposite& shared);

    PsType type_ = PsType::Null;
    bool executable_ = false;
    PsAccess access_ = PsAccess::Unlimited;
    Value value_{.integer = 0};
};

// Holds one that is known to be of a certain type, or none.
template <class Composite>
class PsHeld {
public:
    PsHeld() = default;
    explicit PsHeld(Composite& shared) : object_(shared) {}
    explicit PsHeld(PsObject object)
        : object_(object.Is(Composite::kType) ? std::move(object) : PsObject()) {}

    [[nodiscard]] explicit operator bool() const { return object_.Is(Composite::kType); }
    [[nodiscard]] Composite& operator*() const { return *object_.As<Composite>(); }
    [[nodiscard]] Composite* operator->() const { return object_.As<Composite>(); }
    [[nodiscard]] const PsObject& Object() const { return object_; }

private:
    PsObject object_;
};

// Owns everything that objects share during one run.
class PsHeap {
public:
    explicit PsHeap(PsBudget& budget) : saves(budget), budget_(budget) {}
    ~PsHeap() {
        saves.ForgetAll();
        EmptyAll();
    }
    PsHeap(const PsHeap&) = delete;
    PsHeap& operator=(const PsHeap&) = delete;

    template <class Composite, class... Arguments>
    [[nodiscard]] Composite& Make(Arguments&&... arguments) {
        auto owned = std::make_unique<Composite>(*this, std::forward<Arguments>(arguments)...);
        Composite& made = *owned;
        Own(std::move(owned));
        return made;
    }

    // Ends all that holds itself, or that only such things hold.
    void EmptyAll();
    [[nodiscard]] PsBudget& Budget() { return budget_; }

    PsSaves saves;

private:
    friend class PsObject;
    void Own(std::unique_ptr<PsComposite> made);
    // One after the other: what a long chain lets go of waits for its turn.
    void Bury(PsComposite& gone);
    void BuryAll();

    PsBudget& budget_;
    std::vector<std::unique_ptr<PsComposite>> living_;
    std::vector<PsComposite*> dying_;
    bool burying_ = false;
};
