#include "objects/text/text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/object/object_makers.h"
#include "foundation/curve.h"
#include "objects/text/text_style.h"

CRV_VexoObjectGroupText::CRV_VexoObjectGroupText(TextSubtype subtype) : subtype_(subtype) {
    kind = ObjectKind::Text;
}

CRV_VexoObjectGlyph& CRV_VexoObjectGroupText::GetLetter(int index) const {
    return static_cast<CRV_VexoObjectGlyph&>(*children[index]);
}

// ---- where the letters stand

void CRV_VexoObjectGroupText::MeasureWays(int from) {
    double way = from == 0 ? 0 : GetLetter(from - 1).way + GetLetter(from - 1).GetAdvance();
    for (int i = from; i < CountLetters(); ++i) {
        GetLetter(i).way = way;
        way += GetLetter(i).GetAdvance();
    }
}

void CRV_VexoObjectGroupText::PlaceLetters(int from) {
    MeasureWays(from);
    {
        const MembersMove moving(*this);
        LayOut(from);
    }
    MarkChanged();
    RecomputeBounds();
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

// Typing on at the end leaves everything before it alone.
void CRV_VexoObjectGroupText::PlaceLastLetter() {
    const int last = CountLetters() - 1;
    if (last == 0 || GetLetter(last - 1).sub_paths.empty()) return PlaceLetters(last);
    MeasureWays(last);
    {
        const MembersMove moving(*this);
        LayOut(last);
    }
    MarkChanged();
    BoundsExtend(bounds, GetLetter(last).bounds);
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObjectGroupText::LayOut(int from) {
    for (int i = from; i < CountLetters(); ++i) {
        const double way = start_offset_ + GetLetter(i).way;
        GetLetter(i).PlaceAt(subtype_ == TextSubtype::Vertical ? CRV_Point{0, way}
                                                               : CRV_Point{way, 0});
    }
}

// A single letter out of an older text may stand far from the text's start.
void CRV_VexoObjectGroupText::KeepLetters() {
    constexpr double kFar = 1e-3;
    const bool vertical = subtype_ == TextSubtype::Vertical;
    const auto place = [&](double way) { return vertical ? CRV_Point{0, way} : CRV_Point{way, 0}; };
    if (children.empty()) return;
    GetLetter(0).KeepPlace({});
    const CRV_Point shift = GetLetter(0).GetShift();
    const double along = vertical ? shift.y : shift.x;
    start_offset_ = std::abs(along) > kFar ? along : 0;
    MeasureWays(0);
    for (int i = 0; i < CountLetters(); ++i)
        GetLetter(i).KeepPlace(place(start_offset_ + GetLetter(i).way));
}

// An empty outline takes no room, but a text of nothing but blanks has a place.
void CRV_VexoObjectGroupText::RecomputeBounds() {
    CRV_VexoObjectGroup::RecomputeBounds();
    if (bounds.min_x <= bounds.max_x) return;
    for (int i = 0; i < CountLetters(); ++i) {
        for (const bool at_start : {true, false}) {
            const CaretLine edge = GetLetter(i).GetCellEdge(at_start);
            ExtendBounds(edge.from.x, edge.from.y);
            ExtendBounds(edge.to.x, edge.to.y);
        }
    }
}

// ---- typing

void CRV_VexoObjectGroupText::TakeAppearance(CRV_VexoObjectGlyph& letter,
                                             const CRV_VexoObjectGlyph* model) const {
    letter.appearance = appearance;
    letter.weld = weld;
    if (letter.Refuses(Refusal::Fill)) letter.appearance.fill_type = FillType::None;
    if (!model) return;
    letter.appearance.stroke_width = model->appearance.stroke_width;
    if (const CRV_VexoPatternFill* const pattern = model->GetPatternFillSource())
        letter.SetPatternFill(pattern);
}

bool CRV_VexoObjectGroupText::AddChild(std::unique_ptr<CRV_VexoObject> object) {
    auto* const letter = dynamic_cast<CRV_VexoObjectGlyph*>(object.get());
    if (!letter) return false;
    const CRV_VexoObjectGlyph* const model = children.empty() ? nullptr : &GetLetter(0);
    CountEdit();
    letter->SetParent(this);
    TakeAppearance(*letter, model);
    const Enlargement enlarged = GetEnlargement();
    CRV_VexoGlyphSettings settings = letter->GetSettings();
    settings.size /= enlarged.size;
    settings.vertical_offset /= enlarged.offset;
    letter->SetSettings(settings);
    const Range range = GetSelectionRange();
    RemoveLetters(range);
    children.Insert(range.from, std::move(object));
    SetCursor(range.from + 1);
    if (range.empty() && range.to == CountLetters() - 1)
        PlaceLastLetter();
    else
        PlaceLetters(range.from);

    const UncountedEdits decorating;
    if (const CRV_VexoRhinestoneSettings* const stones = GetRhinestoneSettings())
        letter->SetRhinestoneSettings(stones, false);
    if (decorations.lattice_settings)
        letter->SetLatticeSettings(decorations.lattice_settings.get(), false);
    return true;
}

void CRV_VexoObjectGroupText::RemoveLetters(Range range) {
    for (int i = range.from; i < range.to; ++i) children.Remove(range.from);
}

bool CRV_VexoObjectGroupText::DeleteAtCursor(bool backspace) {
    Range range = GetSelectionRange();
    if (range.empty()) (backspace ? range.from : range.to) += backspace ? -1 : 1;
    if (range.from < 0 || range.to > CountLetters()) return false;
    CountEdit();
    start_line_ = GetLetter(0).GetCellEdge(true);
    RemoveLetters(range);
    SetCursor(range.from);
    PlaceLetters(range.from);
    return true;
}

CRV_VexoObjectGroupText::Range CRV_VexoObjectGroupText::GetSelectionRange() const {
    const int a = std::clamp(cursor_, 0, CountLetters());
    const int b = std::clamp(selection_end_, 0, CountLetters());
    return {std::min(a, b), std::max(a, b)};
}

int CRV_VexoObjectGroupText::GetCursor() const {
    return std::clamp(cursor_, 0, CountLetters());
}

void CRV_VexoObjectGroupText::SetCursor(int cursor, int selection_end) {
    cursor_ = cursor;
    selection_end_ = selection_end;
}

void CRV_VexoObjectGroupText::MoveCursorByGlyph(int direction) {
    SetCursor(std::clamp(GetCursor() + (direction < 1 ? -1 : 1), 0, CountLetters()));
}

void CRV_VexoObjectGroupText::PlaceCursorAtPoint(double x, double y) {
    editing_ = true;
    ExtendSelectionToPoint(x, y);
    cursor_ = selection_end_;
}

void CRV_VexoObjectGroupText::ExtendSelectionToPoint(double x, double y) {
    for (int i = 0; i < CountLetters(); ++i) {
        const int side = GetLetter(i).HitSide(x, y);
        if (side == 0) continue;
        selection_end_ = side > 0 ? i + 1 : i;
        return;
    }
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    double nearest = std::numeric_limits<double>::infinity();
    for (int edge = 0; edge < 2 * CountLetters(); ++edge) {
        const auto [from, to] = GetLetter(edge / 2).GetCellEdge(edge % 2 == 0);
        const double distance = PointSegmentDistance(from, to, point);
        if (distance >= nearest) continue;
        nearest = distance;
        selection_end_ = (edge + 1) / 2;
    }
}

namespace {

// Whether the point lies between two of the edges that follow each other, or within reach.
bool LiesBetween(const std::vector<CaretLine>& edges, CRV_Point point, double reach) {
    for (std::size_t i = 1; i < edges.size(); ++i) {
        const std::array<CRV_Point, 5> corners{edges[i - 1].from, edges[i - 1].to, edges[i].to,
                                               edges[i].from, edges[i - 1].from};
        int left = 0, right = 0;
        for (std::size_t side = 1; side < corners.size(); ++side) {
            const CRV_Point from = corners[side - 1], to = corners[side];
            if (PointSegmentDistance(from, to, point) <= reach) return true;
            (VectorCross(to - from, point - from) > 0 ? left : right) += 1;
        }
        if (left == 0 || right == 0) return true;
    }
    return false;
}

// Further apart than they are large, letters leave room for something else between them.
bool StandTogether(const CRV_VexoObjectGlyph& letter, const CRV_VexoObjectGlyph& next) {
    const double end = letter.way + letter.GetAdvance() / letter.GetSettings().tracking;
    return next.way - end <= std::max(letter.GetSettings().size, next.GetSettings().size);
}

}  // namespace

bool CRV_VexoObjectGroupText::HasLettersAround(double x, double y) const {
    if (!HitTestBounds(x, y, 0, 0)) return false;
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    const CRV_VexoObjectGlyph* last = nullptr;
    std::vector<CaretLine> edges;
    const auto hit = [&] { return edges.size() > 2 && LiesBetween(edges, point, 0); };
    for (int i = 0; i < CountLetters(); ++i) {
        const CRV_VexoObjectGlyph& letter = GetLetter(i);
        if (letter.sub_paths.empty()) continue;
        if (last && !StandTogether(*last, letter)) {
            if (hit()) return true;
            edges.clear();
        }
        for (const bool at_start : {true, false}) edges.push_back(letter.GetOutlineEdge(at_start));
        last = &letter;
    }
    return hit();
}

bool CRV_VexoObjectGroupText::TakesCaretAt(double x, double y, double reach) const {
    if (children.empty()) return false;
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    // Blanks may lie outside of the bounds.
    for (int i = 0; i < CountLetters(); ++i) {
        const CRV_VexoObjectGlyph& letter = GetLetter(i);
        if (letter.sub_paths.empty() &&
            LiesBetween({letter.GetCellEdge(true), letter.GetCellEdge(false)}, point, reach))
            return true;
    }
    const double around = reach + std::max(bounds.Width(), bounds.Height());
    if (!HitTestBounds(x, y, around, around)) return false;
    const CRV_VexoObjectGlyph& last = GetLetter(CountLetters() - 1);
    CRV_Point behind = (last.GetCellEdge(false).from - last.GetCellEdge(true).from) * 0.5;
    // Beside a large letter on the mat there is room for other texts.
    if (subtype_ != TextSubtype::OnPath)
        behind = behind * (1 / std::max(1.0, VectorLength(behind) / (2 * reach)));
    const CaretLine end = last.GetOutlineEdge(false);
    if (LiesBetween({end, {end.from + behind, end.to + behind}}, point, reach)) return true;

    // Below letters that reach less far than their cells there is room for another line.
    if (!HitTestBounds(x, y, reach, reach)) return false;
    std::vector<CaretLine> edges;
    for (int i = 0; i < CountLetters(); ++i)
        for (const bool at_start : {true, false})
            edges.push_back(GetLetter(i).GetCellEdge(at_start));
    return LiesBetween(edges, point, reach) || HitTestOutline(x, y, reach);
}

void CRV_VexoObjectGroupText::BeginEditing() {
    editing_ = true;
    SetCursor(0, CountLetters());
}

void CRV_VexoObjectGroupText::EndTextEdit() {
    editing_ = false;
    SetCursor(GetCursor());
}

CaretLine CRV_VexoObjectGroupText::GetCaretLine() const {
    if (children.empty()) return start_line_;
    const int cursor = GetCursor();
    return cursor < CountLetters() ? GetLetter(cursor).GetCellEdge(true)
                                   : GetLetter(cursor - 1).GetCellEdge(false);
}

CRV_Point CRV_VexoObjectGroupText::GetStart() const {
    const CRV_Point start = subtype_ == TextSubtype::Vertical ? CRV_Point{0, start_offset_}
                                                              : CRV_Point{start_offset_, 0};
    return MatrixTransformPoint(ObjectGetWorldMatrix(*this), start * InternalUnitsPerInch) *
           (1 / InternalUnitsPerInch);
}

void CRV_VexoObjectGroupText::DrawSelectedGlyphs(CRV_DrawSurface& surface, std::uint32_t flags,
                                                 ObjectColor color_a, ObjectColor color_b) const {
    const Range range = GetSelectionRange();
    if (!editing_) return;
    for (int i = range.from; i < range.to; ++i) GetLetter(i).DrawHighlight(surface);
    for (int i = range.from; i < range.to; ++i) GetLetter(i).Draw(surface, flags, color_a, color_b);
}

std::vector<const CRV_VexoObjectGlyph*> CRV_VexoObjectGroupText::GetStyledLetters() const {
    std::vector<const CRV_VexoObjectGlyph*> letters;
    Range range = GetSelectionRange();
    if (range.empty() && !children.empty()) {
        range.from = std::max(range.from - 1, 0);
        range.to = range.from + 1;
    }
    for (int i = range.from; i < range.to; ++i) letters.push_back(&GetLetter(i));
    return letters;
}

// ---- settings of letters

// Both are measured across a line: across the one on which letters stand, and the text's own.
CRV_VexoObjectGroupText::Enlargement CRV_VexoObjectGroupText::GetEnlargement() const {
    const CRV_Matrix3 matrix = ObjectGetWorldMatrix(*this);
    const double area = std::abs(matrix[0] * matrix[4] - matrix[1] * matrix[3]);
    if (!(area > 0)) return {};
    const double size = area / std::hypot(matrix[0], matrix[1]);
    const bool vertical = subtype_ == TextSubtype::Vertical;
    return {size, vertical ? area / std::hypot(matrix[3], matrix[4]) : size};
}

void CRV_VexoObjectGroupText::ChangeLetters(
    bool all, const std::function<void(CRV_VexoObjectGlyph&)>& change) {
    const Range range = all ? Range{0, CountLetters()} : GetSelectionRange();
    if (range.empty()) return;
    for (int i = range.from; i < range.to; ++i) change(GetLetter(i));
    PlaceLetters(range.from);
}

void CRV_VexoObjectGroupText::ChangeSettings(
    bool all, const std::function<void(CRV_VexoGlyphSettings&)>& change) {
    ChangeLetters(all, [&](CRV_VexoObjectGlyph& letter) {
        CRV_VexoGlyphSettings settings = letter.GetSettings();
        change(settings);
        letter.SetSettings(settings);
    });
}

void CRV_VexoObjectGroupText::ChangeFontsForRange(const std::function<void(CRV_VexoFont&)>& change,
                                                  bool all) {
    ChangeLetters(all, [&](CRV_VexoObjectGlyph& letter) {
        CRV_VexoFont font = letter.GetFont();
        change(font);
        letter.SetFont(font);
    });
}
void CRV_VexoObjectGroupText::SetFontSizeForRange(double size, bool all) {
    const double own = size / GetEnlargement().size;
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) { settings.size = own; });
}
void CRV_VexoObjectGroupText::SetFontWidthForRange(double width, bool all) {
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) { settings.width = width; });
}
void CRV_VexoObjectGroupText::SetTrackingForRange(double tracking, bool all) {
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) { settings.tracking = tracking; });
}
void CRV_VexoObjectGroupText::SetVerticalOffsetForRange(double offset, bool all) {
    const double own = offset / GetEnlargement().offset;
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) { settings.vertical_offset = own; });
}
void CRV_VexoObjectGroupText::SetRotateForRange(double degrees, bool all) {
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) {
        settings.rotation = degrees;
        if (settings.rotate_type == RotateType::Angle) settings.skew = degrees;
    });
}
void CRV_VexoObjectGroupText::SetSkewForRange(double degrees, bool all) {
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) { settings.skew = degrees; });
}
void CRV_VexoObjectGroupText::SetRotateTypeForRange(RotateType type, bool all) {
    ChangeSettings(all, [=](CRV_VexoGlyphSettings& settings) {
        settings.rotate_type = type;
        if (type == RotateType::Angle) settings.skew = settings.rotation;
    });
}

