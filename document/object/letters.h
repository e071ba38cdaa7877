#pragma once

#include <string_view>

class CRV_VexoObject;

// Whether it is a letter, or the outline of some, which comes from their font.
[[nodiscard]] bool IsLetter(const CRV_VexoObject& object);
// Where a letter names its font, a shape names its library. Those who read libraries enter them
// here, so that both can be told apart.
void EnterShapeLibrary(std::string_view name);
