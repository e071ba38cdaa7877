#include "workspace/mat/mat_display.h"

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <random>
#include <set>

#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "objects/text/text.h"
#include "objects/text/text_style.h"
#include "raster/still_importers.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/workspace/hand.h"
#include "toolkit/drawing/ruler_scale.h"
#include "workspace/commands/view_commands.h"
#include "workspace/mat/mat_zoom.h"
#include "workspace/tools/eyedropper_tool.h"
#include "workspace/tools/selection_tool.h"
#include "workspace/tools/view_tools.h"

namespace {

bool SamePixels(const CRV_DrawSurface& a, const CRV_DrawSurface& b) {
    cairo_surface_t* const first = a.surface.get();
    cairo_surface_t* const second = b.surface.get();
    cairo_surface_flush(first);
    cairo_surface_flush(second);
    const int height = cairo_image_surface_get_height(first);
    const int row = cairo_image_surface_get_stride(first);
    const int width = cairo_image_surface_get_width(first);
    for (int y = 0; y < height; ++y) {
        const unsigned char* const left = cairo_image_surface_get_data(first) + y * row;
        const unsigned char* const right = cairo_image_surface_get_data(second) + y * row;
        for (int x = 0; x < width; ++x)
            if (std::memcmp(left + 4 * x, right + 4 * x, 3) != 0) return false;
    }
    return true;
}

CRV_Image OneColor(ObjectColor color) {
    CRV_Image pixels;
    EXPECT_TRUE(pixels.SetPixels(24, 96, 72));
    pixels.Fill(color);
    return pixels;
}

template <class Text = CRV_VexoObjectGroupText>
std::unique_ptr<Text> MakeText(CRV_VexoWorkspaceUI& workspace, std::u32string_view letters) {
    auto text = std::make_unique<Text>();
    for (const char32_t character : letters) {
        CRV_VexoGlyphSpec spec;
        spec.character = character;
        spec.font = CurrentTextStyle(workspace).font;
        spec.settings.size = 0.5;
        auto letter = std::make_unique<CRV_VexoObjectGlyph>();
        EXPECT_TRUE(letter->Build(spec) && text->AddChild(std::move(letter)));
    }
    return text;
}

// All kinds of objects can be read and made.
class KnownObjects {
public:
    KnownObjects() {
        EnterSpecialObjects();
        if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
            RegisterStillImporters(*registry);
    }

private:
    UserFolder files_;
};

struct Screen {
    double scale, zoom;
};

class MatDisplayTest : public ::testing::TestWithParam<Screen> {
protected:
    static constexpr int kWidth = 500, kHeight = 400;

    void SetUp() override {
        workspace.document.zoom = GetParam().zoom;
        workspace.mat_view.SetWindowSize(kWidth, kHeight);
        workspace.Refresh(WorkspacePart::Mat);
        workspace.mat_view.SetScroll(37, 23);
        for (int i = 0; i < 40; ++i) AddShape();
        Prepare(display);
    }

    void AddShape() {
        std::uniform_real_distribution<> place(0, 6), size(0.2, 2);
        auto shape = MakeRandomShape(random);
        shape->SetSize(size(random), size(random));
        shape->SetPosition(place(random), place(random));
        shape->SetFillColor(random() & 0xFFFFFF);
        PageAddObject(*workspace.GetPage(), std::move(shape));
    }

    void AddTextsAndPictures() {
        std::uniform_real_distribution<> place(0, 6), turn(0, 90);
        for (int i = 0; i < 12; ++i) {
            std::unique_ptr<CRV_VexoObject> object;
            if (i % 2 == 0) {
                object = MakeText(workspace, U"fj");
            } else {
                auto picture = std::make_unique<CRV_VexoObjectImage>();
                CRV_Image pixels = OneColor(random() & 0xFFFFFF);
                for (int y = 0; y < pixels.height; y += 5)
                    std::fill_n(pixels.Row(y), pixels.width, static_cast<std::uint8_t>(random()));
                ASSERT_TRUE(picture->SaveImageFiles(pixels));
                object = std::move(picture);
            }
            if (i % 4 > 1) object->RotateBy(turn(random));
            object->SetPosition(place(random), place(random));
            PageAddObject(*workspace.GetPage(), std::move(object));
        }
    }

