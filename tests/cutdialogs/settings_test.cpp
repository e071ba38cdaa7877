/*
 * Drives the dialogs for cutting as a user would: materials, choice of cutter, mat size, progress,
 * cutting order and the preview, with a check of the message numbers for the outcomes of a cut.
 * Controls are found by their numbers. A test first queues steps with Press, InDialogWith, When
 * and Answer, and the Run call at its end opens the dialog in which they are carried out in turn.
 * Their checks look at the cutter, the list of cutters or the stored file while the dialog is
 * still open.
 */
#include <gmock/gmock.h>

#include "cutdialogs/cut_outcome.h"
#include "cutdialogs/cut_preview.h"
#include "cutdialogs/cut_settings_dialog.h"
#include "cutdialogs/cutter_dialogs.h"
#include "cutdialogs/cutting_order_dialog.h"
#include "cutdialogs/preset_controls.h"
#include "cutdialogs/progress_dialog.h"
#include "cutdialogs/size_dialogs.h"
#include "cutter/cut_path_set.h"
#include "document/page/page.h"
#include "foundation/files.h"
#include "platform/windows/native_windows.h"
#include "tests/cutdialogs/cut_user.h"
#include "tests/foundation/temporary_folder.h"

namespace {

using Settings = CutUser;

// Only the materials of the cut settings.
class MaterialsDialog : public CRV_OkCancelDialog {
public:
    // The template is that of the whole settings dialog, but just the controls for materials are
    // connected, so the tests need no plan or device.
    explicit MaterialsDialog(CRV_VexoCutter& cutter)
        : CRV_OkCancelDialog(CRV_VexoCutSettingsDialog::kTemplate), presets_(cutter) {}

protected:
    // The controls exist only once the dialog has been created, so they are bound here and not in
    // the constructor. The callback has nothing to do because no other control depends on the
    // chosen material.
    bool OnInitDialog() override {
        presets_.BindTo(*this, [](const CRV_VexoCutMaterialPreset&) {});
        return true;
    }

private:
    CutPresetControls presets_;
};

TEST_F(Settings, MaterialsAreAddedReplacedAndDeleted) {
    const UserFolder user;
    EXPECT_TRUE(cutter_.LoadPresetsFile(user.Path()).empty());
    // Reads the file anew at each call, so a check sees what has been saved by then. A missing
    // file counts as empty text.
    const auto stored = [&] { return FileReadText(user.In("Cut_Gcc.xml")).value_or(""); };
    CRV_VexoCutMaterialPresetManager& presets = cutter_.GetMaterialPresets();
    const CRV_VexoControlCutPreview preview(document_);  // its window class
    // Makes a step that fills in the name and confirms it, for the several times the name is asked
    // for.
    const auto name = [](const char* text) {
        return [text](HWND dialog) {
            SetDlgItemTextA(dialog, 3631, text);
            Click(GetDlgItem(dialog, IDOK));
        };
    };
    Press(3602);
    // A name of spaces is refused, and the name can be entered again without another press of the
    // button. The second one is stored without the spaces around it.
    InDialogWith(3631, name("  "));
    Answer("Please enter a valid name for the preset.");
    InDialogWith(3631, name("  Vinyl "));
    InDialogWith(3605, [&](HWND dialog) {
        EXPECT_EQ(SendDlgItemMessageA(dialog, 3601, CB_GETCURSEL, 0, 0), 2);  // below a heading
        EXPECT_EQ(presets.userPresets.front().name, "Vinyl");
        // The file already holds the preset while the dialog is open; saving doesn't wait for OK.
        EXPECT_THAT(stored(), testing::HasSubstr("\"Vinyl\""));
        // Home takes the speed to its lowest value, which the next step reads as "1" before
        // storing it in the preset with 3603.
        SetFocus(GetDlgItem(dialog, 3605));
        Key(dialog, Qt::Key_Home);
    });
    InDialogWith(3605, [&](HWND dialog) {
        EXPECT_EQ(WindowText(GetDlgItem(dialog, 3606)), "1");
        Click(GetDlgItem(dialog, 3603));
    });
    Press(3602);
    // Names are compared without regard to case, so "vinyl" meets the existing "Vinyl". With No
    // there is still one preset, and its speed of 1 comes from the button pressed before.
    InDialogWith(3631, name("vinyl"));
    Answer("A preset with the name \"Vinyl\" already exists.", QMessageBox::No);
    InDialogWith(3604, [&](HWND dialog) {
        ASSERT_EQ(presets.userPresets.size(), 1U);
        EXPECT_EQ(presets.userPresets.front().speed, 1);
        Click(GetDlgItem(dialog, 3604));
    });
    Answer("Do you want to delete the preset \"Vinyl\"?", QMessageBox::Yes);
    InDialogWith(3604, [&](HWND dialog) {
        // With the last user preset gone there is nothing left to delete, and the first default
        // preset becomes the current one.
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, 3604)));
        EXPECT_TRUE(presets.userPresets.empty());
        EXPECT_THAT(stored(), testing::Not(testing::HasSubstr("Vinyl")));
        EXPECT_EQ(presets.currentPreset.name, presets.defaultPresets.front().name);
        // Cancel closes the dialog, but what was added and deleted has been stored by then.
        Click(GetDlgItem(dialog, IDCANCEL));
    });
    MaterialsDialog(cutter_).RunModal(CRV_VexoCutSettingsDialog::kTemplate, main_);
}

