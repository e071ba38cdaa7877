#pragma once

#include <memory>
#include <string_view>

class CRV_VexoObject;

struct SvgReading {
    double pixels_per_inch = 72;
    // Somebody looks through files: what takes long is refused, and the library of line styles
    // isn't added to.
    bool is_preview = false;
};

// The drawing as one object in internal units, where it stands on its page. None when it draws
// nothing. A text that is cut off gives what comes before. The notes are ImportNotes.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ReadSvg(std::string_view text,
                                                      const SvgReading& reading, unsigned& notes);
