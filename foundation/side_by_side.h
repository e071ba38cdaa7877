#pragma once

#include <functional>
#include <limits>

// Does the work for each number below the count, on all processors at once and in no certain order.
// Small work is done sooner without. What one of them throws comes out here, and ends the others.
void RunSideBySide(int count, const std::function<void(int)>& work,
                   int most_threads = std::numeric_limits<int>::max());
