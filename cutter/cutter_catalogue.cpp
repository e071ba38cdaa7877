#include "cutter/cutter_catalogue.h"

#include "cutter/cut_path_set.h"
#include "cutter/cutter_brand.h"
#include "cutter/hpgl_device.h"
#include "cutter/machine_names.h"
#include "document/project/cutter_link.h"

namespace {

class CRV_VexoCutter_Gcc : public CRV_VexoBrandCutter {
public:
    CRV_VexoCutter_Gcc() : CRV_VexoBrandCutter(kGccBrand) {}
    std::unique_ptr<CRV_VexoDevice> CreateDevice() override {
        return std::make_unique<CRV_VexoDeviceGcc>(this);
    }
};

template <class Cutter>
void Register(CRV_VexoCutterManager& list) {
    CutterManagerAddCutter(list, list.ownedCutters.emplace_back(std::make_unique<Cutter>()).get());
}

// What the design asks of the machine that the user has chosen.
class CurrentCutterLink : public CutterLink {
public:
    bool HasCutter() const override { return GetCurrentCutter() != nullptr; }
    Margins GetMargins() const override {
        const CRV_VexoCutter* const cutter = GetCurrentCutter();
        if (cutter == nullptr) return {};
        return {cutter->marginLeft, cutter->marginRight, cutter->marginTop, cutter->marginBottom};
    }
    Names GetNames() const override {
        const CRV_VexoCutter* const cutter = GetCurrentCutter();
        if (cutter == nullptr) return {};
        const MachineNames names = CutterCodeToNames(*cutter);
        return {names.company, names.model};
    }
    void ForEachPrepared(const std::vector<CRV_VexoObject*>& objects,
                         const std::function<void(CRV_VexoObject&)>& draw) const override {
        CRV_VexoCutPathSetOptions options;
        options.clip = false;
        const CRV_VexoCutPathSet set = CutPathSetPrepare(objects, options);
        for (CRV_VexoObject* const object :
             CutPathSetCollectVisible(set, CutPathSetSkip::PrintCutCut)) {
            draw(*object);
        }
    }
};

}  // namespace

void RegisterAllCutters(CRV_VexoCutterManager& list) {
    Register<CRV_VexoCutter_Gcc>(list);
}

void CreateCutterLists() {
    CutterManagerCreate(kUserCutters);
    if (CRV_VexoCutterManager* const catalogue = CutterManagerCreate(kCutterCatalogue))
        RegisterAllCutters(*catalogue);
    SetCutterLink(std::make_unique<CurrentCutterLink>());
}
