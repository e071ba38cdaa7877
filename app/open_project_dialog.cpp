#include "app/open_project_dialog.h"

#include "document/project/project_file.h"
#include "platform/desktop/common_dialogs.h"
#include "raster/png_codec.h"
#include "toolkit/buttons.h"
#include "toolkit/control_image.h"
#include "toolkit/dialog.h"
#include "toolkit/thread_windows.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kPreviewBox = 8888, kPicture = 8889;

// Shows the picture that the marked project carries.
class PreviewPane : public CRV_Dialog {
public:
    static constexpr int kTemplate = 600;

    void ShowProject(const std::string& path) {
        CRV_ImagePng image;
        if (AppSettings.show_vexd_preview && ReadProjectPreview(path, image))
            picture_.SetImage(image);
    }

protected:
    bool OnInitDialog() override {
        preview_box_.Attach(kPreviewBox, window_);
        preview_box_.SetChecked(AppSettings.show_vexd_preview);
        picture_.SetBackground(RGB(204, 204, 204));
        picture_.Attach(kPicture, window_);
        return true;
    }

    bool OnCommand(int command, const DialogMessage&) override {
        if (command != kPreviewBox) return false;
        AppSettings.show_vexd_preview = preview_box_.IsChecked();
        if (!AppSettings.show_vexd_preview) picture_.Fill();
        return true;
    }

private:
    CRV_ControlCheckBox preview_box_;
    CRV_ControlImage picture_;
};

}  // namespace

bool ChooseProjectFileToOpen(HWND owner, const std::string& folder, std::string& path) {
    PreviewPane pane;
    if (!pane.CreateModeless(PreviewPane::kTemplate, nullptr)) return false;
    const ThreadWindowsDisabler disabler(owner);
    OPENFILENAME request;
    request.hwndOwner = owner;
    request.lpstrInitialDir = folder;
    request.filters = {
        {"Vexora Projects (*.vexd,*.vexd2,*.vexd3)", {"*.vexd", "*.vexd2", "*.vexd3"}}};
    request.Flags =
        OFN_HIDEREADONLY | OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST | OFN_EXPLORER | OFN_ENABLESIZING;
    request.pane = pane.GetHandle();
    request.on_selection = [&](const std::string& marked) { pane.ShowProject(marked); };
    if (!GetOpenFileNameA(request)) return false;
    path = request.chosen.front();
    return true;
}
