#include "workspace/workspace_layout.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "foundation/registry.h"
#include "foundation/string_buffer.h"

namespace {

struct StoredPanel {
    std::string_view name;
    WindowPlace WorkspaceLayout::*place;
};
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
    const auto name = [&](std::string_view panel, const char* rest) {
        return prefix + std::string(panel) + rest;
    };
    visit(prefix + "matUnits", layout.units);
    visit(prefix + "matOrientation", layout.orientation);
    visit(prefix + "matXu", layout.mat_width);
    visit(prefix + "matYu", layout.mat_height);
    for (const StoredPanel& panel : kPanels) {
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

}  // namespace

void WorkspaceLayoutWriteRegistry(const WorkspaceLayout& layout, int index, CRV_RegistryKey& key) {
    RegistryWriteString(layout.name, key, Prefix(index) + "name");
    VisitNumbers(layout, Prefix(index), [&](const std::string& name, auto value) {
        RegistryWriteDword(static_cast<std::uint32_t>(value), key, name);
    });
}

WorkspaceLayout WorkspaceLayoutReadRegistry(int index, CRV_RegistryKey& key) {
    WorkspaceLayout layout;
    RegistryReadString(Prefix(index) + "name", key, layout.name);
    VisitNumbers(layout, Prefix(index), [&]<class Value>(const std::string& name, Value& value) {
        std::int32_t number = 0;
        if (RegistryReadDword(name, key, number)) value = static_cast<Value>(number);
    });
    layout.units = std::clamp(layout.units, MatUnits::Inches, MatUnits::Centimetres);
    if (layout.orientation != MatOrientation::Horizontal)
        layout.orientation = MatOrientation::Vertical;
    layout.valid = true;
    return layout;
}
