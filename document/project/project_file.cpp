#include "document/project/project_file.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "document/page/page.h"
#include "document/page/page_xml.h"
#include "document/project/document.h"
#include "document/project/project_pictures.h"
#include "foundation/draw_surface.h"
#include "foundation/files.h"
#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "foundation/version.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_tree.h"
#include "foundation/xml_writer.h"
#include "raster/png_codec.h"

namespace {

constexpr std::string_view kRoot = "vexora";
constexpr int kPreviewSize = 240;
constexpr int kPreviewFrame = 10;

// In the order of drawing, through all folders.
void CollectObjects(const CRV_VexoLayerList& rows, std::vector<CRV_VexoObject*>& objects) {
    for (const auto& row : rows) {
        for (const auto& object : row->Objects()) objects.push_back(object.get());
        if (row->IsPlainFolder()) CollectObjects(row->children, objects);
    }
}

void DrawProjectPreview(const CRV_VexoDocument& document, CRV_DrawSurface& surface) {
    constexpr std::uint32_t kPaper = 14416127, kFrame = 15391427, kMat = 15857138;
    const CRV_IntRect all(0, 0, kPreviewSize, kPreviewSize);
    const CRV_IntRect inner(kPreviewFrame, kPreviewFrame, kPreviewSize - kPreviewFrame,
                            kPreviewSize - kPreviewFrame);
    cairo_save(surface.Cairo());
    DrawSurfaceClear(surface, kPaper);
    DrawSurfaceFillRoundRect(surface, all, 10, kFrame);
    DrawSurfaceFillRoundRect(surface, inner, 8, kMat);
    if (const CRV_VexoPage* const page = DocumentPageAt(document, 0)) {
        std::vector<CRV_VexoObject*> objects;
        CollectObjects(page->layers, objects);
        if (!objects.empty()) DrawObjectsInRect(objects, surface, inner);
    }
    cairo_restore(surface.Cairo());
}

// Empty when it can't be drawn.
std::vector<std::uint8_t> MakePreviewPng(const CRV_VexoDocument& document) {
    CRV_DrawSurface surface;
    std::vector<std::uint8_t> png;
    if (!DrawSurfaceCreate(surface, kPreviewSize, kPreviewSize, DrawSurfaceKind::Image)) return png;
    DrawProjectPreview(document, surface);
    if (!DrawSurfaceEncodePng(surface, png)) png.clear();
    return png;
}

// Reads what stands inside the outermost element of any of our files.
class ProjectReader {
public:
    ProjectReader(CRV_VexoVexd& file, CRV_VexoDocument& document, unsigned flags)
        : file_(file),
          document_(document),
          merge_(flags & ProjectReadFlags::Merge),
          undo_(flags & ProjectReadFlags::UndoRestore),
          data_mode_(merge_ ? ProjectXmlReadMode::Merge : ProjectXmlReadMode::Autosave) {}

