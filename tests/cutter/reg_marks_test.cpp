/*
 * Checks where registration marks are put for each brand of cutter, and how the places at which a
 * machine finds them become an alignment for the cuts. The fixture holds a document with one page
 * and one rectangle, and MarksOf computes the marks for the page as it stands at that moment. So a
 * test first changes settings, sheet or objects, then calls MarksOf, and only then looks at
 * corners, lines or alignment. Places on the page are in inches, the screen has 96 units to the
 * inch, and the aligned machine has 1016 steps to the inch.
 */
#include "cutter/reg_marks.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "cutter/cutter.h"
#include "document/object/object_makers.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/box_index.h"
#include "geometry/engine_object.h"
#include "objects/pictures/image_object.h"
#include "raster/image.h"
#include "tests/cutter/known_brand.h"

namespace {

// The rectangle spans 96 to 288 by 96 to 192 screen units, which is 1 to 3 inches across and 1 to
// 2 inches down. The corners expected of bosskut are worked out from these numbers.
class Marks : public testing::Test {
protected:
    void SetUp() override {
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        document_.current_page = document_.pages.front().get();
        auto box = std::make_unique<CRV_VexoObjectShape>();
        box->PathBeginAt(96, 96);
        for (const auto& [x, y] : {std::pair{288, 96}, {288, 192}, {96, 192}, {96, 96}})
            box->PathLineToDeferred(x, y);
        ObjectFinishPaths(*box);
        PageAddObject(*document_.current_page, std::move(box));
    }
    // The settings are shared by the whole process and outlive the fixture, so they go back to
    // their defaults here. Otherwise the margin of one test would shift the marks of the next.
    void TearDown() override { SetRegMarkSettings({}); }

    // Each call replaces cutter_, so an alignment has to be computed with the cutter of the latest
    // call.
    CRV_VexoRegMarks MarksOf(const char* brand, int model, bool upright) {
        document_.orientation = upright ? MatOrientation::Vertical : MatOrientation::Horizontal;
        cutter_ = std::make_unique<CRV_VexoCutter>(BrandOf(brand));
        cutter_->SetModelIndex(model);
        return {*cutter_, document_, *document_.current_page};
    }

