#include "panels/library/download_manager.h"

#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kList = 3231;
constexpr int kPace = 200;  // milliseconds

}  // namespace

void CRV_VexoDownloadManagerDialog::AddOrder(const std::string& path, WindowRef owner) {
    const std::vector<CRV_VexoDownload> downloads = ReadOrderFile(path);
    if (downloads.empty()) {
        ErrorBoxFromResources(owner, TextId::Order, TextId::NoOrder, path.c_str());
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
