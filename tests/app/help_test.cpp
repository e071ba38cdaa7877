#include <gmock/gmock.h>

#include <regex>
#include <sstream>

#include "app/system_report.h"
#include "foundation/files.h"
#include "platform/system/resources.h"
#include "tests/app/open_program.h"
#include "tests/cutter/played_ftdi.h"
#include "tests/cutter/played_machine.h"
#include "toolkit/resources/text_ids.h"

namespace {

using ::testing::HasSubstr;

double Ask(const char* command) {
    const std::unique_ptr<FILE, int (*)(FILE*)> answer(popen(command, "r"), pclose);
    double number = -1;
    EXPECT_EQ(fscanf(answer.get(), "%lf", &number), 1) << command;
    return number;
}

class SystemReportTest : public WindowTest {
protected:
    // The numbers behind the line's beginning.
    static std::vector<double> Numbers(const std::string& report, const std::string& beginning) {
        const std::size_t line = report.find('\n' + beginning);
        EXPECT_NE(line, std::string::npos) << beginning;
        if (line == std::string::npos) return {0, 0};
        const std::size_t from = line + 1 + beginning.size();
        const std::string rest = report.substr(from, report.find('\n', from) - from);
        static const std::regex number("-?[0-9.]+");
        std::vector<double> numbers;
        for (std::sregex_iterator each(rest.begin(), rest.end(), number), end; each != end; ++each)
            numbers.push_back(std::stod(each->str()));
        return numbers;
    }
};

TEST_F(SystemReportTest, AgreesWithTheToolsOfTheSystem) {
    CRV_FtdiDll driver;
    const std::string report = MakeSystemReport(nullptr, driver);
    EXPECT_EQ(Numbers(report, "Processors: ")[0], Ask("nproc --all"));
    EXPECT_EQ(Numbers(report, "Physical Total: ")[0], Ask("free -m | awk '/Mem/ {print $2}'"));
    // Other programs take and give back some meanwhile.
    EXPECT_NEAR(Numbers(report, "Physical Avail: ")[0], Ask("free -m | awk '/Mem/ {print $7}'"),
                Numbers(report, "Physical Total: ")[0] / 4);
    EXPECT_EQ(Numbers(report, "Page Total: ")[0], Ask("free -m -t | awk '/Total/ {print $2}'"));
    const double root = Ask("df -B1 / | awk 'NR == 2 {print $2}'") / (1 << 30);
    EXPECT_NEAR(Numbers(report, "0: C; ")[1], root, 0.01);
    EXPECT_TRUE(std::regex_search(report, std::regex("\nSystem: [^\n]+; [0-9]+;[0-9]+\nOS64\n")));
    EXPECT_THAT(report, HasSubstr("\n\n[CRICUT]\nFTDI Dll not found\n\n[COM]\n"));
}

TEST_F(SystemReportTest, ListsTheWaysToAMachine) {
    const PlayedMachine machine;
    CRV_FtdiDll driver(std::make_shared<played_ftdi::PlayedLibrary>(), SystemClock());
    const std::string report = MakeSystemReport(nullptr, driver);
    EXPECT_THAT(report, HasSubstr("Device: 1\n\tDescription: First Cutter\n\tSerial: \n"
                                  "\tFlags: 0\n\tType: 0\n\tID: 4036001\n\tLocID: 0\n"
                                  "\tDriver Version: 0, 0\n\tCom Port: 0\nDevice: 2\n"));
    EXPECT_THAT(report, HasSubstr("Devices Found: 2\n"));
    EXPECT_TRUE(std::regex_search(report, std::regex("\\[USBPRINT\\]\n[^\n]*/dev/usb/lp0\n$")));
    const PlayedMachine serial({.kind = PlayedMachine::Kind::UsbSerial});
    const std::string ports = MakeSystemReport(nullptr, driver);
    EXPECT_TRUE(std::regex_search(
        ports,
        std::regex("\\[COM\\]\nPort 25: COM25\nDevice id: 25: .+\nDevice 25: .+\n\n\\[USBPRINT")))
        << ports;
}

class HelpTest : public MainWindowTest {
protected:
    // The item of that text, without its key and its underlined letter; its menu is null for a
    // command.
    static bool FindItem(HMENU menu, const std::string& text, HMENU& submenu) {
        for (int place = 0; place < GetMenuItemCount(menu); ++place) {
            MENUITEMINFO item;
            item.fMask = MIIM_STRING;
            if (!GetMenuItemInfo(menu, static_cast<UINT>(place), true, item)) continue;
            std::string found = item.dwTypeData;
            std::erase(found, '&');
            if (found.substr(0, found.find('\t')) != text) continue;
            submenu = GetSubMenu(menu, place);
            return true;
        }
        return false;
    }
    static std::string ReadHelp() {
        const auto bytes = FileReadAll(MakeProgramFilePath("Vexora 3 Help.html")).value();
        return {bytes.begin(), bytes.end()};
    }
};

TEST_F(HelpTest, NamesCommandsAsTheMenusDo) {
    const std::string help = ReadHelp();
    static const std::regex path("<b>([^<]+ &gt; [^<]+)</b>");
    int found = 0;
    for (std::sregex_iterator each(help.begin(), help.end(), path), end; each != end; ++each) {
        std::string rest = (*each)[1];
        HMENU menu = GetMenu(window_->GetHandle());
        for (std::size_t next = 0; next != std::string::npos;) {
            constexpr std::string_view kNext = " &gt; ";
            next = rest.find(kNext);
            ASSERT_TRUE(FindItem(menu, rest.substr(0, next), menu)) << (*each)[1];
            if (next != std::string::npos) rest.erase(0, next + kNext.size());
        }
        ++found;
    }
    EXPECT_GT(found, 20);
}

TEST_F(HelpTest, HasTheListThatMessagesName) {
    const std::string help = ReadHelp();
    for (const int text : {TextId::CutFailed, TextId::DriverMissing, TextId::CommunicationError,
                           TextId::CutFailedForUnknownReason}) {
        const std::string message = LoadString(text);
        const std::size_t begin = message.rfind(" \"") + 2;
        const std::string title = message.substr(begin, message.rfind('"') - begin);
        EXPECT_THAT(help, HasSubstr("<h2>" + title + "</h2>")) << message;
    }
}

TEST_F(HelpTest, StandsBesideTheProgramAndSaysWhatCannotBeOpened) {
    EXPECT_TRUE(FileExists(MakeProgramFilePath("Vexora 3 Help.html")));
    EXPECT_FALSE(Choose(CommandId::OnlineForums)) << "grey without an address";
    AppSettings.forum_site = "nothing that opens";
    Answer(QMessageBox::Ok);
    EXPECT_TRUE(Choose(CommandId::OnlineForums));
    EXPECT_THAT(text_of_last_box, HasSubstr("nothing that opens"));
}

}  // namespace
