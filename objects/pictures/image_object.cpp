/*
 * A picture as an object on the page: a frame measured in picture pixels, and a transform that
 * places it. Whatever brings a new picture goes through one method that resets the transform and
 * rebuilds the frame, so placement comes after it. Painting has two paths, one with pixels chosen
 * for the screen and one at full size for paper. The second keeps finished dots for pictures that
 * lie on them alike.
 */
#include "objects/pictures/image_object.h"

#include <cmath>
#include <set>
#include <tuple>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/page/layer.h"
#include "document/page/page_drawing.h"
#include "document/page/printed_picture.h"
#include "foundation/memory_limit.h"
#include "foundation/paths.h"
#include "foundation/slant.h"
#include "objects/pictures/picture_painting.h"
#include "objects/pictures/printed_pixels.h"
#include "objects/pictures/shown_pixels.h"
#include "objects/pictures/side_picture_store.h"
#include "raster/image.h"

CRV_VexoObjectImage::CRV_VexoObjectImage() {
    kind = ObjectKind::Image;
}

void CRV_VexoObjectImage::BuildFrameOutline() {
    ClearPaths();
    // Emptied first, so the extent of the former picture doesn't linger in the new bounds.
    bounds = EmptyBounds;
    PathBeginAt(0, 0);
    PathLineToDeferred(picture_.width, 0);
    PathLineToDeferred(picture_.width, picture_.height);
    PathLineToDeferred(0, picture_.height);
    PathLineToDeferred(0, 0);
    ObjectFinishPaths(*this);
    pen = {};
}

// Drops the pixels held in memory and the old placement. Callers set own pixels, paths and
// placement afterwards, or they would be lost here.
void CRV_VexoObjectImage::TakePicture(SidePicture picture) {
    CountEdit();
    picture_ = std::move(picture);
    own_pixels_.reset();
    transform = {};
    BuildFrameOutline();
}

bool CRV_VexoObjectImage::LoadFromFile(const std::string& path, CRV_Image* pixels) {
    ImageTurn turn;
    auto picture = ReadWithinMemory(
        [&] { return SidePictureFromFile(PictureUse::OnPage, path, &turn, pixels); });
    // Nothing has been changed up to here, so the old picture survives a failed load.
    if (!picture) return false;
    TakePicture(std::move(*picture));
    source_path_ = path;
    name = PathGetFileName(path);
    const double unit_x = InternalUnitsPerInch / picture_.dpi_x;
    const double unit_y = InternalUnitsPerInch / picture_.dpi_y;
    CRV_Matrix3 placement;
    // From pixels to units by the resolution: 300 pixels at 150 dots per inch become two inches.
    // The turn is added afterwards, as it is given the size in units.
    MatrixScale(placement, unit_x, unit_y);
    MatrixConcat(placement,
                 ImageTurnMatrix(turn, picture_.width * unit_x, picture_.height * unit_y));
    ApplyMatrix(placement, true);
    return true;
}

bool CRV_VexoObjectImage::SaveImageFiles(const CRV_Image& picture, bool keep) {
    if (picture.IsEmpty()) return false;
    SidePicture files;
    if (keep) {
        auto kept = SidePictureFromImage(PictureUse::OnPage, picture, true);
        if (!kept) return false;
        files = std::move(*kept);
    } else {
        // Without files the picture has just its size and the pixels stored below after the
        // take-over.
        files.width = picture.width;
        files.height = picture.height;
    }
    TakePicture(std::move(files));
    source_path_ = picture_.import_path;
    if (!keep) own_pixels_ = PictureMakeSurface(picture);
    UpdateGeometry();
    return true;
}

bool CRV_VexoObjectImage::LoadSourceImage(CRV_Image& picture) const {
    return SidePictureLoad(picture_, picture);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImage::CreateEmpty() const {
    auto image = std::make_unique<CRV_VexoObjectImage>();
    image->picture_ = picture_;
    image->source_path_ = source_path_;
    image->own_pixels_ = own_pixels_;
    return image;
}

void CRV_VexoObjectImage::ExpandToObjects(
    std::vector<std::unique_ptr<CRV_VexoObject>>& list) const {
    list.push_back(CloneInPlace(*this));
}

// A picture stays a picture, whichever way the flag is set.
std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImage::ToShape(bool) const {
    return CloneInPlace(*this);
}

// ---- place

void CRV_VexoObjectImage::TransformNodesRecursive(const CRV_Matrix3& matrix, int) {
    ApplyMatrix(matrix, true);
}

void CRV_VexoObjectImage::ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) {
    // The matrix is replaced by one without slant, taken at the middle of the picture. If there is
    // none, the object stays as it was.
    const auto followed = MatrixWithoutSlant(MatrixMultiply3x3(ObjectGetWorldMatrix(*this), matrix),
                                             {picture_.width / 2, picture_.height / 2});
    if (!followed) return;
    CountEdit();
    bounds = EmptyBounds;
    ApplyMatrixToGeometry(*followed, store);
}

