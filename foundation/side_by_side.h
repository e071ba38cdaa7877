#pragma once

#include <functional>

// Does the work for each number below the count, on all processors at once and in no certain order.
// Small work is done sooner without.
void RunSideBySide(int count, const std::function<void(int)>& work);
