#pragma once

#include <vector>

#include "toolkit/windows/ok_cancel_dialog.h"

class CRV_VexoCutter;

// Asks which machine the user has. OK puts it into the user's list and makes it the current one;
// its owner then stores the preferences.
class CRV_VexoCutterChooserDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 592;
    CRV_VexoCutterChooserDialog() : CRV_OkCancelDialog(kTemplate) {}

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    [[nodiscard]] CRV_VexoCutter* GetChosen() const;
    void ShowModels();

    CRV_ControlDropList brands_;
    CRV_ControlDropList models_;
};

// The user's machines: adds one, removes one or all.
class CRV_VexoCutterManagerDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 571;
    CRV_VexoCutterManagerDialog() : CRV_OkCancelDialog(kTemplate) {}

    // Menus and labels that name cutters are to be built again, and the preferences stored.
    [[nodiscard]] bool HasChanged() const { return changed_; }

protected:
    bool OnInitDialog() override;

private:
    void ShowCutters();
    void EnableButtons();
    void Add();
    void Remove();
    void RemoveAll();

    ListBox list_;
    bool changed_ = false;
};
