#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

class CRV_VexoCutter;

inline constexpr std::int32_t kUserCutters = 0;
inline constexpr std::int32_t kCutterCatalogue = 100;

// A list of cutters by display name: all that the program knows, or those that the user has. Both
// point to the same cutters, which live as long as the program.
struct CRV_VexoCutterManager {
    CRV_VexoCutter* current = nullptr;
    std::vector<CRV_VexoCutter*> cutters;
    std::int32_t listId = 0;
};

// None when there is a list of that number already.
CRV_VexoCutterManager* CutterManagerCreate(std::int32_t listId);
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
