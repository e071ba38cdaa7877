#pragma once

#include "workspace/tools/distort_frame.h"
#include "workspace/tools/mat_tool.h"

// Puts a frame with four pins around the selected objects. Pulling a pin draws them as if they lay
// on a sheet that is seen at a slant; each pull is one undo step. The frame stays as it was pulled
// until something else changes.
class DistortTool : public MatTool {
public:
    DistortTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Finish() override { return EndPull(); }
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse&) override { return EndPull(); }
    // The pin stays where it is.
    MatToolAnswer Cancel() override { return EndPull(); }
    void DocumentReplaced() override;
    void FollowPage() override;

private:
    // What the frame was laid around, and in which state of the project.
    struct Subject {
        const CRV_VexoPage* page = nullptr;
        std::vector<CRV_VexoObject*> objects;
        DocumentRevision revision;

        bool operator==(const Subject&) const = default;
    };
    [[nodiscard]] Subject CurrentSubject() const;
    void LayFrame();
    void BeginStep();
    MatToolAnswer EndPull();

    Subject subject_;
    DistortPins pins_{};  // internal units
    bool has_frame_ = false;

    DistortPins before_{};  // this pull
    CRV_Bounds reach_;      // of all nodes, handles too
    std::size_t pin_ = 0;   // that is being pulled
};
