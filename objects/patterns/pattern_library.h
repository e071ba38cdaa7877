#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/draw_surface.h"
#include "foundation/point.h"

class CRV_Image;

// A picture that the program offers to fill objects with.
class CRV_VexoFillPattern {
public:
    explicit CRV_VexoFillPattern(std::string path) : path_(std::move(path)) {}
    virtual ~CRV_VexoFillPattern() = default;
    CRV_VexoFillPattern(const CRV_VexoFillPattern&) = delete;
    CRV_VexoFillPattern& operator=(const CRV_VexoFillPattern&) = delete;

    [[nodiscard]] const std::string& GetPath() const { return path_; }
    // Paints the picture, as far as its proportions allow, into the cell of a chooser.
    void PaintSwatch(const CRV_DrawSurface& surface, const CRV_IntRect& cell);

protected:
    // What the swatch shows.
    [[nodiscard]] virtual bool LoadPicture(CRV_Image& picture) const;

private:
    std::string path_;
    std::shared_ptr<CRV_DrawSurface> swatch_;  // once it was painted
};

// One that lies in a content package.
class CRV_VexoFillPattern_Digi : public CRV_VexoFillPattern {
public:
    using CRV_VexoFillPattern::CRV_VexoFillPattern;

protected:
    [[nodiscard]] bool LoadPicture(CRV_Image& picture) const override;
};

struct CRV_VexoPatternLibrary {
    std::vector<std::unique_ptr<CRV_VexoFillPattern>> entries;
};

// Null when the program has its library already.
CRV_VexoPatternLibrary* CreatePatternLibrary();
[[nodiscard]] CRV_VexoPatternLibrary* GetPatternLibrary();
// Adds the pattern packages of the folder, then its JPEG files, each in the order of their names.
// Files that can't be read are passed over.
void ScanPatternFolder(CRV_VexoPatternLibrary& library, const std::string& folder);
