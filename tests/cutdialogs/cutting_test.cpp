#include "cutdialogs/cut_launcher.h"

#include "document/page/page_render.h"
#include "tests/cutdialogs/cut_user.h"

namespace {

constexpr int kCut = IDOK, kStop = IDCANCEL;
constexpr int kSettings = 3609, kProgress = 3642, kTest = 3620;

class Cutting : public CutUser {
protected:
    void StartCut() {
        StartCutForCutter({.document = document_,
                           .job = job_,
                           .owner = main_,
                           .settings_changed = [this] { ++stored_; }},
                          cutter_);
        EXPECT_TRUE(IsWindowEnabled(main_));
        EXPECT_TRUE(IsWindowVisible(main_));
        EXPECT_TRUE(IsWindowVisible(panel_));
    }
    void Confirm() {
        InDialogWith(kSettings, [](HWND dialog) { Click(GetDlgItem(dialog, kCut)); });
    }
    void AddManyLines() {
        for (int i = 0; i < 300; ++i) AddBox(10 + i % 20 * 50, 10 + i / 20 * 60, 40, 50, 0);
    }

    CutJobBlock job_;
    int stored_ = 0;
};

TEST_F(Cutting, FromTheDialogToTheMachine) {
    AddBox(100, 200, 96, 96, 0x0000FF);
    AddBox(400, 200, 96, 96, 0x00FF00);
    PlayedMachine machine;
    InDialogWith(kSettings, [](HWND dialog) {
        // The second colour stays in the material.
        LVITEMA box;
        box.state = 0x1000;
        box.stateMask = LVIS_STATEIMAGEMASK;
        SendDlgItemMessageA(dialog, 3612, LVM_SETITEMSTATE, 1, reinterpret_cast<LPARAM>(&box));
        Click(GetDlgItem(dialog, kCut));
    });
    InDialogWith(kProgress, [this](HWND) {
        EXPECT_TRUE(IsWindowVisible(main_));
        EXPECT_FALSE(IsWindowVisible(panel_));
    });
    Answer("Cutting data was sent to the cutting machine");
    StartCut();
    EXPECT_EQ(stored_, 1);
    EXPECT_EQ(
        machine.Received(),
        "IN;SP1;PA;PU11133,10075;PA;PU11134,9059;PA;PD11134,10075;PA;PD10118,10075;PA;PD10118,"
        "9059;PA;PD11134,9059;PA;PU0,0;!PG;PA;PU0,0;");
}

// A sheet of letter paper, on mats that it fills and on larger ones.
TEST_F(Cutting, KeepsWhatLiesOnTheSheet) {
    struct Case {
        MatOrientation orientation;
        int mat_width, mat_height;
        CRV_Bounds kept;
    };
    for (const auto& [orientation, mat_width, mat_height, kept] :
         {Case{MatOrientation::Vertical, 11000, 8500, {0, 0, 8.5, 11}},
          {MatOrientation::Vertical, 24000, 12000, {0, 0, 8.5, 11}},
          {MatOrientation::Horizontal, 11000, 8500, {0, 0, 11, 8.5}},
          {MatOrientation::Horizontal, 24000, 12000, {0, 3.5, 11, 12}}}) {
        document_.orientation = orientation;
        ASSERT_TRUE(DocumentSetMatSize(document_, mat_width, mat_height));
        ASSERT_TRUE(DocumentSetMaterialSize(document_, 11000, 8500));
        const CRV_VexoCutPathSetOptions cut = GetCutOptions(document_, false, 0);
        const CRV_Bounds sheet = GetPlaceOnMat(document_, {0, 0, 8.5, 11});
        for (const CRV_Bounds& place :
             {sheet, CRV_Bounds{cut.clipLeft, cut.clipTop, cut.clipRight, cut.clipBottom}}) {
            EXPECT_DOUBLE_EQ(place.min_x, kept.min_x);
            EXPECT_DOUBLE_EQ(place.min_y, kept.min_y);
            EXPECT_DOUBLE_EQ(place.max_x, kept.max_x);
            EXPECT_DOUBLE_EQ(place.max_y, kept.max_y);
        }
    }
}

TEST_F(Cutting, WithoutAColourThereIsNothingToCut) {
    Confirm();
    Answer("There are no shapes to Cut");
    InDialogWith(kSettings, [](HWND dialog) {
        SendDlgItemMessageA(dialog, 3614, CB_SETCURSEL, 0, 0);
        SetDlgItemTextA(dialog, 3616, "2.5");
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
    EXPECT_EQ(cutter_.GetSettings().holder, ToolHolder::Pen);
    EXPECT_EQ(cutter_.GetSettings().bladeOffset, 12);
    EXPECT_EQ(stored_, 0);
}

TEST_F(Cutting, ANumberThatCannotBeIsRefusedNotChanged) {
    AddBox(100, 200, 96, 96, 0x0000FF);
    PlayedMachine machine;
    constexpr int kBladeOffset = 3616, kOvercut = 3617, kPasses = 3639;
    for (const auto& [item, text, range] : {std::tuple{kBladeOffset, "5.1", "0.00 and 5.00"},
                                            {kBladeOffset, "", "0.00 and 5.00"},
                                            {kOvercut, ".", "0.00 and 10.00"},
                                            {kPasses, "", "1 and 10"},
                                            {kPasses, "11", "1 and 10"}}) {
        InDialogWith(kSettings, [item, text](HWND dialog) {
            SetDlgItemTextA(dialog, kBladeOffset, "5");
            SetDlgItemTextA(dialog, item, text);
            Click(GetDlgItem(dialog, kCut));
        });
        Answer(std::string("Please enter a value between ") + range);
        InDialogWith(kSettings, [item](HWND dialog) {
            EXPECT_EQ(GetFocus(), GetDlgItem(dialog, item));
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
    EXPECT_EQ(cutter_.GetSettings().bladeOffset, 12);
    EXPECT_EQ(cutter_.GetSettings().passes, 1);
    EXPECT_EQ(machine.Received(), "");
}

TEST_F(Cutting, TroublesAreToldAndTheNextCutWorks) {
    struct Case {
        PlayedMachine::Setup setup;
        const char* message;
    };
    const Case cases[] = {
        {{.vendorId = 1, .productId = 2}, "The cutting machine was not found."},
        {{.stopsReadingAfter = 0}, "Communication error occurred."},
        {{.closesAfter = 2000}, "Communication error occurred."},
        {{.pausePerByte = std::chrono::microseconds(1)}, "Cutting data was sent"},
        {{}, "Cutting data was sent"},
    };
    AddManyLines();
    for (const Case& test : cases) {
        PlayedMachine machine(test.setup);
        Confirm();
        Answer(test.message);
        StartCut();
    }
}

TEST_F(Cutting, AMachineThatAnotherProgramUsesIsNotCalledMissing) {
    AddBox(100, 200, 96, 96, 0x0000FF);
    PlayedMachine machine;
    DeviceFile other;
    ASSERT_TRUE(other.Open(machine.Root() + "/dev/usb/lp0"));
    Confirm();
    Answer("Another program is using the cutting machine");
    StartCut();
}

TEST_F(Cutting, CancelStopsAMachineThatCuts) {
    AddManyLines();
    PlayedMachine machine({.pausePerByte = std::chrono::microseconds(100)});
    Confirm();
    When(
        "the first moves",
        [&] {
            return machine.ReceivedCount() >= 500 &&
                   IsWindowEnabled(GetDlgItem(FindDialog(kProgress), kStop));
        },
        [] { Click(GetDlgItem(FindDialog(kProgress), kStop)); });
    Answer("Cutting session was cancelled");
    StartCut();
    EXPECT_FALSE(job_.thread.joinable());
    const std::string job = machine.Received();
    // What the line to the machine already held, some 15 000 bytes, still arrives.
    constexpr std::size_t kWholeJob = 25'000;
    EXPECT_LT(job.size(), kWholeJob);
    EXPECT_TRUE(job.ends_with(";PA;PU0,0;!PG;PA;PU0,0;")) << job;
}

TEST_F(Cutting, TheConnectionCanBeTestedWithTheSettingsOnTheScreen) {
    PlayedMachine machine;
    Press(kTest);
    When(
        "the question",
        [] {
            const HWND dialog = FindDialog(kStop);
            return dialog && !GetDlgItem(dialog, kTest);
        },
        [] { Click(GetDlgItem(FindDialog(kStop), IDOK)); });
    Answer("The test was sent");
    Press(kStop);
    StartCut();
    EXPECT_EQ(machine.Received(), "IN;SP1;PA;PU0,500;PA;PU0,0;!PG;PA;PU0,0;");
}

}  // namespace
