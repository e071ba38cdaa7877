#include "document/object/object_makers.h"
#include "geometry/engine_object.h"
#include "geometry/lattice.h"

namespace {

JoinKind JoinFor(ShadowType corners) {
    switch (corners) {
        case ShadowType::Rounded:
            return JoinKind::Round;
        case ShadowType::Pointed:
            return JoinKind::Pointed;
        default:
            return JoinKind::Straight;
    }
}

using OffsetOperation = Shape (CRV_VexoObjectEngine::*)(JoinKind, double) const;

std::unique_ptr<CRV_VexoObject> Grown(const CRV_VexoObject& source, ShadowType corners,
                                      double distance, OffsetOperation offset) {
    CRV_VexoObjectEngine loaded;
    if (!loaded.LoadFromObject(source, EngineSource::Drawn)) return nullptr;
    Shape outline = (loaded.*offset)(JoinFor(corners), distance);
    if (outline.points().empty()) return nullptr;
    auto grown = std::make_unique<CRV_VexoObjectEngine>();
    EngineShapeToObject(outline, *grown);
    return grown;
}

class ObjectPathEngine : public PathEngine {
public:
    std::unique_ptr<CRV_VexoObject> OffsetOutline(const CRV_VexoObject& source, ShadowType corners,
                                                  double distance) const override {
        return Grown(source, corners, distance, &CRV_VexoObjectEngine::EngineOffset);
    }

    std::unique_ptr<CRV_VexoObject> OffsetOutlineStepwise(const CRV_VexoObject& source,
                                                          ShadowType corners,
                                                          double distance) const override {
        return Grown(source, corners, distance, &CRV_VexoObjectEngine::EngineOffsetStepwise);
    }

    std::unique_ptr<CRV_VexoObject> SimplifiedOutline(const CRV_VexoObject& source,
                                                      double tolerance) const override {
        auto simple = std::make_unique<CRV_VexoObjectEngine>();
        if (!simple->LoadSimplified(source, EngineSource::Drawn, tolerance)) return nullptr;
        return simple;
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
