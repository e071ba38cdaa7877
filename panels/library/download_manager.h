#pragma once

#include "toolkit/controls/download_list.h"
#include "toolkit/windows/form.h"

// Fetches what order files name, and shows how that goes.
class CRV_VexoDownloadManagerDialog : public Form {
public:
    static constexpr int kTemplate = 362;

    CRV_VexoDownloadManagerDialog() : Form(kTemplate), list_(queue) {}

    CRV_VexoDownloadQueue queue;

    // The user is told when the file is no order.
    void AddOrder(const std::string& path, WindowRef owner);

protected:
    bool OnInitDialog() override;
    // Only hides it; the files still come.
    bool OnClose() override;

private:
    void Advance();

    CRV_VexoControlDownloadManagerListView list_;
    int shown_ = 0;  // the file that is coming
};
