#include "foundation/extension_list.h"

#include <algorithm>

#include "foundation/paths.h"

void ExtensionListSetFromPath(CRV_ExtensionList& list, const std::string& path) {
    ExtensionListClear(list);
    ExtensionListAdd(list, PathGetExtension(path));
}

void ExtensionListAdd(CRV_ExtensionList& list, const std::string& extension) {
    if (!extension.empty()) list.extensions.push_back(extension);
}

void ExtensionListClear(CRV_ExtensionList& list) {
    list.extensions.clear();
}

bool ExtensionListContains(const CRV_ExtensionList& list, const std::string& extension) {
    return std::ranges::any_of(list.extensions, [&](const std::string& own) {
        return PathHasExtension("x." + own, extension);
    });
}

bool ExtensionListMatchesAny(const CRV_ExtensionList& list, const CRV_ExtensionList& other) {
    return std::ranges::any_of(other.extensions, [&](const std::string& extension) {
        return ExtensionListContains(list, extension);
    });
}
