#pragma once

#include "panels/closable_panel.h"
#include "panels/library/library_grid.h"
#include "panels/panel_ids.h"
#include "toolkit/controls/folder_tree.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/controls/slider.h"
#include "toolkit/controls/static_texts.h"

// The user's own drawings and projects: the folders on the left, what lies in the chosen one on the
// right. A click places a file on the page, and one that is pulled onto the mat comes there.
class CRV_VexoSvgDialog : public ClosablePanel {
public:
    static constexpr int kTemplate = PanelId::PersonalLibrary;
    // The function joins a project to the open one; false when that fails.
    CRV_VexoSvgDialog(CRV_VexoWorkspaceUI& workspace,
                      std::function<bool(const std::string& path)> merge_project);

    // Shows the folders and files as they are on the disk now.
    void Reload();

protected:
    bool OnInitDialog() override;
    void CatchUp() override { Reload(); }

private:
    void ShowChosenFolder();
    void ShowScrollBar();

    void ShowFolderMenu(const std::string& folder);
    void AddFolder(const std::string& parent);
    void RenameFolder(const std::string& folder);
    void DeleteFolder(const std::string& folder);
    void AddFiles(const std::string& folder);

    void ShowFileMenu(const std::string& path, bool is_drawing);
    void DeleteFile(const std::string& path);
    void EditTags(const std::string& path);
    // At the insertion point without a place.
    void PlaceFile(const std::string& path, bool is_project, const CRV_Point* place = nullptr);
    void DropFile(const std::string& path, bool is_project, const POINT& screen);

    std::function<bool(const std::string&)> merge_project_;
    CRV_VexoControlSvgTree tree_;
    CRV_VexoControlSvgThumbnails grid_;
    CRV_ControlScrollBar scroll_bar_;
    CRV_ControlStaticText name_;
    CRV_ControlSlider zoom_;
};
