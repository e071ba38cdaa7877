#pragma once

#include <memory>
#include <vector>

#include "foundation/point.h"

class CRV_VexoObject;
class CRV_VexoWorkspaceUI;

// What a dialog would make of the selected objects: the mat shows it in green while this lives.
class LivePreview {
public:
    explicit LivePreview(const CRV_VexoWorkspaceUI& workspace) : workspace_(workspace) {}
    ~LivePreview() { Show({}); }
    LivePreview(const LivePreview&) = delete;
    LivePreview& operator=(const LivePreview&) = delete;

    void Show(std::vector<std::unique_ptr<CRV_VexoObject>> objects);
    // What shows, for the page; the mat shows nothing then.
    [[nodiscard]] std::vector<std::unique_ptr<CRV_VexoObject>> Take();
    // Where the selected objects are on the screen, for the dialog to stand beside them.
    [[nodiscard]] CRV_IntRect GetPlace() const;

private:
    const CRV_VexoWorkspaceUI& workspace_;
    std::vector<std::unique_ptr<CRV_VexoObject>> shown_;
};
