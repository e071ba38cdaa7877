#include "cutter/cut_path_sorter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <numbers>
#include <random>
#include <set>
#include <string>
#include <utility>

#include "cutter/command_builder.h"
#include "cutter/sweep_walk.h"
#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "foundation/box_index.h"

namespace {

using enum SweepDirection;

// The rule of the walk as it is, without any shortcut.
std::vector<int> WalkStepByStep(const std::vector<CRV_Bounds>& boxes, SweepDirection direction) {
    const int count = static_cast<int>(boxes.size());
    std::vector<bool> taken(boxes.size());
    const auto at = [&](int i) -> const CRV_Bounds& { return boxes[static_cast<std::size_t>(i)]; };
    const auto isBetter = [&](const CRV_Bounds& box, const CRV_Bounds& best) {
        switch (direction) {
            case TopToBottom:
                return best.min_y - box.min_y >= 96 ||
                       (std::abs(best.min_y - box.min_y) < 96 && box.min_x < best.min_x);
            case BottomToTop:
                return box.max_y - best.max_y >= 96 ||
                       (std::abs(best.max_y - box.max_y) < 96 && box.max_x > best.max_x);
            case LeftToRight:
                return box.min_x < best.min_x;
            default:
                return box.max_x > best.max_x;
        }
    };
    const auto pick = [&] {
        int best = -1;
        for (int i = 0; i < count; ++i) {
            if (taken[static_cast<std::size_t>(i)]) continue;
            if (best < 0 || isBetter(at(i), at(best))) best = i;
        }
        return best;
    };
    const bool rows = direction == TopToBottom || direction == BottomToTop;
    std::vector<int> order{pick()};
    taken[static_cast<std::size_t>(order[0])] = true;
    while (order.size() < boxes.size()) {
        const CRV_Bounds& here = at(order.back());
        int nearest = -1;
        for (int i = 0; i < count; ++i) {
            if (taken[static_cast<std::size_t>(i)]) continue;
            if (nearest < 0 || SorterBoxDistance(here, at(i)).length <
                                   SorterBoxDistance(here, at(nearest)).length) {
                nearest = i;
            }
        }
        const int first = pick();
        const BoxDistance way = SorterBoxDistance(here, at(nearest));
        const bool follow = SorterBoxDistance(here, at(first)).length > way.length &&
                            (rows ? way.dy : way.dx) < 296;
        order.push_back(follow ? nearest : first);
        taken[static_cast<std::size_t>(order.back())] = true;
    }
    return order;
}

std::unique_ptr<CRV_VexoObjectShape> Squares(const std::vector<CRV_Bounds>& boxes) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    for (const CRV_Bounds& box : boxes) {
        shape->PathBeginAt(box.min_x, box.min_y);
        shape->PathLineToDeferred(box.max_x, box.min_y);
        shape->PathLineToDeferred(box.max_x, box.max_y);
        shape->PathLineToDeferred(box.min_x, box.max_y);
        shape->PathLineToDeferred(box.min_x, box.min_y);
    }
    ObjectFinishPaths(*shape);
    return shape;
}

using Line = std::vector<CRV_Point>;

std::unique_ptr<CRV_VexoObjectShape> Drawn(const Line& line) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->PathBeginAt(line[0].x, line[0].y);
    for (std::size_t i = 1; i < line.size(); ++i) shape->PathLineToDeferred(line[i].x, line[i].y);
    ObjectFinishPaths(*shape);
    return shape;
}

// The left edges of the paths in the order in which they are cut.
std::vector<int> Order(const std::vector<CRV_VexoObject*>& objects, SweepDirection direction,
                       unsigned flags = CRV_VexoCutPathSorter::WholeObjects) {
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(objects);
    sorter.Sort(direction, flags);
    std::vector<int> order;
    for (const OrderedCutPath& path : sorter.GetPaths()) {
        order.push_back(static_cast<int>(SubPathGetBounds(*path.path).min_x));
    }
    return order;
}

CRV_VexoCutPathSorter SortShuffled(std::vector<std::unique_ptr<CRV_VexoObject>>& made,
                                   std::mt19937& random, int round) {
    std::ranges::shuffle(made, random);
    std::vector<CRV_VexoObject*> objects;
    for (const auto& object : made) objects.push_back(object.get());
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(objects);
    sorter.Sort(static_cast<SweepDirection>(round % 5),
                round % 2 == 0 ? CRV_VexoCutPathSorter::WholeObjects : 0U);
    return sorter;
}

CRV_Bounds Square(double x, double y, double size) {
    return {x, y, x + size, y + size};
}

}  // namespace

