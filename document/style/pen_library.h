#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/object/object_color.h"

// A pen that an outline is drawn with: one colour of a marker set. Every pen made gets an id of
// its own; a copy keeps the id of its original.
struct CRV_VexoStrokePen {
    CRV_VexoStrokePen();
    friend bool operator==(const CRV_VexoStrokePen&, const CRV_VexoStrokePen&) = default;

    ObjectColor color = 0;
    std::string name;
    std::string set_name;
    int id;
    int set_id = 0;
};

// A marker set: a file of named pens.
class CRV_VexoPenSet {
public:
    CRV_VexoPenSet();

    std::string name;
    std::vector<std::unique_ptr<CRV_VexoStrokePen>> pens;
    int id;
    bool lock = false;
    std::string path;
    // Its name and pens as the file had them when it was last read or written.
    std::string stored_name;
    std::vector<std::pair<ObjectColor, std::string>> stored_pens;
};

// All marker sets that the program knows.
class CRV_VexoPenLibrary {
public:
    CRV_VexoPenLibrary();

    std::vector<std::unique_ptr<CRV_VexoPenSet>> sets;
    CRV_VexoPenSet* current_set = nullptr;
    std::string user_folder;
};

// None when there is a library already.
CRV_VexoPenLibrary* CreatePenLibrary();
[[nodiscard]] CRV_VexoPenLibrary* GetPenLibrary();
void DestroyPenLibrary();

// Reads every pen-set file of the folder; the last set named "Standard" becomes the current one.
void PenLibraryLoadFolder(CRV_VexoPenLibrary& library, const std::string& folder);
[[nodiscard]] bool PenSetLoadFile(CRV_VexoPenSet& set, const std::string& path);

// Writes to the set's own path unless another is given.
[[nodiscard]] bool WritePenSetFile(const CRV_VexoPenSet& set, const std::string& path = {});
// Keeps the set in its own file, and takes over what another running program has changed there
// since. Pens that it has removed are gone afterwards.
[[nodiscard]] bool PenSetSave(CRV_VexoPenSet& set);

// Its pens know the name, too; the file keeps its own.
void PenSetRename(CRV_VexoPenSet& set, const std::string& name);
bool PenSetAddPen(CRV_VexoPenSet& set, std::unique_ptr<CRV_VexoStrokePen> pen);
bool PenSetRemovePen(CRV_VexoPenSet& set, int pen_id);
[[nodiscard]] CRV_VexoStrokePen* PenSetFindPen(const CRV_VexoPenSet& set, ObjectColor color,
                                               std::string_view name);

// The pen whose colour lies nearest; the distance is the sum over the three channels.
[[nodiscard]] CRV_VexoStrokePen* PenSetFindNearestPen(const CRV_VexoPenSet& set, ObjectColor color,
                                                      int* distance = nullptr);
[[nodiscard]] bool PenSetPenNameIsFree(const CRV_VexoPenSet& set, std::string_view name);

[[nodiscard]] CRV_VexoPenSet* PenLibraryFindSet(const CRV_VexoPenLibrary& library, int set_id,
                                                int* index = nullptr);
bool PenLibraryRemoveSet(CRV_VexoPenLibrary& library, int set_id);
[[nodiscard]] bool PenLibrarySetNameIsFree(const CRV_VexoPenLibrary& library,
                                           std::string_view name);
// Where a new set of that name is kept; none when it can't be the name of a file.
[[nodiscard]] std::optional<std::string> PenLibraryGetNewPath(const CRV_VexoPenLibrary& library,
                                                              const std::string& set_name);
// The pen that an object's own copy was made from, or one that looks and is called the same.
[[nodiscard]] CRV_VexoStrokePen* PenLibraryFindOriginal(const CRV_VexoPenLibrary& library,
                                                        const CRV_VexoStrokePen& copy);
[[nodiscard]] CRV_VexoStrokePen* PenLibraryFindPen(const CRV_VexoPenLibrary& library,
                                                   ObjectColor color, std::string_view pen_name,
                                                   std::string_view set_name);

// The current set answers first, however far its nearest colour is.
[[nodiscard]] CRV_VexoStrokePen* PenLibraryFindNearestPen(const CRV_VexoPenLibrary& library,
                                                          ObjectColor color);

// Takes a copy of the pen into the current set and gives the record the copy's ids.
bool PenLibraryAdoptPen(CRV_VexoPenLibrary& library, CRV_VexoStrokePen& pen);
