#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

#include "geometry/boolean_operation.h"
#include "geometry/engine_object.h"
#include "geometry/outline_effects.h"
#include "tests/document/outlines.h"

namespace {

constexpr double kMillimetre = 96 / 25.4;

// Places outlines on a turned sheet.
class Turned {
public:
    explicit Turned(unsigned seed) : random_(seed) {
        const double angle = Between(0, 2 * std::numbers::pi);
        across_ = {std::cos(angle), std::sin(angle)};
        origin_ = {Between(300, 400), Between(300, 400)};
    }
    double Between(double a, double b) {
        return std::uniform_real_distribution<double>(a, b)(random_);
    }
    [[nodiscard]] CRV_Point At(double x, double y) const {
        return origin_ + across_ * x + CRV_Point{-across_.y, across_.x} * y;
    }

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Polygon(std::vector<CRV_Point> corners) const {
        auto polygon = std::make_unique<CRV_VexoObjectShape>();
        Begin(*polygon, corners.front().x, corners.front().y);
        std::ranges::rotate(corners, corners.begin() + 1);
        for (const CRV_Point& corner : corners) {
            const CRV_Point p = At(corner.x, corner.y);
            polygon->PathLineTo(p.x, p.y);
        }
        return Finished(std::move(polygon));
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Box(double x, double y, double width,
                                                      double height) const {
        return Polygon({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}});
    }
    // A "D" that stands on its straight side.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Letter(double x, double y, double width,
                                                         double height) const {
        auto letter = std::make_unique<CRV_VexoObjectShape>();
        Begin(*letter, x, y);
        const CRV_Point c1 = At(x, y + height), c2 = At(x + width, y + height),
                        to = At(x + width, y);
        letter->PathCurveTo(c1.x, c1.y, c2.x, c2.y, to.x, to.y);
        const CRV_Point back = At(x, y);
        letter->PathLineTo(back.x, back.y);
        return Finished(std::move(letter));
    }

private:
    void Begin(CRV_VexoObject& object, double x, double y) const {
        const CRV_Point start = At(x, y);
        ObjectMoveTo(object, start.x, start.y);
    }
    static std::unique_ptr<CRV_VexoObject> Finished(std::unique_ptr<CRV_VexoObject> object) {
        object->pen = {};
        ObjectFinishPaths(*object);
        return object;
    }

    std::mt19937 random_;
    CRV_Point across_, origin_;
};

std::vector<CRV_Point> PointsAlong(const CRV_VexoSubPath& line, double step) {
    constexpr double kScale = 1000;  // so that no point counts as a repeated one
    std::vector<CRV_Point> points = SubPathFlatten(line, step, kScale);
    for (CRV_Point& point : points) point = point * (1 / kScale);
    return points;
}

double DistanceFrom(const CRV_VexoObject& object, CRV_Point point) {
    double nearest = 1e300;
    for (const auto& sub_path : object.DisplayedOutline()) {
        const std::vector<CRV_Point> line = PointsAlong(*sub_path, 0.5);
        for (std::size_t i = 1; i < line.size(); ++i)
            nearest = std::min(nearest, PointSegmentDistance(line[i - 1], line[i], point));
    }
    return nearest;
}

// How far the one outline runs beside the other.
double FarthestBeside(const CRV_VexoObject& object, const CRV_VexoObject& other) {
    double farthest = 0;
    for (const auto& sub_path : object.DisplayedOutline()) {
        for (const CRV_Point& point : PointsAlong(*sub_path, 5))
            farthest = std::max(farthest, DistanceFrom(other, point));
    }
    return farthest;
}

}  // namespace

TEST(TouchingShapes, BecomeOneOutline) {
    for (unsigned seed = 0; seed < 300; ++seed) {
        Turned sheet(seed);
        const double width = sheet.Between(20, 200), depth = sheet.Between(20, 100);
        const double start = sheet.Between(-15, width - 5);
        const auto below = sheet.Box(0, -depth, width, depth);
        const auto above = seed % 2 ? sheet.Box(start, 0, sheet.Between(20, 200), 50)
                                    : sheet.Letter(start, 0, sheet.Between(20, 200), 50);
        for (const bool simplify : {false, true}) {
            const auto one = UnionObjects({below.get(), above.get()}, {simplify, 0.2});
            EXPECT_EQ(one->sub_paths.size(), 1u) << "pair " << seed << simplify;
        }
    }
}

