#pragma once

#include <cstdint>
#include <string>

// What the machine and its system are, for the report that a user sends to the support.
struct SystemVersion {
    std::string name;     // "Debian GNU/Linux 12 (bookworm)"
    std::string kernel;   // "Linux 6.1.0-18-amd64"
    std::string machine;  // "x86_64"
    int major = 0;
    int minor = 0;
};

[[nodiscard]] SystemVersion GetSystemVersion();
[[nodiscard]] int ProcessorCount();
// 0 when the system doesn't tell.
[[nodiscard]] int ProcessorSpeedMhz();
// Bytes, of which some can be had without taking them from anyone.
struct MemoryRoom {
    std::uint64_t total = 0;
    std::uint64_t available = 0;
};
struct MemoryState {
    MemoryRoom physical;
    MemoryRoom with_swap;  // the physical one, too
    MemoryRoom addresses;  // of this program
};
[[nodiscard]] MemoryState GetMemoryState();

// Whether any network besides the machine's own loop is up.
[[nodiscard]] bool HasNetworkConnection();