    CRV_VexoDocument document_;
    std::unique_ptr<CRV_VexoCutter> cutter_;
};

// Each mark as its label, its corner, and a # where it is filled.
std::string Describe(const CRV_VexoRegMarks& marks) {
    const CRV_Bounds& corners = marks.GetPrintedMarks().corners;
    std::string text;
    for (const CRV_VexoRegMarks::Mark& mark : marks.GetMarks()) {
        text += mark.label;
        // The corners are compared exactly, without a tolerance: whatever is not at the smallest y
        // counts as bottom, and whatever is not at the smallest x as right.
        text += mark.place.y == corners.min_y ? 't' : 'b';
        text += mark.place.x == corners.min_x ? 'l' : 'r';
        text += mark.lines.empty() ? "# " : " ";
    }
    return text;
}

TEST_F(Marks, AreThoseThatTheMachineFinds) {
    struct Case {
        const char* brand;
        int model;
        const char *lying, *upright;
    };
    // The order within a text is the order of GetMarks, not that of the labels. "2tl 3tr 1bl "
    // means that mark 2 at the top left comes first and mark 1 at the bottom left last. Silhouette
    // marks have no labels, and gcc has no marks at all.
    const Case cases[] = {
        {"silverbullet", 0, "2tl 3tr 1bl ", "1tl 2tr 3br "},
        {"blackcat", 3, "2tl 1tr 4br 3bl ", "3tl 2tr 1br 4bl "},
        {"graphtec", 0, "2tl 1tr 4br 3bl ", "3tl 2tr 1br 4bl "},
        {"silhouette", 0, "tl br bl ", "tl tr bl "},
        {"silhouette_cameo", 1, "tl br bl# ", "tl# tr bl "},
        {"gcc", 0, "", ""},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(Describe(MarksOf(test.brand, test.model, false)), test.lying) << test.brand;
        EXPECT_EQ(Describe(MarksOf(test.brand, test.model, true)), test.upright) << test.brand;
    }
    // Without artwork there is nothing to stand around, so even a brand with four marks gets none.
    PageClearLayers(*document_.current_page);
    EXPECT_TRUE(MarksOf("blackcat", 3, true).GetMarks().empty());
}

TEST_F(Marks, StandAroundTheArtworkAsTheUserWants) {
    // Size and thickness are out of range on purpose: 1 becomes 20 and 9 becomes 0.25, while the
    // 30 and 1 set further down are kept for bosskut.
    SetRegMarkSettings({.margin = 0.5, .size = 1, .thickness = 9, .edges = {1, 0.2, 1, 1}});
    const CRV_VexoRegMarks marks = MarksOf("bosskut", 0, true);
    // The rectangle of 1 to 3 by 1 to 2 inches, grown by the margin of 0.5 on each side.
    EXPECT_EQ(marks.GetPrintedMarks().corners, (CRV_Bounds{0.5, 0.5, 3.5, 2.5}));
    EXPECT_EQ(marks.GetPrintedMarks().size, 20) << "a mark of 1 mm can't be seen";
    EXPECT_EQ(marks.GetPrintedMarks().thickness, 0.25);
    EXPECT_TRUE(marks.AreInside({0.49, 0.49, 3.51, 2.51}));
    // The right side of 3.49 falls short of the marks at 3.5, and one side is enough to fail.
    EXPECT_FALSE(marks.AreInside({0.49, 0.49, 3.49, 2.51}));
    // Silhouette marks keep to the edges of the sheet instead of the artwork. The edge of 0.2 is
    // raised to 0.625, the others stay at 1.
    EXPECT_EQ(MarksOf("silhouette", 0, true).GetPrintedMarks().corners,
              (CRV_Bounds{1, 0.625, 11, 11}));
    // The sheet is now 11 by 8.5 inches. Its right marks stand at 11 - 1 = 10, and its top lies at
    // 12 - 8.5 = 3.5, to which the edge of 0.625 is added.
    ASSERT_TRUE(DocumentSetMaterialSize(document_, 11000, 8500));
    EXPECT_EQ(MarksOf("silhouette", 0, false).GetPrintedMarks().corners,
              (CRV_Bounds{1, 3.5 + 0.625, 10, 11}))
        << "the sheet lies along the bottom";

    SetRegMarkSettings({.size = 30, .thickness = 1});
    struct Case {
        const char* brand;
        double size, thickness, arm;
    };
    // Bosskut takes the size as the user gave it, the other two hold it at 20 and have a thickness
    // of their own. The arm is the length of the first line in millimetres: half the size for
    // bosskut, the whole size for the others.
    for (const auto& [brand, size, thickness, arm] :
         {Case{"bosskut", 30, 1, 15}, {"silhouette", 20, 0.5, 20}, {"graphtec", 20, 0.38, 20}}) {
        const CRV_VexoRegMarks shown = MarksOf(brand, 0, true);
        EXPECT_EQ(shown.GetPrintedMarks().size, size) << brand;
        EXPECT_EQ(shown.GetPrintedMarks().thickness, thickness) << brand;
        const std::vector<CRV_Point>& line = shown.GetMarks().front().lines.front();
        EXPECT_NEAR(std::abs(line[1].x - line[0].x) * 25.4, arm, 1e-9) << brand;
    }
}

TEST_F(Marks, StandAroundAllThatIsOnThePageAsItShows) {
    CRV_VexoPage& page = *document_.current_page;
    const auto corners = [&] { return MarksOf("bosskut", 0, true).GetPrintedMarks().corners; };
    // Marks are computed anew for each side, so every check sees the objects as they are now. The
    // 0.25 is the default margin, as this test sets none.
    const auto expect = [&](const char* what, const CRV_Bounds& box) {
        EXPECT_NEAR(corners().min_x, box.min_x - 0.25, 0.01) << what;
        EXPECT_NEAR(corners().min_y, box.min_y - 0.25, 0.01) << what;
        EXPECT_NEAR(corners().max_x, box.max_x + 0.25, 0.01) << what;
        EXPECT_NEAR(corners().max_y, box.max_y + 0.25, 0.01) << what;
    };
    EnterPathEngine();
    CRV_VexoObject& shape = *page.layers.At(0)->GetObject(0);
    shape.SetShadowLength(0.5);
    shape.SetStyle(ObjectStyle::Shadow, true);
    // The shadow of 0.5 widens the rectangle from 1 to 3 by 1 to 2 to 0.5 to 3.5 by 0.5 to 2.5.
    expect("a broad shadow", {0.5, 0.5, 3.5, 2.5});
    SetPathEngine(nullptr);

    CRV_Image pixels;
    ASSERT_TRUE(pixels.SetPixels(24, 480, 96));
    auto photo = std::make_unique<CRV_VexoObjectImage>();
    ASSERT_TRUE(photo->SaveImageFiles(pixels, false));
    // The photo of 480 by 96 pixels covers 5 by 1 inches, so it now reaches from 0.75 to 5.75 and
    // from 3 to 4. Joined with the shadow, this gives the box below.
    photo->Translate(0.75, 3);
    CRV_VexoLayer& layer = *PageAddObject(page, std::move(photo));
    expect("a photo", {0.5, 0.5, 5.75, 4});
    layer.SetLocked(true);
    shape.SetCutDrawType(CutDrawType::PrintCutCut);
    expect("a photo that is locked, and a shape that is only cut", {0.5, 0.5, 5.75, 4});
    // The marks have to stay where they were printed, so hiding a layer afterwards must not move
    // them.
    layer.SetVisible(false);
    expect("a photo that was hidden after printing", {0.5, 0.5, 5.75, 4});
}

// A sheet that lies turned by 2 degrees, 3 mm aside, and was printed a little too long.
TEST_F(Marks, TellHowTheSheetLies) {
    const auto lies = [](CRV_Point inches) {
        constexpr double kAngle = 2 * std::numbers::pi / 180, kSteps = 1016;
        const CRV_Point sheet{inches.x, inches.y * 1.005};
        return CRV_Point{
            (sheet.x * std::cos(kAngle) - sheet.y * std::sin(kAngle) + 0.118) * kSteps,
            (sheet.x * std::sin(kAngle) + sheet.y * std::cos(kAngle) - 0.118) * kSteps};
    };
    for (const bool upright : {false, true}) {
        const CRV_VexoRegMarks marks = MarksOf("silverbullet", 0, upright);
        std::vector<CRV_VexoRegMarks::Mark> labelled = marks.GetMarks();
        // FromLabelled takes the places in the order of the labels, which GetMarks does not keep:
        // lying, this machine has 2, 3, 1.
        std::ranges::sort(labelled, {}, &CRV_VexoRegMarks::Mark::label);
        std::vector<CRV_Point> places;
        for (const CRV_VexoRegMarks::Mark& mark : labelled) places.push_back(lies(mark.place));
        const auto page =
            marks.ComputeAlignment(*cutter_, CRV_VexoRegMarks::FromLabelled(places, upright));
        ASSERT_TRUE(page);
        // The last place is far outside the marks, where an error in angle or scale would grow.
        // The tolerance is one step, a fortieth of a millimetre.
        for (const CRV_Point place : {CRV_Point{1, 1}, {3, 1}, {2, 2}, {9, 11}}) {
            const CRV_Point cut = cutter_->ScreenToDeviceAligned(place * 96, *page);
            EXPECT_NEAR(cut.x, lies(place).x, 1);
            EXPECT_NEAR(cut.y, lies(place).y, 1);
        }
        // The same mark twice, and two marks taken for each other.
        const auto refuses = [&](std::vector<CRV_Point> wrong) {
            return !marks.ComputeAlignment(*cutter_,
                                           CRV_VexoRegMarks::FromLabelled(wrong, upright));
        };
        EXPECT_TRUE(refuses({places[0], places[0], places[2]}));
        EXPECT_TRUE(refuses({places[2], places[1], places[0]}));
        EXPECT_TRUE(refuses({places[0], places[0], places[0]}));
        // Passing the places on by one keeps their sense of rotation, unlike the exchange of two,
        // so it has to be refused for its distances.
        EXPECT_TRUE(refuses({places[1], places[2], places[0]}));
        // One is missed by 7 mm.
        EXPECT_TRUE(refuses({places[0], places[1], places[2] + CRV_Point{280, 280}}));
    }
}

TEST_F(Marks, MissedByALittleMoveNoCutByMore) {
    constexpr CRV_Point missed{10, 10};  // a quarter of a millimetre each way
    // Long, thin shapes bring two of the marks close together. An angle taken from that short side
    // alone would carry a small miss many times enlarged to the far end of the long one.
    for (const auto& [width, height] : {std::pair{0.5, 9.0}, {9.0, 0.5}, {5.0, 5.2}}) {
        document_.current_page->layers.At(0)->GetObject(0)->SetSize(width, height);
        for (const bool upright : {false, true}) {
            const CRV_VexoRegMarks marks = MarksOf("silverbullet", 0, upright);
            std::vector<CRV_Point> places(3);
            // Label "1" goes to index 0, as FromLabelled expects. The factor 1016 turns inches
            // into steps, so before the miss the sheet lies perfectly.
            for (const CRV_VexoRegMarks::Mark& mark : marks.GetMarks())
                places.at(static_cast<std::size_t>(mark.label[0] - '1')) = mark.place * 1016;
            for (CRV_Point& place : places) {
                place = place + missed;
                const auto page = marks.ComputeAlignment(
                    *cutter_, CRV_VexoRegMarks::FromLabelled(places, upright));
                // Put back at once, so that only one mark is off in each round.
                place = place - missed;
                ASSERT_TRUE(page);
                // Taking the default margin of 0.25 off again gives the box of the artwork, whose
                // corners are the outermost places that are cut.
                const CRV_Bounds box = BoundsGrown(marks.GetPrintedMarks().corners, -0.25);
                for (const double x : {box.min_x, box.max_x}) {
                    for (const double y : {box.min_y, box.max_y}) {
                        const CRV_Point cut =
                            cutter_->ScreenToDeviceAligned({x * 96, y * 96}, *page);
                        // The limit is the length of the miss itself, about 14.1 steps for 10 each
                        // way.
                        EXPECT_LE(VectorLength(cut - CRV_Point{x, y} * 1016), VectorLength(missed));
                    }
                }
            }
        }
    }
}

}  // namespace
