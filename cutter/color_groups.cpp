#include "cutter/color_groups.h"

#include <algorithm>

#include "document/object/object.h"
#include "raster/media_importer.h"
#include "raster/surface_image.h"

namespace {

// A white ground with a red line across: nothing fills the object.
void DrawNoFill(CRV_Image& image) {
    constexpr std::uint32_t kWhite = 0xFFFFFF;
    constexpr std::uint32_t kRed = 0x0000FF;
    CRV_DrawSurface surface;
    if (!DrawSurfaceCreate(surface, image.width, image.height, DrawSurfaceKind::Image)) return;
    DrawSurfaceClear(surface, kWhite);
    DrawSurfaceSetColor(surface, kRed);
    DrawSurfaceSetLineWidth(surface, 1.0);
    DrawSurfaceMoveTo(surface, 0, 0);
    DrawSurfaceLineTo(surface, image.width, image.height);
    cairo_stroke(surface.Cairo());
    DrawSurfaceToImage(image, surface);
}

// The small picture of the pattern, stretched to the size of the image.
void DrawPattern(const CRV_VexoPatternFill& fill, CRV_Image& image) {
    const CRV_MediaImporterRegistry* const importers = GetMediaImporterRegistry();
    if (importers == nullptr) return;
    const auto importer = FindMediaImporter(*importers, fill.picture.thumbnail_path);
    CRV_Image picture;
    if (!importer || !importer->Load(fill.picture.thumbnail_path) ||
        !importer->CopyPixels(0, picture, nullptr, image.bits_per_pixel)) {
        return;
    }
    picture.Resize(image.width, image.height, false);
    image.Assign(picture);
}

// Objects filled from one source lie in one group, however each has placed it. The same file opened
// twice is two sources.
bool IsSamePattern(const CRV_VexoPatternFill* a, const CRV_VexoPatternFill* b) {
    if (a == b || a == nullptr || b == nullptr) return a == b;
    return a->source_type == b->source_type && a->source_path == b->source_path &&
           (a->source_type == PatternSourceType::Library ||
            a->picture.working_copy_path == b->picture.working_copy_path);
}

}  // namespace

bool IsDrawn(const CRV_VexoObject* outline) {
    CutDrawType type = CutDrawType::Cut;
    outline->GetCutDrawType(type);
    return type == CutDrawType::Draw;
}

bool CRV_VexoCutByColor::CUT_COLOR_GROUPS::AddObject(CRV_VexoObject* object, bool lacks_border) {
    if (object == nullptr) return false;
    FillType fill = FillType::None;
    object->GetFillType(fill);
    CRV_VexoCutColorGroup key;
    key.is_drawn = IsDrawn(object);
    key.lacks_border = lacks_border;
    if (fill == FillType::Color) {
        key.kind = ColorGroupKind::Color;
        object->GetFillColor(key.color);
    } else if (fill == FillType::Pattern) {
        key.kind = ColorGroupKind::Pattern;
        key.pattern = object->GetPatternFillSource();
    } else if (fill == FillType::None) {
        StrokeType stroke = StrokeType::None;
        object->GetStrokeType(stroke);
        if (stroke != StrokeType::None) {
            key.kind = ColorGroupKind::Color;
            object->GetStrokeColor(key.color);
        }
    } else {
        return false;
    }
    FindOrAdd(key).objects.push_back(object);
    return true;
}

CRV_VexoCutColorGroup& CRV_VexoCutByColor::CUT_COLOR_GROUPS::FindOrAdd(
    const CRV_VexoCutColorGroup& key) {
    const auto found = std::ranges::find_if(groups, [&](const CRV_VexoCutColorGroup& group) {
        return group.kind == key.kind && group.color == key.color &&
               group.is_drawn == key.is_drawn && group.lacks_border == key.lacks_border &&
               IsSamePattern(group.pattern, key.pattern);
    });
    return found != groups.end() ? *found : groups.emplace_back(key);
}

int CRV_VexoCutByColor::CUT_COLOR_GROUPS::CountEnabledGroups() const {
    return static_cast<int>(std::ranges::count_if(groups, &CRV_VexoCutColorGroup::enabled));
}

CutObjectList CRV_VexoCutByColor::CUT_COLOR_GROUPS::GetEnabledObjects() const {
    CutObjectList objects;
    for (const CRV_VexoCutColorGroup& group : groups) {
        if (!group.enabled) continue;
        objects.insert(objects.end(), group.objects.begin(), group.objects.end());
    }
    return objects;
}

void CutColorGroupDrawSwatch(const CRV_VexoCutColorGroup& group, CRV_Image& image) {
    if (group.objects.empty()) return;
    const CRV_VexoObject& object = *group.objects.front();
    FillType fill = FillType::None;
    object.GetFillType(fill);
    if (fill == FillType::Color) {
        ObjectColor color = 0;
        object.GetFillColor(color);
        image.Fill(color);
    } else if (fill == FillType::None) {
        DrawNoFill(image);
    } else if (const CRV_VexoPatternFill* const pattern = object.GetPatternFillSource();
               fill == FillType::Pattern && pattern != nullptr) {
        DrawPattern(*pattern, image);
    }
}