    void Prepare(MatDisplay& shown) const {
        ASSERT_TRUE(shown.Resize(kWidth, kHeight, GetParam().scale));
        shown.RenderMatPicture(workspace.mat_view, {});
    }

    MatShown Shown() const {
        return {workspace.mat_view, workspace.GetPage(), overlay, tool, {50, 60}};
    }

    // What was put together piece by piece is what comes out at once.
    bool IsAsIfNew() {
        display.Compose(Shown());
        MatDisplay fresh;
        Prepare(fresh);
        fresh.Compose(Shown());
        return SamePixels(display.Picture(), fresh.Picture());
    }

    CRV_VexoObject& Any() {
        const CRV_VexoLayerList& rows = workspace.GetPage()->layers;
        return *rows.At(static_cast<int>(random() % rows.size()))->GetObject(0);
    }

    void ChangeSomething() {
        CRV_VexoPage& page = *workspace.GetPage();
        std::uniform_real_distribution<> move(-1, 1);
        switch (random() % 7) {
            case 0:
                Any().Translate(move(random), move(random));
                break;
            case 1:
                Any().SetFillColor(random() & 0xFFFFFF);
                break;
            case 2:
                Any().layer->MoveToFront();
                break;
            case 3:
                Any().layer->MoveToBack();
                break;
            case 4:
                PageDeleteObject(page, Any());
                break;
            case 5:
                Any().SetVisible(random() % 2 != 0, true);
                break;
            default:
                AddShape();
                break;
        }
    }

