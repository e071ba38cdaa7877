#include "cutter/cutter_list.h"

#include <algorithm>
#include <iterator>

#include "foundation/registry.h"
#include "foundation/shared_list.h"
#include "platform/system/text_encoding.h"

namespace {

std::vector<std::unique_ptr<CRV_VexoCutterManager>>& CutterManagerList() {
    static std::vector<std::unique_ptr<CRV_VexoCutterManager>> lists;
    return lists;
}

// More than any user has; a damaged count asks for no more.
constexpr std::uint32_t kMostCutters = 100;

std::string CutterValue(std::uint32_t position, std::string_view name) {
    return "cutter" + std::to_string(position) + std::string(name);
}

std::vector<std::string> ReadBrands(CRV_RegistryKey& key) {
    std::uint32_t count = 0;
    RegistryReadDword("total_cutters", key, count);
    std::vector<std::string> brands;
    for (std::uint32_t i = 0; i < std::min(count, kMostCutters); ++i) {
        std::string brand;
        if (RegistryReadString(CutterValue(i, "_company"), key, brand))
            brands.push_back(std::move(brand));
    }
    return brands;
}

// Brings the list together with the stored one, if this program has changed it.
bool MergeCutters(CRV_RegistryKey& key, CRV_VexoCutterManager& list) {
    CRV_RegistryKey last;
    const std::vector<std::string> before =
        last.Open(RegistryAccess::Last) ? ReadBrands(last) : std::vector<std::string>();
    std::vector<std::string> mine;
    for (const CRV_VexoCutter* const cutter : list.cutters)
        mine.emplace_back(cutter->brand.keyPrefix);
    if (mine == before) return false;

    const std::vector<std::string> stored = ReadBrands(key);
    const std::vector<std::string> merged = MergeSharedList(before, mine, stored);
    for (const std::string& brand : mine)
        if (std::ranges::find(merged, brand) == merged.end())
            CutterManagerRemoveCutter(list, CutterManagerFindByKey(list, brand));
    for (const std::string& brand : merged) {
        CRV_VexoCutter* const cutter =
            CutterManagerFindByKey(*CutterManagerFind(kCutterCatalogue), brand);
        const bool is_new = std::ranges::find(before, brand) == before.end();
        if (cutter == nullptr || !is_new || std::ranges::find(stored, brand) == stored.end())
            continue;
        // Of a machine that both have added, the model is the one that was chosen here.
        const int model = cutter->modelIndex;
        cutter->LoadFromRegistry(key);
        if (CutterManagerIndexOf(list, cutter) >= 0)
            cutter->SetModelIndex(model);
        else
            CutterManagerAddCutter(list, cutter);
    }
    return true;
}

}  // namespace

CRV_VexoCutterManager* CutterManagerCreate(std::int32_t listId) {
    if (CutterManagerFind(listId) != nullptr) return nullptr;
    auto list = std::make_unique<CRV_VexoCutterManager>();
    list->listId = listId;
    return CutterManagerList().emplace_back(std::move(list)).get();
}

void CutterManagerDestroyAll() {
    CutterManagerList().clear();
}

CRV_VexoCutterManager* CutterManagerFind(std::int32_t listId) {
    for (const auto& list : CutterManagerList())
        if (list->listId == listId) return list.get();
    return nullptr;
}

CRV_VexoCutter* GetCurrentCutter() {
    const CRV_VexoCutterManager* const list = CutterManagerFind(kUserCutters);
    return list != nullptr ? list->current : nullptr;
}

void CutterManagerAddCutter(CRV_VexoCutterManager& list, CRV_VexoCutter* cutter) {
    if (cutter == nullptr) return;
    const std::string name = cutter->GetDisplayName();
    const auto greater = std::ranges::find_if(list.cutters, [&](const CRV_VexoCutter* other) {
        return CompareIgnoringCase(other->GetDisplayName(), name) > 0;
    });
    list.cutters.insert(greater, cutter);
}

bool CutterManagerRemoveCutter(CRV_VexoCutterManager& list, CRV_VexoCutter* cutter) {
    const bool found = std::erase(list.cutters, cutter) > 0;
    if (list.current == cutter) {
        list.current = list.cutters.empty() ? nullptr : list.cutters.front();
    }
    return found;
}

int CutterManagerIndexOf(const CRV_VexoCutterManager& list, const CRV_VexoCutter* cutter) {
    const auto found = std::ranges::find(list.cutters, cutter);
    return found != list.cutters.end() ? static_cast<int>(found - list.cutters.begin()) : -1;
}

CRV_VexoCutter* CutterManagerFindByKey(const CRV_VexoCutterManager& list,
                                       std::string_view keyPrefix) {
    const auto found = std::ranges::find(list.cutters, keyPrefix, [](const CRV_VexoCutter* cutter) {
        return cutter->brand.keyPrefix;
    });
    return found != list.cutters.end() ? *found : nullptr;
}

std::vector<std::string> CutterManagerLoadPresets(const CRV_VexoCutterManager& list,
                                                  const std::string& folder) {
    std::vector<std::string> damaged;
    for (CRV_VexoCutter* const cutter : list.cutters)
        std::ranges::move(cutter->LoadPresetsFile(folder), std::back_inserter(damaged));
    return damaged;
}

bool CutterManagerSavePresets(const CRV_VexoCutterManager& list) {
    bool saved = true;
    for (CRV_VexoCutter* const cutter : list.cutters)
        if (!cutter->SavePresetsFile()) saved = false;
    return saved;
}

void CutterManagerSaveToRegistry(CRV_RegistryKey& key, CRV_VexoCutterManager& list) {
    const bool changed = MergeCutters(key, list);
    const auto count = static_cast<std::uint32_t>(list.cutters.size());
    if (changed) RegistryWriteDword(count, key, "total_cutters");
    for (std::uint32_t i = 0; i < count; ++i) {
        CRV_VexoCutter& cutter = *list.cutters[i];
        RegistryWriteString(cutter.brand.keyPrefix, key, CutterValue(i, "_company"));
        RegistryWriteString(cutter.GetMachineNames().model, key, CutterValue(i, "_model"));
        cutter.SaveToRegistry(key);
    }
    if (list.current != nullptr)
        RegistryWriteString(list.current->brand.keyPrefix, key, "cutter_current");
}

void CutterManagerLoadFromRegistry(CRV_RegistryKey& key, CRV_VexoCutterManager& list) {
    const CRV_VexoCutterManager* const catalogue = CutterManagerFind(kCutterCatalogue);
    if (catalogue == nullptr) return;
    for (const std::string& brand : ReadBrands(key)) {
        CRV_VexoCutter* const cutter = CutterManagerFindByKey(*catalogue, brand);
        if (cutter == nullptr) continue;
        if (CutterManagerIndexOf(list, cutter) < 0) CutterManagerAddCutter(list, cutter);
        cutter->LoadFromRegistry(key);
    }
    std::string current;
    if (RegistryReadString("cutter_current", key, current))
        list.current = CutterManagerFindByKey(list, current);
}
