#include "workspace/undo/session_record.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <cstdio>
#include <ctime>
#include <optional>
#include <utility>

#include "document/page/layer_xml.h"
#include "document/page/page.h"
#include "document/page/page_xml.h"
#include "document/project/document.h"
#include "document/project/project_file.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "foundation/xml_writer.h"

namespace {

constexpr const char* kPrefix = "_vexoauto_state";
// Names the files of the session in the order in which they are read.
constexpr const char* kListName = "_vexoauto_list";
constexpr const char* kProjectName = "_vexoauto_project";

// It need not outlive a power cut.
bool WriteFile(const std::string& path, const std::string& text) {
    const FileStream file = FileOpen(path, "wb");
    return file && std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
           std::fflush(file.get()) == 0;
}

// A list that is half written must never be seen.
bool ReplaceList(const std::string& path, const std::string& text) {
    const std::string beside = path + "_new";
    return WriteFile(beside, text) && std::rename(beside.c_str(), path.c_str()) == 0;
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

// ---- one state as a file: a project's text, of which the texts of layers lie in files of their
// own. Each piece is a line "size", followed by that many bytes, or a line "size place file".

class StateFileWriter {
public:
    std::string Write(const CRV_VexoDocument& document, const ProjectState& state) {
        text_.OpenBuffer({.write_header = false});
        text_.WriteText("<xml>\n");
        if (state.whole) ProjectNotesWriteXml(document.notes, text_);
        const unsigned flags =
            state.whole ? DocumentXmlFlags::UndoAllPages : DocumentXmlFlags::UndoPage;
        DocumentWriteXmlBody(document, text_, flags, [&](const CRV_VexoPage& page) {
            const auto kept = std::ranges::find(state.pages, page.id, &PageState::id);
            PageWriteStartXml(page, text_);
            AddLayers(*(*kept)->layers);
            text_.WriteText(kPageEnd);
        });
        text_.WriteText("</xml>\n");
        AddText();
        return std::move(file_);
    }

private:
    void AddLayers(const PageLayers& layers) {
        int open_folders = 0;
        const auto end_folders = [&](int depth) {
            for (; open_folders > depth; --open_folders) text_.WriteText(kLayerFolderEnd);
        };
        for (const PageLayers::Row& row : layers.rows) {
            end_folders(row.depth);
            Add(row);
            if (row.folder) ++open_folders;
        }
        end_folders(0);
    }

    // Texts that follow one another are one piece.
    void Add(const PageLayers::Row& row) {
        if (!text_.Text().empty()) AddText();
        if (row.file != from_ || row.place != place_ + size_) {
            AddRange();
            from_ = row.file;
            place_ = row.place;
        }
        size_ += row.size;
    }

    void AddRange() {
        if (from_)
            file_ += std::to_string(size_) + ' ' + std::to_string(place_) + ' ' +
                     PathGetFileName(from_->Path()) + '\n';
        from_ = nullptr;
        size_ = 0;
    }

    void AddText() {
        AddRange();
        file_ += std::to_string(text_.Text().size()) + '\n' + text_.Text();
        text_.OpenBuffer({.write_header = false});
    }

    std::string file_;
    CRV_XmlWriterMemory text_;  // not yet in the file
    const LayerTextFile* from_ = nullptr;
    std::uint64_t place_ = 0, size_ = 0;
};

bool ReadNumber(std::string_view& line, std::uint64_t& number) {
    const char* const end = line.data() + line.size();
    const auto [stop, error] = std::from_chars(line.data(), end, number);
    if (error != std::errc()) return false;
    line.remove_prefix(static_cast<std::size_t>(stop - line.data()));
    if (!line.empty()) line.remove_prefix(1);
    return true;
}

std::optional<std::string> ReadStateFile(const std::string& folder, const std::string& path) {
    const auto file = FileReadText(path);
    if (!file) return std::nullopt;
    std::string text;
    LayerTextReader texts;
    for (std::string_view rest = *file; !rest.empty();) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        std::uint64_t size = 0, place = 0;
        if (!ReadNumber(line, size)) return std::nullopt;
        if (line.empty()) {
            if (size > rest.size()) return std::nullopt;
            text += rest.substr(0, size);
            rest.remove_prefix(size);
            continue;
        }
        if (!ReadNumber(line, place)) return std::nullopt;
        const auto from = PathInsideFolder(folder, line);
        if (!from || !texts.Read(*from, place, size, text)) return std::nullopt;
    }
    return text;
}

}  // namespace

bool SessionRecord::Keep(const CRV_VexoDocument& document,
                         std::shared_ptr<const ProjectState> state, bool offer) {
    up_to_date_ = false;
    if (!state) return false;
    const std::string name = kPrefix + std::to_string(++next_);
    const std::string path = PathJoin(folder_, name);
    if (!WriteFile(path, StateFileWriter().Write(document, *state))) {
        FileDeleteIfExists(path);
        return false;
    }
    std::vector<Part> parts;
    if (!state->whole) {
        parts = parts_;
        std::erase_if(parts, [&](const Part& old) {
            return !old.state->whole && old.state->current_page == state->current_page;
        });
    }
    parts.push_back({name, std::move(state)});
    return up_to_date_ = Store(std::move(parts), offer);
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

bool SessionRecord::HasLostFiles() const {
    return std::ranges::any_of(parts_, [&](const Part& part) {
        return !FileExists(PathJoin(folder_, part.name)) ||
               std::ranges::any_of(part.state->pages, [](const auto& page) {
                   return std::ranges::any_of(page->layers->files, [](const auto& file) {
                       return !FileExists(file->Path());
                   });
               });
    });
}

void SessionRecord::Withdraw() {
    FileDeleteIfExists(PathJoin(folder_, kListName));
}

bool SessionExists(const std::string& folder) {
    return !ReadList(folder).empty();
}

void SessionSetProject(const std::string& folder, const std::string& path) {
    // Without it the project is called untitled.
    static_cast<void>(WriteFile(PathJoin(folder, kProjectName), path));
}

std::string SessionDescribe(const std::string& folder) {
    std::string path = FileReadText(PathJoin(folder, kProjectName)).value_or("");
    if (path.empty()) path = "Untitled";
    constexpr std::int64_t kSecond = 1'000'000'000;
    const std::time_t changed = FileGetStamp(PathJoin(folder, kListName)).written / kSecond;
    std::tm day{};
    std::array<char, 32> time{};
    if (localtime_r(&changed, &day) != nullptr)
        std::strftime(time.data(), time.size(), " (%Y-%m-%d %H:%M)", &day);
    return path + time.data();
}

bool SessionRecover(const std::string& folder, CRV_VexoDocument& document, int* picture_error) {
    bool complete = true;
    int missing = 0;
    for (const std::string& path : ReadList(folder)) {
        const auto text = ReadStateFile(folder, path);
        if (!text || !ReadProjectText(document, *text, ProjectReadFlags::UndoRestore,
                                      AssetsFolderIn(folder), &missing))
            complete = false;
    }
    if (picture_error != nullptr) *picture_error = missing;
    return complete && (missing == 0 || missing == ENOENT) && document.current_page;
}
