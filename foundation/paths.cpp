#include "foundation/paths.h"

#include <algorithm>
#include <filesystem>

#include "foundation/files.h"
#include "platform/system/text_encoding.h"

namespace {

std::string_view FileName(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

// Where the "." of the extension stands; the end when there is none. A leading "." hides a file.
std::size_t ExtensionDot(std::string_view path) {
    const std::string_view name = FileName(path);
    const std::size_t dot = name.rfind('.');
    if (dot == std::string_view::npos || dot == 0) return path.size();
    return path.size() - name.size() + dot;
}

std::string_view WithoutTrailingSeparator(std::string_view path) {
    if (path.size() > 1 && path.ends_with('/')) path.remove_suffix(1);
    return path;
}

}  // namespace

std::string PathJoin(std::string_view folder, std::string_view name) {
    std::string path(folder);
    if (!path.empty()) PathAddSeparator(path);
    return path.append(name);
}

void PathAddSeparator(std::string& path) {
    if (!path.ends_with('/')) path += '/';
}

std::string PathRemoveFileName(std::string_view path, bool with_separator) {
    const std::size_t slash = path.rfind('/');
    if (slash == std::string_view::npos) return {};
    const bool root = slash == 0;
    return std::string(path.substr(0, with_separator || root ? slash + 1 : slash));
}

std::string PathMakeAbsolute(const std::string& path) {
    std::error_code error;
    const std::filesystem::path whole = std::filesystem::absolute(path, error);
    return path.empty() || error ? path : whole.lexically_normal().string();
}

std::optional<std::string> PathGetExistingFolder(const std::string& path) {
    std::string folder = PathRemoveFileName(path);
    if (!FolderExists(folder)) return std::nullopt;
    return folder;
}

std::string PathGetFileName(std::string_view path, bool without_extension) {
    path = WithoutTrailingSeparator(path);
    if (without_extension) path = path.substr(0, ExtensionDot(path));
    return std::string(FileName(path));
}

std::string PathGetExtension(std::string_view path) {
    return std::string(path.substr(std::min(ExtensionDot(path) + 1, path.size())));
}

bool PathHasExtension(std::string_view path, std::string_view extension) {
    return CompareIgnoringCase(PathGetExtension(path), extension) == 0;
}

bool PathsEqual(std::string_view first, std::string_view second) {
    return WithoutTrailingSeparator(first) == WithoutTrailingSeparator(second);
}

bool FileNameLess(const std::string& first, const std::string& second) {
    const int order = CompareIgnoringCase(FileName(first), FileName(second));
    return order != 0 ? order < 0 : first < second;
}

bool PathListAddUnique(std::vector<std::string>& list, const std::string& path) {
    const auto same = [&](const std::string& other) { return PathsEqual(path, other); };
    if (std::any_of(list.begin(), list.end(), same)) return false;
    list.push_back(path);
    return true;
}

std::string PathMakeRelative(const std::string& base, const std::string& path) {
    const std::string folder = FolderExists(base) ? base : PathRemoveFileName(base);
    const std::string relative = std::filesystem::path(path).lexically_relative(folder).string();
    return relative.empty() ? path : relative;
}

std::string PathFromStored(std::string_view stored) {
    std::string path(stored);
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

std::optional<std::string> PathInsideFolder(std::string_view folder, std::string_view name) {
    const auto control = [](char c) { return static_cast<unsigned char>(c) < 0x20; };
    const bool drive = name.size() > 1 && name[1] == ':';
    if (drive || std::any_of(name.begin(), name.end(), control)) return std::nullopt;
    const std::filesystem::path inside = PathFromStored(name);
    if (inside.is_absolute() || !inside.has_filename()) return std::nullopt;
    for (const std::filesystem::path& part : inside) {
        if (part == "..") return std::nullopt;
    }
    const std::string normal = inside.lexically_normal().string();
    if (normal == "." || normal.ends_with('/')) return std::nullopt;
    return PathJoin(folder, normal);
}