// Flipping moves the picture to the mirrored place but keeps its content upright. For a height of
// 100, no transform, y0 of 0 and y1 of 300, the top edge goes from 0 to 100, -100 and 200, and the
// bottom edge from 100 to 0 and 300.
void CRV_VexoObjectImage::ShiftAndFlipNodes(double x0, double, double y0, double y1, bool flip) {
    CRV_Matrix3 moved = transform;
    if (flip) {
        // Upside down in its own frame and once more with everything around it.
        moved = {{1, 0, 0, 0, -1, 0, 0, picture_.height, 1}};
        MatrixConcat(moved, transform);
    }
    MatrixTranslate(moved, -x0, -y0);
    if (flip) {
        MatrixScale(moved, 1, -1);
        MatrixTranslate(moved, 0, y1);
    }
    ApplyMatrixToGeometry(moved, true);
}

// ---- drawing

CRV_Point CRV_VexoObjectImage::DotsOn(const CRV_DrawSurface& surface) const {
    // Dots for one picture pixel, times the picture's size: 4000 pixels at half a dot each cover
    // 2000 dots.
    const CRV_Point unit = PictureDotsPerUnit(surface, GetImageMatrix());
    return {unit.x * picture_.width, unit.y * picture_.height};
}

void CRV_VexoObjectImage::PaintOnMat(CRV_DrawSurface& surface) {
    // Pixels held in memory come first, as such a picture may have no files to load from.
    const auto pixels = own_pixels_ ? own_pixels_ : GetShownPixels(picture_, DotsOn(surface));
    if (pixels)
        PicturePaint(surface, pixels->surface.get(), GetImageMatrix(),
                     {picture_.width, picture_.height});
}

namespace {

// Whether the page shows the picture like this for the first time.
bool IsFirstOnPage(const std::string& path, const PlacedDots& dots) {
    static std::set<std::tuple<std::string, PlacedDots>> painted;
    static unsigned page = 0;
    // The set is only about the current page; a new page number empties it.
    if (page != PageDrawing::Number()) painted.clear();
    page = PageDrawing::Number();
    // With page number 0 each painting counts as the first, so no copies are made.
    return page == 0 || painted.emplace(path, dots).second;
}

}  // namespace

void CRV_VexoObjectImage::PaintFullSize(CRV_DrawSurface& surface,
                                        const CRV_Matrix3& placement) const {
    static SharedPixels<std::tuple<std::string, PlacedDots>> copies;
    const CRV_Point unit = PictureDotsPerUnit(surface, placement);
    const CRV_Point dots{unit.x * picture_.width, unit.y * picture_.height};
    const CRV_Point size{picture_.width, picture_.height};
    const auto paint = [&](const CRV_DrawSurface& on) {
        // The pixels are chosen for the target surface even when they are painted into a copy, so
        // both ways look alike.
        if (const auto pixels = GetPrintedPixels(*this, surface, dots))
            PicturePaint(on, pixels->surface.get(), placement, size);
    };
    // Scaling takes longest, and copies often lie alike on the paper's dots.
    const auto placed = PlaceOnDots(surface, placement, size);
    // The first painting goes straight to the surface, so a picture used once costs no copy. The
    // second one alike on the page makes the copy, and later ones can reuse it.
    if (!placed || IsFirstOnPage(picture_.working_copy_path, placed->dots)) return paint(surface);
    const auto copy = copies.Get({picture_.working_copy_path, placed->dots},
                                 [&] { return PaintDots(surface, *placed, paint); });
    // A copy only saves time; without one the picture is painted the slow way.
    if (!copy) return paint(surface);
    CopyDots(*copy, surface, *placed);
}

void CRV_VexoObjectImage::Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a,
                               ObjectColor color_b) {
    const bool for_paper = flags & DrawFlags::PatternsForPrint;
    if (flags & DrawFlags::SelectionOutline)
        CRV_VexoObject::Draw(surface, flags & ~std::uint32_t{DrawFlags::Fill}, color_a, color_b);
    else if (!for_paper || (flags & DrawFlags::CoarsePictures))
        PaintOnMat(surface);
    else if (flags & DrawFlags::Fill)
        PaintFullSize(surface, GetImageMatrix());
}

void CRV_VexoObjectImage::DrawForPrint(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor,
                                       ObjectColor) {
    if (!(flags & DrawFlags::SelectionOutline)) PaintFullSize(surface, GetImageMatrix());
}

void CRV_VexoObjectImage::DrawPrintAndCut(CRV_DrawSurface& surface, std::uint32_t flags,
                                          const PrintedPicture& printed) {
    constexpr std::uint32_t kCutLines = 4;
    // The pass for the cut lines has no use for the pixels.
    if (flags & kCutLines) return;
    // The picture's own matrix applies first, then the placement of the print.
    PaintFullSize(surface, MatrixMultiply3x3(GetImageMatrix(), printed.Placement()));
}
