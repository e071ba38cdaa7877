#include "app/help_commands.h"

#include <algorithm>

#include "app/splash.h"
#include "app/system_report.h"
#include "foundation/special_folders.h"
#include "foundation/update_check.h"
#include "toolkit/desktop/help_file.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/ok_cancel_dialog.h"
#include "workspace/app_settings.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

void Open(const Workspace& workspace, const std::string& page) {
    if (OpenWebPage(page)) return;
    ErrorBoxFromResources(workspace.window, TextId::Error, TextId::PageNotOpened, page.c_str());
}

void ShowHelp(Workspace& workspace) {
    Open(workspace, MakeProgramFilePath("Vexora 3 Help.html"));
}

void About(Workspace& workspace) {
    ShowAboutBox(workspace.window);
}

// ---- pages on the web

struct WebPage {
    CommandId::Id command;
    std::string CRV_AppSettings::*site;
    const char* path;
};
constexpr WebPage kWebPages[] = {
    {CommandId::OnlineForums, &CRV_AppSettings::forum_site, ""},
    {CommandId::OnlineVideos, &CRV_AppSettings::maker_site, "/tutorials"},
    {CommandId::TechnicalSupport, &CRV_AppSettings::maker_site, "/support"},
    {CommandId::CheckForUpdates, &CRV_AppSettings::update_server, ""},
};

const WebPage& PageOf(int command) {
    return *std::ranges::find(kWebPages, command, &WebPage::command);
}

bool HasAddress(const Workspace&, int command) {
    return !(AppSettings.*PageOf(command).site).empty();
}

void OpenPage(Workspace& workspace, int command) {
    const WebPage& page = PageOf(command);
    std::string address = AppSettings.*page.site;
    if (*page.path != 0 && address.ends_with('/')) address.pop_back();
    Open(workspace, address + page.path);
}

// ---- updates

class CRV_VexoUpdateAvailableDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 579;
    CRV_VexoUpdateAvailableDialog() : CRV_OkCancelDialog(kTemplate) {}
};

void CheckForUpdates(Workspace& workspace) {
    CRV_UpdateCheck check;
    const bool answered = [&] {
        const WaitCursor cursor;
        return UpdateCheckQuery(check, AppSettings.update_server);
    }();
    if (!answered) {
        ErrorBoxFromResources(workspace.window, TextId::Error, TextId::UpdateCheckFailed);
    } else if (!check.IsUpdateAvailable()) {
        MessageBoxFromResources(workspace.window, MB_ICONINFORMATION, TextId::UpdateCheckTitle,
                                TextId::NoUpdates);
    } else if (CRV_VexoUpdateAvailableDialog().Ask(workspace.window)) {
        OpenPage(workspace, CommandId::CheckForUpdates);
    }
}

// ---- the machine

void InstallDriver(Workspace& workspace) {
    MessageBoxFromResources(workspace.window, MB_ICONINFORMATION, TextId::InstallDriverTitle,
                            TextId::NoDriverNeeded);
}

void WriteReport(Workspace& workspace) {
    const std::string path = MakeDesktopFilePath("VEXO_SysInfo.txt");
    if (WriteSystemReport(path, workspace.window))
        MessageBoxFromResources(nullptr, MB_ICONINFORMATION, TextId::SystemInformationTitle,
                                TextId::SystemInformationWritten, path.c_str());
    else
        ErrorBoxFromResources(nullptr, TextId::Error, TextId::SystemInformationFailed);
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::About, When::Always, About},
    {CommandId::Help, When::Always, ShowHelp},
    {CommandId::OnlineForums, HasAddress, OpenPage},
    {CommandId::OnlineVideos, HasAddress, OpenPage},
    {CommandId::TechnicalSupport, HasAddress, OpenPage},
    {CommandId::CheckForUpdates, HasAddress, CheckForUpdates},
    {CommandId::InstallDriver, When::Always, InstallDriver},
    {CommandId::SystemInformation, When::Always, WriteReport},
};

}  // namespace

std::span<const WorkspaceCommand> HelpCommands() {
    return kCommands;
}
