#pragma once

#include <cstddef>
#include <numeric>
#include <vector>

#include "foundation/at.h"

// Things with numbers from 0 on, each in a set of its own until sets are joined.
class DisjointSets {
public:
    explicit DisjointSets(std::size_t count) : next_(count) {
        std::iota(next_.begin(), next_.end(), 0);
    }

    // One of the things in the same set, which stands for it.
    [[nodiscard]] int Of(int thing) {
        while (next_[At(thing)] != thing) {
            int& next = next_[At(thing)];
            thing = next = next_[At(next)];
        }
        return thing;
    }
    // What stands for b then stands for both.
    void Join(int a, int b) { next_[At(Of(a))] = Of(b); }

private:
    std::vector<int> next_;
};
