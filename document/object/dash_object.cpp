#include "document/object/dash_object.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <optional>
#include <utility>

#include "document/object/common_sides.h"
#include "document/outline/path_editing.h"

namespace {

// Shorter patterns can't be cut, and would fill the memory with dashes.
constexpr double kShortestPattern = 0.1;

// What rounding leaves of a line behind its last gap. The knife would only prick the card there.
bool IsPrick(const CRV_VexoSubPath& dash) {
    constexpr double kLongest = 0.05;
    return std::ranges::all_of(dash.nodes, [&](const CRV_VexoPathNode& node) {
        return VectorLength(node.Position() - dash.nodes.front().Position()) < kLongest;
    });
}

// So many that only a damaged file asks for more; what remains stays solid.
constexpr std::size_t kMostDashes = 500'000;

// Lays the pattern along one sub-path, with the pen up in the gaps.
class DashPen {
public:
    // The straight pieces are those sides from the given one on.
    DashPen(CRV_VexoObjectDash& dash, CommonSides& sides, std::size_t first_side, CRV_Point at)
        : dash_(dash), sides_(sides), first_side_(first_side), side_(first_side), at_(at) {}

    [[nodiscard]] CRV_Point At() const { return at_; }
    // Whether the last piece has the dashes of another sub-path.
    [[nodiscard]] bool EndsWithOthers() const { return ends_with_others_; }

    void Lift() {
        if (!std::exchange(drawing_, false) || !IsPrick(*dash_.sub_paths.back())) return;
        dash_.sub_paths.pop_back();
        dash_.places.pop_back();
        dash_.pen = {};
    }

    void Line(CRV_Point to) {
        const CRV_Point start = at_;
        const double length = VectorLength(to - start), piece = pieces_++;
        const Element before{dash_.index, dash_.remaining};
        FindDashes(length);
        if (sides_.Share(side_, dashes_)) GoOnFrom(before, length);
        ends_with_others_ = sides_.FollowsBefore(side_++, first_side_);
        double end = 0;
        for (const CommonSides::Stretch& stretch : dashes_) {
            const auto point = [&](double along) {
                return start + (to - start) * (along / length);
            };
            if (stretch.from > 0) LiftTo(point(stretch.from), piece + stretch.from / length);
            end = stretch.to;
            DrawLine(end < length ? point(end) : to, piece + end / length);
        }
        if (end < length) LiftTo(to, piece + 1);
    }

    void Curve(CRV_CubicBezier curve) {
        ends_with_others_ = false;
        if (!(dash_.remaining > 0)) NextElement();
        double left = BezierLength(curve);
        double t = 0, share = 0;
        const double piece = pieces_++;
        while (left > 0 && EndsWithin(left) && BezierParameterAtLength(curve, dash_.remaining, t)) {
            CRV_CubicBezier first, rest;
            BezierSplit(curve, t, first, rest);
            share += (1 - share) * t;
            DrawCurve(first, piece + share);
            NextElement();
            curve = rest;
            left = BezierLength(curve);
        }
        if (!(left > 0)) return;
        dash_.remaining = std::max(0.0, dash_.remaining - left);
        DrawCurve(curve, piece + 1);
    }

private:
    struct Element {
        int index;
        double remaining;
    };

    [[nodiscard]] bool EndsWithin(double length, std::size_t waiting = 0) const {
        return dash_.remaining <= length && dash_.sub_paths.size() + waiting < kMostDashes;
    }

    void NextElement() {
        dash_.pen_down = !dash_.pen_down;
        dash_.index = (dash_.index + 1) % dash_.count;
        dash_.remaining = dash_.lengths[static_cast<std::size_t>(dash_.index)];
    }

    // Those of a straight piece.
    void FindDashes(double length) {
        dashes_.clear();
        double at = 0;
        const auto add_until = [&](double end) {
            if (dash_.pen_down) dashes_.push_back({at, end});
            at = end;
        };
        while (EndsWithin(length - at, dashes_.size())) {
            add_until(at + dash_.remaining);
            NextElement();
        }
        if (!(at < length)) return;
        dash_.remaining -= length - at;
        add_until(length);
    }

