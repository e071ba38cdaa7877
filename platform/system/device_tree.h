#pragma once

#include <string>
#include <vector>

// The cutting machines' ways into the computer, as the system lists them. The environment variable
// VEXORA_DEVICE_ROOT names another folder in place of "/", in which "sys" and "dev" are looked up:
// so a played machine is found like a real one.

// A serial port, or a USB bridge that serves as one. Its number gives the name "COM<number>" and
// belongs to the device's name, so it stays the same when other ports come and go.
struct SerialPortEntry {
    int number = 0;
    std::string path;  // "/dev/ttyUSB0"
    int vendorId = 0;  // 0 for a port that isn't on USB
    int productId = 0;
    std::string description;  // "USB Serial Port"
    std::string instanceId;   // "USB\VID_0403&PID_6001\A10K7XYZ"
};

// A machine that takes bytes like a USB printer.
struct UsbPrinterEntry {
    std::string path;  // "/dev/usb/lp0"
    int vendorId = 0;
    int productId = 0;
    std::string description;
};

// Both in the order of their numbers.
[[nodiscard]] std::vector<SerialPortEntry> FindSerialPorts();
[[nodiscard]] std::vector<UsbPrinterEntry> FindUsbPrinters();

// The device behind "COM<number>", whether or not it is present; empty for a number that no port
// can have.
[[nodiscard]] std::string SerialPortPath(int number);
