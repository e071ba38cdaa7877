#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <numbers>
#include <random>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/outline/simplify.h"
#include "geometry/boolean_operation.h"
#include "geometry/engine_object.h"
#include "geometry/knife.h"
#include "geometry/lattice.h"
#include "geometry/outline_effects.h"
#include "geometry/overlap_clusters.h"
#include "geometry/path_split.h"
#include "geometry/selection_effects.h"
#include "geometry/weld.h"

namespace {

using ObjectPtr = std::unique_ptr<CRV_VexoObject>;

ObjectPtr Box(double left, double top, double right, double bottom) {
    auto box = std::make_unique<CRV_VexoObjectShape>();
    box->PathReset();
    ObjectAddRectangle(*box, {left, top, right, bottom});
    box->pen = {};
    ObjectFinishPaths(*box);
    return box;
}

ObjectPtr Disc(double x, double y, double radius) {
    auto disc = std::make_unique<CRV_VexoObjectShape>();
    const double k = radius * 0.5522847498;
    ObjectMoveTo(*disc, x - radius, y);
    disc->PathCurveTo(x - radius, y - k, x - k, y - radius, x, y - radius);
    disc->PathCurveTo(x + k, y - radius, x + radius, y - k, x + radius, y);
    disc->PathCurveTo(x + radius, y + k, x + k, y + radius, x, y + radius);
    disc->PathCurveTo(x - k, y + radius, x - radius, y + k, x - radius, y);
    disc->pen = {};
    ObjectFinishPaths(*disc);
    return disc;
}

ObjectPtr Blob(std::mt19937& random) {
    std::uniform_real_distribution<double> place(60, 140), radius(20, 60);
    auto blob = std::make_unique<CRV_VexoObjectShape>();
    const CRV_Point middle{place(random), place(random)};
    constexpr int kCorners = 12;
    for (int i = 0; i <= kCorners; i++) {
        const double angle = 2 * std::numbers::pi * (i % kCorners) / kCorners;
        const double r = i == kCorners ? 0 : radius(random);
        const CRV_Point p{middle.x + r * std::cos(angle), middle.y + r * std::sin(angle)};
        if (i == 0) {
            ObjectMoveTo(*blob, p.x, p.y);
        } else if (i == kCorners) {
            const CRV_VexoPathNode& first = blob->sub_paths.front()->nodes.front();
            blob->PathLineTo(first.x, first.y);
        } else {
            blob->PathLineTo(p.x, p.y);
        }
    }
    blob->pen = {};
    ObjectFinishPaths(*blob);
    return blob;
}

// The area that an object fills by the even-odd rule, whatever way its lines run.
double AreaOf(const CRV_VexoObject& object) {
    constexpr int kLines = 4000;
    CRV_Bounds box = EmptyBounds;
    std::vector<std::vector<CRV_Point>> loops;
    for (const auto& sub_path : object.DisplayedOutline()) {
        if (!sub_path->closed) continue;
        loops.push_back(SubPathFlatten(*sub_path, 0.1, 100));
        for (CRV_Point& p : loops.back()) {
            p = p * 0.01;
            BoundsExtend(box, p.x, p.y);
        }
    }
    if (loops.empty()) return 0;
    double covered = 0;
    std::vector<double> crossings;
    for (int line = 0; line < kLines; line++) {
        const double y = box.min_y + (line + 0.5) / kLines * box.Height();
        crossings.clear();
        for (const auto& loop : loops) {
            for (size_t i = 0; i < loop.size(); i++) {
                const CRV_Point p = loop[i], q = loop[(i + 1) % loop.size()];
                if ((p.y <= y) == (q.y <= y)) continue;
                crossings.push_back(p.x + (y - p.y) * (q.x - p.x) / (q.y - p.y));
            }
        }
        std::ranges::sort(crossings);
        for (size_t i = 0; i + 1 < crossings.size(); i += 2)
            covered += crossings[i + 1] - crossings[i];
    }
    return covered * box.Height() / kLines;
}

double LengthOf(const CRV_VexoObject& object) {
    double length = 0;
    for (const auto& sub_path : object.DisplayedOutline()) {
        SubPathForEachSegment(
            *sub_path,
            [&](CRV_Point a, CRV_Point b) { length += std::hypot(a.x - b.x, a.y - b.y); },
            [&](CRV_CubicBezier curve) { length += BezierLength(curve); });
    }
    return length;
}

TEST(BooleanOperation, AreasAddUp) {
    for (unsigned seed = 0; seed < 40; seed++) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        const ObjectPtr a = Blob(random);
        const ObjectPtr b = seed % 2 ? Blob(random) : Disc(100, 100, 40);
        const auto area = [&](BooleanOp op) { return AreaOf(*BooleanOperation(*a, *b, op, {})); };
        const double both = area(BooleanOp::Intersection);
        const double only_a = AreaOf(*a) - both;
        const double only_b = AreaOf(*b) - both;
        constexpr double kTolerance = 12;  // curves are cut into chords of half a unit
        EXPECT_NEAR(area(BooleanOp::Union), only_a + only_b + both, kTolerance);
        EXPECT_NEAR(area(BooleanOp::Difference), only_a, kTolerance);
        EXPECT_NEAR(area(BooleanOp::ReverseDifference), only_b, kTolerance);
        EXPECT_NEAR(area(BooleanOp::Exclusion), only_a + only_b, kTolerance);
    }
}

