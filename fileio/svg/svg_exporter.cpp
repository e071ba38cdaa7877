#include "fileio/svg/svg_exporter.h"

#include "document/object/object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "document/style/line_style_library.h"
#include "fileio/svg/svg_importer.h"
#include "geometry/shown_outline.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/side_picture_store.h"
#include "raster/jpeg_codec.h"
#include "raster/png_codec.h"

bool CRV_VexoObjectExporterSvg::Export(const CRV_VexoDocument& document, const CRV_VexoPage& page,
                                       const std::string& path) {
    const SizeInches mat = DocumentGetMatSizeOriented(document);
    if (!file_.Open(path, {mat.width, mat.height}, SvgUnitsPerInch)) return false;
    shared_dashes_ = FindSharedDashes(PageCollectCutObjects(&page));
    for (const auto& layer : page.layers) WriteLayer(*layer);
    return !lacks_pictures_ && file_.Close();
}

void CRV_VexoObjectExporterSvg::WriteLayer(const CRV_VexoLayer& layer) {
    if (!layer.visible) return;
    file_.BeginGroup(layer.name);
    for (const auto& object : layer.Objects()) WriteObject(*object);
    for (const auto& child : layer.children) WriteLayer(*child);
    file_.EndGroup();
}

void CRV_VexoObjectExporterSvg::WritePicture(const CRV_VexoObjectImage& image) {
    const SidePicture& picture = image.Picture();
    const CRV_Matrix3& placement = image.GetImageMatrix();
    if (picture.working_copy_path.empty()) return;
    if (file_.AddPictureAgain(picture.working_copy_path, placement)) return;
    auto bytes = SidePictureReadBytes(picture);
    if (!bytes) {
        lacks_pictures_ = true;
        return;
    }
    // It lies as it shall: no program may turn it as the camera was held.
    const bool is_jpeg = picture.format == PictureFormat::Jpeg;
    is_jpeg ? JpegDropTurn(*bytes) : PngDropTurn(*bytes);
    file_.AddPicture(picture.working_copy_path,
                     {is_jpeg ? "jpeg" : "png", {picture.width, picture.height}, *bytes},
                     placement);
}

void CRV_VexoObjectExporterSvg::WriteObject(const CRV_VexoObject& object) {
    if (object.decorations.path_object) return;  // it only carries a text, and is never cut
    if (object.kind == ObjectKind::Text) {
        for (const CRV_VexoObject* const letter : object.children) WriteObject(*letter);
        return;
    }
    if (const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(&object))
        return WritePicture(*image);
    const ObjectAppearance& look = object.appearance;
    const bool is_seen = look.fill_type != FillType::None || look.stroke_type != StrokeType::None;
    if (!is_seen && !object.IsCut()) return;  // others would cut it
    if (const auto dashes = shared_dashes_.find(&object); dashes != shared_dashes_.end())
        return WriteObject(*dashes->second);
    svgtk::CRV_SvgStyle style;
    // Of a pen that this computer lacks, the color is left.
    if (look.stroke_type != StrokeType::None) style.stroke = &look.stroke_color;
    if (look.stroke_type == StrokeType::Pen && look.Pen()) style.stroke = &look.Pen()->color;
    const bool is_built = object.decorations.InPlaceOfOutline() != nullptr;  // and solid
    if (const auto* const dashes = is_built ? nullptr : object.GetDashPattern()) {
        style.dashes.assign(dashes->lengths.begin(), dashes->lengths.begin() + dashes->count);
    } else if (look.fill_type == FillType::Color && HasArea(object)) {
        style.fill = &look.fill_color;
    }
    file_.BeginPath(style);
    for (const auto& sub_path :
         ObjectGetPathList(object, PathListFlags::Stones | PathListFlags::Lattice))
        if (!IsFilledHole(object, *sub_path)) file_.AddOutline(*sub_path);
    file_.EndPath();
}
