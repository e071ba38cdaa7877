#include "cutter/serial_port.h"

#include <algorithm>
#include <utility>

bool SerialPortListAdd(SerialPortList& list, CRV_SerialPortInfo port) {
    if (SerialPortListFind(list, port.number) != nullptr) return false;
    list.push_back(std::move(port));
    return true;
}

const CRV_SerialPortInfo* SerialPortListFind(const SerialPortList& list, std::int32_t number) {
    const auto found = std::ranges::find(list, number, &CRV_SerialPortInfo::number);
    return found != list.end() ? &*found : nullptr;
}

std::string SerialPortCaption(const CRV_SerialPortInfo& port) {
    const std::string name = "COM" + std::to_string(port.number);
    return port.description.empty() ? name : name + " (" + port.description + ")";
}
