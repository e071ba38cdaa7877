#include "workspace/tools/drawn_object.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <functional>

#include "document/object/object.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/shown_pixels.h"
#include "workspace/mat/mat_view.h"
#include "workspace/mat/pixel_rects.h"

namespace {

constexpr std::uint64_t kPrime = 0x9E3779B97F4A7C15;

std::uint64_t Mix(std::uint64_t digest, std::uint64_t value) {
    digest = (digest ^ value) * kPrime;
    return digest ^ digest >> 32;
}

void AddNumber(DrawnLook& look, std::uint64_t value) {
    look.digest = Mix(look.digest, value);
}

// Outlines hold most of what there is to read, so each node takes two multiplications that don't
// wait for each other.
void AddNodes(DrawnLook& look, const CRV_VexoSubPath& sub_path) {
    std::uint64_t across = look.digest, down = ~look.digest;
    CRV_Bounds around = look.bounds;
    for (const CRV_VexoPathNode& node : sub_path.nodes) {
        across = std::rotl(across ^ std::bit_cast<std::uint64_t>(node.x), 32) * kPrime +
                 static_cast<std::uint64_t>(node.kind);
        down = std::rotl(down ^ std::bit_cast<std::uint64_t>(node.y), 32) * kPrime;
        around.min_x = std::min(around.min_x, node.x);
        around.max_x = std::max(around.max_x, node.x);
        around.min_y = std::min(around.min_y, node.y);
        around.max_y = std::max(around.max_y, node.y);
    }
    look.bounds = around;
    look.digest = Mix(across, down);
}

// A picture's file never changes: its name stands for the pixels, once they have been read.
bool AddPixels(DrawnLook& look, const CRV_VexoObject& object) {
    const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(&object);
    if (image == nullptr || !HasShownPixels(image->Picture())) return false;
    const std::string& file = image->Picture().working_copy_path;
    AddNumber(look, std::hash<std::string>{}(file));
    return !file.empty();
}

void AddObject(DrawnLook& look, const CRV_VexoObject& object);

void AddPart(DrawnLook& look, const CRV_VexoObject* part) {
    AddNumber(look, part != nullptr);
    if (part != nullptr) AddObject(look, *part);
}

void AddObject(DrawnLook& look, const CRV_VexoObject& object) {
    ObjectColor stroke = object.appearance.stroke_color;
    object.GetStrokeColor(stroke);
    AddNumber(look, std::uint64_t{object.appearance.fill_color} << 32 | stroke);
    AddNumber(look, static_cast<std::uint64_t>(object.appearance.fill_type) << 32 |
                        static_cast<std::uint64_t>(object.appearance.stroke_type) << 16 |
                        static_cast<std::uint64_t>(object.appearance.style) << 8 |
                        std::uint64_t{object.decorations.path_object != nullptr} << 1 |
                        std::uint64_t{object.HasDashPattern()});
    if (object.appearance.dash_pattern != nullptr) {
        for (const auto length : object.appearance.dash_pattern->lengths)
            AddNumber(look, std::bit_cast<std::uint64_t>(static_cast<double>(length)));
    }
    for (const auto& sub_path : object.DisplayedOutline()) {
        AddNumber(look, static_cast<std::uint64_t>(sub_path->closed) << 8 |
                            static_cast<std::uint64_t>(sub_path->kind));
        AddNodes(look, *sub_path);
    }
    if (const auto* const stones = object.decorations.rhinestone_settings.get()) {
        AddNumber(look, std::hash<const CRV_VexoObject*>{}(stones->stone));
        AddNumber(look, stones->color);
    }
    AddPart(look, object.decorations.rhinestone_object.get());
    AddPart(look, object.decorations.lattice_object.get());
    for (const CRV_VexoObject* const child : object.children) AddPart(look, child);

    const bool plain = object.kind == ObjectKind::Shape || object.kind == ObjectKind::Svg ||
                       object.kind == ObjectKind::Path || object.kind == ObjectKind::Engine ||
                       object.kind == ObjectKind::Rhinestone || object.kind == ObjectKind::Text ||
                       object.kind == ObjectKind::Glyph ||
                       (object.kind == ObjectKind::Image && AddPixels(look, object));
    if (!plain || object.appearance.fill_type == FillType::Pattern) {
        look.comparable = false;
        BoundsExtend(look.bounds, object.bounds);
    }
}

}  // namespace

DrawnLook GetDrawnLook(const CRV_VexoObject& object) {
    DrawnLook look;
    look.bounds = EmptyBounds;
    AddObject(look, object);
    return look;
}

CRV_IntRect PixelsOfLook(const DrawnLook& look, const MatView& view) {
    const CRV_Bounds& bounds = look.bounds;
    if (bounds.min_x > bounds.max_x) return {};
    // Lines are two units wide, and blended edges reach a pixel further.
    const double around = view.GetZoom() + 2;
    constexpr double kInch = InternalUnitsPerInch;
    return PixelsAround(
        view,
        {bounds.min_x / kInch, bounds.min_y / kInch, bounds.max_x / kInch, bounds.max_y / kInch},
        around);
}
