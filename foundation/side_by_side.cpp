#include "foundation/side_by_side.h"

#include <algorithm>
#include <atomic>
#include <system_error>
#include <thread>
#include <vector>

#include "foundation/system_info.h"

void RunSideBySide(int count, const std::function<void(int)>& work) {
    constexpr int kBlocks = 16;  // for each processor, since some take longer
    const int processors = GetProcessorCount();
    const int block = std::max(1, count / (processors * kBlocks));
    std::atomic<int> next = 0;
    const auto take_part = [&] {
        for (int first; (first = next.fetch_add(block)) < count;)
            for (int i = first; i < std::min(first + block, count); ++i) work(i);
    };
    std::vector<std::thread> others;
    try {
        while (static_cast<int>(others.size()) + 1 < std::min(processors, count))
            others.emplace_back(take_part);
    } catch (const std::system_error&) {
        // The system has no more threads: the others do it all.
    }
    take_part();
    for (std::thread& other : others) other.join();
}