    KnownObjects known;
    DefaultPreferences preferences;
    OpenWorkspace workspace;
    std::mt19937 random{7};
    MatOverlay overlay;
    MatToolId tool = MatToolId::Selection;
    MatDisplay display;
};

TEST_P(MatDisplayTest, ChangedPlacesComeOutAsIfAllWereNew) {
    AddTextsAndPictures();
    for (int round = 0; round < 12; ++round) {
        for (unsigned i = 0; i <= random() % 3; ++i) ChangeSomething();
        display.MarkObjects();
        workspace.Select({&Any()});
        ASSERT_TRUE(IsAsIfNew()) << "round " << round;
    }
}

TEST_P(MatDisplayTest, AScrolledMatComesOutAsIfNew) {
    AddTextsAndPictures();
    workspace.Select({&Any(), &Any()});
    for (int round = 0; round < 8; ++round) {
        if (round == 4) tool = MatToolId::Shape;
        display.Compose(Shown());
        workspace.mat_view.SetScroll(static_cast<int>(random() % 300),
                                     static_cast<int>(random() % 200));
        if (round % 4 == 3) ChangeSomething();
        display.RenderMatPicture(workspace.mat_view, {});
        ASSERT_TRUE(IsAsIfNew()) << "round " << round;
    }
}

TEST_P(MatDisplayTest, ADragLeavesNoTraces) {
    display.Compose(Shown());
    CRV_VexoObject& shape = Any();
    shape.SetVisible(true, true);
    workspace.Select({&shape, &Any()});
    for (int step = 0; step < 6; ++step) {
        shape.Translate(0.21, 0.13);
        overlay.moving_selection = step < 5;
        overlay.band = CRV_Bounds{0.3, 0.4, 1 + step * 0.3, 2};
        EXPECT_FALSE(display.Compose(Shown()).IsEmpty());
    }
    overlay.band.reset();
    display.MarkObjects();
    EXPECT_TRUE(IsAsIfNew());
}

TEST_P(MatDisplayTest, WhatIsPulledOrDrawnOnShowsWithoutAStroke) {
    PageClearLayers(*workspace.GetPage());
    CRV_VexoObject& box = workspace.AddBox("box", 1, 1);
    box.SetStrokeType(StrokeType::None);
    workspace.Select({&box});
    const auto shows_side = [&] {
        const CRV_Point side = workspace.mat_view.ToWindow(0.5, 1.5) * GetParam().scale;
        cairo_surface_t* const picture = display.Picture().surface.get();
        cairo_surface_flush(picture);
        const unsigned char* const row =
            cairo_image_surface_get_data(picture) +
            static_cast<int>(side.y) * cairo_image_surface_get_stride(picture);
        std::set<std::uint32_t> colors;
        for (int x = static_cast<int>(side.x) - 3; x <= static_cast<int>(side.x) + 3; ++x) {
            std::uint32_t color = 0;
            std::memcpy(&color, row + 4 * x, 3);
            colors.insert(color);
        }
        return colors.size() > 1;
    };
    tool = MatToolId::Shape;
    overlay.moving_selection = true;
    display.Compose(Shown());
    box.Translate(-0.5, 0);
    display.Compose(Shown());
    EXPECT_TRUE(shows_side());
    tool = MatToolId::Draw;
    overlay.moving_selection = false;
    overlay.drawn_path = &box;
    display.MarkObjects();
    display.Compose(Shown());
    EXPECT_TRUE(shows_side());
}

TEST_P(MatDisplayTest, OutlinesAloneAreAPixelWideAtAnyZoom) {
    PageClearLayers(*workspace.GetPage());
    MatShown shown = Shown();
    shown.outlines_only = true;
    display.Compose(shown);
    cairo_surface_t* const picture = display.Picture().surface.get();
    const CRV_Point side = workspace.mat_view.ToWindow(1, 1.5);
    const auto read = [&] {
        cairo_surface_flush(picture);
        const auto row = static_cast<int>(side.y * GetParam().scale);
        const unsigned char* const pixels =
            cairo_image_surface_get_data(picture) + row * cairo_image_surface_get_stride(picture);
        return std::vector(pixels, pixels + 4 * static_cast<int>((side.x + 20) * GetParam().scale));
    };
    const auto before = read();
    workspace.AddBox("box", 1, 1);
    display.MarkObjects();
    display.Compose(shown);
    const auto after = read();
    int changed = 0;
    for (std::size_t i = 0; i < after.size(); i += 4)
        changed += std::memcmp(&before[i], &after[i], 3) != 0;
    EXPECT_GE(changed, 1);
    EXPECT_LE(changed, std::ceil(GetParam().scale) + 1) << "where it falls between pixels";
}

TEST_P(MatDisplayTest, AMovedPictureOfOutlinesIsLikeANewOne) {
    workspace.Select({&Any(), &Any(), &Any()});
    overlay.moving_selection = overlay.only_place_changes = true;
    constexpr int kPixels = 16;  // whole ones on each of these screens
    const double step = kPixels / workspace.mat_view.PixelsPerInch();
    for (int i = 0; i < 60; ++i) {
        const double across = i % 30 < 15 ? step : -2 * step;
        for (CRV_VexoObject* const object : workspace.GetPage()->selection.Objects())
            object->Translate(across, i < 30 ? step : -step);
        display.MarkObjects();
        ASSERT_TRUE(IsAsIfNew()) << "step " << i;
    }
}

INSTANTIATE_TEST_SUITE_P(Screens, MatDisplayTest,
                         ::testing::Values(Screen{1, 1}, Screen{2, 0.73}, Screen{1.25, 1.9}));

// Counts how often it is painted.
template <class Object>
class Counted : public Object {
public:
    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a,
              ObjectColor color_b) override {
        ++paints;
        Object::Draw(surface, flags, color_a, color_b);
    }
    int paints = 0;
};

