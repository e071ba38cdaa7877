/*
 * Builds a letter from a font's outline and keeps the matrices that size, turn and place it.
 * TakeOutline brings the contours into units of em_ with y downwards and derives the measures from
 * them; size comes in later through the matrices, so SetSettings needs no new outline. home_ holds
 * the transform at the text's start, and PlaceAt adds the pen's place to it, while PlaceOnLine
 * starts from glyph_matrix_ instead. After SetFont or SetSettings the transform is still the old
 * one until the letter is placed again.
 */
#include "objects/text/glyph.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "document/object/path_object.h"
#include "foundation/draw_surface.h"
#include "geometry/join_strokes.h"

namespace {

// Letters on a line stand as far from their places as if their em had this many units.
constexpr double kLineEm = 1024;

// Fonts count y upwards from the baseline, so y is turned over here: with a scale of 0.5 and the
// baseline at 800, a point at height 100 lands at 750.
void AddContour(CRV_VexoObject& object, const FontOutline::Contour& contour, double scale,
                double baseline, bool open) {
    const auto place = [&](FontPoint point) {
        return CRV_Point{point.x * scale, baseline - point.y * scale};
    };
    const CRV_Point start = place(contour.start);
    std::size_t count = contour.steps.size();
    // The closing line is the last step, and the one before it tells where the drawn contour ends.
    // The line is dropped for open letters, and where it would have no length. This needs a step
    // before the closing one.
    if (contour.closing_line) {
        const FontOutline::Step& last = contour.steps[count - 2];
        const FontPoint end = last.point[static_cast<std::size_t>(last.points - 1)];
        if (open || place(end) == start) --count;
    }
    object.PathBeginAt(start.x, start.y);
    for (std::size_t i = 0; i < count; ++i) {
        const FontOutline::Step& step = contour.steps[i];
        const CRV_Point a = place(step.point[0]), b = place(step.point[1]),
                        c = place(step.point[2]);
        if (step.points == 1)
            object.PathLineToDeferred(a.x, a.y);
        else if (step.points == 2)
            object.PathQuadToDeferred(a.x, a.y, b.x, b.y);
        else
            object.PathCurveToDeferred(a.x, a.y, b.x, b.y, c.x, c.y);
    }
}

CRV_Matrix3 Scaling(double x, double y) {
    return {{x, 0, 0, 0, y, 0, 0, 0, 1}};
}
// The shift stands in the last row, so in a product the left matrix acts first.
CRV_Matrix3 Moving(double x, double y) {
    return {{1, 0, 0, 0, 1, 0, x, y, 1}};
}

}  // namespace

CRV_VexoObjectGlyph::CRV_VexoObjectGlyph() {
    kind = ObjectKind::Glyph;
}

// Nothing of the letter changes before the outline has been read, which is what lets SetFont fail
// without a trace. The character, em_ and the settings must be set already.
bool CRV_VexoObjectGlyph::TakeOutline(const CRV_VexoFont& font) {
    const ShownFontFace shown = FontGetFace(font);
    FontOutline outline;
    if (!shown.face || !shown.face->ReadOutline(character_, outline)) return false;

    const FontMeasures& measures = shown.face->Measures();
    const double scale = em_ / measures.units_per_em;
    const double ascent = (shown.installed ? measures.highest : measures.ascender) * scale;
    const double descent = (shown.installed ? measures.lowest : measures.descender) * scale;
    // For an installed font the em is shared out between the highest and lowest extent: 900 above
    // and 300 below put the baseline at 0.75 of em_. The font's own file uses its descender alone:
    // 200 of 1000 units put it at 0.8.
    const double baseline = !shown.installed       ? em_ - descent
                            : ascent + descent > 0 ? em_ / (ascent + descent) * ascent
                                                   : em_;

    font_ = font;
    if (shown.installed && FontIsMissing(font)) {
        // On the computer that has the font the letter would come in another shape.
        font_ = CRV_VexoFont(measures.family);
        font_.bold = font.bold;
        font_.italic = font.italic;
    }
    // An installed face that stands in has closed letters, even if the font asked for has open
    // ones.
    open_outline_ = font.open_path && !shown.installed;
    ClearPaths();
    em_box_ = EmptyBounds;
    for (const FontOutline::Contour& contour : outline.contours)
        AddContour(*this, contour, scale, baseline, open_outline_);
    pen = {};
    ObjectFinishPaths(*this);
    // Measured before JoinStrokes changes the paths, so the box belongs to the outline as the font
    // gives it.
    for (const auto& sub_path : sub_paths) BoundsExtend(em_box_, SubPathSourceBounds(*sub_path));
    if (!open_outline_) JoinStrokes(sub_paths, true);

    const double advance = outline.advance * scale;
    bounds = EmptyBounds;  // a blank takes no room
    // A blank still needs a box for its caret edges and its pivot, so it gets its advance by the
    // height of the baseline.
    if (sub_paths.empty()) em_box_ = {0, 0, advance, baseline};
    em_width = advance / em_;
    measures_.ascent = baseline / em_ * settings_.size;
    measures_.descent = descent;
    measures_.leading =
        (shown.installed ? measures.external_leading : measures.line_height) * scale;
    // A vertical letter takes a full em, others their own width: a width of 0.5 em at size 2 with
    // tracking 1.1 advances 1.1 inches, a vertical one 2.2.
    advance_width_ =
        (type_ == TextSubtype::Vertical ? 1 : em_width) * settings_.size * settings_.tracking;
    cell_ = CRV_Bounds{0, 0, advance, em_};
    library = font_.face_name;
    if (open_outline_) appearance.fill_type = FillType::None;
    return true;
}

