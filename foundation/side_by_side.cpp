#include "foundation/side_by_side.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

#include "foundation/system_info.h"

void RunSideBySide(int count, const std::function<void(int)>& work, int most_threads) {
    constexpr int kBlocks = 16;  // for each processor, since some take longer
    const int processors = GetProcessorCount();
    const int block = std::max(1, count / (processors * kBlocks));
    std::atomic<int> next = 0;
    std::exception_ptr failure;
    std::mutex failing;
    const auto take_part = [&] {
        try {
            for (int first; (first = next.fetch_add(block)) < count;)
                for (int i = first; i < std::min(first + block, count); ++i) work(i);
        } catch (...) {
            next = count;
            const std::lock_guard lock(failing);
            failure = std::current_exception();
        }
    };
    std::vector<std::thread> others;
    try {
        while (static_cast<int>(others.size()) + 1 < std::min({processors, count, most_threads}))
            others.emplace_back(take_part);
    } catch (const std::exception&) {
        // There is no room for more threads: those that run do it all.
    }
    take_part();
    for (std::thread& other : others) other.join();
    if (failure) std::rethrow_exception(failure);
}
