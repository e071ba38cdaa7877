#include <gtest/gtest.h>

#include <numbers>

#include "document/object/draw_flags.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/printed_picture.h"
#include "raster/still_importers.h"
#include "tests/document/outlines.h"
#include "tests/document/project_harness.h"

namespace {

constexpr ObjectColor kWhite = 0xFFFFFF, kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000;

class Drawing : public ProjectTest {
protected:
    void SetUp() override {
        ProjectTest::SetUp();
        DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    }
    // Filled in the colour, without an outline.
    CRV_VexoObject& Add(std::unique_ptr<CRV_VexoObjectShape> shape, ObjectColor color) {
        shape->SetFillColor(color);
        shape->SetStrokeColor(color);
        shape->SetStrokeType(StrokeType::None);
        CRV_VexoObject& placed = *shape;
        PageAddObject(*document.current_page, std::move(shape));
        return placed;
    }
};

std::unique_ptr<CRV_VexoObjectShape> Circles(std::initializer_list<double> radii) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    for (const double radius : radii)
        ObjectAddCircle(*shape, {288 - radius, 288 - radius, 288 + radius, 288 + radius});
    ObjectFinishPaths(*shape);
    shape->UpdateGeometry();
    return shape;
}

std::unique_ptr<CRV_VexoObjectShape> Line(double length) {
    auto line = std::make_unique<CRV_VexoObjectShape>();
    ObjectMoveTo(*line, 96, 96);
    line->PathLineTo(96 + length, 96);
    ObjectFinishPaths(*line);
    line->UpdateGeometry();
    return line;
}

TEST_F(Drawing, DiscsAndRingsCoverTheirArea) {
    constexpr double pi = std::numbers::pi;
    Add(Circles({192, 96}), kRed);
    const PagePicture ring(document);
    EXPECT_NEAR(ring.Area(kRed), pi * (4 - 1), 0.2);
    EXPECT_EQ(ring.At(3, 3), kWhite);
    EXPECT_EQ(ring.At(3, 4.5), kRed);

    // The blackout style fills the hole.
    Object((*document.current_page->layers.begin())->Objects()[0]->id)
        .SetStyle(ObjectStyle::Blackout, true);
    const PagePicture disc(document);
    EXPECT_NEAR(disc.Area(kRed), pi * 4, 0.2);
    EXPECT_EQ(disc.At(3, 3), kRed);
}

TEST_F(Drawing, DashesTakeTheirShareOfTheLine) {
    const CRV_VexoLineStyle dashes(std::array{12.0, 4.0});
    CRV_VexoObject& line = Add(Line(960), kBlue);
    line.SetStrokeType(StrokeType::Color);
    const double solid = PagePicture(document).Area(kBlue);
    line.SetDashPattern(&dashes);
    EXPECT_NEAR(PagePicture(document).Area(kBlue) / solid, 0.75, 0.02);

    // Patterns that nobody can draw leave the line solid.
    for (const double length : {1e-9, -3.0}) {
        CRV_VexoLineStyle odd(std::array{12.0, 4.0});
        odd.lengths[1] = length;
        line.SetDashPattern(&odd);
        EXPECT_NEAR(PagePicture(document).Area(kBlue), solid, 0.01);
    }
    line.SetDashPattern(nullptr);
}

TEST_F(Drawing, DashesOfAFilledShapeShowOnTheMatWithoutAStroke) {
    const CRV_VexoLineStyle dashes(std::array{12.0, 4.0});
    CRV_VexoObject& box = Add(MakeBox(8, 8, 48, 48), kRed);
    box.SetDashPattern(&dashes);
    const auto is_seen = [&] {
        CRV_DrawSurface mat;
        EXPECT_TRUE(DrawSurfaceCreate(mat, 64, 64, DrawSurfaceKind::Window));
        DrawSurfaceClear(mat, kWhite);
        box.Draw(mat, DrawFlags::Stroke | DrawFlags::Fill);
        return PixelAt(mat, 10, 8) != kWhite;
    };
    EXPECT_TRUE(is_seen());
    const PagePicture paper(document);
    EXPECT_EQ(paper.At(10 / 96.0, 8 / 96.0), kWhite);
    box.SetFillType(FillType::None);
    EXPECT_FALSE(is_seen());
}

