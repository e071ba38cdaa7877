#pragma once

#include <span>
#include <string>
#include <variant>

#include "workspace/app_settings.h"

// How a number of the preferences is kept and shown.
struct PreferenceUnit {
    const char* name = "";  // stands behind the field
    // A length, kept in so many units to the inch; it shows in the unit of the rulers.
    double per_inch = 0;
};

// One value of the Preferences dialog: a line that shows it and takes another one.
struct Preference {
    // A flag shows as a box to tick, a text as the path of a folder. Numbers keep to the range that
    // they have in the settings.
    using Place =
        std::variant<bool CRV_AppSettings::*, int CRV_AppSettings::*, double CRV_AppSettings::*,
                     std::string CRV_AppSettings::*, int RecentProjectsList::*>;

    const char* label;
    Place place;
    PreferenceUnit unit = {};
    // A whole number that isn't typed but chosen: 0 is the first of these.
    std::span<const char* const> choices = {};
};

struct PreferencePane {
    int number;  // commands open the dialog at one of them
    const char* title;
    std::span<const Preference> values;
};

// In the order of their tabs. A further value is one line in one of these, and nothing else.
[[nodiscard]] std::span<const PreferencePane> PreferencePanes();

namespace PreferencePaneId {
enum : int { General = 0, Mat = 1, Editing = 2, Libraries = 3, PrintAndCut = 4, Grid = 5 };
}
