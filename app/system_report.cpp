#include "app/system_report.h"

#include <algorithm>

#include "cutter/ftdi_driver.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "foundation/system_info.h"
#include "foundation/version.h"
#include "platform/system/device_tree.h"
#include "platform/system/machine.h"

namespace {

std::string ReportProgram() {
    return FormatText("VEXO2: %d;%d\n[App]: %s\n[Desktop] %s\n", kVersionMajor, kVersionMinor,
                      GetProgramFolder().c_str(), GetDesktopFolder().c_str());
}

std::string ReportSystem() {
    return "\n[SYSTEM]\n" +
           FormatText("System: %s; %d;%d\n", GetWindowsVersionName().c_str(),
                      GetWindowsMajorVersion(), GetWindowsMinorVersion()) +
           (IsWindows64Bit() ? "OS64\n" : "OS32\n") +
           FormatText("HW: %f Ghz\nCPU: %d\nProcessors: %d\n", GetCpuSpeedMhz() / 1000.0,
                      GetProcessorArchitecture(), GetProcessorCount());
}

std::string ReportMemory() {
    const MemoryState memory = GetMemoryState();
    const auto line = [](const char* name, const MemoryRoom& room) {
        constexpr int kToMegabytes = 20;
        return FormatText("%s Total: %d MB\n%s Avail: %d MB\n", name,
                          static_cast<int>(room.total >> kToMegabytes), name,
                          static_cast<int>(room.available >> kToMegabytes));
    };
    const std::uint64_t used = memory.physical.total - memory.physical.available;
    return "\n[MEMORY]\n" + line("Physical", memory.physical) + line("Virtual", memory.addresses) +
           line("Page", memory.with_swap) +
           FormatText("Load: %d\n", memory.physical.total == 0
                                        ? 0
                                        : static_cast<int>(used * 100 / memory.physical.total));
}

std::string ReportScreens(WindowRef main_window) {
    const ScreenState screens = GetScreenState();
    const CRV_IntRect area = GetWorkArea(main_window);
    return "\n[SCREEN]\n" +
           FormatText("Screen Count: %d, (%d, %d)\n", screens.count, screens.width,
                      screens.height) +
           FormatText("Screen: (%d, %d), (%d, %d)\n", area.left, area.top, area.right,
                      area.bottom) +
           FormatText("Screen Device: %d, (%d, %d)\n", screens.bits_per_pixel,
                      screens.dots_per_inch_x, screens.dots_per_inch_y);
}

// Mounted disks count from C on, as long as there are letters.
std::string ReportDisks() {
    constexpr std::size_t kLetters = 'Z' - 'C' + 1;
    std::vector<std::string> disks = ListLogicalDrives();
    disks.resize(std::min(disks.size(), kLetters));
    std::string text =
        "\n[DRIVE]\n" + FormatText("Total volumes: %d\n", static_cast<int>(disks.size()));
    for (int index = 0; const std::string& disk : disks) {
        const DiskSpaceGb space = GetDiskSpaceGb(disk).value_or(DiskSpaceGb{});
        text += FormatText("%d: %c; (%f, %f), %s\n", index, 'C' + index, space.free, space.total,
                           disk.c_str());
        ++index;
    }
    return text;
}

template <std::size_t Size>
std::string TextIn(const std::array<char, Size>& field) {
    return {field.begin(), std::ranges::find(field, '\0')};
}

std::string ReportFtdiDevice(const FtdiCalls& calls, int index, const FtdiDeviceNode& node) {
    std::string text =
        FormatText("Device: %d\n\tDescription: %s\n\tSerial: %s\n", index,
                   TextIn(node.description).c_str(), TextIn(node.serialNumber).c_str()) +
        FormatText("\tFlags: %d\n\tType: %d\n\tID: %x\n\tLocID: %d\n", static_cast<int>(node.flags),
                   static_cast<int>(node.type), node.id, static_cast<int>(node.location));
    FtdiCalls::Handle device = nullptr;
    if (const FtdiCalls::Status status = calls.Open(index, &device); status != 0)
        return text + FormatText("Cannot open device: %d\n", static_cast<int>(status));
    std::uint32_t version = 0;
    if (calls.GetDriverVersion) calls.GetDriverVersion(device, &version);
    std::int32_t port = 0;
    if (calls.GetComPortNumber) calls.GetComPortNumber(device, &port);
    calls.Close(device);
    return text + FormatText("\tDriver Version: %x, %d\n\tCom Port: %d\n", version,
                             static_cast<int>(version), port);
}

std::string ReportFtdi(CRV_FtdiDll& driver) {
    constexpr std::uint32_t kCutterBridge = 0x04036001;  // vendor and product
    std::string text = "\n[CRICUT]\n";
    if (!driver.LoadDriver()) return text + "FTDI Dll not found\n";
    const FtdiCalls& calls = driver.Calls();
    std::uint32_t version = 0;
    calls.GetLibraryVersion(&version);
    text += FormatText("Lib Version: %x, %d\n", version, static_cast<int>(version));
    std::uint32_t count = 0;
    if (const FtdiCalls::Status status = calls.CreateDeviceInfoList(&count); status != 0)
        return text + FormatText("Unable to get device: %d\n", static_cast<int>(status));
    int found = 0;
    for (int index = 0; const FtdiDeviceNode& node : driver.ListDevices()) {
        if (node.id == kCutterBridge) {
            text += ReportFtdiDevice(calls, index, node);
            ++found;
        }
        ++index;
    }
    return text + FormatText("Devices Found: %d\n", found);
}

std::string ReportSerialPorts() {
    std::string text = "\n[COM]\n";
    const std::vector<SerialPortEntry> ports = FindSerialPorts();
    if (ports.empty()) return text + "no ports\n";
    for (const SerialPortEntry& port : ports) {
        const auto known = [](const std::string& value, const char* otherwise) {
            return value.empty() ? otherwise : value.c_str();
        };
        text += FormatText("Port %d: COM%d\n", port.number, port.number) +
                FormatText("Device id: %d: %s\n", port.number, known(port.instanceId, "unknown")) +
                FormatText("Device %d: %s\n", port.number, known(port.description, "unamed"));
    }
    return text;
}

std::string ReportUsbPrinters() {
    std::string text = "\n[USBPRINT]\n";
    const std::vector<UsbPrinterEntry> printers = FindUsbPrinters();
    if (printers.empty()) return text + "no ports\n";
    for (const UsbPrinterEntry& printer : printers) text += printer.path + '\n';
    return text;
}

}  // namespace

std::string MakeSystemReport(WindowRef main_window, CRV_FtdiDll& driver) {
    return ReportProgram() + ReportSystem() + ReportMemory() + ReportScreens(main_window) +
           ReportDisks() + ReportFtdi(driver) + ReportSerialPorts() + ReportUsbPrinters();
}

bool WriteSystemReport(const std::string& path, WindowRef main_window) {
    CRV_FtdiDll driver;
    return FileWriteAll(path, MakeSystemReport(main_window, driver));
}
