#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>
#include <vector>

#include "foundation/at.h"
#include "foundation/point.h"

// Edges may touch.
[[nodiscard]] inline bool BoundsInsideBounds(const CRV_Bounds& inner, const CRV_Bounds& outer) {
    return outer.min_x <= inner.min_x && outer.max_x >= inner.max_x && outer.min_y <= inner.min_y &&
           outer.max_y >= inner.max_y;
}

[[nodiscard]] inline bool BoundsTouchBounds(const CRV_Bounds& a, const CRV_Bounds& b) {
    return a.min_x <= b.max_x && b.min_x <= a.max_x && a.min_y <= b.max_y && b.min_y <= a.max_y;
}

[[nodiscard]] inline CRV_Bounds BoundsGrown(const CRV_Bounds& box, double margin) {
    return {box.min_x - margin, box.min_y - margin, box.max_x + margin, box.max_y + margin};
}

// Boxes on the mat, found by where they lie. Numbers are places in the list that it was made from,
// which must outlive it. Several threads may search at once.
class BoxIndex {
public:
    explicit BoxIndex(std::span<const CRV_Bounds> boxes);

    void Remove(int number);

    // Those that lie around the box, those within it, and those that have anything in common with
    // it; edges may touch. In no certain order.
    template <class Visit>
    void ForEachAround(const CRV_Bounds& box, Visit&& visit) const {
        Walk([&](const CRV_Bounds& other) { return BoundsInsideBounds(box, other); },
             [&](int number) {
                 if (BoundsInsideBounds(box, boxes_[At(number)])) visit(number);
             });
    }
    template <class Visit>
    void ForEachWithin(const CRV_Bounds& box, Visit&& visit) const {
        Walk([&](const CRV_Bounds& other) { return BoundsTouchBounds(box, other); },
             [&](int number) {
                 if (BoundsInsideBounds(boxes_[At(number)], box)) visit(number);
             });
    }
    template <class Visit>
    void ForEachTouching(const CRV_Bounds& box, Visit&& visit) const {
        Walk([&](const CRV_Bounds& other) { return BoundsTouchBounds(box, other); },
             [&](int number) {
                 if (BoundsTouchBounds(boxes_[At(number)], box)) visit(number);
             });
    }

    // The one of the least distance(box), the first of equal ones in the list; -1 when none is
    // left. No distance may be less than the gap between the boxes.
    template <class Distance>
    [[nodiscard]] int FindNearest(const CRV_Bounds& from, Distance&& distance) const {
        int nearest = -1;
        double least = std::numeric_limits<double>::infinity();
        Nodes waiting;
        while (waiting.count > 0) {
            const Node& node = nodes_[At(waiting.Take())];
            if (node.left == 0 || Gap(from, node.box) > least) continue;
            if (node.second != 0) {
                const int first = static_cast<int>(&node - nodes_.data()) + 1;
                const bool swap =
                    Gap(from, nodes_[At(first)].box) > Gap(from, nodes_[At(node.second)].box);
                waiting.Add(swap ? first : node.second);
                waiting.Add(swap ? node.second : first);
                continue;
            }
            for (int i = node.begin; i < node.end; ++i) {
                const int number = numbers_[At(i)];
                if (removed_[At(number)]) continue;
                const double length = distance(boxes_[At(number)]);
                if (length < least || (length == least && number < nearest)) {
                    least = length;
                    nearest = number;
                }
            }
        }
        return nearest;
    }

private:
    // The first half of a node's boxes follows right behind it.
    struct Node {
        CRV_Bounds box;
        int begin = 0, end = 0;
        int second = 0;  // the node of the other half; none when there are few
        int parent = -1;
        int left = 0;  // not removed yet
    };

    // Those that a search has yet to enter; at first the one of all boxes. Halves of halves are
    // never deeper than a number has bits.
    struct Nodes {
        std::array<int, 32> numbers{};
        int count = 1;

        void Add(int node) { numbers[At(count++)] = node; }
        int Take() { return numbers[At(--count)]; }
    };

    static double Gap(const CRV_Bounds& a, const CRV_Bounds& b) {
        const double dx = std::max({0.0, a.min_x - b.max_x, b.min_x - a.max_x});
        const double dy = std::max({0.0, a.min_y - b.max_y, b.min_y - a.max_y});
        return std::sqrt(dx * dx + dy * dy);
    }

    template <class Enter, class Visit>
    void Walk(Enter&& enter, Visit&& visit) const {
        Nodes waiting;
        while (waiting.count > 0) {
            const Node& node = nodes_[At(waiting.Take())];
            if (node.left == 0 || !enter(node.box)) continue;
            if (node.second != 0) {
                waiting.Add(node.second);
                waiting.Add(static_cast<int>(&node - nodes_.data()) + 1);
                continue;
            }
            for (int i = node.begin; i < node.end; ++i) {
                const int number = numbers_[At(i)];
                if (!removed_[At(number)]) visit(number);
            }
        }
    }

    int Build(int begin, int end, int parent);

    std::span<const CRV_Bounds> boxes_;
    std::vector<Node> nodes_;
    std::vector<int> numbers_;  // of the boxes, node by node
    std::vector<int> leaves_;   // the node of each box
    std::vector<char> removed_;
};
