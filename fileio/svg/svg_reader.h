#pragma once

#include <memory>
#include <string_view>

class CRV_VexoObject;

// The drawing as one object in internal units, where it stands on its page. None when it draws
// nothing. A text that is cut off gives what comes before.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ReadSvg(std::string_view text,
                                                      double pixels_per_inch);
