#include "app/application.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <optional>
#include <thread>

#include "app/main_window.h"
#include "app/splash.h"
#include "cutter/cutter_catalogue.h"
#include "document/project/project_file.h"
#include "fileio/packages/digi_file.h"
#include "foundation/files.h"
#include "foundation/registry.h"
#include "foundation/special_folders.h"
#include "foundation/update_check.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "platform/system/resources.h"
#include "toolkit/controls/color_choice.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/message_loop.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kMainKeys = 128;

std::atomic<bool> asking_for_version = false;

// Asks beside everything else whether there is a newer version, and tells the user then.
void CheckForNewVersion(WindowRef main_window) {
    if (!AppSettings.check_software_updates || AppSettings.update_server.empty()) return;
    asking_for_version = true;
    std::thread([main_window, server = AppSettings.update_server] {
        CRV_UpdateCheck check;
        if (UpdateCheckQuery(check, server) && check.IsUpdateAvailable())
            RunInWindow(main_window, [main_window] {
                MessageBoxFromResources(main_window, MB_ICONINFORMATION, TextId::SoftwareUpdate,
                                        TextId::UpdateAvailable);
            });
        asking_for_version = false;
    }).detach();
}

void HandleArguments(CRV_VexoWorkspaceDialog& window, const std::vector<std::string>& arguments) {
    if (arguments.size() == 1) {
        const std::string& path = arguments.front();
        if (IsProjectFile(path) && FileExists(path))
            window.OpenProject(path, OpenProjectFlags::AskFirst);
    } else if (arguments.size() > 1 && arguments.front() == "/i") {
        window.ImportRequested(arguments[1]);
    }
}

}  // namespace

int CRV_Application::Run(int argc, char** argv) {
    StartToolkit(argc, argv);
    Init();
    // The window system has taken out its own, as those with which a desktop starts programs again.
    RunWindow({argv + 1, std::find(argv + 1, argv + argc, nullptr)});
    Exit();
    EndToolkit();
    // A server that doesn't answer must not hold up the end.
    if (asking_for_version) std::_Exit(0);
    return 0;
}

void CRV_Application::Init() {
    if (!CreateAppTempFolder())
        ErrorBoxFromResources(nullptr, TextId::Error, TextId::NoTempFolder, LastFileError());
    AppSettingsResetDefaults(AppSettings);
    SetCustomColors(&AppSettings.custom_colors);
    EnterPathEngine();
    EnterSpecialObjects();
    EnterContentPackages();
    CreateCutterLists();
    AppSettingsReadRegistry(AppSettings);
    CRV_RegistryKey key;
    if (key.Open(RegistryAccess::Read))
        CutterManagerLoadFromRegistry(key, *CutterManagerFind(kUserCutters));
}

void CRV_Application::RunWindow(const std::vector<std::string>& arguments) {
    std::optional<WaitCursor> wait(std::in_place);
    std::optional<CRV_XAppSplashScreen> splash(std::in_place);
    splash->CreateSplash();
    CRV_VexoWorkspaceDialog window;
    if (!window.Open(nullptr)) return;
    splash.reset();
    window.ShowFirstTime();
    wait.reset();
    CheckForNewVersion(window.GetHandle());
    HandleArguments(window, arguments);
    RunMessageLoop();
}

void CRV_Application::Exit() {
    if (!AppSettingsWriteRegistry(AppSettings))
        std::fputs("The preferences could not be written.\n", stderr);
    RemoveAppTempFolder();
    CutterManagerDestroyAll();
}

void RunMessageLoop() {
    RunMessages(
        kMainKeys,
        []() -> WindowRef {
            const CRV_VexoWorkspaceDialog* const window = GetMainWindow();
            return window ? window->GetHandle() : nullptr;
        },
        [] {
            if (CRV_VexoWorkspaceDialog* const window = GetMainWindow()) window->StorePreferences();
        });
}
