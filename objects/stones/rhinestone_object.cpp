#include "objects/stones/rhinestone_object.h"

#include <algorithm>
#include <cmath>

#include "document/object/draw_flags.h"
#include "document/outline/path_editing.h"
#include "document/page/layer.h"
#include "foundation/draw_surface.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "objects/stones/stone_layout.h"
#include "objects/stones/svg_shape_library.h"

namespace {

constexpr double kMillimetresPerInch = 25.4;
constexpr ObjectColor kWhite = 0xFFFFFF;

struct Hole {
    CRV_Point centre;
    double radius = 0;
};

// Tells it by two nodes across, so that a turned hole stays as large as it is.
Hole HoleOf(const CRV_VexoSubPath& sub_path) {
    constexpr std::size_t kAcross = 6;
    if (sub_path.nodes.size() <= kAcross) return {};
    const CRV_Point a = sub_path.nodes.front().Position();
    const CRV_Point b = sub_path.nodes[kAcross].Position();
    return {(a + b) * 0.5, VectorLength(b - a) / 2};
}

ObjectColor Between(ObjectColor a, ObjectColor b) {
    ObjectColor color = 0;
    for (int shift = 0; shift < 24; shift += 8)
        color |= (((a >> shift & 0xFF) + (b >> shift & 0xFF)) / 2) << shift;
    return color;
}

// What is white in the drawing glitters in any colour.
std::shared_ptr<CRV_VexoObject> TintedStone(const CRV_VexoObject* shape, ObjectColor color) {
    if (!shape) return nullptr;
    std::shared_ptr<CRV_VexoObject> stone = shape->Clone(true);
    std::vector<CRV_VexoObject*> parts;
    ObjectCollectLeaves(*stone, parts);
    for (CRV_VexoObject* const part : parts)
        if (part->appearance.fill_color != kWhite)
            part->appearance.fill_color = Between(part->appearance.fill_color, color);
    return stone;
}

// The stone as far as its proportions fill a square from -half to half.
void DrawStone(CRV_DrawSurface& surface, CRV_VexoObject& stone, double half) {
    const CRV_Bounds& box = stone.bounds;
    const double longest = std::max(box.Width(), box.Height());
    if (!(longest > 0) || !(half > 0)) return;
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_scale(cairo, 2 * half / longest, 2 * half / longest);
    cairo_translate(cairo, -(box.min_x + box.max_x) / 2, -(box.min_y + box.max_y) / 2);
    stone.Draw(surface, DrawFlags::Fill | DrawFlags::GroupMembers);
    cairo_restore(cairo);
}

// A hole around the origin with its stone in it.
struct FilledHole {
    CRV_VexoObject& stone;
    double radius;
    std::optional<ObjectColor> outline;
    double line_width;

    void Draw(CRV_DrawSurface& surface) const {
        if (outline) {
            cairo_new_path(surface.Cairo());
            DrawSurfaceAddCircle(surface, 0, 0, radius);
            cairo_set_line_width(surface.Cairo(), line_width);
            DrawSurfaceSetColor(surface, *outline);
            cairo_stroke(surface.Cairo());
        }
        DrawStone(surface, stone, radius);
    }
};

// A stone drawn once, to be put down again and again.
class StoneStamp {
public:
    StoneStamp(CRV_DrawSurface& surface, const FilledHole& hole) : cairo_(surface.Cairo()) {
        const double radius = hole.radius + hole.line_width / 2;
        double scale_y = 1;
        cairo_surface_get_device_scale(cairo_get_target(cairo_), &scale_, &scale_y);
        cairo_matrix_t matrix;
        cairo_get_matrix(cairo_, &matrix);
        half_width_ = std::ceil(radius * (std::abs(matrix.xx) + std::abs(matrix.xy))) + 1;
        half_height_ = std::ceil(radius * (std::abs(matrix.yx) + std::abs(matrix.yy))) + 1;
        if (!(std::max(half_width_, half_height_) <= kLargest) ||
            !DrawSurfaceCreate(stamp_, static_cast<int>(2 * half_width_),
                               static_cast<int>(2 * half_height_), DrawSurfaceKind::Image, scale_))
            return;
        matrix.x0 = half_width_;
        matrix.y0 = half_height_;
        cairo_set_matrix(stamp_.Cairo(), &matrix);
        hole.Draw(stamp_);
        is_made_ = true;
    }

    [[nodiscard]] bool IsMade() const { return is_made_; }

