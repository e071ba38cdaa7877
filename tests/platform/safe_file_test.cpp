/*
 * Checks that a file is replaced whole or not at all, and that access rights survive the
 * replacement. A fixture puts one file with the content "old" into a temporary folder, and each
 * test writes to it through SafeFile or SafeWriteFile. Afterwards it compares the content, the
 * rights and the number of entries in the folder, where a leftover helper file would show.
 */
#include "platform/system/safe_file.h"

#include <grp.h>
#include <sys/stat.h>

#include <cerrno>
#include <fstream>
#include <sstream>

#include "tests/foundation/other_program.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/platform/full_disk.h"

namespace fs = std::filesystem;

namespace {

class SafeFileTest : public WithTemporaryFolder {
protected:
    void SetUp() override {
        WithTemporaryFolder::SetUp();
        path_ = In("file");
        std::ofstream(path_) << "old";
    }

    [[nodiscard]] std::string Content() const {
        std::ostringstream text;
        text << std::ifstream(path_).rdbuf();
        return text.str();
    }
    [[nodiscard]] long FileCount() const {
        return std::distance(fs::directory_iterator(folder_), fs::directory_iterator());
    }

    std::string path_;
};

}  // namespace

TEST_F(SafeFileTest, TheNewFileComesWithCommitAlone) {
    {
        SafeFile file(path_);
        EXPECT_TRUE(file.Write("new"));
        // The writer is still open here and leaves its scope without Commit, so the old text must
        // survive both.
        EXPECT_EQ(Content(), "old");
    }
    EXPECT_EQ(Content(), "old");
    // Narrow rights, so that a replacement created with default ones would be noticed.
    fs::permissions(path_, fs::perms::owner_read | fs::perms::owner_write);
    // The target is relative to the link's own folder. Saving through the link must replace the
    // file behind it and keep the link, hence two entries below.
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
    SafeFile file(path_);
    {
        const FullDisk disk(100'000);
        // The result is ignored because the failure may show only in Commit; 150'000 bytes can't
        // fit into 100'000.
        file.Write(std::string(150'000, 'x'));
        EXPECT_FALSE(file.Commit());
    }
    EXPECT_EQ(file.Error(), EFBIG);
    EXPECT_EQ(Content(), "old");
    EXPECT_EQ(FileCount(), 1);
}

TEST_F(SafeFileTest, StaysWithItsOwnerAndItsGroup) {
    constexpr uid_t kOwner = 12345, kOther = 12346;
    constexpr gid_t kGroup = 23456, kOthersGroup = 23457;
    const auto set = [&](uid_t owner, mode_t mode) {
        return chown(path_.c_str(), owner, kGroup) == 0 && chmod(path_.c_str(), mode) == 0;
    };
    const auto save_as = [&](uid_t user, std::vector<gid_t> groups) {
        return InAnotherProgram([&] {
            // Groups come first, since after setuid the process may no longer change them.
            return setgroups(groups.size(), groups.data()) == 0 && setgid(kOthersGroup) == 0 &&
                   setuid(user) == 0 && SafeWriteFile(path_, "new");
        });
    };
    const auto expect = [&](uid_t owner, gid_t group, mode_t mode) {
        struct stat info {};
        EXPECT_EQ(stat(path_.c_str(), &info), 0);
        EXPECT_EQ(info.st_uid, owner);
        EXPECT_EQ(info.st_gid, group);
        EXPECT_EQ(info.st_mode & 07777, mode);
    };
    // Giving a file to another user needs privileges, so chown fails for ordinary users.
    if (!set(kOwner, 0664)) GTEST_SKIP() << "only for the superuser";
    // The other users must be able to create files in the folder.
    fs::permissions(folder_, fs::perms::all);
    EXPECT_TRUE(SafeWriteFile(path_, "new"));
    expect(kOwner, kGroup, 0664);
    EXPECT_TRUE(save_as(kOther, {kGroup}));
    expect(kOther, kGroup, 0664);
    ASSERT_TRUE(set(kOwner, 0664));
    EXPECT_TRUE(save_as(kOwner, {}));
    // An owner outside of kGroup can't keep that group. The file falls to kOthersGroup, and 0664
    // becomes 0644 so that this group gains no right to write.
    expect(kOwner, kOthersGroup, 0644);
}
