#include "cutter/cutter_catalogue.h"

#include "cutter/cut_path_set.h"
#include "cutter/reg_marks.h"
#include "document/project/cutter_link.h"

// Each in a file of its own in brands/, which this list makes known.
extern const CutterBrand kBlackCatBrand, kBossKutBrand, kCraftwellBrand, kGccBrand, kGraphtecBrand,
    kPazzlesBrand, kRamtinBrand, kRolandBrand, kSilhouetteBrand, kSilhouetteCameoBrand,
    kSilhouettePortraitBrand, kSilverBulletBrand, kUSCutterBrand, kVinylExpressBrand, kXyronBrand;

namespace {

// Sorted by the names that the user chooses from.
constexpr const CutterBrand* kBrands[] = {
    &kBlackCatBrand,
    &kBossKutBrand,
    &kCraftwellBrand,
    &kGccBrand,
    &kGraphtecBrand,
    &kPazzlesBrand,
    &kRamtinBrand,
    &kRolandBrand,
    &kSilhouetteBrand,
    &kSilhouetteCameoBrand,
    &kSilhouettePortraitBrand,
    &kSilverBulletBrand,
    &kUSCutterBrand,
    &kVinylExpressBrand,
    &kXyronBrand,
};

// What the design asks of the machine that the user has chosen.
class CurrentCutterLink : public CutterLink {
public:
    bool HasCutter() const override { return GetCurrentCutter() != nullptr; }
    Margins GetMargins() const override {
        const CRV_VexoCutter* const cutter = GetCurrentCutter();
        if (cutter == nullptr) return {};
        const CutterBrand& brand = cutter->brand;
        return {brand.marginLeft, brand.marginRight, brand.marginTop, brand.marginBottom};
    }
    Names GetNames() const override {
        const CRV_VexoCutter* const cutter = GetCurrentCutter();
        if (cutter == nullptr) return {};
        const MachineNames names = cutter->GetMachineNames();
        return {names.company, names.model};
    }
    void DrawRegistrationMarks(const CRV_VexoDocument& document, const CRV_VexoPage& page,
                               CRV_DrawSurface& surface) const override {
        if (const CRV_VexoCutter* const cutter = GetCurrentCutter())
            CRV_VexoRegMarks(*cutter, document, page).Draw(surface);
    }
    void ForEachPrepared(const std::vector<CRV_VexoObject*>& objects, bool keep_colors,
                         const std::function<void(CRV_VexoObject&)>& draw) const override {
        CRV_VexoCutPathSetOptions options;
        options.clip = false;
        options.keepColors = keep_colors;
        const CRV_VexoCutPathSet set = CutPathSetPrepare(objects, options);
        for (CRV_VexoObject* const object :
             CutPathSetCollectVisible(set, CutPathSetSkip::PrintCutCut)) {
            draw(*object);
        }
    }
};

}  // namespace

std::span<const CutterBrand* const> GetCutterBrands() {
    return kBrands;
}

void RegisterAllCutters(CRV_VexoCutterManager& list) {
    for (const CutterBrand* const brand : kBrands) {
        if (brand->makeDevice == nullptr) continue;
        list.ownedCutters.push_back(brand->makeCutter != nullptr
                                        ? brand->makeCutter(*brand)
                                        : std::make_unique<CRV_VexoCutter>(*brand));
        CutterManagerAddCutter(list, list.ownedCutters.back().get());
    }
}

void CreateCutterLists() {
    CutterManagerCreate(kUserCutters);
    if (CRV_VexoCutterManager* const catalogue = CutterManagerCreate(kCutterCatalogue))
        RegisterAllCutters(*catalogue);
    SetCutterLink(std::make_unique<CurrentCutterLink>());
}
