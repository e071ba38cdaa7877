#pragma once

#include <sys/resource.h>

#include <new>
#include <stdexcept>

// As long as it lives, the program gets no more memory than is free now. Asking for more fails
// then, where the system would end the program.
class MemoryLimit {
public:
    MemoryLimit();
    ~MemoryLimit();
    MemoryLimit(const MemoryLimit&) = delete;
    MemoryLimit& operator=(const MemoryLimit&) = delete;

private:
    rlimit before_{};
};

// What every way in does with a file from outside: a reader that runs out of memory gives nothing,
// like one that can't understand the file, and its caller tells the user.
template <class Read>
[[nodiscard]] auto ReadWithinMemory(Read&& read) -> decltype(read()) {
    const MemoryLimit limit;
    try {
        return read();
    } catch (const std::bad_alloc&) {
    } catch (const std::length_error&) {
    }
    return {};
}
