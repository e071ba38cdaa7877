#include "fileio/svg/svg_reader.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/page/layer.h"
#include "fileio/drawn_outline.h"
#include "fileio/object_importer.h"
#include "fileio/painted_thing.h"
#include "fileio/svg/svg_clips.h"
#include "fileio/svg/svg_elements.h"
#include "fileio/svg/svg_picture.h"
#include "fileio/svg/svg_shapes.h"
#include "fileio/svg/svg_style.h"
#include "fileio/svg/svg_surroundings.h"
#include "fileio/svg/svg_values.h"
#include "fileio/svg/svg_window.h"
#include "fileio/svg/svg_writer.h"
#include "foundation/xml_tree.h"
#include "objects/pictures/image_object.h"
#include "raster/image.h"

namespace {

// All lines in the program's own drawings are meant, also those that nobody sees.
bool IsOwnDrawing(std::string_view text) {
    for (const std::string_view line : svgtk::kFirstLines) {
        if (!text.starts_with(line)) return false;
        text.remove_prefix(line.size());
        if (text.starts_with('\r')) text.remove_prefix(1);
        if (text.starts_with('\n')) text.remove_prefix(1);
    }
    return true;
}

// Walks the tree of a drawing, and makes objects of what it draws.
class SvgReader {
public:
    using Element = CRV_XmlTree::Element;

    SvgReader(const CRV_XmlTree& tree, const SvgReading& reading, std::string_view text)
        : tree_(tree),
          elements_(tree),
          pixels_per_inch_(reading.pixels_per_inch),
          keep_dashes_(!reading.is_preview),
          is_own_(IsOwnDrawing(text)),
          budget_(text.size(), reading.is_preview) {
        NoteIdsAndStyles();
    }

    std::unique_ptr<CRV_VexoObject> Read() {
        if (elements_.NameOf(tree_.Root()) != "svg") return nullptr;
        // An icon often lies on a square that nobody sees. It is left out, unless it is all.
        left_out_invisible_ = false;
        std::unique_ptr<CRV_VexoObject> drawing = ReadOnce(!is_own_);
        if (!drawing && left_out_invisible_) drawing = ReadOnce(false);
        return budget_.IsSpent() ? nullptr : std::move(drawing);
    }
    [[nodiscard]] unsigned GetNotes() const { return notes_; }

private:
    void NoteIdsAndStyles() {
        for (Element element = 0; element < tree_.Count(); ++element) {
            const std::string_view name = elements_.NameOf(element);
            if (name == "style") styles_.AddSheet(tree_.TextIn(element));
            if (name.empty()) continue;
            const std::string_view id = elements_.Get(element, "id");
            if (id.empty()) continue;
            ids_.emplace(id, element);  // the first one keeps it
            if (name == "linearGradient" || name == "radialGradient" || name == "pattern")
                styles_.AddPaintServer(id);
        }
        // Some programs fill a shape with its photo, which stays white.
        for (Element element = 0; element < tree_.Count(); ++element)
            if (elements_.NameOf(element) == "pattern" && HoldsPicture(element))
                notes_ |= ImportNotes::NoPictures;
    }
    [[nodiscard]] bool HoldsPicture(Element element) const {
        for (Element child = tree_.FirstChild(element); child != CRV_XmlTree::kNone;
             child = tree_.NextSibling(child)) {
            const std::string_view name = elements_.NameOf(child), link = elements_.GetLink(child);
            const auto shown = ids_.find(link.substr(std::min<std::size_t>(link.size(), 1)));
            if (name == "image" || (name == "g" && HoldsPicture(child)) ||
                (name == "use" && shown != ids_.end() &&
                 elements_.NameOf(shown->second) == "image"))
                return true;
        }
        return false;
    }

