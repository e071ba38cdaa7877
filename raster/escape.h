#pragma once

#include <csetjmp>

// The picture libraries written in C tell a fatal error by a jump. Runs `steps`, and gives false
// when one of them jumped to `escape`. Nothing made inside the steps may need a destructor.
template <class Steps>
[[nodiscard]] bool RunWithEscape(std::jmp_buf& escape, const Steps& steps) {
    if (setjmp(escape) != 0) return false;
    steps();
    return true;
}