    bool Read(const CRV_XmlNodeHandle& wrapper) {
        bool found = false;
        for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(wrapper)) {
            const std::string_view name = XmlNodeGetName(child);
            if (name == kRoot) {
                if (ReadRoot(child)) return true;
            } else if (name == "vexo_undo") {
                ReadUndoHead(child);
            } else if (name == "project_notes") {
                ProjectNotesReadXml(notes_.emplace(), child);
            } else if (name == "vexo2_data") {
                ReadSnapshot(child);
                if (undo_) return true;
                found = true;
            }
        }
        return found;
    }

private:
    // False, and nothing read, when the root holds no project data.
    bool ReadRoot(const CRV_XmlNodeHandle& root) {
        for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(root)) {
            const std::string_view name = XmlNodeGetName(child);
            const bool is_current = name == "vexo2_data";
            if (!is_current && name != "vexo_data" && name != "cricut_data") continue;
            ReadHead(root, child);
            if (is_current)
                ReadProjectXml(file_.context, document_, child,
                               merge_ ? unsigned{ProjectXmlReadMode::Merge} : 0);
            else if (name == "vexo_data")
                ReadProjectXmlV1(document_, child, merge_);
            else
                ReadForeignProjectXml(document_, child, merge_);
            return true;
        }
        return false;
    }

    // Version and notes, as far as they stand before the data.
    void ReadHead(const CRV_XmlNodeHandle& root, const CRV_XmlNodeHandle& data) {
        XmlReadAttribute(root, "version_major", file_.context.version_major);
        XmlReadAttribute(root, "version_minor", file_.context.version_minor);
        // Another project's notes must not go on in a file that has none.
        if (!merge_) document_.notes = {};
        for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(root)) {
            if (child == data) return;
            if (XmlNodeGetName(child) != "project_notes") continue;
            CRV_VexoProjectNotes notes;
            ProjectNotesReadXml(notes, child);
            file_.context.notes_id = notes.id;
            // The open project keeps its own notes when another is merged into it.
            if (!merge_) document_.notes = notes;
        }
    }

    void ReadUndoHead(const CRV_XmlNodeHandle& element) {
        data_mode_ = ProjectXmlReadMode::Undo;
        XmlReadAttribute(element, "page_index", page_counter_);
        if (!XmlAttributesFind(element, "page")) data_mode_ |= ProjectXmlReadMode::AllPages;
    }

    void ReadSnapshot(const CRV_XmlNodeHandle& element) {
        if (data_mode_ & ProjectXmlReadMode::AllPages) DocumentStartPagesAnew(document_);
        ReadProjectXml(file_.context, document_, element, data_mode_);
        if (undo_ && page_counter_ > 0) document_.next_page.number = page_counter_;
        if (notes_) document_.notes = *notes_;
    }

    CRV_VexoVexd& file_;
    CRV_VexoDocument& document_;
    std::optional<CRV_VexoProjectNotes> notes_;  // of a snapshot
    bool merge_;
    bool undo_;
    unsigned data_mode_;
    int page_counter_ = 0;
};

// What else the pictures had in common goes with the text.
int TakePictureError(CRV_VexoProjectXmlContext& context) {
    return std::exchange(*context.pictures, {}).error;
}

// Bytes of a project that hold its picture, unless that is an uncommonly large one.
constexpr std::size_t kPreviewBeginning = 1 << 18;

CRV_XmlNodeHandle FindPreview(const CRV_XmlNodeHandle& wrapper) {
    for (const CRV_XmlNodeHandle& root : XmlNodeGetChildren(wrapper)) {
        if (XmlNodeGetName(root) != kRoot) continue;
        if (const CRV_XmlNodeHandle preview = XmlNodeFindChild(root, "preview")) return preview;
    }
    return {};
}

void WriteProject(const CRV_VexoDocument& document, std::span<const std::uint8_t> preview,
                  CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) {
    writer.WriteText("<").WriteText(kRoot);
    writer.WriteAttribute("version_major", kVersionMajor);
    writer.WriteAttribute("version_minor", kVersionMinor).WriteText(" product=\"vexo3\">\n");
    ProjectNotesWriteXml(document.notes, writer);
    if (!preview.empty()) {
        writer.WriteText("<preview data=\"");
        writer.WriteBase64(preview);
        writer.WriteText("\" />\n");
    }
    DocumentWriteXmlBody(document, writer, DocumentXmlFlags::Project,
                         [&](const CRV_VexoPage& page) { PageWriteXml(page, writer, context); });
    writer.WriteText("</").WriteText(kRoot).WriteText(">\n");
}

bool DecodePreview(const CRV_XmlNodeHandle& preview, CRV_ImagePng& image) {
    // The small picture beside a file dialog must not cost more than the project.
    constexpr std::int64_t kMostPixels = 1 << 22;
    const auto png = XmlNodeGetBase64(XmlAttributesFind(preview, "data"));
    return png && !png->empty() && DecodePngMemory(*png, image, kMostPixels);
}

}  // namespace