TEST(SweepWalk, TakesTheSameWayAsTheRuleStepByStep) {
    std::mt19937 random(7);
    const auto number = [&](int most) {
        return static_cast<double>(std::uniform_int_distribution(0, most)(random));
    };
    for (int round = 0; round < 60; ++round) {
        std::vector<CRV_Bounds> boxes;
        // Coarse places make many equal distances.
        const double grid = round % 2 == 0 ? 48 : 1;
        for (int i = 0; i < 150; ++i) {
            const double x = number(round % 3 == 0 ? 5000 / 48 : 1200 / 48) * grid;
            const double y = number(2000 / 48) * grid;
            boxes.push_back({x, y, x + number(120), y + number(120)});
        }
        for (const SweepDirection direction :
             {TopToBottom, BottomToTop, LeftToRight, RightToLeft}) {
            EXPECT_EQ(SweepWalk(boxes, direction), WalkStepByStep(boxes, direction))
                << round << " " << static_cast<int>(direction);
        }
    }
}

TEST(CutPathSorter, WhatLiesInsideComesFirst) {
    const auto letter = Squares({Square(0, 0, 100), Square(10, 10, 80), Square(20, 20, 60)});
    const auto reversed = Squares({Square(20, 20, 60), Square(10, 10, 80), Square(0, 0, 100)});
    // Inside the first square of `spread`, though not inside its box alone.
    const auto spread = Squares({Square(1000, 0, 100), Square(3000, 0, 10)});
    const auto inner = Squares({Square(1040, 40, 10), Square(900, 900, 5)});
    for (const SweepDirection direction :
         {TopToBottom, BottomToTop, LeftToRight, RightToLeft, AsDrawn}) {
        const std::vector<int> expected{20, 10, 0};
        EXPECT_EQ(Order({letter.get()}, direction), expected);
        EXPECT_EQ(Order({reversed.get()}, direction), expected);
        EXPECT_EQ(Order({letter.get()}, direction, 0), expected);

        for (const auto& objects : {std::vector<CRV_VexoObject*>{spread.get(), inner.get()},
                                    std::vector<CRV_VexoObject*>{inner.get(), spread.get()}}) {
            const std::vector<int> order = Order(objects, direction);
            ASSERT_EQ(order.size(), 4U);
            EXPECT_LT(std::ranges::find(order, 1040), std::ranges::find(order, 1000));
        }
    }
}

// Twelve cards of one cut, whose folds end a thousandth of a millimetre beside their edges.
TEST(CutPathSorter, FoldsFromEdgeToEdgeComeBeforeTheirCard) {
    constexpr double kOff = 0.001 / 25.4 * 96, kWidth = 336.3, kHeight = 192;
    constexpr int kCards = 12;
    std::vector<std::unique_ptr<CRV_VexoObject>> made;
    for (int card = 0; card < kCards; ++card) {
        const double x = card % 3 * kWidth, y = card / 3 * kHeight;
        const double off = card % 2 == 0 ? kOff : -kOff;
        made.push_back(Squares({{x, y, x + kWidth, y + kHeight}}));
        auto fold = std::make_unique<CRV_VexoObjectShape>();
        fold->PathBeginAt(x - off, y + kHeight / 2);
        fold->PathLineToDeferred(x + kWidth + off, y + kHeight / 2);
        ObjectFinishPaths(*fold);
        made.push_back(std::move(fold));
        made.push_back(Squares({Square(x + 50, y + 120, 30), Square(x + 90, y + 120, 30)}));
    }
    std::mt19937 random(5);
    for (int round = 0; round < 20; ++round) {
        std::vector<CRV_VexoObject*> objects;
        for (const auto& object : made) objects.push_back(object.get());
        std::ranges::shuffle(objects, random);
        CRV_VexoCutPathSorter sorter;
        sorter.AddObjects(objects);
        sorter.Sort(static_cast<SweepDirection>(round % 5),
                    round % 2 == 0 ? CRV_VexoCutPathSorter::WholeObjects : 0U);
        const std::vector<OrderedCutPath>& paths = sorter.GetPaths();
        ASSERT_EQ(paths.size(), 4U * kCards);
        const auto place = [&](const CRV_VexoObject& object) {
            return std::ranges::find(paths, object.sub_paths.back().get(), &OrderedCutPath::path);
        };
        for (std::size_t card = 0; card < made.size(); card += 3)
            for (const std::size_t inner : {card + 1, card + 2})
                EXPECT_LT(place(*made[inner]), place(*made[card])) << round << ' ' << card / 3;
    }
}

