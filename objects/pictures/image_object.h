#pragma once

#include <memory>
#include <string>
#include <vector>

#include "document/object/object.h"
#include "document/object/side_picture.h"
#include "foundation/draw_surface.h"

class CRV_Image;

// A photo or any other picture on the mat. It is printed, but never cut. Its outline is the frame
// around its pixels, one unit for each; the transform gives it its size on the mat. Copies share
// its side files.
class CRV_VexoObjectImage : public CRV_VexoObject {
public:
    CRV_VexoObjectImage();

    // Shows the picture file in the size that it has on paper. False, and nothing changed, when it
    // can't be read. `pixels` gets the picture as it lies in the file.
    [[nodiscard]] bool LoadFromFile(const std::string& path, CRV_Image* pixels = nullptr);
    // Shows the pixels, one unit each. Only a picture that is kept can be stored in a project; one
    // that is just looked at needs no side files.
    [[nodiscard]] bool SaveImageFiles(const CRV_Image& picture, bool keep = true);
    // The picture in its full size.
    [[nodiscard]] bool LoadSourceImage(CRV_Image& picture) const;
    [[nodiscard]] const SidePicture& Picture() const { return picture_; }
    // How many dots of the surface it covers across and down, were it drawn now.
    [[nodiscard]] CRV_Point DotsOn(const CRV_DrawSurface& surface) const;
    // From the picture's pixels to the mat.
    [[nodiscard]] const CRV_Matrix3& GetImageMatrix() const { return PlacedBy(); }

    // An object with the same picture, but without a frame.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    void ExpandToObjects(std::vector<std::unique_ptr<CRV_VexoObject>>& list) const override;
    // Pixels don't become an outline: the picture itself.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ToShape(bool without_holes) const override;
    [[nodiscard]] unsigned Refusals() const override { return Refusal::All & ~Refusal::Fill; }
    [[nodiscard]] bool IsCutWhenShown() const override { return false; }
    [[nodiscard]] bool HasOutline() const override { return false; }

    // The pixels stay as they are, so nothing becomes part of the outline.
    void BakeTransform() override {}
    void BakeTransformTree() override {}
    void TransformNodesRecursive(const CRV_Matrix3& matrix, int outlines) override;
    // Stays a parallelogram: it follows the distortion at its centre.
    void ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) override;
    // Changes its place, but never turns upside down.
    void ShiftAndFlipNodes(double x0, double x1, double y0, double y1, bool flip) override;

    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    void DrawForPrint(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
                      ObjectColor color_b = 0) override;
    void DrawPrintAndCut(CRV_DrawSurface& surface, std::uint32_t flags,
                         const PrintedPicture& printed) override;

    bool ReadXml(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) override;
    bool WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext& context) const override;
    [[nodiscard]] bool WriteBitStream(CRV_BitStream& stream) const override;
    [[nodiscard]] bool ReadBitStream(CRV_BitReader& reader) override;

private:
    void BuildFrameOutline();
    // In place of the old one, without a transform.
    void TakePicture(SidePicture picture);
    // Paints what the mat shows; nothing for a lost picture.
    void PaintOnMat(CRV_DrawSurface& surface);
    void PaintFullSize(CRV_DrawSurface& surface, const CRV_Matrix3& placement) const;

    SidePicture picture_;
    std::string source_path_;
    std::shared_ptr<CRV_DrawSurface> own_pixels_;  // of one that isn't kept
};