    // Attributes come first, then the style sheets, then the element's own "style".
    void ReadStyle(Element element, SvgSurroundings& around) const {
        SvgStyle& style = around.style;
        style.displayed = true;
        style.transform = style.transform_origin = style.clip = style.mask = {};
        style.transforms_own_box = style.masks_by_alpha = style.is_filtered = false;
        const double seen_around = std::exchange(style.seen, 1);
        SvgStyledElement& styled = around.styled;
        styled = {.name = elements_.NameOf(element), .classes = {}, .id = {}, .outer = nullptr};
        if (around.outer) styled.outer = &around.outer->styled;
        std::string_view own;
        for (std::uint32_t i = 0; i < tree_.AttributeCount(element); ++i) {
            const std::string_view name = tree_.AttributeName(element, i);
            const std::string_view value = tree_.AttributeValue(element, i);
            if (name == "style") {
                own = value;
            } else if (name == "class") {
                styled.classes = value;
            } else if (name == "id") {
                styled.id = value;
            } else {
                styles_.SetProperty(style, name, value);
            }
        }
        styles_.Apply(style, styled, own);
        style.seen *= seen_around;
    }

    // ---- the page

    std::unique_ptr<CRV_VexoObject> ReadOnce(bool leave_out_invisible) {
        leave_out_invisible_ = leave_out_invisible;
        shapes_ = SvgShapes(is_own_);
        const Element root = tree_.Root();
        SvgSurroundings page;
        page.matrix = elements_.PlacePage(pixels_per_inch_, page.viewport);
        const CRV_Point size =
            page.viewport.size * (InternalUnitsPerInch / page.viewport.units_per_inch);
        page_ = {};
        if (size.x > 0 && size.y > 0) page_.AddBox({0, 0, size.x, size.y});
        ReadStyle(root, page);
        if (!page.style.displayed) return nullptr;
        // It turns or mirrors the page as a whole. Where that leaves it makes no difference.
        MatrixConcat(page.matrix, ParseSvgTransform(page.style.transform));
        auto group = std::make_unique<CRV_VexoObjectGroup>();
        group->name = elements_.Get(root, "id");
        page.group = group.get();
        page.element = root;
        ReadChildren(root, page);
        notes_ |= shapes_.Finish(*group);
        return WithoutNeedlessGroup(std::move(group));
    }

    // None for an empty group, and its only member for one that has no other.
    static std::unique_ptr<CRV_VexoObject> WithoutNeedlessGroup(
        std::unique_ptr<CRV_VexoObjectGroup> group) {
        if (group->children.empty()) return nullptr;
        if (group->children.size() > 1) return group;
        std::unique_ptr<CRV_VexoObject> only;
        group->RemoveChild(group->GetChild(0), &only);
        if (!group->name.empty()) only->name = group->name;
        return only;
    }

    // ---- elements

    using ElementReader = void (SvgReader::*)(Element element, SvgSurroundings& around);

    // Null for an element that draws nothing by itself.
    static ElementReader ReaderOf(std::string_view name) {
        static constexpr std::pair<std::string_view, ElementReader> kReaders[] = {
            {"path", &SvgReader::ReadShape},        {"g", &SvgReader::ReadGroup},
            {"rect", &SvgReader::ReadShape},        {"circle", &SvgReader::ReadShape},
            {"ellipse", &SvgReader::ReadShape},     {"line", &SvgReader::ReadShape},
            {"polygon", &SvgReader::ReadShape},     {"polyline", &SvgReader::ReadShape},
            {"use", &SvgReader::ReadUse},           {"svg", &SvgReader::ReadInnerDrawing},
            {"image", &SvgReader::DrawPicture},     {"a", &SvgReader::ReadChildren},
            {"switch", &SvgReader::ReadSwitch},     {"text", &SvgReader::LeaveOutText},
            {"flowRoot", &SvgReader::LeaveOutText},
        };
        for (const auto& [known, read] : kReaders)
            if (known == name) return read;
        return nullptr;
    }