bool IsProjectFile(const std::string& path) {
    return std::ranges::any_of(kProjectExtensions, [&](const std::string& extension) {
        return PathHasExtension(path, extension);
    });
}

bool WriteProjectFile(CRV_VexoDocument& document, CRV_VexoVexd& file, const std::string& path) {
    const std::vector<std::uint8_t> preview = MakePreviewPng(document);
    CRV_XmlWriter writer;
    CRV_VexoProjectXmlContext context;
    ProjectPictures& pictures = *context.pictures;
    const auto fail = [&](ProjectFileStatus status, int error) {
        file.status = status;
        file.system_error = error;
        return false;
    };
    do {
        const bool each_once = pictures.RepeatsMuch();
        pictures = {};
        pictures.each_once = each_once;
        if (!writer.Open(path)) return fail(ProjectFileStatus::NotCreated, writer.Error());
        WriteProject(document, preview, writer, context);
        if (pictures.error != 0) return fail(ProjectFileStatus::PicturesMissing, pictures.error);
    } while (pictures.RepeatsMuch());
    if (!writer.Close()) return fail(ProjectFileStatus::NotCreated, writer.Error());
    file.status =
        preview.empty() ? ProjectFileStatus::PreviewNotWritten : ProjectFileStatus::Success;
    return true;
}

bool ReadProjectFile(CRV_VexoVexd& file, CRV_VexoDocument& document, const std::string& path,
                     unsigned flags) {
    file.status = ProjectFileStatus::NotReadable;
    const std::size_t pages = flags & ProjectReadFlags::Merge ? document.pages.size() : 0;
    bool is_half_read = false;
    const bool is_read = ReadWithinMemory([&] {
        CRV_XmlReader reader;
        if (!reader.LoadFromFile(path)) return false;
        file.status = ProjectFileStatus::Success;
        if (flags & ProjectReadFlags::Merge)
            document.page_name_suffix = " (" + PathGetFileName(path, true) + ")";
        is_half_read = true;
        const bool found = ProjectReader(file, document, flags).Read(reader.GetFirstChild());
        is_half_read = false;
        return found;
    });
    if (const int error = TakePictureError(file.context); is_read && error != 0) {
        file.status = ProjectFileStatus::PicturesMissing;
        file.system_error = error;
    }
    if (!is_half_read) return is_read;
    if (pages == 0) DocumentClearPages(document);
    while (document.pages.size() > pages) DocumentDeletePage(document, document.pages.back().get());
    return false;
}

bool ReadProjectText(CRV_VexoDocument& document, std::string_view text, unsigned flags,
                     const std::string& side_file_folder, int* picture_error) {
    CRV_VexoVexd file;
    file.context.side_file_folder = side_file_folder;
    CRV_XmlReader reader;
    const bool is_read = reader.LoadFromText(text) &&
                         ProjectReader(file, document, flags).Read(reader.GetFirstChild());
    // Of several reasons, one that may pass counts.
    if (const int error = TakePictureError(file.context);
        picture_error != nullptr && error != 0 && (error != ENOENT || *picture_error == 0))
        *picture_error = error;
    return is_read;
}

bool ReadProjectPreview(const std::string& path, CRV_ImagePng& image) {
    std::string beginning(kPreviewBeginning, '\0');
    const FileStream file = FileOpen(path, "rb");
    if (!file) return false;
    beginning.resize(std::fread(beginning.data(), 1, beginning.size(), file.get()));
    CRV_XmlTree tree;
    if (tree.ParseBeginning(beginning)) {
        const CRV_XmlNodeHandle preview = FindPreview({&tree, tree.Root()});
        if (preview) return DecodePreview(preview, image);
    }
    CRV_XmlReader reader;
    return reader.LoadFromFile(path) && DecodePreview(FindPreview(reader.GetFirstChild()), image);
}
