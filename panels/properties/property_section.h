#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "document/object/object_settings.h"
#include "toolkit/windows/form.h"
#include "workspace/undo/undo.h"
#include "workspace/workspace_ui.h"

class CRV_VexoPage;
class CRV_VexoSelection;

// One section of the properties panel: fields that show what is selected, and change it when the
// user leaves them. To add one:
//
//   - its fields become a template of the kind "section" in resources/dialogs/properties.json, as
//     wide as the others;
//   - its class binds them in OnInitDialog, and shows what they stand for in ShowValues;
//   - it gets an entry in the table of properties_panel.cpp, which tells when it shows.
//
//     class WeldSection : public PropertySection {
//     public:
//         explicit WeldSection(CRV_VexoWorkspaceUI& workspace)
//             : PropertySection(kTemplate, workspace) {}
//         void ShowValues() override {
//             bool weld = false;
//             const ValueAnswer answer = SelectionGetWeld(GetSelection(), weld);
//             ShowCheck(weld_, answer, weld);
//         }
//     protected:
//         bool OnInitDialog() override {
//             Bind(weld_, kWeld, [this] {
//                 ChangeObjects("Weld", [this](CRV_VexoSelection& selection) {
//                     SelectionSetWeld(selection, weld_.IsChecked());
//                 });
//             });
//             return true;
//         }
//     };
class PropertySection : public Form {
public:
    PropertySection(int template_id, CRV_VexoWorkspaceUI& workspace)
        : Form(template_id), workspace_(workspace) {}

    // Brings all fields in line with the workspace. It runs often: the functions below leave alone
    // what shows already, and the field that is being typed in.
    virtual void ShowValues() = 0;
    // The part of it that a drag on the mat changes.
    virtual void ShowPlace() {}

    // The arrow that was held has made its one undo step.
    void EndHeldStep();

protected:
    // ---- numbers

    // What a field takes; anything else beeps, and the old value comes back.
    struct NumberRange {
        double least, most;
    };
    using TakeNumber = std::function<void(double value)>;
    void BindNumber(CRV_ControlEditBox& box, int item, EditKind kind, NumberRange range,
                    TakeNumber take);
    // Shown and typed in the unit of the rulers; the range and the value are inches.
    void BindLength(CRV_ControlEditBox& box, int item, NumberRange range, TakeNumber take);
    // A length that can't be changed is grey.
    void ShowLength(CRV_ControlEditBox& box, ValueAnswer answer, double inches,
                    bool can_change = true);
    // The labels beside the lengths, or the title above them.
    void ShowUnits(std::span<const int> items, const std::string& before = "",
                   const std::string& after = "");

    // ---- other fields; what differs shows neither value, what stands for nothing is grey

    static void ShowNumber(CRV_ControlEditBox& box, ValueAnswer answer, const std::string& text,
                           bool can_change = true);
    static void ShowCheck(CRV_ControlCheckBox& box, ValueAnswer answer, bool checked);
    static void EnableField(CRV_Control& field, bool enable);

    // ---- changes: each is one undo step, and so are all steps of an arrow that is held

    void ChangePage(const char* label, const std::function<void(CRV_VexoPage& page)>& change);
    void ChangeObjects(const char* label,
                       const std::function<void(CRV_VexoSelection& selection)>& change);

    // Of the current page; an empty one without a page.
    [[nodiscard]] CRV_VexoSelection& GetSelection() const;
    [[nodiscard]] bool HasSelection() const;

    CRV_VexoWorkspaceUI& workspace_;

private:
    std::optional<MatUnits> shown_units_;
    bool arrow_held_ = false;  // by the field whose value is being taken
    std::unique_ptr<CRV_UndoAction_Vexo> held_step_;
};