bool CRV_VexoObjectGlyph::Build(const CRV_VexoGlyphSpec& spec) {
    if (!AreGlyphSettingsValid(spec.settings)) return false;
    character_ = spec.character;
    type_ = spec.type;
    settings_ = AsStored(spec.settings);
    // OutlineToUnits below needs this scale, and TakeOutline needs the settings; HomeMatrix in
    // turn needs the box and the ascent that TakeOutline finds.
    ResetUnitScale();
    if (!TakeOutline(spec.font)) return false;
    name = LetterForName(character_);
    rotate_type = settings_.rotate_type;
    AddDigiId(spec.font.package_id, false);
    glyph_matrix_ = Scaling(OutlineToUnits(), OutlineToUnits());
    home_ = HomeMatrix();
    TurnLetter();
    PlaceAt({});
    return true;
}

// The baseline of a first letter lies at the height 0, and the middle of a vertical one at the
// side 0. Stretching keeps the left edge, or the middle, where it is.
CRV_Matrix3 CRV_VexoObjectGlyph::HomeMatrix() const {
    const double scale = OutlineToUnits();
    const double offset = settings_.vertical_offset * InternalUnitsPerInch;
    const bool vertical = type_ == TextSubtype::Vertical;
    const double fixed = vertical ? (em_box_.min_x + em_box_.max_x) / 2 : em_box_.min_x;
    // Stretching would move the fixed edge, so the shift takes that back: with the edge at 100,
    // scale 2 and width 1.5 the shift is 200 - 300 = -100, and the edge lands at 300 - 100 = 200,
    // as it would unstretched. A vertical letter's middle goes to 0 instead, and its offset moves
    // it sideways.
    CRV_Matrix3 matrix = Scaling(scale * settings_.width, scale);
    matrix[6] =
        (vertical ? 0 : fixed * scale) - fixed * scale * settings_.width + (vertical ? offset : 0);
    matrix[7] = vertical ? 0 : -measures_.ascent * InternalUnitsPerInch - offset;
    return matrix;
}

// A letter that a file had elsewhere keeps its distance from where it belongs.
void CRV_VexoObjectGlyph::GoHome(const CRV_Matrix3& before) {
    // Call this after the new outline or settings are in; before must be the HomeMatrix of the old
    // ones. The product takes the old home out of home_ and puts the new one in, so what remains
    // is the letter's own displacement.
    const CRV_Matrix3 after = HomeMatrix();
    home_ = home_ == before
                ? after
                : MatrixMultiply3x3(MatrixMultiply3x3(home_, MatrixInverse(before)), after);
}

