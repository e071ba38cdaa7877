#pragma once

#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <utility>

#include "cutdialogs/color_group_list.h"
#include "cutdialogs/cut_job_thread.h"
#include "cutdialogs/cut_preview.h"
#include "cutdialogs/preset_controls.h"
#include "cutdialogs/range_box.h"
#include "cutter/cut_plan.h"
#include "cutter/cutter.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/windows/form.h"

// What is asked before a cut: the material, the tool, how the machine is connected, which colours
// are cut; and a picture of what will be cut. Cancel puts the settings back.
class CRV_VexoCutSettingsDialog : public Form {
public:
    static constexpr int kTemplate = 590;

    CRV_VexoCutSettingsDialog(CRV_VexoDocument& document, CRV_VexoCutter& cutter,
                              CutJobBlock& block, CutPlan& plan);

    // Settings or materials are to be stored.
    [[nodiscard]] bool HasChanged() const {
        return confirmed_ || calibrated_ || presets_.HasChanged();
    }
    // The sheet has to be found before it is cut.
    [[nodiscard]] bool IsForPrintedSheet() const { return for_printed_sheet_; }

protected:
    bool OnInitDialog() override;
    bool OnChosen(int command) override;

private:
    // What lies beside the material isn't cut, though a small picture hardly shows it.
    void ShowMaterialNote();
    // A roll that was typed as it lies on the table goes in with its long side.
    void ShowLongSideNote();
    // What stands below the note makes room for it.
    void ShowNote(CRV_ControlStaticText& note, int item, std::initializer_list<CRV_Control*> below);
    // The picture doesn't tell which lines lie on each other, and which would slit a sticker.
    void ShowLineNotes();
    // The chosen tool cuts the lines that are to be drawn, or those that are to be cut.
    [[nodiscard]] bool Cuts(bool drawn) const;
    void TakeTool();
    // What is only to be drawn is left to the pen, as long as there is something else to cut.
    void LeaveOutDrawn();
    // A blade goes along the lines to be drawn, too, and a pen along those to be cut.
    void ShowToolNote();
    // At the machine's origin each job goes by what is ticked.
    void ShowPlaceNote();
    // Another material is cut once, until the user wants more. One that the user comes back to has
    // the number that it had.
    void ChangeTimes(const CRV_VexoCutMaterialPreset& left);
    void ShowMachine();
    // What only some machines have stands in the places of fields that they have no use for.
    void ShowOwnFields();
    void StoreOwnFields();
    // A wrong number keeps the dialog open.
    [[nodiscard]] bool CheckNumbers();
    // False, and the user is told, when all colours are left out.
    [[nodiscard]] bool ReadColors();
    void ShowTool();
    void ShowPreview();
    // Everything entered goes into the cutter's settings.
    void StoreSettings();
    void ShowOrder();
    void TestConnection();
    void Calibrate();
    void Confirm(bool for_printed_sheet);
    void Cancel();

    CRV_VexoDocument& document_;
    CRV_VexoCutter& cutter_;
    const CutChoices& choices_;
    CutJobBlock& block_;
    CutPlan& plan_;
    const std::function<void()> put_settings_back_;
    bool confirmed_ = false;
    bool calibrated_ = false;
    bool for_printed_sheet_ = false;
    bool leaves_out_drawn_ = false;

    CRV_VexoControlCutPreview preview_;
    CRV_ControlScrollBar horizontal_bar_;
    CRV_ControlScrollBar vertical_bar_;
    CRV_ControlStaticText material_note_;
    CRV_ControlStaticText long_side_note_;
    CRV_ControlStaticText copies_note_;
    CRV_ControlStaticText sides_note_;
    CRV_ControlStaticText border_note_;
    CRV_ControlStaticText weld_note_;
    CRV_ControlStaticText letters_note_;
    ColorGroupList groups_;
    CutPresetControls presets_;
    CRV_ControlCheckBox sends_speed_;
    CRV_ControlDropList tool_;
    CRV_ControlStaticText tool_note_;
    CRV_ControlDropList place_;
    CRV_ControlStaticText place_note_;
    RangeBox blade_offset_;
    RangeBox overcut_;
    RangeBox passes_;
    std::map<std::pair<std::string, bool>, std::string> times_;  // by the name, and whose it is
    CRV_ControlDropList port_;
    CRV_ControlDropList baud_rate_;
    CRV_ControlButton test_;
    CRV_ControlDropList language_;
    CRV_ControlDropList paper_;
    RangeBox shift_x_;
    RangeBox shift_y_;
    SerialPortList ports_;
};
