#include "cutter/transport.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/system/ascii.h"

using enum ConnectionKind;

std::vector<ConnectionStep> WithBridges(std::vector<ConnectionStep> steps, int vendorId,
                                        int productId) {
    constexpr int kVendor = 0x0403, kProduct = 0x6001;
    const ConnectionStep bridges[] = {{ComPort, kVendor, kProduct},
                                      {ComPort, vendorId, productId},
                                      {ComDescription, 0, 0, "usb serial port"},
                                      {Driver, kVendor, kProduct},
                                      {Driver, vendorId, productId}};
    steps.insert(steps.end(), std::begin(bridges), std::end(bridges));
    return steps;
}

std::unique_ptr<CRV_Device> CRV_VexoUsb_Base::MakeDevice(ConnectionKind kind) const {
    switch (kind) {
        case Printer:
            return std::make_unique<CRV_VexoDevice_HpglPrinter>(clock_);
        case UsbSerial:
            return std::make_unique<CRV_BSDSerialPort>(clock_);
        case Driver: {
            auto driver = std::make_unique<CRV_FtdiDll>(clock_);
            if (!driver->LoadDriver()) return nullptr;
            driver->SetLine({connection_.driverBaudRate, connection_.driverXonXoff});
            return driver;
        }
        default:
            return std::make_unique<CRV_FtdiDeviceIO>(connection_.comLine, clock_);
    }
}

std::unique_ptr<CRV_Device> CRV_VexoUsb_Base::FindDevice(const ConnectionStep& step,
                                                         const CRV_SerialPortInfo& port) const {
    std::unique_ptr<CRV_Device> device = MakeDevice(step.kind);
    if (!device) return nullptr;
    bool found = false;
    if (step.kind == ChosenPort) {
        found = port.number > 0;
        static_cast<CRV_FtdiDeviceIO&>(*device).SetPortInfo(port);
    } else if (step.kind == ComDescription) {
        found = static_cast<CRV_FtdiDeviceIO&>(*device).FindByDescription(step.description);
    } else {
        found = device->Find(step.vendorId, step.productId, step.description);
    }
    return found ? std::move(device) : nullptr;
}

bool CRV_VexoUsb_Base::SelectDevice(const CRV_SerialPortInfo& port, int model) {
    Close();
    const auto search =
        std::ranges::find_if(connection_.searches, [model](const ConnectionSearch& entry) {
            return entry.model == model || entry.model == kAnyModel;
        });
    if (search == connection_.searches.end()) return false;
    for (const ConnectionStep& step : search->steps) {
        device_ = FindDevice(step, port);
        if (!device_) continue;
        device_->SetCancelFlag(cancelled_);
        productId_ = step.productId;
        return true;
    }
    return false;
}

bool CRV_VexoUsb_Base::Open(const CRV_SerialParams& params) {
    return device_ && device_->Open(params);
}

StreamResult CRV_VexoUsb_Base::Close() {
    const StreamResult result = device_ ? device_->Close() : StreamResult::Done;
    device_.reset();
    return result;
}

StreamResult CRV_VexoUsb_Base::Write(std::span<const std::uint8_t> bytes, std::size_t* written) {
    if (device_) return device_->Write(bytes, written);
    if (written != nullptr) *written = 0;
    return StreamResult::Failed;
}

StreamResult CRV_VexoUsb_Base::Write(std::string_view text, std::size_t* written) {
    return Write(AsBytes(text), written);
}

StreamResult CRV_VexoUsb_Base::WriteAfterCancel(std::span<const std::uint8_t> bytes) {
    return device_ ? device_->WriteAfterCancel(bytes) : StreamResult::Failed;
}

StreamResult CRV_VexoUsb_Base::WriteAfterCancel(std::string_view text) {
    return WriteAfterCancel(AsBytes(text));
}

StreamResult CRV_VexoUsb_Base::Read(std::span<std::uint8_t> buffer, std::size_t& read,
                                    Clock::Duration limit) {
    read = 0;
    return device_ ? device_->Read(buffer, read, limit) : StreamResult::Failed;
}

void CRV_VexoUsb_Base::SetCancelFlag(const std::atomic<bool>* cancelled) {
    cancelled_ = cancelled;
    if (device_) device_->SetCancelFlag(cancelled);
}
