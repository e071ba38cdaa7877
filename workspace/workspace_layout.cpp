/*
 * Stores window arrangements in the registry, reads them back, and fits one to the screens that
 * are there now. Writing and reading both go through VisitNumbers, so each number is restored
 * under the name it was stored with. Fitting treats across and down separately: the stretch that
 * the windows take is put inside the bounds around all screens, and Move carries each window
 * along. A window that then lies partly on no screen is put on the one that shows most of it.
 */
#include "workspace/workspace_layout.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "foundation/registry.h"
#include "foundation/string_buffer.h"
#include "workspace/mat/pixel_rects.h"

namespace {

struct StoredPanel {
    std::string_view name;
    WindowPlace WorkspaceLayout::*place;
};
// The names become part of the registry names, so a renamed panel no longer finds its stored
// place. WorkspaceLayoutFit goes through this table, too.
constexpr std::array kPanels{
    StoredPanel{"main", &WorkspaceLayout::main_window},
    StoredPanel{"tools", &WorkspaceLayout::tools},
    StoredPanel{"properties", &WorkspaceLayout::properties},
    StoredPanel{"layers", &WorkspaceLayout::layers},
    StoredPanel{"shapes", &WorkspaceLayout::shapes},
    StoredPanel{"fonts", &WorkspaceLayout::font_table},
    StoredPanel{"library", &WorkspaceLayout::personal_library},
    StoredPanel{"hints", &WorkspaceLayout::hints},
};

// Hands every number of the layout to `visit` with the name of its value.
template <class Layout, class Visit>
void VisitNumbers(Layout& layout, const std::string& prefix, Visit visit) {
    // With index 0 the x of the tools panel goes by the name "w0_toolsx".
    const auto name = [&](std::string_view panel, const char* rest) {
        return prefix + std::string(panel) + rest;
    };
    visit(prefix + "matUnits", layout.units);
    visit(prefix + "matOrientation", layout.orientation);
    visit(prefix + "matXu", layout.mat_width);
    visit(prefix + "matYu", layout.mat_height);
    for (const StoredPanel& panel : kPanels) {
        // The reference is const when a layout is written and changeable when one is read.
        auto& place = layout.*panel.place;
        visit(name(panel.name, "x"), place.x);
        visit(name(panel.name, "y"), place.y);
        visit(name(panel.name, "w"), place.width);
        visit(name(panel.name, "h"), place.height);
        visit(name(panel.name, "Visible"), place.visible);
    }
}

std::string Prefix(int index) {
    return FormatText("w%d_", index);
}

// ---- other screens

// From one side to the other, across or down.
struct Stretch {
    int from = 0, to = 0;
    [[nodiscard]] int Length() const { return to - from; }
};

// As near to its place as it can be inside the whole, and no longer.
Stretch PutInside(Stretch part, Stretch whole) {
    // Cutting the length first keeps the upper bound of the clamp from falling below the lower
    // one. 1500 to 2100 inside 0 to 1920 becomes 1320 to 1920.
    const int length = std::min(part.Length(), whole.Length());
    const int from = std::clamp(part.from, whole.from, whole.to - length);
    return {from, from + length};
}

// How all windows go from one stretch to another one that is no longer: those along its ends keep
// their size, and what is between them shrinks.
struct Move {
    Stretch before, after;

