#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/controls/tree_view.h"
#include "toolkit/drawing/resource_icon.h"

// The folders below one folder of the disk. Each is read when it shows, so links that lead in
// circles do no harm. The listener hears of another chosen folder.
class CRV_VexoControlSvgTree : public CRV_ControlTree {
public:
    // As they are on the disk now. While the top is the same, what is open and chosen stays so.
    void ShowFolders(const std::string& top);
    // The same, and chooses the folder, or the top one.
    void Reload(const std::string& chosen);

    [[nodiscard]] const std::string& GetTop() const { return top_; }
    // Empty when nothing is chosen.
    [[nodiscard]] std::string GetChosenFolder() const;

    // The right button was pressed on the folder.
    std::function<void(const std::string& folder)> on_menu;

protected:
    bool OnAttached() override;
    int CompareItems(LPARAM first, LPARAM second) override;
    void OnItemExpanded(const NMTREEVIEWA& notice) override;
    void OnItemRightClicked(HTREEITEM item) override;

private:
    struct Folder {
        std::string path;
        bool was_open = false;
    };

    HTREEITEM Insert(HTREEITEM parent, const std::string& path);
    void ReadFolder(HTREEITEM item);
    void Open(HTREEITEM item);
    void Choose(HTREEITEM item);
    [[nodiscard]] Folder* FolderOf(HTREEITEM item) const;

    std::string top_;
    std::vector<std::unique_ptr<Folder>> folders_;
};
