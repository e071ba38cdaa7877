/*
 * Tests the XML writer, reader and editable tree together: what is written must be accepted by
 * xmllint and read back equal, and files with old bytes, odd encodings or damage must be read or
 * refused in a fixed way. Most tests load text straight from memory; those that need real files
 * put them in the fixture's temporary folder. The helpers at the top build the large character
 * sample and work out what should be left of it after a round trip.
 */
#include <array>
#include <cstdlib>

#include "foundation/files.h"
#include "foundation/string_buffer.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "platform/system/text_encoding.h"
#include "tests/foundation/temporary_folder.h"

namespace {

using namespace std::string_literals;

class XmlTest : public WithTemporaryFolder {
protected:
    // What a value looks like in a file, and what comes back from it.
    std::string Written(std::string_view value) {
        // Without the header, the buffer holds nothing but the escaped value, so it can be
        // compared directly.
        CRV_XmlWriterMemory writer;
        writer.OpenBuffer({.write_header = false});
        writer.WriteEscaped(value);
        return writer.Text();
    }

    // An outside program judges whether the file is well-formed; exit status 0 means yes. The path
    // goes through the shell in single quotes, so it must not contain one itself.
    bool Accepted(const std::string& path) {
        return std::system(("xmllint --noout '" + path + "' 2>&1").c_str()) == 0;
    }
};

// Every character of the first plane, and some of each other one.
std::string ManyCharacters() {
    std::string text;
    // Goes one by one up to 0xFFFF and then in steps of 997, which adds about a thousand
    // characters from the higher planes. Surrogates are left out because they are no characters
    // and have no UTF-8 form.
    for (char32_t c = 0; c <= 0x10FFFF; c += c < 0x10000 ? 1 : 997) {
        if (c < 0xD800 || c > 0xDFFF) AppendUtf8(text, c);
    }
    return text;
}

// Tells which characters don't survive writing. XML 1.0 forbids control characters below 0x20
// apart from tab, line feed and carriage return, and also FFFE and FFFF. Those from 0x80 to 0x9F
// go too unless CodePage1252Byte finds a byte for them. 0x7F stays.
bool IsDropped(char32_t c) {
    const bool control = c < 0x20 && c != '\t' && c != '\n' && c != '\r';
    const bool high_control = c >= 0x80 && c < 0xA0 && !CodePage1252Byte(c);
    return control || high_control || c == 0xFFFE || c == 0xFFFF;
}

std::string WithoutDropped(std::string_view text) {
    std::string kept;
    for (std::size_t position = 0; position < text.size();) {
        // NextUtf8Character moves position past the character it returns, which is why the loop
        // has no step of its own.
        const char32_t c = NextUtf8Character(text, position);
        if (!IsDropped(c)) AppendUtf8(kept, c);
    }
    return kept;
}

TEST_F(XmlTest, HostileTextsPassTheJudgeAndReadBackEqual) {
    // The first text tries to break out of the attribute. The second has white space that a parser
    // would turn into plain spaces if it stood there unescaped, so it only comes back equal when
    // written as character references.
    const std::vector<std::string> texts = {
        "\"><script a='b'>&amp;&#x41;]]></xml>", " \t two\r\nlines \n",
        "\x01\x02 bell \a escape \x1b\x7f",      "Größe 5 € „ok“ Œuvre Ž",
        "Привет שלום سلام 你好 नमस्ते 🂡 e\u0301",  ManyCharacters(),
    };
    const std::string path = In("hostile.xml");
    CRV_XmlWriter writer;
    ASSERT_TRUE(writer.Open(path));
    writer.WriteText("<texts>\n");
    for (const std::string& text : texts) {
        writer.WriteText("<text").WriteAttribute("value", text).WriteText("/>\n");
    }
    writer.WriteText("</texts>");
    ASSERT_TRUE(writer.Close());
    EXPECT_TRUE(Accepted(path));

    CRV_XmlReader reader;
    ASSERT_TRUE(reader.LoadFromFile(path));
    std::size_t index = 0;
    for (const auto& text : XmlNodeGetChildren(XmlNodeFindChild(reader.GetFirstChild(), "texts"))) {
        ASSERT_LT(index, texts.size());
        // Compared inside EXPECT_TRUE, so a failure names the index and doesn't print tens of
        // thousands of characters.
        EXPECT_TRUE(XmlNodeGetValue(XmlAttributesFind(text, "value")) ==
                    WithoutDropped(texts[index]))
            << "text " << index;
        ++index;
    }
    // The loop checks only the children it meets; this catches texts that are missing at the end.
    EXPECT_EQ(index, texts.size());
}

TEST_F(XmlTest, ValuesHaveTheFormOfStoredFiles) {
    EXPECT_EQ(Written("a\t\"&\n\xC3\xA9"), "a&#x09;&quot;&amp;&#x0a;&#xe9;");
    // A character that the old code page has is written by its byte there: € is U+20AC but byte
    // 0x80. Ж has no such byte and is written by its code point, 0x416.
    EXPECT_EQ(Written("€"), "&#x80;");
    EXPECT_EQ(Written("Ж"), "&#x416;");
    EXPECT_EQ(Written("caf\xE9"), "caf&#xe9;") << "single bytes are the old code page's";

    CRV_XmlWriterMemory writer;
    writer.OpenBuffer();
    // Doubles are written with six significant digits and no trailing zeros, so a third becomes
    // 0.333333 and 100 has no point.
    writer.WriteDouble(0.5).WriteText(" ").WriteDouble(100).WriteText(" ").WriteDouble(1.0 / 3);
    writer.WriteText(" ").WriteInt(-7).WriteText(" ").WriteUInt(4294967295U).WriteText(" ");
    writer.WriteBool(true).WriteChar('A');
    EXPECT_EQ(writer.WriteBase64Text(""), 0U);
    // Returns the number of characters written: six bytes make two groups of three, each of which
    // becomes four characters.
    EXPECT_EQ(writer.WriteBase64Text("Vexora"), 8U);
    writer.OpenElement("pen", true);
    ASSERT_TRUE(writer.Close());
    EXPECT_EQ(writer.Text(),
              "<xml version=\"1.0\">\n0.5 100 0.333333 -7 4294967295 trueAVmV4b3Jh<pen />\n"
              "\n</xml>\n");
}

TEST_F(XmlTest, FilesBeginAndEndAsTheOptionsSay) {
    struct Case {
        CRV_XmlWriterOptions options;
        std::string text;
    };
    // By default the header opens an xml element that Close has to end. A declaration has no end
    // tag, and without a header only the text and its line break are left. Files get "\r\n",
    // whereas the memory writer in the test above uses "\n".
    const std::array<Case, 3> cases = {{
        {{}, "<xml version=\"1.0\" encoding=\"UTF-8\">\r\n<a/>\r\n</xml>\r\n"},
        {{.declaration_header = true}, "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\r\n<a/>\r\n"},
        {{.write_header = false}, "<a/>\r\n"},
    }};
    for (const Case& one : cases) {
        CRV_XmlWriter writer;
        ASSERT_TRUE(writer.Open(In("a.xml"), one.options));
        writer.WriteText("<a/>");
        ASSERT_TRUE(writer.Close());
        EXPECT_EQ(FileReadText(In("a.xml")), one.text);
    }
    CRV_XmlWriter writer;
    // The last argument forbids replacing. Open must fail without touching the file, so the text
    // of the last case still stands there afterwards.
    EXPECT_FALSE(writer.Open(In("a.xml"), {}, false)) << "an existing file is not replaced unasked";
    EXPECT_EQ(FileReadText(In("a.xml")), cases[2].text);
}

TEST_F(XmlTest, ValuesAreReadByTheirType) {
    CRV_XmlReader reader;
    ASSERT_TRUE(reader.LoadFromText(
        "<a minus='-7' fraction=' 3.9' mixed='12px' huge='99999999999' hex='0x10' octal='010' "
        "colour='4294967295' word='abc' nan='nan' endless='1e999' beyond='-1e300' yes='TRUE' "
        "one='1' empty='' "
        "data='VmV4\nb3Jh' nodata='!!'/>"));
    const CRV_XmlNodeHandle root = reader.GetFirstChild();
    const auto find = [&](std::string_view name) { return XmlAttributesFind(root, name); };

    EXPECT_EQ(XmlNodeGetInt(find("minus")), -7);
    // Leading spaces are skipped and the fraction is cut off, not rounded. In the same way "12px"
    // is read up to the first character that doesn't fit.
    EXPECT_EQ(XmlNodeGetInt(find("fraction")), 3);
    EXPECT_EQ(XmlNodeGetInt(find("mixed")), 12);
    // A number beyond the range stops at the largest int instead of wrapping round.
    EXPECT_EQ(XmlNodeGetInt(find("huge")), 2147483647);
    EXPECT_EQ(XmlNodeGetInt(find("missing")), 0);
    // The prefix chooses the base: 0x10 is 16 and 010 is 8.
    EXPECT_EQ(XmlNodeGetUInt(find("hex")), 16U);
    EXPECT_EQ(XmlNodeGetUInt(find("octal")), 8U);
    EXPECT_EQ(XmlNodeGetUInt(find("colour")), 4294967295U);
    EXPECT_EQ(XmlNodeGetDouble(find("fraction")), 3.9);
    EXPECT_EQ(XmlNodeGetDouble(find("missing"), 1.5), 1.5);
    // The fallback is for attributes that are missing. One that is there but holds no finite
    // number gives 0, not 1.5.
    for (const char* name : {"word", "nan", "endless"}) {
        EXPECT_EQ(XmlNodeGetDouble(find(name), 1.5), 0) << name;
    }
    // -1e300 fits in a double but is still refused as too large, and then the variable keeps the
    // value it had.
    double factor = 2;
    XmlReadAttribute(root, "beyond", factor);
    EXPECT_EQ(factor, 2) << "products of such numbers would be none";
    // The word counts in capitals too, while the digit 1 is not taken for true.
    EXPECT_TRUE(XmlNodeGetBool(find("yes")));
    EXPECT_FALSE(XmlNodeGetBool(find("one")));
    // The line break within the value is skipped: VmV4 gives "Vex" and b3Jh gives "ora". A value
    // that is no base64 gives nullopt, so callers can tell it from empty data.
    EXPECT_EQ(XmlNodeGetBase64(find("data")),
              std::vector<std::uint8_t>({'V', 'e', 'x', 'o', 'r', 'a'}));
    EXPECT_EQ(XmlNodeGetBase64(find("empty")), std::vector<std::uint8_t>());
    EXPECT_EQ(XmlNodeGetBase64(find("nodata")), std::nullopt);

    int kept = 5;
    EXPECT_FALSE(XmlReadAttribute(root, "missing", kept));
    EXPECT_EQ(kept, 5);
    EXPECT_TRUE(XmlReadAttribute(root, "minus", kept));
    EXPECT_EQ(kept, -7);
}

// A photo may stand in a project a hundred times.
TEST_F(XmlTest, LongValuesTakeMemoryOnce) {
    // The second value has the same length and differs from the first only in its last character,
    // so sharing by length or by the beginning alone would mix them up.
    const std::string photo(100'000, 'a'), other = photo.substr(1) + 'b';
    CRV_XmlReader reader;
    ASSERT_TRUE(reader.LoadFromText("<xml><i d=\"" + photo + "\"/><i d=\"" + other + "\"/><i d=\"" +
                                    photo + "\" e=\"short\"/></xml>"));
    std::vector<std::string_view> values;
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(reader.GetFirstChild()))
        values.push_back(XmlNodeGetValue(XmlAttributesFind(child, "d")));
    ASSERT_EQ(values.size(), 3U);
    EXPECT_TRUE(values[0] == photo && values[1] == other);
    // Equal addresses, not just equal texts: the third value uses the storage of the first.
    EXPECT_EQ(values[2].data(), values[0].data());
}

TEST_F(XmlTest, OldBytesAreReadWhateverTheFileDeclares) {
    // E9 and 80 don't form UTF-8 here, so they are read by code page 1252 under each declaration.
    // Strict ISO-8859-1 would make 80 a control character instead of €.
    for (const std::string encoding : {"UTF-8", "ISO-8859-1", "windows-1252"}) {
        CRV_XmlReader reader;
        ASSERT_TRUE(reader.LoadFromText("<?xml version='1.0' encoding='" + encoding +
                                        "'?><a name='caf\xE9 5 \x80'/>"))
            << encoding;
        EXPECT_EQ(XmlNodeGetValue(XmlAttributesFind(reader.GetFirstChild(), "name")), "café 5 €")
            << encoding;
    }
}

TEST_F(XmlTest, TextsInOtherEncodingsAreRead) {
    // A known encoding is converted, even where a second byte looks like ASCII, as 5C in Shift JIS
    // looks like a backslash. A declared UTF-16 is ignored because the text plainly has single
    // bytes, and an unknown name falls back to the old code page.
    const struct {
        std::string encoding, value, expected;
    } cases[] = {
        {"iso-8859-2", "\xB1", "ą"},
        {"shift_jis", "\x83\x5C", "ソ"},
        {"koi8-r", "plain", "plain"},
        {"utf8", "é", "é"},
        {"UTF-16", "only says so", "only says so"},
        {"of-nobody", "caf\xE9", "café"},
    };
    for (const auto& [encoding, value, expected] : cases) {
        CRV_XmlReader reader;
        ASSERT_TRUE(reader.LoadFromText("<?xml version='1.0' encoding='" + encoding +
                                        "'?><a name='" + value + "'/>"))
            << encoding;
        EXPECT_EQ(XmlNodeGetValue(XmlAttributesFind(reader.GetFirstChild(), "name")), expected)
            << encoding;
    }
}

TEST_F(XmlTest, DamagedFilesAreRefusedWhole) {
    const std::string text = "<xml version=\"1.0\"><page id=\"1\"><layer/></page></xml>";
    CRV_XmlReader reader;
    // Cuts the text at each length short of the whole. A reader that refuses a text must also
    // offer no node of the part it had understood.
    for (std::size_t length = 0; length < text.size(); ++length) {
        EXPECT_FALSE(reader.LoadFromText(text.substr(0, length))) << length;
        EXPECT_FALSE(reader.GetFirstChild());
    }
    EXPECT_FALSE(reader.LoadFromFile(In("missing.xml")));
    EXPECT_FALSE(reader.LoadFromFile(folder_));

    std::string deep;
    // Depth has to be limited by the reader, since code that goes down one call per level would
    // run out of stack.
    for (int i = 0; i < 100000; ++i) deep += "<g>";
    EXPECT_FALSE(reader.LoadFromText(deep)) << "readers recurse";

    // Each entity stands for the one before it twice, so e39 would grow to 2 * 2^39 characters,
    // over a million million. The reader must refuse that instead of expanding it.
    std::string laughs = "<!DOCTYPE a [<!ENTITY e0 'ha'>";
    for (int i = 1; i < 40; ++i) {
        const std::string inner = "&e" + std::to_string(i - 1) + ";";
        laughs += "<!ENTITY e" + std::to_string(i) + " '" + inner + inner + "'>";
    }
    EXPECT_FALSE(reader.LoadFromText(laughs + "]><a b='&e39;'/>"));
}

TEST_F(XmlTest, AnEditedTreeKeepsWhatADrawingShows) {
    const std::string path = In("drawing.svg");
    ASSERT_TRUE(FileWriteAll(
        path,
        "<?xml version=\"1.0\" encoding=\"ISO-8859-1\" standalone=\"no\"?>\n"
        "<svg a=\"&lt;1&gt;\"><vexo_meta title=\"old\"/><g><path d=\"M0 0\"/></g>\n"
        "<text><tspan>caf\xE9</tspan><tspan> </tspan>b  <b>c</b></text><style>a > b</style></svg>"s));
    CRV_XmlTree tree;
    ASSERT_TRUE(XmlTreeLoadFile(tree, path));
    const auto root = tree.Root();
    // Removing the element and adding it anew puts it behind the drawing. Setting title a second
    // time replaces the value in its old place, so it still comes before artist.
    tree.RemoveChild(root, tree.FindChild(root, "vexo_meta"));
    const auto meta = tree.AddChild(root, "vexo_meta");
    tree.SetAttribute(meta, "title", "new");
    tree.SetAttribute(tree.AddChild(meta, "kw"), "val", "\"q\"");
    tree.SetAttribute(meta, "artist", "me");
    tree.SetAttribute(meta, "title", "newer");
    ASSERT_TRUE(XmlTreePrintDocument(tree, path));

    // Added elements are indented by three spaces a level, but nothing is put between the parts of
    // the text element, where white space would be drawn. The byte E9 has become UTF-8 and the
    // declaration says so, while standalone is kept.
    EXPECT_EQ(
        FileReadText(path),
        "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\"?>\n"
        "<svg a=\"&lt;1&gt;\"><g>\n"
        "      <path d=\"M0 0\"/>\n"
        "   </g>\n"
        "   <text><tspan>café</tspan><tspan> </tspan>b  <b>c</b></text><style>a &gt; b</style>\n"
        "   <vexo_meta title=\"newer\" artist=\"me\">\n"
        "      <kw val=\"&quot;q&quot;\"/>\n"
        "   </vexo_meta>\n"
        "</svg>\n");
    EXPECT_TRUE(Accepted(path));
}

}  // namespace