TEST(MatScene, OnlyWhatHasChangedIsPaintedAgain) {
    const KnownObjects known;
    OpenWorkspace workspace;
    workspace.mat_view.SetWindowSize(800, 800);
    const auto place = [&](auto object, double y) -> auto& {
        auto& placed = *object;
        placed.SetPosition(1, y);
        PageAddObject(*workspace.GetPage(), std::move(object));
        return placed;
    };
    const auto picture = [&](ObjectColor color) {
        auto image = std::make_unique<Counted<CRV_VexoObjectImage>>();
        EXPECT_TRUE(image->SaveImageFiles(OneColor(color)));
        return image;
    };
    using Text = Counted<CRV_VexoObjectGroupText>;
    auto& text = place(MakeText<Text>(workspace, U"some words"), 1);
    auto& other_text = place(MakeText<Text>(workspace, U"others"), 2);
    auto& photo = place(picture(0x0000FF), 3);
    auto& other_photo = place(picture(0x00FF00), 5);

    MatScene scene;
    ASSERT_TRUE(scene.Resize(800, 800, 1));
    scene.RenderMat(workspace.mat_view, [](const CRV_DrawSurface&) {});
    const auto paints = [&] {
        text.paints = other_text.paints = photo.paints = other_photo.paints = 0;
        scene.Update(workspace.GetPage(), {}, workspace.mat_view, false);
        return std::array{text.paints, other_text.paints, photo.paints, other_photo.paints};
    };
    using Paints = std::array<int, 4>;
    EXPECT_EQ(paints(), (Paints{1, 1, 1, 1}));
    EXPECT_EQ(paints(), (Paints{0, 0, 0, 0}));
    photo.Translate(0.1, 0);
    EXPECT_EQ(paints(), (Paints{0, 0, 1, 0}));
    ASSERT_TRUE(photo.SaveImageFiles(OneColor(0xFF0000)));
    photo.SetPosition(1.1, 3);
    EXPECT_EQ(paints(), (Paints{0, 0, 1, 0})) << "other pixels in the same place";
    text.GetLetter(3).SetFillColor(0xFF00FF);
    EXPECT_EQ(paints(), (Paints{1, 0, 0, 0}));
    text.SetFontWidthForRange(1.1, true);
    EXPECT_EQ(paints(), (Paints{1, 0, 0, 0}));
    other_photo.SetVisible(false, true);
    EXPECT_EQ(paints(), (Paints{0, 0, 0, 0}));
    other_photo.SetVisible(true, true);
    EXPECT_EQ(paints(), (Paints{0, 0, 0, 1}));
    photo.SetPosition(1.3, 4.9);
    EXPECT_EQ(paints(), (Paints{0, 0, 1, 0})) << "onto the other photo";
}

// The dashes of one don't fill the gaps of the other.
TEST(MatScene, TheFoldBetweenDashedShapesShowsAsItIsCut) {
    const KnownObjects known;
    OpenWorkspace workspace;
    workspace.mat_view.SetWindowSize(800, 800);
    const CRV_VexoLineStyle dashes(std::array{20.0, 20.0});
    std::vector<CRV_VexoObject*> boxes;
    for (const double x : {100.0, 210.0}) {
        auto box = MakeBox(x, 100, 110, 100);
        box->SetDashPattern(&dashes);
        box->SetStrokeColor(0);
        boxes.push_back(box.get());
        PageAddObject(*workspace.GetPage(), std::move(box));
    }
    const auto prepare = [&](MatScene& scene) {
        ASSERT_TRUE(scene.Resize(800, 800, 1));
        scene.RenderMat(workspace.mat_view,
                        [](const CRV_DrawSurface& mat) { DrawSurfaceClear(mat, 0xFFFFFF); });
    };
    MatScene scene;
    prepare(scene);
    // How much of an upright side shows, in units.
    const auto shown = [&](double x) {
        scene.Update(workspace.GetPage(), {}, workspace.mat_view, false);
        MatScene fresh;
        prepare(fresh);
        fresh.Update(workspace.GetPage(), {}, workspace.mat_view, false);
        EXPECT_TRUE(SamePixels(scene.Picture(), fresh.Picture()));
        cairo_surface_t* const picture = scene.Picture().surface.get();
        const CRV_Point top = workspace.mat_view.ToWindow(x / 96, 103.0 / 96);
        const CRV_Point bottom = workspace.mat_view.ToWindow(x / 96, 197.0 / 96);
        int dark = 0;
        for (int y = static_cast<int>(top.y); y < static_cast<int>(bottom.y); ++y)
            dark +=
                cairo_image_surface_get_data(picture)[y * cairo_image_surface_get_stride(picture) +
                                                      4 * static_cast<int>(top.x)] < 128;
        return 94 * dark / (bottom.y - top.y);
    };
    EXPECT_NEAR(shown(210), 47, 5);
    boxes[1]->Translate(1, 0);
    EXPECT_NEAR(shown(210), 47, 5);
    EXPECT_NEAR(shown(306), 54, 5);
    boxes[1]->Translate(-1, 0);
    EXPECT_NEAR(shown(210), 47, 5);
    boxes[1]->SetCutDrawType(CutDrawType::Draw);
    EXPECT_NEAR(shown(210), 74, 5) << "what a pen draws changes no cut";
}

