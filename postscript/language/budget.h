#pragma once

#include <cstddef>

// No string, array or stack holds more.
inline constexpr std::size_t kPsMostElements = 1'000'000;

// Characters that cost as much to copy as one object to run.
inline constexpr std::size_t kTextPerStep = 16;

// Among very many names or entries a new one takes as long as so many objects, and finding one
// takes a step more for each so many of them.
inline constexpr std::size_t kNewEntrySteps = 100;
inline constexpr std::size_t kEntriesPerStep = std::size_t{1} << 15;

// The work and the memory that one program may use, so that no file holds the window for long.
// Once either is used up, the run is over.
class PsBudget {
public:
    static constexpr std::size_t kMostSteps = 300'000'000;

    explicit PsBudget(std::size_t steps) : steps_(steps) {}

    void Work(std::size_t steps) { steps_ -= steps < steps_ ? steps : steps_; }
    void Take(std::size_t bytes) {
        bytes_ += bytes;
        if (bytes_ > kMostBytes) steps_ = 0;
    }
    void GiveBack(std::size_t bytes) { bytes_ -= bytes; }
    [[nodiscard]] bool Spent() const { return steps_ == 0; }

private:
    // Half a million shapes, each with as many nodes as a round one.
    static constexpr std::size_t kMostBytes = 1'400'000'000;

    std::size_t steps_;
    std::size_t bytes_ = 0;
};
