#include "platform/safe_file.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace {

class SafeFileTest : public testing::Test {
protected:
    void SetUp() override {
        fs::remove_all(folder_);
        fs::create_directories(folder_);
        std::ofstream(path_) << "old";
    }
    void TearDown() override { fs::remove_all(folder_); }

    [[nodiscard]] std::string Content() const {
        std::ostringstream text;
        text << std::ifstream(path_).rdbuf();
        return text.str();
    }
    [[nodiscard]] long FileCount() const {
        return std::distance(fs::directory_iterator(folder_), fs::directory_iterator());
    }

    std::string folder_ = testing::TempDir() + "safe_file_" + std::to_string(getpid());
    std::string path_ = folder_ + "/file";
};

}  // namespace

TEST_F(SafeFileTest, TheNewFileComesWithCommitAlone) {
    {
        SafeFile file(path_);
        EXPECT_TRUE(file.Write("new"));
        EXPECT_EQ(Content(), "old");
    }
    EXPECT_EQ(Content(), "old");
    fs::permissions(path_, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("file", folder_ + "/link");
    EXPECT_TRUE(SafeWriteFile(folder_ + "/link", "new"));
    EXPECT_EQ(Content(), "new");
    EXPECT_TRUE(fs::is_symlink(folder_ + "/link"));
    EXPECT_EQ(fs::status(path_).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(FileCount(), 2);
    EXPECT_FALSE(SafeWriteFile(folder_, "x"));
    EXPECT_FALSE(SafeWriteFile(folder_ + "/none/file", "x"));
}

TEST_F(SafeFileTest, AFullDiskIsReportedAndLeavesTheOldFile) {
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, SIG_IGN);
    const rlimit small{100'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    SafeFile file(path_);
    file.Write(std::string(150'000, 'x'));
    EXPECT_FALSE(file.Commit());
    EXPECT_EQ(file.Error(), EFBIG);
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(Content(), "old");
    EXPECT_EQ(FileCount(), 1);
}

TEST_F(SafeFileTest, KilledAtAnyMomentOneWholeFileStands) {
    const std::string large(3'000'000, 'n');
    for (int delay = 0; delay < 30; ++delay) {
        const pid_t child = fork();
        if (child == 0) {
            while (true) (void)SafeWriteFile(path_, large);
        }
        usleep(static_cast<useconds_t>(delay * 700));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string content = Content();
        EXPECT_TRUE(content == "old" || content == large) << content.size();
    }
}
