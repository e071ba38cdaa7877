#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "foundation/files.h"
#include "foundation/xml_writer.h"
#include "tests/foundation/temporary_folder.h"

namespace {

// Saves a project of many small values, as the program does.
bool Save(const std::string& path, char mark, int values) {
    CRV_XmlWriter writer;
    if (!writer.Open(path)) return false;
    for (int i = 0; i < values; ++i) writer.WriteAttribute("x", std::string(20, mark));
    return writer.Close();
}

class SavingTest : public WithTemporaryFolder {
protected:
    void SetUp() override {
        WithTemporaryFolder::SetUp();
        path_ = In("project.vexd3");
        ASSERT_TRUE(Save(path_, 'a', 20000));
        first_ = *FileReadText(path_);
    }

    [[nodiscard]] long CountFiles() const {
        return std::distance(std::filesystem::directory_iterator(folder_),
                             std::filesystem::directory_iterator());
    }

    std::string path_;
    std::string first_;
};

TEST_F(SavingTest, AKilledProgramLeavesTheOldFileOrTheNewOne) {
    ASSERT_TRUE(Save(path_, 'b', 20000));
    const std::string second = *FileReadText(path_);
    ASSERT_NE(first_, second);
    int seen_first = 0;
    int seen_second = 0;
    // At least 60 times, and on until the file was caught in both states.
    for (int round = 0; round < 60 || (round < 600 && (seen_first == 0 || seen_second == 0));
         ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (char mark = 'a';; mark = mark == 'a' ? 'b' : 'a') {
                if (!Save(path_, mark, 20000)) _exit(1);
            }
        }
        usleep(static_cast<useconds_t>(2000 + round * 137));
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status));
        const std::string text = FileReadText(path_).value_or("");
        ASSERT_TRUE(text == first_ || text == second) << "after " << round;
        ++(text == first_ ? seen_first : seen_second);
    }
    EXPECT_GT(seen_first, 0);
    EXPECT_GT(seen_second, 0);
}

TEST_F(SavingTest, AFullDiskIsReportedAndTheOldFileStands) {
    const std::size_t size = first_.size();
    for (const std::size_t room : {std::size_t{0}, std::size_t{1000}, size / 2, size - 1}) {
        const pid_t child = fork();
        if (child == 0) {
            signal(SIGXFSZ, SIG_IGN);
            const rlimit limit{room, room};
            setrlimit(RLIMIT_FSIZE, &limit);
            _exit(Save(path_, 'b', 20000) ? 1 : 0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0) << "success reported with room for " << room;
        EXPECT_EQ(FileReadText(path_), first_);
        EXPECT_EQ(CountFiles(), 1) << "nothing unfinished is left behind";
    }
}

TEST_F(SavingTest, AWriterThatIsGivenUpDropsTheNewFile) {
    {
        CRV_XmlWriter writer;
        ASSERT_TRUE(writer.Open(path_));
        writer.WriteText("half");
    }
    EXPECT_EQ(FileReadText(path_), first_);
    EXPECT_EQ(CountFiles(), 1);
}

TEST_F(SavingTest, ALinkAndItsPermissionsStayWhatTheyAre) {
    const std::string link = In("link");
    std::filesystem::create_symlink("project.vexd3", link);
    std::filesystem::permissions(path_, std::filesystem::perms(0640));
    ASSERT_TRUE(FileWriteAll(link, "new"));
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(FileReadText(path_), "new");
    EXPECT_EQ(std::filesystem::status(path_).permissions(), std::filesystem::perms(0640));
}

}  // namespace
