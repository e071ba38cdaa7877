#include "document/object/object_makers.h"
#include "geometry/engine_object.h"
#include "geometry/lattice.h"
#include "geometry/outline_effects.h"

namespace {

class ObjectPathEngine : public PathEngine {
public:
    std::unique_ptr<CRV_VexoObject> GrowOutline(const CRV_VexoObject& source,
                                                const OutlineGrowth& growth) const override {
        return GrownOutline(source, growth);
    }

    std::unique_ptr<CRV_VexoObject> SimplifyOutline(const CRV_VexoObject& source,
                                                    double tolerance) const override {
        return SimplifiedOutline(source, tolerance);
    }

    std::unique_ptr<CRV_VexoObject> ApplyLattice(const CRV_VexoLatticeSettings& settings,
                                                 const CRV_VexoObject& object) const override {
        return LatticeApplyToObject(settings, object);
    }
};

}  // namespace

void EnterPathEngine() {
    SetPathEngine(std::make_unique<ObjectPathEngine>());
    RegisterObjectMaker(ObjectKind::Engine,
                        [] { return std::make_unique<CRV_VexoObjectEngine>(); });
}
