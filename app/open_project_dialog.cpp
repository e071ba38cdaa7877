/*
 * Lets the user pick a project in a file dialog that carries a pane with the picture of the marked
 * file. The pane is opened first because the request needs its handle, and each newly marked file
 * then calls back into it. The path is handed out only when the dialog reports success; otherwise
 * the caller's string stays as it was.
 */
#include "app/open_project_dialog.h"

#include "document/project/project_file.h"
#include "raster/png_codec.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/drawing/control_image.h"
#include "toolkit/windows/form.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kPreviewBox = 8888, kPicture = 8889;

// Shows the picture that the marked project carries.
class PreviewPane : public Form {
public:
    static constexpr int kTemplate = 600;
    PreviewPane() : Form(kTemplate) {}

    void ShowProject(const std::string& path) {
        CRV_ImagePng image;
        // With the option off the file isn't read at all. A failed read empties the pane too, so
        // the picture of the file marked before doesn't stay.
        if (AppSettings.show_vexd_preview && ReadProjectPreview(path, image))
            picture_.SetImage(image);
        else
            picture_.Fill();
    }

protected:
    bool OnInitDialog() override {
        // Unticking empties the picture at once. Ticking shows in the next marked file, as the
        // pane keeps no path.
        Bind(kPreviewBox, AppSettings.show_vexd_preview, [this] {
            TakeValues();
            if (!AppSettings.show_vexd_preview) picture_.Fill();
        });
        picture_.SetBackground(RGB(204, 204, 204));
        Bind(picture_, kPicture);
        return true;
    }

private:
    CRV_ControlImage picture_;
};

}  // namespace

bool ChooseProjectFileToOpen(WindowRef owner, const std::string& folder, std::string& path) {
    PreviewPane pane;
    if (!pane.Open(nullptr)) return false;
    CRV_FileFilterList filters;
    FileFilterListAddGroup(filters, "Vexora Projects (*.vexd,*.vexd2,*.vexd3)",
                           PatternsOf(kProjectExtensions));
    FileDialogRequest request;
    request.filters = &filters;
    request.initial_folder = folder;
    request.pane = pane.GetHandle();
    // The request holds references to the pane and the filters, so both must live until
    // ShowFileDialog returns.
    request.on_selection = [&](const std::string& marked) { pane.ShowProject(marked); };
    FileDialogResult result;
    if (!ShowFileDialog(owner, request, FileDialogKind::Open, result)) return false;
    path = result.path;
    return true;
}
