#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "document/object/object_defaults.h"

class CRV_VexoLayer;
class CRV_VexoObject;
class CRV_VexoSelection;
struct ProjectPictures;

namespace ProjectXmlWriteMode {
// Texts of single layers don't tell what is selected.
enum : unsigned { Undo = 1, Snapshot = 2, CurrentPage = 4, LayerTexts = 8 };
}  // namespace ProjectXmlWriteMode

namespace ProjectXmlReadMode {
enum : unsigned { Undo = 1, AllPages = 2, Merge = 4, Autosave = 8 };
}

// Shares in the side files of pictures. A snapshot names these files in place of their content, so
// whoever keeps the snapshot keeps the shares with it.
using SideFileShares = std::vector<std::shared_ptr<const void>>;

// What travels with one reading or writing of a project through its pages, layers and objects.
class CRV_VexoProjectXmlContext {
public:
    CRV_VexoProjectXmlContext();

    int version_major = 0;
    int version_minor = 0;
    // Bits of ProjectXmlWriteMode.
    unsigned mode = 0;
    // Of the layer being read, for objects that tell none.
    ObjectColor layer_color = DefaultObjectColor;
    int current_layer_id = 0;
    CRV_VexoLayer* current_layer = nullptr;
    std::uint32_t notes_id = 0;
    // Filled by what writes a picture into a snapshot.
    SideFileShares side_files;
    // Where the side files lie that the text being read names. Empty for texts that may come from
    // anywhere: these can't name any.
    std::string side_file_folder;
    // The same for all pages of a project.
    std::shared_ptr<ProjectPictures> pictures;
    // Every content-package id met in the objects, in reading order.
    std::vector<std::uint32_t> content_ids;
    // Cleared by the first layer that carries its kind: the page is of the current layout then.
    bool earlier_format = true;

    struct PendingSelection {
        int id;
        CRV_VexoObject* object;
    };
    std::vector<PendingSelection> pending_selection;
    // The entry of pending_selection that still waits for the object with this id.
    std::unordered_map<int, std::size_t> unresolved_ids;
};

void ProjectXmlContextAddSelectedId(CRV_VexoProjectXmlContext& context, int id);

// Called for every object read: remembers it when the page lists it as selected.
void ProjectXmlContextResolveObject(CRV_VexoProjectXmlContext& context, CRV_VexoObject* object);

// Selects what the page listed and the file held.
void ProjectXmlContextApplySelection(const CRV_VexoProjectXmlContext& context,
                                     CRV_VexoSelection& selection);
