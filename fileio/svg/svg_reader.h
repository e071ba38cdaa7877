#pragma once

#include <memory>
#include <string_view>

class CRV_VexoObject;

struct SvgReading {
    double pixels_per_inch = 72;
    bool keep_dashes = true;  // adds them to the library of line styles
};

// The drawing as one object in internal units, where it stands on its page. None when it draws
// nothing. A text that is cut off gives what comes before.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ReadSvg(std::string_view text,
                                                      const SvgReading& reading);
