/*
 * Turns objects into numbers and texts, compares them, and ends what they share when nobody holds
 * it any more. The last holder's `Release` comes through `LetGo` to `Bury`, which queues the
 * composite in `dying_`; `BuryAll` then destroys one at a time. Each composite knows its place in
 * `living_`, so taking it out needs no search.
 */
#include "postscript/language/object.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/number_text.h"
#include "postscript/language/composites.h"

namespace {

// What an array or dictionary costs besides its elements.
constexpr std::size_t kCompositeBytes = 160;
constexpr std::size_t kCompositeSteps = 4;

}  // namespace

std::int32_t PsTruncate(double value) {
    // Checked first, since clamping leaves it as it is and the cast would be undefined.
    if (std::isnan(value)) return 0;
    using Limits = std::numeric_limits<std::int32_t>;
    // Clamped before the cast, which is only defined within range: 3e9 becomes 2147483647, and
    // -2.7 becomes -2.
    return static_cast<std::int32_t>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

std::int32_t PsObject::ToInteger() const {
    switch (type_) {
        case PsType::Boolean:
        case PsType::Integer:
            return value_.integer;
        case PsType::Real:
            return PsTruncate(value_.real);
        case PsType::String:
            return TextToInt(As<PsString>()->Text());
        default:
            return 0;
    }
}

double PsObject::ToReal() const {
    switch (type_) {
        case PsType::Integer:
            return value_.integer;
        case PsType::Real:
            return value_.real;
        case PsType::String:
            return TextToDouble(As<PsString>()->Text());
        default:
            return 0;
    }
}

std::string PsObject::ToText() const {
    switch (type_) {
        case PsType::Boolean:
            return value_.integer ? "true" : "false";
        case PsType::Integer:
            return std::to_string(value_.integer);
        case PsType::Real:
            return FixedToText(value_.real, 6);
        case PsType::Name:
            return *value_.name;
        case PsType::Operator:
            return std::string(value_.row->name);
        case PsType::String:
            return std::string(As<PsString>()->Text());
        default:
            return "-nostringval-";
    }
}

bool operator==(const PsObject& a, const PsObject& b) {
    // Integer 1 equals real 1.0; a double holds every 32-bit integer exactly.
    if (a.IsNumber() && b.IsNumber()) return a.ToReal() == b.ToReal();
    // Other types never mix: a name and a string with the same letters differ.
    if (a.type_ != b.type_) return false;
    switch (a.type_) {
        case PsType::Null:
            return true;
        case PsType::Operator:
            return a.value_.row == b.value_.row;
        case PsType::Boolean:
        case PsType::Mark:
        case PsType::Save:
            return a.value_.integer == b.value_.integer;
        default:
            return a.value_.shared == b.value_.shared;
    }
}

void PsObject::LetGo(PsComposite& shared) {
    shared.heap_.Bury(shared);
}

void PsHeap::Own(std::unique_ptr<PsComposite> made) {
    budget_.Take(kCompositeBytes);
    budget_.Work(kCompositeSteps);
    // The index that the next line gives it.
    made->place_ = living_.size();
    living_.push_back(std::move(made));
    // Letting go can't fail.
    dying_.reserve(living_.capacity());
}

void PsHeap::Bury(PsComposite& gone) {
    dying_.push_back(&gone);
    // While a burial runs, its loop gets to this one later. Destroying it here would nest one call
    // for each link of a long chain.
    if (!burying_) BuryAll();
}

void PsHeap::BuryAll() {
    burying_ = true;
    while (!dying_.empty()) {
        const std::size_t place = dying_.back()->place_;
        dying_.pop_back();
        // The last one fills the gap: from A, B, C, D, burying B leaves A, D, C, and D's place
        // becomes 1.
        std::swap(living_[place], living_.back());
        living_[place]->place_ = place;
        // Destroyed at the end of this turn, when `living_` is in order again; what its destructor
        // releases only joins `dying_`.
        const std::unique_ptr<PsComposite> gone = std::move(living_.back());
        living_.pop_back();
        budget_.GiveBack(kCompositeBytes);
    }
    burying_ = false;
}

void PsHeap::EmptyAll() {
    // Set before the loop, so that emptying only queues what loses its last holder and `living_`
    // doesn't change underneath. An array that contains itself is freed this way.
    burying_ = true;
    for (const auto& composite : living_) composite->Empty();
    BuryAll();
}
