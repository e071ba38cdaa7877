#include <algorithm>
#include <cmath>
#include <concepts>
#include <functional>
#include <utility>

#include "document/object/object.h"
#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "document/object/pattern_object.h"
#include "foundation/number_text.h"

namespace {

// Takes the new settings, or drops the old ones; a change counts as an edit.
template <class Settings>
void Replace(CRV_VexoObject& object, std::unique_ptr<Settings>& held, const Settings* value) {
    if (held && value ? *held == *value : !held && !value) return;
    object.CountEdit();
    held = value ? std::make_unique<Settings>(*value) : nullptr;
}

// A hash of all that decorations are built from, with the digits that project files keep.
class Digest {
public:
    Digest& operator<<(double value) { return Mix(std::hash<double>{}(AsStored(value))); }
    Digest& operator<<(std::integral auto value) { return Mix(static_cast<std::uint64_t>(value)); }
    Digest& operator<<(const void* one) { return Mix(std::hash<const void*>{}(one)); }
    [[nodiscard]] std::uint64_t Value() const { return value_; }

private:
    Digest& Mix(std::uint64_t part) {
        constexpr std::uint64_t kMix = 0x9E3779B97F4A7C15;
        value_ = (value_ ^ part) * kMix;
        value_ ^= value_ >> 32;
        return *this;
    }

    std::uint64_t value_ = 1;
};

// Where the object lies when it is read from a file.
CRV_Matrix3 StoredWorldMatrix(const CRV_VexoObject& object) {
    CRV_Matrix3 placed = MatrixMultiply3x3(object.InnerMatrix(), MatrixAsStored(object.transform));
    for (const CRV_VexoObject* group = object.parent; group; group = group->parent)
        MatrixConcat(placed, MatrixAsStored(group->transform));
    return placed;
}

// The object's matrix without its translation. The product is rounded, too: the matrices of letters
// on a path aren't stored, and differ in their last digits when they are worked out again.
CRV_Matrix3 TurnOf(const CRV_VexoObject& object) {
    CRV_Matrix3 turned = MatrixAsStored(StoredWorldMatrix(object));
    turned[6] = turned[7] = 0;
    return turned;
}

// The object's affine map without rotation and mirroring: width, height and skew. Rounded, so that
// small changes of size stretch the border instead of building another one, whose own size would
// differ a little and never let a typed size be met. All 0 for an object without an area.
CRV_Matrix3 StretchOf(const CRV_VexoObject& object) {
    constexpr double kSteps = 1024;
    const auto rounded = [](double size) {
        int exponent = 0;
        const double part = std::frexp(size, &exponent);
        return std::ldexp(std::round(part * kSteps) / kSteps, exponent);
    };
    const CRV_Matrix3 placed = StoredWorldMatrix(object);
    const CRV_Point x{placed[0], placed[1]}, y{placed[3], placed[4]};
    const double area = std::abs(VectorCross(x, y));
    if (!(area > 0)) return {{0, 0, 0, 0, 0, 0, 0, 0, 1}};
    const double width = VectorLength(x), height = area / width;
    const double skew = std::round(VectorDot(x, y) / area * kSteps) / kSteps;
    return {{rounded(width), 0, 0, skew * rounded(height), rounded(height), 0, 0, 0, 1}};
}

CRV_VexoRhinestoneSettings StoredSettings(CRV_VexoRhinestoneSettings settings) {
    for (double* const value : {&settings.size, &settings.spacing}) *value = AsStored(*value);
    return settings;
}

CRV_VexoLatticeSettings StoredSettings(CRV_VexoLatticeSettings settings) {
    for (double* const value : {&settings.w, &settings.g, &settings.a, &settings.r})
        *value = AsStored(*value);
    return settings;
}

// The outline as files keep it, mapped by the matrix.
std::unique_ptr<CRV_VexoObject> StoredOutline(const SubPathList& outline,
                                              const CRV_Matrix3& matrix) {
    auto stored = std::make_unique<CRV_VexoObjectShape>();
    for (const auto& line : outline) {
        auto copy = std::make_unique<CRV_VexoSubPath>(*line);
        for (CRV_VexoPathNode& node : copy->nodes)
            node.MoveTo(MatrixTransformPoint(
                matrix, CRV_Point{AsStored(node.source_x), AsStored(node.source_y)}));
        stored->sub_paths.push_back(std::move(copy));
    }
    stored->RecomputeBounds();
    return stored;
}

// How far the shadow reaches around an outline that is enlarged like that.
double ShadowDistance(const CRV_VexoObject& object, const CRV_Matrix3& stretch) {
    return AsStored(AsStored(object.appearance.shadow_size) * object.GetShadowStep() *
                    MatrixEnlargement(stretch));
}

// 0 for an object of which nothing is built.
std::uint64_t DigestOf(const CRV_VexoObject& object) {
    const ObjectStyle style = object.appearance.style;
    const CRV_VexoRhinestoneSettings* const stones = object.decorations.rhinestone_settings.get();
    const CRV_VexoLatticeSettings* const strips = object.decorations.lattice_settings.get();
    if (style == ObjectStyle::Normal && !stones && !strips) return 0;

    Digest digest;
    digest << static_cast<int>(style);
    for (const auto& line : object.sub_paths) {
        digest << line->closed << line->nodes.size();
        for (const CRV_VexoPathNode& node : line->nodes)
            digest << static_cast<int>(node.kind) << node.source_x << node.source_y;
    }
    if (HasShadow(style)) {
        const CRV_Matrix3 stretch = StretchOf(object);
        for (const double part : stretch.m) digest << part;
        digest << static_cast<int>(object.appearance.shadow_type) << ShadowDistance(object, stretch)
               << (AutoSimplifyEnabled ? AutoSimplifyThreshold : 0);
    }
    if (stones || strips) {
        for (const double part : TurnOf(object).m) digest << part;
    }
    if (stones) {
        digest << stones->size << stones->spacing << stones->fill << stones->color << stones->stone;
    }
    if (strips) {
        digest << strips->w << strips->g << strips->a << strips->r << strips->i
               << strips->horizontal << strips->vertical;
    }
    return digest.Value();
}

}  // namespace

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

