#include "foundation/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <filesystem>

#include "platform/system/folders.h"
#include "platform/system/text_encoding.h"

namespace {

namespace fs = std::filesystem;

std::atomic<int> last_error = 0;

bool KeepError(int error) {
    last_error = error;
    return false;
}

// Whole files beyond this are no files of ours; they would only fill the memory.
constexpr std::size_t kLargestFile = std::size_t{1} << 31;

template <class Bytes>
std::optional<Bytes> ReadAll(const std::string& path) {
    struct stat info {};
    const FileStream file = FileOpen(path, "rb");
    if (!file || fstat(fileno(file.get()), &info) != 0 || S_ISDIR(info.st_mode)) return {};
    if (static_cast<std::uint64_t>(info.st_size) > kLargestFile) return {};

    // One byte more than expected tells the end without another round.
    Bytes bytes;
    std::size_t length = 0;
    do {
        if (length > kLargestFile) return {};
        bytes.resize(std::max(length * 2, static_cast<std::size_t>(info.st_size) + 1));
        length += std::fread(bytes.data() + length, 1, bytes.size() - length, file.get());
    } while (length == bytes.size());
    if (std::ferror(file.get()) != 0) return {};
    bytes.resize(length);
    return bytes;
}

bool CopyFile(const std::string& source, const std::string& target) {
    const FileStream input = FileOpen(source, "rb");
    SafeFile output;
    if (!input || FolderExists(source) || !output.Open(target)) return false;
    std::array<std::uint8_t, 65536> block;
    std::size_t length = 0;
    while ((length = std::fread(block.data(), 1, block.size(), input.get())) > 0) {
        if (!output.Write(std::span(block).first(length))) return false;
    }
    return std::ferror(input.get()) == 0 && output.Commit();
}

bool MoveFile(const std::string& source, const std::string& target, bool replace) {
    if (!replace) {
        if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0) {
            return true;
        }
        // Some file systems can't promise not to replace.
        if (errno == EEXIST || FileExists(target)) return false;
    }
    if (std::rename(source.c_str(), target.c_str()) == 0) return true;
    if (errno != EXDEV || !CopyFile(source, target)) return false;
    return FileDeleteIfExists(source);
}

// All names in the folder, as far as it can be read.
std::vector<std::string> NamesIn(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        names.push_back(entry->path().filename().string());
    }
    return names;
}

// The entry of the folder with that name in another letter case.
std::optional<std::string> FindEntry(const std::string& folder, const std::string& name) {
    for (const std::string& found : NamesIn(folder)) {
        if (CompareIgnoringCase(found, name) == 0) return found;
    }
    return std::nullopt;
}

}  // namespace

bool FileExists(const std::string& path) {
    std::error_code error;
    return !path.empty() && fs::exists(path, error);
}

