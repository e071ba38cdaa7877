#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

enum class DownloadState { Waiting = 0, Downloading = 1, Finished = 2, Failed = 3 };

// A file that the user has ordered.
struct CRV_VexoDownload {
    std::string name;
    std::string kind;  // its extension: "vexo", "vexofont", "vexopat" or "vexd3"
    std::string url;
    std::uint32_t size = 0;  // bytes; 0 while it isn't known
    int percent = 0;
    DownloadState state = DownloadState::Waiting;
};

// The files of an order; none for any other file.
[[nodiscard]] std::vector<CRV_VexoDownload> ReadOrderFile(const std::string& path);

// Fetches files one after the other. Only a file that is whole, and can be read as what it is said
// to be, comes to its folder.
class CRV_VexoDownloadQueue {
public:
    CRV_VexoDownloadQueue();
    // Ends what is being fetched.
    ~CRV_VexoDownloadQueue();
    CRV_VexoDownloadQueue(const CRV_VexoDownloadQueue&) = delete;
    CRV_VexoDownloadQueue& operator=(const CRV_VexoDownloadQueue&) = delete;

    std::function<std::string(const std::string& kind)> folder_of;
    std::function<void(const std::string& kind, const std::string& path)> on_finished;

    void Add(const std::vector<CRV_VexoDownload>& downloads);
    [[nodiscard]] const std::vector<CRV_VexoDownload>& Entries() const { return entries_; }

    // To be called now and then: notes what has come meanwhile, and begins with the next file.
    // False when there is nothing to wait for.
    bool Advance();

private:
    struct Fetch;

    void TakeFile();

    std::vector<CRV_VexoDownload> entries_;
    std::size_t current_ = 0;  // the first one that isn't done
    std::unique_ptr<Fetch> fetch_;
};
