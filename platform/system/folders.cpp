#include "platform/system/folders.h"

#include <QStandardPaths>
#include <QStorageInfo>
#include <algorithm>
#include <filesystem>

namespace {

std::string StandardPath(QStandardPaths::StandardLocation which) {
    return QStandardPaths::writableLocation(which).toStdString();
}

}  // namespace

std::string HomeFolderPath() {
    return StandardPath(QStandardPaths::HomeLocation);
}

std::string DesktopFolderPath() {
    return StandardPath(QStandardPaths::DesktopLocation);
}

std::string DocumentsFolderPath() {
    return StandardPath(QStandardPaths::DocumentsLocation);
}

std::string DataFolderPath() {
    return StandardPath(QStandardPaths::GenericDataLocation);
}

std::string CacheFolderPath() {
    return StandardPath(QStandardPaths::GenericCacheLocation);
}

std::string ProgramFilePath() {
    std::error_code error;
    std::string path = std::filesystem::read_symlink("/proc/self/exe", error).string();
    // The system's mark when the program has been replaced while it runs.
    constexpr std::string_view kDeleted = " (deleted)";
    if (path.ends_with(kDeleted)) path.resize(path.size() - kDeleted.size());
    return path;
}

std::vector<VolumeInfo> MountedVolumes() {
    std::vector<VolumeInfo> volumes;
    std::vector<QByteArray> devices;
    for (const QStorageInfo& volume : QStorageInfo::mountedVolumes()) {
        const bool disk = volume.isRoot() || volume.device().startsWith("/dev/");
        const bool known = std::count(devices.begin(), devices.end(), volume.device()) > 0;
        if (!disk || known || !volume.isReady()) continue;
        devices.push_back(volume.device());
        volumes.push_back({volume.rootPath().toStdString(), volume.name().toStdString()});
    }
    return volumes;
}
