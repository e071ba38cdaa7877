#include "cutter/machine_names.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "cutter/cutter.h"

namespace {

struct MachineCompany {
    std::int32_t typeNumber;
    std::string_view name;
    std::vector<std::string_view> models = {};
    std::string_view anyModel = {};  // where all models have one name
};

const std::vector<MachineCompany>& Companies() {
    static const std::vector<MachineCompany> companies = {
        {1, "Cricut"},
        {2, "Black Cat", {"Cougar", "Lynx", "", "Cougar Pro"}},
        {3, "CraftRobo", {"CC100-20"}},
        {4, "Craftwell", {}, "eCraft"},
        {5, "Boss Kut", {}, "Gazelle"},
        {6, "GCC", {"Expert 24", "Expert 24 XL"}},
        {7, "Graphtec"},
        {10, "KNK", {"Groove-E", "Maxx", "XL", "Zing"}},
        {11, "Foison", {}, "Koala"},
        {12, "Pazzles", {}, "Inspiration"},
        {14, "Roland"},
        {15, "Silhouette", {"SD", "CAMEO", "Portrait"}},
        {16, "Brellin", {}, "Tessly"},
        {17, "Silver Bullet", {"Professional", "Platinum"}},
        {18,
         "USCutter",
         {"Copam", "LaserPoint", "LaserPoint II", "MH", "PCUT", "SC", "TC", "ZenCut"}},
        {19, "Xyron", {}, "Wishblade"},
        {20, "Vinyl Express", {"", "R31", "QE60"}},
        {21, "HPGL Generic"},
    };
    return companies;
}

}  // namespace

MachineNames CutterCodeToNames(const CRV_VexoCutter& cutter) {
    const auto company =
        std::ranges::find(Companies(), cutter.typeNumber, &MachineCompany::typeNumber);
    if (company == Companies().end()) return {};
    const auto model = static_cast<std::size_t>(cutter.modelIndex);
    return {
        std::string(company->name),
        std::string(model < company->models.size() ? company->models[model] : company->anyModel)};
}
