#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/project/project_xml_context.h"

class CRV_ImagePng;
class CRV_VexoDocument;

enum class ProjectFileStatus {
    Success = 0,
    NotReadable = 1,
    PreviewNotWritten = 5,
    NotCreated = 6,
    // Pictures of the project couldn't be read or, when it was opened, found no room on the disk.
    PicturesMissing = 7,
};

namespace ProjectReadFlags {
enum : unsigned { Merge = 1, UndoRestore = 4 };
}

// One reading or writing of a project file, with what was learned on the way.
class CRV_VexoVexd {
public:
    CRV_VexoProjectXmlContext context;
    ProjectFileStatus status = ProjectFileStatus::Success;
    int system_error = 0;  // why the file, or a picture, could not be written (errno)
};

// The extensions of project files: the present one, then those of older versions.
inline const std::vector<std::string> kProjectExtensions{"vexd3", "vexd2", "vexd"};
[[nodiscard]] bool IsProjectFile(const std::string& path);

// On failure the file that was there before stays as it was. A project isn't written without a
// picture that it had.
[[nodiscard]] bool WriteProjectFile(CRV_VexoDocument& document, CRV_VexoVexd& file,
                                    const std::string& path);

// Reads project, autosave and undo files. On failure the document stays as it was, unless memory
// runs out in the middle: then it has no page, or those that it had when another was merged into
// it.
[[nodiscard]] bool ReadProjectFile(CRV_VexoVexd& file, CRV_VexoDocument& document,
                                   const std::string& path, unsigned flags);

// The same from a text. A snapshot names the side files of pictures, which lie in the folder.
// `picture_error` gets the reason why some of these can't be had (errno).
[[nodiscard]] bool ReadProjectText(CRV_VexoDocument& document, std::string_view text,
                                   unsigned flags, const std::string& side_file_folder = {},
                                   int* picture_error = nullptr);

// Decodes the small picture that a project file carries.
[[nodiscard]] bool ReadProjectPreview(const std::string& path, CRV_ImagePng& image);
