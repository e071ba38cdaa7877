#include "cutdialogs/cut_family.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr CutFamily kFamilies[] = {
    {.type = 2, .optional_speed = true},                 // Black Cat
    {.type = 4, .blade = false},                         // Craftwell eCraft
    {.type = 5},                                         // Boss Kut Gazelle
    {.type = 6, .optional_speed = true},                 // GCC
    {.type = 7, .serial_port = false, .blade = false},   // Graphtec
    {.type = 12},                                        // Pazzles
    {.type = 13},                                        // Ramtin
    {.type = 14, .optional_speed = true},                // Roland
    {.type = 15, .serial_port = false, .blade = false},  // Silhouette
    {.type = 16, .optional_speed = true},                // Silver Bullet
    {.type = 17, .optional_speed = true},                // Silver Bullet
    {.type = 18},                                        // USCutter
    {.type = 19, .serial_port = false, .blade = false},  // Xyron
    {.type = 20},                                        // Vinyl Express
};

}  // namespace

const CutFamily* FindCutFamily(std::int32_t type) {
    const auto* const found = std::ranges::find(kFamilies, type, &CutFamily::type);
    return found != std::end(kFamilies) ? found : nullptr;
}
