#include "toolkit/controls/tree_view.h"

bool CRV_ControlTree::DispatchNotify(NMHDR& header, int id) {
    if (id != GetId()) return false;
    switch (header.code) {
        case TVN_SELCHANGEDA:
        case TVN_SELCHANGEDW:
            OnSelChanged(reinterpret_cast<const NMTREEVIEWA&>(header));
            break;
        case TVN_BEGINDRAGA:
            OnBeginDrag(reinterpret_cast<const NMTREEVIEWA&>(header));
            break;
        case TVN_ITEMEXPANDEDA:
            OnItemExpanded(reinterpret_cast<const NMTREEVIEWA&>(header));
            break;
        case NM_RCLICK: {
            if (header.hwndFrom != GetHandle()) break;
            const HTREEITEM marked = GetNextItem(TVGN_DROPHILITE, nullptr);
            OnRightClick(marked ? marked : GetSelectedItem());
            break;
        }
        case NM_DBLCLK:
            OnDoubleClick(GetSelectedItem());
            break;
        default:
            break;
    }
    return false;
}

void CRV_ControlTree::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_NOTIFY) return;
    const bool selected = notice.code == static_cast<int>(TVN_SELCHANGEDA) ||
                          notice.code == static_cast<int>(TVN_SELCHANGEDW);
    DispatchNotify(*notice.header, GetId());
    if (selected && IsAlive(this)) TellListener();
}

HTREEITEM CRV_ControlTree::InsertItem(HTREEITEM parent, const std::string& text, int image,
                                      LPARAM parameter) {
    TVINSERTSTRUCTA request;
    request.hParent = parent ? parent : TVI_ROOT;
    request.hInsertAfter = TVI_LAST;
    request.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_PARAM;
    request.item.pszText = const_cast<char*>(text.c_str());
    request.item.iImage = image;
    request.item.iSelectedImage = image;
    request.item.lParam = parameter;
    return reinterpret_cast<HTREEITEM>(
        SendMessageA(GetHandle(), TVM_INSERTITEMA, 0, reinterpret_cast<LPARAM>(&request)));
}

bool CRV_ControlTree::SetItemText(HTREEITEM item, const std::string& text) {
    TVITEMA record;
    record.mask = TVIF_HANDLE | TVIF_TEXT;
    record.hItem = item;
    record.pszText = const_cast<char*>(text.c_str());
    return SendMessageA(GetHandle(), TVM_SETITEMA, 0, reinterpret_cast<LPARAM>(&record)) == TRUE;
}

LPARAM CRV_ControlTree::GetItemParameter(HTREEITEM item) const {
    TVITEMA record;
    record.mask = TVIF_HANDLE | TVIF_PARAM;
    record.hItem = item;
    SendMessageA(GetHandle(), TVM_GETITEMA, 0, reinterpret_cast<LPARAM>(&record));
    return record.lParam;
}

HTREEITEM CRV_ControlTree::GetNextItem(UINT relation, HTREEITEM item) const {
    return reinterpret_cast<HTREEITEM>(
        SendMessageA(GetHandle(), TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}

HTREEITEM CRV_ControlTree::GetSelectedItem() const {
    return GetNextItem(TVGN_CARET, nullptr);
}

bool CRV_ControlTree::SortChildren(HTREEITEM parent) {
    TVSORTCB request;
    request.hParent = parent;
    request.lpfnCompare = TreeSortCompareCallback;
    request.lParam = reinterpret_cast<LPARAM>(this);
    if (!SendMessageA(GetHandle(), TVM_SORTCHILDRENCB, 0, reinterpret_cast<LPARAM>(&request))) {
        return false;
    }
    for (HTREEITEM child = GetNextItem(TVGN_CHILD, parent); child;
         child = GetNextItem(TVGN_NEXT, child)) {
        SortChildren(child);
    }
    return true;
}

int CRV_ControlTree::TreeSortCompareCallback(LPARAM first, LPARAM second, LPARAM tree) {
    return reinterpret_cast<CRV_ControlTree*>(tree)->CompareItems(first, second);
}

int CRV_ControlTree::CompareItems(LPARAM, LPARAM) {
    return 1;
}
void CRV_ControlTree::OnSelChanged(const NMTREEVIEWA& notice) {
    OnItemSelected(notice.itemNew.hItem);
}
void CRV_ControlTree::OnDoubleClick(HTREEITEM item) {
    OnItemDoubleClicked(item);
}
void CRV_ControlTree::OnRightClick(HTREEITEM item) {
    OnItemRightClicked(item);
}