// An offset curve of the outline as it is before rotation and mirroring, so that neither changes
// its nodes.
void CRV_VexoObject::BuildShadow() {
    const PathEngine* const engine = GetPathEngine();
    if (!engine || sub_paths.empty()) return;
    if (sub_paths.size() == 1 && !sub_paths.front()->closed) return;
    const CRV_Matrix3 stretch = StretchOf(*this);
    if (!(MatrixEnlargement(stretch) > 0)) return;
    const auto outline = StoredOutline(sub_paths, stretch);
    auto shadow =
        engine->GrowOutline(*outline, {appearance.shadow_type, ShadowDistance(*this, stretch),
                                       AutoSimplifyEnabled ? AutoSimplifyThreshold : 0});
    if (!shadow) return;
    ObjectFinishPaths(*shadow);
    ObjectTakeFromMat(*shadow, stretch);
    // There is nothing around mere lines: they stay as they are. Specks would only prick the
    // sticker.
    const auto is_line = [](const CRV_VexoSubPath& line) {
        constexpr double kSpeck = 1;
        const CRV_Bounds box = SubPathGetBounds(line);
        return std::max(box.Width(), box.Height()) > kSpeck && EnclosesNothing(line);
    };
    for (std::size_t i = 0; i < sub_paths.size(); ++i) {
        if (is_line(*outline->sub_paths[i]))
            shadow->sub_paths.push_back(
                std::make_unique<CRV_VexoSubPath>(SubPathCopy(*sub_paths[i])));
    }
    decorations.shadow_outline = std::move(shadow);
}

void CRV_VexoObject::RemoveHoles() {
    for (CRV_VexoObject* const member : children) member->RemoveHoles();
    ClassifySubPaths(sub_paths);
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
            member->SetRhinestoneSettings(settings, false);
        if (build) RebuildDecorations();
        return true;
    }
    if (decorations.path_object || Refuses(Refusal::Rhinestones)) return true;
    if (missing) missing->rhinestone_xml.clear();
    Replace(*this, decorations.rhinestone_settings, settings);
    if (!decorations.rhinestone_settings) {
        if (decorations.rhinestone_object) decorations.digest = 0;
        decorations.rhinestone_object.reset();
        return true;
    }
    SetLatticeSettings(nullptr, false);
    if (!build) return true;
    RebuildDecorations();
    return decorations.rhinestone_object || !GetRhinestoneBuilder();
}

