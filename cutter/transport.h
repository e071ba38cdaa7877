#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "cutter/com_port.h"
#include "cutter/ftdi_driver.h"

enum class ConnectionKind {
    ComPort,         // a serial port with the numbers
    ComDescription,  // any serial port that calls itself "USB Serial Port"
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
    bool usesChosenPort = true;  // a port that the user has set goes before the search
    std::span<const ConnectionStep> steps;
};

// How the machines of a brand are connected.
struct CutterConnection {
    std::span<const ConnectionSearch> searches = {};  // the first one that fits the model counts
    ComPortLine comLine = {};
    std::optional<unsigned> driverBaudRate = {};  // else the speed of the settings
    bool driverXonXoff = false;
    std::optional<unsigned> usbSerialBaudRate = {};  // else the speed of the settings
};

extern const CutterConnection kBlackCatConnection;  // Silver Bullet, too
extern const CutterConnection kPazzlesConnection;
extern const CutterConnection kRamtinConnection;
extern const CutterConnection kUSCutterConnection;
extern const CutterConnection kVinylExpressConnection;
extern const CutterConnection kGazelleConnection;
extern const CutterConnection kRolandConnection;
extern const CutterConnection kHpglConnection;

// The way from a cutter to its machine: finds it, and carries the bytes to and fro.
class CRV_VexoUsb_Base {
public:
    explicit CRV_VexoUsb_Base(const CutterConnection& connection, Clock& clock = SystemClock())
        : connection_(connection), clock_(clock) {}
    CRV_VexoUsb_Base(const CRV_VexoUsb_Base&) = delete;
    CRV_VexoUsb_Base& operator=(const CRV_VexoUsb_Base&) = delete;

    // Takes the port that the user has set, or else looks for the machine; `model` is the cutter's
    // own number of its model. False when no machine is there; a port that was set is only tried
    // by Open.
    [[nodiscard]] bool SelectDevice(const CRV_SerialPortInfo& port, int model = 0);
    // Takes the first machine that one of the steps finds.
    [[nodiscard]] bool Search(std::span<const ConnectionStep> steps);
    [[nodiscard]] bool IsSelected() const { return device_ != nullptr; }

    [[nodiscard]] bool Open(const CRV_SerialParams& params);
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

protected:
    // False when the user has set none.
    [[nodiscard]] bool SelectPort(const CRV_SerialPortInfo& port);
    void SetDriverBaudRate(unsigned baudRate) { connection_.driverBaudRate = baudRate; }

private:
    [[nodiscard]] std::unique_ptr<CRV_Device> MakeDevice(ConnectionKind kind) const;

    CutterConnection connection_;
    Clock& clock_;
    std::unique_ptr<CRV_Device> device_;
    const std::atomic<bool>* cancelled_ = nullptr;
};

enum class UsbConnectKind { Serial = 0, Printer = 1, UsbSerial = 2 };

// What a plain HPGL machine is looked for as.
struct CRV_UsbConnectParams {
    UsbConnectKind kind = UsbConnectKind::Serial;
    unsigned baudRate = 9600;
    int vendorId = 0x0403;
    int productId = 0x6001;
};

// The way to a plain HPGL machine.
class CRV_VexoUsb_Hpgl : public CRV_VexoUsb_Base {
public:
    explicit CRV_VexoUsb_Hpgl(Clock& clock = SystemClock())
        : CRV_VexoUsb_Base(kHpglConnection, clock) {}

    // Looks for a machine of the given kind first, then for one on a serial port.
    [[nodiscard]] bool Connect(const CRV_UsbConnectParams& params, const CRV_SerialPortInfo& port);
};
