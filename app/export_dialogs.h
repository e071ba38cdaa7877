#pragma once

#include <optional>
#include <string>

#include "toolkit/windows/ok_cancel_dialog.h"

enum class ExportType { Svg, Bmp, Jpeg, Png, Tiff };

struct ExportFile {
    std::string path;
    ExportType type = ExportType::Svg;
};
// Asks for the file and its type. None when cancelled.
[[nodiscard]] std::optional<ExportFile> ChooseExportFile(WindowRef owner,
                                                         const std::string& folder);

// The name with the ending of the type in place of its own.
[[nodiscard]] std::string NameForExportType(const std::string& name, ExportType type);

// What a typed name asks for; a name that tells nothing leaves the chosen type.
[[nodiscard]] ExportType ExportTypeOf(const std::string& path, ExportType chosen);

struct ExportImageOptions {
    int resolution = 72;  // dots per inch
    bool registration_marks = false;
};

class CRV_VexoExportImageOptionsDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 500;
    // OK stores the choices.
    explicit CRV_VexoExportImageOptionsDialog(ExportImageOptions& options)
        : CRV_OkCancelDialog(kTemplate), options_(options) {}

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    ExportImageOptions& options_;
    int row_ = 0;  // in the list of resolutions
};