TEST_F(Settings, TheSecondCutBeginsWithTheSpeedOfTheFirst) {
    const CRV_VexoControlCutPreview preview(document_);
    for (const char* const brand : {"Roland", "xyron", "blackcat"}) {
        CRV_VexoCutter cutter(BrandOf(brand));
        // The cutter writes the expected text itself, so the comparison holds whatever scale or
        // unit the brand shows.
        const std::string fastest = cutter.FormatSpeed(cutter.GetSpeedRange().highest);
        InDialogWith(3605, [](HWND dialog) {
            SetFocus(GetDlgItem(dialog, 3605));
            Key(dialog, Qt::Key_End);
            Click(GetDlgItem(dialog, IDOK));
        });
        MaterialsDialog(cutter).Run(main_);
        InDialogWith(3605, [&](HWND dialog) {
            EXPECT_EQ(WindowText(GetDlgItem(dialog, 3606)), fastest) << brand;
            Click(GetDlgItem(dialog, IDOK));
        });
        // A new dialog object for the same cutter, so the speed can't come from the first dialog
        // and must have been kept in the cutter.
        MaterialsDialog(cutter).Run(main_);
    }
}

TEST_F(Settings, ACutterIsChosenAndRemoved) {
    CRV_VexoCutterManager& user = *CutterManagerFind(kUserCutters);
    user.cutters.clear();
    // The current cutter is cleared with the list, as it would otherwise point to one that the
    // list no longer has.
    user.current = nullptr;
    Press(3662);
    InDialogWith(3652, [](HWND dialog) {
        const HWND brands = GetDlgItem(dialog, 3651);
        // The start of -1 searches the whole list, and the match must be exact, so a longer name
        // that begins the same isn't taken.
        const LRESULT gcc = SendMessageA(brands, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                         reinterpret_cast<LPARAM>("GCC"));
        SendMessageA(brands, CB_SETCURSEL, static_cast<WPARAM>(gcc), 0);
        // Windows sends no notice when a selection is set by a message. The dialog gets it here,
        // so that it can offer the models of the brand before one is picked.
        SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(3651, CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(brands));
        // Entry 1 is the second model, checked below as modelIndex 1.
        SendDlgItemMessageA(dialog, 3652, CB_SETCURSEL, 1, 0);
        Click(GetDlgItem(dialog, IDOK));
    });
    InDialogWith(3663, [&](HWND dialog) {
        ASSERT_EQ(user.cutters.size(), 1U);
        EXPECT_EQ(user.current, user.cutters.front());
        EXPECT_EQ(user.current->modelIndex, 1);
        Click(GetDlgItem(dialog, 3663));
    });
    InDialogWith(3663, [&](HWND dialog) {
        EXPECT_TRUE(user.cutters.empty());
        EXPECT_EQ(user.current, nullptr);
        // This button needs a cutter and is disabled once none is left.
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, 3664)));
        Click(GetDlgItem(dialog, IDOK));
    });
    CRV_VexoCutterManagerDialog dialog;
    dialog.Run(main_);
    // The list ends as empty as it began, yet adding and removing must be reported as a change.
    EXPECT_TRUE(dialog.HasChanged());
}

