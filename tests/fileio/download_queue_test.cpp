#include "fileio/downloads/download_queue.h"

#include <gmock/gmock.h>

#include <chrono>

#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "tests/foundation/played_server.h"
#include "tests/foundation/temporary_folder.h"

namespace {

using testing::ElementsAre;
using std::chrono_literals::operator""ms;

std::string File(const std::string& name) {
    return FileReadText(std::string(TEST_DATA "/") + name).value();
}

class DownloadQueue : public WithTemporaryFolder {
protected:
    DownloadQueue() {
        EXPECT_TRUE(CreateAppTempFolder());
        queue_ = std::make_unique<CRV_VexoDownloadQueue>();
        queue_->folder_of = [this](const std::string& kind) { return In(kind); };
        queue_->on_finished = [this](const std::string&, const std::string& path) {
            finished_.push_back(path);
        };
    }
    ~DownloadQueue() override { RemoveAppTempFolder(); }

    void Order(const std::string& items) {
        ASSERT_TRUE(FileWriteAll(In("my.vexoorder"), "<vexoorder>" + items + "</vexoorder>"));
        const auto downloads = ReadOrderFile(In("my.vexoorder"));
        ASSERT_FALSE(downloads.empty());
        queue_->Add(downloads);
    }
    static std::string Item(const std::string& name, const std::string& kind,
                            const OneAnswerServer& server) {
        return "<item name=\"" + name + "\" kind=\"" + kind + "\" size=\"9\" url=\"" +
               server.Url() + "/x\"/>";
    }

    std::unique_ptr<CRV_VexoDownloadQueue> queue_;
    std::vector<std::string> finished_;
};

}  // namespace

TEST_F(DownloadQueue, OnlyWholeFilesOfTheirKindComeToTheirFolder) {
    const std::string design = File("shape.vexo");
    OneAnswerServer good(WebAnswer(design)), cut_off(WebAnswer(design).substr(0, 200)),
        gone(WebAnswer(design, "404 Not Found")), pattern(WebAnswer(File("picture.vexopat")));
    Order(Item("Star", "vexo", good) + Item("Star", "vexo", cut_off) + Item("Star", "vexo", gone) +
          Item("Star", "vexo", pattern) + Item("../../Star", "vexo", good) +
          Item("Dots", "vexopat", pattern) + Item("Program", "exe", good));
    while (queue_->Advance()) std::this_thread::sleep_for(1ms);

    std::vector<DownloadState> states;
    for (const CRV_VexoDownload& download : queue_->Entries()) states.push_back(download.state);
    using enum DownloadState;
    EXPECT_THAT(states, ElementsAre(Finished, Failed, Failed, Failed, Finished, Finished, Failed));
    EXPECT_EQ(queue_->Entries()[0].size, design.size());
    EXPECT_EQ(queue_->Entries()[0].percent, 100);
    EXPECT_THAT(finished_, ElementsAre(In("vexo/Star.vexo"), In("vexo/Star (2).vexo"),
                                       In("vexopat/Dots.vexopat")));
    EXPECT_EQ(FileReadText(finished_[0]), design);
    EXPECT_EQ(FolderListEntries(In("vexo")).size(), 2u);
    EXPECT_FALSE(FolderExists(In("exe")));
}

TEST_F(DownloadQueue, EndsAtOnceWithTheProgram) {
    // It promises more than it sends, and keeps the connection.
    OneAnswerServer slow("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nabc", 3000ms);
    Order(Item("Star", "vexo", slow));
    EXPECT_TRUE(queue_->Advance());
    std::this_thread::sleep_for(200ms);
    const auto start = std::chrono::steady_clock::now();
    queue_.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1000ms);
}

TEST_F(DownloadQueue, OtherFilesAreNoOrders) {
    for (const char* const text : {"", "<vexoorder>", "<vexoorder/>", "<order><item/></order>"}) {
        ASSERT_TRUE(FileWriteAll(In("other"), std::string_view(text)));
        EXPECT_TRUE(ReadOrderFile(In("other")).empty()) << text;
    }
    EXPECT_TRUE(ReadOrderFile(In("missing")).empty());
}
