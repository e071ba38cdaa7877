#pragma once

#include <array>

#include "document/project/document.h"
#include "toolkit/buttons.h"
#include "toolkit/number_box.h"
#include "toolkit/ok_cancel_dialog.h"

class CRV_VexoSelection;

// Asks how far the selected objects move, in the unit of the rulers.
class CRV_VexoObjectMoveDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 310;

    CRV_VexoObjectMoveDialog(CRV_VexoSelection& selection, MatUnits units)
        : selection_(selection), units_(units) {}
    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    CRV_VexoSelection& selection_;
    MatUnits units_;
    std::array<CRV_ControlEditBox, 2> distances_;
    std::array<CRV_Control, 2> unit_labels_;
};

// Asks by how many degrees they turn, clockwise, about their common middle.
class CRV_VexoObjectRotateDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 311;

    explicit CRV_VexoObjectRotateDialog(CRV_VexoSelection& selection) : selection_(selection) {}
    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    CRV_VexoSelection& selection_;
    CRV_ControlEditBox angle_;
};

// Asks for their new size in percent of the present one; their top left corner stays.
class CRV_VexoObjectScaleDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 312;

    explicit CRV_VexoObjectScaleDialog(CRV_VexoSelection& selection) : selection_(selection) {}
    std::intptr_t Run(HWND owner) { return RunModal(kTemplate, owner); }

protected:
    bool OnInitDialog() override;
    // With the proportions kept, the other field follows the one that was left.
    bool OnUserMessage(WPARAM wParam, LPARAM lParam) override;
    bool Accept() override;

private:
    CRV_VexoSelection& selection_;
    std::array<CRV_ControlEditBox, 2> percent_;
    CRV_ControlCheckBox keep_proportions_;
};
