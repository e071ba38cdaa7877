#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/paths.h"
#include "platform/system/safe_file.h"

// What the program does with whole files and folders. Nothing here shows a message: callers look at
// the result. To write a file in pieces, use SafeFile.

struct FileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FileStream = std::unique_ptr<std::FILE, FileCloser>;

// True for files and folders.
[[nodiscard]] bool FileExists(const std::string& path);
[[nodiscard]] bool FolderExists(const std::string& path);
// A stored path as it is on this disk: as written, else once more without regard to letter case.
[[nodiscard]] std::optional<std::string> FileFind(const std::string& path);

// Differs once another program has written the file; equal for a file that isn't there.
struct FileStamp {
    std::int64_t written = 0;  // nanoseconds
    std::int64_t size = -1;

    friend bool operator==(const FileStamp&, const FileStamp&) = default;
};
[[nodiscard]] FileStamp FileGetStamp(const std::string& path);

[[nodiscard]] FileStream FileOpen(const std::string& path, const char* mode);
[[nodiscard]] std::optional<std::vector<std::uint8_t>> FileReadAll(const std::string& path);
[[nodiscard]] std::optional<std::string> FileReadText(const std::string& path);
// The old file stands until the new one is whole.
[[nodiscard]] bool FileWriteAll(const std::string& path, std::span<const std::uint8_t> bytes);
[[nodiscard]] bool FileWriteAll(const std::string& path, std::string_view text);
[[nodiscard]] bool FileCreateEmpty(const std::string& path);

// True when no file remains. A failure's system error is kept for the user.
bool FileDeleteIfExists(const std::string& path);
[[nodiscard]] int LastFileError();

// Moves the file into the folder, or to the path when there is no such folder; `path` follows it.
[[nodiscard]] bool FileMoveToFolder(std::string& path, const std::string& destination,
                                    bool replace);
// Gives the file another name in its folder; never replaces a file.
[[nodiscard]] bool FileRename(std::string& path, const std::string& new_name);
// Copies the file into the folder, created when missing, and gives the copy's path.
[[nodiscard]] std::optional<std::string> FileCopyToFolder(const std::string& source,
                                                          const std::string& folder,
                                                          std::string_view new_name = {});

// The name, or one like "Star (2).svg" where a file of the folder has it already.
[[nodiscard]] std::string FileFreeName(const std::string& folder, const std::string& name);

// True when the folder exists afterwards; creates one level.
[[nodiscard]] bool FolderCreate(const std::string& path);
[[nodiscard]] bool FolderRemove(const std::string& path);
// Full paths of the files and folders in it, in the order of their names; hidden ones are left out.
[[nodiscard]] std::vector<std::string> FolderListEntries(const std::string& folder);
// Deletes the files in it, with `recursive` also those of its folders; folders and what links lead
// to remain.
bool DeleteFolderContents(const std::string& folder, bool recursive);

[[nodiscard]] std::vector<std::string> ListLogicalDrives();
struct DiskSpace {
    std::uint64_t total = 0;
    std::uint64_t free = 0;
};
[[nodiscard]] std::optional<DiskSpace> GetDiskSpaceBytes(const std::string& root);
struct DiskSpaceGb {
    double total = 0;
    double free = 0;
};
[[nodiscard]] std::optional<DiskSpaceGb> GetDiskSpaceGb(const std::string& root);
[[nodiscard]] std::string GetVolumeLabel(const std::string& root);
