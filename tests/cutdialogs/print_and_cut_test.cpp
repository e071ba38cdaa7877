#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "cutter/reg_marks.h"
#include "foundation/string_buffer.h"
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
        AddPhoto(250, 150, 500, 450);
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
    static void DoubleClickPad(int x, int y) {
        PressPad(x, y);
        if (const HWND pad = GetDlgItem(FindDialog(kPad), kPad)) {
            SendMessageA(pad, WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(x, y));
            SendMessageA(pad, WM_LBUTTONUP, 0, MAKELPARAM(x, y));
        }
    }
    // Steps of the machine, in the sizes that the pad has.
    void LeadHead(CRV_Point way) const {
        const std::pair<int, int> sizes[] = {
            {largest_, MK_SHIFT}, {50, 0}, {10, MK_CONTROL}, {smallest_, MK_CONTROL | MK_SHIFT}};
        for (const auto& [size, keys] : sizes) {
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
    // The head waits where the wanted mark should be. Its number may lie beside the sheet.
    void FindMarkByHand(char wanted, char taken) {
        InDialogWith(kPad, [this, wanted, taken](HWND dialog) {
            constexpr int kText = 3671;
            const bool is_at_top = PlaceOf('1').y < PlaceOf('3').y;
            const std::string place = wanted != '1' ? "clockwise"
                                      : is_at_top   ? "at the top left"
                                                    : "at the bottom left";
            EXPECT_THAT(WindowText(GetDlgItem(dialog, kText)), testing::HasSubstr(place));
            LeadHead(InMachine(LieOnMat(PlaceOf(taken))) - InMachine(PlaceOf(wanted)) + pointer_);
            DoubleClickPad(80, 80);
        });
    }
    void GoOn() {
        InDialogWith(kPad, [](HWND dialog) { Click(GetDlgItem(dialog, IDOK)); });
    }
    void ExpectCutOnSheet(const CutLines& cut) { ExpectCut(cut, LieOnMat); }
    void ExpectCut(const CutLines& cut, CRV_Point (*lies)(CRV_Point)) {
        constexpr double kMost = 0.2 / 25.4;
        const double most = kMost * used_->GetSettings().resolutionX;
        CutLine outline;
        for (const CRV_Point corner :
             {CRV_Point{300, 200}, {700, 200}, {700, 500}, {300, 500}, {300, 200}})
            outline.push_back(InMachine(lies(corner * (1 / 96.0))));
        ASSERT_EQ(cut.size(), 1U);
        for (const CRV_Point at : WalkAlong(cut[0], 100))
            EXPECT_LE(DistanceToLine(at, outline), most);
        for (const CRV_Point at : WalkAlong(outline, 100))
            EXPECT_LE(DistanceToLine(at, cut[0]), most);
    }

    // Leaves a played machine the time to answer.
    PlayedClock patient_{std::chrono::milliseconds(200)};
    PlayedCutter* used_ = nullptr;
    CRV_Point pointer_;
    int largest_ = 200, smallest_ = 2;  // steps of the pad
};

TEST_F(PrintAndCut, ByHandTheCutLiesOnThePrintedOutlines) {
    using Kind = PlayedMachine::Kind;
    struct Case {
        const char* brand;
        MatOrientation orientation;
        Kind kind;
        int vendor, product;
        // From the blade, where the program doesn't lead the pointer itself.
        CRV_Point pointer = {};
        int largest = 200, smallest = 2;
    };
    constexpr MatOrientation kUpright = MatOrientation::Vertical;
    constexpr MatOrientation kLying = MatOrientation::Horizontal;
    for (const Case& test :
         {Case{"silverbullet", kUpright, Kind::SerialPort, 0x0403, 0x6001},
          {"silverbullet", kLying, Kind::SerialPort, 0x0403, 0x6001},
          {"bosskut", kLying, Kind::Printer, 0x4348, 0x5584},
          {"ramtin", kUpright, Kind::SerialPort, 0x7447, 0x5419, {445, 445}, 300, 1}}) {
        SCOPED_TRACE(test.brand);
        PlayedCutter cutter(clock_, test.brand);
        Use(cutter, test.orientation);
        pointer_ = test.pointer;
        largest_ = test.largest;
        smallest_ = test.smallest;
        PlayedMachine machine(
            {.kind = test.kind, .vendorId = test.vendor, .productId = test.product});
        Press(kPrintAndCut);
        GoOn();
        // Who takes the first mark for the second one is asked again.
        for (const char label : {'1', '2', '3'}) FindMarkByHand(label, label == '2' ? '1' : label);
        Answer("No sheet can lie like this");
        for (const char label : {'1', '2', '3'}) FindMarkByHand(label, label);
        GoOn();
        Answer("Cutting data was sent");
        Cut();
        ExpectCutOnSheet(FollowPlotter(machine.Received()));
    }
}

// What was hidden stays around the marks; what was added or moved may have moved them.
TEST_F(PrintAndCut, ASheetThatWasPrintedBeforeIsCutOnItsPrintOrNotAtAll) {
    PlayedCutter cutter(clock_, "bosskut");
    Use(cutter, MatOrientation::Vertical);
    const std::array<CRV_Point, 3> printed{PlaceOf('1'), PlaceOf('2'), PlaceOf('3')};
    const auto find_marks = [&] {
        for (std::size_t mark = 0; mark < printed.size(); ++mark)
            InDialogWith(kPad, [&, mark](HWND) {
                const char label = static_cast<char>('1' + mark);
                LeadHead(InMachine(LieOnMat(printed[mark])) - InMachine(PlaceOf(label)));
                DoubleClickPad(80, 80);
            });
    };
    const auto begin = [&] {
        Press(kPrintAndCut);
        GoOn();
        find_marks();
    };
    CRV_VexoPage& page = *document_.current_page;
    CRV_VexoLayer& photo = *page.layers.At(0);
    const std::function<void()> changes[] = {
        [&] { photo.SetVisible(false); },
        [&] { photo.SetVisible(true); },
        [&] {
            for (CRV_VexoObject* const object : PageCollectPrintObjects(page))
                object->Translate(1, 2);
        },
    };
    for (const auto& change : changes) {
        PlayedMachine machine({.vendorId = 0x4348, .productId = 0x5584});
        change();
        begin();
        GoOn();
        Answer("Cutting data was sent");
        Cut();
        ExpectCutOnSheet(FollowPlotter(machine.Received()));
    }
    for (CRV_VexoObject* const object : PageCollectPrintObjects(page)) object->Translate(-1, -2);

    PlayedMachine machine({.vendorId = 0x4348, .productId = 0x5584});

    AddBox(750, 200, 20, 20, 0x0000FF);
    begin();
    Answer("The marks on this sheet stand 3.5 % closer together", QMessageBox::No);
    find_marks();
    Answer("The marks on this sheet stand 3.5 % closer together", QMessageBox::Yes);
    GoOn();
    Answer("Cutting data was sent");
    Cut();

    AddBox(400, 650, 20, 100, 0x0000FF);
    begin();
    Answer("The marks on this sheet stand 22.7 % closer together");
    Press(IDCANCEL);
    Cut();
}

TEST_F(PrintAndCut, OnASmallSheetAMarkMayBeMissedByAMillimetre) {
    PlayedCutter cutter(clock_, "bosskut");
    Use(cutter, MatOrientation::Vertical);
    PageClearLayers(*document_.current_page);
    AddBox(300, 200, 96, 96, 0x0000FF);
    PlayedMachine machine({.vendorId = 0x4348, .productId = 0x5584});
    Press(kPrintAndCut);
    GoOn();
    for (const int missed : {120, 48}) {  // thousandths of an inch
        for (const int way : {0, 0, missed})
            InDialogWith(kPad, [this, way](HWND) {
                LeadHead({static_cast<double>(way), 0});
                DoubleClickPad(80, 80);
            });
        if (missed == 120)
            Answer("The marks on this sheet stand 8.0 % closer together", QMessageBox::No);
    }
    GoOn();
    Answer("Cutting data was sent");
    Cut();
}

// The machine tells where its head stands when its pointer is on each of the marks, in the order of
// their numbers.
TEST_F(PrintAndCut, ByScanTheCutLiesOnThePrintedOutlines) {
    PlayedCutter cutter(patient_, "blackcat");
    ASSERT_TRUE(cutter.SelectModelByName("Cougar Pro"));
    cutter.GetSettings().laserOffsetX = 350;
    cutter.GetSettings().laserOffsetY = 60;
    constexpr CRV_Point pointer{350, -60};
    for (const MatOrientation orientation :
         {MatOrientation::Vertical, MatOrientation::Horizontal}) {
        Use(cutter, orientation);
        std::string places;
        for (const char label : {'1', '2', '3', '4'}) {
            const CRV_Point place = InMachine(LieOnMat(PlaceOf(label))) + pointer;
            places += FormatText("!%c:%.0f,%.0f;", label, place.x, place.y);
        }
        PlayedMachine machine({.kind = PlayedMachine::Kind::SerialPort,
                               .vendorId = 0x1A86,
                               .productId = 0x5523,
                               .answer = [&places](const std::string& job) {
                                   return job.ends_with("CO OZ;") ? places + "!OK;" : std::string();
                               }});
        Press(kPrintAndCut);
        for (int step = 0; step < 3; ++step) GoOn();
        Answer("Cutting data was sent");
        Cut();
        ExpectCutOnSheet(FollowPlotter(machine.Received()));
    }
}

// These count from the lowest corner of the marks, on a sheet smaller than the mat.
TEST_F(PrintAndCut, MachinesThatSearchGetTheWayFromTheirMarks) {
    struct Case {
        const char* brand;
        int product, steps;
        MatOrientation orientation;
        double aside = 0;  // how far from the mark itself the machine begins to count
    };
    constexpr MatOrientation kUpright = MatOrientation::Vertical;
    constexpr MatOrientation kLying = MatOrientation::Horizontal;
    for (const auto& [brand, product, steps, orientation, aside] :
         {Case{"silhouette_cameo", 0x1121, 3, kLying},
          {"silhouette_cameo", 0x1121, 3, kUpright, 4},
          {"silhouette", 0x111C, 3, kLying},
          {"graphtec", 0x110A, 2, kLying},
          {"graphtec", 0x110A, 2, kUpright}}) {
        SCOPED_TRACE(brand);
        PlayedCutter cutter(patient_, brand);
        Use(cutter, orientation);
        ASSERT_TRUE(DocumentSetMaterialSize(document_, 12000, 11000));
        PlayedMachine machine(
            {.vendorId = 0x0B4D, .productId = product, .answer = [](const std::string& job) {
                 const std::size_t last = job.rfind("TB123,");
                 const bool asked =
                     last != std::string::npos && job.find('\x03', last) + 3 >= job.size();
                 return asked ? std::string("0 0\x03") : std::string();
             }});
        Press(kPrintAndCut);
        for (int step = 0; step < steps; ++step) GoOn();
        Answer("Cutting data was sent");
        Cut();
        const CRV_VexoRegMarks marks(cutter, document_, *document_.current_page);
        const CRV_Bounds& corners = marks.GetPrintedMarks().corners;
        const CRV_Point one = InMachine({corners.min_x, corners.max_y});
        const CRV_Point other = InMachine({corners.max_x, corners.min_y});
        const CRV_Point first{std::min(one.x, other.x) - aside, std::min(one.y, other.y)};
        CutLines cut = FollowGpgl(machine.Received(), '\x03');
        for (CRV_Point& place : cut.at(0)) place = place + first;
        ExpectCut(cut, [](CRV_Point inches) { return inches; });
    }
}

// The head of a Silhouette runs on until it is told to stop.
TEST_F(PrintAndCut, WhateverEndsAPressStopsTheHead) {
    PlayedCutter cutter(clock_, "silhouette");
    Use(cutter, MatOrientation::Vertical);
    const std::string stop("\x1B\0\0", 3);
    const std::function<void(HWND pad)> ends[] = {
        [](HWND pad) { SendMessageA(pad, WM_LBUTTONUP, 0, MAKELPARAM(5, 5)); },
        [](HWND pad) { SendMessageA(pad, WM_KEYUP, VK_SPACE, 0); },
        [](HWND) { ReleaseCapture(); },
        [](HWND pad) { SetFocus(GetDlgItem(GetParent(pad), IDCANCEL)); },
        [](HWND pad) { SendMessageA(GetParent(pad), WM_CLOSE, 0, 0); },
    };
    for (const auto& end : ends) {
        PlayedMachine machine({.vendorId = 0x0B4D, .productId = 0x111C});
        Press(kPrintAndCut);
        GoOn();
        InDialogWith(kPad, [&](HWND dialog) {
            const HWND pad = GetDlgItem(dialog, kPad);
            SendMessageA(pad, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(80, 20));
            end(pad);
            if (FindDialog(kPad) != nullptr) {
                const std::string sent = machine.Received();
                EXPECT_EQ(sent.rfind('\x1B'), sent.rfind(stop) + stop.size()) << &end - ends;
                ReleaseCapture();
                Click(GetDlgItem(dialog, IDCANCEL));
            }
        });
        Cut();
        const std::string sent = machine.Received();
        EXPECT_NE(sent.find(std::string("\x1B\0\x02", 3)), std::string::npos);
        EXPECT_EQ(sent.rfind('\x1B'), sent.rfind(stop) + stop.size()) << &end - ends;
    }
}

TEST_F(PrintAndCut, WithoutTheMachineTheWizardBeginsAgain) {
    PlayedCutter cutter(clock_, "bosskut");
    Use(cutter, MatOrientation::Vertical);
    for (const bool found : {false, true}) {
        // It is pulled out while the head is led.
        PlayedMachine machine(
            {.vendorId = found ? 0x4348 : 1, .productId = 0x5584, .closesAfter = 60});
        Press(kPrintAndCut);
        GoOn();
        if (found)
            When(
                "the end of the machine", [&] { return machine.ReceivedCount() > 0; },
                [] {
                    for (int i = 0; i < 20 && FindDialog(kPad) != nullptr; ++i) PressPad(80, 20);
                });
        Answer(found ? "Communication error" : "The cutting machine was not found");
        InDialogWith(kPad, [](HWND dialog) {
            EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kPad)));
            Click(GetDlgItem(dialog, IDCANCEL));
        });
        Cut();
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
    InDialogWith(kPad, [](HWND dialog) { DoubleClick(GetDlgItem(dialog, IDOK)); });
    InDialogWith(kPad, [this](HWND) {
        LeadHead({300, 600});
        DoubleClickPad(80, 20);
        PressPad(80, 80);
    });
    When(
        "the cross",
        [] { return FindDialog(kPad) && !IsWindowEnabled(GetDlgItem(FindDialog(kPad), IDOK)); },
        [this] {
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

    constexpr int kFactoryOffset = 3675;
    Press(kCalibrate);
    Press(kFactoryOffset);
    Press(IDCANCEL);
    Cut();
    EXPECT_EQ(cutter.GetSettings().laserOffsetX, before.defaultLaserOffsetX);
    EXPECT_EQ(cutter.GetSettings().laserOffsetY, before.defaultLaserOffsetY);
}

}  // namespace
