#pragma once

#include "panels/library/library_grid.h"
#include "panels/panel_ids.h"
#include "toolkit/folder_tree.h"
#include "toolkit/form.h"
#include "toolkit/scroll_bar.h"
#include "toolkit/slider.h"
#include "toolkit/static_texts.h"

class CRV_VexoWorkspaceUI;

// The user's own drawings and projects: the folders on the left, what lies in the chosen one on the
// right. A click places a file on the page.
class CRV_VexoSvgDialog : public Form {
public:
    static constexpr int kTemplate = PanelId::PersonalLibrary;
    // The function joins a project to the open one.
    CRV_VexoSvgDialog(CRV_VexoWorkspaceUI& workspace,
                      std::function<void(const std::string& path)> merge_project);

    // Reads the folders again, as after another one was chosen in the preferences.
    void Reload();
    // Shows what other programs have changed in the chosen folder.
    void ShowChosenFolder();

protected:
    bool OnInitDialog() override;
    // Only hides it: the Window menu brings it back.
    bool OnClose() override;

private:
    void ShowScrollBar();

    void ShowFolderMenu(const std::string& folder);
    void AddFolder(const std::string& parent);
    void RenameFolder(const std::string& folder);
    void DeleteFolder(const std::string& folder);
    void AddFiles(const std::string& folder);

    void ShowFileMenu(const std::string& path, bool is_drawing);
    void DeleteFile(const std::string& path);
    void EditTags(const std::string& path);
    void PlaceFile(const std::string& path, bool is_project);

    CRV_VexoWorkspaceUI& workspace_;
    std::function<void(const std::string&)> merge_project_;
    CRV_VexoControlSvgTree tree_;
    CRV_VexoControlSvgThumbnails grid_;
    CRV_ControlScrollBar scroll_bar_;
    CRV_ControlStaticText name_;
    CRV_ControlSlider zoom_;
};
