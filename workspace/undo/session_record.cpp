#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <utility>

#include "document/project/document.h"
#include "document/project/project_file.h"
#include "foundation/files.h"
#include "foundation/string_buffer.h"
#include "workspace/undo/undo.h"

namespace {

constexpr const char* kPrefix = "_vexoauto_state";
// Names the files of the session in the order in which they are read.
constexpr const char* kListName = "_vexoauto_list";

bool LinkOrCopy(const std::string& source, const std::string& target) {
    if (link(source.c_str(), target.c_str()) == 0) return true;
    const auto bytes = FileReadAll(source);
    return bytes && FileWriteAll(target, *bytes);
}

// A list that is half written must never be seen; it need not outlive a power cut.
bool ReplaceList(const std::string& path, const std::string& text) {
    const std::string beside = path + "_new";
    const FileStream file = FileOpen(beside, "wb");
    if (!file || std::fwrite(text.data(), 1, text.size(), file.get()) != text.size()) return false;
    return std::fflush(file.get()) == 0 && std::rename(beside.c_str(), path.c_str()) == 0;
}

std::vector<std::string> ReadList(const std::string& folder) {
    std::vector<std::string> paths;
    const std::string text = FileReadText(PathJoin(folder, kListName)).value_or("");
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        const auto path =
            PathInsideFolder(folder, std::string_view(text).substr(start, end - start));
        if (path) paths.push_back(*path);
        start = end + 1;
    }
    return paths;
}

}  // namespace

std::string SessionRecord::NextName() {
    return kPrefix + std::to_string(++next_);
}

bool SessionRecord::Keep(const ProjectSnapshot& snapshot) {
    Part part{NextName(), snapshot.whole, snapshot.page_id, snapshot.side_files};
    if (!LinkOrCopy(snapshot.path, PathJoin(folder_, part.name))) return false;
    std::vector<Part> parts;
    if (!snapshot.whole) {
        parts = parts_;
        std::erase_if(
            parts, [&](const Part& old) { return !old.whole && old.page_id == snapshot.page_id; });
    }
    parts.push_back(std::move(part));
    return Store(std::move(parts), true);
}

bool SessionRecord::KeepAll(CRV_VexoDocument& document, bool empty) {
    ProjectSnapshot all;
    all.whole = true;
    all.path = PathJoin(folder_, NextName());
    if (!all.Write(document)) return false;
    return Store({{PathGetFileName(all.path), true, 0, all.side_files}}, !empty);
}

bool SessionRecord::Store(std::vector<Part> parts, bool offer) {
    std::string list;
    if (offer)
        for (const Part& part : parts) list += part.name + '\n';
    if (!ReplaceList(PathJoin(folder_, kListName), list)) return false;
    for (const Part& old : parts_)
        if (std::ranges::find(parts, old.name, &Part::name) == parts.end())
            FileDeleteIfExists(PathJoin(folder_, old.name));
    parts_ = std::move(parts);
    return true;
}

bool SessionExists(const std::string& folder) {
    return !ReadList(folder).empty();
}

bool SessionRecover(const std::string& folder, CRV_VexoDocument& document) {
    bool complete = true;
    for (const std::string& path : ReadList(folder)) {
        CRV_VexoVexd file;
        if (!ReadProjectFile(file, document, path, ProjectReadFlags::UndoRestore)) complete = false;
    }
    return complete && document.current_page;
}
