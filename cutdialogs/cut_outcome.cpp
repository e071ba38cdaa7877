#include "cutdialogs/cut_outcome.h"

#include <algorithm>

#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"

namespace {

struct ErrorText {
    CutError error;
    int text;
};

constexpr ErrorText kErrorTexts[] = {
    {CutError::MachineNotFound, TextId::CutterNotFound},
    {CutError::MatNotLoaded, TextId::LoadMat},
    {CutError::General, TextId::CutFailed},
    {CutError::Cancelled, TextId::CutCancelled},
    {CutError::DriverMissing, TextId::DriverMissing},
    {CutError::Communication, TextId::CommunicationError},
    {CutError::PaperJam, TextId::PaperJam},
    {CutError::NoPaper, TextId::NoPaper},
    {CutError::PaperUsedUp, TextId::PaperUsedUp},
    {CutError::TrolleyHitWall, TextId::TrolleyHitWall},
    {CutError::NoCutter, TextId::NoCutterChosen},
    {CutError::ConnectionFailed, TextId::CutterNotFound},
    {CutError::NoRegMarks, TextId::NoRegistrationMarks},
    {CutError::NothingToCut, TextId::NothingToCut},
    {CutError::NothingToDraw, TextId::NothingToDraw},
    {CutError::NothingToCutOrDraw, TextId::NothingToCutOrDraw},
    {CutError::TooLarge, TextId::TooLargeForMaterial},
    {CutError::NotAllowed, TextId::CutterNotAllowed},
    {CutError::Busy, TextId::CutterBusy},
};

}  // namespace

int GetCutOutcomeText(const CutOutcome& outcome) {
    if (outcome.cancelled && outcome.error == CutError::None) return TextId::CutCancelled;
    if (outcome.succeeded) return TextId::CutSent;
    const auto* const found = std::ranges::find(kErrorTexts, outcome.error, &ErrorText::error);
    return found != std::end(kErrorTexts) ? found->text : TextId::CutFailedForUnknownReason;
}

void ShowCutOutcome(WindowRef owner, const CutOutcome& outcome) {
    const int text = GetCutOutcomeText(outcome);
    if (text == TextId::CutSent || text == TextId::CutCancelled) {
        MessageBoxFromResources(owner, MB_ICONINFORMATION, TextId::CutWithCutter, text);
    } else {
        ErrorBoxFromResources(owner, TextId::Error, text);
    }
}
