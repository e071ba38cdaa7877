#pragma once

#include "cutdialogs/controller_dialog.h"

class CRV_VexoCutter;

// Finds out how far the pointer of a machine stands from its blade: a cross is cut, and the user
// leads the pointer over it. Ends with OK when the cutter's settings have the new offset.
class CRV_VexoCalibrationDialog : public CRV_VexoControllerDialogBase {
public:
    CRV_VexoCalibrationDialog(CRV_VexoCutter& cutter, CutJobBlock& job, const CutMat& mat)
        : CRV_VexoControllerDialogBase(job), cutter_(cutter), mat_(mat) {}

protected:
    bool OnInitDialog() override;
    void GoOn() override;
    void OnPlace() override;
    void StartAgain() override;

private:
    enum class Step { Material, Cross, Pointer };

    void ShowOffsets();
    // The settings get the offset, in steps, and nothing is left to do.
    void Finish(CRV_IntPoint offset);

    CRV_VexoCutter& cutter_;
    const CutMat mat_;
    Step step_ = Step::Material;
};
