#pragma once

#include <memory>
#include <string>

#include "document/object/object.h"
#include "foundation/draw_surface.h"

// A drawing or a project in the user's library.
class CRV_VexoFileEntry {
public:
    explicit CRV_VexoFileEntry(std::string path);
    virtual ~CRV_VexoFileEntry() = default;

    [[nodiscard]] const std::string& Path() const { return path_; }
    // With its extension.
    [[nodiscard]] std::string Name() const;
    [[nodiscard]] virtual bool IsProject() const = 0;

    // What DrawPreview needs; false for a project that can't be read. A drawing is listed in any
    // case: it may only take too long for a preview.
    [[nodiscard]] virtual bool LoadContent() = 0;
    virtual void UnloadContent() = 0;
    // Fills the rectangle as far as the proportions allow; draws nothing without content.
    virtual void DrawPreview(CRV_DrawSurface& surface, const CRV_IntRect& rect) const = 0;

private:
    std::string path_;
};

// By the file's extension; null for any other kind of file.
[[nodiscard]] std::unique_ptr<CRV_VexoFileEntry> MakeFileEntry(const std::string& path);

// Draws the first page of a project that carries no picture of itself. Who can open projects enters
// it at start.
using ProjectRenderer = bool (*)(const std::string& path, CRV_DrawSurface& picture);
void SetProjectRenderer(ProjectRenderer renderer);
