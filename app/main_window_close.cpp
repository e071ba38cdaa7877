/*
 * Ends a run and, at the next start, offers to bring back projects from temporary folders that a
 * crashed run left behind. Exit settles unsaved changes first, because a refusal there must leave
 * everything running. It then gathers the run's state into the global AppSettings, saves presets
 * and cutters, and ends the message loop. RecoverLastSession tries the crashed folders in turn
 * until one yields a document with a current page, and returns whether it did.
 */
#include <cerrno>
#include <cmath>

#include "app/cut_commands.h"
#include "app/main_window.h"
#include "cutdialogs/preset_controls.h"
#include "cutter/cutter_list.h"
#include "foundation/special_folders.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"

// How a run ends, and how the next one goes on where a run was broken off.

void CRV_VexoWorkspaceDialog::Exit() {
    if (!AskSaveChanges()) return;
    StoreRunInPreferences();
    // They are written once the window is gone, and no message needs it.
    stored_preferences_ = AppSettings;
    if (!CutterManagerSavePresets(*CutterManagerFind(kCutterCatalogue)))
        TellMaterialsUnsaved(window_, presets_folder_);
    StoreCutters();
    workspace.undo.Clear();
    PostQuitMessage(0);
}

void CRV_VexoWorkspaceDialog::StoreRunInPreferences() {
    const SizeInches mat = DocumentGetMatSize(workspace.document);
    // Kept in hundredths of an inch, which RestoreLastMat multiplies by 10 to get thousandths. A
    // width of 11.69 inches becomes 1169; rounding matters, since the product may fall just below
    // 1169 and a plain cast would cut it to 1168.
    AppSettings.last_mat_xu = static_cast<int>(std::lround(mat.width * 100));
    AppSettings.last_mat_yu = static_cast<int>(std::lround(mat.height * 100));
    AppSettings.last_mat_orientation = workspace.document.orientation != MatOrientation::Vertical;
    AppSettings.last_mat_units = workspace.document.units;
    AppSettings.last_mat_zoom = workspace.document.zoom;
    AppSettings.recover_crash = false;
    RecentProjectsCopy(recent_, AppSettings.recent_projects);
}

bool CRV_VexoWorkspaceDialog::RecoverLastSession() {
    for (const std::string& folder : ListCrashedTempFolders()) {
        if (!SessionExists(folder)) {
            RemoveCrashedTempFolder(folder);
            continue;
        }
        const int answer = MessageBoxFromResources(
            nullptr, MB_YESNO | MB_ICONEXCLAMATION | kYesIsDefault, TextId::RecoverTitle,
            TextId::RecoverQuestion, SessionDescribe(folder).c_str());
        if (answer == IDCANCEL) continue;  // the next start asks again
        if (answer != IDYES) {
            RemoveCrashedTempFolder(folder);
            continue;
        }
        int picture_error = 0;
        const bool complete = SessionRecover(folder, workspace.document, &picture_error);
        if (picture_error == ENOENT)
            ErrorBoxFromResources(nullptr, TextId::Error, TextId::PicturesDeleted);
        else if (picture_error != 0)
            TellMissingPictures(TextId::PicturesNotRecovered, picture_error);
        else if (!complete)
            ErrorBoxFromResources(nullptr, TextId::Error, TextId::ProjectUnreadable);
        // Without a page there is nothing to go on with, so a blank document takes its place
        // before the next folder is tried. The folder itself isn't removed here.
        if (!workspace.document.current_page) {
            NewDocument();
            continue;
        }
        workspace.project_path.clear();
        ShowOpenedProject(false);
        // Whatever couldn't be taken along may still be found there.
        if (complete && picture_error == 0 && workspace.undo.KeepForRecovery(workspace.document))
            RemoveCrashedTempFolder(folder);
        LeaveCrashedTempFolders(folder);
        return true;
    }
    LeaveCrashedTempFolders("");
    return false;
}
