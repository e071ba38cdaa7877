#include "foundation/system_info.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "platform/system/machine.h"

namespace {

struct Architecture {
    std::string_view machine;
    int code;
    int bits;
};

constexpr std::array kArchitectures = {
    Architecture{"x86_64", 9, 64}, Architecture{"i386", 0, 32},   Architecture{"i486", 0, 32},
    Architecture{"i586", 0, 32},   Architecture{"i686", 0, 32},   Architecture{"ia64", 6, 64},
    Architecture{"armv6l", 5, 32}, Architecture{"armv7l", 5, 32}, Architecture{"aarch64", 12, 64},
};

Architecture ArchitectureOf(std::string_view machine) {
    const auto found = std::ranges::find(kArchitectures, machine, &Architecture::machine);
    if (found != kArchitectures.end()) return *found;
    return {machine, 0xFFFF, machine.find("64") != std::string_view::npos ? 64 : 32};
}

}  // namespace

std::string GetWindowsVersionName() {
    const SystemVersion version = GetSystemVersion();
    return version.name + ", " + version.kernel + ", " +
           std::to_string(ArchitectureOf(version.machine).bits);
}

int GetWindowsMajorVersion() {
    return GetSystemVersion().major;
}

int GetWindowsMinorVersion() {
    return GetSystemVersion().minor;
}

int GetProcessorCount() {
    return ProcessorCount();
}

int GetProcessorArchitecture() {
    return ArchitectureOf(GetSystemVersion().machine).code;
}

int GetCpuSpeedMhz() {
    return ProcessorSpeedMhz();
}

bool IsWindows64Bit() {
    return ArchitectureOf(GetSystemVersion().machine).bits == 64;
}
