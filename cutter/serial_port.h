#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The serial port that a cutter was last used with. Number 0 means that the program looks for the
// machine itself.
struct CRV_SerialPortInfo {
    std::int32_t number = 0;
    std::string path;
    std::string description;

    bool operator==(const CRV_SerialPortInfo&) const = default;
};

// How a cutter's settings want the serial line.
struct CRV_SerialParams {
    std::int32_t flowControl = 3;  // 3 holds the line with the two characters below
    std::uint32_t baudRate = 38400;
    std::int32_t binary = 1;
    std::int32_t parity = 0;
    std::uint8_t dataBits = 8;
    std::uint8_t stopBits = 0;
    std::uint8_t xonChar = 17;
    std::uint8_t xoffChar = 19;
    std::uint32_t readIntervalTimeout = 500;  // ms between two bytes of one answer
    std::uint32_t secondTimeout = 500;

    bool operator==(const CRV_SerialParams&) const = default;
};

// The ports offered in a cutter's settings, each number once, in the order they were found.
using SerialPortList = std::vector<CRV_SerialPortInfo>;

// False, and no change, when a port of that number is listed.
bool SerialPortListAdd(SerialPortList& list, CRV_SerialPortInfo port);
// Null when no port has the number.
[[nodiscard]] const CRV_SerialPortInfo* SerialPortListFind(const SerialPortList& list,
                                                           std::int32_t number);

// "COM5 (USB Serial Port)", or "COM5" for a port without a description.
[[nodiscard]] std::string SerialPortCaption(const CRV_SerialPortInfo& port);
