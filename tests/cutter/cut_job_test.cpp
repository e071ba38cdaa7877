#include "cutter/cut_job.h"

#include <gtest/gtest.h>

#include "cutter/cutter_catalogue.h"
#include "document/object/dash_object.h"
#include "document/object/pattern_object.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/project/cutter_link.h"
#include "raster/image.h"

namespace {

class CutJob : public testing::Test {
protected:
    CRV_VexoObject& Add(FillType fill, ObjectColor color, StrokeType stroke = StrokeType::None) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        ShapeMakeRectangle(*shape, 1, 1);
        shape->SetFillType(fill);
        shape->SetFillColor(color);
        shape->SetStrokeType(stroke);
        shape->SetStrokeColor(color);
        CRV_VexoObject& added = *shape;
        PageAddObject(page_, std::move(shape));
        return added;
    }

    CRV_VexoPage page_;
    CRV_VexoCutJob job_;
};

constexpr ObjectColor kBlue = 0xFF0000;
constexpr ObjectColor kRed = 0x0000FF;

}  // namespace

TEST_F(CutJob, FilesThePageByColourAndCutsWhatIsChosen) {
    CRV_VexoObject& filled = Add(FillType::Color, kBlue);
    Add(FillType::Color, kRed);
    CRV_VexoObject& outline = Add(FillType::None, kBlue, StrokeType::Color);
    Add(FillType::None, kRed);
    Add(FillType::None, kBlue);
    Add(FillType::Color, kBlue).SetCutDrawType(CutDrawType::PrintCutPrint);
    Add(FillType::Color, kBlue).SetVisible(false, false);
    CutJobCollectObjects(job_, &page_, {});

    auto& groups = job_.groups.groups;
    ASSERT_EQ(groups.size(), 3U);
    EXPECT_EQ(groups[0].objects, (CutObjectList{&filled, &outline}));
    EXPECT_EQ(groups[1].color, kRed);
    EXPECT_EQ(groups[2].kind, ColorGroupKind::NoColor);
    EXPECT_EQ(groups[2].objects.size(), 2U);

    groups[1].enabled = false;
    EXPECT_EQ(job_.groups.CountEnabledGroups(), 2);
    EXPECT_EQ(CutJobMakePass(job_).objects.size(), 4U);
    groups[2].enabled = false;
    CRV_VexoCutPass& pass = CutJobMakePass(job_);
    EXPECT_EQ(job_.passes.size(), 1U);
    EXPECT_EQ(pass.objects, groups[0].objects);

    CRV_Image swatch;
    ASSERT_TRUE(swatch.SetPixels(24, 8, 8));
    CutPassDrawColorSwatch(pass, swatch);
    EXPECT_EQ(swatch.Row(4)[3 * 4], 0);
    EXPECT_EQ(swatch.Row(4)[3 * 4 + 2], 255);
    pass.objects = groups[2].objects;
    CutPassDrawColorSwatch(pass, swatch);
    const auto pixel = static_cast<std::size_t>(swatch.BytesPerPixel());
    EXPECT_GT(swatch.Row(4)[4 * pixel], swatch.Row(4)[4 * pixel + 1]);
    EXPECT_EQ(swatch.Row(0)[7 * pixel + 1], 255);
}

TEST_F(CutJob, WeldMarksAreOnAgainAfterThePass) {
    CRV_VexoObject& welded = Add(FillType::Color, kBlue);
    welded.SetWeld(true);
    CutJobCollectObjects(job_, &page_, {});
    EXPECT_TRUE(welded.weld);
    CRV_VexoCutPass& pass = CutJobMakePass(job_);
    CutPassPrepare(pass, {});
    CutObjectList cut;
    CollectEffectiveCutObjects(pass, cut);
    EXPECT_EQ(cut.size(), 1U);
    CutPassRestoreWeldFlags(pass);
    EXPECT_TRUE(welded.weld);
}

TEST_F(CutJob, APrintedPageShowsWhatIsWeldedAsOne) {
    CreateCutterLists();
    CRV_VexoObject& first = Add(FillType::Color, kBlue);
    CRV_VexoObject& second = Add(FillType::Color, kBlue);
    CRV_VexoObject& cutOnly = Add(FillType::Color, kBlue);
    second.SetPosition(0.5, 0.5);
    first.SetWeld(true);
    second.SetWeld(true);
    cutOnly.SetCutDrawType(CutDrawType::PrintCutCut);
    CutObjectList drawn;
    GetCutterLink().ForEachPrepared({&first, &second, &cutOnly}, [&](CRV_VexoObject& object) {
        drawn.push_back(&object);
        EXPECT_NEAR(object.GetWidth(), 1.5, 0.01);
    });
    EXPECT_EQ(drawn.size(), 1U);
    EXPECT_TRUE(first.weld && second.weld);
}

TEST_F(CutJob, GoesOnWithItsDashesWhenThePageIsPrintedMeanwhile) {
    CreateCutterLists();
    const double lengths[] = {6, 6};
    const CRV_VexoLineStyle dashes(lengths);
    CRV_VexoObject& dashed = Add(FillType::None, kBlue, StrokeType::Color);
    dashed.SetDashPattern(&dashes, false);
    CutJobCollectObjects(job_, &page_, {});
    const CutObjectList found = CutJobMakePass(job_).objects;
    ASSERT_EQ(found.size(), 1U);
    EXPECT_NE(found[0], &dashed);
    GetCutterLink().ForEachPrepared({&dashed}, [&](CRV_VexoObject& object) {
        EXPECT_NE(&object, found[0]);
        EXPECT_EQ(object.sub_paths.size(), found[0]->sub_paths.size());
    });
    EXPECT_EQ(dashed.dash_object.get(), found[0]);
}