// As splitting a shape and deleting its nodes leave them.
TEST_F(Drawing, LinesWithoutAreaShowOnTheMatWithoutAStroke) {
    CRV_VexoObject& shape = Add(MakeBox(8, 8, 16, 16), kRed);
    ObjectMoveTo(shape, 8, 40);
    shape.PathLineTo(56, 40);
    ObjectMoveTo(shape, 8, 50);
    shape.PathLineTo(56, 50);
    shape.PathLineTo(8, 50);
    ObjectFinishPaths(shape);
    ASSERT_TRUE(shape.sub_paths.back()->closed);
    CRV_DrawSurface mat;
    ASSERT_TRUE(DrawSurfaceCreate(mat, 64, 64, DrawSurfaceKind::Window));
    DrawSurfaceClear(mat, kWhite);
    shape.Draw(mat, DrawFlags::Stroke | DrawFlags::Fill);
    const PagePicture paper(document);
    for (const int y : {40, 50}) {
        EXPECT_NE(PixelAt(mat, 32, y), kWhite);
        EXPECT_EQ(paper.At(32 / 96.0, y / 96.0), kWhite);
    }
    EXPECT_EQ(PixelAt(mat, 7, 16), kWhite) << "the box has no outline";
}

TEST_F(Drawing, PicturesOfTheMatLieAsStated) {
    Add(MakeBox(0, 0, 96, 48), kGreen);
    DocumentSetMatSize(document, 24000, 12000);
    const PagePicture upright(document, 50);
    EXPECT_EQ(upright.Target().surface.Width(), 600);
    EXPECT_EQ(upright.Target().surface.Height(), 1200);
    EXPECT_EQ(upright.At(0.9, 0.2), kGreen);
    document.orientation = MatOrientation::Horizontal;
    const PagePicture lying(document, 50);
    EXPECT_EQ(lying.Target().surface.Width(), 600);
    EXPECT_EQ(lying.At(12 - 0.2, 0.9), kGreen);
    EXPECT_EQ(lying.At(12 - 0.9, 0.9), kWhite);
    EXPECT_NEAR(lying.Area(kGreen), 0.5, 0.03);

    document.orientation = MatOrientation::Vertical;
    PageRenderOptions options;
    options.page_rect = CRV_Bounds{0.5, 0, 1.5, 2};
    options.printing = true;
    PageRenderTarget sheet;
    ASSERT_TRUE(RenderPageImage(sheet, document, document.current_page, options));
    EXPECT_EQ(sheet.surface.Width(), 72);
    EXPECT_EQ(sheet.surface.Height(), 144);
    for (const char* name : {"a.bmp", "a.jpg", "a.tif"}) {
        const bool done = name[2] == 'b'   ? ExportPageBmp(sheet, In(name))
                          : name[2] == 'j' ? ExportPageJpg(sheet, In(name))
                                           : ExportPageTif(sheet, In(name));
        EXPECT_TRUE(done) << name;
        const std::string same = "convert " + In(name) + " -crop 1x1+18+9 -format " +
                                 "'%[fx:p.g>0.9&&p.r<0.1]' info: 2>/dev/null | grep -qx 1";
        EXPECT_EQ(std::system(same.c_str()), 0) << name;
    }
    EXPECT_FALSE(RenderPageImage(sheet, document, nullptr, options));
    options.horizontal_resolution = 1e6;
    EXPECT_FALSE(RenderPageImage(sheet, document, document.current_page, options));
}

TEST_F(Drawing, ExportedPicturesComeBackAtTheirSize) {
    PageRenderOptions options;
    options.horizontal_resolution = options.vertical_resolution = 150;
    PageRenderTarget sheet;
    ASSERT_TRUE(RenderPageImage(sheet, document, document.current_page, options));
    ASSERT_TRUE(ExportPageJpg(sheet, In("a.jpg")));
    ASSERT_TRUE(ExportPageTif(sheet, In("a.tiff")));
    ASSERT_TRUE(ExportPageBmp(sheet, In("a.bmp")));
    ASSERT_TRUE(DrawSurfaceWritePng(sheet.surface, In("a.png")));
    CRV_MediaImporterRegistry importers;
    RegisterStillImporters(importers);
    for (const char* const name : {"a.jpg", "a.tiff", "a.bmp", "a.png"}) {
        const auto importer = FindMediaImporter(importers, In(name));
        ASSERT_TRUE(importer && importer->Load(In(name))) << name;
        int across = 0, down = 0;
        EXPECT_TRUE(importer->GetResolution(across, down)) << name;
        EXPECT_EQ(across, 150) << name;
        EXPECT_EQ(down, 150) << name;
    }
}

