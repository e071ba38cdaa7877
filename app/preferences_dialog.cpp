/*
 * Builds the pages of the preferences dialog from the tables of panes and brings what was entered
 * into the settings in two stages. The pages work on the dialog's own copy of the settings, to
 * which their controls are tied. On OK the pages take their entries in the order of the tabs, and
 * the first one with a refused number comes to the front and stops the process. Only when all have
 * succeeded does the copy replace the caller's settings, so cancelling changes nothing there.
 */
#include "app/preferences_dialog.h"

#include <algorithm>
#include <cmath>

#include "document/project/ruler_units.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"

namespace {

constexpr int kTabs = 3701;
constexpr int kPageTemplate = 2111;
constexpr int kFirstItem = 3710;
constexpr int kPaneFrame = 2;  // pixels

// Dialog units.
constexpr int kRowHeight = 17, kLeft = 7, kTop = 7, kRight = 248;
constexpr int kFieldLeft = 128, kFieldWidth = 50, kUnitLeft = kFieldLeft + kFieldWidth + 4;

SettingRange RangeOf(int CRV_AppSettings::*value) {
    return AppSettingsGetRange(value);
}
SettingRange RangeOf(double CRV_AppSettings::*value) {
    return AppSettingsGetRange(value);
}
// The length of the list isn't a direct member of the settings, so its range comes from the list's
// own limit. Zero is allowed.
SettingRange RangeOf(int RecentProjectsList::*) {
    return {0, RecentProjectsList::kLargestMaximum};
}

template <class Value>
Value& ValueAt(CRV_AppSettings& settings, Value CRV_AppSettings::*place) {
    return settings.*place;
}
// Goes one step further, through recent_projects, so that AddRow can treat this value like a
// direct member.
int& ValueAt(CRV_AppSettings& settings, int RecentProjectsList::*place) {
    return settings.recent_projects.*place;
}

}  // namespace

// What a tab shows.
class PreferencePage : public Form {
public:
    PreferencePage(const PreferencePane& pane, CRV_AppSettings& settings, MatUnits units)
        : Form(kPageTemplate), pane_(pane), settings_(settings), units_(units) {}

    // The settings take what was entered. False at a number that can't be; its field has the keys
    // then.
    bool Take() {
        // Ticks, paths and choices arrive here. Numbers follow through their own takers, as they
        // have to be checked. A refusal leaves the numbers before it already written, but only in
        // the dialog's copy.
        TakeValues();
        for (const Action& take : number_takers_) {
            // The takers report only through this pointer; one left from an earlier attempt would
            // refuse a good number.
            refused_ = nullptr;
            take();
            if (refused_ == nullptr) continue;
            Beep();
            refused_->TakeFocus();
            return false;
        }
        return true;
    }

protected:
    bool OnInitDialog() override {
        for (const Preference& preference : pane_.values) {
            // The type of the member pointer picks the AddRow: flags and texts have their own,
            // numbers go to the template.
            std::visit([&](auto place) { AddRow(preference, place); }, preference.place);
            // A row has two ids, the second for the button of a path: 3710 and 3711, then 3712 and
            // 3713.
            item_ += 2;
            top_ += kRowHeight;
        }
        return true;
    }

private:
    void AddRow(const Preference& preference, bool CRV_AppSettings::*place) {
        AddItem("check", preference.label, item_, {kLeft, top_, kRight, top_ + 11});
        Bind(item_, settings_.*place);
    }

    void AddRow(const Preference& preference, std::string CRV_AppSettings::*place) {
        AddLabel(preference.label);
        AddItem("edit", "", item_, {kFieldLeft, top_, kRight - 20, top_ + 14});
        CRV_ControlEditBox& box = Bind(item_, settings_.*place);
        AddItem("button", "...", item_ + 1, {kRight - 16, top_, kRight, top_ + 14});
        // The chosen folder goes only into the box; the setting gets it with the other values in
        // Take.
        Bind(item_ + 1, [this, &box] {
            FileDialogRequest request;
            request.initial_name = box.GetText();
            FileDialogResult folder;
            if (ShowFileDialog(GetHandle(), request, FileDialogKind::Folder, folder))
                box.SetText(folder.path);
        });
    }

    template <class Place>
    void AddRow(const Preference& preference, Place place) {
        auto& value = ValueAt(settings_, place);
        AddLabel(preference.label);
        // Only an int can be the position in a list, so for a double this block is dropped at
        // compile time.
        if constexpr (std::is_same_v<decltype(value), int&>) {
            if (!preference.choices.empty()) {
                AddItem("drop list", "", item_, {kFieldLeft, top_, kRight, top_ + 14});
                Bind(item_, value, {preference.choices.begin(), preference.choices.end()});
                return;
            }
        }
        AddNumber(preference.unit, value, RangeOf(place));
    }

