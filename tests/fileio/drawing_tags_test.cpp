#include "fileio/library/drawing_tags.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include "foundation/files.h"
#include "tests/foundation/temporary_folder.h"

namespace {

const DrawingTags kTags{"Stern & <Mond>", "Őrsi", "\"quoted\"", "two\nlines", {"a", "é"}};

class DrawingTagsTest : public WithTemporaryFolder {};

struct Drawing {
    std::string before, element, after;
};

TEST_F(DrawingTagsTest, NothingButTheElementChanges) {
    const Drawing drawings[] = {
        {"<?xml version='1.0'?>\n<!-- c --><!DOCTYPE svg [<!ENTITY e 'x'>]>\n<?xml-stylesheet a?>"
         "<svg  xmlns='http://www.w3.org/2000/svg'><g id='&e;'/>\r\n",
         "<vexo_meta title='old'><keywords><kw val='x'/></keywords></vexo_meta>", "<g/></svg>\n"},
        {"<svg><g><vexo_meta title='not this one'/></g>", "", "</svg>"},
        {"<?xml version='1.0' encoding='windows-1252'?><svg a='\xE9'>", "<vexo_meta/>",
         "<p b='\xFC'/></svg>"},
    };
    for (const Drawing& drawing : drawings) {
        const std::string path = In("drawing.svg");
        ASSERT_TRUE(FileWriteAll(path, drawing.before + drawing.element + drawing.after));
        ASSERT_TRUE(WriteDrawingTags(path, kTags, path));
        const std::string text = FileReadText(path).value();
        EXPECT_TRUE(text.starts_with(drawing.before + "<vexo_meta title="));
        EXPECT_TRUE(text.ends_with("</vexo_meta>" + drawing.after));
        DrawingTags read;
        ASSERT_TRUE(ReadDrawingTags(path, read));
        EXPECT_EQ(read, kTags);
        // Once more the same.
        ASSERT_TRUE(WriteDrawingTags(path, kTags, path));
        EXPECT_EQ(FileReadText(path).value(), text);
    }
}

TEST_F(DrawingTagsTest, CompressedDrawingsStayCompressed) {
    const std::string path = In("drawing.svgz");
    const gzFile file = gzopen(path.c_str(), "wb");
    gzputs(file, "<svg/><!-- c -->");
    gzclose(file);
    ASSERT_TRUE(WriteDrawingTags(path, kTags, path));
    EXPECT_TRUE(FileReadText(path).value().starts_with("\x1F\x8B"));
    DrawingTags read;
    ASSERT_TRUE(ReadDrawingTags(path, read));
    EXPECT_EQ(read, kTags);
}

TEST_F(DrawingTagsTest, WhatIsNoDrawingStaysAsItWas) {
    const std::string path = In("broken.svg");
    for (const char* const text : {"", "<svg><g></svg>", "\x1F\x8Bxx"}) {
        ASSERT_TRUE(FileWriteAll(path, std::string_view(text)));
        EXPECT_FALSE(WriteDrawingTags(path, kTags, path));
        EXPECT_EQ(FileReadText(path).value(), text);
        DrawingTags read;
        EXPECT_FALSE(ReadDrawingTags(path, read));
    }
}

}  // namespace