    // Around the corner the dash or the gap goes on with which the others end there.
    void GoOnFrom(const Element& before, double length) {
        dash_.follows_others = true;
        const bool is_cut = !dashes_.empty() && dashes_.back().to == length;
        const double start = is_cut ? dashes_.back().from : dashes_.empty() ? 0 : dashes_.back().to;
        const bool goes_on = start == 0 && before.index % 2 == (is_cut ? 0 : 1);
        dash_.pen_down = is_cut;
        dash_.index = goes_on ? before.index : is_cut ? 0 : 1;
        const double whole =
            goes_on ? before.remaining : dash_.lengths[static_cast<std::size_t>(dash_.index)];
        dash_.remaining = std::max(0.0, whole - (length - start));
    }

    void LiftTo(CRV_Point to, double place) {
        Lift();
        at_ = to;
        place_ = place;
    }

    // A dash begins with its first stroke, so that none comes of a gap's end alone.
    void BeginStroke() {
        if (!drawing_) {
            ObjectBeginPath(dash_, at_.x, at_.y);
            dash_.places.push_back({place_, place_});
        }
        drawing_ = true;
    }
    void EndStroke(CRV_Point to, double place) {
        at_ = to;
        dash_.places.back().to = place_ = place;
    }

    void DrawLine(CRV_Point to, double place) {
        if (to == at_) return;
        BeginStroke();
        dash_.PathLineToDeferred(to.x, to.y);
        EndStroke(to, place);
    }

    void DrawCurve(const CRV_CubicBezier& curve, double place) {
        if (!dash_.pen_down) return LiftTo(curve.p3, place);
        BeginStroke();
        dash_.PathCurveToDeferred(curve.p1.x, curve.p1.y, curve.p2.x, curve.p2.y, curve.p3.x,
                                  curve.p3.y);
        EndStroke(curve.p3, place);
    }

    CRV_VexoObjectDash& dash_;
    CommonSides& sides_;
    std::size_t first_side_, side_;
    bool ends_with_others_ = false;
    CRV_Point at_;
    double place_ = 0;  // of that point on the line
    int pieces_ = 0;    // before the next one
    bool drawing_ = false;
    std::vector<CommonSides::Stretch> dashes_;  // of the piece at hand
};

// The dashes go where the solid outline would go, in its colour.
void TakeOutput(CRV_VexoObjectDash& dash, const CRV_VexoObject& source) {
    dash.appearance.cutdraw_type = source.appearance.cutdraw_type;
    dash.appearance.fill_type = FillType::None;
    dash.appearance.stroke_type = source.appearance.stroke_type;
    dash.appearance.stroke_color = source.appearance.stroke_color;
    dash.appearance.stroke_width = source.appearance.stroke_width;
    dash.appearance.stroke_pen = source.appearance.stroke_pen;
}

// None when the object has no pattern that could be laid.
std::unique_ptr<CRV_VexoObjectDash> MakeEmpty(const CRV_VexoObject& source) {
    if (!source.HasDashPattern()) return nullptr;
    CRV_VexoLineStyle counted = *source.GetDashPattern();
    LineStyleCountDashes(counted);
    const double whole =
        std::accumulate(counted.lengths.begin(), counted.lengths.begin() + counted.count, 0.0);
    if (!(whole >= kShortestPattern)) return nullptr;

    auto dash = std::make_unique<CRV_VexoObjectDash>();
    dash->count = counted.count;
    dash->lengths = counted.lengths;
    TakeOutput(*dash, source);
    dash->PathReset();
    return dash;
}

// How much of a line the pattern cuts.
double GetCutShare(const CRV_VexoObjectDash& dash) {
    double cut = 0, whole = 0;
    for (std::size_t i = 0; i < static_cast<std::size_t>(dash.count); ++i) {
        whole += dash.lengths[i];
        if (i % 2 == 0) cut += dash.lengths[i];
    }
    return cut / whole;
}

template <class Visit>
void ForEachDashed(const CRV_VexoObject& source, Visit&& visit) {
    for (const auto& sub_path : source.DisplayedOutline())
        if (!IsFilledHole(source, *sub_path)) visit(*sub_path);
}

// Each sub-path starts anew with the first dash; along it the pattern runs on.
void DashSubPath(CRV_VexoObjectDash& dash, const CRV_VexoSubPath& sub_path, CommonSides& sides,
                 std::size_t first_side) {
    const auto lay = [&] {
        std::optional<DashPen> pen;
        SubPathWalk(
            sub_path,
            [&](const CRV_VexoPathNode& node) {
                pen.emplace(dash, sides, first_side, node.Position());
            },
            [&](const CRV_VexoPathNode& node) { pen->Line(node.Position()); },
            [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2,
                const CRV_VexoPathNode& node) {
                pen->Curve({pen->At(), c1.Position(), c2.Position(), node.Position()});
            });
        if (!pen) return false;
        pen->Lift();
        return pen->EndsWithOthers();
    };
    const auto before = static_cast<std::ptrdiff_t>(dash.sub_paths.size());
    dash.index = 0;
    dash.remaining = dash.lengths[0];
    dash.pen_down = true;
    if (!lay() || !sub_path.closed) return;
    // The first side goes on from there, too, or a small part might be cut free all around.
    dash.sub_paths.erase(dash.sub_paths.begin() + before, dash.sub_paths.end());
    dash.places.resize(dash.sub_paths.size());
    dash.pen = {};
    lay();
}

}  // namespace

