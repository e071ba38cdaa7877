#include "panels/properties/choice_list.h"

#include <algorithm>

void ChoiceList::SetChoices(std::span<const Choice> choices) {
    choices_ = choices;
    entries_.clear();
    ClearItems();
    for (const Choice& choice : choices) {
        if (!choice.offered) continue;
        entries_.push_back(&choice);
        AddItem(choice.text);
    }
}

void ChoiceList::ShowNumber(ValueAnswer answer, int value) {
    const bool enable = answer != ValueAnswer::Nothing;
    if (IsEnabled() != enable) Enable(enable);
    const auto has_value = [value](const Choice& choice) { return choice.value == value; };
    const auto shown =
        answer == ValueAnswer::Common ? std::ranges::find_if(choices_, has_value) : choices_.end();
    const Choice* const wanted = shown == choices_.end() ? nullptr : &*shown;
    // An entry that isn't offered leaves with the last that has it.
    if (!entries_.empty() && !entries_.back()->offered && entries_.back() != wanted) {
        entries_.pop_back();
        RemoveLastItem();
    }
    auto place = std::ranges::find(entries_, wanted);
    if (wanted && place == entries_.end()) {
        AddItem(wanted->text);
        entries_.push_back(wanted);
        place = std::prev(entries_.end());
    }
    const int index = wanted ? static_cast<int>(place - entries_.begin()) : -1;
    if (GetSelectedItem() != index) SelectItem(index);
}

int ChoiceList::GetNumber() const {
    const int index = GetSelectedItem();
    return index < 0 ? -1 : entries_[static_cast<std::size_t>(index)]->value;
}