TEST(TouchingShapes, BecomeOneOutlineWherePlacesWereTyped) {
    std::mt19937 random(1);
    const auto quarters = [&](int most) {
        return std::uniform_int_distribution<int>(1, most)(random) * 0.25;
    };
    const auto typed = [&](double x, double y, double width, double height) {
        const double drawn = 100 * quarters(9) / 3;
        auto box = MakeBox(drawn, drawn, drawn, drawn);
        box->keep_aspect_ratio = false;
        box->SetSize(width, height);
        box->SetPosition(x, y);
        return box;
    };
    for (int pair = 0; pair < 2000; ++pair) {
        const double x = quarters(40), y = quarters(40), width = quarters(16),
                     height = quarters(16);
        const auto left = typed(x, y, width, height);
        const auto right = typed(x + width, y, quarters(16), height);
        EXPECT_EQ(UnionObjects({left.get(), right.get()}, {})->sub_paths.size(), 1u) << pair;
    }
}

// The numbers that the program shows are rounded: whoever lays a part at the edge of another one by
// them misses it by one digit in each direction.
TEST(TouchingShapes, BecomeOneOutlineWherePlacesWereRounded) {
    for (const double digit : {0.001 * 96, 0.01 * kMillimetre}) {
        for (unsigned seed = 0; seed < 200; ++seed) {
            SCOPED_TRACE(seed);
            Turned sheet(seed);
            const double size = sheet.Between(30, 300), depth = size * sheet.Between(0.2, 0.5);
            const auto laid = [&](std::vector<CRV_Point> corners) {
                auto part = sheet.Polygon(std::move(corners));
                const auto miss = [&] { return sheet.Between(-digit / 2, digit / 2) / 96; };
                part->Translate(miss(), miss());
                return part;
            };
            std::vector<CRV_Point> hexagon;
            for (int corner = 0; corner < 6; ++corner) {
                const double angle = corner * std::numbers::pi / 3;
                hexagon.push_back(CRV_Point{std::cos(angle), std::sin(angle)} * size);
            }
            std::vector<std::unique_ptr<CRV_VexoObject>> parts;
            std::vector<CRV_VexoObject*> objects;
            for (std::size_t i = 0; i < 6; ++i) {
                parts.push_back(laid({{0, 0}, hexagon[i], hexagon[(i + 1) % 6]}));
                objects.push_back(parts.back().get());
            }
            const auto whole = UnionObjects(objects, {});
            EXPECT_EQ(whole->sub_paths.size(), 1u);
            EXPECT_LT(FarthestBeside(*whole, *sheet.Polygon(hexagon)), 2 * digit);

            const auto card = laid({{0, 0}, {size, 0}, {size, size}, {0, size}});
            const auto notch = laid({{size - depth, depth},
                                     {size, depth},
                                     {size, 2 * depth},
                                     {size - depth, 2 * depth}});
            const auto rest = BooleanOperation(*card, *notch, BooleanOp::Difference, {});
            EXPECT_EQ(rest->sub_paths.size(), 1u) << "a notch, no hole";
        }
    }
}

namespace {

std::unique_ptr<CRV_VexoObject> Disc(CRV_Point middle, double radius) {
    const CRV_Point reach{radius, radius}, from = middle - reach, to = middle + reach;
    auto circle = std::make_unique<CRV_VexoObjectShape>();
    circle->PathReset();
    ObjectAddCircle(*circle, {from.x, from.y, to.x, to.y});
    ObjectFinishPaths(*circle);
    return circle;
}

}  // namespace

// What was clipped by the hole of a ring lies on it, though both were smoothed.
TEST(TouchingShapes, BecomeOneWhereOneWasClippedByTheEdgeOfTheOther) {
    for (unsigned seed = 0; seed < 60; ++seed) {
        Turned sheet(seed);
        const double hole = sheet.Between(80, 800), width = hole * sheet.Between(0.05, 0.25);
        const auto disc = [&](double radius) { return Disc(sheet.At(0, 0), radius); };
        const auto band = sheet.Box(-1.05 * hole, 0, 2.1 * hole, width);
        const OutlineSmoothing smooth{true, 0.2};
        const auto ring =
            BooleanOperation(*disc(1.1 * hole), *disc(hole), BooleanOp::Difference, smooth);
        const auto clipped = BooleanOperation(*band, *disc(hole), BooleanOp::Intersection, smooth);
        const auto sign = UnionObjects({ring.get(), clipped.get()}, smooth);
        EXPECT_EQ(sign->sub_paths.size(), 3u) << seed;
    }
}

