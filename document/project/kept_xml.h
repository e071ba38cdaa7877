#pragma once

#include <string>

class CRV_XmlNodeHandle;

// An element with all that it holds, as text that a later save can write back.
[[nodiscard]] std::string XmlElementToText(const CRV_XmlNodeHandle& element);
