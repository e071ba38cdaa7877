#include "platform/system/machine.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <sstream>
#include <string_view>
#include <thread>

namespace {

std::string DistributionName() {
    std::ifstream file("/etc/os-release");
    constexpr std::string_view kName = "PRETTY_NAME=";
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(kName)) continue;
        line.erase(0, kName.size());
        std::erase(line, '"');
        return line;
    }
    return "Linux";
}

// The highest speed of the first processor, which doesn't change with its load.
int SpeedFromDevice() {
    std::ifstream file("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq");
    long kilohertz = 0;
    return file >> kilohertz ? static_cast<int>(kilohertz / 1000) : 0;
}

int SpeedFromProcessorList() {
    std::ifstream file("/proc/cpuinfo");
    for (std::string line; std::getline(file, line);) {
        const std::size_t colon = line.find(':');
        if (line.starts_with("cpu MHz") && colon != std::string::npos) {
            return std::atoi(line.c_str() + colon + 1);
        }
    }
    return 0;
}

// Lines such as "MemTotal:  16384 kB", as bytes.
void ReadKilobytes(const char* path, const std::map<std::string, std::uint64_t&>& values) {
    std::ifstream file(path);
    std::string name;
    std::uint64_t kilobytes = 0;
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line);
        if (!(words >> name >> kilobytes)) continue;
        const auto value = values.find(name);
        if (value != values.end()) value->second = kilobytes * 1024;
    }
}

}  // namespace

SystemVersion GetSystemVersion() {
    SystemVersion version;
    version.name = DistributionName();
    utsname names{};
    if (uname(&names) != 0) return version;
    version.kernel = std::string(names.sysname) + " " + names.release;
    version.machine = names.machine;
    if (std::sscanf(names.release, "%d.%d", &version.major, &version.minor) != 2) {
        version.major = version.minor = 0;
    }
    return version;
}

int ProcessorCount() {
    return static_cast<int>(std::max(1U, std::thread::hardware_concurrency()));
}

int ProcessorSpeedMhz() {
    const int speed = SpeedFromDevice();
    return speed > 0 ? speed : SpeedFromProcessorList();
}

MemoryState GetMemoryState() {
    std::uint64_t total = 0, available = 0, swap = 0, free_swap = 0, used_addresses = 0;
    ReadKilobytes("/proc/meminfo", {{"MemTotal:", total},
                                    {"MemAvailable:", available},
                                    {"SwapTotal:", swap},
                                    {"SwapFree:", free_swap}});
    ReadKilobytes("/proc/self/status", {{"VmSize:", used_addresses}});
    // A program has half of the addresses, the system the other half.
    constexpr int kAddressBits = sizeof(void*) == 8 ? 47 : 31;
    constexpr std::uint64_t kAddresses = std::uint64_t{1} << kAddressBits;
    return {{total, available},
            {total + swap, available + free_swap},
            {kAddresses, kAddresses - std::min(used_addresses, kAddresses)}};
}

bool HasNetworkConnection() {
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return false;
    bool found = false;
    for (const ifaddrs* entry = list; entry != nullptr && !found; entry = entry->ifa_next) {
        constexpr unsigned kUp = IFF_UP | IFF_RUNNING;
        const bool internet =
            entry->ifa_addr != nullptr &&
            (entry->ifa_addr->sa_family == AF_INET || entry->ifa_addr->sa_family == AF_INET6);
        found = internet && (entry->ifa_flags & (kUp | IFF_LOOPBACK)) == kUp;
    }
    freeifaddrs(list);
    return found;
}
