#pragma once

#include <vector>

#include "document/outline/sub_path.h"
#include "document/page/selection.h"
#include "toolkit/list_view.h"
#include "toolkit/object_previews.h"
#include "toolkit/ok_cancel_dialog.h"

// Lists the outlines of the selected objects, with their nodes; the marked one shows in red.
class CRV_VexoPathDetailDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 557;
    explicit CRV_VexoPathDetailDialog(const CRV_VexoSelection& selection)
        : CRV_OkCancelDialog(kTemplate), selection_(selection) {}

protected:
    bool OnInitDialog() override;

private:
    void AddPaths(const CRV_VexoObject& object);
    void ShowMarkedPath();

    const CRV_VexoSelection& selection_;
    std::vector<const CRV_VexoSubPath*> paths_;  // by row
    CRV_ControlListView list_;
    CRV_VexoControlObjectPathPreview preview_;
    CRV_Control close_;
};
