#pragma once

class CRV_BitReader;
class CRV_VexoObject;

// Reads a shape of a shape-library file into the object. False when it isn't whole.
[[nodiscard]] bool ObjectReadLibraryShape(CRV_VexoObject& object, CRV_BitReader& reader);
