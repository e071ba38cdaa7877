#include "cutdialogs/cut_outcome.h"

#include <algorithm>

#include "toolkit/message_boxes.h"

namespace {

constexpr int kErrorTitle = 133;
constexpr int kCutTitle = 167;
constexpr int kSentText = 600;
constexpr int kCancelledText = 605;
constexpr int kNotFoundText = 618;

struct ErrorText {
    CutError error;
    int text;
};

constexpr int kUnknownText = 620;
constexpr ErrorText kErrorTexts[] = {
    {CutError::MachineNotFound, kNotFoundText},
    {CutError::MatNotLoaded, 603},
    {CutError::General, 604},
    {static_cast<CutError>(11), 604},
    {CutError::Cancelled, kCancelledText},
    {CutError::DriverMissing, 610},
    {CutError::Communication, 612},
    {CutError::PaperJam, 613},
    {CutError::NoPaper, 614},
    {CutError::PaperUsedUp, 615},
    {CutError::TrolleyHitWall, 616},
    {CutError::NoCutter, 617},
    {CutError::ConnectionFailed, kNotFoundText},
    {CutError::NoRegMarks, 619},
    {CutError::NothingToCut, 621},
    {CutError::NothingToDraw, 622},
    {CutError::NothingToCutOrDraw, 623},
    {CutError::TooLarge, 624},
};

}  // namespace

int GetCutOutcomeText(const CutOutcome& outcome) {
    if (outcome.cancelled && outcome.error == CutError::None) return kCancelledText;
    if (outcome.succeeded) return kSentText;
    const auto* const found = std::ranges::find(kErrorTexts, outcome.error, &ErrorText::error);
    return found != std::end(kErrorTexts) ? found->text : kUnknownText;
}

void ShowCutOutcome(HWND owner, const CutOutcome& outcome) {
    const int text = GetCutOutcomeText(outcome);
    if (text == kSentText || text == kCancelledText) {
        MessageBoxFromResources(owner, MB_ICONINFORMATION, kCutTitle, text);
    } else {
        ErrorBoxFromResources(owner, kErrorTitle, text);
    }
}
