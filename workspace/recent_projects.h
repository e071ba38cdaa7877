#pragma once

#include <string>
#include <vector>

class CRV_RegistryKey;

// The projects that the user opened or saved last. The File menu shows the list with the newest
// first; the copy in the preferences stands the other way round.
struct RecentProjectsList {
    static constexpr int kDefaultMaximum = 5, kLargestMaximum = 50;

    std::vector<std::string> paths;
    int maximum = kDefaultMaximum;  // how many are shown and stored

    bool operator==(const RecentProjectsList&) const = default;

    // How many of them are shown.
    [[nodiscard]] int ShownCount() const;
};

// Puts the path at the front; one that is in the list already, in any letter case, moves there.
bool RecentProjectsAdd(RecentProjectsList& list, const std::string& path);
// Gives the destination the same entries in the reverse order.
void RecentProjectsCopy(const RecentProjectsList& source, RecentProjectsList& destination);
void RecentProjectsListClear(RecentProjectsList& list);

void RecentProjectsWriteRegistry(const RecentProjectsList& list, CRV_RegistryKey& key);
// Projects that are gone are left out.
void RecentProjectsReadRegistry(CRV_RegistryKey& key, RecentProjectsList& list);
