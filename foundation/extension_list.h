#pragma once

#include <string>
#include <vector>

// The extensions ("png", without the dot) of the files that someone reads, under a name.
struct CRV_ExtensionList {
    std::string name;
    std::vector<std::string> extensions;
};

// The list becomes the path's one extension, or empty when the name has none.
void ExtensionListSetFromPath(CRV_ExtensionList& list, const std::string& path);
void ExtensionListAdd(CRV_ExtensionList& list, const std::string& extension);
void ExtensionListClear(CRV_ExtensionList& list);

// In any letter case.
[[nodiscard]] bool ExtensionListContains(const CRV_ExtensionList& list,
                                         const std::string& extension);
[[nodiscard]] bool ExtensionListMatchesAny(const CRV_ExtensionList& list,
                                           const CRV_ExtensionList& other);
