#include "cutter/loose_pieces.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <queue>
#include <set>
#include <unordered_map>
#include <utility>

#include "cutter/outline_of_lines.h"
#include "foundation/box_index.h"

namespace {

constexpr int kNone = -1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

CRV_VexoSubPath SquareAround(CRV_Point middle, double reach) {
    CRV_VexoSubPath square;
    for (const auto& [x, y] : {std::pair(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
        square.nodes.push_back(
            MakePathNode({middle.x + x * reach, middle.y + y * reach}, NodeKind::Line));
    SubPathClose(square);
    return square;
}

// Tell what an open line lies in of which only a part lies there: a slit may begin inside of a path
// and go on beyond the edge, and a fold beyond two edges.
std::vector<CRV_VexoSubPath> GetSpotsOn(const OrderedCutPath& line) {
    const auto& [path, action] = line;
    if (path->closed) return {};
    const CRV_Point from = path->nodes.front().Position(), to = path->nodes.back().Position();
    std::vector<CRV_Point> middles{from, to};
    if (action == CutAction::Score && path->nodes.size() == 2) middles.push_back((from + to) * 0.5);
    std::vector<CRV_VexoSubPath> spots;
    for (const CRV_Point middle : middles) spots.push_back(SquareAround(middle, 3 * kOnOutline));
    return spots;
}

// The line that is a side of the outline; none for what only hangs on it.
int SideOf(const OutlineOfLines::Stretch& stretch) {
    return stretch.hangs ? kNone : stretch.line;
}

// Paths by their places in the list.
class HeldOrder {
public:
    explicit HeldOrder(std::vector<CutPath>& paths) : paths_(paths) {}

    // Whatever still comes after a path around it moves, with all that lies in it, to just before
    // that one: otherwise it would be cut out of a piece that has come loose. Single lines may
    // cross in a way that no order does justice to; closed ones have the last word.
    [[nodiscard]] std::vector<int> GetSequence() {
        std::vector<int> sequence(paths_.size());
        std::iota(sequence.begin(), sequence.end(), 0);
        MoveInsideOfLines(sequence);
        Move(sequence, FindInsideOfPaths(sequence));
        return sequence;
    }

private:
    [[nodiscard]] int PathCount() const { return static_cast<int>(paths_.size()); }

    // The innermost outline of lines around each path, and the innermost area between lines.
    struct Enclosed {
        std::vector<int> outline, area;
    };

    [[nodiscard]] Enclosed FindEnclosed(const std::vector<OutlineOfLines>& outlines) {
        std::vector<MeasuredSubPath> measured;
        std::vector<CRV_Bounds> boxes;
        // A line lies where an area beside it does: its ends may stick out.
        std::vector<int> beside(paths_.size(), kNone);
        for (const OutlineOfLines& outline : outlines) {
            for (const auto& stretch : outline.stretches)
                if (outline.is_area && !stretch.hangs)
                    beside[At(stretch.line)] = static_cast<int>(boxes.size());
            measured.emplace_back(outline.path, kOnOutline);
            boxes.push_back(measured.back().GetBounds());
        }
        const BoxIndex index(boxes);
        const auto size = [&](int i) { return boxes[At(i)].Width() * boxes[At(i)].Height(); };
        Enclosed enclosed{std::vector(paths_.size(), kNone), std::vector(paths_.size(), kNone)};
        std::vector<int> around;
        for (int path = 0; path < PathCount(); ++path) {
            const auto find = [&](MeasuredSubPath& inner) {
                around.clear();
                index.ForEachAround(BoundsGrown(inner.GetBounds(), -kOnOutline), [&](int outline) {
                    if (!std::ranges::binary_search(outlines[At(outline)].stretches, path, {},
                                                    SideOf))
                        around.push_back(outline);
                });
                std::ranges::sort(around, {}, [&](int one) { return std::pair(size(one), one); });
                for (const int outline : around) {
                    int& innermost = (outlines[At(outline)].is_area ? enclosed.area
                                                                    : enclosed.outline)[At(path)];
                    if (innermost == kNone && measured[At(outline)].IsAround(inner))
                        innermost = outline;
                }
            };
            const int area = beside[At(path)];
            find(area != kNone ? measured[At(area)] : paths_[At(path)].measured);
            // Lines that are cut hang on the outline instead.
            if (paths_[At(path)].order.action == CutAction::Cut) continue;
            for (const CRV_VexoSubPath& spot : GetSpotsOn(paths_[At(path)].order)) {
                MeasuredSubPath measured_spot(spot);
                find(measured_spot);
            }
        }
        return enclosed;
    }

    // What shall come before each path.
    using Earlier = std::vector<std::vector<int>>;

    [[nodiscard]] std::vector<int> GetPlaces(const std::vector<int>& sequence) const {
        std::vector<int> places(paths_.size());
        for (int i = 0; i < PathCount(); ++i) places[At(sequence[At(i)])] = i;
        return places;
    }

    // Where one would be cut within a piece that has come loose, lines that hang together change
    // places. They are taken from the last to the first, each when all of it lies beside what still
    // holds: what is around them, or an area beside a seam whose lines were all taken. Finds for
    // each area the line that sets it loose.
    std::vector<int> SortBetweenAreas(std::vector<int>& sequence,
                                      const std::vector<OutlineOfLines>& outlines) const {
        struct Seam {
            std::vector<int> beside;  // the outlines
            int cuts = 0;             // as many as are still to be taken
        };
        std::unordered_map<int, Seam> seams;
        std::vector<std::vector<int>> seamsOf(paths_.size());
        std::set<std::pair<int, int>> loose;  // stretches, and how many of each line
        std::vector<int> looseOf(paths_.size());
        for (int i = 0; i < static_cast<int>(outlines.size()); ++i) {
            for (const auto& [line, seam, number, hangs] : outlines[At(i)].stretches) {
                seams[seam].beside.push_back(i);
                ++seams[seam].cuts;
                seamsOf[At(line)].push_back(seam);
                if (loose.emplace(line, number).second) ++looseOf[At(line)];
            }
        }
        const std::vector<int> placeOf = GetPlaces(sequence);
        std::priority_queue<int> next;
        std::vector<char> holds(outlines.size());
        std::vector<int> freedBy(outlines.size(), kNone);
        const auto hold = [&](int outline, int by) {
            if (std::exchange(holds[At(outline)], 1)) return;
            freedBy[At(outline)] = by;
            for (const auto& [line, seam, number, hangs] : outlines[At(outline)].stretches)
                if (loose.erase({line, number}) != 0 && --looseOf[At(line)] == 0)
                    next.push(placeOf[At(line)]);
        };
        for (int i = 0; i < static_cast<int>(outlines.size()); ++i)
            if (!outlines[At(i)].is_area) hold(i, kNone);
        Earlier earlier(paths_.size());
        int lowest = PathCount(), taken = kNone;
        while (!next.empty()) {
            const int place = next.top(), line = sequence[At(place)];
            next.pop();
            if (place > lowest) earlier[At(taken)].push_back(line);
            lowest = std::min(lowest, place);
            taken = line;
            for (const int seam : seamsOf[At(line)])
                if (--seams[seam].cuts == 0)
                    for (const int outline : seams[seam].beside) hold(outline, line);
        }
        Move(sequence, std::move(earlier));
        return freedBy;
    }

    [[nodiscard]] Earlier FindInsideOfPaths(const std::vector<int>& sequence) {
        std::vector<CRV_Bounds> boxes;
        for (const int path : sequence) boxes.push_back(paths_[At(path)].measured.GetBounds());
        const BoxIndex index(boxes);
        Earlier earlier(paths_.size());
        for (int i = 0; i < PathCount(); ++i) {
            const int inner = sequence[At(i)];
            const auto find = [&](MeasuredSubPath& part) {
                index.ForEachAround(BoundsGrown(part.GetBounds(), -kOnOutline), [&](int other) {
                    const int outer = sequence[At(other)];
                    if (other < i && paths_[At(outer)].measured.IsAround(part))
                        earlier[At(outer)].push_back(inner);
                });
            };
            find(paths_[At(inner)].measured);
            for (const CRV_VexoSubPath& spot : GetSpotsOn(paths_[At(inner)].order)) {
                MeasuredSubPath measured_spot(spot);
                find(measured_spot);
            }
        }
        return earlier;
    }

    // What lines enclose comes before the first of them, and before the one that sets it loose.
    void MoveInsideOfLines(std::vector<int>& sequence) {
        std::vector<int> cut;  // what isn't sets nothing loose
        std::ranges::copy_if(sequence, std::back_inserter(cut), [&](int path) {
            return paths_[At(path)].order.action == CutAction::Cut;
        });
        std::vector<const CRV_VexoSubPath*> lines;
        for (const int path : cut) lines.push_back(paths_[At(path)].order.path);
        std::vector<OutlineOfLines> outlines = FindOutlinesOfLines(lines);
        if (outlines.empty()) return;
        for (OutlineOfLines& outline : outlines) {
            for (auto& stretch : outline.stretches) stretch.line = cut[At(stretch.line)];
            std::ranges::sort(outline.stretches, {}, SideOf);
        }
        const Enclosed enclosed = FindEnclosed(outlines);
        const auto move = [&](const std::vector<int>& around, const std::vector<int>& before) {
            Earlier earlier(paths_.size());
            for (const int path : sequence) {
                const int outline = around[At(path)];
                if (outline != kNone && before[At(outline)] != kNone)
                    earlier[At(before[At(outline)])].push_back(path);
            }
            Move(sequence, std::move(earlier));
        };
        const std::vector<int> placeOf = GetPlaces(sequence);
        std::vector<int> first;
        for (const OutlineOfLines& outline : outlines)
            first.push_back(std::ranges::min(outline.stretches, {}, [&](const auto& stretch) {
                                return std::pair(stretch.hangs, placeOf[At(stretch.line)]);
                            }).line);
        move(enclosed.outline, first);
        move(enclosed.area, SortBetweenAreas(sequence, outlines));
    }

    static void Move(std::vector<int>& sequence, Earlier earlier) {
        std::vector<int> moved;
        moved.reserve(sequence.size());
        std::vector<char> done(sequence.size());
        std::vector<int> waiting;
        for (const int next : sequence) {
            waiting.push_back(next);
            while (!waiting.empty()) {
                const int path = waiting.back();
                if (done[At(path)]) {
                    waiting.pop_back();
                } else if (earlier[At(path)].empty()) {
                    done[At(path)] = 1;
                    moved.push_back(path);
                    waiting.pop_back();
                } else {
                    // The first of them has to be on top.
                    const std::vector<int> first = std::move(earlier[At(path)]);
                    earlier[At(path)].clear();
                    waiting.insert(waiting.end(), first.rbegin(), first.rend());
                }
            }
        }
        sequence = std::move(moved);
    }

    std::vector<CutPath>& paths_;
};

}  // namespace

void AvoidLoosePieces(std::vector<CutPath>& paths) {
    std::vector<CutPath> moved;
    moved.reserve(paths.size());
    for (const int path : HeldOrder(paths).GetSequence())
        moved.push_back(std::move(paths[At(path)]));
    paths = std::move(moved);
}
