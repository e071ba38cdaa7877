#include "app/application.h"

#include <array>
#include <atomic>
#include <cstdlib>
#include <thread>

#include "app/main_window.h"
#include "app/splash.h"
#include "cutter/cutter_catalogue.h"
#include "foundation/files.h"
#include "foundation/registry.h"
#include "foundation/special_folders.h"
#include "foundation/update_check.h"
#include "geometry/engine_object.h"
#include "platform/system/ascii.h"
#include "platform/system/resources.h"
#include "platform/windows/dialogs.h"
#include "toolkit/color_choice.h"
#include "toolkit/message_boxes.h"
#include "toolkit/text_ids.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kMainKeys = 128;
constexpr std::array kProjectExtensions{"vexd", "vexd3", "vexd2"};

// In a field Ctrl keys work as everywhere, but for those that the field has itself.
bool MayTranslate(const MSG& message) {
    std::array<char, 128> name{};
    if (!GetClassNameA(message.hwnd, name.data(), static_cast<int>(name.size()))) return false;
    if (AsciiLower(name.data()) != "edit") return true;
    constexpr std::string_view kFieldKeys = "ACVX";
    return message.message == WM_KEYDOWN && GetKeyState(VK_CONTROL) < 0 &&
           (message.wParam > 0x7F ||
            kFieldKeys.find(static_cast<char>(message.wParam)) == std::string_view::npos);
}

std::atomic<bool> asking_for_version = false;

// Asks beside everything else whether there is a newer version, and tells the user then.
void CheckForNewVersion(HWND main_window) {
    if (!AppSettings.check_software_updates || UpdateServerAddress().empty()) return;
    asking_for_version = true;
    std::thread([main_window, server = UpdateServerAddress()] {
        CRV_UpdateCheck check;
        if (UpdateCheckQuery(check, server) && check.IsUpdateAvailable())
            PostMessageA(main_window, kNewVersionMessage, 0, 0);
        asking_for_version = false;
    }).detach();
}

void HandleArguments(CRV_VexoWorkspaceDialog& window, const std::vector<std::string>& arguments) {
    if (arguments.size() == 1) {
        const std::string& path = arguments.front();
        for (const char* extension : kProjectExtensions)
            if (PathHasExtension(path, extension) && FileExists(path))
                window.OpenProject(path, OpenProjectFlags::AskFirst);
    } else if (arguments.size() > 1 && arguments.front() == "/i") {
        window.ImportRequested(arguments[1]);
    }
}

}  // namespace

int CRV_Application::Run(int argc, char** argv) {
    StartWindowSystem(argc, argv);
    InitCommonControlsEx(ICC_COOL_CLASSES | ICC_BAR_CLASSES);
    Init();
    RunWindow({argv + 1, argv + argc});
    Exit();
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
    CreateCutterLists();
    preferences_read_ = AppSettingsReadRegistry(AppSettings);
    CRV_RegistryKey key;
    if (key.Open(RegistryAccess::Read))
        CutterManagerLoadFromRegistry(key, *CutterManagerFind(kUserCutters));
}

void CRV_Application::RunWindow(const std::vector<std::string>& arguments) {
    const HCURSOR cursor = SetCursor(LoadCursorA(nullptr, IDC_WAIT));
    CRV_XAppSplashScreen splash;
    if (splash.CreateSplash()) {
        ShowWindow(splash.GetHandle(), SW_SHOW);
        UpdateWindow(splash.GetHandle());
    }
    CRV_VexoWorkspaceDialog window;
    if (!window.CreateModeless(CRV_VexoWorkspaceDialog::kTemplate, nullptr)) return;
    DestroyWindow(splash.GetHandle());
    window.ShowFirstTime();
    SetCursor(cursor);
    CheckForNewVersion(window.GetHandle());
    HandleArguments(window, arguments);
    RunMessageLoop();
}

void CRV_Application::Exit() {
    // Preferences that couldn't be read are not replaced by defaults.
    if (preferences_read_ && !AppSettingsWriteRegistry(AppSettings))
        std::fputs("The preferences could not be written.\n", stderr);
    RemoveAppTempFolder();
    CutterManagerDestroyAll();
}

void RunMessageLoop() {
    const HACCEL keys = LoadAccelerators(kMainKeys);
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0)) {
        CRV_VexoWorkspaceDialog* const window = GetMainWindow();
        if (window && MayTranslate(message) &&
            TranslateAcceleratorA(window->GetHandle(), keys, &message))
            continue;
        const HWND focus = GetFocus();
        if (focus && IsDialogMessageA(GetParent(focus), &message)) continue;
        if (const HWND active = GetActiveWindow(); active && IsDialogMessageA(active, &message))
            continue;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
}