TEST(TouchingShapes, LeaveNoHairWhereACopyIsTakenAway) {
    for (const double radius : {20.0, 100.0, 300.0}) {
        for (const double shift : {0.1, 0.2, 0.3, 0.4, 0.44}) {
            const auto disc = Disc({500, 500}, radius), copy = Disc({500 + shift, 500}, radius);
            for (const BooleanOp op : {BooleanOp::Difference, BooleanOp::Exclusion}) {
                const auto rest = BooleanOperation(*disc, *copy, op, {});
                EXPECT_TRUE(rest->sub_paths.empty()) << radius << ", " << shift;
            }
        }
    }
}

TEST(TouchingShapes, AreApartWhereTheyMeetInACorner) {
    const auto lying = MakeBox(0, 40, 100, 20), standing = MakeBox(40, 0, 20, 100);
    const auto arms = BooleanOperation(*lying, *standing, BooleanOp::Exclusion, {});
    EXPECT_EQ(arms->sub_paths.size(), 4u);
}

// Where the curves of a copy that lies a hair beside it end.
TEST(SmoothOutlines, DontReachBeyondTheCurvesThatTheyKeep) {
    constexpr double kRound = 0.5523;
    for (unsigned seed = 0; seed < 100; ++seed) {
        Turned sheet(seed);
        const double length = sheet.Between(50, 250), width = length * sheet.Between(0.1, 0.3);
        CRV_VexoObjectShape slim;
        const auto to = [&](double x1, double y1, double x2, double y2, double x, double y) {
            const CRV_Point c1 = sheet.At(x1 * length, y1 * width),
                            c2 = sheet.At(x2 * length, y2 * width),
                            end = sheet.At(x * length, y * width);
            slim.PathCurveTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
        };
        const CRV_Point start = sheet.At(length, 0);
        ObjectMoveTo(slim, start.x, start.y);
        to(1, kRound, kRound, 1, 0, 1);
        to(-kRound, 1, -1, kRound, -1, 0);
        to(-1, -kRound, -kRound, -1, 0, -1);
        to(kRound, -1, 1, -kRound, 1, 0);
        slim.pen = {};
        ObjectFinishPaths(slim);
        const auto copy = slim.Clone(true);
        copy->Translate(sheet.Between(-0.02, 0.02) / 96, sheet.Between(-0.02, 0.02) / 96);
        const auto both = BooleanOperation(slim, *copy, BooleanOp::Intersection, {true, 0.01});
        EXPECT_LT(FarthestBeside(*both, slim), 0.06) << seed;
    }
}

// A piece and what it was taken from end where their curves cross: a hair beside, an edge wanders
// off or gets a notch in time.
TEST(SmoothOutlines, StayTheSameWhereAPieceIsTakenAndPutBackAgainAndAgain) {
    constexpr double kRadius = 100;
    const CRV_Point middle{500, 500};
    const auto disc = Disc(middle, kRadius);
    for (unsigned seed = 0; seed < 12; ++seed) {
        Turned sheet(seed);
        auto whole = disc->Clone(true);
        for (int round = 0; round < 30; ++round) {
            const double angle = sheet.Between(0, 2 * std::numbers::pi);
            const CRV_Point place = middle + CRV_Point{std::cos(angle), std::sin(angle)} * kRadius;
            const auto window = Disc(place, sheet.Between(10, 60));
            const OutlineSmoothing smooth{true, 0.04};
            const auto piece = BooleanOperation(*whole, *window, BooleanOp::Intersection, smooth);
            const auto rest = BooleanOperation(*whole, *window, BooleanOp::Difference, smooth);
            whole = UnionObjects({piece.get(), rest.get()}, smooth);
        }
        EXPECT_LT(FarthestBeside(*whole, *disc), 0.05) << seed;
    }
}

