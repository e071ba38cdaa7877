#include "foundation/box_index.h"

#include <algorithm>
#include <numeric>

BoxIndex::BoxIndex(std::span<const CRV_Bounds> boxes)
    : boxes_(boxes), numbers_(boxes.size()), leaves_(boxes.size()), removed_(boxes.size()) {
    std::iota(numbers_.begin(), numbers_.end(), 0);
    Build(0, static_cast<int>(boxes.size()), -1);
}

int BoxIndex::Build(int begin, int end, int parent) {
    constexpr int kFew = 8;
    const int number = static_cast<int>(nodes_.size());
    Node node{{}, begin, end, 0, parent, end - begin};
    if (begin < end) node.box = boxes_[At(numbers_[At(begin)])];
    for (int i = begin; i < end; ++i) {
        const CRV_Bounds& box = boxes_[At(numbers_[At(i)])];
        node.box.min_x = std::min(node.box.min_x, box.min_x);
        node.box.min_y = std::min(node.box.min_y, box.min_y);
        node.box.max_x = std::max(node.box.max_x, box.max_x);
        node.box.max_y = std::max(node.box.max_y, box.max_y);
    }
    nodes_.push_back(node);
    if (end - begin <= kFew) {
        for (int i = begin; i < end; ++i) leaves_[At(numbers_[At(i)])] = number;
        return number;
    }
    const int middle = begin + (end - begin) / 2;
    const bool wide = node.box.Width() > node.box.Height();
    const auto centre = [&](int i) {
        const CRV_Bounds& box = boxes_[At(i)];
        return wide ? box.min_x + box.max_x : box.min_y + box.max_y;
    };
    std::nth_element(numbers_.begin() + begin, numbers_.begin() + middle, numbers_.begin() + end,
                     [&](int a, int b) { return centre(a) < centre(b); });
    Build(begin, middle, number);
    const int second = Build(middle, end, number);
    nodes_[At(number)].second = second;
    return number;
}

void BoxIndex::Remove(int number) {
    if (removed_[At(number)]) return;
    removed_[At(number)] = 1;
    for (int node = leaves_[At(number)]; node >= 0; node = nodes_[At(node)].parent) {
        --nodes_[At(node)].left;
    }
}
