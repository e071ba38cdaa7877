#pragma once

#include <memory>
#include <string>

#include "toolkit/controls/control.h"
#include "toolkit/controls/edit_kind.h"
#include "toolkit/controls/event.h"

class CRV_ControlEditBox;

// The two arrows inside a field that step its number.
class CRV_ControlLittleArrows : public CRV_Control {
public:
    bool CreateArrows(const CRV_ControlEditBox& box);
    // Keeps them at the field's right end.
    void Place(const CRV_ControlEditBox& box);
};

// A field for a text or, once it has a kind, for a number: it refuses what doesn't belong there.
// Form::Bind tells what is to happen when the user leaves it with another value.
class CRV_ControlEditBox : public CRV_Control {
public:
    ~CRV_ControlEditBox() override;

    bool Create(HWND dialog, int id, const RECT& rect, const std::string& text) override;
    // With further styles of a field (ES_...).
    bool CreateWithStyle(HWND dialog, int id, const RECT& rect, DWORD style);
    bool DestroyWindow() override;
    [[nodiscard]] int GetDefaultHeight() const override { return 20; }

    // From now on the field takes only such characters; Tab leaves it.
    void SetKind(EditKind kind);
    [[nodiscard]] EditKind GetKind() const { return kind_; }
    // Enter leaves the field too, for the next one that is typed into, so that its value is read.
    void SetCommitOnEnter(bool commit) { commit_on_enter_ = commit; }
    // Enter brought the keys here, and nothing was done in the field since.
    [[nodiscard]] bool IsUntouched() const { return untouched_; }

    // How many characters can be typed.
    void SetLengthLimit(int characters);
    void SelectAll();

    // Gives the field arrows that step its number within the range.
    bool SetSpinRange(double minimum, double maximum, double step);
    void SetStep(double step) { step_ = step; }
    // Digits behind the point of a stepped number. 0 writes six.
    void SetDecimals(int decimals) { decimals_ = decimals; }
    // One step up (1) or down (-1).
    void StepValue(int direction);
    // While an arrow is held its steps follow each other; each reaches the listener.
    [[nodiscard]] bool IsArrowHeld() const { return arrow_held_; }

    // False for an empty field.
    bool ReadInt(int& value) const;
    // An empty field leaves the value as it is.
    bool ReadDouble(double& value) const;
    // 0 for an empty field.
    [[nodiscard]] int GetIntValue() const;
    [[nodiscard]] double GetDoubleValue() const;

    // A printf format; the text may have any length.
    [[gnu::format(printf, 3, 4)]] bool SetTextFormat(bool redraw, const char* format, ...);
    // With so many digits behind the point; 0 writes six.
    bool SetDoubleText(int decimals, double value);
    // What the field stands for has changed: shows it, unless the user is typing another value.
    void ShowText(const std::string& text);
    // "?" stands for the differing values of several objects.
    [[nodiscard]] bool ShowsQuestionMark() const { return GetText() == "?"; }

    TRV_Event<long> change_event;                       // an arrow was clicked: 1 or -1
    TRV_Event<CRV_ControlEditBox*> arrow_let_go_event;  // after its last step
    TRV_Event<CRV_ControlEditBox*> enter_event;         // who hears it may take the keys

    void HandleNotice(const ControlNotice& notice) override;
    void TellIfTyped() override;
    void DropTyped() override;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    [[nodiscard]] bool HasFocus() const;
    [[nodiscard]] bool IsLeftBy(WPARAM key) const;
    void GoToNextText();
    void EndSteps();
    [[nodiscard]] bool SwallowsCharacter(WPARAM character) const;

    EditKind kind_ = EditKind::Unfiltered;
    bool commit_on_enter_ = false;
    bool untouched_ = false;
    std::unique_ptr<CRV_ControlLittleArrows> arrows_;
    double minimum_ = 0.0;
    double maximum_ = 100.0;
    double step_ = 1.0;
    int decimals_ = 2;
    bool arrow_held_ = false;
    std::string told_text_;  // what the listener knows of
};
