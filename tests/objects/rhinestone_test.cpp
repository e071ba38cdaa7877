#include "objects/stones/rhinestone_object.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>

#include "document/object/draw_flags.h"
#include "document/outline/path_editing.h"
#include "document/page/page_commands.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/stones/stone_layout.h"
#include "objects/stones/svg_shape_library.h"
#include "tests/document/page_checks.h"
#include "tests/objects/picture_test.h"

namespace {

using ::testing::AllOf, ::testing::DoubleNear, ::testing::Each, ::testing::SizeIs;

class Rhinestones : public PictureTest {
protected:
    Rhinestones() {
        if (CRV_VexoSvgShapeLibrary* const library = CreateSvgShapeLibrary()) {
            for (const char* const name : {"b.SVG", "a.svg", "c.txt", "broken.svg"})
                EXPECT_TRUE(FileCreateEmpty(In(name)));
            SvgShapeLibraryLoadFolder(*library, folder_, ReadStone);
            EXPECT_EQ(library->entries.size(), 2u);
        }
        settings_.stone = SvgShapeLibraryFindByName(*GetSvgShapeLibrary(), "a.svg");
        EXPECT_TRUE(settings_.stone);
    }

    // A round stone of one shape.
    static std::unique_ptr<CRV_VexoObject> ReadStone(const std::string& path) {
        if (PathGetFileName(path) == "broken.svg") return nullptr;
        auto drawing = std::make_unique<CRV_VexoObjectGroup>();
        auto stone = std::make_unique<CRV_VexoObjectShape>();
        ObjectAddCircle(*stone, {0, 0, 20, 20});
        ObjectFinishPaths(*stone);
        stone->SetFillColor(0);
        drawing->AddChild(std::move(stone));
        return drawing;
    }

    // A star with a round hole, so that corners and curves are met.
    CRV_VexoObject& AddStar() {
        auto star = std::make_unique<CRV_VexoObjectShape>();
        for (int i = 0; i <= 10; ++i) {
            const double angle = i * M_PI / 5, reach = i % 2 ? 120 : 300;
            const double x = 400 + reach * std::sin(angle), y = 400 - reach * std::cos(angle);
            if (i == 0)
                ObjectMoveTo(*star, x, y);
            else
                star->PathLineTo(x, y);
        }
        ObjectAddCircle(*star, {340, 340, 460, 460});
        ObjectFinishPaths(*star);
        star->SetStrokeType(StrokeType::None);
        CRV_VexoObject& placed = *star;
        PageAddObject(*document.current_page, std::move(star));
        return placed;
    }

