#include "panels/properties/position_section.h"

#include "document/page/page.h"
#include "document/page/selection.h"
#include "document/page/selection_style.h"
#include "toolkit/message_boxes.h"
#include "workspace/commands/transform_commands.h"

namespace {

constexpr int kTemplate = 251;
constexpr int kX = 3501, kY = 3502, kWidth = 3503, kHeight = 3504;
constexpr int kUnits[] = {3511, 3512, 3513, 3514};
constexpr int kKeepProportions = 3505;

constexpr double kFarthest = 1000;    // inches, more than any mat has
constexpr double kLeastSize = 0.005;  // anything smaller is no size

// The box around the selected objects, in inches.
struct Box {
    explicit Box(const CRV_VexoSelection& selection) {
        if (selection.Objects().empty()) return;
        SelectionGetPosition(selection, x, y);
        SelectionGetSize(selection, width, height);
    }
    double x = 0, y = 0, width = 0, height = 0;
};

}  // namespace

PositionSection::PositionSection(CRV_VexoWorkspaceUI& workspace)
    : PropertySection(kTemplate, workspace) {}

bool PositionSection::OnInitDialog() {
    // Of place and size only the typed side changes; the rest is what the selection has.
    BindLength(x_, kX, {-kFarthest, kFarthest}, [this](double x) {
        Transform("Move Object", [x](CRV_VexoSelection& selection) {
            SelectionMoveTo(selection, x, Box(selection).y);
        });
    });
    BindLength(y_, kY, {-kFarthest, kFarthest}, [this](double y) {
        Transform("Move Object",
                  [y](CRV_VexoSelection& selection) { SelectionSetY(selection, y); });
    });
    BindLength(width_, kWidth, {kLeastSize, kFarthest}, [this](double width) {
        Transform("Scale Object", [width](CRV_VexoSelection& selection) {
            const Box box(selection);
            SelectionSetSize(selection, SelectionGetKeepAspectRatio(selection), width, box.height);
            SelectionMoveTo(selection, box.x, box.y);
        });
    });
    BindLength(height_, kHeight, {kLeastSize, kFarthest}, [this](double height) {
        Transform("Scale Object", [height](CRV_VexoSelection& selection) {
            const Box box(selection);
            SelectionSetSize(selection, SelectionGetKeepAspectRatio(selection), box.width, height);
            SelectionMoveTo(selection, box.x, box.y);
        });
    });
    Bind(keep_proportions_, kKeepProportions, [this] {
        ChangeObjects("Keep Proportions", [this](CRV_VexoSelection& selection) {
            SelectionSetKeepAspectRatio(selection, keep_proportions_.IsChecked());
        });
    });
    return true;
}

void PositionSection::Transform(const char* label,
                                const std::function<void(CRV_VexoSelection& selection)>& change) {
    ChangePage(label, [&](CRV_VexoPage& page) {
        if (!TransformSelection(page, change)) Beep();
    });
}

void PositionSection::ShowValues() {
    CRV_VexoSelection& selection = GetSelection();
    const ValueAnswer answer = HasSelection() ? ValueAnswer::Common : ValueAnswer::Nothing;
    const Box box(selection);
    ShowLength(x_, answer, box.x);
    ShowLength(y_, answer, box.y);
    // A line has no breadth that could grow.
    ShowLength(width_, answer, box.width, box.width > 0);
    ShowLength(height_, answer, box.height, box.height > 0);
    const bool keeps = SelectionGetKeepAspectRatio(selection);
    ShowCheck(keep_proportions_, selection.mixed ? ValueAnswer::Differs : answer, keeps);
    ShowUnits(kUnits);
}
