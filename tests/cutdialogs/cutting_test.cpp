#include <gmock/gmock.h>

#include <algorithm>

#include "document/page/page_render.h"
#include "foundation/registry.h"
#include "tests/cutdialogs/cut_user.h"
#include "tests/foundation/temporary_folder.h"

namespace {

constexpr int kCut = IDOK, kStop = IDCANCEL;
constexpr int kSettings = 3609, kProgress = 3642, kTest = 3620;

class Cutting : public CutUser {
protected:
    void Confirm() {
        InDialogWith(kSettings, [](HWND dialog) { Click(GetDlgItem(dialog, kCut)); });
    }
    void AddManyLines() {
        for (int i = 0; i < 300; ++i) AddBox(10 + i % 20 * 50, 10 + i / 20 * 60, 40, 50, 0);
    }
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

// The keys are with the picture, where a letter that comes late chooses no other material.
TEST_F(Cutting, BeginsWithTheMaterialOfTheLastCut) {
    const std::string material = cutter_.GetCurrentPreset().name;
    cutter_.GetMaterialPresets().AddPresetSorted({.name = "Vinyl", .locked = false});
    AddBox(100, 200, 96, 96, 0x0000FF);
    PlayedMachine machine;
    InDialogWith(kSettings, [](HWND dialog) {
        Type(dialog, "v");
        Key(dialog, Qt::Key_Down);
        WindowTest::Run(dialog);
        Key(dialog, Qt::Key_Return);
    });
    Answer("Cutting data was sent to the cutting machine");
    StartCut();
    EXPECT_EQ(cutter_.GetCurrentPreset().name, material);
}

TEST_F(Cutting, AnotherMaterialIsCutOnce) {
    constexpr int kMaterials = 3601, kTimes = 3639;
    CRV_VexoCutMaterialPresetManager& materials = cutter_.GetMaterialPresets();
    materials.AddPresetSorted({.name = "Leather", .locked = false});
    materials.currentPreset = materials.userPresets[0];
    cutter_.GetSettings().passes = 3;
    const auto choose = [](HWND dialog, int material) {
        const HWND list = GetDlgItem(dialog, kMaterials);
        SendMessageA(list, CB_SETCURSEL, static_cast<WPARAM>(material), 0);
        SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(kMaterials, CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(list));
        return WindowText(GetDlgItem(dialog, kTimes));
    };
    const int leather = static_cast<int>(materials.defaultPresets.size()) + 1;
    AddBox(100, 200, 96, 96, 0x0000FF);
    PlayedMachine machine;
    InDialogWith(kSettings, [&](HWND dialog) {
        EXPECT_EQ(choose(dialog, leather), "3");
        EXPECT_EQ(choose(dialog, leather - 1), "3") << "a heading is no material";
        EXPECT_EQ(choose(dialog, 0), "1");
        EXPECT_EQ(choose(dialog, leather), "3") << "a slip of the hand";
        EXPECT_EQ(choose(dialog, 0), "1");
        Click(GetDlgItem(dialog, kCut));
    });
    Answer("Cutting data was sent to the cutting machine");
    StartCut();
    EXPECT_EQ(cutter_.GetSettings().passes, 1);
    InDialogWith(kSettings, [&](HWND dialog) {
        EXPECT_EQ(choose(dialog, leather), "1");
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
}

TEST_F(Cutting, TellsWhenAllLiesBesideTheMaterial) {
    AddBox(900, 200, 96, 96, 0x0000FF);
    ASSERT_TRUE(DocumentSetMaterialSize(document_, 5000, 6000));
    Confirm();
    Answer("There are no shapes to Cut on the material (6 x 5 inches).");
    InDialogWith(kSettings, [](HWND dialog) { Click(GetDlgItem(dialog, kStop)); });
    StartCut();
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
        [this] {
            EXPECT_TRUE(IsWindowVisible(main_));
            EXPECT_FALSE(IsWindowVisible(panel_));
            Click(GetDlgItem(FindDialog(kProgress), kStop));
        });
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

// All that a machine is told beside the shapes, as the preferences keep it.
SettingsValues Stored(CRV_VexoCutter& cutter) {
    const UserFolder user;
    CRV_RegistryKey key;
    SettingsValues values;
    EXPECT_TRUE(key.Open(RegistryAccess::Write));
    cutter.SaveToRegistry(key);
    EXPECT_TRUE(key.Close());
    EXPECT_EQ(SettingsStore().Read(kPreferencesKey, values), 0);
    return values;
}

// The names of those that differ.
std::vector<std::string> Changes(const SettingsValues& before, const SettingsValues& after) {
    std::vector<std::string> names;
    for (const auto& [name, value] : after)
        if (const auto old = before.find(name); old == before.end() || old->second != value)
            names.push_back(name);
    return names;
}

// The user looks what comes of other numbers, and then wants the old ones.
class TriedSettings : public Cutting {
protected:
    static constexpr int kLists[] = {3614, 3615, 3618, 3619, 3629, 3635};
    static constexpr int kNumbers[] = {3616, 3617, 3624, 3626, 3639};
    static constexpr int kSliders[] = {3605, 3607};
    static constexpr int kSendsSpeed = 3613, kOrder = 3638, kOrderPreview = 3681;

    // The fields that can be changed, by their numbers.
    static std::map<int, std::string> Read(HWND dialog) {
        std::map<int, std::string> fields;
        const auto read = [&](int item, const std::string& value) {
            const HWND field = GetDlgItem(dialog, item);
            if (IsWindowVisible(field) && IsWindowEnabled(field)) fields[item] = value;
        };
        for (const int item : kNumbers) read(item, WindowText(GetDlgItem(dialog, item)));
        for (const int item : kLists)
            read(item, std::to_string(SendDlgItemMessageA(dialog, item, CB_GETCURSEL, 0, 0)));
        read(kSendsSpeed,
             std::to_string(SendDlgItemMessageA(dialog, kSendsSpeed, BM_GETCHECK, 0, 0)));
        return fields;
    }
    static void Write(HWND dialog, const std::map<int, std::string>& fields) {
        for (const auto& [item, value] : fields) {
            if (std::ranges::find(kNumbers, item) != std::end(kNumbers))
                SetDlgItemTextA(dialog, item, value.c_str());
            else if (item == kSendsSpeed)
                CheckDlgButton(dialog, item, static_cast<UINT>(std::stoi(value)));
            else
                SendDlgItemMessageA(dialog, item, CB_SETCURSEL,
                                    static_cast<WPARAM>(std::stoi(value)), 0);
        }
    }
    static void ChangeAll(HWND dialog) {
        std::map<int, std::string> fields = Read(dialog);
        for (auto& [item, value] : fields) {
            const auto last = SendDlgItemMessageA(dialog, item, CB_GETCOUNT, 0, 0) - 1;
            const bool is_list = std::ranges::find(kLists, item) != std::end(kLists);
            value = item == kSendsSpeed ? (value == "0" ? "1" : "0")
                    : is_list           ? std::to_string(value == "0" ? last : 0)
                                        : "3";
        }
        Write(dialog, fields);
    }
    // A look at the order, and a test where there is one: no machine is there.
    void TryAll(const CRV_VexoCutter& cutter) {
        Press(kOrder);
        InDialogWith(kOrderPreview, [](HWND dialog) { Click(GetDlgItem(dialog, IDOK)); });
        if (cutter.brand.choices.test == TestChoice::None) return;
        Press(kTest);
        When(
            "the question",
            [] { return FindDialog(kStop) && !GetDlgItem(FindDialog(kStop), kTest); },
            [] { Click(GetDlgItem(FindDialog(kStop), IDOK)); });
        Answer("The cutting machine was not found");
    }
};

TEST_F(TriedSettings, CancelGoesBackToTheMaterialAddedLast) {
    const UserFolder user;
    EXPECT_TRUE(cutter_.LoadPresetsFile(user.Path()).empty());
    const auto slide = [](Qt::Key key, int then) {
        return [key, then](HWND dialog) {
            SetFocus(GetDlgItem(dialog, 3607));
            WindowTest::Key(dialog, key);
            Click(GetDlgItem(dialog, then));
        };
    };
    InDialogWith(kSettings, slide(Qt::Key_End, 3602));
    InDialogWith(3631, [](HWND dialog) {
        SetDlgItemTextA(dialog, 3631, "Vinyl");
        Click(GetDlgItem(dialog, IDOK));
    });
    InDialogWith(kSettings, slide(Qt::Key_Home, kStop));
    StartCut();
    EXPECT_EQ(cutter_.GetCurrentPreset().name, "Vinyl");
    EXPECT_EQ(cutter_.GetSpeedAndForce().force, cutter_.GetPressureRange().highest);
    EXPECT_EQ(stored_, 1);
}

TEST_F(TriedSettings, AreGoneAfterCancelAndWhenTypedBack) {
    AddBox(100, 200, 96, 96, 0x0000FF);
    const UserFolder no_machines;
    setenv("VEXORA_DEVICE_ROOT", no_machines.Path().c_str(), 1);
    for (CRV_VexoCutter* cutter : CutterManagerFind(kCutterCatalogue)->cutters) {
        PlayedCutter quick(clock_, cutter->brand.keyPrefix);
        // This one's settings are of a kind of their own.
        if (cutter->brand.keyPrefix != "craftwell") cutter = &quick;
        SCOPED_TRACE(cutter->GetMachineDisplayName());
        const SettingsValues before = Stored(*cutter);
        std::map<int, std::string> shown;
        const auto cut = [&] {
            StartCutForCutter({.document = document_, .job = job_, .owner = main_}, *cutter);
        };
        InDialogWith(kSettings, [&](HWND dialog) {
            shown = Read(dialog);
            ChangeAll(dialog);
            for (const int slider : kSliders) {
                SetFocus(GetDlgItem(dialog, slider));
                Key(dialog, Qt::Key_End);
            }
        });
        TryAll(*cutter);
        Press(kStop);
        cut();
        EXPECT_THAT(Changes(before, Stored(*cutter)), testing::IsEmpty()) << "cancelled";

        InDialogWith(kSettings, [&](HWND dialog) {
            EXPECT_EQ(Read(dialog), shown);
            ChangeAll(dialog);
        });
        TryAll(*cutter);
        InDialogWith(kSettings, [&](HWND dialog) {
            Write(dialog, shown);
            Click(GetDlgItem(dialog, kCut));
        });
        Answer("The cutting machine was not found");
        cut();
        EXPECT_THAT(Changes(before, Stored(*cutter)), testing::IsEmpty()) << "typed back";
    }
    unsetenv("VEXORA_DEVICE_ROOT");
}

}  // namespace
