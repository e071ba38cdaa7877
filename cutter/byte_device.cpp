#include "cutter/byte_device.h"

#include <algorithm>

namespace {

// Between two looks at Cancel.
constexpr Clock::Duration kSlice = std::chrono::milliseconds(50);
constexpr Clock::Duration kShortSlice = std::chrono::milliseconds(10);
constexpr std::size_t kPieceSize = 256;
// What the system may hold back of a job, so that Cancel doesn't come behind thousands of points.
constexpr std::size_t kLargestBacklog = 1024;

}  // namespace

bool CRV_Device::Open(const CRV_SerialParams& params) {
    if (open_) Close();
    if (!OpenChannel(params)) return false;
    readGap_ = std::chrono::milliseconds(params.readIntervalTimeout);
    accepted_ = gone_ = 0;
    broken_ = false;
    open_ = true;
    return true;
}

StreamResult CRV_Device::Close() {
    if (!open_) return StreamResult::Done;
    const StreamResult result = broken_ ? StreamResult::Failed : Drain();
    CloseChannel();
    open_ = false;
    return result;
}

StreamResult CRV_Device::CheckProgress() {
    const std::optional<std::size_t> waiting = OutputWaiting();
    if (!waiting) return StreamResult::Failed;
    const std::size_t gone = accepted_ - std::min(*waiting, accepted_);
    const Clock::Time now = clock_.Now();
    if (gone > gone_) {
        gone_ = gone;
        lastProgress_ = now;
    }
    // Without Cancel a user can only wait: the window stands still meanwhile.
    const bool patient = gone_ > 0 && cancelled_ != nullptr;
    const Clock::Duration limit = patient ? kNextByteLimit : kFirstByteLimit;
    return now - lastProgress_ < limit ? StreamResult::Done : StreamResult::Dead;
}

StreamResult CRV_Device::WriteAll(std::span<const std::uint8_t> bytes, std::size_t& written,
                                  bool stopOnCancel) {
    lastProgress_ = clock_.Now();
    while (written < bytes.size()) {
        if (stopOnCancel && IsCancelled()) return StreamResult::Cancelled;
        const std::optional<std::size_t> waiting = OutputWaiting();
        if (!waiting) return StreamResult::Failed;
        const bool mayWrite = *waiting <= kLargestBacklog;
        if (mayWrite) {
            const std::size_t size = std::min(kPieceSize, bytes.size() - written);
            const std::optional<std::size_t> taken = WriteSome(bytes.subspan(written, size));
            if (!taken) return StreamResult::Failed;
            written += *taken;
            accepted_ += *taken;
            if (*taken > 0) continue;
        }
        const StreamResult progress = CheckProgress();
        if (progress != StreamResult::Done) return progress;
        if (mayWrite) {
            WaitWritable(kSlice);
        } else {
            clock_.Sleep(kShortSlice);
        }
    }
    return StreamResult::Done;
}

StreamResult CRV_Device::Write(std::span<const std::uint8_t> bytes, std::size_t* written) {
    std::size_t count = 0;
    StreamResult result = StreamResult::Failed;
    if (open_ && !broken_) result = WriteAll(bytes, count, true);
    broken_ = broken_ || result == StreamResult::Dead || result == StreamResult::Failed;
    if (written != nullptr) *written = count;
    return result;
}

StreamResult CRV_Device::WriteAfterCancel(std::span<const std::uint8_t> bytes) {
    if (!open_ || broken_) return StreamResult::Failed;
    std::size_t count = 0;
    const StreamResult result = WriteAll(bytes, count, false);
    broken_ = result != StreamResult::Done;
    return result;
}

StreamResult CRV_Device::Drain() {
    lastProgress_ = clock_.Now();
    while (true) {
        const std::optional<std::size_t> waiting = OutputWaiting();
        if (!waiting) return StreamResult::Failed;
        if (*waiting == 0) return StreamResult::Done;
        const StreamResult progress = CheckProgress();
        if (progress != StreamResult::Done) return progress;
        clock_.Sleep(kShortSlice);
    }
}

StreamResult CRV_Device::Read(std::span<std::uint8_t> buffer, std::size_t& read,
                              Clock::Duration limit) {
    read = 0;
    if (!open_ || broken_) return StreamResult::Failed;
    Clock::Time end = clock_.Now() + limit;
    while (read < buffer.size()) {
        if (IsCancelled()) return StreamResult::Cancelled;
        const std::optional<std::size_t> count = ReadSome(buffer.subspan(read));
        if (!count) {
            broken_ = true;
            return StreamResult::Failed;
        }
        read += *count;
        const Clock::Time now = clock_.Now();
        if (*count > 0) {
            end = now + readGap_;
            continue;
        }
        if (now >= end) return read > 0 ? StreamResult::Done : StreamResult::Dead;
        WaitReadable(std::min<Clock::Duration>(kSlice, end - now));
    }
    return StreamResult::Done;
}
