#include "foundation/special_folders.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <utility>

#include "foundation/files.h"
#include "platform/system/folders.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kAppFolderName = "_vexora3";
constexpr std::string_view kRunPrefix = "run-";
constexpr std::string_view kGonePrefix = "gone-";

// Held as long as the object lives, and given back by the system when the program dies. A file in
// the folder is locked, and the folder itself: programs that tidy up may take the file, and some
// file systems lock no folders.
class FolderLock {
public:
    FolderLock() = default;
    FolderLock(const std::string& folder, bool wait)
        : file_(open(PathJoin(folder, ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)),
          folder_(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        const int how = LOCK_EX | (wait ? 0 : LOCK_NB);
        if (file_ < 0 || flock(file_, how) != 0 ||
            (flock(folder_, how) != 0 && errno == EWOULDBLOCK))
            Release();
    }
    FolderLock(FolderLock&& other) noexcept { *this = std::move(other); }
    FolderLock& operator=(FolderLock&& other) noexcept {
        std::swap(file_, other.file_);
        std::swap(folder_, other.folder_);
        return *this;
    }
    ~FolderLock() { Release(); }

    [[nodiscard]] bool Held() const { return file_ >= 0; }

private:
    void Release() {
        for (int* const handle : {&file_, &folder_})
            if (const int open = std::exchange(*handle, -1); open >= 0) close(open);
    }

    int file_ = -1, folder_ = -1;
};

struct LockedFolder {
    std::string path;
    FolderLock lock;
};

// The folder of this program, and those of crashed ones that it looks after.
struct RunFolders {
    LockedFolder own;
    std::vector<LockedFolder> crashed;
};

RunFolders& Folders() {
    static RunFolders folders;
    return folders;
}

// Where another user has a folder of that name, this one's has the user's number, too.
std::string AppFolder() {
    const std::string folder = PathJoin(GetTempFolder(), kAppFolderName);
    struct stat info {};
    const bool foreign = lstat(folder.c_str(), &info) == 0 && info.st_uid != geteuid();
    return foreign ? folder + '-' + std::to_string(geteuid()) : folder;
}

// A folder that only the user can open; one that somebody else put there is refused.
bool CreatePrivateFolder(const std::string& path) {
    if (!FolderCreate(path)) return false;
    struct stat info {};
    if (lstat(path.c_str(), &info) != 0) return false;
    return S_ISDIR(info.st_mode) && info.st_uid == geteuid() && chmod(path.c_str(), 0700) == 0;
}

std::string CreateWithParents(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return FolderExists(path) ? path : GetTempFolder();
}

std::string ThatOrHome(const std::string& path) {
    return FolderExists(path) ? path : HomeFolderPath();
}

}  // namespace

std::string GetProgramPath() {
    return ProgramFilePath();
}

std::string GetProgramFolder() {
    return PathRemoveFileName(ProgramFilePath());
}

std::string MakeProgramFilePath(std::string_view name) {
    return PathJoin(GetProgramFolder(), name);
}

std::string GetSpecialFolder(SpecialFolder which) {
    switch (which) {
        case SpecialFolder::Desktop:
            return ThatOrHome(DesktopFolderPath());
        case SpecialFolder::Documents:
            return ThatOrHome(DocumentsFolderPath());
        case SpecialFolder::CommonDocuments:
            return CreateWithParents(DataFolderPath());
    }
    return GetTempFolder();
}

std::string MakeSpecialFolderPath(SpecialFolder which, std::string_view name) {
    return PathJoin(GetSpecialFolder(which), name);
}

std::string GetDesktopFolder() {
    return GetSpecialFolder(SpecialFolder::Desktop);
}

std::string MakeDesktopFilePath(std::string_view name) {
    return PathJoin(GetDesktopFolder(), name);
}

std::string GetTempFolder() {
    std::string folder = CacheFolderPath();
    std::error_code error;
    fs::create_directories(folder, error);
    return folder;
}

bool CreateAppTempFolder() {
    RunFolders& folders = Folders();
    if (folders.own.lock.Held() && FolderExists(folders.own.path)) return true;

    const std::string root = AppFolder();
    if (!CreatePrivateFolder(root) || !CreatePrivateFolder(GetImportFolder())) return false;
    // Nobody may take the new folder for a crashed one before it has its lock.
    const FolderLock all(root, true);
    // One that was tidied away comes back under its name.
    std::string path = folders.own.path;
    if (path.empty()) {
        path = PathJoin(root, std::string(kRunPrefix) + "XXXXXX");
        if (mkdtemp(path.data()) == nullptr) return false;
    } else if (!CreatePrivateFolder(path)) {
        return false;
    }
    FolderLock lock(path, false);
    if (!lock.Held()) return false;
    folders.own = {path, std::move(lock)};
    return true;
}

std::string GetAppTempFolder() {
    const std::string& own = Folders().own.path;
    return own.empty() ? GetTempFolder() : own;
}

std::string GetImportFolder() {
    return PathJoin(AppFolder(), "Import");
}

std::string AssetsFolderIn(std::string_view run_folder) {
    return PathJoin(run_folder, "Assets");
}

std::string GetAssetsFolder() {
    std::string folder = AssetsFolderIn(GetAppTempFolder());
    // Where it can't be made, its files can't be written either, and that is noticed.
    (void)FolderCreate(folder);
    return folder;
}

std::string MakeTempFilePath(std::string_view name, bool in_app_folder) {
    return PathJoin(in_app_folder ? GetAppTempFolder() : GetTempFolder(), name);
}

namespace {

// Under another name first: nobody may find half of the folder, should the program end meanwhile.
bool RemoveRunFolder(const std::string& path) {
    std::string gone = PathJoin(AppFolder(), std::string(kGonePrefix) + PathGetFileName(path));
    if (std::rename(path.c_str(), gone.c_str()) != 0) gone = path;
    std::error_code error;
    fs::remove_all(gone, error);
    return !error;
}

}  // namespace

std::vector<std::string> ListCrashedTempFolders() {
    RunFolders& folders = Folders();
    const std::string root = AppFolder();
    const FolderLock all(root, true);
    for (std::string& path : FolderListEntries(root)) {
        if (PathGetFileName(path).starts_with(kGonePrefix)) {
            std::error_code error;
            fs::remove_all(path, error);
        }
        if (!PathGetFileName(path).starts_with(kRunPrefix) || path == folders.own.path) continue;
        FolderLock lock(path, false);
        if (lock.Held()) folders.crashed.push_back({std::move(path), std::move(lock)});
    }
    std::ranges::sort(folders.crashed, std::ranges::greater{},
                      [](const LockedFolder& folder) { return FileGetStamp(folder.path).written; });
    std::vector<std::string> paths;
    for (const LockedFolder& folder : folders.crashed) paths.push_back(folder.path);
    return paths;
}

void LeaveCrashedTempFolders(const std::string& kept) {
    std::erase_if(Folders().crashed,
                  [&](const LockedFolder& folder) { return folder.path != kept; });
}

void RemoveAppTempFolder() {
    LockedFolder& own = Folders().own;
    if (!own.lock.Held()) return;
    RemoveRunFolder(own.path);
    own = {};
}

bool RemoveCrashedTempFolder(const std::string& folder) {
    std::vector<LockedFolder>& crashed = Folders().crashed;
    for (auto entry = crashed.begin(); entry != crashed.end(); ++entry) {
        if (entry->path != folder) continue;
        const bool removed = RemoveRunFolder(folder);
        crashed.erase(entry);
        return removed;
    }
    return false;
}