// ---- as an object

std::string CRV_VexoObjectGroupText::MakeNameFromText() const {
    constexpr int kMostLetters = 16;
    std::string text;
    for (int i = 0; i < std::min(CountLetters(), kMostLetters); ++i)
        text += LetterForName(GetLetter(i).GetCharacter());
    return text;
}

std::vector<std::unique_ptr<CRV_VexoObject>> CRV_VexoObjectGroupText::CollectGlyphShapes() const {
    std::vector<std::unique_ptr<CRV_VexoObject>> shapes;
    for (const CRV_VexoObject* const letter : children) {
        if (!letter->sub_paths.empty()) shapes.push_back(letter->ToShape(false));
    }
    return shapes;
}

void CRV_VexoObjectGroupText::TakeSettings(const CRV_VexoObjectGroupText& other) {
    appearance = other.appearance;
    weld = other.weld;
    anchor_ = other.anchor_;
    if (other.decorations.rhinestone_settings)
        decorations.rhinestone_settings =
            std::make_unique<CRV_VexoRhinestoneSettings>(*other.decorations.rhinestone_settings);
    if (other.decorations.lattice_settings)
        decorations.lattice_settings =
            std::make_unique<CRV_VexoLatticeSettings>(*other.decorations.lattice_settings);
}

std::vector<std::unique_ptr<CRV_VexoObject>> CRV_VexoObjectGroupText::SplitIntoGlyphTexts() {
    std::vector<std::unique_ptr<CRV_VexoObject>> texts;
    const bool on_path = subtype_ == TextSubtype::OnPath;
    double way = start_offset_;
    while (!children.empty()) {
        std::unique_ptr<CRV_VexoObject> letter = children.Remove(0);
        const double advance = static_cast<CRV_VexoObjectGlyph&>(*letter).GetAdvance();
        const double units = way * InternalUnitsPerInch;
        auto made = CreateEmpty();
        auto& text = static_cast<CRV_VexoObjectGroupText&>(*made);
        if (!on_path) {
            const bool vertical = subtype_ == TextSubtype::Vertical;
            MatrixTranslate(text.transform, vertical ? 0 : units, vertical ? units : 0);
        }
        MatrixConcat(text.transform, transform);
        text.TakeSettings(*this);
        letter->SetParent(&text);
        text.children.Append(std::move(letter));
        text.SetCursor(1);
        if (on_path) text.GetLetter(0).LeaveLine();
        text.PlaceLetters(0);
        texts.push_back(std::move(made));
        way += advance;
    }
    MarkChanged();
    return texts;
}

