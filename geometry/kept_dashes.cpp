#include "geometry/kept_dashes.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "foundation/box_index.h"
#include "geometry/pieced_line.h"

namespace {

// In internal units.
constexpr double kLeast = 0.2;  // no knife gets into less
constexpr double kNear = 0.1;   // dashes that are off by so little are where they were

double MeasureLength(const CRV_VexoSubPath& line) {
    double length = 0;
    SubPathForEachSegment(
        line, [&](CRV_Point from, CRV_Point to) { length += VectorLength(to - from); },
        [&](CRV_CubicBezier curve) { length += BezierLength(curve); });
    return length;
}

struct Stretch {
    double from, to;  // places on the line
};

// A flat curve counts as a straight line, on which the place is another one.
double PlaceOf(const LineTree& line, double place, CRV_Point point) {
    const double piece = std::floor(place);
    if (piece == place || !line.IsStraight(static_cast<int>(piece))) return place;
    const CRV_Point start = line.At(piece);
    const double length = VectorLength(line.At(piece + 1) - start);
    return length > 0 ? piece + std::min(1.0, VectorLength(point - start) / length) : place;
}

std::vector<Stretch> FindDashes(const LineTree& line, const Stretch& within,
                                const LaidDashes& dashes) {
    std::vector<Stretch> found;
    const auto places = std::span(dashes.all->places).first(dashes.end).subspan(dashes.first);
    const auto first = std::ranges::partition_point(
        places, [&](const auto& place) { return place.to < std::floor(within.from); });
    for (auto place = first; place != places.end() && place->from < std::ceil(within.to); ++place) {
        const auto number = dashes.first + static_cast<std::size_t>(place - places.begin());
        const auto& nodes = dashes.all->sub_paths[number]->nodes;
        const Stretch dash{
            std::max(within.from, PlaceOf(line, place->from, nodes.front().Position())),
            std::min(within.to, PlaceOf(line, place->to, nodes.back().Position()))};
        if (dash.from < dash.to) found.push_back(dash);
    }
    return found;
}

std::unique_ptr<CRV_VexoObjectDash> DashAnew(const CRV_VexoSubPath& piece,
                                             const CRV_VexoLineStyle* style) {
    CRV_VexoObjectShape shape;
    shape.sub_paths.push_back(std::make_unique<CRV_VexoSubPath>(piece));
    shape.SetDashPattern(style);
    return MakeDashes(shape);
}

// How many of the dashes come out as they were.
std::size_t CountSame(const LineTree& line, std::span<const Stretch> dashes,
                      const CRV_VexoObjectDash& anew) {
    const auto is_near = [&](const CRV_VexoPathNode& node, double place) {
        return VectorLength(node.Position() - line.At(place)) <= kNear;
    };
    const auto [dash, other] =
        std::ranges::mismatch(dashes, anew.sub_paths, [&](const Stretch& one, const auto& laid) {
            return is_near(laid->nodes.front(), one.from) && is_near(laid->nodes.back(), one.to);
        });
    return static_cast<std::size_t>(dash - dashes.begin());
}

// Where on the line a place on a piece of it lies.
double PlaceOnWhole(const Stretch& piece, double place) {
    const double number = std::floor(place), start = std::floor(piece.from) + number;
    const double from = std::max(piece.from, start), to = std::min(piece.to, start + 1);
    return from + (place - number) * (to - from);
}

std::vector<CRV_Bounds> BoxesOfPieces(const LineTree& line) {
    std::vector<CRV_Bounds> boxes;
    for (int number = 0; number < line.Count(); ++number) {
        const CRV_CubicBezier piece = line.Piece(number);
        CRV_Bounds& box = boxes.emplace_back(EmptyBounds);
        for (const CRV_Point handle : {piece.p0, piece.p1, piece.p2, piece.p3})
            BoundsExtend(box, handle.x, handle.y);
    }
    return boxes;
}

// A closed line, on which the begins of many dashes are looked up.
struct SearchedLine {
    explicit SearchedLine(const CRV_VexoSubPath& line)
        : tree(line), boxes(BoxesOfPieces(tree)), pieces(boxes) {}

    [[nodiscard]] std::optional<double> FindPlace(CRV_Point point) const {
        const CRV_Bounds around = BoundsGrown({point.x, point.y, point.x, point.y}, kNear);
        std::pair<double, double> nearest{kNear, 0};  // how far, and its place
        pieces.ForEachTouching(around, [&](int number) {
            const CRV_CubicBezier piece = tree.Piece(number);
            double t = 0;
            const CRV_Point there =
                BezierNearestPoint(piece.p0, piece.p1, piece.p2, piece.p3, point, &t);
            nearest = std::min(nearest, {VectorLength(there - point), number + t});
        });
        return nearest.first < kNear ? std::optional(nearest.second) : std::nullopt;
    }

    LineTree tree;
    std::vector<CRV_Bounds> boxes;
    BoxIndex pieces;  // by their boxes
};

struct DashedLine {
    DashedLine(const CRV_VexoSubPath& line, const CRV_VexoLineStyle* style) : tree(line) {
        const auto laid = DashAnew(line, style);
        const double end = tree.Count();
        if (laid) dashes = FindDashes(tree, {0, end}, {laid.get(), 0, laid->places.size(), style});
    }