// A wall of two rooms with a notch, a small round one, and what lies inside and beside of them,
// line by line. The ends meet as well as a file with two decimals has them.
TEST(CutPathSorter, AnOutlineOfSingleLinesComesAfterWhatLiesInside) {
    const std::vector<CRV_Point> wall{{0, 0},     {300, 0},   {600, 0},   {600, 200},
                                      {500, 200}, {500, 400}, {300, 400}, {0, 400}};
    const auto window = [](double x, double y) {
        return std::vector<CRV_Point>{{x, y}, {x + 50, y}, {x + 50, y + 60}, {x, y + 60}};
    };
    std::mt19937 random(11);
    const auto off = [&] { return std::uniform_real_distribution(-0.02, 0.02)(random); };
    enum Part { Wall, InWall, Round, InRound, Outside };
    std::vector<std::pair<std::unique_ptr<CRV_VexoObject>, Part>> made;
    const auto add = [&](CRV_Point from, CRV_Point to, Part part) {
        if (made.size() % 3 == 0) std::swap(from, to);
        auto line = std::make_unique<CRV_VexoObjectShape>();
        line->PathBeginAt(from.x + off(), from.y + off());
        line->PathLineToDeferred(to.x + off(), to.y + off());
        ObjectFinishPaths(*line);
        made.emplace_back(std::move(line), part);
    };
    const auto add_around = [&](const std::vector<CRV_Point>& corners, Part part) {
        for (std::size_t i = 0; i < corners.size(); ++i)
            add(corners[i], corners[(i + 1) % corners.size()], part);
    };
    add_around(wall, Wall);
    add_around(window(50, 50), InWall);
    add_around(window(400, 300), InWall);
    add_around(window(530, 300), Outside);
    add({300, 0}, {300, 400}, InWall);
    add({0, 400}, {40, 300}, InWall);
    add({150, 200}, {220, 200}, InWall);
    add({600, 0}, {700, 0}, Outside);
    for (const double side : {-14.0, 14.0}) {
        auto arc = std::make_unique<CRV_VexoObjectShape>();
        arc->PathBeginAt(90, 450);
        arc->PathCurveToDeferred(90, 450 + side, 110, 450 + side, 110, 450);
        ObjectFinishPaths(*arc);
        made.emplace_back(std::move(arc), Round);
    }
    add({98, 451.5}, {102, 451.5}, InRound);
    for (int round = 0; round < 30; ++round) {
        std::ranges::shuffle(made, random);
        std::vector<CRV_VexoObject*> objects;
        for (const auto& [object, part] : made) objects.push_back(object.get());
        CRV_VexoCutPathSorter sorter;
        sorter.AddObjects(objects);
        sorter.Sort(static_cast<SweepDirection>(round % 5),
                    round % 2 == 0 ? CRV_VexoCutPathSorter::WholeObjects : 0U);
        std::vector<Part> order;
        for (const OrderedCutPath& path : sorter.GetPaths()) {
            const auto line = std::ranges::find_if(
                made, [&](const auto& one) { return one.first->sub_paths[0].get() == path.path; });
            order.push_back(line->second);
        }
        ASSERT_EQ(order.size(), made.size());
        for (const auto& [outline, inside] : {std::pair{Wall, InWall}, {Round, InRound}})
            EXPECT_EQ(std::find(std::ranges::find(order, outline), order.end(), inside),
                      order.end())
                << round;
    }
}

