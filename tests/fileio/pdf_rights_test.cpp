#include "fileio/read_pdf/rights.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

TEST(PdfReader, ReachesNothingButItsFileAndItsAnswer) {
    const auto reaches_nothing = [] {
        KeepOnlyRightsToRead();
        return open("/", O_RDONLY) < 0 && socket(AF_INET, SOCK_STREAM, 0) < 0 && fork() < 0 &&
               execl("/bin/true", "true", nullptr) < 0;
    };
    // With _exit the address sanitizer would ask for more.
    EXPECT_EXIT(syscall(SYS_exit_group, reaches_nothing() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(PdfReader, TakesMemoryThatWasOnlyReserved) {
    const auto takes_memory = [] {
        KeepOnlyRightsToRead();
        constexpr std::size_t kSize = 1 << 16;
        void* const reserved = mmap(nullptr, kSize, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        return mprotect(reserved, kSize, PROT_READ | PROT_WRITE) == 0;
    };
    EXPECT_EXIT(syscall(SYS_exit_group, takes_memory() ? 0 : 1), testing::ExitedWithCode(0), "");
}
