/*
 * Drives the preference dialogs through their real controls and compares the outcome with the live
 * AppSettings and, for the general preferences, with the registry. A test hands its actions to In,
 * which has them run in the dialog that a command opens. The actions find controls by the text of
 * their labels, type or click, and press OK or Cancel. Settings are compared after In has
 * returned.
 */
#include "app/preference_panes.h"
#include "tests/app/open_program.h"

namespace {

// The dialog as a person uses it: their hands are in it while a command runs it.
class PreferencesDialogTest : public MainWindowTest {
protected:
    // The search goes through nested children too and stops at the first whose text is exactly the
    // one wanted. Null means that there is none.
    static HWND Find(HWND parent, const std::string& text) {
        struct Search {
            const std::string& text;
            HWND found = nullptr;
        } search{text};
        EnumChildWindows(
            parent,
            [](HWND child, LPARAM data) -> BOOL {
                auto& wanted = *reinterpret_cast<Search*>(data);
                if (WindowText(child) == wanted.text) wanted.found = child;
                return wanted.found == nullptr;
            },
            reinterpret_cast<LPARAM>(&search));
        return search.found;
    }
    // The field behind the label.
    static HWND FieldOf(HWND dialog, const std::string& label) {
        // The label's own parent is asked, which may be a pane inside the dialog. The answer is
        // the next control with a tab stop, so a label has to stand right before its field in the
        // tab order.
        const HWND text = Find(dialog, label);
        return GetNextDlgTabItem(GetParent(text), text, FALSE);
    }
    static void Enter(HWND dialog, const std::string& label, const char* text) {
        SetWindowTextA(FieldOf(dialog, label), text);
    }
    static void Press(HWND dialog, int button) {
        SendMessageA(GetDlgItem(dialog, button), BM_CLICK, 0, 0);
    }
    void In(int command, std::function<void(HWND dialog)> hands) {
        // The hands must be known before the command opens its dialog. A failed ASSERT here leaves
        // In, not the test that called it.
        InDialogWith(IDOK, std::move(hands));
        ASSERT_TRUE(Choose(command));
    }
    static CRV_AppSettings Stored() {
        CRV_AppSettings stored;
        AppSettingsResetDefaults(stored);
        // Read into a separate copy, so a value that reached AppSettings but not the registry is
        // noticed. ASSERT can't be used in a function that returns a value.
        EXPECT_TRUE(AppSettingsReadRegistry(stored));
        return stored;
    }
};

TEST_F(PreferencesDialogTest, EveryBoxAndNumberReachesItsSetting) {
    for (const PreferencePane& pane : PreferencePanes()) {
        for (const Preference& preference : pane.values) {
            SCOPED_TRACE(preference.label);
            if (const auto* const flag = std::get_if<bool CRV_AppSettings::*>(&preference.place)) {
                const bool before = AppSettings.*(*flag);
                In(CommandId::Preferences, [&](HWND dialog) {
                    SendMessageA(Find(dialog, preference.label), BM_CLICK, 0, 0);
                    Press(dialog, IDCANCEL);
                });
                EXPECT_EQ(AppSettings.*(*flag), before) << "cancelled";
                In(CommandId::Preferences, [&](HWND dialog) {
                    SendMessageA(Find(dialog, preference.label), BM_CLICK, 0, 0);
                    Press(dialog, IDOK);
                });
                EXPECT_EQ(AppSettings.*(*flag), !before);
                EXPECT_EQ(Stored().*(*flag), !before);
            }
            if (const auto* const number =
                    std::get_if<double CRV_AppSettings::*>(&preference.place)) {
                const double before = AppSettings.*(*number);
                In(CommandId::Preferences, [&](HWND dialog) {
                    Enter(dialog, preference.label, "2");
                    Press(dialog, IDOK);
                });
                // A per_inch below 1 counts as a factor of 1: with 0 the setting must become 2,
                // with 10 it must become 20.
                EXPECT_EQ(AppSettings.*(*number), 2 * std::max(preference.unit.per_inch, 1.0));
                // Had the setting held this value before, the check above would pass with nothing
                // written.
                EXPECT_NE(AppSettings.*(*number), before);
                EXPECT_EQ(Stored().*(*number), AppSettings.*(*number));
            }
        }
    }
}

TEST_F(PreferencesDialogTest, LengthsShowInTheUnitOfTheRulersAndImpossibleOnesAreRefused) {
    Choose(CommandId::RulerMillimetres);
    Choose(CommandId::FirstSnapMillimetres + 1);
    // Taken as inches, this is 8.46582 mm, or 8.47 at two decimals, and 8.47 / 25.4 gives about
    // 0.33346. Converting the shown text back would therefore change the setting.
    AppSettings.arrow_key_increment = 0.3333;
    In(CommandId::CustomizeGrid, [&](HWND dialog) {
        EXPECT_TRUE(IsWindowVisible(FieldOf(dialog, "Distance of the lines:")));
        EXPECT_EQ(WindowText(FieldOf(dialog, "Distance of the lines:")), "25.40");
        const std::string arrows = WindowText(FieldOf(dialog, "The arrow keys move by:"));
        Enter(dialog, "The arrow keys move by:", "9");
        // The refused OK must leave the dialog open with the focus in the wrong field, so the same
        // hands can go on and correct it.
        Enter(dialog, "Distance of the lines:", "0");
        Press(dialog, IDOK);
        EXPECT_TRUE(IsWindowVisible(dialog)) << "no lines can be that near";
        EXPECT_EQ(GetFocus(), FieldOf(dialog, "Distance of the lines:"));
        Enter(dialog, "Distance of the lines:", "20");
        Enter(dialog, "Found by eye, from the shapes:", "");
        Press(dialog, IDOK);
        EXPECT_EQ(GetFocus(), FieldOf(dialog, "Found by eye, from the shapes:")) << "not 0";
        Enter(dialog, "Found by eye, from the shapes:", "9");
        Enter(dialog, "The arrow keys move by:", arrows.c_str());
        // A decimal comma is accepted: 12.7 / 25.4 = 0.5 inch. With 2 subdivisions the snap step
        // is 0.5 / 2 = 0.25.
        Enter(dialog, "Distance of the lines:", "12,7");
        Enter(dialog, "Subdivisions:", "2");
        Press(dialog, IDOK);
    });
    EXPECT_DOUBLE_EQ(AppSettings.user_grid_hdistance, 0.5);
    EXPECT_DOUBLE_EQ(AppSettingsGetSnapStep(AppSettings, window_->workspace.document.units), 0.25);
    EXPECT_EQ(AppSettings.arrow_key_increment, 0.3333) << "typed back, never rounded";
}

}  // namespace
