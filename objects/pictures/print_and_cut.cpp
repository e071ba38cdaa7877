#include "objects/pictures/print_and_cut.h"

#include <utility>

#include "document/object/group.h"
#include "document/outline/traced_outline.h"
#include "objects/pictures/image_object.h"
#include "raster/png_codec.h"

std::unique_ptr<CRV_VexoObject> MakePrintAndCutGroup(std::unique_ptr<CRV_VexoObject> picture,
                                                     std::unique_ptr<CRV_VexoObject> outlines) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    group->name = std::exchange(outlines->name, "Cut");
    picture->name = "Print";
    outlines->SetFillType(FillType::None);
    group->AddChild(std::move(picture));
    group->AddChild(std::move(outlines));
    return group;
}

std::unique_ptr<CRV_VexoObject> ImportPngForPrintAndCut(const std::string& path) {
    auto picture = std::make_unique<CRV_VexoObjectImage>();
    CRV_ImagePng pixels;
    pixels.stay_transparent = true;
    if (!picture->LoadFromFile(path) || !pixels.Load(path)) return nullptr;
    CRV_Image opaque;
    opaque.MakeAlphaMask(pixels);
    CRV_TraceBitmap trace;
    if (!trace.Trace(opaque, {})) return nullptr;
    std::unique_ptr<CRV_VexoObject> outlines = ShapeFromTrace(trace.curves);
    if (!outlines) return nullptr;
    outlines->SetStrokeType(StrokeType::None);
    outlines->SetStrokeColor(0);
    outlines->ApplyMatrix(picture->GetImageMatrix(), true);
    outlines->name = picture->name;
    return MakePrintAndCutGroup(std::move(picture), std::move(outlines));
}