TEST(TouchingShapes, KeepGapsThatAreMeant) {
    const double gap = 0.05 * kMillimetre;
    for (unsigned seed = 0; seed < 100; ++seed) {
        const Turned sheet(seed);
        const auto left = sheet.Box(0, 0, 100, 100), right = sheet.Box(100 + gap, 0, 100, 100);
        EXPECT_EQ(UnionObjects({left.get(), right.get()}, {})->sub_paths.size(), 2u) << seed;
        // Within one part they may be as narrow as they like.
        const double hair = gap / 2;
        const auto slit = sheet.Polygon({{0, 0},
                                         {50, 0},
                                         {50, 90},
                                         {50 + hair, 90},
                                         {50 + hair, 0},
                                         {100, 0},
                                         {100, 100},
                                         {0, 100}});
        const auto below = sheet.Box(0, 100, 100, 50);
        const auto both = UnionObjects({slit.get(), below.get()}, {});
        ASSERT_EQ(both->sub_paths.size(), 1u);
        EXPECT_GT(FarthestBeside(*both, *sheet.Box(0, 0, 100, 150)), 40) << seed;
    }
}

// An outline that grew by so little is here and there a bit nearer.
TEST(TouchingShapes, KeepTheGapAroundWhatLiesInItsGrownHole) {
    for (unsigned seed = 0; seed < 200; ++seed) {
        Turned sheet(seed);
        const auto card = sheet.Box(-300, -300, 600, 600);
        const CRV_Point place = sheet.At(0, 0);
        const auto plate = MakeBox(place.x, place.y, sheet.Between(20, 200), 100);
        const auto hole = GrownOutline(*plate, {.distance = 0.053 * kMillimetre});
        const auto rest = BooleanOperation(*card, *hole, BooleanOp::Difference, {});
        const auto both = UnionObjects({rest.get(), plate.get()}, {});
        EXPECT_EQ(both->sub_paths.size(), 3u) << seed;
    }
}

TEST(TouchingShapes, LeaveNoLineInsideAResult) {
    const auto is_inside = [](const CRV_VexoObject& object, CRV_Point place) {
        return object.HitTestOutline(place.x / 96, place.y / 96, 0);
    };
    for (unsigned seed = 0; seed < 100; ++seed) {
        Turned sheet(seed), other_sheet(seed + 1000);
        const double width = sheet.Between(50, 150);
        const auto touching = sheet.Box(0, 0, width, 100);
        touching->AppendPathsFrom(*sheet.Box(width, sheet.Between(-40, 40), 100, 80));
        const auto other = other_sheet.Box(-50, -50, other_sheet.Between(60, 200), 120);
        for (const BooleanOp op : {BooleanOp::Union, BooleanOp::Intersection, BooleanOp::Difference,
                                   BooleanOp::ReverseDifference, BooleanOp::Exclusion}) {
            const auto result = BooleanOperation(*touching, *other, op, {});
            for (const auto& sub_path : result->sub_paths) {
                SubPathForEachSegment(
                    *sub_path,
                    [&](CRV_Point from, CRV_Point to) {
                        const CRV_Point way = to - from;
                        const double length = VectorLength(way);
                        if (length < 1) return;
                        const CRV_Point middle = (from + to) * 0.5;
                        const CRV_Point beside = CRV_Point{-way.y, way.x} * (0.02 / length);
                        EXPECT_NE(is_inside(*result, middle + beside),
                                  is_inside(*result, middle - beside))
                            << "sheet " << seed << ", operation " << static_cast<int>(op);
                    },
                    [](const CRV_CubicBezier&) {});
            }
        }
    }
}

TEST(SmoothOutlines, KeepCornersAndStraightSides) {
    for (unsigned seed = 0; seed < 40; ++seed) {
        const Turned sheet(seed);
        const auto box = sheet.Box(0, 0, 9.6, 9.6), letter = sheet.Letter(20, 0, 300, 200);
        const auto both = UnionObjects({box.get(), letter.get()}, {true, 0.2});
        ASSERT_EQ(both->sub_paths.size(), 2u);
        EXPECT_LT(both->CountAnchorNodes(), 12);
        for (const CRV_VexoObject* object : {box.get(), letter.get()}) {
            for (const CRV_VexoPathNode& corner : object->sub_paths[0]->nodes) {
                if (corner.IsControl()) continue;
                double nearest = 1;
                for (const CRV_Point& place : Places(*both))
                    nearest = std::min(nearest, VectorLength(place - corner.Position()));
                EXPECT_LT(nearest, 0.02) << "sheet " << seed;
            }
        }
        EXPECT_LT(FarthestBeside(*box, *both), 0.02);
        EXPECT_LT(FarthestBeside(*letter, *both), 0.22);
    }
}

