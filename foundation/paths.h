#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Paths of files and folders. They are UTF-8, use "/" and compare exactly.

[[nodiscard]] std::string PathJoin(std::string_view folder, std::string_view name);
void PathAddSeparator(std::string& path);

// The path as seen from everywhere: a relative one starts in the program's present folder.
[[nodiscard]] std::string PathMakeAbsolute(const std::string& path);
// The folder that a path's last element lies in.
[[nodiscard]] std::string PathRemoveFileName(std::string_view path, bool with_separator = false);
// The same folder, when it exists.
[[nodiscard]] std::optional<std::string> PathGetExistingFolder(const std::string& path);
[[nodiscard]] std::string PathGetFileName(std::string_view path, bool without_extension = false);
// The text after the last "." of the file name; empty when there is none.
[[nodiscard]] std::string PathGetExtension(std::string_view path);
// Whether the extension is this one, in any letter case ("svg", without the dot).
[[nodiscard]] bool PathHasExtension(std::string_view path, std::string_view extension);

// Equal but for one trailing separator.
[[nodiscard]] bool PathsEqual(std::string_view first, std::string_view second);
[[nodiscard]] inline bool PathsDiffer(std::string_view first, std::string_view second) {
    return !PathsEqual(first, second);
}
// The order of file lists: by file name, without regard to letter case.
[[nodiscard]] bool FileNameLess(const std::string& first, const std::string& second);
// False when an equal path is in the list already.
bool PathListAddUnique(std::vector<std::string>& list, const std::string& path);

// How to reach the path from the folder of `base` (or from `base` when it is a folder itself).
[[nodiscard]] std::string PathMakeRelative(const std::string& base, const std::string& path);

// A path as stored in a file, perhaps on another system: "\" separates as well as "/".
[[nodiscard]] std::string PathFromStored(std::string_view stored);

// A name that came from outside (a package, another program, the network), as a name inside the
// folder: none when it would lead out of it or isn't a name at all.
[[nodiscard]] std::optional<std::string> PathInsideFolder(std::string_view folder,
                                                          std::string_view name);
