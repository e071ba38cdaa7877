#pragma once

#include <memory>

#include "cutdialogs/cut_launcher.h"
#include "cutter/cutter_catalogue.h"
#include "cutter/cutter_list.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "raster/image.h"
#include "raster/still_importers.h"
#include "tests/cutter/known_brand.h"
#include "tests/cutter/played_machine.h"
#include "tests/planned_user.h"

// A cutter whose time passes at once.
class PlayedCutter : public CRV_VexoCutter {
public:
    explicit PlayedCutter(Clock& clock, std::string_view brand = "gcc")
        : CRV_VexoCutter(BrandOf(brand)), clock_(clock) {}
    std::unique_ptr<CRV_VexoDevice> CreateDevice() override {
        return brand.makeDevice(this, clock_);
    }

private:
    Clock& clock_;
};

// A user in front of the cut dialogs, who has a page with shapes and a machine.
class CutUser : public PlannedUser {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        CreateCutterLists();
        CRV_VexoCutterManager& user = *CutterManagerFind(kUserCutters);
        user.cutters = {&cutter_};
        user.current = &cutter_;
        cutter_.GetSettings().holder = ToolHolder::Pen;
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        document_.current_page = document_.pages.front().get();
        main_ = CreateWindowExA(0, "#32770", "Vexora", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 900,
                                600, nullptr, nullptr, nullptr, nullptr);
        panel_ = CreateWindowExA(0, "#32770", "Layers", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100,
                                 main_, nullptr, nullptr, nullptr);
    }
    void TearDown() override {
        CutterManagerDestroyAll();
        PlannedUser::TearDown();
    }

    CRV_VexoObject& AddBox(double x, double y, double width, double height, ObjectColor color) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathBeginAt(x, y);
        shape->PathLineToDeferred(x + width, y);
        shape->PathLineToDeferred(x + width, y + height);
        shape->PathLineToDeferred(x, y + height);
        shape->PathLineToDeferred(x, y);
        ObjectFinishPaths(*shape);
        shape->SetFillType(FillType::Color);
        shape->SetFillColor(color);
        CRV_VexoObject& added = *shape;
        PageAddObject(*document_.current_page, std::move(shape));
        return added;
    }

    // All of one colour.
    void AddPhoto(double x, double y, double width, double height, ObjectColor color = 0x602020) {
        EnterSpecialObjects();
        if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
            RegisterStillImporters(*registry);
        CRV_Image pixels;
        ASSERT_TRUE(pixels.SetPixels(24, static_cast<int>(width), static_cast<int>(height)));
        pixels.Fill(color);
        auto photo = std::make_unique<CRV_VexoObjectImage>();
        ASSERT_TRUE(photo->SaveImageFiles(pixels));
        photo->SetPosition(x / 96, y / 96);
        PageAddObject(*document_.current_page, std::move(photo));
    }

    void StartCut() { StartCut(cutter_); }
    void StartCut(CRV_VexoCutter& cutter) {
        StartCutForCutter({.document = document_,
                           .job = job_,
                           .owner = main_,
                           .settings_changed = [this] { ++stored_; }},
                          cutter);
        EXPECT_TRUE(IsWindowEnabled(main_));
        EXPECT_TRUE(IsWindowVisible(main_));
        EXPECT_TRUE(IsWindowVisible(panel_));
    }

    PlayedClock clock_;
    PlayedCutter cutter_{clock_};
    CRV_VexoDocument document_;
    HWND main_ = nullptr;
    HWND panel_ = nullptr;
    CutJobBlock job_;
    int stored_ = 0;  // how often the settings were
};
