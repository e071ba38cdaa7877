#include "cutter/alike_clusters.h"

#include <gtest/gtest.h>

#include <random>

#include "cutter/cut_plan.h"
#include "cutter/cutter_catalogue.h"
#include "document/object/letters.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page.h"
#include "document/project/cutter_link.h"
#include "document/project/document.h"
#include "tests/workspace/mat_look.h"

// Drawings of several colors with Weld.
namespace {

constexpr ObjectColor kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000;

class Sticker : public testing::Test {
protected:
    Sticker() {
        CreateCutterLists();
        ClearPage();
    }

    void ClearPage() {
        DocumentStartPagesAnew(document_);
        document_.current_page = &DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
    }

    CRV_VexoObject& Add(const std::vector<CRV_Bounds>& boxes, ObjectColor color,
                        bool rounded = false) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathReset();
        for (const CRV_Bounds& box : boxes)
            rounded ? ObjectAddEllipse(*shape, box) : ObjectAddRectangle(*shape, box);
        ObjectFinishPaths(*shape);
        shape->SetFillColor(color);
        shape->SetStrokeType(StrokeType::None);
        shape->library = "Arial";  // as the outline of a letter, which may become one with others
        CRV_VexoObject& added = *shape;
        PageAddObject(*document_.current_page, std::move(shape));
        return added;
    }

    // The objects that are drawn, by their colors.
    [[nodiscard]] std::vector<ObjectColor> DrawnColors(bool keep_colors = true) {
        const std::vector<CRV_VexoObject*> objects =
            PageCollectPrintObjects(*document_.current_page);
        for (CRV_VexoObject* const object : objects) object->SetWeld(true);
        std::vector<ObjectColor> colors;
        GetCutterLink().ForEachPrepared(objects, keep_colors, [&](CRV_VexoObject& object) {
            colors.push_back(object.appearance.fill_color);
        });
        return colors;
    }

    CRV_VexoDocument document_;
};

}  // namespace

TEST_F(Sticker, LooksOnPaperAsWithoutWeld) {
    for (unsigned seed = 0; seed < 60; ++seed) {
        std::mt19937 random(seed);
        const auto number = [&](int most) { return static_cast<double>(random() % most); };
        ClearPage();
        for (int i = 0; i < 14; ++i) {
            const double x = number(500), y = number(500), size = 60 + number(200);
            const CRV_Bounds box{x, y, x + size, y + size};
            const CRV_Bounds hole{x + 20, y + 20, x + size - 20, y + size - 20};
            const ObjectColor color = std::array{kRed, kGreen, kBlue}[random() % 3];
            const bool has_hole = random() % 3 == 0, rounded = random() % 2 == 0;
            Add(has_hole ? std::vector{box, hole} : std::vector{box}, color, rounded);
        }
        const MatPicture plain = DrawOnPaper(document_);
        for (CRV_VexoObject* const object : PageCollectPrintObjects(*document_.current_page))
            object->SetWeld(true);
        const auto place = plain.FindDifference(DrawOnPaper(document_));
        EXPECT_FALSE(place) << "seed " << seed << " at " << place->x << "," << place->y;
    }
}

TEST_F(Sticker, JoinsWhatLooksAlikeUnlessOthersLieBetween) {
    // The green one lies between the red ones, but on neither of them; the blue one on both.
    Add({{0, 0, 100, 100}}, kRed);
    Add({{110, 0, 150, 40}}, kGreen);
    Add({{50, 50, 150, 150}}, kRed);
    EXPECT_EQ(DrawnColors(), (std::vector{kRed, kGreen}));
    Add({{40, 40, 60, 60}}, kBlue);
    Add({{45, 45, 200, 55}}, kRed);
    EXPECT_EQ(DrawnColors(), (std::vector{kRed, kGreen, kBlue, kRed}));
    EXPECT_EQ(DrawnColors(false), (std::vector{kGreen, kRed})) << "the green one is free";
}