// A slit in an area between lines, which may be drawn in many ways.
TEST(CutPathSorter, ATileBetweenOthersComesFreeAfterWhatLiesInIt) {
    struct Case {
        const char* what;
        std::vector<Line> around, others;
    };
    const std::vector<Line> frame{
        {{0, 0}, {300, 0}}, {{300, 0}, {300, 300}}, {{300, 300}, {0, 300}}, {{0, 300}, {0, 0}}};
    std::vector<Line> tiles;
    for (const double a : {0.0, 100.0, 200.0}) {
        for (const double b : {0.0, 100.0, 200.0, 300.0}) {
            if (a == 100 && (b == 100 || b == 200)) continue;
            tiles.push_back({{a, b}, {a + 100, b}});
            tiles.push_back({{b, a}, {b, a + 100}});
        }
    }
    std::vector<Line> bricks = frame;
    bricks.insert(bricks.end(), {{{150, 0}, {150, 100}}, {{150, 200}, {150, 300}}});
    // Bricks around the tile, with lines of their own where they touch it.
    std::vector<Line> own_sides{{{0, 100}, {0, 200}}, {{300, 100}, {300, 200}}};
    for (const double x : {0.0, 200.0})
        for (const double y : {100.0, 200.0}) own_sides.push_back({{x, y}, {x + 100, y}});
    for (const double y : {0.0, 200.0}) {
        for (const double x : {50.0, 150.0}) {
            own_sides.push_back({{x, y}, {x + 100, y}});
            own_sides.push_back({{x, y + 100}, {x + 100, y + 100}});
            own_sides.push_back({{x, y}, {x, y + 100}});
        }
        own_sides.push_back({{250, y}, {250, y + 100}});
    }
    const Line top{{100, 100}, {200, 100}}, bottom{{100, 200}, {200, 200}};
    const Line left{{100, 100}, {100, 200}}, right{{200, 200}, {200, 100}};
    std::vector<Line> twice = tiles;
    for (const Line& side : {top, bottom, left, right})
        twice.push_back({side[0] + CRV_Point{0.02, 0.02}, side[1] + CRV_Point{0.02, 0.02}});
    // The sheet is looked at in large cells, as if there was very much to cut.
    std::vector<Line> far{{{0, 0}, {300, 0}, {300, 300}, {0, 300}, {0, 0}}, {{3e6, 0}, {3e6, 9}}};
    for (const double b : {100.0, 200.0})
        for (const double a : {0.0, 200.0})
            far.insert(far.end(), {{{a, b}, {a + 100, b}}, {{b, a}, {b, a + 100}}});
    const Line above{{0, 100}, {300, 100}}, below{{300, 200}, {0, 200}};
    const Line whole_left{{100, -10}, {100, 310}}, whole_right{{200, 310}, {200, -10}};
    const Line card{{0, 0}, {100, 0}, {100, 300}, {0, 300}, {0, 0}};
    for (const auto& [what, around, others] :
         {Case{"a line for each side", {top, bottom, left, right}, tiles},
          {"sides drawn twice, a hair apart", {top, bottom, left, right}, twice},
          {"a line far away", {top, bottom, left, right}, far},
          {"bricks", {above, below, left, right}, bricks},
          {"bricks with sides of their own", {top, bottom, left, right}, own_sides},
          {"long lines", {above, below, whole_left, whole_right}, {}},
          {"a flap on a closed card", {card, top, right, bottom}, {}},
          {"an open line that crosses itself",
           {{{90, 100}, {200, 100}, {200, 200}, {100, 200}, {100, 90}}},
           {}}}) {
        std::vector<std::unique_ptr<CRV_VexoObject>> made;
        const auto add = [&](const Line& line) {
            made.push_back(Drawn(line));
            return made.back()->sub_paths.front().get();
        };
        const CRV_VexoSubPath* const slit = add({{140, 190}, {160, 190}});
        std::vector<const CRV_VexoSubPath*> sides;
        for (const Line& line : around) sides.push_back(add(line));
        for (const Line& line : others) add(line);
        std::mt19937 random(3);
        int loose = 0;
        for (int round = 0; round < 200; ++round) {
            const CRV_VexoCutPathSorter sorter = SortShuffled(made, random, round);
            ASSERT_EQ(sorter.GetPaths().size(), made.size());
            std::size_t cut = 0;
            for (const OrderedCutPath& line : sorter.GetPaths()) {
                if (line.path == slit) break;
                cut += std::ranges::count(sides, line.path) != 0;
            }
            loose += cut == sides.size();
        }
        EXPECT_EQ(loose, 0) << what;
    }
}

// Sixteen tiles, of which the four in the middle must not come loose in one piece.
TEST(CutPathSorter, LinesBetweenTilesAreCutBeforeThoseAroundThem) {
    std::vector<std::unique_ptr<CRV_VexoObject>> made;
    const auto add = [&](double x, double y, double to_x, double to_y) {
        made.push_back(Drawn({{x, y}, {to_x, to_y}}));
    };
    for (const double along : {0.0, 100.0, 200.0, 300.0}) {
        for (const double across : {0.0, 100.0, 200.0, 300.0, 400.0}) {
            add(along, across, along + 100, across);
            add(across, along, across, along + 100);
        }
    }
    std::mt19937 random(3);
    for (int round = 0; round < 40; ++round) {
        std::ranges::shuffle(made, random);
        std::vector<CRV_VexoObject*> objects;
        for (const auto& object : made) objects.push_back(object.get());
        CRV_VexoCutPathSorter sorter;
        sorter.AddObjects(objects);
        sorter.Sort(static_cast<SweepDirection>(round % 5));
        int between = 0, around = 0;
        for (const OrderedCutPath& line : sorter.GetPaths()) {
            const CRV_Bounds box = SubPathGetBounds(*line.path);
            if (!BoundsInsideBounds(box, {100, 100, 300, 300})) continue;
            const double x = (box.min_x + box.max_x) / 2, y = (box.min_y + box.max_y) / 2;
            ++(x == 200 || y == 200 ? between : around);
            if (around == 8) break;
        }
        EXPECT_EQ(between, 4) << round;
    }
}

