#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <string>
#include <vector>

namespace {

const auto kSource = std::filesystem::path(TEST_DATA).parent_path().parent_path().parent_path();

// The numbers that the pattern finds in the file.
std::vector<std::string> FindNumbers(const std::filesystem::path& file, const char* pattern) {
    std::ifstream stream(file);
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    const std::regex number(pattern);
    std::vector<std::string> found;
    for (std::sregex_iterator match(text.begin(), text.end(), number);
         match != std::sregex_iterator(); ++match)
        found.push_back((*match)[1]);
    return found;
}

// Toolbar and command tables take nothing but names; what the resources name is a number.
TEST(CommandIdsTest, EveryMenuItemAndKeyHasOneName) {
    const auto named = FindNumbers(kSource / "toolkit/resources/command_ids.h", R"(\w+ = (\d+))");
    for (const char* const file : {"resources/menus.json", "resources/keys.json"}) {
        const auto used = FindNumbers(kSource / file, R"xx(", (\d+)\])xx");
        EXPECT_FALSE(used.empty());
        for (const std::string& number : used)
            EXPECT_EQ(std::ranges::count(named, number), 1) << number << " of " << file;
    }
}

// Of two dialogs with one number, whatever their files, only one could open.
TEST(CommandIdsTest, EveryDialogHasANumberOfItsOwn) {
    std::vector<std::string> seen;
    for (const auto& file : std::filesystem::directory_iterator(kSource / "resources/dialogs")) {
        for (const std::string& number : FindNumbers(file, R"xx("(\d+)": *\{)xx")) {
            EXPECT_EQ(std::ranges::count(seen, number), 0) << number << " of " << file;
            seen.push_back(number);
        }
    }
    EXPECT_FALSE(seen.empty());
}

}  // namespace
