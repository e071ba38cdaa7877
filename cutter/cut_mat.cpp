#include "cutter/cut_mat.h"

#include "cutter/cutter.h"
#include "document/project/document.h"

CutMat GetCutMat(const CRV_VexoDocument& document) {
    const SizeInches mat = DocumentGetMatSize(document);
    return {.upright = document.orientation == MatOrientation::Vertical,
            .width = mat.width,
            .height = mat.height};
}

int CutMatMapping::GetPasses() const {
    return cutter_.GetSettings().passes;
}

CRV_Point CutMatMapping::MapPoint(CRV_Point place) const {
    const RegMarkCorrection page = mat_.alignment.value_or(RegMarkCorrection{});
    return cutter_.MirrorForDevice(cutter_.ScreenToDeviceAligned(place, page), mat_);
}