bool CRV_VexoObjectGlyph::SetFont(const CRV_VexoFont& font) {
    // FontEquals passes over bold and italic, which do need another outline.
    const bool differs =
        !FontEquals(font, font_) || font.bold != font_.bold || font.italic != font_.italic;
    if (!differs) return true;
    // Taken now because TakeOutline overwrites the box and the ascent it rests on.
    const CRV_Matrix3 before = HomeMatrix();
    if (!TakeOutline(font)) return false;
    CountEdit();
    AddDigiId(font.package_id, false);
    GoHome(before);
    TurnLetter();
    return true;
}

bool CRV_VexoObjectGlyph::SetSettings(const CRV_VexoGlyphSettings& wanted) {
    if (!AreGlyphSettingsValid(wanted)) return false;
    const CRV_VexoGlyphSettings settings = AsStored(wanted);
    if (settings == settings_) return true;
    CountEdit();
    const CRV_Matrix3 before = HomeMatrix();
    // Inches grow with the size, while the outline and its box stay as they are: going from size 1
    // to 2 and tracking 1 to 1.5, an advance of 0.6 becomes 1.8. The old size and tracking are
    // divisors and must not be zero.
    const double growth = settings.size / settings_.size;
    measures_.ascent *= growth;
    advance_width_ *= growth * (settings.tracking / settings_.tracking);
    glyph_matrix_ = MatrixMultiply3x3(Scaling(growth, growth), glyph_matrix_);
    settings_ = settings;
    rotate_type = settings.rotate_type;
    GoHome(before);
    TurnLetter();
    return true;
}

// What a letter turns about: its middle or, on a line, where it touches the line.
CRV_Point CRV_VexoObjectGlyph::Pivot() const {
    // The height is the baseline in outline units: the ascent divided by the size gives its share
    // of the em.
    if (type_ == TextSubtype::OnPath)
        return {em_box_.min_x * em_ / kLineEm, em_ * measures_.ascent / settings_.size};
    return {(em_box_.min_x + em_box_.max_x) / 2, (em_box_.min_y + em_box_.max_y) / 2};
}

// Writes only the turn and, on a line, the stretch and offset. PlaceOnLine starts from
// glyph_matrix_, which has neither of these, whereas home_ contains them for other letters. An
// offset of 0.5 at size 2 lifts the outline by a quarter of em_.
void CRV_VexoObjectGlyph::TurnLetter() {
    const bool turned = settings_.rotation != 0 || settings_.skew != 0;
    secondary_matrix = turned ? RotationAbout(Pivot() * (1 / InternalUnitsPerInch),
                                              -settings_.rotation, -settings_.skew)
                              : CRV_Matrix3{};
    // A letter that has lost its line keeps its width and its offset from it.
    if (type_ == TextSubtype::OnPath)
        base_matrix =
            MatrixMultiply3x3(Scaling(settings_.width, 1),
                              Moving(0, -em_ * settings_.vertical_offset / settings_.size));
}

// ---- its place in the text

void CRV_VexoObjectGlyph::PlaceAt(CRV_Point pen_place) {
    const CRV_Point units = pen_place * InternalUnitsPerInch;
    transform = MatrixMultiply3x3(home_, Moving(units.x, units.y));
    UpdateGeometry();
}

void CRV_VexoObjectGlyph::KeepPlace(CRV_Point pen_place) {
    const CRV_Point units = pen_place * InternalUnitsPerInch;
    // The reverse of PlaceAt: placing the letter at the same pen again gives back the present
    // transform.
    home_ = MatrixMultiply3x3(transform, Moving(-units.x, -units.y));
}

CRV_Point CRV_VexoObjectGlyph::GetShift() const {
    // Compares the shifts of the two matrices, so a letter fresh from Build gives zero.
    const CRV_Matrix3 home = HomeMatrix();
    return CRV_Point{home_[6] - home[6], home_[7] - home[7]} * (1 / InternalUnitsPerInch);
}

void CRV_VexoObjectGlyph::PlaceOnLine(const MeasuredLine& line, double distance) {
    // This is where glyph_matrix_ puts the pivot's side, and the ascent is its height. Taking both
    // off before adding the place sets the pivot exactly on the line, and the turn by angle goes
    // about that same point.
    const double left = em_box_.min_x * settings_.size / kLineEm * InternalUnitsPerInch;
    const MeasuredLine::Place place = line.At(distance + left);
    transform = MatrixMultiply3x3(
        glyph_matrix_,
        Moving(place.point.x - left, place.point.y - measures_.ascent * InternalUnitsPerInch));
    TurnLetter();
    angle = std::atan2(place.direction.y, place.direction.x) * 180 / std::numbers::pi;
    output_matrix = RotationAbout(Pivot() * (1 / InternalUnitsPerInch), -angle, -angle);
    UpdateGeometry();
}