TEST_F(Settings, ASizeThatNoMatHasIsntTaken) {
    int width = 12000;
    int height = 12000;
    InDialogWith(3331, [](HWND dialog) {
        SetDlgItemTextA(dialog, 3331, "20");
        // The width is fine and the height of 0 is below the least of 1.00, so the whole entry is
        // refused.
        SetDlgItemTextA(dialog, 3332, "0");
        Click(GetDlgItem(dialog, IDOK));
    });
    Answer("Please enter a value between 1.00 and 72.00");
    InDialogWith(3331, [&](HWND dialog) {
        // A refused entry must not change the caller's numbers, not even the side that was valid.
        EXPECT_EQ(width, 12000);
        // The dialog is still open with its 20, so just the height is entered again. 15.5 inches
        // become 15500 thousandths.
        SetDlgItemTextA(dialog, 3332, "15.5");
        Click(GetDlgItem(dialog, IDOK));
    });
    EXPECT_EQ(CRV_VexoCustomMatSizeDialog(width, height).Run(main_), IDOK);
    EXPECT_EQ(width, 20000);
    EXPECT_EQ(height, 15500);
}

TEST_F(Settings, PauseIsOfferedOnlyWhereTheMachineReadsIt) {
    CutJobBlock job;
    // Runs on a thread of its own while the dialog handles the clicks. It waits in turn for pause,
    // resume and cancel, so each click has to reach the work before the test can go on.
    job.work = [](CRV_VexoProgress& progress) {
        progress.SetCancelAllowed(true);
        progress.SetPauseAllowed(true);
        while (!progress.paused) std::this_thread::yield();
        // The button offers Resume once the work has confirmed that it stopped.
        progress.ConfirmPause();
        while (progress.paused) std::this_thread::yield();
        progress.HidePause();
        while (!progress.cancelled) std::this_thread::yield();
        return true;
    };
    // Makes a condition that holds when the button is visible, enabled and has this text. The
    // dialog is checked first because it may not be open yet.
    const auto shows = [](const char* text) {
        return [text] {
            const HWND dialog = FindDialog(3642);
            const HWND pause = GetDlgItem(dialog, 3643);
            return dialog && IsWindowVisible(pause) && IsWindowEnabled(pause) &&
                   WindowText(pause) == text;
        };
    };
    const auto press = [] { Click(GetDlgItem(FindDialog(3642), 3643)); };
    When("Pause", shows("Pause"), press);
    When("Resume", shows("Resume"), press);
    // Escape sets the cancelled flag that the work is waiting for, which lets its last loop end.
    When(
        "no Pause", [] { return !IsWindowVisible(GetDlgItem(FindDialog(3642), 3643)); },
        [] { Key(FindDialog(3642), Qt::Key_Escape); });
    // The dialog reports the cancel, while succeeded holds what the work returned, so both can be
    // true of one run.
    EXPECT_EQ(CRV_VexoProgressDialog(job).Run("Cut", main_), IDCANCEL);
    EXPECT_TRUE(job.succeeded);
}

