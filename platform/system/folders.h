#pragma once

#include <string>
#include <vector>

// The folders of the desktop and of the user, without a trailing separator. Those of the desktop
// may be missing on the disk.
[[nodiscard]] std::string HomeFolderPath();
[[nodiscard]] std::string DesktopFolderPath();
[[nodiscard]] std::string DocumentsFolderPath();
// Where programs keep data of the user that isn't a document.
[[nodiscard]] std::string DataFolderPath();
// Where programs keep what they can do without, but want to find again after a restart.
[[nodiscard]] std::string CacheFolderPath();
[[nodiscard]] std::string ProgramFilePath();

// A disk or a part of one, by the folder where its files appear.
struct VolumeInfo {
    std::string root;
    std::string label;
};

[[nodiscard]] std::vector<VolumeInfo> MountedVolumes();
