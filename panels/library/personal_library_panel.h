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
    explicit CRV_VexoSvgDialog(CRV_VexoWorkspaceUI& workspace);

    // Reads the folders again, as after another one was chosen in the preferences.
    void Reload();

protected:
    bool OnInitDialog() override;
    // Only hides it: the Window menu brings it back.
    bool OnClose() override;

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
    void PlaceFile(const std::string& path);

    CRV_VexoWorkspaceUI& workspace_;
    CRV_VexoControlSvgTree tree_;
    CRV_VexoControlSvgThumbnails grid_;
    CRV_ControlScrollBar scroll_bar_;
    CRV_ControlStaticText name_;
    CRV_ControlSlider zoom_;
};