const CRV_VexoRhinestoneSettings* CRV_VexoObject::GetRhinestoneSettings() const {
    return decorations.rhinestone_settings.get();
}

void CRV_VexoObject::RebuildRhinestones() {
    const RhinestoneBuilder* const builder = GetRhinestoneBuilder();
    decorations.rhinestone_object.reset();
    if (!builder || !decorations.rhinestone_settings) return;
    decorations.rhinestone_object =
        builder->Build(StoredSettings(*decorations.rhinestone_settings), *GroundForBuilding());
}

bool CRV_VexoObject::SetLatticeSettings(const CRV_VexoLatticeSettings* settings, bool build) {
    if (decorations.path_object || Refuses(Refusal::Lattice)) return true;
    if (IsGroup()) {
        decorations.lattice_settings =
            settings ? std::make_unique<CRV_VexoLatticeSettings>(*settings) : nullptr;
        for (CRV_VexoObject* const member : children) member->SetLatticeSettings(settings, false);
        if (settings) SetRhinestoneSettings(nullptr, false);
        if (build) RebuildDecorations();
        return true;
    }
    if (settings && sub_paths.empty()) return false;
    Replace(*this, decorations.lattice_settings, settings);
    if (decorations.lattice_object) decorations.digest = 0;
    decorations.lattice_object.reset();
    if (!decorations.lattice_settings) return true;
    SetRhinestoneSettings(nullptr, false);  // or the strips would be cut out of the stones
    if (build) RebuildDecorations();
    return true;
}

const CRV_VexoLatticeSettings* CRV_VexoObject::GetLatticeSettings() const {
    return IsGroup() ? nullptr : decorations.lattice_settings.get();
}

void CRV_VexoObject::RebuildLattice() {
    const PathEngine* const engine = GetPathEngine();
    decorations.lattice_object.reset();
    if (!engine || !decorations.lattice_settings) return;
    decorations.lattice_object =
        engine->ApplyLattice(StoredSettings(*decorations.lattice_settings), *GroundForBuilding());
}

// The shown outline, moved to the mat's corner, so that stones and strips come out the same
// wherever the object lies.
std::unique_ptr<CRV_VexoObject> CRV_VexoObject::GroundForBuilding() {
    auto ground = StoredOutline(DisplayedOutline(), TurnOf(*this));
    ground->appearance = appearance;
    ground->appearance.style = FillsHoles(*this) ? ObjectStyle::Blackout : ObjectStyle::Normal;
    return ground;
}

void CRV_VexoObject::RebuildDecorations() {
    const UncountedEdits building;
    // Its ends may have come together in any way.
    for (const auto& line : sub_paths) SubPathUpdateClosed(*line);
    const std::uint64_t digest = DigestOf(*this);
    const bool stays = digest == decorations.digest;
    if (!stays) {
        DropShadow();
        if (HasShadow(appearance.style)) BuildShadow();
        placed_nodes_ = EmptyBounds;  // another line may show, around which the box is smaller
    }
    UpdateGeometry();
    if (!stays) {
        if (FillsHoles(*this)) ClassifySubPaths(DisplayedOutline());
        RebuildRhinestones();
        RebuildLattice();
        decorations.to_outline = MatrixInverse(TurnOf(*this));
        MoveDecorations(PlacedBy());
        decorations.digest = digest;
    }
    if (CRV_VexoObject* const built = decorations.InPlaceOfOutline())
        LatticeTakeStyle(*built, *this);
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
    if (FillsHoles(object)) ClassifySubPaths(object.DisplayedOutline());
    if (HasShadow(object.appearance.style) && object.decorations.shadow_outline) {
        return ObjectClassifyCutPaths(*object.decorations.shadow_outline);
    }
    return &object.sub_paths;
}
