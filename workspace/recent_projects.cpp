/*
 * Maintains the list of recent projects and stores it in the registry. Two orders are in use:
 * RecentProjectsAdd puts the newest first, while the registry functions work with a list that has
 * the newest last, as RecentProjectsCopy makes it. Entries beyond the maximum may stay in the list
 * but are not written.
 */
#include "workspace/recent_projects.h"

#include <algorithm>

#include "foundation/files.h"
#include "foundation/registry.h"
#include "foundation/string_buffer.h"
#include "platform/system/ascii.h"

namespace {

constexpr std::string_view kValue = "recent_projects";

std::string ValueName(int number) {
    // The format reads up to a terminating zero, which kValue has because it views a whole
    // literal.
    return FormatText("%s_%d", kValue.data(), number);
}

}  // namespace

int RecentProjectsList::ShownCount() const {
    return std::min(static_cast<int>(paths.size()), maximum);
}

bool RecentProjectsAdd(RecentProjectsList& list, const std::string& path) {
    if (path.empty()) return false;
    const std::string copy = path;  // it may be an entry of the list itself
    const auto shown_end = list.paths.begin() + list.ShownCount();
    // Looks only among the shown entries. With A, B, C in the list, adding b gives b, A, C, in the
    // new spelling.
    const auto same = std::find_if(list.paths.begin(), shown_end,
                                   [lower = AsciiLower(copy)](const std::string& entry) {
                                       return AsciiLower(entry) == lower;
                                   });
    if (same != shown_end) list.paths.erase(same);
    list.paths.insert(list.paths.begin(), copy);
    return true;
}

void RecentProjectsCopy(const RecentProjectsList& source, RecentProjectsList& destination) {
    destination.maximum = source.maximum;
    // The two must be different lists, as assign may not read from the vector that it fills.
    destination.paths.assign(source.paths.rbegin(), source.paths.rend());
}

void RecentProjectsListClear(RecentProjectsList& list) {
    list = {};
}

void RecentProjectsWriteRegistry(const RecentProjectsList& list, CRV_RegistryKey& key) {
    RegistryWriteDword(static_cast<std::uint32_t>(list.maximum), key, std::string(kValue) + "_max");
    const int count = list.ShownCount();
    // Number 1 is the last entry, so a list longer than the maximum loses its oldest ones.
    for (int number = 1; number <= count; ++number)
        RegistryWriteString(list.paths[list.paths.size() - static_cast<std::size_t>(number)], key,
                            ValueName(number));
    // Ends the list where it was longer. What another program has added to it stays.
    if (key.Knows(ValueName(count + 1))) RegistryWriteString("", key, ValueName(count + 1));
}

void RecentProjectsReadRegistry(CRV_RegistryKey& key, RecentProjectsList& list) {
    RegistryReadDword(std::string(kValue) + "_max", key, list.maximum);
    list.maximum = std::clamp(list.maximum, 0, RecentProjectsList::kLargestMaximum);
    for (int number = 1; number <= list.maximum; ++number) {
        std::string path;
        if (!RegistryReadString(ValueName(number), key, path) || path.empty()) break;
        // Each path goes in front of those read before it: number 1 = A and number 2 = B give B,
        // A, so the newest is last again.
        if (FileExists(path)) RecentProjectsAdd(list, path);
    }
}
