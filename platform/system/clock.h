#pragma once

#include <chrono>

// The time that waits and polls go by. Whoever waits is handed one, so that a test can let
// minutes pass at once.
class Clock {
public:
    using Time = std::chrono::steady_clock::time_point;
    using Duration = std::chrono::steady_clock::duration;

    virtual ~Clock() = default;

    [[nodiscard]] virtual Time Now() = 0;
    virtual void Sleep(Duration duration) = 0;
    // Waits until the open file can be read from or written to, for so long at most. True also
    // when it has failed or its other end is gone: the next call on it then tells.
    [[nodiscard]] virtual bool WaitReadable(int file, Duration duration) = 0;
    [[nodiscard]] virtual bool WaitWritable(int file, Duration duration) = 0;
};

// The real time.
[[nodiscard]] Clock& SystemClock();
