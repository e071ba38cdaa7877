#include "platform/system/child_program.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

TEST(ChildProgramTest, OnlyWorkAndRestAreLimited) {
    const auto run = [](const std::string& script) {
        const ChildLimits limits{std::chrono::milliseconds(400), 1'000'000'000, 100};
        return RunChildProgram("/bin/sh", {"-c", script}, limits);
    };
    EXPECT_EQ(run("echo done"), "done\n");
    EXPECT_EQ(run("for i in 1 2 3 4 5 6 7 8; do sleep .1; done; echo done"), "done\n")
        << "as if the computer were busy";
    EXPECT_EQ(run("exec sleep 100"), std::nullopt);
    EXPECT_EQ(run("while :; do :; done"), std::nullopt);
    EXPECT_EQ(run("while :; do echo much; done"), std::nullopt);
    EXPECT_EQ(run("echo done; exit 1"), std::nullopt);
}

TEST(ChildProgramTest, ReachesNothingThatIsOpenHere) {
    const int open_here = dup(STDERR_FILENO);
    const std::string look = "[ -e /proc/$$/fd/" + std::to_string(open_here) + " ] || echo shut";
    EXPECT_EQ(RunChildProgram("/bin/sh", {"-c", look}, {std::chrono::seconds(9), 1'000'000'000, 9}),
              "shut\n");
    close(open_here);
}

}  // namespace
