#include "platform/desktop/free_area.h"

#include <QGuiApplication>
#include <QMargins>
#include <QScreen>
#include <cmath>
#include <string>

#include "platform/desktop/x11_display.h"

// This header spoils many names, so it comes last.
#include <X11/Xlib.h>

namespace {

constexpr long kFar = 1'000'000;  // pixels

// What a bar notes: how far it reaches in from the left, right, top and bottom edge of all monitors
// together, then from where to where it goes along each of them.
using Bar = std::vector<long>;
constexpr std::size_t kBarNumbers = 12;

std::vector<Bar> FindBars(unsigned long root, const QSize& all) {
    std::vector<Bar> bars;
    // What is left of all monitors together: KDE's desktop moves windows there, and under Wayland
    // its bars aren't X11's windows.
    const std::vector<long> area = ReadX11Numbers(root, "_NET_WORKAREA");
    if (area.size() >= 4)
        bars.push_back({area[0], all.width() - area[0] - area[2], area[1],
                        all.height() - area[1] - area[3], 0, kFar, 0, kFar, 0, kFar, 0, kFar});
    for (const long window : ReadX11Numbers(root, "_NET_CLIENT_LIST")) {
        Bar bar = ReadX11Numbers(static_cast<unsigned long>(window), "_NET_WM_STRUT_PARTIAL");
        if (bar.size() == kBarNumbers) bars.push_back(std::move(bar));
    }
    return bars;
}

// How far it reaches into one monitor.
QMargins DepthOf(const Bar& bar, const QRect& monitor, const QSize& all) {
    const auto depth = [&bar](std::size_t edge, int outside, int first, int last, int length) {
        const long inside = bar[edge] - outside;
        const bool meets = bar[edge * 2 + 4] <= last && bar[edge * 2 + 5] >= first;
        // It seems to cover the monitors that lie between its own one and the edge.
        return meets && inside > 0 && inside < length / 2 ? static_cast<int>(inside) : 0;
    };
    const auto across = [&](std::size_t edge, int outside) {
        return depth(edge, outside, monitor.top(), monitor.bottom(), monitor.width());
    };
    const auto down = [&](std::size_t edge, int outside) {
        return depth(edge, outside, monitor.left(), monitor.right(), monitor.height());
    };
    return {across(0, monitor.left()), down(2, monitor.top()),
            across(1, all.width() - 1 - monitor.right()),
            down(3, all.height() - 1 - monitor.bottom())};
}

QMargins BarsOn(const QRect& monitor) {
    Display* display = GetX11Display();
    const unsigned long root = DefaultRootWindow(display);
    // GNOME's bar is no window, but its desktop tells what is left of each monitor.
    const std::vector<long> desktop = ReadX11Numbers(root, "_NET_CURRENT_DESKTOP");
    const std::string areas_name =
        "_GTK_WORKAREAS_D" + std::to_string(desktop.empty() ? 0 : desktop[0]);
    const std::vector<long> areas = ReadX11Numbers(root, areas_name.c_str());
    for (std::size_t i = 0; i + 3 < areas.size(); i += 4) {
        const auto at = [&](std::size_t number) { return static_cast<int>(areas[i + number]); };
        const QRect area(at(0), at(1), at(2), at(3));
        if (monitor.contains(area.center()))
            return {area.left() - monitor.left(), area.top() - monitor.top(),
                    monitor.right() - area.right(), monitor.bottom() - area.bottom()};
    }
    const QSize all(DisplayWidth(display, DefaultScreen(display)),
                    DisplayHeight(display, DefaultScreen(display)));
    QMargins most;
    for (const Bar& bar : FindBars(root, all)) most = most | DepthOf(bar, monitor, all);
    return most;
}

}  // namespace

QRect GetFreeArea(const QScreen& screen) {
    // With several monitors Qt takes no bar into account.
    if (!GetX11Display() || QGuiApplication::screens().size() < 2)
        return screen.availableGeometry();
    const double scale = screen.devicePixelRatio();
    const QRect place = screen.geometry();
    const QMargins bars = BarsOn({place.topLeft(), (QSizeF(place.size()) * scale).toSize()});
    const auto logical = [scale](int pixels) {
        return static_cast<int>(std::ceil(pixels / scale));
    };
    return place.marginsRemoved(
        {logical(bars.left()), logical(bars.top()), logical(bars.right()), logical(bars.bottom())});
}
