#include "fileio/object_importer.h"

#include "document/object/group.h"
#include "fileio/scan_codes.h"
#include "geometry/join_strokes.h"

unsigned JoinFilledStrokes(CRV_VexoObject& shape, bool joins_touching) {
    const bool is_code = StraightenScanCode(shape);
    const JoinResult result = JoinStrokes(shape.sub_paths, joins_touching || is_code);
    if (result == JoinResult::TooMuchWork || result == JoinResult::DoesntClose)
        return ImportNotes::CrossingStrokes;
    return 0;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporter::FinishDrawing(
    std::unique_ptr<CRV_VexoObjectGroup> drawing) {
    if (!drawing || drawing->children.empty()) return nullptr;
    drawing->UpdateGeometry();
    const CRV_Bounds box = drawing->bounds;
    drawing->ShiftAndFlipNodes(box.min_x, box.max_x, box.min_y, box.max_y, true);
    return drawing;
}