    void LeaveOutText(Element element, SvgSurroundings& around) {
        const SvgStyle& style = around.style;
        if (around.window) around.window->is_known = false;
        if (style.visible && (style.Fill() || style.Stroke()) && HasLetters(element))
            notes_ |= ImportNotes::NoTexts;
    }
    [[nodiscard]] bool HasLetters(Element element) {
        const std::string text = tree_.TextIn(element);
        budget_.Spend(text.size());
        if (!TrimSvg(text).empty()) return true;
        for (Element child = tree_.FirstChild(element); child != CRV_XmlTree::kNone;
             child = tree_.NextSibling(child))
            if (HasLetters(child)) return true;
        return false;
    }

    void ReadElement(Element element, const SvgSurroundings& around) {
        if (const ElementReader read = ReaderOf(elements_.NameOf(element)))
            Enter(element, around, [&](SvgSurroundings& own) { (this->*read)(element, own); });
    }

    // Reads on with the element's own style and place, unless it doesn't show.
    template <class ReadOn>
    void Enter(Element element, const SvgSurroundings& around, ReadOn&& read_on) {
        if (around.depth > CRV_XmlTree::kMaxDepth) return;
        // Pictures are read once.
        if (around.copied)
            budget_.Spend(kObjectBytes +
                          (elements_.NameOf(element) == "image" ? 0 : elements_.TextSize(element)));
        if (budget_.IsSpent()) return;
        SvgSurroundings own = around;
        own.element = element;
        own.outer = &around;
        ++own.depth;
        ReadStyle(element, own);
        if (!own.style.displayed) return;
        if (!own.style.transform.empty()) Transform(element, own);
        if (!own.style.clip.empty() || !own.style.mask.empty()) own.clipped = &own;
        // Not everybody agrees on where the clip of a drawing inside the drawing lies.
        const std::string_view name = elements_.NameOf(element);
        if (!is_own_ && name != "use" && name != "svg" && name != "symbol") clips_.NarrowFrame(own);
        if (own.style.is_filtered) own.frame = {};
        read_on(own);
    }

    void Transform(Element element, SvgSurroundings& own) const {
        SvgViewport place = own.viewport;
        CRV_Point corner;
        if (own.style.transforms_own_box) place.size = {};
        if (own.style.transforms_own_box &&
            ReaderOf(elements_.NameOf(element)) == &SvgReader::ReadShape) {
            CRV_VexoObjectShape shape;
            const CRV_Matrix3 as_written;
            DrawnOutline outline(shape, as_written, false);
            elements_.DrawOutline(element, own.viewport, outline);
            const CRV_Bounds box = outline.Finish() ? PaintedPath(shape).Bounds() : CRV_Bounds();
            place.size = {box.Width(), box.Height()};
            corner = {box.min_x, box.min_y};
        }
        const CRV_Point origin = corner + place.MeasureOrigin(own.style.transform_origin);
        CRV_Matrix3 transform;
        MatrixTranslate(transform, -origin.x, -origin.y);
        MatrixConcat(transform, ParseSvgTransform(own.style.transform));
        MatrixTranslate(transform, origin.x, origin.y);
        MatrixMultiplyInto(own.matrix, transform, own.matrix);
    }

    void ReadChildren(Element element, SvgSurroundings& around) {
        for (Element child = tree_.FirstChild(element); child != CRV_XmlTree::kNone;
             child = tree_.NextSibling(child))
            ReadElement(child, around);
    }

    // The first of its elements that suits this program.
    void ReadSwitch(Element element, SvgSurroundings& around) {
        for (Element child = tree_.FirstChild(element); child != CRV_XmlTree::kNone;
             child = tree_.NextSibling(child)) {
            const std::string_view name = elements_.NameOf(child);
            if (ReaderOf(name) && elements_.Suits(child)) return ReadElement(child, around);
        }
    }

