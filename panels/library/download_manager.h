#pragma once

#include "fileio/downloads/download_queue.h"
#include "toolkit/form.h"
#include "toolkit/list_view.h"

// The files of the user's orders, with how far each has come.
class CRV_VexoControlDownloadManagerListView : public CRV_ControlListView {
public:
    explicit CRV_VexoControlDownloadManagerListView(const CRV_VexoDownloadQueue& queue)
        : queue_(queue) {}

    // Shows all files anew.
    void Refresh();
    // Only how far this one has come.
    void Refresh(int row);

protected:
    bool OnAttached() override;
    void DrawCell(HDC dc, const RECT& cell, int row) override;

private:
    void SetCell(int row, int column, const std::string& text, UINT marks = 0);

    const CRV_VexoDownloadQueue& queue_;
};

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
