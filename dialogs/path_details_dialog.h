#pragma once

#include <vector>

#include "document/outline/sub_path_output.h"
#include "document/page/selection.h"
#include "document/project/document.h"
#include "toolkit/controls/list_view.h"
#include "toolkit/drawing/object_previews.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Lists the outlines of the selected objects, and the marked one step by step. What is marked shows
// in red.
class CRV_VexoPathDetailDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 557;
    CRV_VexoPathDetailDialog(const CRV_VexoSelection& selection, MatUnits units)
        : CRV_OkCancelDialog(kTemplate), selection_(selection), units_(units) {}

protected:
    bool OnInitDialog() override;

private:
    void AddPaths(const CRV_VexoObject& object);
    void ShowMarkedPath();
    void ListSteps(const CRV_VexoSubPath& path);
    void ShowMarkedStep();
    [[nodiscard]] std::string Describe(const CRV_VexoPathCommand& step) const;
    [[nodiscard]] std::string Describe(CRV_Point place) const;

    const CRV_VexoSelection& selection_;
    MatUnits units_;
    std::vector<const CRV_VexoSubPath*> paths_;  // by row
    const CRV_VexoSubPath* listed_ = nullptr;    // whose steps are listed
    std::vector<CRV_VexoPathCommand> steps_;     // by row
    CRV_ControlListView list_, step_list_;
    CRV_VexoControlObjectPathPreview preview_;
    CRV_Control close_;
};
