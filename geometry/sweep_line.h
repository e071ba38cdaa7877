#pragma once

#include <cstdint>
#include <vector>

__extension__ using WideInteger = __int128;

// A place between grid points, exactly: (x / scale, y / scale) in grid steps.
struct ExactPlace {
    WideInteger x = 0;
    WideInteger y = 0;
    std::int64_t scale = 1;

    // The nearest grid point, halves going up.
    [[nodiscard]] std::int64_t GridX() const { return Rounded(x); }
    [[nodiscard]] std::int64_t GridY() const { return Rounded(y); }

private:
    [[nodiscard]] std::int64_t Rounded(WideInteger value) const;
};

// The order of the sweep: by y, then x. Below 0 when a comes first, 0 for the same place.
[[nodiscard]] int CompareInSweep(const ExactPlace& a, const ExactPlace& b);

// A crossing that the sweep expects between two edges that are neighbours on its line.
struct SweepEvent {
    int leftNode = -1;
    int rightNode = -1;
    ExactPlace at;
    int heapIndex = -1;
};

// The expected crossings, the first in the order of the sweep (by y, then x) in front.
class SweepEventQueue {
public:
    // Answers the event's slot, which stays its own until it is removed.
    int Add(int left_node, int right_node, const ExactPlace& at);
    void Remove(int event);
    [[nodiscard]] int First() const { return heap_.empty() ? -1 : heap_.front(); }
    [[nodiscard]] const SweepEvent& operator[](int event) const { return events_[event]; }

private:
    [[nodiscard]] bool Before(int a, int b) const;
    void Place(int heap_index, int event);
    void MoveUp(int heap_index);
    void MoveDown(int heap_index);

    std::vector<SweepEvent> events_;
    std::vector<int> free_;
    std::vector<int> heap_;
};

// The edges that cross the sweep line, from left to right: a balanced tree whose nodes are also
// chained to their neighbours. What a node stands for can change without moving it.
class SweepLine {
public:
    struct Node {
        int edge = -1;
        int left = -1;
        int right = -1;
        int leftEvent = -1;
        int rightEvent = -1;
        int leftChild = -1;
        int rightChild = -1;
        int parent = -1;
        int height = 1;
    };

    [[nodiscard]] int root() const { return root_; }
    [[nodiscard]] Node& operator[](int node) { return nodes_[node]; }
    [[nodiscard]] const Node& operator[](int node) const { return nodes_[node]; }

    // Puts an edge directly right of the given node, or leftmost when that is -1.
    int InsertAfter(int node, int edge);
    void Remove(int node);

private:
    using Child = int Node::*;

    [[nodiscard]] int HeightOf(int node) const { return node < 0 ? 0 : nodes_[node].height; }
    void ReplaceChild(int parent, int old_child, int new_child);
    void UpdateHeight(int node);
    // Puts the child of one side above the node, and tells which it is.
    int Raise(int node, Child side, Child other);
    // Shortens the side that has grown too high.
    int Relieve(int node, Child heavy, Child light);
    void Rebalance(int node);

    std::vector<Node> nodes_;
    std::vector<int> free_;
    int root_ = -1;
    int leftmost_ = -1;
};