// Squares with a diagonal each, as for patchwork. All lines are a little longer than needed.
TEST(CutPathSorter, SquaresAreHalvedBeforeTheyComeLoose) {
    constexpr double kSize = 100, kOver = 8, kWidth = 12 * kSize, kHeight = 20 * kSize;
    std::vector<std::unique_ptr<CRV_VexoObject>> made;
    for (double x = 0; x <= kWidth; x += kSize)
        made.push_back(Drawn({{x, -kOver}, {x, kHeight + kOver}}));
    for (double y = 0; y <= kHeight; y += kSize)
        made.push_back(Drawn({{-kOver, y}, {kWidth + kOver, y}}));
    for (double x = 0; x < kWidth; x += kSize)
        for (double y = 0; y < kHeight; y += kSize)
            made.push_back(Drawn({{x - kOver, y - kOver}, {x + kSize + kOver, y + kSize + kOver}}));
    const auto is_around = [](const std::set<double>& cut, double from, double to) {
        return !cut.empty() && *cut.begin() <= from && *cut.rbegin() >= to;
    };
    std::mt19937 random(3);
    int loose = 0;
    for (int round = 0; round < 8; ++round) {
        const CRV_VexoCutPathSorter sorter = SortShuffled(made, random, round);
        std::set<double> columns, rows;  // the lines that were cut
        for (const OrderedCutPath& line : sorter.GetPaths()) {
            const CRV_Bounds box = SubPathGetBounds(*line.path);
            if (box.Width() == 0) {
                loose += rows.size() > 1 && is_around(columns, box.min_x, box.min_x);
                columns.insert(box.min_x);
            } else if (box.Height() == 0) {
                loose += columns.size() > 1 && is_around(rows, box.min_y, box.min_y);
                rows.insert(box.min_y);
            } else {
                loose += is_around(columns, box.min_x + kOver, box.max_x - kOver) &&
                         is_around(rows, box.min_y + kOver, box.max_y - kOver);
            }
        }
    }
    EXPECT_EQ(loose, 0);
}

// Closed shapes edge to edge, as tickets, labels that were laid by eye, bricks, and triangles for
// patchwork: the walk leaves some of them in the middle for the end, which must not come loose in
// one piece.
TEST(CutPathSorter, TilesAreCutBeforeSeveralComeLooseTogether) {
    constexpr double kSize = 100;
    std::mt19937 random(3);
    for (const std::string what : {"tickets", "labels", "bricks", "triangles"}) {
        const double most_off = what == "labels" ? 1 : 0;
        std::uniform_real_distribution off(-most_off, most_off);
        std::vector<std::unique_ptr<CRV_VexoObject>> made;
        for (double x = 0; x < 5 * kSize; x += kSize) {
            for (double y = 0; y < 8 * kSize; y += kSize) {
                const bool is_moved = what == "bricks" && std::fmod(y, 2 * kSize) == 0;
                const CRV_Point from{x + (is_moved ? kSize / 2 : 0) + off(random), y + off(random)};
                const CRV_Point to = from + CRV_Point{kSize, kSize};
                if (what == "triangles") {
                    made.push_back(Drawn({from, {to.x, from.y}, to, from}));
                    made.push_back(Drawn({from, to, {from.x, to.y}, from}));
                } else {
                    made.push_back(Drawn({from, {to.x, from.y}, to, {from.x, to.y}, from}));
                }
            }
        }
        const auto sides_of = [](const CRV_VexoSubPath* tile) {  // by the middles of their halves
            std::vector<std::pair<double, double>> middles;
            for (std::size_t i = 1; i < tile->nodes.size(); ++i) {
                const CRV_Point from = tile->nodes[i - 1].Position();
                const CRV_Point way = tile->nodes[i].Position() - from;
                for (const double part : {0.25, 0.75})
                    middles.emplace_back(std::round((from.x + part * way.x) / kSize * 4),
                                         std::round((from.y + part * way.y) / kSize * 4));
            }
            return middles;
        };
        std::map<std::pair<double, double>, std::vector<const CRV_VexoSubPath*>> tiles_at;
        for (const auto& object : made)
            for (const auto& side : sides_of(object->sub_paths[0].get()))
                tiles_at[side].push_back(object->sub_paths[0].get());
        for (int round = 0; round < 20; ++round) {
            const CRV_VexoCutPathSorter sorter = SortShuffled(made, random, round);
            std::set<const CRV_VexoSubPath*> cut;
            int loose = 0;
            for (const OrderedCutPath& line : sorter.GetPaths()) {
                std::vector<const CRV_VexoSubPath*> piece{line.path};
                bool holds = false;
                for (std::size_t i = 0; i < piece.size(); ++i) {
                    for (const auto& side : sides_of(piece[i])) {
                        holds = holds || tiles_at[side].size() == 1;
                        for (const CRV_VexoSubPath* const tile : tiles_at[side])
                            if (!cut.contains(tile) &&
                                std::ranges::find(piece, tile) == piece.end())
                                piece.push_back(tile);
                    }
                }
                loose += !holds && piece.size() > 1;
                cut.insert(line.path);
            }
            EXPECT_EQ(cut.size(), made.size());
            EXPECT_EQ(loose, 0) << what << ", round " << round;
        }
    }
}

