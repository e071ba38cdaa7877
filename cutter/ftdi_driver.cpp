#include "cutter/ftdi_driver.h"

#include <algorithm>

#include "platform/system/ascii.h"

namespace {

constexpr const char* kLibraryName = "libftd2xx.so";
constexpr std::uint32_t kTimeoutMs = 200;
constexpr std::uint16_t kXonXoff = 0x0400;
constexpr std::uint32_t kMostDevices = 1000;

// Loading and unloading the library for each connection would reset chips that others use.
std::shared_ptr<SharedLibrary> TheLibrary() {
    static const auto library = std::make_shared<SharedLibrary>();
    return library;
}

template <class Call>
bool Resolve(const SharedLibrary& library, const char* name, Call& call) {
    call = reinterpret_cast<Call>(library.Find(name));
    return call != nullptr;
}

bool ResolveAll(const SharedLibrary& library, FtdiCalls& calls) {
    calls = {};
    const bool complete =
        Resolve(library, "FT_ListDevices", calls.ListDevices) &&
        Resolve(library, "FT_CreateDeviceInfoList", calls.CreateDeviceInfoList) &&
        Resolve(library, "FT_GetDeviceInfoList", calls.GetDeviceInfoList) &&
        Resolve(library, "FT_GetLibraryVersion", calls.GetLibraryVersion) &&
        Resolve(library, "FT_Open", calls.Open) && Resolve(library, "FT_Close", calls.Close) &&
        Resolve(library, "FT_SetBaudRate", calls.SetBaudRate) &&
        Resolve(library, "FT_SetDivisor", calls.SetDivisor) &&
        Resolve(library, "FT_ResetDevice", calls.ResetDevice) &&
        Resolve(library, "FT_Purge", calls.Purge) && Resolve(library, "FT_ClrRts", calls.ClrRts) &&
        Resolve(library, "FT_ClrDtr", calls.ClrDtr) &&
        Resolve(library, "FT_SetTimeouts", calls.SetTimeouts) &&
        Resolve(library, "FT_SetDataCharacteristics", calls.SetDataCharacteristics) &&
        Resolve(library, "FT_SetFlowControl", calls.SetFlowControl) &&
        Resolve(library, "FT_Write", calls.Write) && Resolve(library, "FT_Read", calls.Read) &&
        Resolve(library, "FT_GetStatus", calls.GetStatus) &&
        Resolve(library, "FT_SetEventNotification", calls.SetEventNotification);
    if (!complete) return false;
    Resolve(library, "FT_GetDriverVersion", calls.GetDriverVersion);
    Resolve(library, "FT_GetDeviceInfo", calls.GetDeviceInfo);
    Resolve(library, "FT_GetDeviceInfoDetail", calls.GetDeviceInfoDetail);
    Resolve(library, "FT_GetComPortNumber", calls.GetComPortNumber);
    return true;
}

bool HasDescription(const FtdiDeviceNode& node, std::string_view description) {
    const auto end = std::ranges::find(node.description, '\0');
    return AsciiLower(std::string_view(node.description.begin(), end)) == AsciiLower(description);
}

}  // namespace

CRV_FtdiDll::CRV_FtdiDll(Clock& clock) : CRV_FtdiDll(TheLibrary(), clock) {}

CRV_FtdiDll::CRV_FtdiDll(std::shared_ptr<SharedLibrary> library, Clock& clock)
    : CRV_Device(clock), library_(std::move(library)) {}

CRV_FtdiDll::~CRV_FtdiDll() {
    CRV_FtdiDll::CloseChannel();
}

bool CRV_FtdiDll::LoadDriver() {
    if (!loaded_) loaded_ = library_->Load(kLibraryName) && ResolveAll(*library_, calls_);
    return loaded_;
}

std::vector<FtdiDeviceNode> CRV_FtdiDll::ListDevices() const {
    std::uint32_t count = 0;
    if (!loaded_ || calls_.CreateDeviceInfoList(&count) != 0 || count > kMostDevices) return {};
    const std::uint32_t room = count + 1;
    std::vector<FtdiDeviceNode> nodes(room);
    if (calls_.GetDeviceInfoList(nodes.data(), &count) != 0) return {};
    nodes.resize(std::min(count, room));
    return nodes;
}

bool CRV_FtdiDll::Find(int vendorId, int productId, std::string_view description) {
    const auto id = static_cast<std::uint32_t>(vendorId << 16 | productId);
    const std::vector<FtdiDeviceNode> nodes = ListDevices();
    const auto found = std::ranges::find(nodes, id, &FtdiDeviceNode::id);
    const bool fits =
        found != nodes.end() && (description.empty() || HasDescription(*found, description));
    deviceIndex_ = fits ? static_cast<int>(found - nodes.begin()) : -1;
    return fits;
}

bool CRV_FtdiDll::SetUpLine(std::uint32_t baudRate) const {
    if (calls_.SetBaudRate(device_, baudRate) != 0) return false;
    const FtdiCalls::Status status = line_.xonXoff
                                         ? calls_.SetFlowControl(device_, kXonXoff, 17, 19)
                                         : calls_.SetDataCharacteristics(device_, 8, 0, 0);
    return status == 0 && calls_.SetTimeouts(device_, kTimeoutMs, kTimeoutMs) == 0;
}

bool CRV_FtdiDll::OpenChannel(const CRV_SerialParams& params) {
    if (!loaded_ || deviceIndex_ < 0 || calls_.Open(deviceIndex_, &device_) != 0) {
        device_ = nullptr;
        return false;
    }
    if (SetUpLine(line_.baudRate.value_or(params.baudRate))) return true;
    CloseChannel();
    return false;
}

void CRV_FtdiDll::CloseChannel() {
    if (device_ != nullptr) calls_.Close(device_);
    device_ = nullptr;
}

std::optional<std::size_t> CRV_FtdiDll::WriteSome(std::span<const std::uint8_t> bytes) {
    std::uint32_t written = 0;
    // The library takes the bytes as if it might change them.
    std::vector<std::uint8_t> copy(bytes.begin(), bytes.end());
    const auto count = static_cast<std::uint32_t>(copy.size());
    if (calls_.Write(device_, copy.data(), count, &written) != 0) return std::nullopt;
    return std::min(written, count);
}

std::optional<std::size_t> CRV_FtdiDll::ReadSome(std::span<std::uint8_t> buffer) {
    std::uint32_t received = 0;
    std::uint32_t waiting = 0;
    std::uint32_t events = 0;
    if (calls_.GetStatus(device_, &received, &waiting, &events) != 0) return std::nullopt;
    const auto count = static_cast<std::uint32_t>(std::min<std::size_t>(received, buffer.size()));
    std::uint32_t read = 0;
    if (count > 0 && calls_.Read(device_, buffer.data(), count, &read) != 0) return std::nullopt;
    return std::min(read, count);
}

std::optional<std::size_t> CRV_FtdiDll::OutputWaiting() {
    std::uint32_t received = 0;
    std::uint32_t waiting = 0;
    std::uint32_t events = 0;
    if (calls_.GetStatus(device_, &received, &waiting, &events) != 0) return std::nullopt;
    return waiting;
}

void CRV_FtdiDll::WaitWritable(Clock::Duration duration) {
    GetClock().Sleep(duration);
}

void CRV_FtdiDll::WaitReadable(Clock::Duration duration) {
    GetClock().Sleep(std::min<Clock::Duration>(duration, std::chrono::milliseconds(10)));
}