    void ReadGroup(Element element, SvgSurroundings& around) {
        // The panel of layers can't show deeper ones.
        if (around.groups_deep >= MostLayersDeep) return ReadChildren(element, around);
        auto group = std::make_unique<CRV_VexoObjectGroup>();
        group->name = elements_.Get(element, "id");
        // Some programs keep the name of a layer only there.
        if (group->name.empty()) group->name = elements_.Get(element, "data-name");
        CRV_VexoObjectGroup* const outer = std::exchange(around.group, group.get());
        ++around.groups_deep;
        ReadChildren(element, around);
        // Nothing further out is beside what stands in a layer.
        if (!group->name.empty() && !around.window) shapes_.EndLast();
        outer->AddChild(WithoutNeedlessGroup(std::move(group)));
    }

    // A drawing inside the drawing, or a symbol, in the place that it is given.
    void ReadInside(Element element, CRV_Point size, SvgSurroundings& around) {
        const std::optional<SvgBox> box = ParseSvgViewBox(elements_.Get(element, "viewBox"));
        if (box && size.x > 0 && size.y > 0) {
            const CRV_Matrix3 fit =
                FitSvgViewBox(*box, size, elements_.Get(element, "preserveAspectRatio"));
            MatrixMultiplyInto(around.matrix, fit, around.matrix);
            around.viewport.units_per_inch /= MatrixEnlargement(fit);
            around.viewport.size = {box->width, box->height};
        } else {
            around.viewport.size = size;
        }
        ReadGroup(element, around);
    }

    void MoveBy(CRV_Point offset, SvgSurroundings& around) const {
        CRV_Matrix3 move;
        MatrixTranslate(move, offset.x, offset.y);
        MatrixMultiplyInto(around.matrix, move, around.matrix);
    }

    void ReadInnerDrawing(Element element, SvgSurroundings& around) {
        MoveBy(elements_.MeasurePoint(element, "x", "y", around.viewport), around);
        ReadInside(element, elements_.SizeOf(element, around.viewport, around.viewport.size),
                   around);
    }

    void ReadUse(Element element, SvgSurroundings& around) {
        const std::string_view link = elements_.GetLink(element);
        if (!link.starts_with('#')) return;
        const auto found = ids_.find(link.substr(1));
        if (found == ids_.end()) return;
        const Element shown = found->second;
        // What shows itself would never end.
        for (const SvgSurroundings* open = &around; open; open = open->outer)
            if (open->element == shown) return;
        around.copied = true;
        MoveBy(elements_.MeasurePoint(element, "x", "y", around.viewport), around);
        if (!is_own_) clips_.NarrowFrame(around);
        const std::string_view name = elements_.NameOf(shown);
        if (name == "symbol" || name == "svg") {
            const CRV_Point size =
                elements_.SizeOf(element, around.viewport,
                                 elements_.SizeOf(shown, around.viewport, around.viewport.size));
            Enter(shown, around, [&](SvgSurroundings& own) {
                if (name == "svg")
                    MoveBy(elements_.MeasurePoint(shown, "x", "y", own.viewport), own);
                ReadInside(shown, size, own);
            });
        } else {
            ReadElement(shown, around);
        }
    }

    // A clip or a mask has its place from what it clips, but no style.
    void ReadWindow(Element element, const SvgSurroundings& clipped, SvgWindow& window) {
        const SvgSurroundings* page = &clipped;
        while (page->outer) page = page->outer;
        CRV_VexoObjectGroup unused;
        SvgSurroundings around = clipped;
        around.style = page->style;
        around.window = &window;
        around.group = &unused;
        around.copied = true;
        Enter(element, around, [&](SvgSurroundings& own) {
            using enum SvgWindow::Kind;
            if (elements_.NameOf(element) == "mask")
                window.kind = own.style.masks_by_alpha ? MaskByAlpha : Mask;
            ReadChildren(element, own);
        });
    }

    // ---- what is drawn

    bool IsLeftOut(bool is_seen) {
        if (!leave_out_invisible_ || is_seen) return false;
        return left_out_invisible_ = true;
    }

