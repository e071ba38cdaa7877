#pragma once

#include <functional>
#include <string>

#include "cutter/cutter.h"
#include "toolkit/controls/slider.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/windows/form.h"

void TellMaterialsUnsaved(WindowRef owner, const std::string& folder);

// The part of the cut settings that chooses a material, and the speed and pressure to cut it with.
// The user's own materials can be added, replaced and deleted.
class CutPresetControls {
public:
    explicit CutPresetControls(CRV_VexoCutter& cutter)
        : cutter_(cutter), kept_(cutter.GetCurrentPreset()) {}

    // The listener is told which material was left when the user goes over to another one.
    void BindTo(Form& form, std::function<void(const CRV_VexoCutMaterialPreset&)> on_left);
    // The list of materials is another one than before.
    [[nodiscard]] bool HasChanged() const { return changed_; }
    // To the speed and pressure of the start, or of the material that was added or replaced last.
    void PutBack() { cutter_.GetCurrentPreset() = kept_; }

private:
    void FillList();
    void Choose(int index);
    void TakeMaterial(const CRV_VexoCutMaterialPreset& material);
    void TakeSliders();
    void ShowValues();
    void EnableButtons();
    // At once, so that nothing gets lost with the program or the machine.
    void Save();
    void Add();
    void Replace();
    void Delete();
    // The chosen entry's place among the user's own, which stand below a heading; negative above.
    [[nodiscard]] int GetOwnPlace() const;
    // Null unless one of the user's own is chosen.
    [[nodiscard]] CRV_VexoCutMaterialPreset* GetChosenOwn() const;

    CRV_VexoCutter& cutter_;
    CRV_VexoCutMaterialPreset kept_;
    std::function<void(const CRV_VexoCutMaterialPreset&)> on_left_;
    WindowRef dialog_ = nullptr;
    bool changed_ = false;
    CRV_ControlDropList list_;
    CRV_ControlButton add_;
    CRV_ControlButton replace_;
    CRV_ControlButton delete_;
    CRV_ControlSlider speed_;
    CRV_ControlSlider pressure_;
    CRV_ControlStaticText speed_text_;
    CRV_ControlStaticText pressure_text_;
};
