#include "toolkit/drawing/object_previews.h"

#include "document/object/draw_flags.h"
#include "document/outline/box_fit.h"
#include "geometry/object_preview.h"

namespace {

std::uint32_t FillFlags(unsigned flags) {
    return (flags & PreviewFlags::Filled) ? DrawFlags::Fill : DrawFlags::SelectionOutline;
}

}  // namespace

CRV_VexoControlObjectPreview::CRV_VexoControlObjectPreview()
    : PreviewControl("WNDCLASS_VEXO_OBJECT_PREVIEW") {}

void CRV_VexoControlObjectPreview::RenderContent(CRV_DrawSurface& picture, unsigned flags) {
    constexpr std::uint32_t kPlain = DrawFlags::Stroke | DrawFlags::GroupMembers;
    constexpr std::uint32_t kWithNodes =
        kPlain | DrawFlags::NodeOverlay | DrawFlags::SmallNodeMarkers | DrawFlags::TextFrame;
    ObjectPreview(objects_).DrawObjects(picture, FittingRect(),
                                        ((flags & PreviewFlags::WithNodes) ? kWithNodes : kPlain) |
                                            FillFlags(flags) | DrawFlags::NoDecorations);
}

CRV_VexoControlCutPathSorterPreview::CRV_VexoControlCutPathSorterPreview()
    : PreviewControl("WNDCLASS_VEXO_CUTSORT_PREVIEW") {}

void CRV_VexoControlCutPathSorterPreview::RenderContent(CRV_DrawSurface& picture, unsigned flags) {
    ObjectPreview(objects_).DrawObjects(
        picture, FittingRect(),
        DrawFlags::Stroke | DrawFlags::GroupMembers | FillFlags(flags) | DrawFlags::NoDecorations);
}

CRV_VexoControlLatticePreview::CRV_VexoControlLatticePreview()
    : PreviewControl("WNDCLASS_VEXO_LATTICE_PREVIEW") {}

void CRV_VexoControlLatticePreview::RenderContent(CRV_DrawSurface& picture, unsigned dark) {
    constexpr std::uint32_t kWhite = 0xFFFFFF;
    constexpr std::uint32_t kBlue = 0x880000;
    constexpr std::uint32_t kOutline = 0xDD0000;
    constexpr std::uint32_t kFlags = DrawFlags::Fill | DrawFlags::GroupMembers |
                                     DrawFlags::FillWithColorA | DrawFlags::StrokeWithColorB;
    if (dark) DrawSurfaceClear(picture, kBlue);
    if (objects_.empty()) return;

    const ObjectPreview all(objects_);
    const CRV_Point corner = all.MinPosition();
    const CRV_Point size = all.Size();
    const auto extent = [](double inches) { return inches == 0 ? 1.0 : inches; };
    const DrawStateKeeper keeper(picture);
    cairo_set_fill_rule(picture.Cairo(), CAIRO_FILL_RULE_WINDING);
    cairo_translate(
        picture.Cairo(),
        picture.Width() / 2.0 - InternalUnitsPerInch * (corner.x + extent(size.x) / 2),
        picture.Height() / 2.0 - InternalUnitsPerInch * (corner.y + extent(size.y) / 2));
    for (CRV_VexoObject* const object : objects_) {
        object->Draw(picture, kFlags, dark ? kWhite : kBlue, kOutline);
    }
}
