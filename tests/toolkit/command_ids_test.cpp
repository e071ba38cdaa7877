#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>
#include <string>

namespace {

// The numbers that the pattern finds in a file of the source.
std::set<std::string> FindNumbers(const std::string& file, const char* pattern) {
    const auto source = std::filesystem::path(TEST_DATA).parent_path().parent_path().parent_path();
    std::ifstream stream(source / file);
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    const std::regex number(pattern);
    std::set<std::string> found;
    for (std::sregex_iterator match(text.begin(), text.end(), number);
         match != std::sregex_iterator(); ++match)
        found.insert((*match)[1]);
    return found;
}

// Toolbar and command tables take nothing but names; what the resources name is a number.
TEST(CommandIdsTest, EveryMenuItemAndKeyHasAName) {
    const std::set<std::string> named = FindNumbers("toolkit/command_ids.h", R"(\w+ = (\d+))");
    for (const char* const file : {"resources/menus.json", "resources/keys.json"}) {
        const std::set<std::string> used = FindNumbers(file, R"xx(", (\d+)\])xx");
        EXPECT_FALSE(used.empty());
        for (const std::string& number : used)
            EXPECT_TRUE(named.contains(number)) << number << " of " << file;
    }
}

}  // namespace