TEST(BooleanOperation, LargeShapesThatWereCutByEachOtherTakeNoWait) {
    const ObjectPtr disc = Disc(3000, 3000, 2000), other = Disc(4500, 3300, 2000);
    const ObjectPtr common = BooleanOperation(*disc, *other, BooleanOp::Intersection, {});
    const ObjectPtr rest = BooleanOperation(*disc, *other, BooleanOp::Difference, {});
    const ObjectPtr layers = rest->Clone(true);  // three lie along the edge of the other
    layers->AppendPathsFrom(*common);
    layers->AppendPathsFrom(*other);
    const double whole = AreaOf(*disc), cut_off = AreaOf(*common);
    const struct {
        const ObjectPtr &object, &other;
        BooleanOp op;
        double area;
    } cases[] = {
        {rest, common, BooleanOp::Union, whole},
        {rest, other, BooleanOp::Union, 2 * whole - cut_off},
        {rest, common, BooleanOp::Exclusion, whole},
        {disc, common, BooleanOp::Difference, whole - cut_off},
        {disc, common, BooleanOp::Exclusion, whole - cut_off},
        {layers, common, BooleanOp::Union, 2 * whole - cut_off},
        {layers, rest, BooleanOp::Difference, whole - cut_off},
    };
    std::clock_t time = 0;  // of the processor, which others may keep busy, too
    for (const auto& [object, taken, op, area] : cases) {
        const std::clock_t start = std::clock();
        const ObjectPtr result = BooleanOperation(*object, *taken, op, {});
        time += std::clock() - start;
        EXPECT_EQ(result->sub_paths.size(), 1U);
        EXPECT_NEAR(AreaOf(*result), area, 1e-4 * area);
    }
    constexpr std::clock_t kSeconds = 10;
    EXPECT_LT(time, kSeconds * CLOCKS_PER_SEC);
}

TEST(BooleanOperation, NothingAddsNothing) {
    const ObjectPtr box = Box(0, 0, 50, 50);
    const CRV_VexoObjectShape nothing;
    EXPECT_NEAR(AreaOf(*BooleanOperation(*box, nothing, BooleanOp::Union, {})), 2500, 1);
    CRV_VexoObjectShape empty;
    EXPECT_NEAR(AreaOf(*UnionObjects({box.get(), &empty}, {})), 2500, 1);
    EXPECT_NEAR(AreaOf(*WeldObjects({&empty, box.get()}, {})), 2500, 1);
    EXPECT_EQ(UnionObjects({box.get()}, {}), nullptr);
    EXPECT_EQ(WeldObjects({box.get()}, {}), nullptr);
}