// As an imported shape leaves them that is split.
TEST(MatScene, OpenLinesOfAFilledShapeShowWithoutAStroke) {
    const KnownObjects known;
    OpenWorkspace workspace;
    workspace.mat_view.SetWindowSize(800, 800);
    CRV_VexoObject& line = workspace.AddBox("line", 1, 1);
    line.SetStrokeType(StrokeType::None);
    line.sub_paths.front()->nodes.pop_back();
    line.sub_paths.front()->closed = false;
    MatScene scene, empty;
    for (MatScene* const one : {&scene, &empty}) {
        ASSERT_TRUE(one->Resize(800, 800, 1));
        one->RenderMat(workspace.mat_view, [](const CRV_DrawSurface&) {});
        one->Update(workspace.GetPage(), {}, workspace.mat_view, false);
        line.SetVisible(false, true);
    }
    EXPECT_FALSE(SamePixels(scene.Picture(), empty.Picture()));
}

// Around a fill they would cover it, and make all small letters black.
TEST(MatScene, OnLongMatsLinesWithoutAFillStayInSight) {
    const KnownObjects known;
    OpenWorkspace workspace;
    workspace.mat_view.SetWindowSize(200, 200);
    workspace.mat_view.SetZoom(0.05);
    CRV_VexoObject& box = workspace.AddBox("box", 10, 10);
    box.SetFillColor(0xFFFFFF);
    const auto darkest = [&](FillType fill) {
        box.SetFillType(fill);
        MatScene scene;
        EXPECT_TRUE(scene.Resize(200, 200, 1));
        scene.RenderMat(workspace.mat_view,
                        [](const auto& mat) { DrawSurfaceClear(mat, 0xFFFFFF); });
        scene.Update(workspace.GetPage(), {}, workspace.mat_view, false);
        cairo_surface_t* const picture = scene.Picture().surface.get();
        cairo_surface_flush(picture);
        const unsigned char* const pixels = cairo_image_surface_get_data(picture);
        int least = 255;
        for (int i = 0; i < 200 * 200; ++i) least = std::min<int>(least, pixels[4 * i]);
        return least;
    };
    EXPECT_LT(darkest(FillType::None), 170);
    EXPECT_GT(darkest(FillType::Color), 200);
}

TEST(MatScene, OtherStonesInTheSamePlacesArePaintedAgain) {
    const KnownObjects known;
    const auto box = MakeBox(96, 96, 192, 192);
    CRV_VexoRhinestoneSettings stones;
    ASSERT_TRUE(box->SetRhinestoneSettings(&stones, true));
    const DrawnLook before = GetDrawnLook(*box);
    stones.color = 0x0000FF;
    ASSERT_TRUE(box->SetRhinestoneSettings(&stones, true));
    EXPECT_NE(GetDrawnLook(*box).digest, before.digest);
}

// ---- the mat