TEST_F(Drawing, OnlyWhatIsPrintedIsOnThePicture) {
    const auto visible = [&](auto&& change) {
        CRV_VexoObject& box = Add(MakeBox(96, 96, 96, 96), kRed);
        change(box);
        const bool seen = PagePicture(document, 20).At(1.5, 1.5) == kRed;
        PageClearLayers(*document.current_page);
        return seen;
    };
    EXPECT_TRUE(visible([](CRV_VexoObject&) {}));
    EXPECT_TRUE(visible([](auto& box) { box.SetCutDrawType(CutDrawType::PrintCutPrint); }));
    EXPECT_FALSE(visible([](auto& box) { box.SetCutDrawType(CutDrawType::PrintCutCut); }));
    EXPECT_FALSE(visible([](auto& box) { box.layer->SetVisible(false); }));
    EXPECT_FALSE(visible([](auto& box) { box.SetFillType(FillType::None); }));
}

// Draws one object on a surface of its own, 4 x 4 inches.
class Canvas {
public:
    Canvas() {
        EXPECT_TRUE(DrawSurfaceCreate(surface, 384, 384, DrawSurfaceKind::Image));
        DrawSurfaceClear(surface, kWhite);
    }
    [[nodiscard]] ObjectColor At(int x, int y) const { return PixelAt(surface, x, y); }
    CRV_DrawSurface surface;
};

TEST_F(Drawing, FlagsChooseColoursAndTransparency) {
    const auto box = MakeBox(96, 96, 96, 96);
    box->SetFillColor(kRed);
    box->SetStrokeType(StrokeType::None);
    using namespace DrawFlags;
    {
        Canvas canvas;
        box->Draw(canvas.surface, Fill | TranslucentFill);
        EXPECT_NEAR(ColorGreen(canvas.At(144, 144)), 255 * 0.2, 1);
        EXPECT_EQ(ColorRed(canvas.At(144, 144)), 255);
    }
    {
        Canvas canvas;
        box->Draw(canvas.surface, Fill | FillWithColorA, kGreen);
        EXPECT_EQ(canvas.At(144, 144), kGreen);
    }
    struct Case {
        CutDrawType type;
        ObjectColor edge;
    };
    for (const Case& c :
         {Case{CutDrawType::Cut, kRed}, Case{CutDrawType::Draw, kBlue},
          Case{CutDrawType::Score, kGreen}, Case{CutDrawType::PrintCutPrint, kWhite}}) {
        Canvas canvas;
        box->SetCutDrawType(c.type);
        cairo_translate(canvas.surface.Cairo(), 0.5, 0.5);
        box->Draw(canvas.surface, Stroke | CutDrawColors);
        EXPECT_EQ(canvas.At(144, 96), c.edge) << static_cast<int>(c.type);
        EXPECT_EQ(canvas.At(144, 144), kWhite);
    }
    // Neither the drawing nor its scale is left behind.
    Canvas canvas;
    box->DrawScaledInBox(canvas.surface, {0, 0, 384, 192}, Fill);
    EXPECT_EQ(canvas.At(192, 100), kRed);
    EXPECT_EQ(canvas.At(92, 100), kWhite);
    EXPECT_EQ(canvas.surface.scale, 1);
}

TEST_F(Drawing, SelectedNodesShowTheirHandles) {
    auto disc = Circles({96});
    disc->Translate(-1, -1);
    disc->SetStrokeType(StrokeType::None);
    disc->sub_paths[0]->nodes[3].selected = true;
    Canvas canvas;
    disc->Draw(canvas.surface, DrawFlags::NodeOverlay);
    const auto& nodes = disc->sub_paths[0]->nodes;
    // Beside the middle, where the lines of the handles end.
    const auto at = [&](std::size_t i) {
        return canvas.At(static_cast<int>(nodes[i].x) + 2, static_cast<int>(nodes[i].y) + 2);
    };
    EXPECT_EQ(at(3), 0xFF5555u);
    EXPECT_EQ(at(6), kWhite);
    int shown = 0;
    for (const CRV_VexoPathNode& node : nodes) shown += node.handles_shown;
    EXPECT_EQ(shown, 4) << "its own two and those at the far ends of both curves";
}

TEST(PrintedPicture, HasEachPlaceOfTheMatWhereThePrinterPutsIt) {
    EXPECT_EQ(PrintedPicture().PositionOf({10.7, 20}), (CRV_Point{10, 20}));
    const PrintedPicture lying{
        .turned = true, .height = 6, .units_x = 192, .units_y = 192, .origin = {2, 1}};
    EXPECT_EQ(lying.PositionOf({96, 48}), (CRV_Point{1054, 191}));
}

}  // namespace
