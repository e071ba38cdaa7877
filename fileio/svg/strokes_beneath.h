#pragma once

#include <span>

class CRV_VexoObject;
class CRV_VexoObjectGroup;

// Tracing sites draw thin strokes beneath the areas of a picture wherever two of these meet, so
// that nothing shines through between them. The knife would follow the same lines once more: this
// takes such strokes out of the drawing. All others stay.
void RemoveStrokesBeneath(CRV_VexoObjectGroup& drawing, std::span<CRV_VexoObject* const> strokes);
