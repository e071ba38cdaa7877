#pragma once

#include "fileio/downloads/download_queue.h"
#include "toolkit/controls/list_view.h"

// The files of the user's orders, with how far each has come.
class CRV_VexoControlDownloadManagerListView : public CRV_ControlListView {
public:
    explicit CRV_VexoControlDownloadManagerListView(const CRV_VexoDownloadQueue& queue)
        : queue_(queue) {}

    // Shows all files anew.
    void Refresh();
    // Only how large this one is, and how far it has come.
    void Refresh(int row);

protected:
    bool OnAttached() override;
    void DrawCell(HDC dc, const RECT& cell, int row) override;

private:
    void SetCell(int row, int column, const std::string& text, UINT marks = 0);

    const CRV_VexoDownloadQueue& queue_;
};
