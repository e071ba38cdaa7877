#include "fileio/svg/svg_elements.h"

#include <algorithm>

#include "fileio/drawn_outline.h"
#include "fileio/svg/svg_path_data.h"

SvgElements::SvgElements(const CRV_XmlTree& tree) : tree_(tree) {
    const std::string_view root = tree_.Name(tree_.Root());
    if (root.ends_with(":svg")) prefix_ = root.substr(0, root.size() - 3);
}

std::string_view SvgElements::NameOf(Element element) const {
    std::string_view name = tree_.Name(element);
    if (name.starts_with(prefix_)) name.remove_prefix(prefix_.size());
    return name;
}

std::string_view SvgElements::Get(Element element, std::string_view name) const {
    const std::uint32_t index = tree_.FindAttribute(element, name);
    if (index == tree_.AttributeCount(element)) return {};
    return tree_.AttributeValue(element, index);
}

// The name space of links has any prefix.
std::string_view SvgElements::GetLink(Element element) const {
    std::string_view link = Get(element, "href");
    for (std::uint32_t i = 0; link.empty() && i < tree_.AttributeCount(element); ++i)
        if (tree_.AttributeName(element, i).ends_with(":href"))
            link = tree_.AttributeValue(element, i);
    return link;
}

std::size_t SvgElements::TextSize(Element element) const {
    std::size_t size = 0;
    for (std::uint32_t i = 0; i < tree_.AttributeCount(element); ++i)
        size += tree_.AttributeValue(element, i).size();
    return size;
}

// Drawing programs number theirs, like "path12-3", and keep what the maker typed as a label.
bool SvgElements::HasOwnName(Element element) const {
    for (std::uint32_t i = 0; i < tree_.AttributeCount(element); ++i)
        if (tree_.AttributeName(element, i).ends_with(":label")) return true;
    const std::string_view name = Get(element, "id"), kind = NameOf(element);
    return !name.empty() &&
           (!StartsWithSvgWord(name, kind) ||
            name.find_first_not_of("0123456789-_", kind.size()) != std::string_view::npos);
}

bool SvgElements::Suits(Element element) const {
    const auto has = [&](std::string_view name) {
        return tree_.FindAttribute(element, name) != tree_.AttributeCount(element);
    };
    // It speaks English, knows no extensions, and of the features all but that.
    std::string_view languages = Get(element, "systemLanguage");
    bool is_english = !has("systemLanguage");
    while (!languages.empty()) {
        const std::string_view language = languages.substr(0, languages.find(','));
        languages.remove_prefix(std::min(language.size() + 1, languages.size()));
        is_english |= StartsWithSvgWord(TrimSvg(language), "en");
    }
    return is_english && !has("requiredExtensions") &&
           !Get(element, "requiredFeatures").ends_with("#Extensibility");
}

// ---- measures

CRV_Matrix3 SvgElements::PlacePage(double pixels_per_inch, SvgViewport& viewport) const {
    const Element root = tree_.Root();
    const std::optional<SvgLength> width = ParseSvgLength(Get(root, "width"));
    const std::optional<SvgLength> height = ParseSvgLength(Get(root, "height"));
    const auto inches = [&](const std::optional<SvgLength>& length) {
        const std::optional<double> size =
            length ? SvgLengthInInches(*length, pixels_per_inch) : std::nullopt;
        return size && *size > 0 ? size : std::nullopt;
    };
    std::optional<double> across = inches(width), down = inches(height);
    CRV_Matrix3 matrix;
    if (const std::optional<SvgBox> box = ParseSvgViewBox(Get(root, "viewBox"))) {
        viewport.size = {box->width, box->height};
        // A missing side follows the other.
        if (!across && down) across = *down * box->width / box->height;
        if (!down && across) down = *across * box->height / box->width;
        const CRV_Point size =
            across ? CRV_Point{*across, *down} * InternalUnitsPerInch : viewport.size;
        matrix = FitSvgViewBox(*box, size, Get(root, "preserveAspectRatio"));
    } else {
        // Whole drawings come in one measure: pixels where the page is told in such.
        const std::optional<SvgLength>& side = width ? width : height;
        const bool in_pixels = side && (side->unit == SvgUnit::Px || side->unit == SvgUnit::Pt);
        const double factor = in_pixels ? InternalUnitsPerInch / pixels_per_inch : 1;
        MatrixScale(matrix, factor, factor);
        viewport.size =
            CRV_Point{across.value_or(0), down.value_or(0)} * (InternalUnitsPerInch / factor);
    }
    viewport.units_per_inch = InternalUnitsPerInch / MatrixEnlargement(matrix);
    return matrix;
}

