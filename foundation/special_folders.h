#pragma once

#include <string>
#include <string_view>
#include <vector>

// Where the program finds its own files and keeps the user's. Folders have no trailing separator.

[[nodiscard]] std::string GetProgramPath();
[[nodiscard]] std::string GetProgramFolder();
[[nodiscard]] std::string MakeProgramFilePath(std::string_view name);

// The first two may lie on a disk that is away: nothing is made in their place, and the home folder
// stands in. The third is created when missing; the temporary folder stands in for it.
enum class SpecialFolder {
    Desktop,
    Documents,        // the user's own
    CommonDocuments,  // data that the program shares among its documents
};
[[nodiscard]] std::string GetSpecialFolder(SpecialFolder which);
[[nodiscard]] std::string MakeSpecialFolderPath(SpecialFolder which, std::string_view name);
[[nodiscard]] std::string GetDesktopFolder();
[[nodiscard]] std::string MakeDesktopFilePath(std::string_view name);

// Temporary files outlive a restart, so that work can be recovered after a crash. All of them lie
// in "_vexora3", which only the user can open: "Import" for all running programs, and a folder for
// each of them, locked while the program runs.
[[nodiscard]] std::string GetTempFolder();
// Makes these folders, also when somebody has tidied them away since. Until then, and when it
// fails, files go to the temporary folder itself.
[[nodiscard]] bool CreateAppTempFolder();
// The folder of this running program.
[[nodiscard]] std::string GetAppTempFolder();
[[nodiscard]] std::string GetImportFolder();
// Where the pictures of the open project lie, in the folder of this running program; and in that of
// another one.
[[nodiscard]] std::string GetAssetsFolder();
[[nodiscard]] std::string AssetsFolderIn(std::string_view run_folder);
[[nodiscard]] std::string MakeTempFilePath(std::string_view name, bool in_app_folder);

// Folders left by programs that ended without RemoveAppTempFolder, the one used last first. They
// stay with this program, so that no other one offers them too, until it removes them or ends
// itself.
[[nodiscard]] std::vector<std::string> ListCrashedTempFolders();
// Leaves all of them but one to the next program that starts.
void LeaveCrashedTempFolders(const std::string& kept);
// Deletes this program's folder with all that is in it, at a proper end.
void RemoveAppTempFolder();
// Deletes one of the listed folders with all that is in it.
bool RemoveCrashedTempFolder(const std::string& folder);