    void PutAt(CRV_Point centre) const {
        cairo_user_to_device(cairo_, &centre.x, &centre.y);
        cairo_save(cairo_);
        cairo_identity_matrix(cairo_);
        // On whole pixels it is copied as it is.
        const double x = std::round((centre.x - half_width_) * scale_) / scale_;
        const double y = std::round((centre.y - half_height_) * scale_) / scale_;
        cairo_set_source_surface(cairo_, stamp_.surface.get(), x, y);
        cairo_rectangle(cairo_, x, y, 2 * half_width_, 2 * half_height_);
        cairo_fill(cairo_);
        cairo_restore(cairo_);
    }

private:
    static constexpr double kLargest = 256;  // pixels; larger stones are few at a time

    cairo_t* cairo_;
    double scale_ = 1;
    double half_width_ = 0, half_height_ = 0;
    CRV_DrawSurface stamp_;
    bool is_made_ = false;
};

}  // namespace

void CRV_VexoObjectRhinestone::TakeStones(const std::vector<CRV_Point>& centres, double radius,
                                          const CRV_VexoRhinestoneSettings& settings) {
    ClearPaths();
    transform = {};
    bounds = EmptyBounds;
    sub_paths.reserve(centres.size());
    for (const CRV_Point& c : centres)
        ObjectAddCircle(*this, {c.x - radius, c.y - radius, c.x + radius, c.y + radius});
    ObjectFinishPaths(*this);
    pen = {};
    ObjectTakeFromMat(*this, ObjectGetParentMatrix(*this));
    UpdateGeometry();
    stone_ = TintedStone(settings.stone, settings.color);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectRhinestone::CreateEmpty() const {
    auto stones = std::make_unique<CRV_VexoObjectRhinestone>();
    stones->stone_ = stone_;
    return stones;
}

void CRV_VexoObjectRhinestone::ExpandToObjects(
    std::vector<std::unique_ptr<CRV_VexoObject>>& list) const {
    list.push_back(CloneInPlace(*this));
}

// ---- a single stone

bool CRV_VexoObjectRhinestone::SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings,
                                                     bool) {
    if (!settings) return false;
    const CRV_VexoRhinestoneSettings taken = *settings;
    if (!decorations.rhinestone_settings || *decorations.rhinestone_settings != taken) CountEdit();
    decorations.rhinestone_settings = std::make_unique<CRV_VexoRhinestoneSettings>(taken);
    const double radius = StoneSpacingOf(taken).radius;
    // Its corner stays where it is.
    const Hole old = sub_paths.empty() ? Hole{} : HoleOf(*sub_paths.front());
    const CRV_Point corner = old.centre - CRV_Point{old.radius, old.radius};
    TakeStones({{corner.x + radius, corner.y + radius}}, radius, taken);
    return true;
}

void CRV_VexoObjectRhinestone::RebuildDecorations() {
    UpdateGeometry();
    if (sub_paths.size() != 1 || !decorations.rhinestone_settings) return;
    const Hole hole = HoleOf(*sub_paths.front());
    if (!(hole.radius > 0)) return;
    CRV_VexoRhinestoneSettings& settings = *decorations.rhinestone_settings;
    settings.size = 2 * hole.radius / InternalUnitsPerInch * kMillimetresPerInch;
    TakeStones({hole.centre}, hole.radius, settings);
    MarkChanged();
}

bool CRV_VexoObjectRhinestone::WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext&) const {
    writer.WriteText("<shape_rhinestone ");
    WriteAttributesXml(writer);
    writer.WriteText("\" >\n");
    WriteTransformXml(writer);
    WriteOutlinesXml(writer);
    WriteRhinestoneXml(writer);
    writer.WriteText("</shape_rhinestone>\n");
    return true;
}

bool CRV_VexoObjectRhinestone::ReadXml(const CRV_XmlNodeHandle& element,
                                       CRV_VexoProjectXmlContext& context) {
    ReadAttributesXml(element, context);
    ReadOutlinesXml(XmlNodeFindChild(element, "outlines"));
    ReadTransformXml(XmlNodeFindChild(element, "transform"));
    ApplyMatrixToGeometry(transform, false);
    const Hole hole = sub_paths.empty() ? Hole{} : HoleOf(*sub_paths.front());
    if (const CRV_XmlNodeHandle settings = XmlNodeFindChild(element, "rhinestone"))
        ReadRhinestoneXml(settings);
    if (!decorations.rhinestone_settings) {
        const CRV_VexoRhinestoneSettings usual;
        SetRhinestoneSettings(&usual, true);
    }
    if (hole.radius > 0) TakeStones({hole.centre}, hole.radius, *decorations.rhinestone_settings);
    return true;
}

// ---- drawing

