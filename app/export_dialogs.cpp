#include "app/export_dialogs.h"

#include <algorithm>
#include <array>

#include "foundation/paths.h"
#include "foundation/string_buffer.h"
#include "toolkit/desktop/file_dialogs.h"

namespace {

struct TypeRow {
    const char* description;
    const char* extension;
};
constexpr std::array kTypes{
    TypeRow{"Scalable Vector File (*.svg)", "svg"},
    TypeRow{"Bitmap (*.bmp)", "bmp"},
    TypeRow{"Jpeg (*.jpg)", "jpg"},
    TypeRow{"PNG (*.png)", "png"},
    TypeRow{"TIFF (*.tiff)", "tiff"},
};
constexpr std::array kResolutions{72, 150, 300, 600};
constexpr int kResolutionList = 1517, kMarksBox = 1169;

}  // namespace

std::string NameForExportType(const std::string& name, ExportType type) {
    return name.substr(0, name.rfind('.')) + '.' + kTypes[static_cast<std::size_t>(type)].extension;
}

ExportType ExportTypeOf(const std::string& path, ExportType chosen) {
    struct Extension {
        const char* text;
        ExportType type;
    };
    constexpr Extension kFurther[] = {{"jpeg", ExportType::Jpeg}, {"tif", ExportType::Tiff}};
    for (const Extension& further : kFurther)
        if (PathHasExtension(path, further.text)) return further.type;
    for (std::size_t i = 0; i < kTypes.size(); ++i)
        if (PathHasExtension(path, kTypes[i].extension)) return static_cast<ExportType>(i);
    return chosen;
}

std::optional<ExportFile> ChooseExportFile(WindowRef owner, const std::string& folder) {
    const auto type_at = [](int row) { return static_cast<ExportType>(row - 1); };
    CRV_FileFilterList filters;
    for (const TypeRow& type : kTypes) {
        const std::string pattern = std::string("*.") + type.extension;
        FileFilterListAddGroup(filters, type.description, std::span(&pattern, 1));
    }
    FileDialogRequest request;
    request.filters = &filters;
    request.initial_folder = folder;
    request.initial_name = NameForExportType("Untitled", ExportType::Svg);
    request.default_extension = kTypes.front().extension;
    request.on_type = [&](int row, const std::string& name) {
        return NameForExportType(name, type_at(row));
    };
    FileDialogResult result;
    if (!ShowFileDialog(owner, request, FileDialogKind::Save, result)) return std::nullopt;
    return ExportFile{result.path, ExportTypeOf(result.path, type_at(result.filter_index))};
}

bool CRV_VexoExportImageOptionsDialog::OnInitDialog() {
    std::vector<std::string> resolutions;
    for (const int resolution : kResolutions) {
        if (resolution == options_.resolution) row_ = static_cast<int>(resolutions.size());
        resolutions.push_back(FormatText("%d DPI", resolution));
    }
    Bind(kResolutionList, row_, resolutions);
    Bind(kMarksBox, options_.registration_marks);
    return true;
}

bool CRV_VexoExportImageOptionsDialog::Accept() {
    if (row_ >= 0) options_.resolution = kResolutions[static_cast<std::size_t>(row_)];
    return true;
}