// The material of a roll would run to and fro.
TEST(CutPathSorter, TicketsEdgeToEdgeAreCutRowByRow) {
    constexpr int kRows = 30, kColumns = 4;
    // With the second size, sides that touch differ by a rounding error.
    for (const double size : {100.0, 105.6}) {
        std::vector<CRV_Bounds> tickets;
        for (int row = 0; row < kRows; ++row)
            for (int column = 0; column < kColumns; ++column)
                tickets.push_back(Square(column * size, row * size, size));
        const auto sheet = Squares(tickets);
        CRV_VexoCutPathSorter sorter;
        sorter.AddObjects({sheet.get()});
        sorter.Sort(TopToBottom);
        double way = 0, last = 0;
        for (const OrderedCutPath& ticket : sorter.GetPaths()) {
            const double top = SubPathGetBounds(*ticket.path).min_y;
            way += std::abs(top - std::exchange(last, top));
        }
        EXPECT_LT(way, 2 * size * kRows) << size;
    }
}

// Lines that go through a frame, or stick out over it, would be cut in a loose piece after it.
TEST(CutPathSorter, LinesThroughAFrameAreCutWhileItHolds) {
    const auto sides = [](double from, double to) {
        return std::vector<Line>{{{from, from}, {to, from}},
                                 {{to, from}, {to, to}},
                                 {{to, to}, {from, to}},
                                 {{from, to}, {from, from}}};
    };
    const std::vector<Line> whole{{{0, 0}, {300, 0}, {300, 300}, {0, 300}, {0, 0}}};
    const Line across{{100, -8}, {100, 308}}, beside{{200, 308}, {200, -8}};
    const std::vector<Line> slits{{{100, 150}, {100, 301}}, {{-8, 50}, {150, 50}}};
    const std::vector<Line> heart{{{0, 0}, {150, 100}, {300, 0}, {150, 300}, {0, 0}}};
    // A tenth of a millimetre lies between the corners.
    const std::vector<Line> loose_sides{{{0, 0.3}, {299.8, 0}},
                                        {{300, 0.2}, {300.2, 300}},
                                        {{300, 299.8}, {0.2, 300.2}},
                                        {{0, 300}, {-0.2, 0}}};
    // Up to two millimetres.
    const std::vector<Line> drawn_sides{
        {{-4, 0}, {297, 4}}, {{300, 8}, {304, 297}}, {{297, 300}, {4, 304}}, {{0, 308}, {4, -4}}};
    const std::vector<Line> neighbor{{{300, 0}, {400, 0}},
                                     {{400, 0}, {400, 400}},
                                     {{400, 400}, {300, 400}},
                                     {{300, 400}, {300, 0}}};
    // Of pieces of a seventh of a millimetre, as CAD programs write curves. Four of their ends lie
    // a little beside the next piece.
    std::vector<Line> disc;
    for (int i = 0; i < 360; ++i) {
        const auto at = [](int degrees, double radius) {
            const double angle = degrees % 360 * std::numbers::pi / 180;
            return CRV_Point{radius * std::cos(angle), radius * std::sin(angle)};
        };
        disc.push_back({at(i, 30), at(i + 1, i % 90 == 0 ? 30.1 : 30)});
    }
    const std::vector<Line> star{{{100, 0}, {-81, 59}, {31, -95}, {31, 95}, {-81, -59}, {100, 0}}};
    std::vector<Line> around = sides(0, 300);
    std::ranges::copy(sides(50, 250), std::back_inserter(around));
    struct Case {
        const char* what;
        std::vector<Line> frame, through, others;
    };
    for (const auto& [what, frame, through, others] :
         {Case{"one across", whole, {across}, {}},
          {"two across", whole, {across, beside}, {}},
          {"twice across, 0.1 apart", whole, {across, {{100.1, -8}, {100.1, 308}}}, {}},
          {"twice across, 0.2 apart", whole, {across, {{100.2, -8}, {100.2, 308}}}, {}},
          {"slits from within", whole, slits, {}},
          {"across a notch", heart, {{{-8, 50}, {308, 50}}}, {}},
          {"a frame of lines", sides(0, 300), {across, beside}, {}},
          {"slits from within a frame of lines", sides(0, 300), slits, {}},
          {"folds with ends a little off",
           {{{0, 0}, {300, 0}}},
           {{{100, 2}, {100, 302}}, {{200, -2}, {200, 298}}},
           {{{300, 0}, {300, 300}}, {{300, 300}, {0, 300}}, {{0, 300}, {0, 0}}}},
          {"ends that nearly meet", sides(0, 300), {across}, {{{100.19, 0}, {150, -9}}}},
          {"corners that nearly meet", loose_sides, slits, {}},
          {"corners that a hand missed", drawn_sides, slits, {}},
          {"a window within such corners", drawn_sides, {{{130, 150}, {170, 150}}}, {}},
          {"a neighbor with a longer side of its own", sides(0, 300), slits, neighbor},
          {"a second line beside a side", sides(0, 300), slits, {{{0.75, 0}, {0.75, 300}}}},
          {"a frame close within another", sides(0, 300), sides(0.5, 299.5), {}},
          {"a frame a hair within another", sides(0, 300), sides(0.25, 299.75), {}},
          {"a disc of short lines", disc, {{{-9, 0}, {9, 0}}}, {}},
          {"a star in one go", star, {{{0, 0}, {100, 0}}, {{31, 95}, {0, 0}}}, {}},
          {"across the points of a star", star, {{{-65, -76}, {91, -30}}}, {}},
          {"the innermost of three frames", sides(100, 200), {{{130, 150}, {170, 150}}}, around},
          {"a notch for the thumb",
           whole,
           {{{120, -30}, {180, -30}, {180, 30}, {120, 30}, {120, -30}}},
           {}},
          {"a frame that a closed shape completes",
           {{{250, 150.5}, {250, 0}, {0, 0}, {0, 250}, {150.5, 250}},
            {{200, 100}, {300, 200}, {200, 300}, {100, 200}, {200, 100}}},
           {{{0, 0}, {150, 150}}},
           {}},
          {"one that has more in the frame than the frame in it",
           {{{120, 160}, {320, 160}, {320, 320}, {120, 320}, {120, 160}}},
           {{{160, 80}, {280, 80}, {280, 200}, {160, 200}, {160, 80}}},
           {}},
          {"a strip over both edges",
           whole,
           {{{120, -90}, {220, -90}, {220, 390}, {120, 390}, {120, -90}}},
           {}},
          {"a notch in a strip over an edge",
           {{{120, -90}, {220, -90}, {220, 100}, {120, 100}, {120, -90}}},
           {{{150, -110}, {190, -110}, {190, -70}, {150, -70}, {150, -110}}},
           whole},
          {"a window", sides(50, 250), {{{0, 100}, {300, 100}}}, sides(0, 300)}}) {
        std::vector<std::unique_ptr<CRV_VexoObject>> made;
        const auto add = [&](const std::vector<Line>& lines) {
            std::vector<const CRV_VexoSubPath*> paths;
            for (const Line& line : lines) {
                made.push_back(Drawn(line));
                paths.push_back(made.back()->sub_paths.front().get());
            }
            return paths;
        };
        const auto framePaths = add(frame), throughPaths = add(through);
        add(others);
        std::mt19937 random(3);
        int late = 0;
        for (int round = 0; round < 200; ++round) {
            const CRV_VexoCutPathSorter sorter = SortShuffled(made, random, round);
            std::size_t holding = frame.size();
            for (const OrderedCutPath& line : sorter.GetPaths()) {
                holding -= std::ranges::count(framePaths, line.path);
                late += holding == 0 && std::ranges::count(throughPaths, line.path) != 0;
            }
        }
        EXPECT_EQ(late, 0) << what;
    }
}

