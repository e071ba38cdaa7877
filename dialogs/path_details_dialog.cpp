#include "dialogs/path_details_dialog.h"

#include "document/object/object.h"
#include "document/project/ruler_units.h"
#include "foundation/number_text.h"

namespace {

constexpr int kList = 3495, kStepList = 3497;
constexpr int kPreview = 3496;

}  // namespace

bool CRV_VexoPathDetailDialog::OnInitDialog() {
    Bind(list_, kList, [this] { ShowMarkedPath(); });
    Bind(step_list_, kStepList, [this] { ShowMarkedStep(); });
    Bind(preview_, kPreview);
    Bind(close_, IDOK);
    list_.InsertColumn({60, LVCFMT_LEFT, "Path"}, 0);
    list_.InsertColumn({60, LVCFMT_RIGHT, "Nodes"}, 1);
    list_.InsertColumn({70, LVCFMT_LEFT, "Outline"}, 2);
    step_list_.InsertColumn({500, LVCFMT_LEFT, "Steps"}, 0);
    for (const CRV_VexoObject* object : selection_.Objects()) AddPaths(*object);
    preview_.SetContent(&selection_.Objects(), PreviewFlags::WithNodes);
    if (!paths_.empty()) ListSteps(*paths_.front());

    Anchor(step_list_, Follow::Height);
    Anchor(preview_, Follow::Width | Follow::Height);
    Anchor(close_, Follow::Right | Follow::Bottom);
    return true;
}

void CRV_VexoPathDetailDialog::AddPaths(const CRV_VexoObject& object) {
    for (const CRV_VexoObject* child : object.children) AddPaths(*child);
    if (!object.children.empty()) return;
    for (const auto& path : object.DisplayedOutline()) {
        const int row = list_.GetItemCount();
        list_.InsertItem({.item = row, .text = std::to_string(row + 1)});
        list_.SetItem(
            {.item = row, .sub_item = 1, .text = std::to_string(SubPathCountAnchors(*path))});
        list_.SetItem({.item = row, .sub_item = 2, .text = path->closed ? "closed" : "open"});
        paths_.push_back(path.get());
    }
}

void CRV_VexoPathDetailDialog::ShowMarkedPath() {
    const int row = list_.GetFirstSelected();
    if (row < 0 || static_cast<std::size_t>(row) >= paths_.size()) return;
    const CRV_VexoSubPath* const path = paths_[static_cast<std::size_t>(row)];
    if (path != listed_) ListSteps(*path);
    preview_.HighlightItem(path);
}

void CRV_VexoPathDetailDialog::ListSteps(const CRV_VexoSubPath& path) {
    listed_ = &path;
    steps_.clear();
    SubPathBuildCommandList(path, steps_);
    step_list_.ClearItems();
    for (const CRV_VexoPathCommand& step : steps_)
        step_list_.InsertItem({.item = step_list_.GetItemCount(), .text = Describe(step)});
}

void CRV_VexoPathDetailDialog::ShowMarkedStep() {
    const int row = step_list_.GetFirstSelected();
    if (row >= 0 && static_cast<std::size_t>(row) < steps_.size())
        preview_.HighlightStep(steps_[static_cast<std::size_t>(row)]);
}

std::string CRV_VexoPathDetailDialog::Describe(const CRV_VexoPathCommand& step) const {
    if (const auto* const move = std::get_if<CRV_VexoPathCommandMove>(&step))
        return "Move to " + Describe(move->to);
    if (const auto* const line = std::get_if<CRV_VexoPathCommandLine>(&step))
        return "Line to " + Describe(line->to);
    const auto& cubic = std::get<CRV_VexoPathCommandCubic>(step);
    return "Curve to " + Describe(cubic.to) + " by " + Describe(cubic.control1) + " and " +
           Describe(cubic.control2);
}

std::string CRV_VexoPathDetailDialog::Describe(CRV_Point place) const {
    const CRV_Point shown = place * (UnitsPerInch(units_) / InternalUnitsPerInch);
    const int decimals = LengthDecimals(units_);
    return "(" + FixedToText(shown.x, decimals) + ", " + FixedToText(shown.y, decimals) + ")";
}
