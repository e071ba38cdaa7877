#pragma once

#include <cstddef>
#include <vector>

// Paths by their numbers, in the order in which they are cut.
class CutSequence {
public:
    explicit CutSequence(std::size_t count);

    [[nodiscard]] const std::vector<int>& GetPaths() const { return paths_; }
    // Of each path.
    [[nodiscard]] std::vector<int> GetPlaces() const;

    // For each path, what shall come before it, in any order.
    using Earlier = std::vector<std::vector<int>>;
    // Whatever still comes behind a path that it shall come before moves, with what shall come
    // before it in turn, to just before that path. All others keep their order.
    void Move(Earlier earlier);

private:
    std::vector<int> paths_;
};
