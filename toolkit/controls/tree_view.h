#pragma once

#include <string>

#include "platform/controls/controls.h"
#include "toolkit/controls/control.h"

// A tree of a dialog. What happens in it arrives as calls of its operations, once the dialog hands
// its notices on.
class CRV_ControlTree : public CRV_Control {
public:
    // From the dialog's OnNotify, unless it is a form.
    bool DispatchNotify(NMHDR& header, int id);
    // The listener hears of another selected item.
    void HandleNotice(const ControlNotice& notice) override;

    // At the end of the parent's children; null on failure.
    HTREEITEM InsertItem(HTREEITEM parent, const std::string& text, int image, LPARAM parameter);
    bool SetItemText(HTREEITEM item, const std::string& text);
    // 0 when the item is missing.
    [[nodiscard]] LPARAM GetItemParameter(HTREEITEM item) const;
    [[nodiscard]] HTREEITEM GetSelectedItem() const;
    // Orders the children, their children and so on by CompareItems.
    bool SortChildren(HTREEITEM parent);

protected:
    // Of two items' parameters; negative when the first comes first.
    virtual int CompareItems(LPARAM first, LPARAM second);
    virtual void OnSelChanged(const NMTREEVIEWA& notice);
    virtual void OnItemExpanded(const NMTREEVIEWA&) {}
    virtual void OnDoubleClick(HTREEITEM item);
    virtual void OnBeginDrag(const NMTREEVIEWA&) {}
    virtual void OnRightClick(HTREEITEM item);
    virtual void OnItemRightClicked(HTREEITEM) {}
    virtual void OnItemSelected(HTREEITEM) {}
    virtual void OnItemDoubleClicked(HTREEITEM) {}

    // TVGN_...
    [[nodiscard]] HTREEITEM GetNextItem(UINT relation, HTREEITEM item) const;

private:
    static int TreeSortCompareCallback(LPARAM first, LPARAM second, LPARAM tree);
};
