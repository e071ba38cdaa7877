#include "geometry/sweep_line.h"

#include <algorithm>

std::int64_t ExactPlace::Rounded(WideInteger value) const {
    const WideInteger twice = 2 * value + scale;
    const WideInteger divisor = 2 * WideInteger{scale};
    const WideInteger quotient = twice / divisor;
    return static_cast<std::int64_t>(twice % divisor < 0 ? quotient - 1 : quotient);
}

int CompareInSweep(const ExactPlace& a, const ExactPlace& b) {
    const WideInteger ay = a.y * b.scale;
    const WideInteger by = b.y * a.scale;
    if (ay != by) return ay < by ? -1 : 1;
    const WideInteger ax = a.x * b.scale;
    const WideInteger bx = b.x * a.scale;
    return ax == bx ? 0 : (ax < bx ? -1 : 1);
}

int SweepEventQueue::Add(int left_node, int right_node, const ExactPlace& at) {
    int slot;
    if (free_.empty()) {
        slot = static_cast<int>(events_.size());
        events_.emplace_back();
    } else {
        slot = free_.back();
        free_.pop_back();
    }
    events_[slot] = {left_node, right_node, at, -1};
    heap_.push_back(slot);
    Place(static_cast<int>(heap_.size()) - 1, slot);
    MoveUp(events_[slot].heapIndex);
    return slot;
}

void SweepEventQueue::Remove(int event) {
    const int hole = events_[event].heapIndex;
    const int moved = heap_.back();
    heap_.pop_back();
    free_.push_back(event);
    if (moved == event) return;
    Place(hole, moved);
    MoveUp(hole);
    MoveDown(events_[moved].heapIndex);
}

bool SweepEventQueue::Before(int a, int b) const {
    return CompareInSweep(events_[a].at, events_[b].at) < 0;
}

void SweepEventQueue::Place(int heap_index, int event) {
    heap_[heap_index] = event;
    events_[event].heapIndex = heap_index;
}

void SweepEventQueue::MoveUp(int heap_index) {
    while (heap_index > 0) {
        const int parent = (heap_index - 1) / 2;
        if (!Before(heap_[heap_index], heap_[parent])) return;
        const int event = heap_[heap_index];
        Place(heap_index, heap_[parent]);
        Place(parent, event);
        heap_index = parent;
    }
}

void SweepEventQueue::MoveDown(int heap_index) {
    const int count = static_cast<int>(heap_.size());
    for (;;) {
        int first = heap_index;
        for (int child : {2 * heap_index + 1, 2 * heap_index + 2}) {
            if (child < count && Before(heap_[child], heap_[first])) first = child;
        }
        if (first == heap_index) return;
        const int event = heap_[heap_index];
        Place(heap_index, heap_[first]);
        Place(first, event);
        heap_index = first;
    }
}

int SweepLine::InsertAfter(int node, int edge) {
    int added;
    if (free_.empty()) {
        added = static_cast<int>(nodes_.size());
        nodes_.emplace_back();
    } else {
        added = free_.back();
        free_.pop_back();
    }
    const int right = node < 0 ? leftmost_ : nodes_[node].right;
    nodes_[added] = Node{};
    nodes_[added].edge = edge;
    nodes_[added].left = node;
    nodes_[added].right = right;
    if (node >= 0) nodes_[node].right = added;
    if (right >= 0) nodes_[right].left = added;
    if (node < 0) leftmost_ = added;

    if (root_ < 0) {
        root_ = added;
        return added;
    }
    // Of two neighbours, one always has a free place on the side of the other.
    if (node >= 0 && nodes_[node].rightChild < 0) {
        nodes_[node].rightChild = added;
        nodes_[added].parent = node;
    } else {
        nodes_[right].leftChild = added;
        nodes_[added].parent = right;
    }
    Rebalance(nodes_[added].parent);
    return added;
}

void SweepLine::Remove(int node) {
    const Node gone = nodes_[node];
    if (gone.left >= 0) nodes_[gone.left].right = gone.right;
    if (gone.right >= 0) nodes_[gone.right].left = gone.left;
    if (leftmost_ == node) leftmost_ = gone.right;

    int unbalanced;
    if (gone.leftChild >= 0 && gone.rightChild >= 0) {
        // The left neighbour takes the place; it has no right child of its own.
        const int heir = gone.left;
        const int heir_parent = nodes_[heir].parent;
        unbalanced = heir_parent == node ? heir : heir_parent;
        if (heir_parent != node) {
            ReplaceChild(heir_parent, heir, nodes_[heir].leftChild);
            nodes_[heir].leftChild = gone.leftChild;
            nodes_[gone.leftChild].parent = heir;
        }
        nodes_[heir].height = gone.height;
        nodes_[heir].rightChild = gone.rightChild;
        nodes_[gone.rightChild].parent = heir;
        ReplaceChild(gone.parent, node, heir);
    } else {
        unbalanced = gone.parent;
        ReplaceChild(gone.parent, node, gone.leftChild >= 0 ? gone.leftChild : gone.rightChild);
    }
    free_.push_back(node);
    Rebalance(unbalanced);
}

void SweepLine::ReplaceChild(int parent, int old_child, int new_child) {
    if (parent < 0) {
        root_ = new_child;
    } else if (nodes_[parent].leftChild == old_child) {
        nodes_[parent].leftChild = new_child;
    } else {
        nodes_[parent].rightChild = new_child;
    }
    if (new_child >= 0) nodes_[new_child].parent = parent;
}

void SweepLine::UpdateHeight(int node) {
    Node& n = nodes_[node];
    n.height = 1 + std::max(HeightOf(n.leftChild), HeightOf(n.rightChild));
}

int SweepLine::Raise(int node, Child side, Child other) {
    const int up = nodes_[node].*side;
    const int middle = nodes_[up].*other;
    ReplaceChild(nodes_[node].parent, node, up);
    nodes_[node].*side = middle;
    if (middle >= 0) nodes_[middle].parent = node;
    nodes_[up].*other = node;
    nodes_[node].parent = up;
    UpdateHeight(node);
    UpdateHeight(up);
    return up;
}

int SweepLine::Relieve(int node, Child heavy, Child light) {
    const int child = nodes_[node].*heavy;
    if (HeightOf(nodes_[child].*heavy) < HeightOf(nodes_[child].*light)) Raise(child, light, heavy);
    return Raise(node, heavy, light);
}

void SweepLine::Rebalance(int node) {
    while (node >= 0) {
        const int before = nodes_[node].height;
        UpdateHeight(node);
        const int lean = HeightOf(nodes_[node].leftChild) - HeightOf(nodes_[node].rightChild);
        if (lean > 1) {
            node = Relieve(node, &Node::leftChild, &Node::rightChild);
        } else if (lean < -1) {
            node = Relieve(node, &Node::rightChild, &Node::leftChild);
        } else if (nodes_[node].height == before) {
            return;
        }
        node = nodes_[node].parent;
    }
}