// The nearest comes next where nothing comes loose by it.
TEST(CutPathSorter, HolesWaitForNoFoldAndNoPen) {
    const auto card = Squares({Square(0, 0, 300)});
    const auto holes = Squares({Square(40, 140, 10)}), others = Squares({Square(240, 140, 10)});
    const auto fold = Drawn({{150, 0}, {150, 300}});
    EXPECT_EQ(Order({card.get(), holes.get(), others.get(), fold.get()}, LeftToRight, 0),
              (std::vector{40, 150, 240, 0}));

    std::vector<std::unique_ptr<CRV_VexoObjectShape>> sides;
    sides.push_back(Drawn({{0, 0}, {0, 300}}));
    sides.push_back(Drawn({{0, 0}, {300, 0}}));
    sides.push_back(Drawn({{0, 300}, {300, 300}}));
    sides.push_back(Drawn({{300, 0}, {300, 300}}));
    std::vector<CRV_VexoObject*> objects{holes.get()};
    for (const auto& side : sides) objects.push_back(side.get());
    for (const bool drawn : {false, true}) {
        for (CRV_VexoObject* const object : objects)
            object->SetCutDrawType(drawn ? CutDrawType::Draw : CutDrawType::Cut);
        EXPECT_EQ(Order(objects, LeftToRight, 0).front(), drawn ? 0 : 40);
    }
}