void CRV_VexoObjectGroupText::SetSelected(bool value) {
    CRV_VexoObjectGroup::SetSelected(value);
    if (!value) EndTextEdit();
}

// Kept here too, for the letters that are still to come.
bool CRV_VexoObjectGroupText::SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings,
                                                    bool build) {
    decorations.rhinestone_settings =
        settings ? std::make_unique<CRV_VexoRhinestoneSettings>(*settings) : nullptr;
    return CRV_VexoObjectGroup::SetRhinestoneSettings(settings, build);
}

const CRV_VexoRhinestoneSettings* CRV_VexoObjectGroupText::GetRhinestoneSettings() const {
    return decorations.rhinestone_settings.get();
}

void CRV_VexoObjectGroupText::Draw(CRV_DrawSurface& surface, std::uint32_t flags,
                                   ObjectColor color_a, ObjectColor color_b) {
    // Letters have no nodes to pull, but a frame shows theirs.
    flags &= ~std::uint32_t{DrawFlags::NodeOverlay};
    if (flags & DrawFlags::TextFrame) flags |= DrawFlags::NodeOverlay;
    for (CRV_VexoObject* const letter : children) letter->Draw(surface, flags, color_a, color_b);
}

void CRV_VexoObjectGroupText::TransformNodesRecursive(const CRV_Matrix3& matrix, int) {
    PushComposedTransformToChildren(matrix);
}