TEST_F(Sticker, GrapesKeepTheLinesBetweenThem) {
    const auto weld = [&] {
        for (CRV_VexoObject* const object : PageCollectPrintObjects(*document_.current_page))
            object->SetWeld(true);
    };
    const auto add = [&](const std::vector<CRV_Bounds>& boxes, const char* library) {
        CRV_VexoObject& added = Add(boxes, kRed, true);
        added.SetStrokeType(StrokeType::Color);
        added.name = "a";
        added.library = library;
    };
    EnterShapeLibrary("Nature");
    add({{0, 0, 200, 200}, {100, 100, 300, 300}}, "two in one.svg");
    add({{200, 0, 400, 200}}, "Nature");
    add({{300, 100, 500, 300}}, "");
    add({{400, 0, 600, 200}}, "traced.png");
    const MatPicture plain = DrawOnPaper(document_);
    weld();
    EXPECT_FALSE(plain.FindDifference(DrawOnPaper(document_)));
    EXPECT_EQ(MakeCutPlan(document_.current_page, {}).outlines.size(), 1U);
    ClearPage();
    add({{0, 0, 200, 200}}, "Arial");
    add({{100, 0, 300, 200}}, "Mr. Script");
    EXPECT_EQ(DrawnColors().size(), 1U) << "letters become one";
    ClearPage();
    CRV_VexoObject& merged = Add({{0, 0, 200, 200}, {100, 100, 300, 300}}, kRed);
    merged.library.clear();
    merged.name = "Bog_<text>";  // as in an older project
    const MatPicture apart = DrawOnPaper(document_);
    weld();
    EXPECT_TRUE(apart.FindDifference(DrawOnPaper(document_)));
}

TEST_F(Sticker, AnEyeWithAStrokeShowsOnItsFace) {
    const auto add = [&](const CRV_Bounds& box, bool rounded = false) {
        Add({box}, kRed, rounded).SetStrokeType(StrokeType::Color);
    };
    add({0, 0, 300, 300});
    add({60, 60, 120, 120}, true);
    add({80, 80, 100, 100}, true);
    const MatPicture plain = DrawOnPaper(document_);
    for (CRV_VexoObject* const object : PageCollectPrintObjects(*document_.current_page))
        object->SetWeld(true);
    EXPECT_FALSE(plain.FindDifference(DrawOnPaper(document_)));
    const CutPlan plan = MakeCutPlan(document_.current_page, {});
    ASSERT_EQ(plan.outlines.size(), 1U);
    EXPECT_EQ(plan.outlines[0]->sub_paths.size(), 1U);
    EXPECT_EQ(plan.picture.size(), 4U);  // with the line around them
    // What crosses becomes one, as the letters of a name, but for the eye.
    add({280, 0, 400, 300});
    EXPECT_EQ(DrawnColors().size(), 3U);
    add({110, 70, 290, 110});
    EXPECT_EQ(DrawnColors().size(), 3U);
}

TEST_F(Sticker, AnotherLineOrPatternIsAnotherLook) {
    CRV_VexoObject& first = Add({{0, 0, 100, 100}}, kRed);
    CRV_VexoObject& second = Add({{50, 50, 150, 150}}, kRed);
    const CRV_VexoLineStyle dashes(std::array{6.0, 3.0});
    second.SetStrokeColor(kBlue);
    EXPECT_TRUE(LookAlike(first, second)) << "without a stroke its color doesn't show";
    first.SetStrokeType(StrokeType::Color);
    second.SetStrokeType(StrokeType::Color);
    EXPECT_FALSE(LookAlike(first, second));
    first.SetStrokeColor(kBlue);
    EXPECT_TRUE(LookAlike(first, second));
    second.SetDashPattern(&dashes);
    EXPECT_FALSE(LookAlike(first, second));
    first.SetDashPattern(&dashes);
    first.SetFillColor(kGreen);
    EXPECT_TRUE(LookAlike(first, second)) << "dashes leave no fill";
    for (CRV_VexoObject* const object : {&first, &second}) {
        object->SetDashPattern(nullptr);
        object->SetFillType(FillType::Pattern);
    }
    EXPECT_FALSE(LookAlike(first, second)) << "a pattern begins at the corner of each";
}
