#include "foundation/memory_limit.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace {

// Nothing of it is touched, so that the machine doesn't feel it.
TEST(MemoryLimit, AReaderThatTakesAllMemoryGivesNothing) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "its allocator ends the program";
#endif
    std::size_t most = 0;
    const bool is_read = ReadWithinMemory([&most] {
        constexpr std::size_t kPiece = std::size_t{1} << 30;
        std::vector<std::unique_ptr<char[]>> taken;
        for (; most < 10'000; ++most)
            taken.push_back(std::make_unique_for_overwrite<char[]>(kPiece));
        return true;
    });
    EXPECT_FALSE(is_read);
    EXPECT_EQ(ReadWithinMemory([] { return std::vector<char>(1 << 20).size(); }), 1u << 20);
}

}  // namespace
