#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <QSocketNotifier>
#include <QStandardPaths>
#include <cerrno>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/messages.h"
#include "platform/windows/window_record.h"

// Requests of other processes come through a socket in the user's own runtime folder. Both sides
// make sure that the other belongs to the same user.

namespace {

constexpr std::uint32_t kLongestRequest = 1 << 20;
constexpr int kPatienceSeconds = 5;
constexpr int kAnswerSeconds = 60;  // the other program may have much to do

struct RequestHead {
    std::uint64_t number = 0;
    std::uint32_t size = 0;
};

class Socket {
public:
    explicit Socket(int descriptor) : descriptor_(descriptor) {}
    ~Socket() {
        if (descriptor_ >= 0) close(descriptor_);
    }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    [[nodiscard]] int Descriptor() const { return descriptor_; }
    [[nodiscard]] bool IsOpen() const { return descriptor_ >= 0; }

    void LimitWaiting(int seconds) const {
        const timeval patience{seconds, 0};
        setsockopt(descriptor_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        setsockopt(descriptor_, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
    }

    [[nodiscard]] bool BelongsToUser() const {
        ucred peer{};
        socklen_t size = sizeof peer;
        return getsockopt(descriptor_, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 &&
               peer.uid == getuid();
    }

    [[nodiscard]] bool Read(void* data, std::size_t size) const {
        auto* place = static_cast<char*>(data);
        while (size > 0) {
            const ssize_t count = recv(descriptor_, place, size, 0);
            if (count <= 0) return false;
            place += count;
            size -= static_cast<std::size_t>(count);
        }
        return true;
    }

    [[nodiscard]] bool Write(const void* data, std::size_t size) const {
        const auto* place = static_cast<const char*>(data);
        while (size > 0) {
            const ssize_t count = send(descriptor_, place, size, MSG_NOSIGNAL);
            if (count <= 0) return false;
            place += count;
            size -= static_cast<std::size_t>(count);
        }
        return true;
    }

private:
    int descriptor_;
};

std::optional<sockaddr_un> AddressOf(const char* name) {
    const std::string path =
        QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation).toStdString() + "/" +
        name + ".socket";
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    if (path.size() >= sizeof address.sun_path) return std::nullopt;
    std::memcpy(address.sun_path, path.c_str(), path.size() + 1);
    return address;
}

int OpenSocket(int flags = 0) {
    return socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | flags, 0);
}

bool ConnectTo(const Socket& socket, const sockaddr_un& address) {
    return socket.IsOpen() &&
           connect(socket.Descriptor(), reinterpret_cast<const sockaddr*>(&address),
                   sizeof address) == 0;
}

void Answer(const Socket& caller, HWND window) {
    caller.LimitWaiting(kPatienceSeconds);
    RequestHead head;
    if (!caller.BelongsToUser() || !caller.Read(&head, sizeof head)) return;
    if (head.size > kLongestRequest) return;
    std::vector<char> data(head.size);
    if (!caller.Read(data.data(), data.size())) return;
    const COPYDATASTRUCT request{static_cast<std::uintptr_t>(head.number), head.size, data.data()};
    const std::int64_t result =
        SendMessageA(window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&request));
    static_cast<void>(caller.Write(&result, sizeof result));
}

}  // namespace

bool ListenForRequests(HWND window, const char* name) {
    const Window* record = FindWindowRecord(window);
    const auto address = AddressOf(name);
    if (!record || !record->widget || !address) return false;
    // Another program that answers under the name keeps it, even one that is stuck and has a full
    // queue of callers; a name left over is taken.
    if (ConnectTo(Socket(OpenSocket(SOCK_NONBLOCK)), *address) || errno == EAGAIN) return false;
    unlink(address->sun_path);
    auto listener = std::make_shared<Socket>(OpenSocket());
    if (!listener->IsOpen() ||
        bind(listener->Descriptor(), reinterpret_cast<const sockaddr*>(&*address),
             sizeof *address) != 0 ||
        chmod(address->sun_path, S_IRUSR | S_IWUSR) != 0 ||
        listen(listener->Descriptor(), 4) != 0) {
        return false;
    }
    auto notifier = std::make_unique<QSocketNotifier>(listener->Descriptor(), QSocketNotifier::Read,
                                                      record->widget);
    QObject::connect(notifier.get(), &QSocketNotifier::activated, [listener, window] {
        const Socket caller(accept4(listener->Descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
        if (caller.IsOpen()) Answer(caller, window);
    });
    notifier.release();  // ends with the window's widget
    return true;
}

bool SendRequest(const char* name, const COPYDATASTRUCT& request, LRESULT* result) {
    const auto address = AddressOf(name);
    const Socket socket(OpenSocket());
    socket.LimitWaiting(kAnswerSeconds);
    if (!address || request.cbData > kLongestRequest || !ConnectTo(socket, *address)) return false;
    const RequestHead head{request.dwData, request.cbData};
    std::int64_t answer = 0;
    if (!socket.BelongsToUser() || !socket.Write(&head, sizeof head) ||
        !socket.Write(request.lpData, request.cbData) || !socket.Read(&answer, sizeof answer)) {
        return false;
    }
    if (result) *result = static_cast<LRESULT>(answer);
    return true;
}