TEST(WeldObjects, JoinsInTheLookOfTheFirst) {
    const ObjectPtr a = Box(0, 0, 50, 50);
    const ObjectPtr b = Box(25, 25, 75, 75);
    const ObjectPtr c = Disc(100, 50, 30);
    a->SetStrokeColor(0x112233);
    a->SetCutDrawType(CutDrawType::Draw);
    for (const bool simplify : {false, true}) {
        const ObjectPtr welded = WeldObjects({a.get(), b.get(), c.get()}, {simplify, 0.2});
        ASSERT_NE(welded, nullptr);
        EXPECT_EQ(welded->sub_paths.size(), 1U);
        const double shared = AreaOf(*BooleanOperation(*b, *c, BooleanOp::Intersection, {}));
        EXPECT_NEAR(AreaOf(*welded), 2500 + 2500 - 625 + AreaOf(*c) - shared, 12);
        EXPECT_EQ(welded->appearance.stroke_color, 0x112233U);
        EXPECT_EQ(welded->appearance.cutdraw_type, CutDrawType::Draw);
    }
}

struct ClipCase {
    const char* name;
    ObjectPtr (*object)();
    double length;
};

class ClipToRectangle : public testing::TestWithParam<ClipCase> {};

TEST_P(ClipToRectangle, KeepsWhatLiesInside) {
    const CRV_Bounds sheet{0, 0, 100, 200};
    const ObjectPtr object = GetParam().object();
    const ObjectPtr clipped = ClipObjectToRectangle(*object, sheet);
    EXPECT_NEAR(LengthOf(*clipped), GetParam().length, 0.05);
    for (const auto& sub_path : clipped->sub_paths) {
        const CRV_Bounds box = SubPathGetBounds(*sub_path);
        EXPECT_GE(box.min_x, sheet.min_x - 1e-6);
        EXPECT_GE(box.min_y, sheet.min_y - 1e-6);
        EXPECT_LE(box.max_x, sheet.max_x + 1e-6);
        EXPECT_LE(box.max_y, sheet.max_y + 1e-6);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Objects, ClipToRectangle,
    testing::Values(
        ClipCase{"inside", [] { return Box(10, 10, 60, 60); }, 200},
        ClipCase{"outside", [] { return Box(210, 10, 260, 60); }, 0},
        ClipCase{"flush_with_the_corner", [] { return Box(0, 0, 50, 50); }, 200},
        ClipCase{"as_large_as_the_sheet", [] { return Box(0, 0, 100, 200); }, 600},
        ClipCase{"over_one_side", [] { return Box(-50, 10, 50, 60); }, 150},
        ClipCase{"over_a_corner", [] { return Box(50, 150, 150, 250); }, 100},
        ClipCase{"around_the_sheet", [] { return Box(-10, -10, 110, 210); }, 0},
        ClipCase{"over_two_sides", [] { return Box(-10, 50, 110, 60); }, 200},
        ClipCase{"half_a_disc", [] { return Disc(100, 100, 50); }, 50 * std::numbers::pi},
        ClipCase{"a_quarter_of_a_disc", [] { return Disc(0, 0, 40); }, 20 * std::numbers::pi},
        ClipCase{"a_disc_that_touches", [] { return Disc(50, 100, 50); }, 100 * std::numbers::pi}),
    [](const auto& info) { return info.param.name; });

TEST(Shadow, GrowsEvenlyAroundTheOutline) {
    EnterPathEngine();
    const double share = 1.0 / 20 * 96;  // internal units for each step of the size
    for (const ShadowType type : {ShadowType::Straight, ShadowType::Rounded, ShadowType::Pointed}) {
        const ObjectPtr box = Box(0, 0, 100, 100);
        box->SetShadowType(type, false);
        box->SetShadowSize(2);
        box->SetStyle(ObjectStyle::Shadow, true);
        ASSERT_NE(box->decorations.shadow_outline, nullptr);
        const double d = 2 * share;
        const double corners = type == ShadowType::Straight  ? 2 * d * d
                               : type == ShadowType::Rounded ? std::numbers::pi * d * d
                                                             : 4 * d * d;
        EXPECT_NEAR(AreaOf(*box), 100 * 100 + 400 * d + corners, 0.01 * d * d * 4 + 30);
    }
}

TEST(Shadow, SurroundsNoMereLineAndIsAsWideAsItIsAskedFor) {
    EnterPathEngine();
    const ObjectPtr shape = Box(0, 0, 96, 96);
    const auto add = [&](std::initializer_list<double> line) {
        ObjectMoveTo(*shape, 400, 10);
        for (const double x : line) shape->PathLineTo(x, 10);
        shape->pen = {};
    };
    add({500});
    add({480, 400});  // there and back
    add({400.5, 400});
    ObjectFinishPaths(*shape);
    shape->SetStyle(ObjectStyle::Shadow, true);
    shape->UpdateGeometry();
    const auto width_of = [&](std::size_t line) {
        return SubPathGetBounds(*shape->DisplayedOutline()[line]).Width() / 96;
    };
    ASSERT_EQ(shape->DisplayedOutline().size(), 3U) << "lines stay beside the shadow, specks don't";
    EXPECT_NEAR(width_of(0), 1.1, 0.01);
    EXPECT_NEAR(width_of(1), 100 / 96.0, 0.01);
    EXPECT_NEAR(width_of(2), 80 / 96.0, 0.01);
    shape->Scale(3, 3);
    shape->SetShadowLength(0.5);
    EXPECT_NEAR(width_of(0), 4, 0.01);
}

TEST(Shadow, OneInsideTellsTheSizeAlsoWhereTheShapeHasMoved) {
    EnterPathEngine();
    const ObjectPtr box = Box(0, 0, 96, 96);
    box->SetShadowLength(-0.2);
    box->Translate(1, 0, TransformOnly);
    box->SetStyle(ObjectStyle::Shadow, true);
    EXPECT_NEAR(box->GetWidth(), 0.6, 0.01);
}

TEST(Simplify, LeavesFewerNodesOnTheSameOutline) {
    CRV_VexoObjectShape ring;
    for (int i = 0; i <= 720; i++) {
        const double angle = i * std::numbers::pi / 360;
        const CRV_Point p{100 + 50 * std::cos(angle), 100 + 50 * std::sin(angle)};
        i ? ring.PathLineTo(p.x, p.y) : ObjectMoveTo(ring, p.x, p.y);
    }
    ring.pen = {};
    ObjectFinishPaths(ring);
    const ObjectPtr simple = SimplifiedOutline(ring, 0.2);
    ASSERT_EQ(simple->sub_paths.size(), 1U);
    EXPECT_LT(simple->CountAnchorNodes(), 20);
    EXPECT_LT(SimplifiedOutline(ring, 0)->CountAnchorNodes(), 100) << "as finely as makes sense";
    for (const CRV_Point& p : SubPathFlatten(*simple->sub_paths.front(), 1, 1)) {
        EXPECT_NEAR(std::hypot(p.x - 100, p.y - 100), 50, 0.3);
    }

    EnterPathEngine();
    ring.SetStyle(ObjectStyle::Shadow, true);
    const double width = ring.GetWidth();
    SimplifyRunOnObjects({&ring}, 0.2);
    EXPECT_LT(ring.sub_paths.front()->nodes.size(), 60U) << "what is stored, not the shadow";
    EXPECT_NEAR(ring.GetWidth(), width, 0.01);
}

TEST(Lattice, StripsCoverTheirShareOfTheObject) {
    const ObjectPtr box = Box(100, 100, 484, 484);
    CRV_VexoLatticeSettings settings;
    for (const double angle : {0.0, 30.0}) {
        for (const double turn : {0.0, 20.0}) {
            for (const int directions : {1, 2, 3}) {
                settings.a = angle;
                settings.r = turn;
                settings.horizontal = directions & 1;
                settings.vertical = directions & 2;
                const ObjectPtr lattice = LatticeApplyToObject(settings, *box);
                ASSERT_NE(lattice, nullptr);
                const double share = directions == 3 ? 1 - 0.75 * 0.75 : 0.25;
                EXPECT_NEAR(AreaOf(*lattice) / (384 * 384), share, 0.03)
                    << angle << ", " << turn << ", " << directions;
            }
        }
    }
    settings.i = true;
    const ObjectPtr outside = LatticeApplyToObject(settings, *box);
    ASSERT_NE(outside, nullptr);
    EXPECT_NEAR(AreaOf(*BooleanOperation(*outside, *box, BooleanOp::Intersection, {})), 0, 1);
    settings.i = false;
    settings.horizontal = false;
    settings.g = 0;
    const ObjectPtr full = LatticeApplyToObject(settings, *box);
    EXPECT_EQ(full->sub_paths.size(), 1U) << "strips without a gap are no strips";
    settings.i = true;
    EXPECT_EQ(LatticeApplyToObject(settings, *box)->sub_paths.size(), 2U) << "nor outside";
    settings.w = 0;
    EXPECT_EQ(LatticeApplyToObject(settings, *box), nullptr);
    settings.w = 0.1;
    settings.vertical = settings.horizontal = false;
    EXPECT_EQ(LatticeApplyToObject(settings, *box), nullptr);
}

// What strips leave of two far corners are nearly all strips of the box between them.
TEST(Lattice, TurnedStripsReachTheEndsOfALongObject) {
    const ObjectPtr box = Box(100, 100, 1000, 220);
    const ObjectPtr corners = Box(100, 100, 101, 101);
    corners->AppendPathsFrom(*Box(999, 219, 1000, 220));
    ObjectFinishPaths(*corners);
    CRV_VexoLatticeSettings settings;
    for (const auto& [angle, turn] : {std::pair{30, 0}, {0, 20}, {60, -45}, {85, 90}}) {
        for (const int directions : {1, 2, 3}) {
            settings.a = angle;
            settings.r = turn;
            settings.horizontal = directions & 1;
            settings.vertical = directions & 2;
            settings.i = true;
            const ObjectPtr all = LatticeApplyToObject(settings, *corners);
            settings.i = false;
            const ObjectPtr lattice = LatticeApplyToObject(settings, *box);
            const ObjectPtr inside = BooleanOperation(*all, *box, BooleanOp::Intersection, {});
            EXPECT_NEAR(AreaOf(*BooleanOperation(*inside, *lattice, BooleanOp::Exclusion, {})), 0,
                        3)
                << angle << ", " << turn << ", " << directions;
        }
    }
}

TEST(Lattice, LiesTheSameWhateverTheLastDigitsOfTheSize) {
    CRV_VexoLatticeSettings settings;
    settings.w = settings.g = 0.125;
    settings.a = settings.r = 0;
    settings.horizontal = settings.vertical = true;
    constexpr double kDigit = 1e-9;
    const ObjectPtr exact = LatticeApplyToObject(settings, *Box(0, 0, 192, 96));
    for (const double digit : {-kDigit, kDigit}) {
        const ObjectPtr near = LatticeApplyToObject(settings, *Box(0, 0, 192 + digit, 96 + digit));
        EXPECT_NEAR(AreaOf(*BooleanOperation(*exact, *near, BooleanOp::Exclusion, {})), 0, 1);
    }
}

// The strips are always those that would be cut now, but they are cut only when they change.
TEST(Lattice, IsCutAnewWhenItsObjectHasChanged) {
    EnterPathEngine();
    const ObjectPtr object = Disc(300, 300, 150);
    const ObjectPtr corner = Box(400, 400, 500, 480);
    object->AppendPathsFrom(*corner);
    ObjectFinishPaths(*object);
    CRV_VexoLatticeSettings settings;
    ASSERT_TRUE(object->SetLatticeSettings(&settings, true));
    const CRV_VexoLineStyle dashes(std::array{20.0, 12.0}, true);
    const auto move_nodes = [&](std::size_t first) {
        auto& nodes = object->sub_paths.back()->nodes;
        for (std::size_t i = first; i < nodes.size(); ++i)
            nodes[i].MoveTo(nodes[i].Position() + CRV_Point{7, 3});
    };
    const struct {
        const char* what;
        std::function<void()> change;
        bool cuts = true;
    } cases[] = {
        {"nothing", [] {}, false},
        {"moved", [&] { object->Translate(0.3, 1.7); }, false},
        {"another line", [&] { object->SetStrokeColor(0x123456); }, false},
        {"dashes", [&] { object->SetDashPattern(&dashes); }, false},
        {"enlarged", [&] { object->Scale(1.5, 1.2); }},
        {"mirrored", [&] { object->FlipHorizontal(); }},
        {"turned", [&] { object->RotateBy(35); }},
        {"turned there and back", [&] { object->RotateBy(5), object->RotateBy(-5); }, false},
        {"made of its nodes", [&] { object->BakeTransform(); }},
        {"a part pulled aside", [&] { move_nodes(0); }},
        {"a corner pulled", [&] { move_nodes(3); }},
        {"broader strips", [&] { settings.w *= 2, object->SetLatticeSettings(&settings, true); }},
        {"without a part", [&] { object->sub_paths.pop_back(); }},
        {"all nodes pulled", [&] { move_nodes(0); }},
    };
    for (const auto& [what, change, cuts] : cases) {
        SCOPED_TRACE(what);
        object->decorations.lattice_object->name = "as before";
        change();
        object->RebuildDecorations();
        const CRV_VexoObject& lattice = *object->decorations.lattice_object;
        EXPECT_EQ(lattice.name != "as before", cuts);
        EXPECT_EQ(lattice.appearance.stroke_color, object->appearance.stroke_color);
        EXPECT_FALSE(lattice.HasDashPattern());
        const ObjectPtr bare = ObjectCopyAsItLies(*object);
        bare->decorations.lattice_object.reset();
        const ObjectPtr wanted = LatticeApplyToObject(settings, *bare);
        EXPECT_LT(AreaOf(*BooleanOperation(lattice, *wanted, BooleanOp::Exclusion, {})), 40);
        EXPECT_GT(AreaOf(*wanted), 5000);
    }
    SetPathEngine(nullptr);
}

TEST(OverlapClusters, ChainsHangTogether) {
    // The last two were placed side by side, and computed to the last digit.
    const ObjectPtr a = Box(0, 0, 10, 10), b = Box(9, 0, 20, 10), c = Box(20 + 1e-13, 0, 30, 10);
    const ObjectPtr far = Box(100, 100, 110, 110);
    const auto clusters = ClusterOverlappingObjects({a.get(), c.get(), far.get(), b.get()});
    ASSERT_EQ(clusters.size(), 2U);
    std::vector<size_t> sizes{clusters[0].objects.size(), clusters[1].objects.size()};
    std::ranges::sort(sizes);
    EXPECT_EQ(sizes, (std::vector<size_t>{1, 3}));
}

TEST(PathSplit, CutsAClosedOutlineAtTwoNodes) {
    const ObjectPtr box = Box(0, 0, 10, 10);
    box->name = "Star";
    SplitPath parts;
    EXPECT_EQ(SplitPathAtSelectedNodes(box.get(), parts), PathSplitResult::TooFewNodes);
    auto& nodes = box->sub_paths.front()->nodes;
    nodes[1].selected = true;
    EXPECT_EQ(SplitPathAtSelectedNodes(box.get(), parts), PathSplitResult::TooFewNodes);
    nodes[2].selected = true;
    EXPECT_EQ(SplitPathAtSelectedNodes(box.get(), parts), PathSplitResult::TooShort)
        << "one side alone";
    nodes[2].selected = false;
    nodes[3].selected = true;
    ASSERT_EQ(SplitPathAtSelectedNodes(box.get(), parts), PathSplitResult::Done);
    EXPECT_EQ(parts.between->sub_paths.size(), 1U);
    EXPECT_EQ(parts.outer->sub_paths.size(), 1U) << "around the first node, too";
    EXPECT_NEAR(LengthOf(*parts.between), 20, 1e-9);
    EXPECT_NEAR(LengthOf(*parts.outer), 20, 1e-9);
    EXPECT_EQ(parts.outer->name, "Star (Split 1)");
    nodes[2].selected = true;
    EXPECT_EQ(SplitPathAtSelectedNodes(box.get(), parts), PathSplitResult::TooManyNodes);
    nodes[1].selected = nodes[2].selected = false;
    nodes[4].selected = true;
    EXPECT_EQ(SplitPathAtSelectedNodes(box.get(), parts), PathSplitResult::TooShort)
        << "the end of the last side, where the first one begins";
}

TEST(SelectionEffects, ABlackoutShadowOfOneRingHasNoHole) {
    EnterPathEngine();
    const ObjectPtr ring = Box(0, 0, 96, 96), hole = Box(30, 30, 60, 60);
    ring->AppendPathsFrom(*hole);
    ObjectFinishPaths(*ring);
    CRV_VexoSelection selection;
    selection.keep_flags = true;
    SelectionAdd(selection, *ring);
    const ObjectPtr shadow = SelectionBuildShadow(selection, 1, {true, {}});
    ASSERT_NE(shadow, nullptr);
    EXPECT_EQ(shadow->DisplayedOutline().size(), 1U);
    EXPECT_EQ(SelectionBuildShadow(selection, 1, {})->DisplayedOutline().size(), 2U);
}

TEST(SelectionEffects, TheEdgeAroundASeamIsCutWhole) {
    EnterPathEngine();
    const double lengths[] = {4, 4};
    const CRV_VexoLineStyle dashes(lengths);
    for (const auto& [seam_type, edge_type] :
         {std::pair{CutDrawType::Draw, CutDrawType::Cut},
          {CutDrawType::PrintCutCut, CutDrawType::PrintCutCut}}) {
        const ObjectPtr seam = Box(0, 0, 96, 96);
        seam->SetCutDrawType(seam_type);
        seam->SetDashPattern(&dashes);
        CRV_VexoSelection selection;
        selection.keep_flags = true;
        SelectionAdd(selection, *seam);
        for (const double size : {1, -1}) {
            const ObjectPtr edge = SelectionBuildShadow(selection, size, {});
            ASSERT_NE(edge, nullptr);
            EXPECT_EQ(edge->appearance.cutdraw_type, edge_type);
            EXPECT_FALSE(edge->HasDashPattern());
        }
    }
}

TEST(SelectionEffects, ShadowAndCopiesOfTheSelection) {
    EnterPathEngine();
    const ObjectPtr a = Box(0, 0, 96, 96), b = Box(48, 0, 144, 96);
    CRV_VexoSelection selection;
    selection.keep_flags = true;
    std::vector<ObjectPtr> copies;
    EXPECT_EQ(SelectionBuildShadow(selection, 1, {}), nullptr);
    EXPECT_FALSE(SelectionDuplicateGrid(selection, copies, {}));

    SelectionAdd(selection, *a);
    SelectionAdd(selection, *b);
    const ObjectPtr shadow = SelectionBuildShadow(selection, 1, {});
    ASSERT_NE(shadow, nullptr);
    const double d = 96 / 20.0;
    EXPECT_NEAR(AreaOf(*shadow), (144 + 2 * d) * (96 + 2 * d), 40);
    EXPECT_EQ(shadow->appearance.fill_color, 0x888888U);

    CRV_VexoObjectShape line;
    ObjectMoveTo(line, 0, 0);
    line.PathLineTo(50, 50);
    CRV_VexoSelection lines;
    lines.keep_flags = true;
    SelectionAdd(lines, line);
    CRV_VexoObjectGroup empty;
    SelectionAdd(lines, empty);
    EXPECT_EQ(SelectionBuildShadow(lines, 1, {}), nullptr) << "the line itself is no shadow";

    ASSERT_TRUE(SelectionDuplicateGrid(selection, copies, {2, 3, 0.5, 0.25, false}));
    ASSERT_EQ(copies.size(), 12U);
    EXPECT_NEAR(copies.back()->GetX(), 0.5 + 2 * 2.0, 1e-6);
    EXPECT_NEAR(copies.back()->GetY(), 1.25, 1e-6);
    copies.clear();
    ASSERT_TRUE(SelectionDuplicateGrid(selection, copies, {1, 2, 0, 0, true}));
    ASSERT_EQ(copies.size(), 1U);
    EXPECT_EQ(copies.front()->children.size(), 4);
}

}  // namespace
