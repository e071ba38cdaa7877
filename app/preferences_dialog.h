#pragma once

#include <memory>
#include <vector>

#include "app/preference_panes.h"
#include "toolkit/controls/tab_control.h"
#include "toolkit/windows/ok_cancel_dialog.h"

class PreferencePage;

// Asks for the preferences, with a tab for each of their panes. Lengths show in the unit of the
// rulers. Cancel leaves the settings as they were.
class CRV_VexoOptionsDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 211;
    CRV_VexoOptionsDialog(CRV_AppSettings& settings, MatUnits units, int first_pane);
    ~CRV_VexoOptionsDialog() override;

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    CRV_AppSettings& settings_;
    CRV_AppSettings changed_;
    MatUnits units_;
    int first_pane_;
    std::vector<std::unique_ptr<PreferencePage>> pages_;
    CRV_ControlTab tabs_;
};
