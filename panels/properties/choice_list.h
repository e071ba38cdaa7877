#pragma once

#include <span>
#include <vector>

#include "document/object/object_settings.h"
#include "toolkit/controls/combo_box.h"

// One of the values that a list offers. What isn't offered shows all the same while something has
// it.
struct Choice {
    const char* text;
    int value;
    bool offered = true;

    template <class Value>
    constexpr Choice(const char* shown, Value stands_for, bool offers = true)
        : text(shown), value(static_cast<int>(stands_for)), offered(offers) {}
};

// A closed list whose entries stand for values.
class ChoiceList : public CRV_ControlDropList {
public:
    // They must live as long as the list.
    void SetChoices(std::span<const Choice> choices);

    // No entry is chosen for values that differ; nothing at all to choose from makes it grey.
    template <class Value>
    void ShowValue(ValueAnswer answer, Value value) {
        ShowNumber(answer, static_cast<int>(value));
    }
    template <class Value>
    [[nodiscard]] Value GetValue() const {
        return static_cast<Value>(GetNumber());
    }

private:
    void ShowNumber(ValueAnswer answer, int value);
    [[nodiscard]] int GetNumber() const;

    std::span<const Choice> choices_;
    std::vector<const Choice*> entries_;  // as they stand in the list
};
