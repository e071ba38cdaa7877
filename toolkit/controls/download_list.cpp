#include "toolkit/controls/download_list.h"

#include <array>
#include <utility>

#include "foundation/string_buffer.h"
#include "platform/drawing/device_context.h"

namespace {

enum Column : int { kName, kKind, kSize, kProgress, kStatus };

const char* KindName(const std::string& kind) {
    if (kind == "vexo") return "Cut";
    if (kind == "vexofont") return "Font";
    if (kind == "vexopat") return "Pattern";
    return kind == "vexd3" ? "Project" : "NA";
}

std::string SizeText(std::uint32_t bytes) {
    constexpr double kKilobyte = 1024, kMegabyte = 1024000;
    if (bytes == 0) return "NA";
    return bytes < kMegabyte ? FormatText("%.2f kb", bytes / kKilobyte)
                             : FormatText("%.2f MB", bytes / kMegabyte);
}

const char* StateName(DownloadState state) {
    constexpr std::array kNames{"Waiting", "Downloading", "Finished", "Failed"};
    return kNames[static_cast<std::size_t>(state)];
}

}  // namespace

bool CRV_VexoControlDownloadManagerListView::OnAttached() {
    if (!CRV_ControlListView::OnAttached()) return false;
    constexpr std::pair<const char*, int> kColumns[] = {
        {"Name", 130}, {"Kind", 60}, {"Size", 60}, {" ", 100}, {"Status", 100}};
    for (const auto& [title, width] : kColumns) {
        ListViewColumn column;
        column.width = width;
        column.text = title;
        InsertColumn(column, GetColumnCount());
    }
    DrawColumn(kProgress);
    return ClearItems();
}

void CRV_VexoControlDownloadManagerListView::SetCell(int row, int column, const std::string& text,
                                                     UINT marks) {
    ListViewItem item;
    item.mask = LVIF_TEXT | marks;
    item.item = row;
    item.sub_item = column;
    item.text = text;
    SetItem(item);
}

void CRV_VexoControlDownloadManagerListView::Refresh() {
    ClearItems();
    for (const CRV_VexoDownload& download : queue_.Entries()) {
        ListViewItem item;
        item.item = GetItemCount();
        item.text = download.name;
        const int row = InsertItem(item);
        SetCell(row, kKind, KindName(download.kind));
        Refresh(row);
    }
}

void CRV_VexoControlDownloadManagerListView::Refresh(int row) {
    const CRV_VexoDownload& download = queue_.Entries()[static_cast<std::size_t>(row)];
    SetCell(row, kSize, SizeText(download.size));
    SetCell(row, kProgress, "", LVIF_REDRAW);
    SetCell(row, kStatus, StateName(download.state));
}

void CRV_VexoControlDownloadManagerListView::DrawCell(HDC dc, const RECT& cell, int row) {
    constexpr COLORREF kGreen = 0x00E200;
    constexpr int kEdge = 3;
    const int percent = queue_.Entries()[static_cast<std::size_t>(row)].percent;
    RECT bar{cell.left + kEdge, cell.top + kEdge, cell.right - kEdge, cell.bottom - kEdge};
    bar.right = bar.left + (bar.right - bar.left) * percent / 100;
    const HBRUSH brush = CreateSolidBrush(kGreen);
    FillRect(dc, bar, brush);
    DeleteObject(brush);
}
