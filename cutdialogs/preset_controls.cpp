/*
 * Runs the material part of a form: a list, two sliders and buttons that work on the cutter's
 * presets. The current material is a copy apart from the presets: choosing from the list
 * overwrites it, the sliders change it, and Add and Replace write from it into the user's own
 * presets. Changes to those end in Save, which writes the file and fills the list again. Places in
 * the list are turned into presets by counting, so the list must keep the presets' order.
 */
#include "cutdialogs/preset_controls.h"

#include <algorithm>
#include <utility>

#include "toolkit/controls/number_box.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/ok_cancel_dialog.h"

namespace {

enum Item : int {
    kListItem = 3601,
    kAddItem = 3602,
    kReplaceItem = 3603,
    kDeleteItem = 3604,
    kSpeedItem = 3605,
    kSpeedTextItem = 3606,
    kPressureItem = 3607,
    kPressureTextItem = 3608,
    kNameItem = 3631,
};

// Speed and pressure are left out, so a material changed by the sliders is still found in the
// list. The lock keeps apart two materials of the same name.
bool IsSameMaterial(const CRV_VexoCutMaterialPreset& one, const CRV_VexoCutMaterialPreset& other) {
    return one.name == other.name && one.locked == other.locked;
}

std::string WithoutOuterSpaces(const std::string& text) {
    const std::size_t first = text.find_first_not_of(' ');
    if (first == std::string::npos) return {};
    // The second search can't fail where the first did not. In " Thin card " the first place is 1
    // and the last 9, which gives 9 characters.
    return text.substr(first, text.find_last_not_of(' ') - first + 1);
}

// Asks under which name the material is kept.
class PresetNameDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 593;

    std::string name;

    PresetNameDialog() : CRV_OkCancelDialog(kTemplate) {}

protected:
    bool OnInitDialog() override {
        box_ = &Bind(kNameItem, name);
        box_->SetLengthLimit(60);
        box_->TakeFocus();
        return true;
    }
    bool Accept() override {
        // A name of spaces alone becomes empty and is refused.
        name = WithoutOuterSpaces(name);
        if (!name.empty()) return true;
        ErrorBoxFromResources(window_, TextId::Error, TextId::PresetNameMissing);
        box_->TakeFocus();
        return false;
    }

private:
    CRV_ControlEditBox* box_ = nullptr;
};

}  // namespace

void TellMaterialsUnsaved(WindowRef owner, const std::string& folder) {
    ErrorBoxFromResources(owner, TextId::Materials, TextId::MaterialsNotWritten, folder.c_str());
}

void CutPresetControls::BindTo(Form& form,
                               std::function<void(const CRV_VexoCutMaterialPreset&)> on_left) {
    dialog_ = form.GetHandle();
    on_left_ = std::move(on_left);
    // The callbacks hold this, so the object must stay in its place as long as the form can call
    // them.
    form.Bind(list_, kListItem, [this] { Choose(list_.GetSelectedItem()); });
    form.Bind(add_, kAddItem, [this] { Add(); });
    form.Bind(replace_, kReplaceItem, [this] { Replace(); });
    form.Bind(delete_, kDeleteItem, [this] { Delete(); });
    form.Bind(speed_, kSpeedItem, [this] { TakeSliders(); });
    form.Bind(speed_text_, kSpeedTextItem);
    form.Bind(pressure_, kPressureItem, [this] { TakeSliders(); });
    form.Bind(pressure_text_, kPressureTextItem);
    const CutterRange speeds = cutter_.GetSpeedRange();
    const CutterRange pressures = cutter_.GetPressureRange();
    // The ranges come before ShowValues, which puts the current values into the sliders.
    speed_.SetRange(speeds.lowest, speeds.highest);
    pressure_.SetRange(pressures.lowest, pressures.highest);
    if (cutter_.brand.choices.speed == SpeedChoice::IfWanted) {
        form.AddTip(speed_, TextId::SpeedIfSentTip);
        form.AddTip(pressure_, TextId::SpeedIfSentTip);
    }
    FillList();
    ShowValues();
    if (cutter_.brand.choices.speed != SpeedChoice::Never) return;
    list_.Enable(false);
    add_.Enable(false);
    speed_.Enable(false);
    pressure_.Enable(false);
}

int CutPresetControls::GetOwnPlace() const {
    const int heading = static_cast<int>(cutter_.GetMaterialPresets().defaultPresets.size());
    // The list has the default presets, one heading, then the user's own. With 3 defaults the
    // heading is at 3, and place 5 gives 5 - 3 - 1 = 1, the second of the user's. The heading
    // gives -1, and a default less than that.
    return list_.GetSelectedItem() - heading - 1;
}

CRV_VexoCutMaterialPreset* CutPresetControls::GetChosenOwn() const {
    auto& own = cutter_.GetMaterialPresets().userPresets;
    const int place = GetOwnPlace();
    // Points into the user's presets, so don't keep it once one is added or removed.
    return place >= 0 && place < std::ssize(own) ? &own[static_cast<std::size_t>(place)] : nullptr;
}

