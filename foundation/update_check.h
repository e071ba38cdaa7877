#pragma once

#include <string>

#include "foundation/version.h"

// Whether the maker has published a newer version than the one that runs.
struct CRV_UpdateCheck {
    int builtInMajor = kVersionMajor;
    int builtInMinor = kVersionMinor;
    int latestMajor = 0;
    int latestMinor = 0;
    std::string queryUrl;

    // A newer major version is another product and isn't offered.
    [[nodiscard]] bool IsUpdateAvailable() const {
        return latestMajor == builtInMajor && builtInMinor < latestMinor;
    }
};

// False when the server couldn't be asked or its answer wasn't a version. Without an address no
// update is ever found and no network touched.
[[nodiscard]] bool UpdateCheckQuery(CRV_UpdateCheck& check, const std::string& server);
