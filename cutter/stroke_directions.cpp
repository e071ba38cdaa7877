#include "cutter/stroke_directions.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <functional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "foundation/box_index.h"
#include "foundation/curve.h"
#include "geometry/line_tree.h"

namespace {

// The lines of an outline, from the largest to the smallest.
class DrawnLines {
public:
    explicit DrawnLines(SubPathList& lines) {
        // A curve that was drawn twice must be found to run along itself.
        constexpr double kStep = 0.5, kScale = 100;
        for (const auto& line : lines) {
            std::vector<CRV_Point> points = SubPathFlatten(*line, kStep, kScale);
            for (CRV_Point& point : points) point = point * (1 / kScale);
            points.push_back(points.front());
            const double area = PolygonArea(points);
            lines_.push_back({line.get(), std::move(points), area});
        }
        std::ranges::sort(lines_, std::greater(),
                          [](const Drawn& one) { return std::abs(one.area); });
        for (const Drawn& one : lines_) boxes_.push_back(SubPathGetBounds(*one.line));
    }

    // Strokes run one way then, and holes the other. Where that was so for all that are certain,
    // the others were drawn as they are meant, too.
    void TurnOneWay() {
        const BoxIndex index(boxes_);
        std::size_t certain = 0, reversed = 0;
        bool has_hole = false;
        std::vector<std::pair<CRV_VexoSubPath*, bool>> doubtful;
        for (const Drawn& one : lines_) {
            const Part part = PartOf(one, index);
            const bool reverse = (one.area < 0) != (part == Part::Hole);
            if (reverse) SubPathReverse(*one.line);
            turned_.emplace_back(*one.line);
            if (part == Part::Doubtful) {
                doubtful.emplace_back(one.line, reverse);
                continue;
            }
            ++certain;
            reversed += reverse;
            has_hole = has_hole || part == Part::Hole;
        }
        if (!has_hole || (reversed != 0 && reversed != certain)) return;
        for (const auto& [line, was_reversed] : doubtful)
            if (was_reversed != (reversed != 0)) SubPathReverse(*line);
    }

private:
    enum class Part { Stroke, Hole, Doubtful };
    struct Drawn {
        CRV_VexoSubPath* line;
        std::vector<CRV_Point> points;
        double area;
    };

    // A place on a line; from beside an upright piece one looks across it.
    struct Sample {
        CRV_Point at;
        bool look_down;
    };
    // With 20, the bar of a theta seems to lie on its ring with more than it does.
    static constexpr int kSamples = 24;

    static std::vector<Sample> SamplesOf(const std::vector<CRV_Point>& points) {
        const double step = PolylineLength(points) / kSamples;
        double passed = 0;
        std::vector<Sample> samples;
        for (std::size_t i = 1; i < points.size(); ++i) {
            const CRV_Point way = points[i] - points[i - 1];
            const double piece = VectorLength(way);
            while (samples.size() < std::size_t{kSamples}) {
                const double next = (static_cast<double>(samples.size()) + 0.5) * step - passed;
                if (next >= piece) break;
                samples.push_back(
                    {points[i - 1] + way * (next / piece), std::abs(way.x) > std::abs(way.y)});
            }
            passed += piece;
        }
        return samples;
    }

    // It lies on what others fill, and within one of them: a large one but for a slip of the hand,
    // while a small one that reaches beyond is rather a stroke.
    [[nodiscard]] Part PartOf(const Drawn& one, const BoxIndex& index) const {
        // A banner lies on its badge with two thirds of its line, and reaches out of it at both
        // ends. The inner line of a ring that was drawn by hand does so at one side: a third of it
        // may lie outside, and half of one that is as large as the outer one. A smaller line is
        // rather a bump.
        constexpr double kMost = 0.75, kMostWithSlip = 0.65, kMostOfTwin = 0.45;
        constexpr double kOfRing = 0.5, kTwin = 0.9;
        // The bar of a theta lies on its ring with a fifth of its line. What is left out of a ring
        // and runs on into a part in its hole lies on them with a third.
        constexpr double kFew = 0.25;
        // The second line of a circle that was drawn twice.
        constexpr double kNear = 0.05;
        // A bar that ends just beyond its plate is a stroke: it has a ninth of the plate's area,
        // and a seventh of its line lies beside it.
        constexpr int kLarge = 4, kAllButOne = kSamples - 1;

        std::vector<bool> on_area;                    // at each place that isn't along others
        std::unordered_map<std::size_t, int> within;  // how many of the places, by the line there
        for (const auto& [at, look_down] : SamplesOf(one.points)) {
            int around = 0;
            bool is_along = false;
            index.ForEachTouching({at.x, at.y, at.x, at.y}, [&](int number) {
                const auto other = static_cast<std::size_t>(number);
                if (other >= turned_.size()) return;
                LineTree::Winding winding;
                turned_[other].AddWinding(at, look_down, kNear, winding);
                around += winding.beyond;
                is_along = is_along || winding.here != 0;
                if (winding.beyond != 0 || winding.here != 0) ++within[other];
            });
            if (!is_along) on_area.push_back(around != 0);
        }
        const auto beside_others = static_cast<double>(on_area.size());
        const auto on_areas = static_cast<double>(std::ranges::count(on_area, true));
        if (on_areas <= kFew * beside_others) return Part::Stroke;
        const bool may_slip = CountWaysOut(on_area) == 1;
        for (const auto& [other, places] : within) {
            const double size = std::abs(one.area / lines_[other].area);
            const double most = !may_slip || size <= kOfRing ? kMost
                                : size <= kTwin              ? kMostWithSlip
                                                             : kMostOfTwin;
            if (on_areas > most * beside_others &&
                places > (kLarge * size > 1 ? most * kSamples : kAllButOne))
                return Part::Hole;
        }
        return Part::Doubtful;
    }

    // How often a closed line leaves the areas that it lies on.
    static int CountWaysOut(const std::vector<bool>& on_area) {
        int count = 0;
        for (std::size_t i = 0; i < on_area.size(); ++i)
            count += on_area[i] && !on_area[(i + 1) % on_area.size()];
        return count;
    }

    std::vector<Drawn> lines_;
    std::vector<CRV_Bounds> boxes_;
    std::vector<LineTree> turned_;
};

}  // namespace

void TurnStrokesOneWay(SubPathList& lines) {
    if (lines.size() > 1) DrawnLines(lines).TurnOneWay();
}