void CutPresetControls::FillList() {
    const CRV_VexoCutMaterialPresetManager& presets = cutter_.GetMaterialPresets();
    const CRV_VexoCutMaterialPreset& current = presets.currentPreset;
    list_.ClearItems();
    int chosen = -1;
    const auto add = [&](const CRV_VexoCutMaterialPreset& preset) {
        const int place = list_.AddItem(preset.name);
        if (IsSameMaterial(preset, current)) chosen = place;
    };
    std::ranges::for_each(presets.defaultPresets, add);
    const int heading = list_.AddItemFromResource(TextId::CustomPresets);
    std::ranges::for_each(presets.userPresets, add);
    // A current material that is in neither group selects the heading, where GetChosenOwn finds
    // nothing and Replace and Delete are disabled.
    list_.SelectItem(chosen >= 0 ? chosen : heading);
    EnableButtons();
}

void CutPresetControls::EnableButtons() {
    const bool own = GetChosenOwn() != nullptr;
    replace_.Enable(own);
    delete_.Enable(own);
}

void CutPresetControls::ShowValues() {
    const auto [speed, pressure] = cutter_.GetSpeedAndForce();
    speed_.SetValue(speed);
    pressure_.SetValue(pressure);
    speed_text_.SetText(cutter_.FormatSpeed(speed));
    pressure_text_.SetText(cutter_.FormatPressure(pressure));
}

void CutPresetControls::TakeSliders() {
    // Only the current copy changes; the preset it came from keeps its values until Add or
    // Replace.
    CRV_VexoCutMaterialPreset& current = cutter_.GetCurrentPreset();
    current.speed = speed_.GetValue();
    current.pressure = pressure_.GetValue();
    ShowValues();
}

void CutPresetControls::Choose(int index) {
    const auto& defaults = cutter_.GetMaterialPresets().defaultPresets;
    // The heading matches neither branch, so the current material stays.
    if (const CRV_VexoCutMaterialPreset* const own = GetChosenOwn()) {
        TakeMaterial(*own);
    } else if (index >= 0 && index < std::ssize(defaults)) {
        TakeMaterial(defaults[static_cast<std::size_t>(index)]);
    }
    EnableButtons();
    ShowValues();
}

void CutPresetControls::TakeMaterial(const CRV_VexoCutMaterialPreset& material) {
    const CRV_VexoCutMaterialPreset left = std::exchange(cutter_.GetCurrentPreset(), material);
    // Called when the new material is already in place. Taking the same one again doesn't count as
    // leaving it.
    if (!IsSameMaterial(left, material)) on_left_(left);
}

void CutPresetControls::Save() {
    cutter_.GetMaterialPresets().modified = changed_ = true;
    const bool saved = cutter_.SavePresetsFile();
    // Filled again even when the file couldn't be written, as the presets in memory have changed
    // all the same.
    FillList();
    if (!saved) TellMaterialsUnsaved(dialog_, cutter_.GetPresetsFolder());
}

void CutPresetControls::Add() {
    PresetNameDialog dialog;
    if (dialog.Run(dialog_) != IDOK) return;
    CRV_VexoCutMaterialPresetManager& presets = cutter_.GetMaterialPresets();
    CRV_VexoCutMaterialPreset& current = presets.currentPreset;
    CRV_VexoCutMaterialPreset* const same = presets.FindPresetByName(dialog.name);
    if (same != nullptr &&
        MessageBoxFromResources(dialog_, MB_YESNO | MB_ICONQUESTION, TextId::ReplacePreset,
                                TextId::ReplacePresetQuestion, same->name.c_str()) != IDYES) {
        return;
    }
    // The current material takes the name and lock of the preset that is kept, so that FillList
    // finds it and selects it.
    current.name = same != nullptr ? same->name : dialog.name;
    current.locked = false;
    if (same != nullptr) {
        *same = current;
    } else {
        presets.AddPresetSorted(current);
    }
    kept_ = current;
    Save();
}

void CutPresetControls::Replace() {
    CRV_VexoCutMaterialPreset* const own = GetChosenOwn();
    if (own == nullptr) return;
    const CRV_VexoCutMaterialPreset& current = cutter_.GetCurrentPreset();
    // Name and lock stay those of the preset.
    own->speed = current.speed;
    own->pressure = current.pressure;
    kept_ = current;
    Save();
}

void CutPresetControls::Delete() {
    const CRV_VexoCutMaterialPreset* const own = GetChosenOwn();
    if (own == nullptr ||
        MessageBoxFromResources(dialog_, MB_YESNO | MB_ICONQUESTION, TextId::DeletePreset,
                                TextId::DeletePresetQuestion, own->name.c_str()) != IDYES) {
        return;
    }
    CRV_VexoCutMaterialPresetManager& presets = cutter_.GetMaterialPresets();
    // The place is still right, as the list is filled again only in Save. From here on own must
    // not be used.
    presets.RemovePresetAt(GetOwnPlace());
    if (const CRV_VexoCutMaterialPreset* const first = presets.GetDefaultPreset()) {
        TakeMaterial(*first);
    }
    Save();
    ShowValues();
}
