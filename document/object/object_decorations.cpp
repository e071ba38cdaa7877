#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/object.h"
#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "document/object/pattern_object.h"

namespace {

// Takes the new settings, or drops the old ones; a change counts as an edit.
template <class Settings>
void Replace(CRV_VexoObject& object, std::unique_ptr<Settings>& held, const Settings* value) {
    if (held && value ? *held == *value : !held && !value) return;
    object.CountEdit();
    held = value ? std::make_unique<Settings>(*value) : nullptr;
}

// True when one matrix enlarges and stretches outlines like the other, however they turn them. A
// shadow that is a thousandth too broad on one side is as good as a new one.
bool KeepsSizes(const CRV_Matrix3& a, const CRV_Matrix3& b) {
    constexpr double kNear = 1e-3;
    const auto is_near = [&](std::size_t i, std::size_t k) {
        const double one = a[i] * a[k] + a[i + 1] * a[k + 1];
        const double other = b[i] * b[k] + b[i + 1] * b[k + 1];
        return std::abs(one - other) <=
               kNear * (a[0] * a[0] + a[1] * a[1] + a[3] * a[3] + a[4] * a[4]);
    };
    return is_near(0, 0) && is_near(3, 3) && is_near(0, 3);
}

}  // namespace

LatticeGround::LatticeGround(const CRV_VexoObject& object, const CRV_VexoObject& strips) {
    const SubPathList& outline = object.DisplayedOutline();
    const CRV_Bounds box = OutlineNodeBounds(outline);
    const CRV_Point corner{box.min_x, box.min_y};
    for (const auto& sub_path : outline) {
        constexpr int kOpen = 10, kClosed = 20, kFilledHole = 30;
        int start = !sub_path->closed                 ? kOpen
                    : IsFilledHole(object, *sub_path) ? kFilledHole
                                                      : kClosed;
        for (const CRV_VexoPathNode& node : sub_path->nodes)
            nodes_.push_back(
                {node.Position() - corner, static_cast<int>(node.kind) + std::exchange(start, 0)});
    }
    strips_place_ = strips.GetPosition() - corner * (1 / InternalUnitsPerInch);
    strips_size_ = strips.GetSize();
}

bool LatticeGround::IsLike(const LatticeGround& other) const {
    constexpr double kNear = 1e-3;  // a tenth of what counts when strips are cut
    const auto are_near = [](CRV_Point a, CRV_Point b) {
        return std::abs(a.x - b.x) < kNear && std::abs(a.y - b.y) < kNear;
    };
    return are_near(strips_size_ * InternalUnitsPerInch,
                    other.strips_size_ * InternalUnitsPerInch) &&
           std::ranges::equal(nodes_, other.nodes_, [&](const Node& a, const Node& b) {
               return a.role == b.role && are_near(a.place, b.place);
           });
}

CRV_Point LatticeGround::WayTo(const LatticeGround& other) const {
    return other.strips_place_ - strips_place_;
}

bool PatternFillDiffers(const CRV_VexoPatternFill& a, const CRV_VexoPatternFill& b) {
    const auto compared = [](const CRV_VexoPatternFill& fill) {
        return std::tie(fill.source_type, fill.origin_x, fill.origin_y, fill.width, fill.height,
                        fill.rotate, fill.skew, fill.offset_type, fill.offset, fill.transform_sync,
                        fill.mirror_h, fill.mirror_v);
    };
    return compared(a) != compared(b);
}

double CRV_VexoObject::GetShadowStep() const {
    return outline_scale == 0 ? 0 : InternalUnitsPerInch / outline_scale / ShadowUnitsPerInch;
}

void CRV_VexoObject::DropShadow() {
    if (!decorations.shadow_outline) return;
    pen = {};
    decorations.shadow_outline.reset();
}

void CRV_VexoObject::BuildShadow() {
    MakeShadow([this](const PathEngine& engine, double enlarged) {
        return engine.GrowOutline(*this, {appearance.shadow_type, GetShadowOffset() * enlarged,
                                          AutoSimplifyEnabled ? AutoSimplifyThreshold : 0});
    });
}

void CRV_VexoObject::BuildShadowStepwise() {
    constexpr double kStep = 5.0;
    constexpr double kMostSteps = 10'000;
    const double steps =
        std::min(kMostSteps, std::ceil(appearance.shadow_size / 100 * 1024 / kStep) - 1);
    MakeShadow([&](const PathEngine& engine, double enlarged) {
        std::unique_ptr<CRV_VexoObject> grown;
        for (int i = 0; i < steps; ++i) {
            auto next = engine.GrowOutline(grown ? *grown : *this,
                                           {appearance.shadow_type, kStep * enlarged, 1, true});
            if (!next) break;
            grown = std::move(next);
        }
        return grown;
    });
}