    CRV_VexoRhinestoneSettings settings_;
};

double DistanceTo(const SubPathList& outline, CRV_Point point) {
    double nearest = 1e9;
    for (const auto& sub_path : outline) {
        const std::vector<CRV_Point> line = SubPathFlatten(*sub_path, 0.2, 1);
        for (std::size_t i = 1; i < line.size(); ++i)
            nearest = std::min(nearest, PointSegmentDistance(line[i - 1], line[i], point));
    }
    return nearest;
}

TEST_F(Rhinestones, LieApartOnTheOutlineOrInside) {
    const CRV_VexoObject& star = AddStar();
    for (const bool fill : {false, true}) {
        for (const auto& [size, spacing] :
             {std::pair{1.5, 2.0}, {1.5, 0.0}, {3.0, -4.0}, {0.0, 2.0}, {std::nan(""), 5.0}}) {
            settings_.size = size;
            settings_.spacing = spacing;
            const StoneSpacing apart = StoneSpacingOf(settings_);
            const auto stones =
                fill ? StonesInside(star.sub_paths, apart) : StonesAlong(star.sub_paths, apart);
            ASSERT_GE(stones.size(), 1u);
            for (std::size_t i = 0; i < stones.size(); i += 7) {
                const CRV_Point& stone = stones[i];
                if (fill)
                    EXPECT_TRUE(HitTestNodeRange(stone.x / 96, stone.y / 96, *star.sub_paths[0]) &&
                                VectorLength(stone - CRV_Point{400, 400}) > 59.9);
                else
                    EXPECT_LT(DistanceTo(star.sub_paths, stone), 0.05);
                // At the star's corners, and beside the hole, half of the gap is left at least.
                const double least = fill ? apart.pitch : apart.radius + apart.pitch / 2;
                for (const CRV_Point& other : stones) {
                    if (&other == &stone) continue;
                    ASSERT_GT(VectorLength(other - stone), least * 0.9999);
                }
            }
        }
    }
}

// Leather tears between holes that stand nearer than they should.
TEST_F(Rhinestones, StandAsFarApartAsTypedAndShareOutTheRestOfAClosedLine) {
    constexpr double kMillimetre = 96 / 25.4;
    const auto gaps_along = [&](const CRV_VexoObject& line) {
        const auto stones = StonesAlong(line.sub_paths, StoneSpacingOf(settings_));
        std::vector<double> gaps;
        for (std::size_t i = 1; i < stones.size(); ++i)
            gaps.push_back(VectorLength(stones[i] - stones[i - 1]) / kMillimetre);
        if (line.sub_paths.front()->closed)
            gaps.push_back(VectorLength(stones.back() - stones.front()) / kMillimetre);
        return gaps;
    };
    for (const auto& [size, spacing] : {std::pair{1.0, 6.0}, {1.5, 1.0}, {2.0, 0.0}}) {
        settings_.size = size;
        settings_.spacing = spacing;
        const double typed = size + spacing / 2;
        for (const double turned : {0.0, 0.7, 1.5}) {
            CRV_VexoObjectShape line;
            ObjectMoveTo(line, 100, 100);
            line.PathLineTo(100 + 40 * kMillimetre * std::cos(turned),
                            100 + 40 * kMillimetre * std::sin(turned));
            ObjectFinishPaths(line);
            EXPECT_THAT(gaps_along(line),
                        AllOf(SizeIs(std::lround(40 / typed)), Each(DoubleNear(typed, 0.001))));
        }
        for (double width = 8; width < 90; width += 0.7) {
            const CRV_Bounds box{100, 100, 100 + width * kMillimetre, 100 + 30 * kMillimetre};
            CRV_VexoObjectShape ellipse, card;
            ObjectAddCircle(ellipse, box);
            ObjectAddRectangle(card, box);
            for (CRV_VexoObjectShape* const shape : {&ellipse, &card}) {
                ObjectFinishPaths(*shape);
                const std::vector<double> gaps = gaps_along(*shape);
                EXPECT_GT(gaps.front(), typed * 0.9999);
                EXPECT_LT(gaps.front(), typed * 1.2);
                EXPECT_THAT(gaps, Each(DoubleNear(gaps.front(), 0.05))) << width;
            }
        }
    }
}

TEST_F(Rhinestones, ALineThatBeginsBesideAnotherStoneBeginsALittleLater) {
    CRV_VexoObjectShape lines;
    for (const CRV_Point end : {CRV_Point{300, 100}, {108, 106.5}}) {
        ObjectMoveTo(lines, 100, end.y);
        lines.PathLineTo(end.x, end.y);
    }
    ObjectFinishPaths(lines);
    const auto stones = StonesAlong(lines.sub_paths, StoneSpacingOf(settings_));
    EXPECT_EQ(std::ranges::count(stones, 106.5, &CRV_Point::y), 1);
}

TEST_F(Rhinestones, WithoutSpacingEveryRowIsFull) {
    settings_.spacing = 0;
    const CRV_VexoObject& box = AddBox(*document.current_page, 1, 1, 1, 1);
    const auto stones = StonesInside(box.sub_paths, StoneSpacingOf(settings_));
    EXPECT_EQ(stones.size(), 17u * 17u);  // 25.4 mm by 1.5 mm, and one at the start

    auto line = std::make_unique<CRV_VexoObjectShape>();
    ObjectMoveTo(*line, 0, 0);
    line->PathLineTo(500, 500);
    ObjectFinishPaths(*line);
    EXPECT_TRUE(StonesInside(line->sub_paths, StoneSpacingOf(settings_)).empty());
}

TEST_F(Rhinestones, AHugeOutlineEndsSoon) {
    auto line = std::make_unique<CRV_VexoObjectShape>();
    ObjectAddRectangle(*line, {0, 0, 1e12, 1e12});
    ObjectAddRectangle(*line, {1e11, 1e11, 9e11, 9e11});
    ObjectFinishPaths(*line);
    EXPECT_LE(StonesAlong(line->sub_paths, StoneSpacingOf(settings_)).size(), 100'000u);
    EXPECT_LE(StonesInside(line->sub_paths, StoneSpacingOf(settings_)).size(), 100'000u);
}

TEST_F(Rhinestones, AreCutAndComeBackFromAProject) {
    CRV_VexoObject& star = AddStar();
    settings_.color = kRed;
    ASSERT_TRUE(star.SetRhinestoneSettings(&settings_, true));
    const std::size_t count = ObjectClassifyCutPaths(star)->size();
    EXPECT_GT(count, 50u);
    const auto text_of = [&] { return WritePage(*document.current_page); };
    const CRV_VexoObject* const first = Leaves(*document.current_page).front();
    const CRV_Bounds bounds = first->decorations.rhinestone_object->bounds;
    ASSERT_TRUE(OpenBytes(Save()));
    const std::string text = text_of();
    EXPECT_NE(text.find("<rhinestone name=\"a.svg\" sizemm=\"1.5\""), std::string::npos) << text;
    CRV_VexoObject& read = *Leaves(*document.current_page).front();
    EXPECT_EQ(ObjectClassifyCutPaths(read)->size(), count);
    EXPECT_NEAR(read.decorations.rhinestone_object->bounds.min_x, bounds.min_x, 0.01);

    // Without a shape they are holes all the same.
    settings_.stone = nullptr;
    read.SetRhinestoneSettings(&settings_, true);
    ASSERT_TRUE(OpenBytes(Save()));
    CRV_VexoObject& holes = *Leaves(*document.current_page).front();
    EXPECT_EQ(ObjectClassifyCutPaths(holes)->size(), count);
    EXPECT_EQ(text_of().find("name=\"a.svg\""), std::string::npos);
}

// Everything that a page can be adorned with, turned and enlarged, comes back from a file.
TEST_F(Rhinestones, AnAdornedPageComesBackAsItWas) {
    CRV_VexoPatternFill fill;
    ASSERT_TRUE(PatternFillSetSourceFile(fill, PngFile(200, 100)));
    fill.rotate = 13.7;
    fill.mirror_v = true;
    CRV_VexoObject& filled = AddBox(*document.current_page, 1.234567, 1.1, 3.456789, 2.2);
    filled.SetFillType(FillType::Pattern);
    filled.SetPatternFill(&fill);
    CRV_VexoObjectImage& photo = Place(PngFile(333, 222));
    photo.SetSize(2.345678, 1.234567);
    photo.SetPosition(6.543217, 3.141593);
    photo.SetRotationCenter(7, 4);
    photo.RotateBy(17.3);
    CRV_VexoObject& star = AddStar();
    star.Scale(0.8123, 0.8123);
    star.SetPosition(1.57, 5.4321);
    ASSERT_TRUE(star.SetRhinestoneSettings(&settings_, true));

    const PagePicture drawn(document, 300);
    ASSERT_TRUE(OpenBytes(Save()));
    const PagePicture opened(document, 300);
    ASSERT_TRUE(OpenBytes(Save()));
    const PagePicture again(document, 300);
    // Files round numbers, which edges show by a few levels once.
    int most = 0, differing = 0;
    for (double y = 0.5 / 300; y < 12; y += 1.0 / 300) {
        for (double x = 0.5 / 300; x < 12; x += 1.0 / 300) {
            const ObjectColor first = drawn.At(x, y), second = opened.At(x, y);
            for (int shift = 0; shift < 24; shift += 8)
                most = std::max(most, std::abs(static_cast<int>(first >> shift & 0xFF) -
                                               static_cast<int>(second >> shift & 0xFF)));
            differing += second != again.At(x, y);
        }
    }
    EXPECT_LE(most, 16);
    EXPECT_EQ(differing, 0);
}

TEST_F(Rhinestones, AreLaidAnewForTheSlightestChangeOfTheirColour) {
    CRV_VexoObject& star = AddStar();
    settings_.color = 0xABCDEF;
    star.SetRhinestoneSettings(&settings_, true);
    for (const bool changes : {false, true}) {
        star.decorations.rhinestone_object->name = "as before";
        settings_.color += changes;
        star.SetRhinestoneSettings(&settings_, true);
        EXPECT_NE(star.decorations.rhinestone_object->name == "as before", changes);
    }
}

TEST_F(Rhinestones, ASingleStoneIsTintedAndFollowsItsSize) {
    CRV_VexoObject& box = AddBox(*document.current_page, 2, 2, 2, 2);
    settings_.color = 0x0000FE;
    settings_.size = 10;
    box.SetRhinestoneSettings(&settings_, true);
    std::vector<std::unique_ptr<CRV_VexoObject>> stones;
    box.ExpandToObjects(stones);
    ASSERT_GT(stones.size(), 4u);
    PageClearLayers(*document.current_page);
    CRV_VexoObject& stone = *stones.front();
    PageAddObject(*document.current_page, std::move(stones.front()));
    EXPECT_NEAR(stone.GetWidth(), 10 / 25.4, 1e-6);

    CRV_DrawSurface surface;
    ASSERT_TRUE(DrawSurfaceCreate(surface, 400, 400, DrawSurfaceKind::Window));
    DrawSurfaceClear(surface, kWhite);
    stone.Draw(surface, DrawFlags::Fill | DrawFlags::Stroke);
    const CRV_Point centre = stone.GetCenter() * 96;
    EXPECT_EQ(PixelAt(surface, static_cast<int>(centre.x), static_cast<int>(centre.y)), 0x00007Fu);

    stone.SetSize(0.1, 0.1);
    stone.SetRotationCenter(1, 1);
    for (int i = 0; i < 8; ++i) {
        stone.RotateBy(45);
        stone.RebuildDecorations();
    }
    EXPECT_NEAR(stone.GetRhinestoneSettings()->size, 2.54, 1e-6);
    const CRV_VexoLatticeSettings strips;
    stone.SetLatticeSettings(&strips, true);
    EXPECT_FALSE(stone.decorations.lattice_settings) << "it would be gone from the saved project";
    ASSERT_TRUE(OpenBytes(Save()));
    const CRV_VexoObject& read = *Leaves(*document.current_page).front();
    EXPECT_EQ(read.kind, ObjectKind::Rhinestone);
    EXPECT_NEAR(read.GetWidth(), 0.1, 1e-4);
}

}  // namespace
