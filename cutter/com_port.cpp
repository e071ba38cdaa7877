#include "cutter/com_port.h"

#include <algorithm>

#include "platform/system/ascii.h"
#include "platform/system/device_tree.h"

namespace {

template <class Entry>
auto FindById(const std::vector<Entry>& entries, int vendorId, int productId) {
    return std::ranges::find_if(entries, [&](const Entry& entry) {
        return entry.vendorId == vendorId && entry.productId == productId;
    });
}

SerialLine LineOf(const CRV_SerialParams& params) {
    SerialLine line;
    line.baudRate = params.baudRate;
    line.dataBits = params.dataBits;
    line.xonXoff = params.flowControl == 3;
    line.xonChar = params.xonChar;
    line.xoffChar = params.xoffChar;
    return line;
}

}  // namespace

bool CRV_FileDevice::OpenLine(const std::string& path, const SerialLine& line) {
    if (path.empty() || !file_.Open(path)) return false;
    if (file_.Configure(line)) return true;
    file_.Close();
    return false;
}

bool CRV_FtdiDeviceIO::Find(int vendorId, int productId, std::string_view) {
    port_ = {};
    const std::vector<SerialPortEntry> ports = FindSerialPorts();
    const auto found = FindById(ports, vendorId, productId);
    if (found == ports.end()) return false;
    port_ = {found->number, "", found->instanceId};
    return true;
}

bool CRV_FtdiDeviceIO::FindByDescription(std::string_view text) {
    port_ = {};
    for (const SerialPortEntry& port : FindSerialPorts()) {
        if (AsciiLower(port.description).find(text) == std::string::npos) continue;
        port_ = {port.number, "", port.description};
        return true;
    }
    return false;
}

SerialPortList CRV_FtdiDeviceIO::ListComPorts() {
    SerialPortList list;
    for (const SerialPortEntry& port : FindSerialPorts()) {
        SerialPortListAdd(list, {port.number, "", port.description});
    }
    return list;
}

bool CRV_FtdiDeviceIO::OpenChannel(const CRV_SerialParams& params) {
    SerialLine line = LineOf(params);
    if (line_.baudRate) line.baudRate = *line_.baudRate;
    if (line_.rtsCts) {
        line.dataBits = 8;
        line.xonXoff = false;
        line.rtsCts = true;
    }
    return OpenLine(SerialPortPath(port_.number), line);
}

bool CRV_BSDSerialPort::Find(int vendorId, int productId, std::string_view) {
    const std::vector<SerialPortEntry> ports = FindSerialPorts();
    const auto found = FindById(ports, vendorId, productId);
    foundPort_ = found != ports.end() ? found->number : 0;
    return foundPort_ > 0;
}

bool CRV_BSDSerialPort::OpenChannel(const CRV_SerialParams& params) {
    SerialLine line;
    line.baudRate = params.baudRate;
    line.dataBits = params.dataBits;
    return OpenLine(SerialPortPath(foundPort_), line);
}

bool CRV_VexoDevice_HpglPrinter::Find(int vendorId, int productId, std::string_view) {
    const std::vector<UsbPrinterEntry> printers = FindUsbPrinters();
    const auto found = FindById(printers, vendorId, productId);
    path_ = found != printers.end() ? found->path : "";
    return !path_.empty();
}

bool CRV_VexoDevice_HpglPrinter::OpenChannel(const CRV_SerialParams&) {
    return OpenLine(path_, SerialLine());
}