void CRV_VexoObjectGlyph::LeaveLine() {
    // The line turned the letter by the same angle in both parts, so both take it over: rotation
    // 10 and skew 0 on a line at 30 degrees become 40 and 30. Angle and output_matrix are then
    // cleared, or the turn would count twice.
    settings_.rotation += angle;
    settings_.skew += angle;
    settings_ = AsStored(settings_);
    angle = 0;
    output_matrix = {};
    TurnLetter();
    MarkChanged();
}

void CRV_VexoObjectGlyph::PlaceBehind(const CRV_VexoObjectGlyph& other) {
    CRV_VexoGlyphSettings turned = settings_;
    turned.rotation = other.settings_.rotation;
    turned.skew = other.settings_.skew;
    // Must come before measuring, since it renews the matrices that the turn goes into.
    SetSettings(turned);
    const auto on_line = [](const CRV_VexoObjectGlyph& glyph) {
        return MatrixTransformPoint(MatrixMultiply3x3(glyph.InnerMatrix(), glyph.transform),
                                    glyph.Pivot());
    };
    const double way = other.advance_width_ * InternalUnitsPerInch;
    // Only the other's rotation setting gives the direction; an angle it has from a line counts
    // once LeaveLine has put it there. At 90 degrees an advance of 0.5 inch goes wholly into y.
    const double turn = other.settings_.rotation * std::numbers::pi / 180;
    const CRV_Point to = on_line(other) + CRV_Point{way * std::cos(turn), way * std::sin(turn)};
    // A trial place: the pivot is measured with it, and the difference to the goal becomes the
    // shift.
    transform = glyph_matrix_;
    const CRV_Point from = on_line(*this);
    transform = MatrixMultiply3x3(glyph_matrix_, Moving(to.x - from.x, to.y - from.y));
    UpdateGeometry();
}

// ---- its cell

CaretLine CRV_VexoObjectGlyph::GetCellEdge(bool at_start) const {
    // Without a cell from the file, the letter's width by one em stands in. A vertical letter gets
    // a cell one em wide about the middle of its outline, so carets in a column are equally long
    // however narrow the letter.
    CRV_Bounds cell = cell_.value_or(CRV_Bounds{0, 0, em_width * em_, em_});
    if (type_ == TextSubtype::Vertical) {
        const double middle = (em_box_.min_x + em_box_.max_x) / 2;
        cell.min_x = middle - em_ / 2;
        cell.max_x = middle + em_ / 2;
    }
    return GetEdge(cell, at_start);
}

CaretLine CRV_VexoObjectGlyph::GetOutlineEdge(bool at_start) const {
    return GetEdge(em_box_, at_start);
}

CaretLine CRV_VexoObjectGlyph::GetEdge(const CRV_Bounds& box, bool at_start) const {
    // Starts from two opposite corners and moves one of them onto the wanted side. For a box of
    // 600 by 1000 the start runs from (0, 0) to (0, 1000) and the end from (600, 0) to (600,
    // 1000); a vertical letter gives its top and bottom instead.
    CRV_Point from{box.min_x, box.min_y}, to{box.max_x, box.max_y};
    if (type_ == TextSubtype::Vertical)
        (at_start ? to.y : from.y) = at_start ? box.min_y : box.max_y;
    else
        (at_start ? to.x : from.x) = at_start ? box.min_x : box.max_x;
    const CRV_Matrix3 placed = ObjectGetWorldMatrix(*this);
    return {MatrixTransformPoint(placed, from), MatrixTransformPoint(placed, to)};
}