CRV_VexoObjectDash::CRV_VexoObjectDash() {
    kind = ObjectKind::Path;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectDash::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectDash>();
}

std::unique_ptr<CRV_VexoObjectDash> MakeDashes(const CRV_VexoObject& source) {
    const CRV_VexoObject* const sources[] = {&source};
    return std::move(MakeDashes(sources).front());
}

std::vector<std::unique_ptr<CRV_VexoObjectDash>> MakeDashes(
    std::span<const CRV_VexoObject* const> sources) {
    std::vector<std::unique_ptr<CRV_VexoObjectDash>> all(sources.size());
    std::vector<std::size_t> order;
    for (std::size_t i = 0; i < sources.size(); ++i) {
        all[i] = MakeEmpty(*sources[i]);
        if (all[i]) order.push_back(i);
    }
    // Where patterns differ, that one holds which cuts less.
    std::ranges::stable_sort(order, {}, [&](std::size_t i) { return GetCutShare(*all[i]); });

    CommonSides sides;
    std::vector<std::size_t> first_sides;  // of each sub-path
    for (const std::size_t i : order) {
        const bool is_drawn = sources[i]->appearance.cutdraw_type == CutDrawType::Draw;
        ObjectColor color = 0;
        sources[i]->GetStrokeColor(color);
        ForEachDashed(*sources[i], [&](const CRV_VexoSubPath& sub_path) {
            const CommonSides::Outline outline{is_drawn, sub_path.closed, color};
            first_sides.push_back(sides.Count());
            SubPathForEachSegment(
                sub_path, [&](CRV_Point from, CRV_Point to) { sides.Add(from, to, outline); },
                [](const CRV_CubicBezier&) {});
        });
    }
    sides.Find();
    auto first_side = first_sides.begin();
    for (const std::size_t i : order) {
        ForEachDashed(*sources[i], [&](const CRV_VexoSubPath& sub_path) {
            DashSubPath(*all[i], sub_path, sides, *first_side++);
            all[i]->ends.push_back(all[i]->sub_paths.size());
        });
        all[i]->pen = {};
    }
    return all;
}

bool IsDashed(const CRV_VexoObject& object) {
    return object.HasDashPattern() && !object.decorations.InPlaceOfOutline();
}

std::unordered_map<const CRV_VexoObject*, std::unique_ptr<CRV_VexoObjectDash>> FindSharedDashes(
    const std::vector<CRV_VexoObject*>& objects) {
    std::vector<const CRV_VexoObject*> dashed;
    std::ranges::copy_if(objects, std::back_inserter(dashed),
                         [](const CRV_VexoObject* object) { return IsDashed(*object); });
    std::unordered_map<const CRV_VexoObject*, std::unique_ptr<CRV_VexoObjectDash>> shared;
    std::vector<std::unique_ptr<CRV_VexoObjectDash>> all = MakeDashes(dashed);
    for (std::size_t i = 0; i < all.size(); ++i)
        if (all[i] && all[i]->follows_others) shared[dashed[i]] = std::move(all[i]);
    return shared;
}
