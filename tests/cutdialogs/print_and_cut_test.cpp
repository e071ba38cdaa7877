#include <cmath>
#include <numbers>

#include "cutdialogs/cut_launcher.h"
#include "cutter/reg_marks.h"
#include "tests/cutdialogs/cut_user.h"
#include "tests/cutter/spoken_lines.h"

namespace {

constexpr int kSettings = 3609, kPrintAndCut = 3636, kCalibrate = 3637, kPad = 1461;

// A sheet that was printed a little too long, and lies turned by 2 degrees and 3 mm aside.
CRV_Point LieOnMat(CRV_Point inches) {
    constexpr double kAngle = 2 * std::numbers::pi / 180, kAside = 3 / 25.4;
    const CRV_Point sheet{inches.x, inches.y * 1.005};
    return {sheet.x * std::cos(kAngle) - sheet.y * std::sin(kAngle) + kAside,
            sheet.x * std::sin(kAngle) + sheet.y * std::cos(kAngle) - kAside};
}

class PrintAndCut : public CutUser {
protected:
    void Use(PlayedCutter& cutter, MatOrientation orientation) {
        used_ = &cutter;
        CutterManagerFind(kUserCutters)->current = &cutter;
        cutter.GetSettings().holder = ToolHolder::Pen;
        document_.orientation = orientation;
        ASSERT_TRUE(DocumentSetMatSize(document_, 24000, 12000));
        ASSERT_TRUE(DocumentSetMaterialSize(document_, 24000, 12000));
        PageClearLayers(*document_.current_page);
        AddBox(300, 200, 400, 300, 0x0000FF);
    }
    void Cut() { StartCutForCutter({.document = document_, .job = job_, .owner = main_}, *used_); }
    // Where a place of the page is in the machine.
    [[nodiscard]] CRV_Point InMachine(CRV_Point inches) const {
        return used_->MirrorForDevice(inches * used_->GetSettings().resolutionX,
                                      GetCutMat(document_));
    }

    static void PressPad(int x, int y, int keys = 0) {
        const HWND pad = GetDlgItem(FindDialog(kPad), kPad);
        SendMessageA(pad, WM_LBUTTONDOWN, static_cast<WPARAM>(MK_LBUTTON | keys), MAKELPARAM(x, y));
        SendMessageA(pad, WM_LBUTTONUP, static_cast<WPARAM>(keys), MAKELPARAM(x, y));
    }
    // Steps of the machine, in the sizes that the pad has.
    static void LeadHead(CRV_Point way) {
        constexpr std::pair<int, int> kSizes[] = {
            {200, MK_SHIFT}, {50, 0}, {10, MK_CONTROL}, {2, MK_CONTROL | MK_SHIFT}};
        for (const auto& [size, keys] : kSizes) {
            for (; std::abs(way.x) >= size; way.x -= std::copysign(size, way.x))
                PressPad(80, way.x > 0 ? 20 : 140, keys);
            for (; std::abs(way.y) >= size; way.y -= std::copysign(size, way.y))
                PressPad(way.y > 0 ? 20 : 140, 80, keys);
        }
    }
    [[nodiscard]] CRV_Point PlaceOf(char label) const {
        const CRV_VexoRegMarks marks(*used_, document_, *document_.current_page);
        for (const CRV_VexoRegMarks::Mark& mark : marks.GetMarks())
            if (mark.label[0] == label) return mark.place;
        return {};
    }
    // The head waits where the wanted mark should be.
    void FindMarkByHand(char wanted, char taken) {
        InDialogWith(kPad, [this, wanted, taken](HWND) {
            LeadHead(InMachine(LieOnMat(PlaceOf(taken))) - InMachine(PlaceOf(wanted)));
            PressPad(80, 80);
        });
    }
    void ExpectCutOnSheet(const CutLines& cut) {
        constexpr double kMost = 0.2 / 25.4;
        const double most = kMost * used_->GetSettings().resolutionX;
        CutLine outline;
        for (const CRV_Point corner :
             {CRV_Point{300, 200}, {700, 200}, {700, 500}, {300, 500}, {300, 200}})
            outline.push_back(InMachine(LieOnMat(corner * (1 / 96.0))));
        ASSERT_EQ(cut.size(), 1U);
        for (const CRV_Point at : WalkAlong(cut[0], 100))
            EXPECT_LE(DistanceToLine(at, outline), most);
        for (const CRV_Point at : WalkAlong(outline, 100))
            EXPECT_LE(DistanceToLine(at, cut[0]), most);
    }

    PlayedCutter* used_ = nullptr;
    CutJobBlock job_;
};

TEST_F(PrintAndCut, ByHandTheCutLiesOnThePrintedOutlines) {
    PlayedCutter cutter(clock_, "silverbullet");
    for (const MatOrientation orientation :
         {MatOrientation::Vertical, MatOrientation::Horizontal}) {
        Use(cutter, orientation);
        PlayedMachine machine(
            {.kind = PlayedMachine::Kind::SerialPort, .vendorId = 0x0403, .productId = 0x6001});
        Press(kPrintAndCut);
        InDialogWith(kPad, [](HWND dialog) { Click(GetDlgItem(dialog, IDOK)); });
        // Who takes the first mark for the second one is asked again.
        for (const char label : {'1', '2', '3'}) FindMarkByHand(label, label == '2' ? '1' : label);
        Answer("No sheet can lie like this");
        for (const char label : {'1', '2', '3'}) FindMarkByHand(label, label);
        InDialogWith(kPad, [](HWND dialog) { Click(GetDlgItem(dialog, IDOK)); });
        Answer("Cutting data was sent");
        Cut();
        ExpectCutOnSheet(FollowPlotter(machine.Received()));
    }
}

// The pointer stands 0.6 inches beside the blade, and a little behind it.
TEST_F(PrintAndCut, TheWizardFindsOutWhereThePointerStands) {
    PlayedCutter cutter(clock_, "silverbullet");
    Use(cutter, MatOrientation::Vertical);
    const CRV_VexoCutterSettings before = cutter.GetSettings();
    PlayedMachine machine(
        {.kind = PlayedMachine::Kind::SerialPort, .vendorId = 0x0403, .productId = 0x6001});
    Press(kCalibrate);
    InDialogWith(kPad, [](HWND dialog) { Click(GetDlgItem(dialog, IDOK)); });
    InDialogWith(kPad, [](HWND dialog) {
        LeadHead({400, 600});
        Click(GetDlgItem(dialog, IDOK));
    });
    When(
        "the cross",
        [] { return FindDialog(kPad) && !IsWindowEnabled(GetDlgItem(FindDialog(kPad), IDOK)); },
        [] {
            LeadHead({20, -40});
            PressPad(80, 80);
        });
    Press(IDCANCEL);
    Cut();
    EXPECT_EQ(cutter.GetSettings().laserOffsetX, before.laserOffsetX + 20);
    EXPECT_EQ(cutter.GetSettings().laserOffsetY, before.laserOffsetY + 40);
    const CutLines cross = FollowPlotter(machine.Received());
    ASSERT_EQ(cross.size(), 2U);
    EXPECT_EQ(cross[0], (CutLine{{200, 600}, {600, 600}}));
    EXPECT_EQ(cross[1], (CutLine{{400, 400}, {400, 800}}));
}

}  // namespace