TEST(CutOutcome, EachEndHasItsMessage) {
    EXPECT_EQ(GetCutOutcomeText({true, false, CutError::None}), 600);
    EXPECT_EQ(GetCutOutcomeText({true, true, CutError::None}), 605);
    // The error has its own message even when the second flag is set as well.
    EXPECT_EQ(GetCutOutcomeText({false, true, CutError::Communication}), 612);
    EXPECT_EQ(GetCutOutcomeText({false, false, CutError::NoCutter}), 617);
    EXPECT_EQ(GetCutOutcomeText({false, false, CutError::NothingGiven}), 620);
    EXPECT_EQ(GetCutOutcomeText({false, false, CutError::Busy}), 626);
}

// The machine of the fixture goes up an upright mat.
TEST_F(Settings, PathsLightUpAsTheMachineCutsThem) {
    for (const double y : {100.0, 300.0, 500.0}) AddBox(100, y, 90, 90, 0x0000FF);
    const CutPlan plan = MakeCutPlan(document_.current_page, {});
    const std::unique_ptr<CRV_VexoDevice> device = cutter_.CreateDevice();
    // Counts the rows of the picture that hold a reddish pixel, separately for the upper and the
    // lower half. A row counts once, however many such pixels it has.
    const auto red_rows = [](HWND dialog) {
        const QImage picture = NativeWidget(GetDlgItem(dialog, 3681))->grab().toImage();
        std::pair<int, int> rows(0, 0);  // of the upper half, and below
        for (int y = 0; y < picture.height(); ++y) {
            bool red = false;
            for (int x = 0; x < picture.width() && !red; ++x) {
                const QColor color = picture.pixelColor(x, y);
                // Comparing red with blue leaves out white and grey, where the two are alike.
                red = color.red() > color.blue() + 60;
            }
            if (red) ++(y < picture.height() / 2 ? rows.first : rows.second);
        }
        return rows;
    };
    InDialogWith(3681, [&](HWND dialog) {
        EXPECT_EQ(red_rows(dialog).first, 0);
        EXPECT_GT(red_rows(dialog).second, 10);
        // The dialog is given this same clock, so moving it on by half a minute brings the cutting
        // to its end, where no path is lit.
        clock_.Sleep(std::chrono::seconds(30));
    });
    When(
        "the end", [&] { return red_rows(FindDialog(3681)) == std::pair(0, 0); },
        [] {
            const HWND list = GetDlgItem(FindDialog(3681), 3682);
            SetFocus(list);
            // Up chooses the other direction in the list. The red must then begin in the upper
            // half, with none below.
            Key(list, Qt::Key_Up);
        });
    When(
        "the other way", [&] { return red_rows(FindDialog(3681)).first > 10; },
        [&] {
            EXPECT_EQ(red_rows(FindDialog(3681)).second, 0);
            Key(FindDialog(3681), Qt::Key_Escape);
        });
    CRV_VexoCuttingOrderDialog(*device, plan, true, clock_).Run(main_);
}

