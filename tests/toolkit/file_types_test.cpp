/*
 * Checks how patterns become described entries of a file filter list, and how the extension of a
 * path is compared with a list of extensions.
 */
#include "toolkit/desktop/file_types.h"

#include <gmock/gmock.h>

#include "foundation/extension_list.h"

namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

TEST(FileTypesTest, SinglePatternsAreDescribedByTheTable) {
    CRV_FileFilterList list;
    // The lookup minds the case: "*.PNG" gets an empty description, just like "*.pct", while
    // "*.png" gets one.
    for (const char* pattern : {"*.png", "*.pct", "*.vexd3", "*.PNG"})
        FileFilterListAddPattern(list, pattern);
    // A semicolon joins patterns of one kind, so these two strings give two groups, the first with
    // two patterns.
    const std::vector<std::string> all = {"*.svg;*.svgz", "*.pdf"};
    FileFilterListAddGroup(list, "Drawings", all);
    std::vector<std::string> descriptions;
    for (const FileFilterEntry& entry : list.entries) descriptions.push_back(entry.description);
    EXPECT_THAT(descriptions, ElementsAre("PNG (*.png)", "", "Vexora 3 (*.vexd3)", "", "Drawings"));
    ASSERT_EQ(list.entries.back().groups.size(), 2u);
    EXPECT_THAT(list.entries.back().groups[0].patterns, ElementsAre("*.svg", "*.svgz"));
}

TEST(FileTypesTest, ExtensionsCompareInAnyCase) {
    CRV_ExtensionList list;
    ExtensionListAdd(list, "jpg");
    ExtensionListAdd(list, "");
    ExtensionListAdd(list, "jpeg");
    CRV_ExtensionList file;
    ExtensionListSetFromPath(file, "/home/me/Photo.one.JPEG");
    EXPECT_TRUE(ExtensionListMatchesAny(list, file));
    // A dot in a folder's name starts no extension. The list for the file becomes empty, and the
    // empty entry added above doesn't match it.
    ExtensionListSetFromPath(file, "/home/me.jpg/photo");
    EXPECT_THAT(file.extensions, IsEmpty());
    EXPECT_FALSE(ExtensionListMatchesAny(list, file));
}

}  // namespace
