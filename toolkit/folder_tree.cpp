#include "toolkit/folder_tree.h"

#include "foundation/files.h"
#include "platform/system/text_encoding.h"
#include "toolkit/picture_ids.h"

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
    top_ = top;
    SendMessageA(GetHandle(), TVM_DELETEITEM, 0, 0);
    folders_.clear();
    if (!FolderExists(top)) return;
    const HTREEITEM item = Insert(nullptr, top);
    ReadFolder(item);
    Open(item);
}

HTREEITEM CRV_VexoControlSvgTree::Insert(HTREEITEM parent, const std::string& path) {
    folders_.push_back(std::make_unique<Folder>(Folder{path}));
    return InsertItem(parent, PathGetFileName(path), 0,
                      reinterpret_cast<LPARAM>(folders_.back().get()));
}

CRV_VexoControlSvgTree::Folder* CRV_VexoControlSvgTree::FolderOf(HTREEITEM item) const {
    return item ? reinterpret_cast<Folder*>(GetItemParameter(item)) : nullptr;
}

void CRV_VexoControlSvgTree::ReadFolder(HTREEITEM item) {
    Folder* const folder = FolderOf(item);
    if (!folder || folder->is_read) return;
    folder->is_read = true;
    for (const std::string& path : FolderListEntries(folder->path))
        if (FolderExists(path)) Insert(item, path);
    SortChildren(item);
}

void CRV_VexoControlSvgTree::Open(HTREEITEM item) {
    for (HTREEITEM child = GetNextItem(TVGN_CHILD, item); child;
         child = GetNextItem(TVGN_NEXT, child))
        ReadFolder(child);
    SendMessageA(GetHandle(), TVM_EXPAND, TVE_EXPAND, reinterpret_cast<LPARAM>(item));
}

void CRV_VexoControlSvgTree::OnItemExpanded(const NMTREEVIEWA& notice) {
    // A folder shows whether it can be opened, so those in it are read, too.
    for (HTREEITEM child = GetNextItem(TVGN_CHILD, notice.itemNew.hItem); child;
         child = GetNextItem(TVGN_NEXT, child))
        ReadFolder(child);
}

void CRV_VexoControlSvgTree::Reload(const std::string& chosen) {
    ShowFolders(std::string(top_));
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
        ReadFolder(item);
        if (FolderOf(item)->path != chosen) Open(item);
        child = GetNextItem(TVGN_CHILD, item);
    }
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
