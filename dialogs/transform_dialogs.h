#pragma once

#include <array>

#include "document/project/document.h"
#include "toolkit/windows/ok_cancel_dialog.h"

class CRV_VexoSelection;

// Asks how far the selected objects move, in the unit of the rulers.
class CRV_VexoObjectMoveDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 310;
    CRV_VexoObjectMoveDialog(CRV_VexoSelection& selection, MatUnits units)
        : CRV_OkCancelDialog(kTemplate), selection_(selection), units_(units) {}

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    CRV_VexoSelection& selection_;
    MatUnits units_;
    double across_ = 0, down_ = 0;  // inches
};

// Asks by how many degrees they turn, clockwise, about their common middle.
class CRV_VexoObjectRotateDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 311;
    explicit CRV_VexoObjectRotateDialog(CRV_VexoSelection& selection)
        : CRV_OkCancelDialog(kTemplate), selection_(selection) {}

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    CRV_VexoSelection& selection_;
    double angle_ = 0;
};

// Asks for their new size in percent of the present one; their top left corner stays.
class CRV_VexoObjectScaleDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 312;
    explicit CRV_VexoObjectScaleDialog(CRV_VexoSelection& selection)
        : CRV_OkCancelDialog(kTemplate), selection_(selection) {}

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    CRV_VexoSelection& selection_;
    std::array<double, 2> percent_{100, 100};
    bool keep_proportions_ = true;
};