    void ReadShape(Element element, SvgSurroundings& around) {
        const SvgStyle& style = around.style;
        if (!style.visible) return;
        const bool is_filled = style.Fill().has_value(), is_stroked = style.Stroke().has_value();
        if (!around.window && IsLeftOut(is_filled || is_stroked)) return;
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathReset();
        const double stroke_width =
            around.viewport.Measure(style.stroke_width, SvgViewport::Side::Both) *
            MatrixEnlargement(around.matrix);
        const bool shows_stroke = is_stroked && (!is_filled || is_own_ || stroke_width > 0);
        const bool is_clip = around.window && around.window->kind == SvgWindow::Kind::Clip;
        DrawnOutline outline(*shape, around.matrix,
                             !is_own_ && (is_clip || (is_filled && !shows_stroke)));
        elements_.DrawOutline(element, around.viewport, outline);
        if (!outline.Finish()) return;
        if (around.copied)
            for (const auto& line : shape->sub_paths)
                budget_.Spend((line->nodes.size() + kLineNodes) * kNodeBytes);
        if (around.window) {
            around.window->name = elements_.Get(element, "id");
            return around.window->Add(PaintedPath(*shape), style, budget_);
        }
        PaintedThing thing{.path = PaintedPath(*shape),
                           .fill = style.Fill(),
                           .stroke = shows_stroke ? style.Stroke() : std::nullopt,
                           .even_odd = style.even_odd,
                           .stroke_width = stroke_width,
                           .is_clear = style.seen < 1 || style.fill_seen < 1,
                           .hides_strokes = style.fill_is_plain && style.fill_seen >= 1,
                           .knows_layers = true,
                           .name = elements_.Get(element, "id"),
                           .has_own_name = elements_.HasOwnName(element)};
        if (IsLeftOut(around.frame.Shows(thing))) return;
        // A stroke that isn't seen may come from a style sheet that can't be read.
        const bool has_no_stroke = is_filled && (style.stroke_is_none || stroke_width == 0);
        if (keep_dashes_ && !style.dashes.empty() && (!has_no_stroke || is_own_))
            shape->SetDashPattern(ReadDashes(style.dashes, around.viewport)
                                      .EnlargedBy(MatrixEnlargement(around.matrix))
                                      .ShareStyle(stroke_width));
        const bool is_dashed = IsCutInDashes(*shape);
        SvgShapes::Name(*shape, thing.name);
        const bool is_cut = shape->appearance.cutdraw_type == CutDrawType::Cut;
        thing.is_special = shape->GetDashPattern() || !is_cut;
        if (is_dashed && is_cut && !is_own_) notes_ |= ImportNotes::DashedLines;
        if (!is_own_) {
            std::vector<PaintedThing> shapes = clips_.ShapesColoredBy(thing, around, page_);
            for (PaintedThing& colored : shapes) AddThing(std::move(colored), around);
            if (!shapes.empty()) return;
        }
        if (!is_own_ && thing.FillsCode()) (void)thing.DrawInto(*shape, {});
        shapes_.Add(std::move(shape), std::move(thing), *around.group, IsBesideLast(around));
        if (elements_.Get(element, "vector-effect") == "non-scaling-stroke")
            shapes_.NoteStrokeBeneath();
    }

    void AddThing(PaintedThing thing, const SvgSurroundings& around) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        if (!thing.DrawInto(*shape, {})) return;
        SvgShapes::Name(*shape, thing.name);
        shapes_.Add(std::move(shape), std::move(thing), *around.group, IsBesideLast(around));
    }

    // With at most groups without a name between them.
    [[nodiscard]] bool IsBesideLast(const SvgSurroundings& around) const {
        if (!shapes_.Last()) return false;
        for (const SvgSurroundings* place = &around; place; place = place->outer) {
            const auto& members = place->group->children;
            if (members.size() > 0) return members[members.size() - 1] == shapes_.Last();
            if (!place->group->name.empty()) return false;
        }
        return false;
    }