int CRV_VexoObjectGlyph::HitSide(double x, double y) const {
    if (!cell_) return 0;
    // The point is taken back into outline units, so turned and skewed letters need no special
    // case. Borders count as hit, and the exact middle belongs to the second half.
    const CRV_Point hit = MatrixTransformPoint(MatrixInverse(ObjectGetWorldMatrix(*this)),
                                               CRV_Point{x, y} * InternalUnitsPerInch);
    if (hit.x < cell_->min_x || hit.x > cell_->max_x || hit.y < cell_->min_y ||
        hit.y > cell_->max_y)
        return 0;
    const bool second = type_ == TextSubtype::Vertical ? hit.y >= (cell_->min_y + cell_->max_y) / 2
                                                       : hit.x >= (cell_->min_x + cell_->max_x) / 2;
    return second ? 1 : -1;
}

// Light behind a dark letter and dark behind a light one.
void CRV_VexoObjectGlyph::DrawHighlight(CRV_DrawSurface& surface) const {
    constexpr ObjectColor kGrey = 0xAAAAAA;
    constexpr int kAside = 34;
    // The sum is capped so that no part falls below 0: 0 becomes 221, 128 becomes 93 and 255
    // becomes 0.
    const auto opposite = [](int part) { return 255 - std::min(part + kAside, 255); };
    const ObjectColor fill = parent ? parent->appearance.fill_color : 0;
    const ObjectColor color =
        parent ? MakeObjectColor(opposite(fill & 0xFF), opposite(fill >> 8 & 0xFF),
                                 opposite(fill >> 16 & 0xFF))
               : kGrey;
    const CaretLine start = GetCellEdge(true), end = GetCellEdge(false);
    cairo_t* const cairo = surface.Cairo();
    cairo_new_path(cairo);
    // The corners go around the cell; taking end.from before end.to would cross the sides. Cairo
    // starts the path at the first point and closes it when filling.
    for (const CRV_Point corner : {start.from, start.to, end.to, end.from})
        cairo_line_to(cairo, corner.x, corner.y);
    DrawSurfaceSetColorAlpha(surface, color, TranslucentFillAlpha);
    cairo_fill(cairo);
}

// ---- as an object

double CRV_VexoObjectGlyph::GetShadowStep() const {
    // The outline is kept without its size, which the transform adds later, so the step is divided
    // by it.
    return CRV_VexoObject::GetShadowStep() / settings_.size;
}

// The outline is distorted as it lies on the mat, and goes on standing where its text has it.
void CRV_VexoObjectGlyph::ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) {
    // Taken before the nodes move, since the same matrix must lead them back from the mat
    // afterwards.
    const CRV_Matrix3 placed = ObjectGetWorldMatrix(*this);
    CRV_VexoObject::ApplyProjectiveToNodes(MatrixMultiply3x3(placed, matrix), false);
    if (!store) return;
    ObjectTakeFromMat(*this, placed);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGlyph::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectGlyph>();
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGlyph::CloneGeometry(bool apply) const {
    return Clone(apply);
}

// Members are copied by hand, so a new one must be added here too. Without apply the copy has no
// place or turn yet, but glyph_matrix_ and home_ go along, so PlaceAt can place it. box_ stays
// behind, as it is made when needed.
std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGlyph::Clone(bool apply) const {
    auto copy = std::make_unique<CRV_VexoObjectGlyph>();
    copy->CopyContentFrom(*this, true);
    copy->character_ = character_;
    copy->type_ = type_;
    copy->font_ = font_;
    copy->settings_ = settings_;
    copy->measures_ = measures_;
    copy->advance_width_ = advance_width_;
    copy->way = way;
    copy->em_ = em_;
    copy->em_box_ = em_box_;
    copy->glyph_matrix_ = glyph_matrix_;
    copy->home_ = home_;
    copy->open_outline_ = open_outline_;
    copy->cell_ = cell_;
    copy->em_width = em_width;
    copy->em_height = em_height;
    copy->outline_scale = outline_scale;
    copy->content_ids = content_ids;
    copy->keep_aspect_ratio = keep_aspect_ratio;
    copy->rotate_type = rotate_type;
    if (apply) {
        copy->angle = angle;
        copy->transform = transform;
        copy->base_matrix = base_matrix;
        copy->output_matrix = output_matrix;
        copy->secondary_matrix = secondary_matrix;
    }
    copy->UpdateGeometry();
    ObjectCopyStyle(*copy, *this, StyleParts::All);
    return copy;
}
