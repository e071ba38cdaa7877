#pragma once

#include <string>

#include "toolkit/controls/control.h"
#include "toolkit/controls/event.h"

// Tabs of a dialog, each with a page: a window that shows while its tab is chosen.
class CRV_ControlTab : public CRV_Control {
public:
    CRV_ControlTab();

    // Answers the new tab's place, -1 on failure. The first tab is chosen then.
    int AddPage(HWND page, const std::string& title);
    bool SelectPage(int index);
    [[nodiscard]] int GetSelectedPage() const;
    [[nodiscard]] int GetPageCount() const;

    TRV_Event<CRV_ControlTab&> selection_event;

    // Shows the page of the tab that was clicked.
    void HandleNotice(const ControlNotice& notice) override;

private:
    [[nodiscard]] HWND GetPage(int index) const;
};
