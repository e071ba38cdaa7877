#include "fileio/library/file_entry.h"

#include <utility>

#include "document/object/draw_flags.h"
#include "document/project/project_file.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "geometry/object_preview.h"
#include "raster/png_codec.h"
#include "raster/surface_image.h"

namespace {

ProjectRenderer project_renderer = nullptr;

class CRV_VexoFileEntrySvg : public CRV_VexoFileEntry {
public:
    using CRV_VexoFileEntry::CRV_VexoFileEntry;
    [[nodiscard]] bool IsProject() const override { return false; }

    [[nodiscard]] bool LoadContent() override {
        const UncountedEdits reading;
        if (!drawing_) {
            drawing_ = ReadWithinMemory([this] {
                return CRV_VexoObjectImporterSvg().Import(Path(), ImportFlags::Preview);
            });
        }
        return true;
    }
    void UnloadContent() override { drawing_.reset(); }
    void DrawPreview(CRV_DrawSurface& surface, const CRV_IntRect& rect) const override {
        if (!drawing_) return;
        ObjectPreview({drawing_.get()})
            .DrawObjects(surface, rect,
                         DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers);
    }

private:
    std::unique_ptr<CRV_VexoObject> drawing_;
};

class CRV_VexoFileEntryVexd : public CRV_VexoFileEntry {
public:
    using CRV_VexoFileEntry::CRV_VexoFileEntry;
    [[nodiscard]] bool IsProject() const override { return true; }

    [[nodiscard]] bool LoadContent() override {
        if (picture_.surface) return true;
        CRV_ImagePng image;
        if (!ReadWithinMemory([&] { return ReadProjectPreview(Path(), image); }))
            return project_renderer && project_renderer(Path(), picture_);
        if (!DrawSurfaceCreate(picture_, image.width, image.height, DrawSurfaceKind::Image))
            return false;
        DrawSurfaceDrawImage(image, picture_, 0, 0, false);
        return true;
    }
    void UnloadContent() override { picture_ = {}; }
    void DrawPreview(CRV_DrawSurface& surface, const CRV_IntRect& rect) const override {
        if (!picture_.surface || picture_.Width() <= 0 || picture_.Height() <= 0) return;
        const double width = picture_.Width(), height = picture_.Height();
        const double scale = std::min(rect.Width() / width, rect.Height() / height);
        cairo_t* const cairo = surface.Cairo();
        cairo_save(cairo);
        cairo_translate(cairo, rect.left + (rect.Width() - width * scale) / 2,
                        rect.top + (rect.Height() - height * scale) / 2);
        cairo_scale(cairo, scale, scale);
        cairo_set_source_surface(cairo, picture_.surface.get(), 0, 0);
        cairo_paint(cairo);
        cairo_restore(cairo);
    }

private:
    CRV_DrawSurface picture_;
};

}  // namespace

void SetProjectRenderer(ProjectRenderer renderer) {
    project_renderer = renderer;
}

CRV_VexoFileEntry::CRV_VexoFileEntry(std::string path) : path_(std::move(path)) {}

std::string CRV_VexoFileEntry::Name() const {
    return PathGetFileName(path_);
}

std::unique_ptr<CRV_VexoFileEntry> MakeFileEntry(const std::string& path) {
    if (PathHasExtension(path, "svg") || PathHasExtension(path, "svgz"))
        return std::make_unique<CRV_VexoFileEntrySvg>(path);
    if (IsProjectFile(path)) return std::make_unique<CRV_VexoFileEntryVexd>(path);
    return nullptr;
}
