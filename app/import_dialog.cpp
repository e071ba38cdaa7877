#include "app/import_dialog.h"

#include <algorithm>

#include "document/project/project_file.h"
#include "fileio/object_importer.h"
#include "foundation/paths.h"
#include "foundation/string_buffer.h"
#include "raster/png_codec.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/drawing/control_image.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/drawing/object_previews.h"
#include "toolkit/windows/form.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kPreviewBox = 8888, kObjects = 8889, kSize = 8890, kPicture = 8891, kOutlines = 8892;

// What can be imported, together and one by one.
CRV_FileFilterList TypesFor(const ImporterTable& importers) {
    std::vector<std::string> all;
    CRV_FileFilterList types;
    for (const ImportFormat& format : importers) {
        const std::vector<std::string> patterns = PatternsOf(format.extensions);
        FileFilterListAddGroup(types, format.description, patterns);
        all.insert(all.end(), patterns.begin(), patterns.end());
    }
    FileFilterListAddGroup(types, "All Readable Files", all);
    std::ranges::rotate(types.entries, types.entries.end() - 1);
    return types;
}

// Shows the marked file: a drawing with its size, or the picture that a project carries.
class ImportPreviewPane : public Form {
public:
    static constexpr int kTemplate = 601;
    explicit ImportPreviewPane(const ImporterTable& importers)
        : Form(kTemplate), importers_(importers) {}

    void ShowFile(const std::string& path) {
        if (!AppSettings.show_svg_preview) return;
        if (IsProjectFile(path)) {
            ShowProject(path);
        } else if (CanImport(importers_, path)) {
            ShowDrawing(path);
        } else {
            Clear();
        }
    }

protected:
    bool OnInitDialog() override {
        Bind(kPreviewBox, AppSettings.show_svg_preview, [this] {
            TakeValues();
            EnableItem(kOutlines, AppSettings.show_svg_preview);
            if (!AppSettings.show_svg_preview) Clear();
        });
        Bind(kOutlines, AppSettings.show_svg_preview_outlines, [this] {
            TakeValues();
            ShowObjects();
        });
        EnableItem(kOutlines, AppSettings.show_svg_preview);
        Bind(preview_, kObjects);
        picture_.SetBackground(RGB(204, 204, 204));
        Bind(picture_, kPicture);
        picture_.Show(false);
        return true;
    }

private:
    void ShowProject(const std::string& path) {
        CRV_ImagePng image;
        SetItemText(kSize, "");
        preview_.Show(false);
        picture_.Show(true);
        if (ReadProjectPreview(path, image))
            picture_.SetImage(image);
        else
            picture_.Fill();
    }

    void ShowDrawing(const std::string& path) {
        const WaitCursor wait;
        picture_.Show(false);
        preview_.Show(true);
        SetItemText(kSize, "");
        auto drawing = ImportObject(importers_, path, ImportFlags::Preview).object;
        if (!drawing) return Clear();
        objects_ = {drawing.get()};
        ShowObjects();
        drawing_ = std::move(drawing);
        const CRV_Point size = drawing_->GetSize();
        if (size.x > 0 && size.y > 0)
            SetItemText(kSize, FormatText("%.1f x %.1f in.", size.x, size.y));
    }

    void ShowObjects() {
        if (!objects_.empty())
            preview_.SetContent(&objects_,
                                AppSettings.show_svg_preview_outlines ? 0u : PreviewFlags::Filled);
    }

    void Clear() {
        objects_.clear();
        preview_.SetContent(nullptr, 0);
        drawing_.reset();
        picture_.Fill();
        SetItemText(kSize, "");
    }

    const ImporterTable& importers_;
    std::unique_ptr<CRV_VexoObject> drawing_;
    std::vector<CRV_VexoObject*> objects_;
    CRV_VexoControlObjectPreview preview_;
    CRV_ControlImage picture_;
};

}  // namespace

bool ChooseFileToImport(WindowRef owner, const ImporterTable& importers, std::string& path) {
    ImportPreviewPane pane(importers);
    if (!pane.Open(nullptr)) return false;
    const CRV_FileFilterList types = TypesFor(importers);
    FileDialogRequest request;
    request.title = "Import";
    request.filters = &types;
    request.pane = pane.GetHandle();
    request.on_selection = [&](const std::string& marked) { pane.ShowFile(marked); };
    FileDialogResult result;
    if (!ShowFileDialog(owner, request, FileDialogKind::Open, result)) return false;
    path = result.path;
    return true;
}
