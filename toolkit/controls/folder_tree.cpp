#include "toolkit/controls/folder_tree.h"

#include <set>

#include "foundation/files.h"
#include "platform/system/text_encoding.h"
#include "toolkit/resources/picture_ids.h"

bool CRV_VexoControlSvgTree::OnAttached() {
    constexpr int kSize = 16;
    ResourceIcon icon(IconId::LibraryFolder);
    CRV_GdiCanvas canvas;
    if (!canvas.Create(kSize, kSize, 32)) return false;
    canvas.Fill(RGB(0xFF, 0xFF, 0xFF));
    icon.Draw(canvas, 0, 0);
    const HIMAGELIST images = ImageList_Create(kSize, kSize);
    ImageList_Add(images, canvas.GetBitmap());
    SendMessageA(GetHandle(), TVM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images));
    return CRV_ControlTree::OnAttached();
}

void CRV_VexoControlSvgTree::ShowFolders(const std::string& top) {
    HTREEITEM item = GetNextItem(TVGN_ROOT, nullptr);
    if (item && (top != top_ || !FolderExists(top))) {
        SendMessageA(GetHandle(), TVM_DELETEITEM, 0, 0);
        folders_.clear();
        item = nullptr;
    }
    top_ = top;
    if (!FolderExists(top)) return;
    if (item) {
        ReadFolder(item);
    } else {
        Open(Insert(nullptr, top));
    }
}

HTREEITEM CRV_VexoControlSvgTree::Insert(HTREEITEM parent, const std::string& path) {
    folders_.push_back(std::make_unique<Folder>(Folder{path}));
    return InsertItem(parent, PathGetFileName(path), 0,
                      reinterpret_cast<LPARAM>(folders_.back().get()));
}

CRV_VexoControlSvgTree::Folder* CRV_VexoControlSvgTree::FolderOf(HTREEITEM item) const {
    return item ? reinterpret_cast<Folder*>(GetItemParameter(item)) : nullptr;
}

// A folder shows whether it can be opened, so those in an open one are read, too.
void CRV_VexoControlSvgTree::ReadFolder(HTREEITEM item) {
    std::set<std::string> found;
    for (const std::string& path : FolderListEntries(FolderOf(item)->path))
        if (FolderExists(path)) found.insert(path);
    for (HTREEITEM child = GetNextItem(TVGN_CHILD, item); child;) {
        const HTREEITEM next = GetNextItem(TVGN_NEXT, child);
        if (found.erase(FolderOf(child)->path) == 0)
            SendMessageA(GetHandle(), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(child));
        child = next;
    }
    // The chosen one may have been among them.
    if (!GetSelectedItem()) Choose(item);
    for (const std::string& path : found) Insert(item, path);
    if (!found.empty()) SortChildren(item);
    if (!FolderOf(item)->was_open) return;
    for (HTREEITEM child = GetNextItem(TVGN_CHILD, item); child;
         child = GetNextItem(TVGN_NEXT, child))
        ReadFolder(child);
}

void CRV_VexoControlSvgTree::Open(HTREEITEM item) {
    FolderOf(item)->was_open = true;
    ReadFolder(item);
    SendMessageA(GetHandle(), TVM_EXPAND, TVE_EXPAND, reinterpret_cast<LPARAM>(item));
}

void CRV_VexoControlSvgTree::OnItemExpanded(const NMTREEVIEWA& notice) {
    if (notice.action != TVE_EXPAND) return;
    FolderOf(notice.itemNew.hItem)->was_open = true;
    ReadFolder(notice.itemNew.hItem);
}

void CRV_VexoControlSvgTree::Reload(const std::string& chosen) {
    ShowFolders(top_);
    HTREEITEM item = GetNextItem(TVGN_ROOT, nullptr);
    const auto leads_to_chosen = [&](HTREEITEM candidate) {
        const std::string& path = FolderOf(candidate)->path;
        return chosen == path || chosen.starts_with(path + '/');
    };
    for (HTREEITEM child = item ? GetNextItem(TVGN_CHILD, item) : nullptr; child;) {
        if (!leads_to_chosen(child)) {
            child = GetNextItem(TVGN_NEXT, child);
            continue;
        }
        item = child;
        if (FolderOf(item)->path != chosen) Open(item);
        child = GetNextItem(TVGN_CHILD, item);
    }
    Choose(item);
}

void CRV_VexoControlSvgTree::Choose(HTREEITEM item) {
    SendMessageA(GetHandle(), TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(item));
}

std::string CRV_VexoControlSvgTree::GetChosenFolder() const {
    const Folder* const folder = FolderOf(GetSelectedItem());
    return folder ? folder->path : std::string();
}

int CRV_VexoControlSvgTree::CompareItems(LPARAM first, LPARAM second) {
    return CompareIgnoringCase(PathGetFileName(reinterpret_cast<const Folder*>(first)->path),
                               PathGetFileName(reinterpret_cast<const Folder*>(second)->path));
}

void CRV_VexoControlSvgTree::OnItemRightClicked(HTREEITEM item) {
    const Folder* const folder = FolderOf(item);
    if (folder && on_menu) on_menu(std::string(folder->path));
}
