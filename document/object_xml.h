#pragma once

#include "document/object_settings.h"

class CRV_XmlNodeHandle;
class CRV_XmlWriter;

// The "lattice" element. Settings that it lacks stay as they are.
void LatticeSettingsReadXml(const CRV_XmlNodeHandle& element, CRV_VexoLatticeSettings& settings);
void LatticeSettingsWriteXml(CRV_XmlWriter& writer, const CRV_VexoLatticeSettings& settings);

// Takes an object's child elements: the outline and the transform first, whatever their order, and
// then the decorations that lean on them. Other elements are left to the caller.
void ObjectReadChildrenXml(CRV_VexoObject& object, const CRV_XmlNodeHandle& element);
// What follows the last child: places the outline, and builds shadow and stones.
void ObjectFinishReading(CRV_VexoObject& object);
// The five child elements in their order.
void ObjectWriteChildrenXml(const CRV_VexoObject& object, CRV_XmlWriter& writer,
                            const class CRV_VexoProjectXmlContext& context);
