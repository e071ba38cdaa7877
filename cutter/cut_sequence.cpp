#include "cutter/cut_sequence.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <numeric>
#include <utility>

#include "foundation/at.h"

CutSequence::CutSequence(std::size_t count) : paths_(count) {
    std::iota(paths_.begin(), paths_.end(), 0);
}

std::vector<int> CutSequence::GetPlaces() const {
    std::vector<int> places(paths_.size());
    for (int i = 0; i < static_cast<int>(paths_.size()); ++i) places[At(paths_[At(i)])] = i;
    return places;
}

void CutSequence::Move(Earlier earlier) {
    const std::vector<int> places = GetPlaces();
    std::vector<int> moved;
    moved.reserve(paths_.size());
    enum class State : char { Waits, WaitsForEarlier, Done };
    std::vector<State> states(paths_.size());
    std::vector<int> waiting;
    for (const int next : paths_) {
        waiting.push_back(next);
        while (!waiting.empty()) {
            const int path = waiting.back();
            State& state = states[At(path)];
            if (state == State::Waits) {
                state = State::WaitsForEarlier;
                std::vector<int>& first = earlier[At(path)];  // of them the first has to be on top
                std::ranges::sort(first, std::greater(), [&](int i) { return places[At(i)]; });
                std::ranges::copy(first, std::back_inserter(waiting));
                continue;
            }
            waiting.pop_back();
            if (std::exchange(state, State::Done) != State::Done) moved.push_back(path);
        }
    }
    paths_ = std::move(moved);
}