void CRV_VexoObjectGroupText::PushComposedTransformToChildren(const CRV_Matrix3& matrix) {
    if (!IsIdentityMatrix(matrix)) ApplyMatrix(matrix, true);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroupText::CreateEmpty() const {
    if (subtype_ == TextSubtype::OnPath) return std::make_unique<CRV_VexoObjectGroupTextPath>();
    return std::make_unique<CRV_VexoObjectGroupText>(subtype_);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroupText::CloneGeometry(bool apply) const {
    return Clone(apply);
}

// The letters keep their places in the text, whether the text keeps its own or not.
std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroupText::Clone(bool apply) const {
    auto made = CreateEmpty();
    auto& copy = static_cast<CRV_VexoObjectGroupText&>(*made);
    CopyOwnValuesTo(copy);
    copy.TakeSettings(*this);
    copy.start_offset_ = start_offset_;
    if (apply) copy.transform = transform;
    for (const CRV_VexoObject* const letter : children) {
        auto copied = letter->Clone(true);
        copied->SetParent(&copy);
        copy.children.Append(std::move(copied));
    }
    copy.SetCursor(CountLetters());
    copy.UpdateGeometry();
    return made;
}

CRV_VexoObjectGroupText* TextBehind(CRV_VexoObject* object) {
    if (!object) return nullptr;
    CRV_VexoObject* const text = object->AsText() ? object : GroupFindTextOnPathPair(*object).text;
    return dynamic_cast<CRV_VexoObjectGroupText*>(text);
}

void EnterTexts() {
    RegisterObjectMaker("group_text", [] { return std::make_unique<CRV_VexoObjectGroupText>(); });
    RegisterObjectMaker("group_text_vert", [] {
        return std::make_unique<CRV_VexoObjectGroupText>(TextSubtype::Vertical);
    });
    RegisterObjectMaker("group_text_path",
                        [] { return std::make_unique<CRV_VexoObjectGroupTextPath>(); });
    SetDocumentTextStyleMaker([] { return std::make_unique<CRV_VexoTextStyle>(); });
}
