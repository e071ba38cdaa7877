#pragma once

#include <vector>

#include "cutter/cut_path_sorter.h"
#include "cutter/cut_plan.h"
#include "platform/system/clock.h"
#include "toolkit/drawing/object_previews.h"
#include "toolkit/windows/ok_cancel_dialog.h"

class CRV_VexoDevice;

// Shows in which order the paths are cut: they light up one after another. It begins as the machine
// will do it; the user can look at other ways.
class CRV_VexoCuttingOrderDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 596;

    CRV_VexoCuttingOrderDialog(const CRV_VexoDevice& device, const CutPlan& plan, bool upright,
                               Clock& clock = SystemClock());

protected:
    bool OnInitDialog() override;

private:
    void Sort();
    void Play();
    // What has come up since the last look. On a slow computer these are more at a time.
    void ShowNext();

    const CutPlan& plan_;
    const std::vector<CutObjectList> rounds_;
    const SweepDirection machines_sweep_;
    Clock& clock_;
    CutObjectList objects_;
    std::vector<const CRV_VexoSubPath*> paths_;  // in their order
    Clock::Time start_;
    std::size_t shown_ = 0;

    CRV_VexoControlCutPathSorterPreview preview_;
    CRV_ControlDropList sweep_;
    CRV_ControlCheckBox whole_objects_;
};
