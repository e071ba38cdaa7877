#include "panels/library/download_manager.h"

#include <array>

#include "foundation/string_buffer.h"
#include "platform/drawing/device_context.h"
#include "toolkit/message_boxes.h"

namespace {

constexpr int kList = 3231;
constexpr int kPace = 200;  // milliseconds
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
        SetCell(row, kSize, SizeText(download.size));
        Refresh(row);
    }
}

void CRV_VexoControlDownloadManagerListView::Refresh(int row) {
    SetCell(row, kProgress, "", LVIF_REDRAW);
    SetCell(row, kStatus, StateName(queue_.Entries()[static_cast<std::size_t>(row)].state));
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

void CRV_VexoDownloadManagerDialog::AddOrder(const std::string& path, WindowRef owner) {
    const std::vector<CRV_VexoDownload> downloads = ReadOrderFile(path);
    if (downloads.empty()) {
        ErrorBoxFormat(owner, "Order", "The file \"%s\" is no order.", path.c_str());
        return;
    }
    if (GetHandle() == nullptr && !Open(owner)) return;
    queue.Add(downloads);
    list_.Refresh();
    Show(true);
    RaiseWindow(GetHandle());
    StartTimer(kPace, [this] { Advance(); });
}

bool CRV_VexoDownloadManagerDialog::OnInitDialog() {
    Bind(list_, kList);
    Anchor(list_, Follow::Width | Follow::Height);
    return true;
}

bool CRV_VexoDownloadManagerDialog::OnClose() {
    Show(false);
    return true;
}

void CRV_VexoDownloadManagerDialog::Advance() {
    const bool goes_on = queue.Advance();
    const std::vector<CRV_VexoDownload>& entries = queue.Entries();
    // Each file shows its last state before the next one begins.
    for (; shown_ < static_cast<int>(entries.size()); ++shown_) {
        list_.Refresh(shown_);
        if (entries[static_cast<std::size_t>(shown_)].state <= DownloadState::Downloading) break;
    }
    if (!goes_on) StopTimer();
}
