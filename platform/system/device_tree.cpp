#include "platform/system/device_tree.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string_view>

namespace {

namespace fs = std::filesystem;

// Which numbers the ports of a driver have, by their own count.
struct PortNames {
    std::string_view prefix;
    int firstIndex;
    int lastIndex;
    int firstNumber;
};

constexpr std::array kPortNames = {
    PortNames{"ttyS", 0, 3, 1},
    PortNames{"ttyUSB", 0, 19, 5},
    PortNames{"ttyACM", 0, 19, 25},
    PortNames{"ttyAMA", 0, 9, 45},
    PortNames{"rfcomm", 0, 9, 55},
    PortNames{"ttyS", 4, 34, 65},
    // A farm of ports, and the drivers that makers of bridges bring along.
    PortNames{"ttyUSB", 20, 99, 100},
    PortNames{"ttyACM", 20, 99, 180},
    PortNames{"ttyS", 35, 99, 260},
    PortNames{"ttyCH341USB", 0, 9, 325},
    PortNames{"ttyXRUSB", 0, 9, 335},
    PortNames{"ttyMXUSB", 0, 9, 345},
};

// What the users of the makers' own drivers know their bridges as.
struct Bridge {
    int vendorId;
    std::string_view description;
};

constexpr std::array kBridges = {
    Bridge{0x0403, "USB Serial Port"},
    Bridge{0x067B, "USB-to-Serial Comm Port"},
    Bridge{0x10C4, "CP210x USB to UART Bridge"},
    Bridge{0x1A86, "USB-SERIAL CH340"},
};

std::string Root() {
    const char* root = std::getenv("VEXORA_DEVICE_ROOT");
    return root != nullptr && root[0] != '\0' ? std::string(root) + "/" : "/";
}

std::optional<int> NumberAfter(std::string_view name, std::string_view prefix) {
    if (!name.starts_with(prefix)) return std::nullopt;
    name.remove_prefix(prefix.size());
    int number = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    if (error != std::errc() || end != name.data() + name.size()) return std::nullopt;
    return number;
}

// 0 for a name that is no port's.
int PortNumber(std::string_view name) {
    for (const PortNames& names : kPortNames) {
        const std::optional<int> index = NumberAfter(name, names.prefix);
        if (index && *index >= names.firstIndex && *index <= names.lastIndex) {
            return names.firstNumber + *index - names.firstIndex;
        }
    }
    return 0;
}

std::string ReadLine(const fs::path& path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    while (!line.empty() && static_cast<unsigned char>(line.back()) <= ' ') line.pop_back();
    return line.substr(0, 255);
}

int ReadHex(const fs::path& path) {
    const std::string text = ReadLine(path);
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number, 16);
    return number & 0xFFFF;
}

// The folder of the USB device that a port or printer is a part of: one of those above it.
std::optional<fs::path> UsbDeviceOf(const fs::path& entry) {
    std::error_code error;
    fs::path folder = fs::canonical(entry / "device", error);
    if (error) return std::nullopt;
    for (int level = 0; level < 6 && folder.has_relative_path(); ++level) {
        if (fs::exists(folder / "idVendor", error)) return folder;
        folder = folder.parent_path();
    }
    return std::nullopt;
}

// A port that the system keeps ready although no chip is behind it has the type 0.
bool IsPresent(const fs::path& entry) {
    std::error_code error;
    return fs::exists(entry / "device", error) && ReadLine(entry / "type") != "0";
}

std::string BridgeDescription(int vendorId, const std::string& name) {
    const auto found = std::ranges::find(kBridges, vendorId, &Bridge::vendorId);
    if (found != kBridges.end()) return std::string(found->description);
    return name.starts_with("ttyACM") ? "USB Serial Device" : "USB Serial Port";
}

std::string InstanceId(const SerialPortEntry& port, const std::string& serial) {
    std::array<char, 64> ids{};
    std::snprintf(ids.data(), ids.size(), "USB\\VID_%04X&PID_%04X\\", port.vendorId,
                  port.productId);
    return ids.data() + serial;
}

template <class Visit>
void ForEachEntry(const std::string& folder, Visit visit) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        visit(entry->path());
    }
}

}  // namespace

std::vector<SerialPortEntry> FindSerialPorts() {
    std::vector<SerialPortEntry> ports;
    ForEachEntry(Root() + "sys/class/tty", [&ports](const fs::path& entry) {
        const std::string name = entry.filename().string();
        SerialPortEntry port;
        port.number = PortNumber(name);
        if (port.number == 0 || !IsPresent(entry)) return;
        port.path = SerialPortPath(port.number);
        if (const std::optional<fs::path> device = UsbDeviceOf(entry)) {
            port.vendorId = ReadHex(*device / "idVendor");
            port.productId = ReadHex(*device / "idProduct");
            port.description = BridgeDescription(port.vendorId, name);
            port.instanceId = InstanceId(port, ReadLine(*device / "serial"));
        } else {
            port.description = "Communications Port";
            port.instanceId = "ACPI\\" + name;
        }
        ports.push_back(std::move(port));
    });
    std::ranges::sort(ports, {}, &SerialPortEntry::number);
    return ports;
}

std::vector<UsbPrinterEntry> FindUsbPrinters() {
    std::vector<std::pair<int, UsbPrinterEntry>> found;
    ForEachEntry(Root() + "sys/class/usbmisc", [&found](const fs::path& entry) {
        const std::string name = entry.filename().string();
        const std::optional<int> number = NumberAfter(name, "lp");
        const std::optional<fs::path> device = UsbDeviceOf(entry);
        if (!number || !device) return;
        found.emplace_back(
            *number,
            UsbPrinterEntry{Root() + "dev/usb/" + name, ReadHex(*device / "idVendor"),
                            ReadHex(*device / "idProduct"), ReadLine(*device / "product")});
    });
    std::ranges::sort(found, {}, &std::pair<int, UsbPrinterEntry>::first);
    std::vector<UsbPrinterEntry> printers;
    for (auto& [number, printer] : found) printers.push_back(std::move(printer));
    return printers;
}

std::string SerialPortPath(int number) {
    for (const PortNames& names : kPortNames) {
        const int index = number - names.firstNumber + names.firstIndex;
        if (index >= names.firstIndex && index <= names.lastIndex) {
            return Root() + "dev/" + std::string(names.prefix) + std::to_string(index);
        }
    }
    return "";
}
