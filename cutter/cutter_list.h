#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "cutter/cutter.h"

inline constexpr std::int32_t kUserCutters = 0;
inline constexpr std::int32_t kCutterCatalogue = 100;

// A list of cutters by display name: all that the program knows, or those that the user has. Both
// point to the same cutters, which belong to the catalogue and live as long as the program.
struct CRV_VexoCutterManager {
    CRV_VexoCutter* current = nullptr;
    std::vector<CRV_VexoCutter*> cutters;
    std::int32_t listId = 0;
    std::vector<std::unique_ptr<CRV_VexoCutter>> ownedCutters;  // of the catalogue alone
};

// None when there is a list of that number already.
CRV_VexoCutterManager* CutterManagerCreate(std::int32_t listId);
// All lists with their cutters, at the program's end.
void CutterManagerDestroyAll();
[[nodiscard]] CRV_VexoCutterManager* CutterManagerFind(std::int32_t listId);
// The machine that the user cuts with; none when the user has chosen none.
[[nodiscard]] CRV_VexoCutter* GetCurrentCutter();

void CutterManagerAddCutter(CRV_VexoCutterManager& list, CRV_VexoCutter* cutter);
bool CutterManagerRemoveCutter(CRV_VexoCutterManager& list, CRV_VexoCutter* cutter);
// -1 when it isn't in the list.
[[nodiscard]] int CutterManagerIndexOf(const CRV_VexoCutterManager& list,
                                       const CRV_VexoCutter* cutter);
[[nodiscard]] CRV_VexoCutter* CutterManagerFindByKey(const CRV_VexoCutterManager& list,
                                                     std::string_view keyPrefix);

// The user's materials of all cutters in the list. Loading gives the paths of damaged files, of
// which the user should hear; saving is false when any file couldn't be written.
[[nodiscard]] std::vector<std::string> CutterManagerLoadPresets(const CRV_VexoCutterManager& list,
                                                                const std::string& folder);
[[nodiscard]] bool CutterManagerSavePresets(const CRV_VexoCutterManager& list);

// The user's cutters, which of them is the current one, and all that each of them keeps. Loading
// adds to the list what it finds in the catalogue; saving, what another running program has added.
void CutterManagerSaveToRegistry(CRV_RegistryKey& key, CRV_VexoCutterManager& list);
void CutterManagerLoadFromRegistry(CRV_RegistryKey& key, CRV_VexoCutterManager& list);
