#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "cutter/com_port.h"
#include "cutter/ftdi_driver.h"

enum class ConnectionKind {
    ChosenPort,      // the serial port that the user has set, whether it is there or not
    ComPort,         // a serial port with the numbers
    ComDescription,  // any serial port whose description contains the text, given in small letters
    Driver,          // a bridge with the numbers, through the chip maker's driver
    Printer,         // a USB printer with the numbers
    UsbSerial,       // a machine with the numbers that is a USB serial port itself
};

// One place where a machine may be found.
struct ConnectionStep {
    ConnectionKind kind = ConnectionKind::ComPort;
    int vendorId = 0;
    int productId = 0;
    std::string_view description = {};
};

inline constexpr int kAnyModel = -1;

// Where the machines of one model are looked for, in this order.
struct ConnectionSearch {
    int model = kAnyModel;
    std::vector<ConnectionStep> steps;
};

// The steps, and then those that look for a machine behind a bridge from the USB to a serial line:
// the most common one, or one with the numbers.
[[nodiscard]] std::vector<ConnectionStep> WithBridges(std::vector<ConnectionStep> steps,
                                                      int vendorId, int productId);

// How the machines of a brand are connected.
struct CutterConnection {
    std::vector<ConnectionSearch> searches = {};  // the first one that fits the model counts
    ComPortLine comLine = {};
    std::optional<unsigned> driverBaudRate = {};  // else the speed of the settings
    bool driverXonXoff = false;
};

// The way from a cutter to its machine: finds it, and carries the bytes to and fro.
class CRV_VexoUsb_Base {
public:
    // The connection must outlive it.
    explicit CRV_VexoUsb_Base(const CutterConnection& connection, Clock& clock = SystemClock())
        : connection_(connection), clock_(clock) {}
    CRV_VexoUsb_Base(const CRV_VexoUsb_Base&) = delete;
    CRV_VexoUsb_Base& operator=(const CRV_VexoUsb_Base&) = delete;

    // Looks for the machine; `port` is the one that the user has set, `model` the cutter's own
    // number of its model. False when no machine is there; a port that was set is only tried by
    // Open.
    [[nodiscard]] bool SelectDevice(const CRV_SerialPortInfo& port, int model = 0);

    [[nodiscard]] bool Open(const CRV_SerialParams& params);
    // The product number of the machine that was found by its numbers.
    [[nodiscard]] int GetProductId() const { return device_ ? productId_ : 0; }
    // Why Open has failed, where the system tells.
    [[nodiscard]] DeviceRefusal GetRefusal() const {
        return device_ ? device_->GetRefusal() : DeviceRefusal::None;
    }
    // Done only when all that was written has gone out. The next connection looks for the machine
    // anew.
    StreamResult Close();

    // All as CRV_Device has them; Failed when nothing is selected.
    [[nodiscard]] StreamResult Write(std::span<const std::uint8_t> bytes,
                                     std::size_t* written = nullptr);
    [[nodiscard]] StreamResult Write(std::string_view text, std::size_t* written = nullptr);
    [[nodiscard]] StreamResult WriteAfterCancel(std::span<const std::uint8_t> bytes);
    [[nodiscard]] StreamResult WriteAfterCancel(std::string_view text);
    [[nodiscard]] StreamResult Read(std::span<std::uint8_t> buffer, std::size_t& read,
                                    Clock::Duration limit);

    // The flag by which the user stops the job, for this connection and later ones; null for none.
    void SetCancelFlag(const std::atomic<bool>* cancelled);
    [[nodiscard]] Clock& GetClock() const { return clock_; }

private:
    // Null when the step finds no machine.
    [[nodiscard]] std::unique_ptr<CRV_Device> FindDevice(const ConnectionStep& step,
                                                         const CRV_SerialPortInfo& port) const;
    [[nodiscard]] std::unique_ptr<CRV_Device> MakeDevice(ConnectionKind kind) const;

    const CutterConnection& connection_;
    Clock& clock_;
    std::unique_ptr<CRV_Device> device_;
    int productId_ = 0;
    const std::atomic<bool>* cancelled_ = nullptr;
};
