#include "fileio/downloads/download_queue.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <utility>

#include "document/project/document.h"
#include "document/project/project_file.h"
#include "fileio/packages/digi_file.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "foundation/url_request.h"
#include "foundation/xml_reader.h"

namespace {

bool OpensAsProject(const std::string& path) {
    const UncountedEdits looking;
    CRV_VexoDocument document;
    CRV_VexoVexd file;
    return ReadProjectFile(file, document, path, 0);
}

bool OpensAs(const std::string& kind, const std::string& path) {
    CRV_Image picture;
    if (kind == "vexo") return ImportDigiContents(path) != nullptr;
    if (kind == "vexofont") return LoadDigiFont(path).has_value();
    if (kind == "vexopat") return LoadDigiPatternImage(path, picture);
    return kind == "vexd3" && OpensAsProject(path);
}

// The shop's name of the file, without any folder that it might lead to.
std::string MakeFileName(const CRV_VexoDownload& download) {
    std::string name = PathGetFileName(PathFromStored(download.name));
    if (name.empty() || name.starts_with('.')) name = download.kind;
    if (!PathHasExtension(name, download.kind)) name += '.' + download.kind;
    return name;
}

// The file in its folder; empty when it is of no use or has no place there.
std::string StoreFile(const CRV_VexoDownload& download, const std::string& content,
                      const std::string& folder) {
    const std::string path = MakeTempFilePath("download." + download.kind, true);
    std::string stored;
    if (FileWriteAll(path, content) && OpensAs(download.kind, path) && FolderCreate(folder))
        stored = FileCopyToFolder(path, folder, FileFreeName(folder, MakeFileName(download)))
                     .value_or("");
    FileDeleteIfExists(path);
    return stored;
}

}  // namespace

std::vector<CRV_VexoDownload> ReadOrderFile(const std::string& path) {
    std::vector<CRV_VexoDownload> downloads;
    CRV_XmlReader reader;
    if (!reader.LoadFromFile(path) || XmlNodeGetName(reader.GetFirstChild()) != "vexoorder")
        return downloads;
    for (const CRV_XmlNodeHandle& item : XmlNodeGetChildren(reader.GetFirstChild())) {
        if (XmlNodeGetName(item) != "item") continue;
        CRV_VexoDownload& download = downloads.emplace_back();
        download.name = XmlNodeGetValueStd(XmlAttributesFind(item, "name"));
        download.kind = XmlNodeGetValueStd(XmlAttributesFind(item, "kind"));
        download.url = XmlNodeGetValueStd(XmlAttributesFind(item, "url"));
        download.size = XmlNodeGetUInt(XmlAttributesFind(item, "size"));
    }
    return downloads;
}

// One file on its way, on a thread of its own.
struct CRV_VexoDownloadQueue::Fetch {
    CRV_UrlRequest request;
    bool is_whole = false;
    std::atomic<std::size_t> received = 0, total = 0;
    std::atomic<bool> is_stopped = false, has_ended = false;
    std::thread thread;

    explicit Fetch(std::string url) {
        request.url = std::move(url);
        request.progress = [this](std::size_t now, std::size_t whole) {
            received = now;
            total = whole;
            return !is_stopped;
        };
        thread = std::thread([this] {
            is_whole = UrlRequestGet(request);
            has_ended = true;
        });
    }
    ~Fetch() {
        is_stopped = true;
        thread.join();
    }
    Fetch(const Fetch&) = delete;
    Fetch& operator=(const Fetch&) = delete;
};

CRV_VexoDownloadQueue::CRV_VexoDownloadQueue() = default;
CRV_VexoDownloadQueue::~CRV_VexoDownloadQueue() = default;

void CRV_VexoDownloadQueue::Add(const std::vector<CRV_VexoDownload>& downloads) {
    entries_.insert(entries_.end(), downloads.begin(), downloads.end());
}

bool CRV_VexoDownloadQueue::Advance() {
    if (fetch_ && fetch_->has_ended) TakeFile();
    if (current_ == entries_.size()) return false;
    CRV_VexoDownload& download = entries_[current_];
    if (!fetch_) {
        download.state = DownloadState::Downloading;
        fetch_ = std::make_unique<Fetch>(download.url);
        return true;
    }
    const std::size_t told = fetch_->total;
    if (told > 0) download.size = static_cast<std::uint32_t>(std::min<std::size_t>(told, ~0U));
    if (download.size > 0)
        download.percent = static_cast<int>(
            std::min<std::uint64_t>(std::uint64_t{fetch_->received} * 100 / download.size, 100));
    return true;
}

void CRV_VexoDownloadQueue::TakeFile() {
    // The thread has done its last step.
    const std::string content = std::move(fetch_->request.reply);
    const bool is_whole = fetch_->is_whole;
    fetch_.reset();
    // Storing may take a while, and whoever hears of it may look at the list.
    CRV_VexoDownload& download = entries_[current_];
    const std::string path =
        is_whole ? StoreFile(download, content, folder_of(download.kind)) : std::string();
    ++current_;
    download.state = path.empty() ? DownloadState::Failed : DownloadState::Finished;
    if (path.empty()) return;
    download.size = static_cast<std::uint32_t>(content.size());
    download.percent = 100;
    if (on_finished) on_finished(std::string(download.kind), path);
}
