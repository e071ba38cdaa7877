#include "dialogs/path_details_dialog.h"

#include "document/object/object.h"

namespace {

constexpr int kList = 3495;
constexpr int kPreview = 3496;
constexpr unsigned kWithNodes = 1;

}  // namespace

bool CRV_VexoPathDetailDialog::OnInitDialog() {
    Bind(list_, kList, [this] { ShowMarkedPath(); });
    Bind(preview_, kPreview);
    Bind(close_, IDOK);
    list_.InsertColumn({60, LVCFMT_LEFT, "Path"}, 0);
    list_.InsertColumn({60, LVCFMT_RIGHT, "Nodes"}, 1);
    list_.InsertColumn({70, LVCFMT_LEFT, "Outline"}, 2);
    for (const CRV_VexoObject* object : selection_.Objects()) AddPaths(*object);
    preview_.SetContent(&selection_.Objects(), kWithNodes);

    Anchor(list_, Follow::Height);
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
    if (row >= 0 && static_cast<std::size_t>(row) < paths_.size())
        preview_.HighlightItem(paths_[static_cast<std::size_t>(row)]);
}