template <class Grow>
void CRV_VexoObject::MakeShadow(Grow&& grow) {
    const PathEngine* const engine = GetPathEngine();
    if (!engine || decorations.shadow_outline || CountNodes() < 1) return;
    if (sub_paths.size() == 1 && !sub_paths.front()->closed) return;
    const CRV_Matrix3 placed = ObjectGetWorldMatrix(*this);
    ApplyMatrixToGeometry(placed, false);
    decorations.shadow_outline = grow(*engine, MatrixEnlargement(placed));
    if (!decorations.shadow_outline) return;
    ObjectFinishPaths(*decorations.shadow_outline);
    ObjectTakeFromMat(*decorations.shadow_outline, placed);
    shadow_made_for_ = placed;
}

void CRV_VexoObject::FitShadow() {
    for (CRV_VexoObject* const child : children) child->FitShadow();
    if (!decorations.shadow_outline || !HasShadow(appearance.style)) return;
    // Stones, strips and dashes lie along the shadow as it will be when the project is opened
    // again.
    const CRV_Matrix3 placed = ObjectGetWorldMatrix(*this);
    const bool is_laid_along =
        decorations.rhinestone_settings || decorations.lattice_settings || HasDashPattern();
    if (is_laid_along ? placed == shadow_made_for_ : KeepsSizes(shadow_made_for_, placed)) return;
    const UncountedEdits fitting;
    DropShadow();
    SetStyle(appearance.style, true);
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObject::FollowOutline() {
    const UncountedEdits following;
    DropShadow();
    SetStyle(appearance.style, true);
    UpdateGeometry();
    RebuildDecorations();
}

void CRV_VexoObject::BuildBlackout(bool on_shadow) {
    if (on_shadow) {
        BuildShadow();
        if (decorations.shadow_outline) ClassifySubPaths(decorations.shadow_outline->sub_paths);
    } else {
        ClassifySubPaths(sub_paths);
        MarkChanged();
    }
}

void CRV_VexoObject::RemoveHoles() {
    for (CRV_VexoObject* const member : children) member->RemoveHoles();
    BuildBlackout(false);
    const std::size_t count = sub_paths.size();
    RemoveInnerSubPaths(sub_paths);
    if (sub_paths.size() == count) return;
    pen = {};
    CountEdit();
}

bool CRV_VexoObject::HasRhinestones() const {
    return decorations.rhinestone_object ||
           std::ranges::any_of(children,
                               [](const CRV_VexoObject* child) { return child->HasRhinestones(); });
}

bool CRV_VexoObject::SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings, bool build) {
    if (IsGroup()) {
        if (settings) decorations.lattice_settings.reset();
        for (CRV_VexoObject* const member : children)
            member->SetRhinestoneSettings(settings, build);
        return true;
    }
    if (decorations.path_object || Refuses(Refusal::Rhinestones)) return true;
    if (missing) missing->rhinestone_xml.clear();
    Replace(*this, decorations.rhinestone_settings, settings);
    if (!decorations.rhinestone_settings) {
        decorations.rhinestone_object.reset();
        return true;
    }
    const RhinestoneBuilder* const builder = GetRhinestoneBuilder();
    if (build && builder) {
        FitShadow();
        decorations.rhinestone_object = builder->Build(*decorations.rhinestone_settings, *this);
        if (!decorations.rhinestone_object) return false;
    }
    SetLatticeSettings(nullptr, false);
    return true;
}

const CRV_VexoRhinestoneSettings* CRV_VexoObject::GetRhinestoneSettings() const {
    return decorations.rhinestone_settings.get();
}

void CRV_VexoObject::RebuildRhinestones() {
    for (CRV_VexoObject* const member : children) member->RebuildRhinestones();
    const RhinestoneBuilder* const builder = GetRhinestoneBuilder();
    if (builder && decorations.rhinestone_object && decorations.rhinestone_settings) {
        builder->Rebuild(*decorations.rhinestone_settings, *decorations.rhinestone_object, *this);
    }
}

