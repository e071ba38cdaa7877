#pragma once

#include <chrono>
#include <cstddef>
#include <optional>
#include <string>
#include <vector>

// What another program may use up.
struct ChildLimits {
    std::chrono::milliseconds time;  // of the processor, and with nothing done at all
    std::size_t memory;              // bytes
    std::size_t output;              // bytes
};

// Runs a program of ours and gives all that it has written to its standard output. None when it
// can't be started, ends with an error or a crash, or passes a limit; then it is gone, too.
[[nodiscard]] std::optional<std::string> RunChildProgram(const std::string& program,
                                                         const std::vector<std::string>& arguments,
                                                         const ChildLimits& limits);