// As they come from pictures, with small steps around each corner.
TEST(SmoothOutlines, HaveOneNodeAtACorner) {
    constexpr double kTolerance = 0.5, kSide = 100;
    for (unsigned seed = 0; seed < 40; ++seed) {
        Turned sheet(seed);
        std::vector<CRV_Point> steps;
        CRV_Point corner, side{1, 0};
        for (int i = 0; i < 4; ++i) {
            const CRV_Point next{-side.y, side.x};
            steps.push_back(corner - side * sheet.Between(0.1, 0.2));
            steps.push_back(corner + next * sheet.Between(0.02, 0.1));
            steps.push_back(corner + next * sheet.Between(0.12, 0.2));
            corner = corner + next * kSide;
            side = next;
        }
        const auto box = sheet.Polygon(steps);
        const auto simple = SimplifiedOutline(*box, kTolerance);
        EXPECT_EQ(simple->CountAnchorNodes(), 4) << "sheet " << seed;
        EXPECT_LT(FarthestBeside(*box, *simple), kTolerance);
        EXPECT_LT(FarthestBeside(*simple, *box), kTolerance);
    }
}

TEST(SmoothOutlines, OpenLinesStayOpen) {
    CRV_VexoObjectShape wave;
    ObjectMoveTo(wave, 0, 100);
    for (int i = 1; i <= 1000; ++i) wave.PathLineTo(i * 0.5, 100 + 40 * std::sin(i / 100.0));
    wave.pen = {};
    ObjectFinishPaths(wave);
    const auto simple = SimplifiedOutline(wave, 0.2);
    ASSERT_EQ(simple->sub_paths.size(), 1u);
    EXPECT_FALSE(simple->sub_paths[0]->closed);
    EXPECT_LT(simple->CountAnchorNodes(), 12);
    EXPECT_EQ(simple->sub_paths[0]->nodes.back().Position(),
              wave.sub_paths[0]->nodes.back().Position());
    EXPECT_LT(FarthestBeside(*simple, wave), 0.22);
}

TEST(Shadow, SurroundsOnlyWhatIsClosed) {
    CRV_VexoObjectShape arches;
    for (const double x : {0.0, 200.0}) {
        ObjectMoveTo(arches, x, 0);
        arches.PathCurveTo(x, 100, x + 100, 100, x + 100, 0);
    }
    EXPECT_EQ(GrownOutline(arches, {.distance = 5}), nullptr);
    ObjectAddRectangle(arches, {400, 0, 500, 100});
    ObjectFinishPaths(arches);
    const auto grown = GrownOutline(arches, {.distance = 5});
    ASSERT_TRUE(grown);
    ASSERT_EQ(grown->sub_paths.size(), 1u);
    EXPECT_NEAR(SubPathGetBounds(*grown->sub_paths[0]).min_x, 395, 0.5);
}

TEST(Shadow, OfAnEnlargedOutlineIsThatOfALargeOne) {
    EnterPathEngine();
    AutoSimplifyEnabled = true;
    AutoSimplifyThreshold = 0.2;
    constexpr double kTimes = 12;
    const Turned sheet(1);
    const auto drawn_small = sheet.Letter(0, 0, 40, 30);
    const auto drawn_large = drawn_small->Clone(true);
    drawn_small->Scale(kTimes, kTimes);
    drawn_large->Scale(kTimes, kTimes);
    drawn_large->BakeTransform();
    drawn_small->SetShadowSize(1);
    drawn_large->SetShadowSize(kTimes);
    for (CRV_VexoObject* object : {drawn_small.get(), drawn_large.get()})
        object->SetStyle(ObjectStyle::Shadow, true);
    EXPECT_LT(FarthestBeside(*drawn_small, *drawn_large), 0.05 * kMillimetre);
    EXPECT_LT(FarthestBeside(*drawn_large, *drawn_small), 0.05 * kMillimetre);

    // The width goes along with the size, and is the same on all sides.
    drawn_small->Scale(2, 0.5);
    drawn_small->RebuildDecorations();
    const auto bare = drawn_small->Clone(true);
    bare->SetStyle(ObjectStyle::Normal, true);
    for (const CRV_Point& point : PointsAlong(*drawn_small->DisplayedOutline()[0], 20))
        EXPECT_NEAR(DistanceFrom(*bare, point), kTimes * 96 / 20, 0.3);
    AutoSimplifyEnabled = false;
}
