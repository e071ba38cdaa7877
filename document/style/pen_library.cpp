#include "document/style/pen_library.h"

#include <strings.h>

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "foundation/files.h"
#include "foundation/memory_limit.h"
#include "foundation/shared_list.h"
#include "foundation/special_folders.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

std::unique_ptr<CRV_VexoPenLibrary>& Registered() {
    static std::unique_ptr<CRV_VexoPenLibrary> library;
    return library;
}

int ColorDistance(ObjectColor a, ObjectColor b) {
    return std::abs(ColorRed(a) - ColorRed(b)) + std::abs(ColorGreen(a) - ColorGreen(b)) +
           std::abs(ColorBlue(a) - ColorBlue(b));
}

std::unique_ptr<CRV_VexoStrokePen> ReadPen(const CRV_XmlNodeHandle& element) {
    auto pen = std::make_unique<CRV_VexoStrokePen>();
    int red = 0, green = 0, blue = 0;
    XmlReadAttribute(element, "r", red);
    XmlReadAttribute(element, "g", green);
    XmlReadAttribute(element, "b", blue);
    pen->color = MakeObjectColor(red, green, blue);
    XmlReadAttribute(element, "name", pen->name);
    return pen;
}

void ReadPenSet(CRV_VexoPenSet& set, const CRV_XmlNodeHandle& element) {
    XmlReadAttribute(element, "name", set.name);
    XmlReadAttribute(element, "lock", set.lock);
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element))
        if (XmlNodeGetName(child) == "pen") PenSetAddPen(set, ReadPen(child));
}

std::vector<std::pair<ObjectColor, std::string>> LooksOf(const CRV_VexoPenSet& set) {
    std::vector<std::pair<ObjectColor, std::string>> looks;
    for (const auto& pen : set.pens) looks.emplace_back(pen->color, pen->name);
    return looks;
}

void RememberStored(CRV_VexoPenSet& set) {
    set.stored_name = set.name;
    set.stored_pens = LooksOf(set);
}

}  // namespace

CRV_VexoStrokePen::CRV_VexoStrokePen() {
    static int last_id = 0;
    id = ++last_id;
}

CRV_VexoPenSet::CRV_VexoPenSet() {
    static int last_id = 0;
    id = ++last_id;
}

CRV_VexoPenLibrary::CRV_VexoPenLibrary() : user_folder(MakeTempFilePath("vexopen", true)) {}

CRV_VexoPenLibrary* CreatePenLibrary() {
    if (Registered()) return nullptr;
    Registered() = std::make_unique<CRV_VexoPenLibrary>();
    return Registered().get();
}

CRV_VexoPenLibrary* GetPenLibrary() {
    return Registered().get();
}

void DestroyPenLibrary() {
    Registered().reset();
}

void PenLibraryLoadFolder(CRV_VexoPenLibrary& library, const std::string& folder) {
    for (const std::string& path : FolderListEntries(folder)) {
        if (!PathHasExtension(path, "pens") && !PathHasExtension(path, "pen")) continue;
        auto set = std::make_unique<CRV_VexoPenSet>();
        if (!PenSetLoadFile(*set, path)) continue;
        if (set->name == "Standard") library.current_set = set.get();
        library.sets.push_back(std::move(set));
    }
}

bool PenSetLoadFile(CRV_VexoPenSet& set, const std::string& path) {
    CRV_XmlReader reader;
    if (!ReadWithinMemory([&] { return reader.LoadFromFile(path); })) return false;
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(reader.GetFirstChild()))
        if (XmlNodeGetName(child) == "pen_set") ReadPenSet(set, child);
    set.path = path;
    RememberStored(set);
    return true;
}

bool WritePenSetFile(const CRV_VexoPenSet& set, const std::string& path) {
    CRV_XmlWriter writer;
    if (!writer.Open(path.empty() ? set.path : path)) return false;
    writer.WriteText("<pen_set").WriteAttribute("name", set.name).WriteAttribute("lock", set.lock);
    writer.WriteText(" >\n");
    for (const auto& pen : set.pens) {
        writer.WriteText("<pen")
            .WriteAttribute("r", ColorRed(pen->color))
            .WriteAttribute("g", ColorGreen(pen->color))
            .WriteAttribute("b", ColorBlue(pen->color))
            .WriteAttribute("name", pen->name)
            .WriteText(" />\n");
    }
    writer.WriteText("</pen_set>\n");
    return writer.Close();
}

bool PenSetSave(CRV_VexoPenSet& set) {
    CRV_VexoPenSet next, file;
    next.name = set.name;
    next.lock = set.lock;
    auto looks = LooksOf(set);
    if (FileExists(set.path) && PenSetLoadFile(file, set.path)) {
        if (set.name == set.stored_name) next.name = file.name;
        looks = MergeSharedList(set.stored_pens, looks, file.stored_pens,
                                [](const auto& a, const auto& b) {
                                    return strcasecmp(a.second.c_str(), b.second.c_str()) == 0;
                                });
    }
    for (const auto& [color, name] : looks) {
        auto pen = std::make_unique<CRV_VexoStrokePen>();
        pen->color = color;
        pen->name = name;
        PenSetAddPen(next, std::move(pen));
    }
    if (!WritePenSetFile(next, set.path)) return false;

    // Objects know their pens by the ids.
    auto had = std::exchange(set.pens, {});
    set.name = next.name;
    for (auto& pen : next.pens) {
        const auto same = std::ranges::find_if(had, [&](const auto& old) {
            return old && old->color == pen->color && old->name == pen->name;
        });
        PenSetAddPen(set, std::move(same == had.end() ? pen : *same));
    }
    RememberStored(set);
    return true;
}

