#pragma once

#include <algorithm>
#include <cstring>
#include <map>
#include <string>

#include "cutter/ftdi_driver.h"

// The chip maker's driver library with three chips, of which the last two serve cutters.
namespace played_ftdi {

// What the played chip has seen; the library's calls are plain functions.
struct PlayedChip {
    std::string received;
    std::string answer;
    std::uint32_t baudRate = 0;
    int openIndex = -1;
    bool dead = false;
};
inline PlayedChip chip;

using Status = FtdiCalls::Status;
using Handle = FtdiCalls::Handle;

inline Status CreateList(std::uint32_t* count) {
    *count = 3;
    return 0;
}
inline Status GetList(FtdiDeviceNode* nodes, std::uint32_t* count) {
    const char* names[] = {"Other", "First Cutter", "Creative Cutter Inspiration"};
    for (std::uint32_t i = 0; i < *count; ++i) {
        nodes[i].id = i == 0 ? 0x04030001 : 0x04036001;
        std::strncpy(nodes[i].description.data(), names[i], 63);
    }
    return 0;
}
inline Status Open(int index, Handle* device) {
    chip.openIndex = index;
    *device = &chip;
    return 0;
}
inline Status Close(Handle) {
    chip.openIndex = -1;
    return 0;
}
inline Status SetBaudRate(Handle, std::uint32_t baud) {
    chip.baudRate = baud;
    return 0;
}
inline Status SetTimeouts(Handle, std::uint32_t, std::uint32_t) {
    return 0;
}
inline Status SetCharacteristics(Handle, std::uint8_t, std::uint8_t, std::uint8_t) {
    return 0;
}
inline Status Write(Handle, void* bytes, std::uint32_t count, std::uint32_t* written) {
    *written = chip.dead ? 0 : std::min(count, 100U);
    chip.received.append(static_cast<const char*>(bytes), *written);
    return 0;
}
inline Status Read(Handle, void* buffer, std::uint32_t count, std::uint32_t* read) {
    std::memcpy(buffer, chip.answer.data(), count);
    chip.answer.erase(0, count);
    *read = count;
    return 0;
}
inline Status GetStatus(Handle, std::uint32_t* received, std::uint32_t* waiting,
                        std::uint32_t* events) {
    *received = static_cast<std::uint32_t>(chip.answer.size());
    *waiting = *events = 0;
    return 0;
}
inline Status Unused() {
    return 1;
}

class PlayedLibrary : public SharedLibrary {
public:
    explicit PlayedLibrary(std::string missing = "") : missing_(std::move(missing)) {}
    bool Load(const std::string& name) override { return name == "libftd2xx.so"; }
    void* Find(const char* name) const override {
        static const std::map<std::string, void*> calls = {
            {"FT_CreateDeviceInfoList", reinterpret_cast<void*>(CreateList)},
            {"FT_GetDeviceInfoList", reinterpret_cast<void*>(GetList)},
            {"FT_Open", reinterpret_cast<void*>(Open)},
            {"FT_Close", reinterpret_cast<void*>(Close)},
            {"FT_SetBaudRate", reinterpret_cast<void*>(SetBaudRate)},
            {"FT_SetTimeouts", reinterpret_cast<void*>(SetTimeouts)},
            {"FT_SetDataCharacteristics", reinterpret_cast<void*>(SetCharacteristics)},
            {"FT_Write", reinterpret_cast<void*>(Write)},
            {"FT_Read", reinterpret_cast<void*>(Read)},
            {"FT_GetStatus", reinterpret_cast<void*>(GetStatus)},
        };
        if (name == missing_ || std::string_view(name) == "FT_GetComPortNumber") return nullptr;
        const auto found = calls.find(name);
        return found != calls.end() ? found->second : reinterpret_cast<void*>(Unused);
    }

private:
    std::string missing_;
};

}  // namespace played_ftdi
