#pragma once

#include <seccomp.h>

#include <cerrno>
#include <initializer_list>

// From here on this process can only read what it has opened, write its answer, and end. A hostile
// file that makes it do something else reaches no other file, no program and no network.
inline void KeepOnlyRightsToRead() {
    const scmp_filter_ctx filter = seccomp_init(SCMP_ACT_ERRNO(EPERM));
    if (!filter) return;
    for (const int call :
         {SCMP_SYS(read), SCMP_SYS(lseek), SCMP_SYS(fstat), SCMP_SYS(newfstatat), SCMP_SYS(write),
          SCMP_SYS(close), SCMP_SYS(brk), SCMP_SYS(mmap), SCMP_SYS(munmap), SCMP_SYS(mremap),
          SCMP_SYS(mprotect), SCMP_SYS(madvise), SCMP_SYS(futex), SCMP_SYS(getrandom),
          SCMP_SYS(clock_gettime), SCMP_SYS(exit_group)})
        seccomp_rule_add(filter, SCMP_ACT_ALLOW, call, 0);
    seccomp_load(filter);
    seccomp_release(filter);
}