void CRV_VexoObjectRhinestone::Draw(CRV_DrawSurface& surface, std::uint32_t flags,
                                    ObjectColor color_a, ObjectColor) {
    constexpr std::uint32_t kOutlined =
        DrawFlags::CutDrawColors | DrawFlags::Stroke | DrawFlags::Fill;
    constexpr std::uint32_t kHolesOnly = DrawFlags::KeepOwnOutlineForStones | DrawFlags::Thumbnail;
    constexpr std::uint32_t kOtherLines =
        DrawFlags::CutDrawColors | DrawFlags::SelectionOutline | DrawFlags::HairlineStroke;
    const bool shows_stones = stone_ && !(flags & kHolesOnly);
    std::optional<ObjectColor> outline;
    if (shows_stones && (flags & kOutlined) && !(flags & kOtherLines)) {
        outline = color_a;
    } else if (flags & kOutlined) {
        std::uint32_t lines = (flags & ~std::uint32_t{DrawFlags::Fill}) | DrawFlags::Stroke;
        if (!(flags & DrawFlags::CutDrawColors))
            lines |= DrawFlags::GreyWhenUnstroked | (stone_ ? DrawFlags::StrokeWithColorB : 0u);
        CRV_VexoObjectShape::Draw(surface, lines, color_a, color_a);
    }
    if (shows_stones) PaintStones(surface, outline);
}

void CRV_VexoObjectRhinestone::PaintStones(CRV_DrawSurface& surface,
                                           std::optional<ObjectColor> outline) {
    if (sub_paths.empty()) return;
    cairo_t* const cairo = surface.Cairo();
    CRV_Bounds shown;
    cairo_clip_extents(cairo, &shown.min_x, &shown.min_y, &shown.max_x, &shown.max_y);
    const FilledHole hole{*stone_, HoleOf(*sub_paths.front()).radius, outline,
                          cairo_get_line_width(cairo)};
    const double reach = hole.radius + hole.line_width;
    const StoneStamp stamp(surface, hole);
    for (const auto& sub_path : sub_paths) {
        const CRV_Point centre = HoleOf(*sub_path).centre;
        if (centre.x + reach < shown.min_x || centre.x - reach > shown.max_x ||
            centre.y + reach < shown.min_y || centre.y - reach > shown.max_y)
            continue;
        if (stamp.IsMade()) {
            stamp.PutAt(centre);
            continue;
        }
        cairo_save(cairo);
        cairo_translate(cairo, centre.x, centre.y);
        hole.Draw(surface);
        cairo_restore(cairo);
    }
}

void CRV_VexoObjectRhinestone::DrawPrintAndCut(CRV_DrawSurface& surface, std::uint32_t flags,
                                               const PrintedPicture& picture) {
    constexpr std::uint32_t kOutlineOnly = 1;
    CRV_VexoObjectShape::DrawPrintAndCut(surface, flags | kOutlineOnly, picture);
}

// ---- the stones of an object

std::unique_ptr<CRV_VexoObject> CRV_VexoRhinestones::Build(
    const CRV_VexoRhinestoneSettings& settings, const CRV_VexoObject& source) const {
    const SubPathList& outline = source.DisplayedOutline();
    if (outline.empty()) return nullptr;
    auto stones = std::make_unique<CRV_VexoObjectRhinestone>();
    const StoneSpacing spacing = StoneSpacingOf(settings);
    stones->appearance = source.appearance;
    stones->appearance.style = ObjectStyle::Normal;
    stones->appearance.dash_pattern = nullptr;
    stones->TakeStones(
        settings.fill ? StonesInside(outline, spacing) : StonesAlong(outline, spacing),
        spacing.radius, settings);
    return stones;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoRhinestones::SingleStone(
    const CRV_VexoObject& stones, int index, const CRV_VexoRhinestoneSettings& settings) const {
    if (index < 0 || index >= static_cast<int>(stones.sub_paths.size())) return nullptr;
    const Hole hole = HoleOf(*stones.sub_paths[static_cast<std::size_t>(index)]);
    auto stone = std::make_unique<CRV_VexoObjectRhinestone>();
    stone->appearance = stones.appearance;
    stone->decorations.rhinestone_settings = std::make_unique<CRV_VexoRhinestoneSettings>(settings);
    stone->TakeStones({hole.centre}, hole.radius, settings);
    return stone;
}

const CRV_VexoObject* CRV_VexoRhinestones::FindStone(std::string_view name) const {
    const CRV_VexoSvgShapeLibrary* const library = GetSvgShapeLibrary();
    return library ? SvgShapeLibraryFindByName(*library, name) : nullptr;
}

const CRV_VexoObject* CRV_VexoRhinestones::FirstStone() const {
    const CRV_VexoSvgShapeLibrary* const library = GetSvgShapeLibrary();
    return library && !library->entries.empty() ? library->entries.front().get() : nullptr;
}
