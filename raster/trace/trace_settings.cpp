#include "raster/trace/trace_settings.h"

bool TraceSettings::SetOptimizePercent(int percent) {
    constexpr int kAll = 100;
    if (percent < 0 || percent > kAll) return false;
    optTolerance = static_cast<double>(percent) / kAll;
    return true;
}
