#pragma once

#include "document/object/object_settings.h"

class CRV_XmlNodeHandle;
class CRV_XmlWriter;

// The "lattice" element. Settings that it lacks stay as they are.
void LatticeSettingsReadXml(const CRV_XmlNodeHandle& element, CRV_VexoLatticeSettings& settings);
void LatticeSettingsWriteXml(CRV_XmlWriter& writer, const CRV_VexoLatticeSettings& settings);