// None when it is missing or no length.
std::optional<double> SvgElements::Measure(Element element, std::string_view name, Side side,
                                           const SvgViewport& viewport) const {
    const std::optional<SvgLength> length = ParseSvgLength(Get(element, name));
    return length ? std::optional(viewport.Measure(*length, side)) : std::nullopt;
}

CRV_Point SvgElements::MeasurePoint(Element element, std::string_view x, std::string_view y,
                                    const SvgViewport& viewport) const {
    return {Measure(element, x, Side::Across, viewport).value_or(0),
            Measure(element, y, Side::Down, viewport).value_or(0)};
}

CRV_Point SvgElements::SizeOf(Element element, const SvgViewport& viewport,
                              CRV_Point missing) const {
    return {Measure(element, "width", Side::Across, viewport).value_or(missing.x),
            Measure(element, "height", Side::Down, viewport).value_or(missing.y)};
}

// One missing radius follows the other.
CRV_Point SvgElements::RadiiOf(Element element, const SvgViewport& viewport) const {
    const auto rx = Measure(element, "rx", Side::Across, viewport);
    const auto ry = Measure(element, "ry", Side::Down, viewport);
    return {rx.value_or(ry.value_or(0)), ry.value_or(rx.value_or(0))};
}

namespace {

void DrawRectangle(CRV_Point corner, CRV_Point size, CRV_Point radii, DrawnOutline& outline) {
    const CRV_Point far = corner + size;
    const double rx = std::min(radii.x, size.x / 2), ry = std::min(radii.y, size.y / 2);
    if (!(rx > 0) || !(ry > 0)) {
        outline.MoveTo(corner);
        outline.LineTo({far.x, corner.y});
        outline.LineTo(far);
        outline.LineTo({corner.x, far.y});
        return outline.Close();
    }
    const DrawnOutline::Arc round{rx, ry, 0, false, true};
    const auto side = [&](CRV_Point to) {
        if (to != outline.Pen()) outline.LineTo(to);
    };
    outline.MoveTo({corner.x + rx, corner.y});
    side({far.x - rx, corner.y});
    outline.ArcTo(round, {far.x, corner.y + ry});
    side({far.x, far.y - ry});
    outline.ArcTo(round, {far.x - rx, far.y});
    side({corner.x + rx, far.y});
    outline.ArcTo(round, {corner.x, far.y - ry});
    side({corner.x, corner.y + ry});
    outline.ArcTo(round, {corner.x + rx, corner.y});
    outline.Close();
}

void DrawEllipse(CRV_Point centre, CRV_Point radii, DrawnOutline& outline) {
    const DrawnOutline::Arc quarter{radii.x, radii.y, 0, false, true};
    outline.MoveTo({centre.x - radii.x, centre.y});
    outline.ArcTo(quarter, {centre.x, centre.y - radii.y});
    outline.ArcTo(quarter, {centre.x + radii.x, centre.y});
    outline.ArcTo(quarter, {centre.x, centre.y + radii.y});
    outline.ArcTo(quarter, {centre.x - radii.x, centre.y});
    outline.Close();
}

}  // namespace

void SvgElements::DrawOutline(Element element, const SvgViewport& viewport,
                              DrawnOutline& outline) const {
    const std::string_view name = NameOf(element);
    if (name == "path") return DrawSvgPath(Get(element, "d"), outline);
    if (name == "polyline" || name == "polygon") {
        DrawSvgPoints(Get(element, "points"), outline);
        if (name == "polygon") outline.Close();
    } else if (name == "line") {
        outline.MoveTo(MeasurePoint(element, "x1", "y1", viewport));
        outline.LineTo(MeasurePoint(element, "x2", "y2", viewport));
    } else if (name == "rect") {
        const CRV_Point size = SizeOf(element, viewport, {});
        if (size.x > 0 && size.y > 0)
            DrawRectangle(MeasurePoint(element, "x", "y", viewport), size,
                          RadiiOf(element, viewport), outline);
    } else {
        const double r = Measure(element, "r", Side::Both, viewport).value_or(0);
        const CRV_Point radii = name == "circle" ? CRV_Point{r, r} : RadiiOf(element, viewport);
        if (radii.x > 0 && radii.y > 0)
            DrawEllipse(MeasurePoint(element, "cx", "cy", viewport), radii, outline);
    }
}