std::uint32_t PixelAt(const CRV_DrawSurface& surface, CRV_Point at) {
    cairo_surface_flush(surface.surface.get());
    const unsigned char* const pixel =
        cairo_image_surface_get_data(surface.surface.get()) +
        static_cast<int>(at.y) * cairo_image_surface_get_stride(surface.surface.get()) +
        static_cast<int>(at.x) * 4;
    return pixel[2] | pixel[1] << 8 | pixel[0] << 16;
}

class MatPictureTest : public ::testing::Test {
protected:
    void Render() {
        view.SetWindowSize(1400, 1400);
        view.Follow(workspace.document);
        ASSERT_TRUE(DrawSurfaceCreate(picture, 1400, 1400, DrawSurfaceKind::Window));
        RenderMatPicture(picture, view, options);
    }
    // Just inside a corner of the cutting area.
    std::uint32_t Corner(bool right, bool bottom) {
        CRV_Point at = view.ToWindow(right ? 12 : 0, bottom ? 12 : 0);
        at.x += right ? -5 : 5;
        at.y += bottom ? -4 : 4;
        return PixelAt(picture, at);
    }

    OpenWorkspace workspace;
    MatView view;
    MatPictureOptions options;
    CRV_DrawSurface picture;
};

TEST_F(MatPictureTest, TheOriginStandsWhereTheMachineCountsFrom) {
    const auto expect_marked = [&](bool marked_right, bool marked_bottom) {
        Render();
        const std::uint32_t marked = Corner(marked_right, marked_bottom);
        for (const bool right : {false, true})
            for (const bool bottom : {false, true})
                EXPECT_EQ(Corner(right, bottom) == marked,
                          right == marked_right && bottom == marked_bottom)
                    << "brand " << static_cast<int>(options.brand) << " corner " << right << bottom;
    };
    for (const MatBrand brand : {MatBrand::Plain, MatBrand::SilverBullet, MatBrand::Pazzles}) {
        options.brand = brand;
        for (const bool right : {false, true}) {
            options.origin = {right, !right};
            expect_marked(right, !right);
        }
    }
}

TEST_F(MatPictureTest, AGridWithoutDistanceEnds) {
    options.show_grid = true;
    for (const double distance : {0.0, -1.0, 1e-9}) {
        options.grid_distance = distance;
        options.grid_subdivisions = 0;
        Render();
    }
}

TEST_F(MatPictureTest, TheGridCoversNoRoll) {
    ASSERT_TRUE(DocumentSetMatSize(workspace.document, 72000, 23620));
    options.brand = MatBrand::Roland;
    options.show_grid = true;
    options.grid_subdivisions = 4;
    for (const double zoom : {0.04, 0.1, 0.2}) {
        workspace.document.zoom = zoom;
        Render();
        const CRV_Point from = view.ToWindow(1, 1), to = view.ToWindow(20, 70);
        int bare = 0, all = 0;
        for (double y = from.y; y < std::min(to.y, 1400.0); ++y) {
            for (double x = from.x; x < to.x; ++x, ++all)
                bare += (PixelAt(picture, {x, y}) & 0xFF) > 0xE0;
        }
        EXPECT_GT(bare, 0.6 * all) << zoom;
        for (const MatUnits units : {MatUnits::Inches, MatUnits::Millimetres}) {
            const RulerScale ruler = GetRulerScale(units, zoom);
            EXPECT_GT(ruler.pixels_per_unit / ruler.ticks_per_unit, 2) << zoom;
        }
    }
}

// ---- looking closer

TEST(ViewTools, ZoomToClicksAndRectangles) {
    OpenWorkspace workspace;
    Hand<ZoomInTool> closer(workspace);
    closer.Drag(2, 2, 5, 3);
    EXPECT_NEAR(workspace.document.zoom, 3.2, 1e-9);
    WorkspaceSetZoom(workspace, 1, {6, 6});
    closer.Click(3, 3);
    EXPECT_NEAR(workspace.document.zoom, 1.2, 1e-9);

    Hand<ZoomOutTool> further(workspace);
    WorkspaceSetZoom(workspace, 0.21, {0, 0});
    further.Click(3, 3);
    EXPECT_NEAR(workspace.document.zoom, 0.2, 1e-9);
    WorkspaceSetZoom(workspace, 0.1, {0, 0});
    further.Click(3, 3);
    EXPECT_NEAR(workspace.document.zoom, 0.1, 1e-9) << "never closer";
}