bool CRV_VexoObject::SetLatticeSettings(const CRV_VexoLatticeSettings* settings, bool build) {
    if (decorations.path_object || Refuses(Refusal::Lattice)) return true;
    if (IsGroup()) {
        decorations.lattice_settings =
            settings ? std::make_unique<CRV_VexoLatticeSettings>(*settings) : nullptr;
        for (CRV_VexoObject* const member : children) member->SetLatticeSettings(settings, build);
        if (settings) SetRhinestoneSettings(nullptr, false);
        return true;
    }
    if (settings && sub_paths.empty()) return false;
    Replace(*this, decorations.lattice_settings, settings);
    decorations.lattice_object.reset();
    if (!decorations.lattice_settings) return true;
    SetRhinestoneSettings(nullptr, false);  // or the strips would be cut out of the stones
    if (build) RebuildLattice();
    return true;
}

const CRV_VexoLatticeSettings* CRV_VexoObject::GetLatticeSettings() const {
    return IsGroup() ? nullptr : decorations.lattice_settings.get();
}

void CRV_VexoObject::RebuildLattice() {
    for (CRV_VexoObject* const member : children) member->RebuildLattice();
    if (IsGroup() || !decorations.lattice_settings) return;
    const UncountedEdits building;
    std::unique_ptr<CRV_VexoObject>& strips = decorations.lattice_object;
    if (strips) {
        const LatticeGround ground(*this, *strips);
        if (ground.IsLike(decorations.lattice_ground)) {
            constexpr double kFar = 1e-9;
            const CRV_Point way = ground.WayTo(decorations.lattice_ground);
            if (VectorLength(way) > kFar) strips->Translate(way.x, way.y);
            LatticeTakeStyle(*strips, *this);
            return;
        }
    }
    strips.reset();  // they are cut out of the bare object
    const PathEngine* const engine = GetPathEngine();
    if (engine) strips = engine->ApplyLattice(*decorations.lattice_settings, *this);
    if (strips) decorations.lattice_ground = LatticeGround(*this, *strips);
}

void CRV_VexoObject::RebuildDecorations() {
    for (CRV_VexoObject* const child : children) child->RebuildDecorations();
    if (!children.empty()) return;
    FitShadow();
    if (HasRhinestones() || kind == ObjectKind::Rhinestone) RebuildRhinestones();
    RebuildLattice();
}

bool CRV_VexoObject::SetPatternFill(const CRV_VexoPatternFill* fill) {
    if (Refuses(Refusal::PatternFill)) return true;
    if (IsGroup()) {
        for (CRV_VexoObject* const member : children) member->SetPatternFill(fill);
        return true;
    }
    if (decorations.lattice_object) decorations.lattice_object->SetPatternFill(fill);
    if (missing) missing->pattern_fill_xml.clear();
    const CRV_VexoPatternFill* const old = GetPatternFillSource();
    if (fill) {
        AddDigiId(fill->content_id, true);
        if (old && !PatternFillDiffers(*old, *fill) &&
            old->picture.working_copy_path == fill->picture.working_copy_path) {
            return true;
        }
        CountEdit();
        const PatternFills* const patterns = GetPatternFills();
        decorations.pattern_fill = patterns ? patterns->Make(*fill, *this) : nullptr;
    } else if (decorations.pattern_fill) {
        CountEdit();
        if (old) RemoveDigiId(old->content_id);
        decorations.pattern_fill.reset();
    }
    return true;
}

const CRV_VexoPatternFill* CRV_VexoObject::GetPatternFillSource() const {
    if (decorations.pattern_fill) return &decorations.pattern_fill->GetFill();
    for (const CRV_VexoObject* const member : children) {
        if (const CRV_VexoPatternFill* const source = member->GetPatternFillSource()) return source;
    }
    return nullptr;
}

const SubPathList& ObjectGetPathList(const CRV_VexoObject& object, int flags) {
    if ((flags & PathListFlags::Stones) && object.decorations.rhinestone_object) {
        return object.decorations.rhinestone_object->sub_paths;
    }
    if ((flags & PathListFlags::Lattice) && object.decorations.lattice_object) {
        return object.decorations.lattice_object->sub_paths;
    }
    return object.DisplayedOutline();
}

const SubPathList* ObjectClassifyCutPaths(CRV_VexoObject& object) {
    if (!object.IsCut()) return nullptr;
    if (object.decorations.rhinestone_object)
        return ObjectClassifyCutPaths(*object.decorations.rhinestone_object);
    if (object.decorations.lattice_object)
        return ObjectClassifyCutPaths(*object.decorations.lattice_object);
    ClassifySubPaths(object.DisplayedOutline());
    if (HasShadow(object.appearance.style) && object.decorations.shadow_outline) {
        return ObjectClassifyCutPaths(*object.decorations.shadow_outline);
    }
    return &object.sub_paths;
}