    LineTree tree;
    std::vector<Stretch> dashes;
};

// How many of the dashes begin where they did, also behind others that don't.
std::size_t CountKept(const DashedLine& line, const CRV_VexoObjectDash& anew) {
    std::vector<CRV_Point> starts;
    for (const auto& dash : anew.sub_paths) starts.push_back(dash->nodes.front().Position());
    std::ranges::sort(starts, {}, &CRV_Point::x);
    return static_cast<std::size_t>(std::ranges::count_if(line.dashes, [&](const Stretch& dash) {
        const CRV_Point start = line.tree.At(dash.from);
        auto near = std::ranges::lower_bound(starts, start.x - kNear, {}, &CRV_Point::x);
        while (near != starts.end() && near->x <= start.x + kNear &&
               VectorLength(*near - start) > kNear)
            ++near;
        return near != starts.end() && near->x <= start.x + kNear;
    }));
}

// The closed line from where the dash of another one begins on it, in the direction of that one.
std::unique_ptr<CRV_VexoSubPath> BeginWith(const SearchedLine& line, const LineTree& other,
                                           const Stretch& dash) {
    constexpr double kAhead = 0.01;
    const CRV_Point start = other.At(dash.from);
    const std::optional<double> place = line.FindPlace(start);
    auto begun = place ? CutPiece(line.tree, *place, *place + line.tree.Count()) : nullptr;
    if (!begun) return nullptr;
    const LineTree tree(*begun);
    const auto way = [&](const LineTree& on, double to) {
        return VectorNormalize(on.At(to) - start);
    };
    const CRV_Point old_way = way(other, std::min(dash.from + kAhead, dash.to));
    if (VectorDot(old_way, way(tree, tree.Count() - kAhead)) >
        VectorDot(old_way, way(tree, kAhead)))
        SubPathReverse(*begun);
    return begun;
}

}  // namespace

std::unique_ptr<CRV_VexoSubPath> CutPiece(const LineTree& line, double from, double to) {
    constexpr double kSamePoint = 1e-4;
    PiecedLine piece(kSamePoint);
    piece.Add(line, from, to, false);
    auto open = piece.FinishOpen();
    return open && MeasureLength(*open) > kLeast ? std::move(open) : nullptr;
}

SubPathList KeepDashes(const LineTree& line, double from, double to, const LaidDashes& dashes) {
    std::vector<Stretch> left = FindDashes(line, {from, to}, dashes);
    // Only a damaged file takes more dashes until all of them fit.
    constexpr std::size_t kMostTries = 20, kFewDashes = 5000;
    std::size_t tried = 0;
    SubPathList pieces;
    for (std::span<Stretch> rest(left); !rest.empty();) {
        // As many of them as come out the same.
        std::span<Stretch> kept = rest;
        Stretch piece{rest.front().from, to};
        auto cut = CutPiece(line, piece.from, piece.to);
        while (cut && tried < kMostTries * std::max(left.size(), kFewDashes)) {
            const auto anew = DashAnew(*cut, dashes.style);
            if (!anew || anew->sub_paths.empty()) break;
            tried += anew->sub_paths.size();
            const std::size_t same = CountSame(line, kept, *anew);
            const bool ends_with_dash = piece.to == kept.back().to;
            if (same == kept.size() && (ends_with_dash || same == anew->sub_paths.size())) break;
            if (kept.size() == 1 && ends_with_dash) {
                // Longer than a first dash: it takes several pieces.
                piece.to = PlaceOnWhole(piece, anew->places.front().to);
                kept = {};
                rest.front().from = piece.to;
            } else if (kept.size() == 1 || same == kept.size()) {
                piece.to = kept.back().to;
            } else {
                // With the gap behind them: other outlines may lie there.
                kept = kept.first(std::max<std::size_t>(same, 1));
                piece.to = rest[kept.size()].from;
            }
            cut = CutPiece(line, piece.from, piece.to);
            if (kept.empty()) break;
        }
        if (cut) pieces.push_back(std::move(cut));
        rest = rest.subspan(kept.size());
    }
    return pieces;
}

void BeginAsBefore(CRV_VexoObject& shape, const SubPathList& before) {
    if (!shape.HasDashPattern()) return;
    const CRV_VexoLineStyle* const style = shape.GetDashPattern();
    std::vector<DashedLine> old_lines;
    for (const auto& old : before)
        if (old->closed && old->nodes.size() > 1) old_lines.emplace_back(*old, style);
    for (auto& line : shape.sub_paths) {
        if (!line->closed || line->nodes.size() < 2) continue;
        const SearchedLine searched(*line);
        std::unique_ptr<CRV_VexoSubPath> best;
        std::size_t most = 0;
        for (const DashedLine& old : old_lines) {
            if (!BoundsTouchBounds(searched.tree.Box(), old.tree.Box())) continue;
            constexpr std::size_t kMostLaid = 50'000;
            std::size_t laid = 0;
            for (std::span<const Stretch> rest(old.dashes); !rest.empty() && laid < kMostLaid;) {
                std::size_t same = 0;
                auto begun = BeginWith(searched, old.tree, rest.front());
                if (const auto anew = begun ? DashAnew(*begun, style) : nullptr) {
                    laid += anew->sub_paths.size();
                    same = CountSame(old.tree, rest, *anew);
                    const std::size_t kept = CountKept(old, *anew);
                    if (!best || kept > most) {
                        best = std::move(begun);
                        most = kept;
                    }
                }
                // Those behind a notch may come out better.
                rest = rest.subspan(std::max<std::size_t>(same, 1));
            }
        }
        if (best) line = std::move(best);
    }
}
