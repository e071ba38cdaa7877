#include "cutter/transport.h"

#include <algorithm>
#include <array>

#include "platform/system/ascii.h"

namespace {

using enum ConnectionKind;

constexpr std::string_view kPortDescription = "usb serial port";

constexpr std::array kBlackCatSteps = {
    ConnectionStep{ComPort, 0x0403, 0x6001}, ConnectionStep{ComPort, 0x1A86, 0x5523},
    ConnectionStep{ComDescription},          ConnectionStep{Driver, 0x0403, 0x6001},
    ConnectionStep{Driver, 0x1A86, 0x5523},
};
constexpr std::array kPazzlesSteps = {
    ConnectionStep{ComPort, 0x0403, 0x6001},
    ConnectionStep{Driver, 0x0403, 0x6001, "Creative Cutter Inspiration"},
};
constexpr std::array kBridgeSteps = {
    ConnectionStep{ComPort, 0x0403, 0x6001}, ConnectionStep{ComPort, 0x7447, 0x5419},
    ConnectionStep{ComDescription},          ConnectionStep{Driver, 0x0403, 0x6001},
    ConnectionStep{Driver, 0x7447, 0x5419},
};
constexpr std::array kUSCutterMhSteps = {
    ConnectionStep{Printer, 0x7447, 0x5419}, ConnectionStep{ComPort, 0x0403, 0x6001},
    ConnectionStep{ComPort, 0x7447, 0x5419}, ConnectionStep{ComDescription},
    ConnectionStep{Driver, 0x0403, 0x6001},  ConnectionStep{Driver, 0x7447, 0x5419},
};
constexpr std::array kUSCutterZenCutSteps = {
    ConnectionStep{Printer, 0x0F0B, 0x002F}, ConnectionStep{Printer, 0x0F0B, 0x0030},
    ConnectionStep{Printer, 0x7447, 0x5419}, ConnectionStep{ComPort, 0x0403, 0x6001},
    ConnectionStep{ComPort, 0x7447, 0x5419}, ConnectionStep{ComDescription},
    ConnectionStep{Driver, 0x0403, 0x6001},  ConnectionStep{Driver, 0x7447, 0x5419},
};
constexpr std::array kUSCutterTcSteps = {ConnectionStep{UsbSerial, 0x04D8, 0x000A}};
constexpr std::array kVinylExpressUsbSteps = {
    ConnectionStep{Printer, 0x0B4D, 0x1112},
    ConnectionStep{Printer, 0x0B4D, 0x1113},
};
constexpr std::array kGazelleSteps = {ConnectionStep{Printer, 0x4348, 0x5584}};
constexpr std::array kRolandSteps = {ConnectionStep{Printer, 0x0B75, 0x017D}};

constexpr std::array kBlackCatSearches = {ConnectionSearch{kAnyModel, true, kBlackCatSteps}};
constexpr std::array kPazzlesSearches = {ConnectionSearch{kAnyModel, true, kPazzlesSteps}};
constexpr std::array kBridgeSearches = {ConnectionSearch{kAnyModel, true, kBridgeSteps}};
constexpr std::array kUSCutterSearches = {
    ConnectionSearch{3, true, kUSCutterMhSteps},
    ConnectionSearch{6, true, kUSCutterTcSteps},
    ConnectionSearch{7, true, kUSCutterZenCutSteps},
    ConnectionSearch{kAnyModel, true, kBridgeSteps},
};
constexpr std::array kVinylExpressSearches = {
    ConnectionSearch{2, false, kVinylExpressUsbSteps},
    ConnectionSearch{kAnyModel, true, kBridgeSteps},
};
constexpr std::array kGazelleSearches = {ConnectionSearch{kAnyModel, false, kGazelleSteps}};
constexpr std::array kRolandSearches = {ConnectionSearch{kAnyModel, false, kRolandSteps}};

}  // namespace

constinit const CutterConnection kBlackCatConnection{kBlackCatSearches, kBlackCatLine, 38400};
constinit const CutterConnection kPazzlesConnection{kPazzlesSearches, kPazzlesLine, 57600, true};
constinit const CutterConnection kRamtinConnection{kBridgeSearches, kUSCutterLine, 9600};
constinit const CutterConnection kUSCutterConnection{kUSCutterSearches, kUSCutterLine, 9600};
constinit const CutterConnection kVinylExpressConnection{kVinylExpressSearches, kVinylExpressLine};
constinit const CutterConnection kGazelleConnection{kGazelleSearches, kSettingsLine};
constinit const CutterConnection kRolandConnection{kRolandSearches, kSettingsLine};
constinit const CutterConnection kHpglConnection{{}, kSettingsLine, 9600, false, 38400};

std::unique_ptr<CRV_Device> CRV_VexoUsb_Base::MakeDevice(ConnectionKind kind) const {
    switch (kind) {
        case Printer:
            return std::make_unique<CRV_VexoDevice_HpglPrinter>(clock_);
        case UsbSerial:
            return std::make_unique<CRV_BSDSerialPort>(connection_.usbSerialBaudRate, clock_);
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

bool CRV_VexoUsb_Base::Search(std::span<const ConnectionStep> steps) {
    Close();
    for (const ConnectionStep& step : steps) {
        std::unique_ptr<CRV_Device> device = MakeDevice(step.kind);
        if (!device) continue;
        const bool found =
            step.kind == ComDescription
                ? static_cast<CRV_FtdiDeviceIO&>(*device).FindByDescription(kPortDescription)
                : device->Find(step.vendorId, step.productId, step.description);
        if (!found) continue;
        device_ = std::move(device);
        device_->SetCancelFlag(cancelled_);
        return true;
    }
    return false;
}

bool CRV_VexoUsb_Base::SelectDevice(const CRV_SerialPortInfo& port, int model) {
    const auto search =
        std::ranges::find_if(connection_.searches, [model](const ConnectionSearch& entry) {
            return entry.model == model || entry.model == kAnyModel;
        });
    if (search == connection_.searches.end()) return false;
    return (search->usesChosenPort && SelectPort(port)) || Search(search->steps);
}

bool CRV_VexoUsb_Base::SelectPort(const CRV_SerialPortInfo& port) {
    if (port.number < 1) return false;
    Close();
    auto device = std::make_unique<CRV_FtdiDeviceIO>(connection_.comLine, clock_);
    device->SetPortInfo(port);
    device_ = std::move(device);
    device_->SetCancelFlag(cancelled_);
    return true;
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

bool CRV_VexoUsb_Hpgl::Connect(const CRV_UsbConnectParams& params, const CRV_SerialPortInfo& port) {
    SetDriverBaudRate(params.baudRate);
    const ConnectionStep machine{params.kind == UsbConnectKind::Printer ? Printer : UsbSerial,
                                 params.vendorId, params.productId};
    if (params.kind != UsbConnectKind::Serial && Search({&machine, 1})) return true;
    if (SelectPort(port)) return true;
    const std::array serialSteps = {
        ConnectionStep{ComPort, params.vendorId, params.productId},
        ConnectionStep{ComPort, 0x0403, 0x6001},
        ConnectionStep{ComDescription},
        ConnectionStep{Driver, 0x0403, 0x6001},
        ConnectionStep{Driver, params.vendorId, params.productId},
    };
    return Search(serialSteps);
}