// The material of a roll would run to and fro once more.
TEST(CutPathSorter, StripesThatEndOnSlantedSidesAreCutInOneGo) {
    const CRV_Point top{0, 0}, tip{2000, 157}, bottom{0, 314};
    for (const std::vector<Line>& sides :
         {std::vector<Line>{{top, tip, bottom, top}}, {{top, tip}, {tip, bottom}, {bottom, top}}}) {
        std::vector<std::unique_ptr<CRV_VexoObjectShape>> shapes;
        for (const Line& side : sides) shapes.push_back(Drawn(side));
        for (int x = 1900; x > 0; x -= 20) {
            const double side = 0.0785 * x;
            shapes.push_back(Drawn({{double(x), side}, {double(x), 314 - side}}));
        }
        std::vector<CRV_VexoObject*> objects;
        for (const auto& shape : shapes) objects.push_back(shape.get());
        EXPECT_TRUE(std::ranges::is_sorted(Order(objects, TopToBottom), std::greater()))
            << sides.size();
    }
}

TEST(CutPathSorter, EveryPathComesOnceHoweverTheyLie) {
    std::mt19937 random(3);
    const auto number = [&](int most) {
        return static_cast<double>(std::uniform_int_distribution(0, most)(random));
    };
    for (int round = 0; round < 20; ++round) {
        std::vector<std::unique_ptr<CRV_VexoObjectShape>> shapes;
        std::vector<CRV_VexoObject*> objects;
        for (int i = 0; i < 40; ++i) {
            std::vector<CRV_Bounds> boxes;
            for (int k = 0; k < 4; ++k)
                boxes.push_back(Square(number(30), number(30), number(40) + 1));
            shapes.push_back(Squares(boxes));
            objects.push_back(shapes.back().get());
        }
        CRV_VexoCutPathSorter sorter;
        sorter.AddObjects(objects);
        sorter.Sort(static_cast<SweepDirection>(round % 4),
                    round % 2 == 0 ? CRV_VexoCutPathSorter::WholeObjects : 0U);
        std::vector<const CRV_VexoSubPath*> paths;
        for (const OrderedCutPath& path : sorter.GetPaths()) {
            const CRV_Bounds inner = SubPathGetBounds(*path.path);
            for (const CRV_VexoSubPath* const earlier : paths) {
                const CRV_Bounds outer = SubPathGetBounds(*earlier);
                EXPECT_FALSE(outer.min_x < inner.min_x && outer.max_x > inner.max_x &&
                             outer.min_y < inner.min_y && outer.max_y > inner.max_y)
                    << "a path is cut out of a loose piece";
            }
            paths.push_back(path.path);
        }
        std::ranges::sort(paths);
        EXPECT_EQ(std::ranges::adjacent_find(paths), paths.end());
        EXPECT_EQ(paths.size(), 160U);
    }
}

TEST(CutPathSorter, PathsOfAnObjectStayTogetherAndScoresMayComeFirst) {
    const auto left = Squares({Square(0, 0, 10), Square(60, 0, 10)});
    const auto right = Squares({Square(15, 0, 10), Square(75, 0, 10)});
    const auto score = Squares({Square(500, 0, 10)});
    score->SetCutDrawType(CutDrawType::Score);
    EXPECT_EQ(Order({left.get(), right.get()}, LeftToRight), (std::vector{0, 60, 15, 75}));
    EXPECT_EQ(Order({left.get(), right.get()}, LeftToRight, 0), (std::vector{0, 15, 60, 75}));
    EXPECT_EQ(Order({left.get(), score.get()}, LeftToRight).back(), 500);
    EXPECT_EQ(Order({left.get(), score.get()}, LeftToRight,
                    CRV_VexoCutPathSorter::WholeObjects | CRV_VexoCutPathSorter::ScoresFirst),
              (std::vector{500, 0, 60}));
    EXPECT_TRUE(Order({}, BottomToTop).empty());
}

TEST(CutPathSorter, StacksOfCopiesAndFilledHoles) {
    std::vector<std::unique_ptr<CRV_VexoObjectShape>> copies;
    std::vector<CRV_VexoObject*> objects;
    for (int i = 0; i < 2000; ++i) {
        copies.push_back(Squares({Square(0, 0, 50)}));
        objects.push_back(copies.back().get());
    }
    EXPECT_EQ(Order(objects, BottomToTop).size(), objects.size());

    const auto blackout = Squares({Square(0, 0, 100), Square(10, 10, 20)});
    blackout->SetStyle(ObjectStyle::Blackout, true);
    EXPECT_EQ(Order({blackout.get()}, BottomToTop), std::vector{0});
}