// The machine of the fixture begins at the right, at the bottom of an upright mat.
TEST_F(Settings, ThePreviewShowsWhereTheMachineWillCut) {
    AddBox(96, 96, 192, 192, 0x0000FF);
    CRV_VexoControlCutPreview preview(document_);
    // "#32770" is the window class of Windows dialogs and gives the preview a plain parent. The
    // child's own class comes with the preview object, which therefore has to be made first.
    const HWND dialog = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 400, 400,
                                        nullptr, nullptr, nullptr, nullptr);
    CreateWindowExA(0, "WNDCLASS_CONTROLVEXOCUTPREVIEW", "", WS_CHILD | WS_VISIBLE, 0, 0, 328, 328,
                    dialog, ChildId(7), nullptr, nullptr);
    ASSERT_TRUE(preview.Attach(7, dialog));
    // The window of 328 pixels less a margin of 20 on both sides leaves 288 for 12 inches. That is
    // 24 an inch, a quarter of 96.
    EXPECT_DOUBLE_EQ(preview.GetZoom(), 0.25);  // 24 pixels an inch
    const auto is_red = [&](int inch_x, int inch_y) {
        // Looks at the middle of a square inch, 12 pixels in from its edges, so lines on the
        // border don't matter. A COLORREF has red in its lowest byte and green in the next.
        const COLORREF color =
            ShownColor(preview.GetHandle(), {20 + 24 * inch_x + 12, 20 + 24 * inch_y + 12});
        return (color & 0xFF) > 200 && (color >> 8 & 0xFF) < 100;
    };
    // The place x, y is the upper left inch of the two by two inches that should be red.
    struct Case {
        CutMode mode;
        MatOrientation orientation;
        int x, y;
    };
    // The box keeps its place at 1, 1 in the first case. From the machine's origin it moves into a
    // corner: 10 plus its 2 inches reach the 12 of the mat, at the bottom when upright and at the
    // top when lying.
    const Case cases[] = {{CutMode::Wysiwyg, MatOrientation::Vertical, 1, 1},
                          {CutMode::Origin, MatOrientation::Vertical, 10, 10},
                          {CutMode::Origin, MatOrientation::Horizontal, 10, 0}};
    for (const Case& test : cases) {
        document_.orientation = test.orientation;
        const CutPlan plan = MakeCutPlan(document_.current_page, {});
        preview.ShowPlan(plan, test.mode);
        // All 144 square inches are checked, so red in a wrong place is found as well as red that
        // is missing.
        for (int x = 0; x < 12; ++x) {
            for (int y = 0; y < 12; ++y) {
                const bool inside = x >= test.x && x < test.x + 2 && y >= test.y && y < test.y + 2;
                EXPECT_EQ(is_red(x, y), inside) << x << ", " << y;
            }
        }
    }

    // The line around a sticker shows, and faintly what is only printed on it.
    CRV_VexoObject& sticker = *document_.current_page->layers.At(0)->GetObject(0);
    sticker.SetFillColor(0xFFFFFF);
    // Half an inch inside the sticker on all sides. Welded with it, this outline is printed but
    // not cut.
    CRV_VexoObject& print = AddBox(144, 144, 96, 96, 0);
    print.SetFillType(FillType::None);
    print.SetStrokeType(StrokeType::Color);
    for (CRV_VexoObject* const part : {&sticker, &print}) part->SetWeld(true);
    const CutPlan welded = MakeCutPlan(document_.current_page, {});
    preview.ShowPlan(welded, CutMode::Wysiwyg);
    const auto shade_at = [&](int x, int y) {
        return ShownColor(preview.GetHandle(), {x, y}) & 0xFF;
    };
    // The first point is on the sticker's upper edge, 1 inch down, and must be clearly dark. The
    // second is on the upper edge of the print, 1.5 inches down: lighter than the cut line but
    // still not blank.
    EXPECT_LT(shade_at(20 + 24 + 12, 20 + 24), 0xC0U);
    EXPECT_GT(shade_at(20 + 48, 20 + 36), shade_at(20 + 24 + 12, 20 + 24));
    EXPECT_LT(shade_at(20 + 48, 20 + 36), 0xF8U);

    // The ruler has a tick for each inch or centimetre.
    for (const auto& [units, ticks] :
         {std::pair{MatUnits::Inches, 13}, {MatUnits::Millimetres, 31}}) {
        document_.units = units;
        preview.ShowPlan(welded, CutMode::Wysiwyg);
        int found = 0;
        // Counts black pixels along one row of the ruler, which gives the number of ticks because
        // a tick is one pixel wide there.
        for (int x = 17; x < 328; ++x) found += ShownColor(preview.GetHandle(), {x, 13}) == 0;
        EXPECT_EQ(found, ticks);
    }
}

}  // namespace
