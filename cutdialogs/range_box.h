#pragma once

#include <string>

#include "toolkit/controls/number_box.h"

// A field for a number that lies between two others. Where the text is the one that was shown
// first, the number is exactly what it was, however many digits it has.
class RangeBox : public CRV_ControlEditBox {
public:
    struct Range {
        double least = 0;
        double most = 0;
        double step = 1;  // of the arrows
        int decimals = 2;
    };

    void ShowNumber(double number, const Range& range);
    [[nodiscard]] double GetNumber() const;
    // Anything else than such a number is refused: the user is told the range, and the field gets
    // the focus.
    [[nodiscard]] bool Check();

private:
    Range range_;
    double first_ = 0;
    std::string shown_;
};
