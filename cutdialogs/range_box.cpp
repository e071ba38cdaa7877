#include "cutdialogs/range_box.h"

#include "foundation/number_text.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"

void RangeBox::ShowNumber(double number, const Range& range) {
    range_ = range;
    first_ = number;
    SetKind(range.decimals == 0 ? EditKind::Integer
            : range.least < 0   ? EditKind::SignedDecimal
                                : EditKind::Decimal);
    SetDecimals(range.decimals);
    SetSpinRange(range.least, range.most, range.step);
    SetText(FixedToText(number, range.decimals));
    shown_ = GetText();
}

double RangeBox::GetNumber() const {
    return GetText() == shown_ ? first_ : GetDoubleValue();
}

bool RangeBox::Check() {
    const double number = GetNumber();
    if (GetText() == shown_ ||
        (IsDecimalText(GetText()) && number >= range_.least && number <= range_.most)) {
        return true;
    }
    // The user sees which field is meant, and goes on in it.
    TakeFocus();
    SelectAll();
    ErrorBoxFromResources(GetParentWindow(), TextId::InvalidInput, TextId::ValueBetween,
                          FixedToText(range_.least, range_.decimals).c_str(),
                          FixedToText(range_.most, range_.decimals).c_str());
    TakeFocus();
    return false;
}