    template <class Number>
    void AddNumber(const PreferenceUnit& unit, Number& value, const SettingRange& range) {
        constexpr bool kIsWhole = std::is_same_v<Number, int>;
        const bool is_length = unit.per_inch != 0;
        // Stored units per shown unit. With 20 to the inch and rulers in inches it is 20: a stored
        // decimal 5 is shown as 0.25, and a typed 0.5 is taken as 10.
        const double per_shown = is_length ? unit.per_inch / UnitsPerInch(units_) : 1;
        const int decimals = is_length ? LengthDecimals(units_) : 2;
        AddItem("edit", "", item_, {kFieldLeft, top_, kFieldLeft + kFieldWidth, top_ + 14});
        AddItem("label", is_length ? UnitName(units_) : unit.name, 0,
                {kUnitLeft, top_ + 3, kRight, top_ + 12});

        // Held by pointer, so the box keeps its address when numbers_ grows; its taker refers to
        // it.
        auto made = std::make_unique<CRV_ControlEditBox>();
        CRV_ControlEditBox& box = *made;
        numbers_.push_back(std::move(made));
        Bind(box, item_);
        if (kIsWhole)
            box.SetKind(EditKind::Integer);
        else
            box.SetKind(range.lowest < 0 ? EditKind::SignedDecimal : EditKind::Decimal);
        if (kIsWhole)
            box.SetTextInt(static_cast<int>(value));
        else
            box.SetDoubleText(decimals, value / per_shown);

        // The range is copied, since the one passed in is a temporary of AddRow. The text is read
        // back from the box, so that it compares equal as long as nobody edits it.
        number_takers_.emplace_back(
            [this, &box, &value, per_shown, range, first = value, shown = box.GetText()] {
                // What shows is rounded.
                if (box.GetText() == shown) {
                    // An untouched third would otherwise be stored as its rounded text. Writing
                    // the first value back also matters when an earlier attempt took another
                    // number and the user has since restored the old text.
                    value = first;
                    return;
                }
                // Conversion can push a number typed at the limit slightly past it. Such a one is
                // accepted, then clamped into the range.
                constexpr double kRounding = 1e-9;
                const double typed = box.GetDoubleValue() * per_shown;
                if (IsDecimalText(box.GetText()) && typed >= range.lowest - kRounding &&
                    typed <= range.highest + kRounding)
                    value = static_cast<Number>(std::clamp(typed, range.lowest, range.highest));
                else
                    refused_ = &box;
            });
    }

    void AddLabel(const char* text) {
        AddItem("label", text, 0, {kLeft, top_ + 3, kFieldLeft - 4, top_ + 12});
    }

    const PreferencePane& pane_;
    CRV_AppSettings& settings_;
    MatUnits units_;
    int item_ = kFirstItem, top_ = kTop;  // of the next row
    std::vector<std::unique_ptr<CRV_ControlEditBox>> numbers_;
    std::vector<Action> number_takers_;
    CRV_ControlEditBox* refused_ = nullptr;
};

CRV_VexoOptionsDialog::CRV_VexoOptionsDialog(CRV_AppSettings& settings, MatUnits units,
                                             int first_pane)
    : CRV_OkCancelDialog(kTemplate),
      settings_(settings),
      changed_(settings),
      units_(units),
      first_pane_(first_pane) {}

// Defined here, where PreferencePage is complete, as destroying the pages requires.
CRV_VexoOptionsDialog::~CRV_VexoOptionsDialog() = default;

bool CRV_VexoOptionsDialog::OnInitDialog() {
    Bind(tabs_, kTabs);
    int first = 0;
    for (const PreferencePane& pane : PreferencePanes()) {
        auto page = std::make_unique<PreferencePage>(pane, changed_, units_);
        // A page that doesn't open gets no tab and no place in pages_, so both keep the same
        // positions, which Accept relies on.
        if (!page->Open(window_)) continue;
        // The count before adding is the position that this page is about to get. If no pane
        // matches, the first tab is selected.
        if (pane.number == first_pane_) first = tabs_.GetPageCount();
        tabs_.AddPage(page->GetHandle(), pane.title);
        page->SetX(kPaneFrame);
        pages_.push_back(std::move(page));
    }
    tabs_.SelectPage(first);
    return true;
}

bool CRV_VexoOptionsDialog::Accept() {
    for (std::size_t page = 0; page < pages_.size(); ++page) {
        if (pages_[page]->Take()) continue;
        tabs_.SelectPage(static_cast<int>(page));
        return false;
    }
    // Done on the copy, so that the caller's settings receive everything in one assignment.
    AppSettingsFillFolders(changed_);
    settings_ = changed_;
    return true;
}
