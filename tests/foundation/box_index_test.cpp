/*
 * Starts a second search inside the callback of the first, on the same index, and counts the pairs
 * found.
 */
#include "foundation/box_index.h"

#include <gtest/gtest.h>

namespace {

TEST(BoxIndex, MayBeSearchedDuringASearch) {
    constexpr int kBoxes = 1000;
    std::vector<CRV_Bounds> row;
    for (int i = 0; i < kBoxes; ++i) row.push_back({i * 1.0, 0, i + 1.0, 1});
    const BoxIndex index(row);
    int pairs = 0;
    index.ForEachWithin({0, 0, kBoxes, 1}, [&](int number) {
        index.ForEachTouching(row[static_cast<std::size_t>(number)], [&](int) { ++pairs; });
    });
    // Boxes sharing an edge touch. The two end boxes lack one neighbour each, hence 2998.
    EXPECT_EQ(pairs, 3 * kBoxes - 2) << "each with itself and its neighbours";
}

}  // namespace