bool FolderExists(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

std::optional<std::string> FileFind(const std::string& path) {
    if (FileExists(path)) return path;
    const std::string stored = PathFromStored(path);
    if (stored.empty()) return std::nullopt;
    fs::path found;
    for (const fs::path& part : fs::path(stored)) {
        if (FileExists((found / part).string())) {
            found /= part;
            continue;
        }
        const auto entry = FindEntry(found.empty() ? "." : found.string(), part.string());
        if (!entry) return std::nullopt;
        found /= *entry;
    }
    return found.string();
}

FileStamp FileGetStamp(const std::string& path) {
    struct stat info {};
    if (stat(path.c_str(), &info) != 0) return {};
    constexpr std::int64_t kNanoseconds = 1'000'000'000;
    return {info.st_mtim.tv_sec * kNanoseconds + info.st_mtim.tv_nsec, info.st_size};
}

FileStream FileOpen(const std::string& path, const char* mode) {
    return FileStream(path.empty() ? nullptr : std::fopen(path.c_str(), mode));
}

std::optional<std::vector<std::uint8_t>> FileReadAll(const std::string& path) {
    return ReadAll<std::vector<std::uint8_t>>(path);
}

std::optional<std::string> FileReadText(const std::string& path) {
    return ReadAll<std::string>(path);
}

bool FileWriteAll(const std::string& path, std::span<const std::uint8_t> bytes) {
    return FileWriteAll(
        path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

bool FileWriteAll(const std::string& path, std::string_view text) {
    return !path.empty() && SafeWriteFile(path, text);
}

bool FileCreateEmpty(const std::string& path) {
    return FileWriteAll(path, std::string_view());
}

bool FileDeleteIfExists(const std::string& path) {
    if (path.empty() || unlink(path.c_str()) == 0) return true;
    return errno == ENOENT || KeepError(errno);
}

int LastFileError() {
    return last_error;
}

bool FileMoveToFolder(std::string& path, const std::string& destination, bool replace) {
    const std::string target =
        FolderExists(destination) ? PathJoin(destination, PathGetFileName(path)) : destination;
    if (!MoveFile(path, target, replace)) return false;
    path = target;
    return true;
}

bool FileRename(std::string& path, const std::string& new_name) {
    if (new_name.empty() || new_name.find('/') != std::string::npos) return false;
    const std::string target = PathRemoveFileName(path, true) + new_name;
    if (!MoveFile(path, target, false)) return false;
    path = target;
    return true;
}

std::optional<std::string> FileCopyToFolder(const std::string& source, const std::string& folder,
                                            std::string_view new_name) {
    std::error_code error;
    fs::create_directories(folder, error);
    std::string target =
        PathJoin(folder, new_name.empty() ? PathGetFileName(source) : std::string(new_name));
    if (!CopyFile(source, target)) return std::nullopt;
    return target;
}

std::string FileFreeName(const std::string& folder, const std::string& name) {
    const std::string extension = PathGetExtension(name);
    const std::string ending = extension.empty() ? "" : '.' + extension;
    std::string free = name;
    for (int number = 2; FileExists(PathJoin(folder, free)); ++number)
        free = PathGetFileName(name, true) + " (" + std::to_string(number) + ')' + ending;
    return free;
}

bool FolderCreate(const std::string& path) {
    if (mkdir(path.c_str(), 0777) == 0) return true;
    const int error = errno;
    return FileExists(path) || KeepError(error);
}

bool FolderRemove(const std::string& path) {
    return rmdir(path.c_str()) == 0;
}

std::vector<std::string> FolderListEntries(const std::string& folder) {
    std::vector<std::string> entries;
    for (const std::string& name : NamesIn(folder)) {
        if (!name.starts_with('.')) entries.push_back(PathJoin(folder, name));
    }
    std::sort(entries.begin(), entries.end(), FileNameLess);
    return entries;
}

bool DeleteFolderContents(const std::string& folder, bool recursive) {
    std::error_code error;
    if (folder.empty() || !fs::is_directory(fs::symlink_status(folder, error))) return false;
    for (const std::string& entry : FolderListEntries(folder)) {
        if (!fs::is_directory(fs::symlink_status(entry, error))) {
            FileDeleteIfExists(entry);
        } else if (recursive) {
            DeleteFolderContents(entry, true);
        }
    }
    return true;
}

std::vector<std::string> ListLogicalDrives() {
    std::vector<std::string> roots;
    for (const VolumeInfo& volume : MountedVolumes()) roots.push_back(volume.root);
    return roots;
}

std::optional<DiskSpace> GetDiskSpaceBytes(const std::string& root) {
    struct statvfs info {};
    if (statvfs(root.c_str(), &info) != 0) return std::nullopt;
    const std::uint64_t block = info.f_frsize;
    return DiskSpace{block * info.f_blocks, block * info.f_bavail};
}

std::optional<DiskSpaceGb> GetDiskSpaceGb(const std::string& root) {
    const std::optional<DiskSpace> space = GetDiskSpaceBytes(root);
    if (!space) return std::nullopt;
    const auto gigabytes = [](std::uint64_t bytes) {
        return static_cast<double>(bytes >> 10) / (1 << 20);
    };
    return DiskSpaceGb{gigabytes(space->total), gigabytes(space->free)};
}

std::string GetVolumeLabel(const std::string& root) {
    for (const VolumeInfo& volume : MountedVolumes()) {
        if (PathsEqual(volume.root, root)) return volume.label;
    }
    return {};
}
