#include "panels/properties/property_section.h"

#include <utility>

#include "document/page/page.h"
#include "document/project/ruler_units.h"
#include "foundation/number_text.h"
#include "toolkit/desktop/message_boxes.h"
#include "workspace/app_settings.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/text/text_settings.h"
#include "workspace/undo/edit_command.h"

namespace {

bool HasDigit(const std::string& text) {
    return text.find_first_of("0123456789") != std::string::npos;
}

}  // namespace

// ---- numbers

void PropertySection::BindNumber(CRV_ControlEditBox& box, int item, EditKind kind,
                                 NumberRange range, TakeNumber take) {
    Bind(box, item, [this, &box, range, take = std::move(take)] {
        const double value = box.GetDoubleValue();
        if (HasDigit(box.GetText()) && value >= range.least && value <= range.most) {
            arrow_held_ = box.IsArrowHeld();
            take(value);
            arrow_held_ = false;
        } else {
            Beep();
        }
        ShowValues();
    });
    box.SetKind(kind);
    box.SetCommitOnEnter(true);
    box.SetSpinRange(range.least, range.most, 1);
    box.arrow_let_go_event.AddListener([this](CRV_ControlEditBox*) { EndHeldStep(); });
    // Whoever is writing goes on with the text.
    box.enter_event.AddListener([this](CRV_ControlEditBox*) {
        if (workspace_.canvas && IsTyping(workspace_)) workspace_.canvas->TakeFocus();
    });
}

void PropertySection::BindLength(CRV_ControlEditBox& box, int item, NumberRange range,
                                 TakeNumber take) {
    constexpr double kAny = 1e9;
    BindNumber(box, item, range.least < 0 ? EditKind::SignedDecimal : EditKind::Decimal,
               {-kAny, kAny}, [this, range, take = std::move(take)](double value) {
                   const double inches = value / UnitsPerInch(workspace_.document.units);
                   if (inches >= range.least && inches <= range.most) {
                       take(inches);
                   } else {
                       Beep();
                   }
               });
}

void PropertySection::ShowLength(CRV_ControlEditBox& box, ValueAnswer answer, double inches,
                                 bool can_change) {
    const MatUnits units = workspace_.document.units;
    box.SetDecimals(LengthDecimals(units));
    box.SetStep(AppSettings.arrow_key_increment * UnitsPerInch(units));
    ShowNumber(box, answer, FixedToText(inches * UnitsPerInch(units), LengthDecimals(units)),
               can_change);
}

void PropertySection::ShowUnits(std::span<const int> items, const std::string& before,
                                const std::string& after) {
    const MatUnits units = workspace_.document.units;
    if (std::exchange(shown_units_, units) == units) return;
    for (const int item : items) SetItemText(item, before + UnitName(units) + after);
}

// ---- other fields

void PropertySection::ShowNumber(CRV_ControlEditBox& box, ValueAnswer answer,
                                 const std::string& text, bool can_change) {
    const bool differs = answer == ValueAnswer::Differs;
    box.ShowText(answer == ValueAnswer::Nothing ? "" : differs ? "?" : text);
    EnableField(box, answer != ValueAnswer::Nothing && can_change);
}

void PropertySection::ShowCheck(CRV_ControlCheckBox& box, ValueAnswer answer, bool checked) {
    if (answer == ValueAnswer::Differs) {
        box.SetMixed();
    } else {
        box.SetChecked(answer == ValueAnswer::Common && checked);
    }
    EnableField(box, answer != ValueAnswer::Nothing);
}

void PropertySection::EnableField(CRV_Control& field, bool enable) {
    if (field.IsEnabled() != enable) field.Enable(enable);
}

// ---- changes

void PropertySection::ChangePage(const char* label,
                                 const std::function<void(CRV_VexoPage& page)>& change) {
    if (!arrow_held_) {
        WorkspaceCommandStep(workspace_, label, change);
        return;
    }
    if (workspace_.GetPage() == nullptr) return;
    if (!held_step_) {
        workspace_.FinishWork();
        held_step_ = WorkspaceBeginStep(workspace_, label);
    }
    change(*workspace_.GetPage());
    SelectionRebuildEffects(workspace_.GetPage()->selection);
    workspace_.Refresh(WorkspacePart::Canvas | WorkspacePart::Properties);
}

void PropertySection::EndHeldStep() {
    if (!held_step_) return;
    WorkspaceEndStep(workspace_, std::move(held_step_));
    workspace_.Refresh(WorkspacePart::Page);
}

void PropertySection::ChangeObjects(
    const char* label, const std::function<void(CRV_VexoSelection& selection)>& change) {
    ChangePage(label, [&](CRV_VexoPage& page) { change(page.selection); });
}

CRV_VexoSelection& PropertySection::GetSelection() const {
    static CRV_VexoSelection none;
    CRV_VexoPage* const page = workspace_.GetPage();
    return page ? page->selection : none;
}

bool PropertySection::HasSelection() const {
    return !GetSelection().Objects().empty();
}
