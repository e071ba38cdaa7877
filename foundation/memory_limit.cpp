#include "foundation/memory_limit.h"

#include <algorithm>

#include "platform/system/machine.h"

MemoryLimit::MemoryLimit() {
    getrlimit(RLIMIT_AS, &before_);
    const MemoryState memory = GetMemoryState();
    if (memory.with_swap.available == 0) return;
    const std::uint64_t used = memory.addresses.total - memory.addresses.available;
    const rlimit now{std::min<rlim_t>(before_.rlim_cur, used + memory.with_swap.available),
                     before_.rlim_max};
    setrlimit(RLIMIT_AS, &now);
}

MemoryLimit::~MemoryLimit() {
    setrlimit(RLIMIT_AS, &before_);
}
