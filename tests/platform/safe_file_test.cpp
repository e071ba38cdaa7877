#include "platform/system/safe_file.h"

#include <cerrno>
#include <fstream>
#include <sstream>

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
    SafeFile file(path_);
    {
        const FullDisk disk(100'000);
        file.Write(std::string(150'000, 'x'));
        EXPECT_FALSE(file.Commit());
    }
    EXPECT_EQ(file.Error(), EFBIG);
    EXPECT_EQ(Content(), "old");
    EXPECT_EQ(FileCount(), 1);
}
