#include "document/object/object.h"
#include "document/outline/svg_path_sink.h"

void CRV_VexoObject::ExportSvg(SvgPathSink& output, const SvgExportOptions& options) const {
    if (options.skip_welded && weld) return;
    if (decorations.lattice_object) {
        decorations.lattice_object->ExportSvg(output, options);
        return;
    }
    const double factor = options.units_per_inch / InternalUnitsPerInch;
    const auto at = [&](const CRV_VexoPathNode& node) { return node.Position() * factor; };
    output.BeginPath(appearance.fill_type == FillType::Color ? &appearance.fill_color : nullptr);
    for (const auto& sub_path : DisplayedOutline()) {
        if (!sub_path->closed || IsFilledHole(*this, *sub_path)) continue;
        SubPathWalk(
            *sub_path, [&](const CRV_VexoPathNode& node) { output.MoveTo(at(node)); },
            [&](const CRV_VexoPathNode& node) { output.LineTo(at(node)); },
            [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2,
                const CRV_VexoPathNode& node) { output.CurveTo(at(c1), at(c2), at(node)); });
    }
    output.EndPath();
}
