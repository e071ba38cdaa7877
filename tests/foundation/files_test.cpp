#include "foundation/files.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>

#include "foundation/log_file.h"
#include "foundation/special_folders.h"
#include "tests/foundation/temporary_folder.h"

namespace {

namespace fs = std::filesystem;

TEST(PathsTest, TakeAPathApart) {
    struct Case {
        const char* path;
        const char* folder;
        const char* name;
        const char* stem;
        const char* extension;
    };
    const std::array<Case, 8> cases = {{
        {"/a/b.c/d", "/a/b.c", "d", "d", ""},
        {"/a/d.tar.gz", "/a", "d.tar.gz", "d.tar", "gz"},
        {"/d.svg", "/", "d.svg", "d", "svg"},
        {"d.svg", "", "d.svg", "d", "svg"},
        {"/a/.hidden", "/a", ".hidden", ".hidden", ""},
        {"/a/d.", "/a", "d.", "d", ""},
        {"/a/é.PNG", "/a", "é.PNG", "é", "PNG"},
        {"", "", "", "", ""},
    }};
    for (const Case& one : cases) {
        EXPECT_EQ(PathRemoveFileName(one.path), one.folder) << one.path;
        EXPECT_EQ(PathGetFileName(one.path), one.name) << one.path;
        EXPECT_EQ(PathGetFileName(one.path, true), one.stem) << one.path;
        EXPECT_EQ(PathGetExtension(one.path), one.extension) << one.path;
    }
    EXPECT_EQ(PathJoin("/a/", "b"), "/a/b");
    EXPECT_EQ(PathJoin("/a", "b"), "/a/b");
    EXPECT_TRUE(PathHasExtension("x.SVG", "svg"));
    EXPECT_TRUE(PathsEqual("/a/b/", "/a/b"));
    EXPECT_TRUE(PathsDiffer("/a/b", "/a/B"));
}

TEST(PathsTest, NamesFromOutsideStayInTheirFolder) {
    EXPECT_EQ(PathInsideFolder("/in", "a.svg"), "/in/a.svg");
    EXPECT_EQ(PathInsideFolder("/in", "sub\\a.svg"), "/in/sub/a.svg");
    EXPECT_EQ(PathInsideFolder("/in", "./a.svg"), "/in/a.svg");
    for (const std::string name : {"", ".", "..", "../a", "a/../../b", "..\\a", "/etc/passwd",
                                   "\\a", "C:\\a", "c:a", "a/", "a\nb"}) {
        EXPECT_EQ(PathInsideFolder("/in", name), std::nullopt) << name;
    }
    EXPECT_EQ(PathInsideFolder("/in", std::string_view("a\0b", 3)), std::nullopt);
}

class FilesTest : public WithTemporaryFolder {
protected:
    std::string Make(const std::string& name, std::string_view text = "text") {
        fs::create_directories(fs::path(In(name)).parent_path());
        EXPECT_TRUE(FileWriteAll(In(name), text));
        return In(name);
    }
};

TEST_F(FilesTest, ReadsWhatIsThere) {
    EXPECT_EQ(FileReadAll(Make("empty", "")), std::vector<std::uint8_t>());
    EXPECT_EQ(FileReadAll(In("missing")), std::nullopt);
    EXPECT_EQ(FileReadAll(folder_), std::nullopt);
    const std::string large(300000, 'x');
    EXPECT_EQ(FileReadText(Make("large", large)), large);
    EXPECT_FALSE(FileReadText("/proc/self/status").value_or("").empty());
    EXPECT_FALSE(FileCreateEmpty(folder_));
    EXPECT_FALSE(FileWriteAll("", "text"));
}

TEST_F(FilesTest, FindsStoredNamesInAnotherSpelling) {
    const std::string path = Make("Pens/Größe.PEN");
    EXPECT_EQ(FileFind(path), path);
    EXPECT_EQ(FileFind(In("pens\\GRÖSSE.pen")), std::nullopt);
    EXPECT_EQ(FileFind(In("pens\\größe.pen")), path);
    EXPECT_EQ(FileFind(In("Pens/other.pen")), std::nullopt);
}

TEST_F(FilesTest, MovesReplaceOnlyWhenAsked) {
    std::string path = Make("new", "new");
    Make("to/new", "old");
    EXPECT_FALSE(FileMoveToFolder(path, In("to"), false));
    EXPECT_EQ(path, In("new"));
    EXPECT_TRUE(FileMoveToFolder(path, In("to"), true));
    EXPECT_EQ(path, In("to/new"));
    EXPECT_EQ(FileReadText(path), "new");

    Make("to/taken");
    EXPECT_FALSE(FileRename(path, "taken"));
    EXPECT_FALSE(FileRename(path, "../out"));
    EXPECT_TRUE(FileRename(path, "free"));
    EXPECT_EQ(path, In("to/free"));
    EXPECT_EQ(FileCopyToFolder(path, In("made/on/the/way")), In("made/on/the/way/free"));
    EXPECT_EQ(FileReadText(In("made/on/the/way/free")), "new");
}

TEST_F(FilesTest, EmptyingAFolderDoesNotFollowLinks) {
    Make("in/b.txt");
    Make("in/A.txt");
    Make("in/.hidden");
    Make("in/sub/file");
    Make("outside/precious");
    fs::create_directory_symlink(In("outside"), In("in/link"));
    EXPECT_EQ(FolderListEntries(In("in")), (std::vector<std::string>{In("in/A.txt"), In("in/b.txt"),
                                                                     In("in/link"), In("in/sub")}));
    EXPECT_TRUE(DeleteFolderContents(In("in"), true));
    EXPECT_EQ(FolderListEntries(In("in")), std::vector<std::string>{In("in/sub")});
    EXPECT_TRUE(FolderListEntries(In("in/sub")).empty());
    EXPECT_TRUE(FileExists(In("outside/precious")));
    EXPECT_FALSE(DeleteFolderContents(In("outside/precious"), true));
}

TEST_F(FilesTest, TheLogKeepsLongLinesAndStaysDeleted) {
    LogFileWrite("before %d", 1);
    const std::string path = In("log.txt");
    ASSERT_TRUE(LogFileInit(path));
    const std::string line(5000, 'x');
    LogFileWrite("%s", line.c_str());
    LogFileWrite("100%% of %d", 3);
    EXPECT_EQ(FileReadText(path), line + "\n100% of 3\n");
    EXPECT_TRUE(FileDeleteIfExists(path));
    LogFileWrite("after");
    EXPECT_FALSE(FileExists(path));
}

TEST_F(FilesTest, EveryProgramHasAPrivateFolderAndCrashedOnesAreFound) {
    int ready[2];
    int hold[2];
    ASSERT_EQ(pipe(ready) + pipe(hold), 0);
    const pid_t other = fork();
    if (other == 0) {
        close(hold[1]);
        const bool made =
            CreateAppTempFolder() && FileWriteAll(MakeTempFilePath("undo", true), "1");
        char byte = made ? '1' : '0';
        byte = write(ready[1], &byte, 1) == 1 ? byte : '0';
        _exit(read(hold[0], &byte, 1) == 0 ? 0 : 1);  // ends without tidying up
    }
    char made = '0';
    ASSERT_EQ(read(ready[0], &made, 1), 1);
    ASSERT_EQ(made, '1');

    ASSERT_TRUE(CreateAppTempFolder());
    const std::string own = GetAppTempFolder();
    struct stat info {};
    ASSERT_EQ(stat(In("_vexora3").c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0700U);
    EXPECT_TRUE(own.starts_with(In("_vexora3/")));
    EXPECT_EQ(MakeTempFilePath("a", true), own + "/a");
    EXPECT_EQ(MakeTempFilePath("a", false), In("a"));
    EXPECT_TRUE(FolderExists(GetImportFolder()));
    EXPECT_TRUE(ListCrashedTempFolders().empty()) << "the other program still runs";
    for (const fs::directory_entry& run : fs::directory_iterator(In("_vexora3")))
        if (run.is_directory()) fs::remove(run.path() / ".lock");
    EXPECT_TRUE(ListCrashedTempFolders().empty()) << "somebody has tidied up";

    close(hold[1]);
    waitpid(other, nullptr, 0);
    const std::vector<std::string> crashed = ListCrashedTempFolders();
    ASSERT_EQ(crashed.size(), 1U);
    EXPECT_EQ(FileReadText(crashed[0] + "/undo"), "1");
    EXPECT_EQ(ListCrashedTempFolders(), crashed) << "it stays with the program that found it";
    EXPECT_TRUE(RemoveCrashedTempFolder(crashed[0]));
    EXPECT_FALSE(FileExists(crashed[0]));

    // The program ended while it removed this one.
    const std::string half = In("_vexora3/gone-run-x");
    ASSERT_TRUE(FolderCreate(half) && FileCreateEmpty(half + "/undo"));
    EXPECT_TRUE(ListCrashedTempFolders().empty());
    EXPECT_FALSE(FileExists(half));

    const std::vector<std::string> lost{In("_vexora3/run-b"), In("_vexora3/run-a")};
    for (const std::string& run : lost) {
        ASSERT_TRUE(FolderCreate(run) && FileCreateEmpty(run + "/.lock"));
        fs::last_write_time(
            run, fs::file_time_type::clock::now() - std::chrono::hours(run == lost[0] ? 1 : 2));
    }
    EXPECT_EQ(ListCrashedTempFolders(), lost) << "the latest work is offered first";
    LeaveCrashedTempFolders("");

    fs::remove_all(In("_vexora3"));
    EXPECT_TRUE(CreateAppTempFolder()) << "somebody has tidied up";
    EXPECT_EQ(GetAppTempFolder(), own) << "the history goes on in it";
    EXPECT_TRUE(FolderExists(own) && FolderExists(GetImportFolder()));

    RemoveAppTempFolder();
    EXPECT_FALSE(FileExists(own));
    EXPECT_TRUE(ListCrashedTempFolders().empty());
}

TEST_F(FilesTest, TheDesktopsOwnFoldersAreUsed) {
    Make("user-dirs.dirs", "XDG_DESKTOP_DIR=\"$HOME/Schreibtisch\"\n");
    for (const char* const name : {"Schreibtisch", "Documents"}) fs::create_directory(In(name));
    EXPECT_EQ(GetDesktopFolder(), In("Schreibtisch"));
    EXPECT_EQ(GetSpecialFolder(SpecialFolder::Documents), In("Documents"));
    fs::remove(In("Documents"));
    EXPECT_EQ(GetSpecialFolder(SpecialFolder::Documents), folder_) << "its disk may be away";
    EXPECT_FALSE(FolderExists(In("Documents")));
    EXPECT_EQ(GetSpecialFolder(SpecialFolder::CommonDocuments), folder_);
    EXPECT_TRUE(FileExists(GetProgramPath()));
}

TEST_F(FilesTest, ForeignFoldersAreNotTakenForTemporaryFiles) {
    fs::create_directory(In("elsewhere"));
    fs::create_directory_symlink(In("elsewhere"), In("_vexora3"));
    EXPECT_FALSE(CreateAppTempFolder());
}

TEST_F(FilesTest, AFolderOfAnotherUserIsNotInTheWay) {
    fs::create_directory(In("_vexora3"));
    if (chown(In("_vexora3").c_str(), 12345, 12345) != 0) GTEST_SKIP() << "only for the superuser";
    ASSERT_TRUE(CreateAppTempFolder());
    EXPECT_EQ(PathRemoveFileName(GetAppTempFolder()), In("_vexora3-") + std::to_string(geteuid()));
    EXPECT_EQ(PathRemoveFileName(GetImportFolder()), PathRemoveFileName(GetAppTempFolder()));
    RemoveAppTempFolder();
}

}  // namespace
