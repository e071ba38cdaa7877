#include "dialogs/path_details_dialog.h"

#include "document/object/object.h"

namespace {

constexpr int kList = 3495;
constexpr int kPreview = 3496;
constexpr unsigned kWithNodes = 1;

}  // namespace

bool CRV_VexoPathDetailDialog::OnInitDialog() {
    list_.Attach(kList, window_);
    preview_.Attach(kPreview, window_);
    close_.Attach(IDOK, window_);
    list_.InsertColumn({60, LVCFMT_LEFT, "Path"}, 0);
    list_.InsertColumn({60, LVCFMT_RIGHT, "Nodes"}, 1);
    list_.InsertColumn({70, LVCFMT_LEFT, "Outline"}, 2);
    for (const CRV_VexoObject* object : selection_.Objects()) AddPaths(*object);
    preview_.SetContent(&selection_.Objects(), kWithNodes);

    GetClientRect(window_, &first_size_);
    ControlAnchorListAdd(anchors_, list_, false, false, false, true);
    ControlAnchorListAdd(anchors_, preview_, false, false, true, true);
    ControlAnchorListAdd(anchors_, close_, true, true, false, false);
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

bool CRV_VexoPathDetailDialog::OnNotify(int id, NMHDR& header) {
    if (id != kList || header.code != LVN_ITEMCHANGED) return false;
    const int row = list_.GetFirstSelected();
    if (row >= 0 && static_cast<std::size_t>(row) < paths_.size())
        preview_.HighlightItem(paths_[static_cast<std::size_t>(row)]);
    return false;
}

bool CRV_VexoPathDetailDialog::OnSize(int width, int height) {
    ControlAnchorListApply(anchors_, width - first_size_.right, height - first_size_.bottom);
    return true;
}