    static PaintedDashes ReadDashes(std::string_view text, const SvgViewport& viewport) {
        PaintedDashes dashes;
        SvgScanner scanner(text);
        while (scanner.TakeNumber()) {
            scanner.TakeWord();
            scanner.Take('%');
            const std::optional<SvgLength> length =
                ParseSvgLength(text.substr(0, text.size() - scanner.Rest().size()));
            if (!length || !dashes.Add(viewport.Measure(*length, SvgViewport::Side::Both))) break;
            scanner.SkipComma();
            text = scanner.Rest();
        }
        return dashes;
    }

    void DrawPicture(Element element, SvgSurroundings& around) {
        const CRV_Point size = elements_.SizeOf(element, around.viewport, {});
        if (around.window) around.window->is_known = false;
        if (around.window || !around.style.visible || !(size.x > 0) || !(size.y > 0)) return;
        if (IsLeftOut(around.style.seen > 0)) return;
        const CRV_VexoObjectImage* const original = FindPicture(element);
        if (!original) return;
        auto picture = original->Clone(false);
        const CRV_Point corner = elements_.MeasurePoint(element, "x", "y", around.viewport);
        CRV_Matrix3 place;
        MatrixScale(place, size.x / original->Picture().width, size.y / original->Picture().height);
        MatrixTranslate(place, corner.x, corner.y);
        MatrixConcat(place, around.matrix);
        picture->ApplyMatrix(place, true);
        if (IsLeftOut(around.frame.Shows(picture->bounds))) return;
        SvgShapes::Name(*picture, elements_.Get(element, "id"));
        shapes_.EndLast();
        around.group->AddChild(std::move(picture));
    }

    // However often it is shown, it is read once. Null when it can't be.
    const CRV_VexoObjectImage* FindPicture(Element element) {
        const auto [place, is_new] = pictures_.try_emplace(element);
        if (is_new) {
            CRV_Image pixels;
            auto picture = std::make_unique<CRV_VexoObjectImage>();
            const std::string_view link = elements_.GetLink(element);
            const std::size_t size = ReadSvgPicture(link, pixels);
            if (size == 0 && !link.empty()) notes_ |= ImportNotes::NoPictures;
            // Photos stay below that.
            constexpr std::size_t kUsualFromByte = 100;
            const std::size_t usual = size * kUsualFromByte;
            budget_.Spend(pixels.pixels.size() - std::min(pixels.pixels.size(), usual));
            if (size == 0 || budget_.IsSpent()) return nullptr;
            if (picture->SaveImageFiles(pixels))
                place->second = std::move(picture);
            else
                notes_ |= ImportNotes::NoPictures;
        }
        return place->second.get();
    }

    static constexpr std::size_t kObjectBytes = 1500, kNodeBytes = 64, kLineNodes = 4;

    const CRV_XmlTree& tree_;
    SvgElements elements_;
    double pixels_per_inch_;
    bool keep_dashes_;
    bool is_own_;
    std::unordered_map<std::string_view, Element> ids_;
    SvgBudget budget_;
    SvgStyles styles_{budget_};
    PaintedPath page_;
    bool leave_out_invisible_ = false, left_out_invisible_ = false;
    SvgShapes shapes_{is_own_};
    std::unordered_map<Element, std::unique_ptr<CRV_VexoObjectImage>> pictures_;
    SvgClips clips_{elements_, ids_, budget_,
                    [this](Element element, const SvgSurroundings& clipped, SvgWindow& window) {
                        ReadWindow(element, clipped, window);
                    }};
    unsigned notes_ = 0;  // ImportNotes
};

}  // namespace

std::unique_ptr<CRV_VexoObject> ReadSvg(std::string_view text, const SvgReading& reading,
                                        unsigned& notes) {
    // Blank lines before the first one are no XML, but happen.
    while (!text.empty() && IsSvgSpace(text.front())) text.remove_prefix(1);
    CRV_XmlTree tree;
    if (!tree.ParseBeginning(text)) return nullptr;
    SvgReader reader(tree, reading, text);
    auto drawing = reader.Read();
    notes = reader.GetNotes();
    if (!tree.IsWhole()) notes |= ImportNotes::NotWhole;
    return drawing;
}