TEST(ViewTools, ZoomOutGoesOnUntilALongMatIsSeenWhole) {
    OpenWorkspace workspace;
    Hand<ZoomOutTool> tool(workspace);
    MatView& view = workspace.mat_view;
    ASSERT_TRUE(DocumentSetMatSize(workspace.document, 12000, 72000));
    view.Follow(workspace.document);
    view.SetWindowSize(600, 400);
    const std::function<void()> ways[] = {[&] { WorkspaceZoomOut(workspace); },
                                          [&] { tool.Click(3, 3); }};
    for (const auto& zoom_out : ways) {
        WorkspaceSetZoom(workspace, 0.5, {0, 0});
        for (int step = 0; step < 12; ++step) {
            const double before = workspace.document.zoom;
            zoom_out();
            EXPECT_LE(workspace.document.zoom, before);
        }
        EXPECT_NEAR(workspace.document.zoom, view.GetFitZoom(), 1e-9);
    }
}

TEST(ViewTools, ARectangleIsSeenWhole) {
    OpenWorkspace workspace;
    Hand<ZoomInTool> closer(workspace);
    MatView& view = workspace.mat_view;
    for (const auto& [length, height] : {std::pair{12000, 600}, {72000, 600}, {12000, 90}}) {
        for (const auto orientation : {MatOrientation::Vertical, MatOrientation::Horizontal}) {
            workspace.document.orientation = orientation;
            ASSERT_TRUE(DocumentSetMatSize(workspace.document, length, 12000));
            view.Follow(workspace.document);
            view.SetWindowSize(900, height);
            for (const CRV_Bounds& part :
                 {CRV_Bounds{1, 1, 4, 2}, {7, 3, 11, 11}, {0, 4, 12, 8}, {5, 5, 5.5, 5.5}}) {
                const double seen = 0.9 * view.GetFitZoom(part.Width(), part.Height());
                WorkspaceSetZoom(workspace, std::min(0.5, seen),
                                 {(part.min_x + part.max_x) / 2, (part.min_y + part.max_y) / 2});
                closer.Drag(part.min_x, part.min_y, part.max_x, part.max_y);
                const CRV_Point from = view.ToWindow(part.min_x, part.min_y);
                const CRV_Point to = view.ToWindow(part.max_x, part.max_y);
                EXPECT_GE(std::min(from.x, from.y), MatView::kRulerThickness);
                EXPECT_LE(to.x, 900);
                EXPECT_LE(to.y, height);
                EXPECT_GT(std::max((to.x - from.x) / 900, (to.y - from.y) / height), 0.6);
            }
        }
    }
}

