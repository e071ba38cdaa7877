/*
 * Checks that saving through CRV_XmlWriter replaces a file as a whole or leaves it alone. The
 * fixture saves a first version made of 'a' and keeps its text; the tests then break off a later
 * save by a kill, a size limit or a writer destroyed before Close, and compare what is on disk
 * with that text. Saves broken from outside run in forked children, so that the test process
 * survives to look at the result.
 */
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "foundation/files.h"
#include "foundation/xml_writer.h"
#include "tests/foundation/temporary_folder.h"

namespace {

// Saves a project of many small values, as the program does: more than it writes in one go.
bool Save(const std::string& path, char mark) {
    CRV_XmlWriter writer;
    if (!writer.Open(path)) return false;
    for (int i = 0; i < 6000; ++i) writer.WriteAttribute("x", std::string(20, mark));
    return writer.Close();
}

class SavingTest : public WithTemporaryFolder {
protected:
    void SetUp() override {
        WithTemporaryFolder::SetUp();
        path_ = In("project.vexd3");
        ASSERT_TRUE(Save(path_, 'a'));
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
    ASSERT_TRUE(Save(path_, 'b'));
    const std::string second = *FileReadText(path_);
    ASSERT_NE(first_, second);
    for (int round = 0; round < 60; ++round) {
        // The child sends one byte after each finished save, so the parent knows that saving is
        // under way before it starts to count time.
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        const pid_t child = fork();
        if (child == 0) {
            for (char mark = 'a';; mark = mark == 'a' ? 'b' : 'a') {
                if (!Save(path_, mark) || write(saved[1], &mark, 1) != 1) _exit(1);
            }
        }
        // Some way into the second or the third saving, however busy the machine is.
        char mark = 0;
        // Even rounds wait for one finished save, odd rounds for two. The sleep after it grows by
        // 37 microseconds a round, up to 59 * 37 = 2183, so the kill falls on different places of
        // a save.
        for (int i = 0; i <= round % 2; ++i) ASSERT_EQ(read(saved[0], &mark, 1), 1);
        usleep(static_cast<useconds_t>(round * 37));
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        close(saved[0]);
        close(saved[1]);
        // A child whose save failed ends by _exit(1) instead of the signal, and that fails the
        // round here.
        ASSERT_TRUE(WIFSIGNALED(status));
        const std::string text = FileReadText(path_).value_or("");
        ASSERT_TRUE(text == first_ || text == second) << "after " << round;
    }
}

TEST_F(SavingTest, AFullDiskIsReportedAndTheOldFileStands) {
    const std::size_t size = first_.size();
    for (const std::size_t room : {std::size_t{0}, std::size_t{1000}, size / 2, size - 1}) {
        const pid_t child = fork();
        if (child == 0) {
            // By default this signal ends a process that writes past its limit. Ignored, it lets
            // the write fail with an error that Save can report, much like a full disk.
            signal(SIGXFSZ, SIG_IGN);
            const rlimit limit{room, room};
            setrlimit(RLIMIT_FSIZE, &limit);
            // The exit status is turned round: 0 means that Save reported the failure, which is
            // what the parent expects.
            _exit(Save(path_, 'b') ? 1 : 0);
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
        // The inner block ends the writer's life without Close, before the folder is looked at.
        CRV_XmlWriter writer;
        ASSERT_TRUE(writer.Open(path_));
        writer.WriteText("half");
    }
    EXPECT_EQ(FileReadText(path_), first_);
    EXPECT_EQ(CountFiles(), 1);
}

}  // namespace
