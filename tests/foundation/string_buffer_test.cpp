/*
 * Pins down the string buffer helpers at their edges: long texts, null input, suffixes, unsafe
 * characters and the ways between single bytes, UTF-8 and wide text. Each test builds its own
 * buffers, so their order doesn't matter.
 */
#include "foundation/string_buffer.h"

#include <gtest/gtest.h>

namespace {

TEST(StringBufferTest, FormatsTextsOfAnyLength) {
    // The lengths lie on both sides of 256 and far beyond it; the old text must be gone each time,
    // even for length 0.
    for (const std::size_t length : {0, 255, 256, 1000, 100000}) {
        CRV_StringBuffer buffer = "old";
        const std::string text(length, 'x');
        StringBufferFormat(buffer, "%s", text.c_str());
        EXPECT_EQ(buffer, text);
        EXPECT_EQ(FormatText("%s%d", text.c_str(), 1), text + "1");
    }
}

TEST(StringBufferTest, KeepsItsTextWhenThereIsNone) {
    CRV_StringBuffer buffer = "old";
    EXPECT_FALSE(StringBufferAssign(buffer, nullptr));
    EXPECT_FALSE(StringBufferAssignWide(buffer, nullptr));
    EXPECT_EQ(buffer, "old");
    EXPECT_EQ(StdStringFromCString(nullptr), "");
}

TEST(StringBufferTest, RemovesOnlyARealSuffix) {
    CRV_StringBuffer buffer = "x.svg";
    EXPECT_FALSE(StringBufferRemoveSuffix(buffer, ".SVG"));
    // A suffix that is the whole text stays, and the line before shows that case counts.
    EXPECT_FALSE(StringBufferRemoveSuffix(buffer, "x.svg"));
    EXPECT_TRUE(StringBufferRemoveSuffix(buffer, ".svg"));
    EXPECT_EQ(buffer, "x");
}

TEST(StringBufferTest, GivesOneUnderscoreForEachUnsafeCharacter) {
    CRV_StringBuffer buffer = "a b~{é}日\x7f";
    StringBufferReplaceUnsafeChars(buffer);
    EXPECT_EQ(buffer, "a_b~{é}日_");
    // E9 before a tab can't be UTF-8, so the bytes are read by the code page and come out as
    // UTF-8, with one underscore for the tab.
    buffer = "caf\xE9\t!";
    StringBufferReplaceUnsafeChars(buffer);
    EXPECT_EQ(buffer, "café_!");
    buffer = "Kreis für Кот";
    StringBufferReplaceUnsafeChars(buffer);
    EXPECT_EQ(buffer, "Kreis_für_Кот");
}

TEST(StringBufferTest, ConvertsEveryWayWithoutLoss) {
    EXPECT_EQ(StringBufferToUtf8("caf\xE9 \x80"), "café €");
    EXPECT_EQ(StringBufferToUtf8("café €"), "café €");
    // These bytes would encode the surrogate D800, which UTF-8 forbids. Each is therefore read
    // alone: ED as í, A0 as a no-break space, 80 as €.
    EXPECT_EQ(StringBufferToUtf8("\xED\xA0\x80"), "í\xC2\xA0€") << "half a pair is no UTF-8";
    CRV_StringBuffer buffer;
    EXPECT_TRUE(StringBufferAssignWide(buffer, L"Ж 🂡"));
    EXPECT_EQ(buffer, "Ж 🂡");
    EXPECT_EQ(StdStringToWide(buffer), L"Ж 🂡");
}

}  // namespace
