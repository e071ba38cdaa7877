#pragma once

#include <string>

#include "toolkit/number_box.h"

// A length in millimetres that the settings keep in steps. A field that the user leaves alone
// leaves the steps as they were.
class LengthBox : public CRV_ControlEditBox {
public:
    // The length lies between the two others.
    void ShowLength(double millimetres, double least, double most);
    // False when the field wasn't changed, or is empty.
    bool ReadLength(double& millimetres) const;
    // A length that no machine can have is refused, and the field gets the focus.
    [[nodiscard]] bool Check();

private:
    std::string shown_;
    double least_ = 0;
    double most_ = 0;
};
