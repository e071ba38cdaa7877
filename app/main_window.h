#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "app/export_dialogs.h"
#include "foundation/files.h"
#include "panels/font_table_panel.h"
#include "panels/hints_panel.h"
#include "panels/layers_panel.h"
#include "panels/library/download_manager.h"
#include "panels/library/personal_library_panel.h"
#include "panels/library/shapes_panel.h"
#include "panels/page_bar.h"
#include "panels/properties/properties_panel.h"
#include "panels/tools_panel.h"
#include "toolkit/controls/buttons.h"
#include "toolkit/controls/menu.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/controls/status_bar.h"
#include "toolkit/controls/toolbar.h"
#include "toolkit/drawing/font_names.h"
#include "toolkit/windows/form.h"
#include "workspace/app_settings.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/recent_projects.h"
#include "workspace/workspace_layout.h"
#include "workspace/workspace_ui.h"

namespace OpenProjectFlags {
enum : unsigned {
    Untitled = 1,  // the project is to be saved under another name
    Merge = 2,     // its pages join the open project
    AskFirst = 4,  // whether changes are to be saved
};
}

// The main window: menus, toolbar, the mat with its scroll bars and pages, and the panels around
// it. It opens, saves and closes projects, and everything else runs through its commands.
class CRV_VexoWorkspaceDialog : public Form, public WorkspaceView {
public:
    static constexpr int kTemplate = 250;

    CRV_VexoWorkspaceDialog();
    ~CRV_VexoWorkspaceDialog() override;

    // What is open, and how it is being worked on.
    CRV_VexoWorkspaceUI workspace;

    void ShowFirstTime();

    // ---- projects

    // Offers to save what isn't saved; false when the caller must stop.
    [[nodiscard]] bool AskSaveChanges();
    void NewDocument();
    bool OpenProject(const std::string& path, unsigned flags = 0);
    void OpenProjectWithDialog();
    bool SaveProject();
    bool SaveProjectAs();
    void ImportWithDialog();
    void ExportWithDialog();
    void Exit();

    // ---- menus that are filled at run time, and what their items do

    void BuildRecentMenu();
    void BuildGridMenu();
    void BuildFontMenu();
    void BuildCutterMenu();
    void BuildWorkspaceMenu();
    // The cutter's name in "Cut with", and its mat on the screen.
    void UpdateCutWithLabel();
    void ShowPagesMenu();
    [[nodiscard]] const RecentProjectsList& GetRecentProjects() const { return recent_; }

    // ---- panels

    // Null for a number that is no panel's.
    [[nodiscard]] WindowRef GetPanel(int template_id) const;
    [[nodiscard]] bool IsPanelVisible(int template_id) const;
    void ShowPanel(int template_id, bool show);

    // 0 Basic, 1 Advanced, from kFirstSavedLayout on what the user has saved.
    void ArrangePanels(int arrangement);
    [[nodiscard]] WorkspaceLayout CaptureLayout() const;
    // From the main window through the panels that show, and round again.
    void GoToNextWindow(bool back);

    // Opens the Preferences at the pane of that number.
    void AskPreferences(int pane);
    void ApplyPreferences(bool at_start);
    // What the user has changed since they were stored last is there at the next start, however
    // this run ends.
    void StorePreferences();
    // Places a drawing that another program has put into the Import folder.
    void ImportRequested(const std::string& name);

    // The menus, the title, the scroll bars and the status bar follow the workspace.
    void Refresh(unsigned parts) override;
    void ReportLostUndo() override;
    void ReportLostRecovery() override;

protected:
    bool OnInitDialog() override;
    bool OnClose() override;
    bool OnChosen(int command) override;
    void OnResized() override;
    void OnWheel(int delta, bool across) override;
    // What can be chosen may depend on what was typed.
    void OnMenuOpening() override { workspace.FinishTyping(); }
    void OnKeysLetGo() override { mat_.TakeFocus(); }
    void OnRequest(std::uintptr_t number, const std::string& data) override;
    void OnFileDropped(const std::string& path, const POINT& point) override;

private:
    [[nodiscard]] WorkspaceLayout BuiltInLayout(bool advanced) const;
    [[nodiscard]] bool IsProjectNew() const;
    void ApplyLayout(const WorkspaceLayout& layout);
    void ApplyCurrentLayout();
    // A panel that opens doesn't cover its neighbor, and gives the room back when it is closed.
    void ShareRoom(int template_id, bool opens);
    void ShowPanelAsPlaced(int template_id, bool show);

    void ShowScrollBars();

    void StartLog();
    void LoadLibraries();
    void LoadFonts();
    void CreateControls();
    void CreateToolbar();
    void MakeRoomForBars();
    // What has come from the shop can be used at once.
    void TakeDownload(const std::string& kind, const std::string& path);
    void CreatePanels();
    void InitMenus();
    void RestoreLastMat();
    // True when the user goes on with the work of a program that has crashed.
    bool RecoverLastSession();
    void FollowScrollBars();

    bool SaveProjectFile(const std::string& path);
    // Pictures found no room, for a reason of the system.
    void TellMissingPictures(int text_id, int system_error) const;
    [[nodiscard]] bool MayReplaceProject() const;
    [[nodiscard]] std::string GetProjectFolder() const;
    // Returns the text that tells why there is no picture, or 0.
    [[nodiscard]] int ExportImage(const ExportFile& file, const ExportImageOptions& options) const;
    bool ChoosePathAndSave(bool all_files);
    [[nodiscard]] bool MergeProject(const std::string& path);
    void ShowOpenedProject(bool saved);
    void SetCurrentFile(const std::string& path);
    void ShowTitle();
    void ShowLabels();
    void StoreRunInPreferences();

    CRV_VexoControlPageBar page_bar_;
    CRV_VexoControlMat mat_;
    CRV_ControlScrollBar horizontal_bar_, vertical_bar_;
    IconButton pages_button_;
    CRV_ControlToolbar toolbar_;
    CRV_VexoControlStatusBar status_bar_;
    CRV_VexoLayersDialog layers_panel_;
    CRV_VexoToolsDialog tools_panel_;
    CRV_VexoHintsDialog hints_panel_;
    CRV_VexoPropertiesDialog properties_panel_;
    CRV_VexoKeyboardDialog font_table_;
    CRV_VexoShapesDialog shapes_panel_;
    CRV_VexoSvgDialog personal_library_panel_;
    CRV_VexoDownloadManagerDialog downloads_;
    std::map<int, CRV_Dialog*> panels_;  // by the number of their template
    WorkspaceLayout as_made_;            // where every panel is as large as what it shows

    CRV_Menu menu_bar_, recent_menu_, snap_menu_, cutter_menu_, workspace_menu_;
    MatUnits snap_units_ = MatUnits::Inches;  // of the entries in the Snap To menu
    CRV_VexoFontMenu font_menu_;
    CRV_Menu path_menu_;  // shows icons
    RecentProjectsList recent_;
    CRV_AppSettings stored_preferences_ = AppSettings;
    std::string presets_folder_;
    std::optional<FileStamp> project_stamp_;  // of the project's file as it was read or saved
    CRV_Point wheel_rest_;                    // parts of pixels that the wheel has still to scroll
    bool started_ = false;
    bool told_lost_undo_ = false;
};

// The one main window of the running program; null in a test without it.
[[nodiscard]] CRV_VexoWorkspaceDialog* GetMainWindow();
