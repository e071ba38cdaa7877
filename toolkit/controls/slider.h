#pragma once

#include <string>

#include "toolkit/controls/control.h"

// A thumb that sets a value within a range.
class CRV_ControlSlider : public CRV_Control {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    void SetRange(int minimum, int maximum);
    void SetValue(int value);
    [[nodiscard]] int GetValue() const;

    void HandleNotice(const ControlNotice& notice) override;

private:
    int told_value_ = 0;  // what the listener knows of
};

// How far a long task has come.
class CRV_ControlProgressBar : public CRV_Control {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    void SetRange(int minimum, int maximum);
    void SetValue(int value);
};