TEST(ViewTools, NobodyGoesCloserToSeeItSmaller) {
    const DefaultPreferences preferences;
    OpenWorkspace workspace;
    Hand<ZoomInTool> closer(workspace);
    MatView& view = workspace.mat_view;
    constexpr int kWidth = 560;
    for (const auto& [height, ruler] : {std::pair{90, 20}, {126, 20}, {126, 0}, {600, 20}}) {
        AppSettings.show_rulers = ruler > 0;
        view.SetWindowSize(kWidth, height);
        for (const double share : {0.2, 0.7, 0.9, 1.0}) {
            WorkspaceSetZoom(workspace, 2, {6, 6});
            // What is seen, to the last pixel, or a part of it.
            const CRV_Point from = view.ToInches(ruler, ruler);
            const CRV_Point to = view.ToInches(ruler + (kWidth - 1 - ruler) * share,
                                               ruler + (height - 1 - ruler) * share);
            closer.Drag(from.x, from.y, to.x, to.y);
            EXPECT_GE(workspace.document.zoom, 2);
            const CRV_Point middle = view.GetViewCenter();
            EXPECT_NEAR(middle.x, (from.x + to.x) / 2, 0.02);
            EXPECT_NEAR(middle.y, (from.y + to.y) / 2, 0.02);
        }
        // From a ruler, and past the window's edge.
        WorkspaceSetZoom(workspace, 2, {6, 6});
        const CRV_Point from = view.ToInches(-5, 3), to = view.ToInches(kWidth + 90, height + 50);
        closer.Drag(from.x, from.y, to.x, to.y);
        EXPECT_GE(workspace.document.zoom, 2);
        EXPECT_NEAR(view.GetViewCenter().x, 6, 0.02);
        EXPECT_NEAR(view.GetViewCenter().y, 6, 0.02);

        WorkspaceSetZoom(workspace, 2, {6, 6});
        closer.Click(7, 6);
        const CRV_Point clicked = view.ToWindow(7, 6);
        EXPECT_NEAR(clicked.x, (kWidth + ruler) / 2, 2);
        EXPECT_NEAR(clicked.y, (height + ruler) / 2, 2);
    }
}

TEST(ViewTools, ZoomCommandsKeepTheMiddle) {
    OpenWorkspace workspace;
    workspace.mat_view.SetWindowSize(900, 700);
    WorkspaceSetZoom(workspace, 2, {7, 4});
    for (int round = 0; round < 20; ++round) {
        for (int step = 0; step < 30; ++step) WorkspaceZoomIn(workspace);
        for (int step = 0; step < 30; ++step) WorkspaceZoomOut(workspace);
    }
    const CRV_Point middle = workspace.mat_view.GetViewCenter();
    EXPECT_NEAR(middle.x, 7, 0.05);
    EXPECT_NEAR(middle.y, 4, 0.05);
}

TEST(Eyedropper, GivesTheSelectionTheFillOrWithShiftTheStroke) {
    OpenWorkspace workspace;
    CRV_VexoObject& source = workspace.AddBox("source", 1, 1, 2);
    CRV_VexoObject& target = workspace.AddBox("target", 6, 6);
    source.SetFillColor(0x123456);
    source.SetStrokeColor(0x0000FF);
    workspace.Select({&target});
    Hand<EyedropperTool> hand(workspace);
    hand.Click(2, 2);
    EXPECT_EQ(target.appearance.fill_color, 0x123456u);
    EXPECT_NE(target.appearance.stroke_color, 0x0000FFu);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Fill");
    hand.Click(2, 2, true);
    EXPECT_EQ(target.appearance.stroke_color, 0x0000FFu);
    hand.Click(9, 9);
    EXPECT_EQ(workspace.undo.GetCount(), 2u);

    CRV_VexoObject& member = workspace.AddBox("member", 9, 1);
    member.SetFillColor(0x654321);
    workspace.Select({&source, &member});
    workspace.commands.Run(workspace, CommandId::Group);
    workspace.Select({&target});
    hand.Press(9 - 3 / workspace.mat_view.PixelsPerInch(), 1.5);
    EXPECT_EQ(workspace.sample.object, &member)
        << "near enough, and shown while the button is down";
    hand.Release(9.5, 1.5);
    EXPECT_EQ(workspace.sample.object, nullptr);
    EXPECT_EQ(target.appearance.fill_color, 0x654321u);
}

TEST(ViewTools, TheHandPullsTheMat) {
    OpenWorkspace workspace;
    Hand<HandTool> hand(workspace);
    workspace.mat_view.SetWindowSize(300, 300);
    workspace.mat_view.SetScroll(100, 100);
    MatMouse mouse{{50, 50}};
    hand.tool.Press(mouse);
    mouse.pixel.x += 15;
    hand.tool.Move(mouse);
    EXPECT_EQ(workspace.mat_view.GetScrollX(), 85);
    EXPECT_EQ(workspace.mat_view.GetScrollY(), 100);
}

}  // namespace
