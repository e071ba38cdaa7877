#pragma once

#include <vector>

#include "toolkit/combo_box.h"
#include "toolkit/control.h"
#include "toolkit/dialog.h"

class CRV_VexoCutter;

// Asks which machine the user has. OK puts it into the user's list and makes it the current one;
// its owner then stores the preferences.
class CRV_VexoCutterChooserDialog : public CRV_Dialog {
public:
    static constexpr int kTemplate = 592;

    std::intptr_t Run(HWND owner);

protected:
    bool OnInitDialog() override;
    bool OnCommand(int command, const DialogMessage& message) override;

private:
    [[nodiscard]] CRV_VexoCutter* GetChosen() const;
    void ShowModels();
    void Accept();

    CRV_ControlDropList brands_;
    CRV_ControlDropList models_;
};

// The user's machines: adds one, removes one or all.
class CRV_VexoCutterManagerDialog : public CRV_Dialog {
public:
    static constexpr int kTemplate = 571;

    std::intptr_t Run(HWND owner);
    // Menus and labels that name cutters are to be built again, and the preferences stored.
    [[nodiscard]] bool HasChanged() const { return changed_; }

protected:
    bool OnInitDialog() override;
    bool OnCommand(int command, const DialogMessage& message) override;

private:
    void ShowCutters();
    void EnableButtons();
    void Remove();
    void RemoveAll();

    CRV_Control list_;
    bool changed_ = false;
};