    // Near an end an edge keeps its distance from that end; between the two columns it is scaled.
    // When 0 to 1920 goes to 0 to 1280, 1700 becomes 1060, and 960, halfway between 300 and 1620,
    // becomes 640.
    [[nodiscard]] int Edge(int edge) const {
        constexpr int kColumn = 300;
        const int column = std::min(kColumn, after.Length() / 2);
        const int first = before.from + column, last = before.to - column;
        if (edge <= first) return edge - before.from + after.from;
        if (edge >= last) return edge - before.to + after.to;
        // Only an edge strictly between first and last gets here, so the divisor is never zero.
        const double part = static_cast<double>(edge - first) / (last - first);
        return after.from + column + static_cast<int>(part * (after.Length() - 2 * column));
    }
    // Shrinking stops at 200 pixels, or at the window's own length if that is less. In the same
    // example 700 to 1000 would become 506 to 660, and is widened to end at 706.
    [[nodiscard]] Stretch Window(Stretch window) const {
        constexpr int kLeast = 200;
        const int from = Edge(window.from);
        const int least = std::min(window.Length(), kLeast);
        return {from, std::max(Edge(window.to), from + least)};
    }
};

CRV_IntRect Around(const CRV_IntRect& a, const CRV_IntRect& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

std::int64_t CommonArea(const CRV_IntRect& a, const CRV_IntRect& b) {
    const CRV_IntRect common = IntersectionOf(a, b);
    // Multiplied in 64 bits, since 100000 by 100000 pixels is more than an int holds.
    return IsEmptyRect(common) ? 0 : std::int64_t{common.Width()} * common.Height();
}

}  // namespace

void WorkspaceLayoutWriteRegistry(const WorkspaceLayout& layout, int index, CRV_RegistryKey& key) {
    RegistryWriteString(layout.name, key, Prefix(index) + "name");
    VisitNumbers(layout, Prefix(index), [&](const std::string& name, auto value) {
        // A window left of the main screen has a negative x: -8 is written as 4294967288, which is
        // why reading takes a signed number.
        RegistryWriteDword(static_cast<std::uint32_t>(value), key, name);
    });
}

WorkspaceLayout WorkspaceLayoutReadRegistry(int index, CRV_RegistryKey& key) {
    constexpr std::int32_t kFarthest = 100000;  // pixels
    WorkspaceLayout layout;
    RegistryReadString(Prefix(index) + "name", key, layout.name);
    VisitNumbers(layout, Prefix(index), [&]<class Value>(const std::string& name, Value& value) {
        std::int32_t number = 0;
        // A value that can't be read leaves the default. The limit keeps sums such as x + width
        // far from overflow.
        if (RegistryReadDword(name, key, number))
            value = static_cast<Value>(std::clamp(number, -kFarthest, kFarthest));
    });
    layout.units = std::clamp(layout.units, MatUnits::Inches, MatUnits::Centimetres);
    if (layout.orientation != MatOrientation::Horizontal)
        layout.orientation = MatOrientation::Vertical;
    layout.valid = true;
    return layout;
}

WorkspaceLayout WorkspaceLayoutFit(WorkspaceLayout layout, std::span<const CRV_IntRect> screens) {
    if (screens.empty()) return layout;
    // The main window counts even when hidden. Hidden panels don't widen the stretch, but are
    // moved with the rest below.
    CRV_IntRect used = layout.main_window.Rect(), whole = screens.front();
    for (const StoredPanel& panel : kPanels)
        if ((layout.*panel.place).visible) used = Around(used, (layout.*panel.place).Rect());
    for (const CRV_IntRect& screen : screens) whole = Around(whole, screen);
    const Stretch width{used.left, used.right}, height{used.top, used.bottom};
    const Move across{width, PutInside(width, {whole.left, whole.right})};
    const Move down{height, PutInside(height, {whole.top, whole.bottom})};

    for (const StoredPanel& panel : kPanels) {
        WindowPlace& place = layout.*panel.place;
        Stretch x = across.Window({place.x, place.x + place.width});
        Stretch y = down.Window({place.y, place.y + place.height});
        const CRV_IntRect rect{x.from, y.from, x.to, y.to};
        // It may lie on several screens, but not beside them.
        const auto seen_on = [&](const CRV_IntRect& screen) { return CommonArea(rect, screen); };
        std::int64_t seen = 0;
        for (const CRV_IntRect& screen : screens) seen += seen_on(screen);
        // Less seen than its own area means that a part is on no screen, as happens when screens
        // differ in height. Beside a taller screen, a window from 900 to 1080 on one that ends at
        // 1024 moves up to 844.
        if (seen < seen_on(rect)) {
            // If no screen shows any of it, all areas are zero and the first screen is taken.
            const CRV_IntRect screen = std::ranges::max(screens, {}, seen_on);
            x = PutInside(x, {screen.left, screen.right});
            y = PutInside(y, {screen.top, screen.bottom});
        }
        place = {x.from, y.from, x.Length(), y.Length(), place.visible};
    }
    return layout;
}
