#include "foundation/version.h"

#include "foundation/string_buffer.h"

std::string VersionText() {
    return FormatText("%d.%03d", kVersionMajor, kVersionMinor);
}
