#include "platform/drawing/screen_scale.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>
#include <cmath>

namespace {

// Room for the largest dialog with its frame, in logical pixels.
constexpr double kLeastWidth = 760, kLeastHeight = 560;
constexpr const char* kFactor = "QT_SCALE_FACTOR";

}  // namespace

bool FitScaleToScreen() {
    const QScreen* const screen = QGuiApplication::primaryScreen();
    if (!screen) return false;
    const double scale = screen->devicePixelRatio();
    const QSizeF size = screen->size();
    const double fitting =
        scale * std::min(size.width() / kLeastWidth, size.height() / kLeastHeight);
    if (scale <= 1 || fitting >= scale) return false;
    // Lines stay crisp at quarters.
    const double less = std::max(1.0, std::floor(fitting * 4) / 4);
    bool is_set = false;
    const double factor = qEnvironmentVariable(kFactor).toDouble(&is_set);
    qputenv(kFactor, QByteArray::number((is_set ? factor : 1.0) * less / scale));
    return true;
}