void PenSetRename(CRV_VexoPenSet& set, const std::string& name) {
    set.name = name;
    for (const auto& pen : set.pens) pen->set_name = name;
}

bool PenSetAddPen(CRV_VexoPenSet& set, std::unique_ptr<CRV_VexoStrokePen> pen) {
    if (!pen) return false;
    pen->set_id = set.id;
    pen->set_name = set.name;
    set.pens.push_back(std::move(pen));
    return true;
}

bool PenSetRemovePen(CRV_VexoPenSet& set, int pen_id) {
    return std::erase_if(set.pens, [&](const auto& pen) { return pen->id == pen_id; }) > 0;
}

CRV_VexoStrokePen* PenSetFindPen(const CRV_VexoPenSet& set, ObjectColor color,
                                 std::string_view name) {
    for (const auto& pen : set.pens)
        if (pen->color == color && pen->name == name) return pen.get();
    return nullptr;
}

CRV_VexoStrokePen* PenSetFindNearestPen(const CRV_VexoPenSet& set, ObjectColor color,
                                        int* distance) {
    CRV_VexoStrokePen* nearest = nullptr;
    int best = std::numeric_limits<int>::max();
    for (const auto& pen : set.pens) {
        const int away = ColorDistance(pen->color, color);
        if (away >= best) continue;
        nearest = pen.get();
        best = away;
    }
    if (distance) *distance = best;
    return nearest;
}

bool PenSetPenNameIsFree(const CRV_VexoPenSet& set, std::string_view name) {
    const std::string wanted(name);
    return std::ranges::none_of(set.pens, [&](const auto& pen) {
        return strcasecmp(pen->name.c_str(), wanted.c_str()) == 0;
    });
}

CRV_VexoPenSet* PenLibraryFindSet(const CRV_VexoPenLibrary& library, int set_id, int* index) {
    const auto found = std::ranges::find(library.sets, set_id, &CRV_VexoPenSet::id);
    if (found == library.sets.end()) return nullptr;
    if (index) *index = static_cast<int>(found - library.sets.begin());
    return found->get();
}

bool PenLibraryRemoveSet(CRV_VexoPenLibrary& library, int set_id) {
    if (std::erase_if(library.sets, [&](const auto& set) { return set->id == set_id; }) == 0)
        return false;
    library.current_set = library.sets.empty() ? nullptr : library.sets.front().get();
    return true;
}

bool PenLibrarySetNameIsFree(const CRV_VexoPenLibrary& library, std::string_view name) {
    return std::ranges::find(library.sets, name, &CRV_VexoPenSet::name) == library.sets.end();
}

std::optional<std::string> PenLibraryGetNewPath(const CRV_VexoPenLibrary& library,
                                                const std::string& set_name) {
    constexpr std::size_t kLongest = 200;  // bytes; file systems end at some more
    const auto is_control = [](char byte) { return static_cast<unsigned char>(byte) < ' '; };
    // Hidden files aren't read again.
    if (set_name.empty() || set_name.size() > kLongest || set_name.front() == '.' ||
        set_name.find_first_of("/\\") != std::string::npos ||
        std::ranges::any_of(set_name, is_control)) {
        return std::nullopt;
    }
    // A renamed set keeps its file, which may have this very name.
    std::string path = PathJoin(library.user_folder, set_name + ".pens");
    for (int number = 2; FileExists(path); ++number) {
        path = PathJoin(library.user_folder, set_name + " " + std::to_string(number) + ".pens");
    }
    return path;
}

CRV_VexoStrokePen* PenLibraryFindOriginal(const CRV_VexoPenLibrary& library,
                                          const CRV_VexoStrokePen& copy) {
    for (const auto& set : library.sets)
        for (const auto& pen : set->pens)
            if (pen->id == copy.id) return pen.get();
    return PenLibraryFindPen(library, copy.color, copy.name, copy.set_name);
}

CRV_VexoStrokePen* PenLibraryFindPen(const CRV_VexoPenLibrary& library, ObjectColor color,
                                     std::string_view pen_name, std::string_view set_name) {
    const auto set = std::ranges::find(library.sets, set_name, &CRV_VexoPenSet::name);
    return set == library.sets.end() ? nullptr : PenSetFindPen(**set, color, pen_name);
}

CRV_VexoStrokePen* PenLibraryFindNearestPen(const CRV_VexoPenLibrary& library, ObjectColor color) {
    if (library.current_set)
        if (CRV_VexoStrokePen* const pen = PenSetFindNearestPen(*library.current_set, color))
            return pen;
    CRV_VexoStrokePen* nearest = nullptr;
    int best = std::numeric_limits<int>::max();
    for (const auto& set : library.sets) {
        int distance = 0;
        CRV_VexoStrokePen* const pen = PenSetFindNearestPen(*set, color, &distance);
        if (!pen || distance >= best) continue;
        nearest = pen;
        best = distance;
    }
    return nearest;
}

bool PenLibraryAdoptPen(CRV_VexoPenLibrary& library, CRV_VexoStrokePen& pen) {
    if (!library.current_set) {
        library.sets.push_back(std::make_unique<CRV_VexoPenSet>());
        library.current_set = library.sets.back().get();
        library.current_set->name = "<Other>";
    }
    auto adopted = std::make_unique<CRV_VexoStrokePen>();
    adopted->color = pen.color;
    adopted->name = pen.name;
    pen.id = adopted->id;
    pen.set_id = library.current_set->id;
    return PenSetAddPen(*library.current_set, std::move(adopted));
}
