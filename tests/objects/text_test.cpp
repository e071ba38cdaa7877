#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <random>

#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "document/outline/path_editing.h"
#include "geometry/engine_object.h"
#include "objects/text/font_manager.h"
#include "objects/text/text.h"
#include "objects/text/text_style.h"
#include "platform/system/text_encoding.h"
#include "tests/document/outlines.h"
#include "tests/document/project_harness.h"
#include "tests/objects/made_font.h"

namespace {

std::unique_ptr<CRV_VexoObjectGlyph> Letter(
    char32_t character, TextSubtype type = TextSubtype::Plain,
    const CRV_VexoGlyphSettings& settings = {},
    const CRV_VexoFont& font = CRV_VexoFont("DejaVu Sans")) {
    auto letter = std::make_unique<CRV_VexoObjectGlyph>();
    EXPECT_TRUE(letter->Build({character, font, type, settings}));
    return letter;
}

void Type(CRV_VexoObject& text, std::u32string_view characters) {
    const TextSubtype type = text.AsText()->GetSubtype();
    for (const char32_t character : characters) text.AddChild(Letter(character, type));
}

std::vector<CRV_Point> PlacesIn(const CRV_VexoObject& text) {
    std::vector<CRV_Point> places;
    for (const CRV_VexoObject* const letter : text.children) {
        const std::vector<CRV_Point> more = Places(*letter);
        places.insert(places.end(), more.begin(), more.end());
    }
    return places;
}

// A circle with a text on it, as a page groups them.
struct TextOnCircle {
    explicit TextOnCircle(double radius) {
        auto made = std::make_unique<CRV_VexoObjectShape>();
        shape = made.get();
        ObjectAddCircle(*shape, {0, 0, 2 * radius, 2 * radius});
        ObjectFinishPaths(*shape);
        shape->pen = {};
        auto line = std::make_unique<CRV_VexoObjectGroupTextPath>();
        text = line.get();
        group.AddChild(std::move(made));
        group.AddChild(std::move(line));
        group.FinishLinking();
    }

    CRV_VexoObjectGroupPath group;
    CRV_VexoObject* shape;
    CRV_VexoObjectGroupTextPath* text;
};

// What a saved project holds from its pages on.
std::string_view PagesOf(std::string_view saved) {
    return saved.substr(std::min(saved.find("<pages"), saved.size()));
}

class Texts : public ProjectTest {
protected:
    Texts() { EnterTexts(); }
};

}  // namespace

TEST_F(Texts, StandOnTheirLine) {
    CRV_VexoObjectGroupText text;
    Type(text, U"HI H");
    EXPECT_NEAR(text.bounds.max_y, 0, 1e-9) << "the baseline";
    EXPECT_NEAR(text.GetHeight(), 0.729 * 2048 / 2048 * 96 / 96, 0.001) << "as the font has it";
    CRV_VexoObjectGroupText moved;
    moved.Translate(5, 5);
    Type(moved, U"H H");
    EXPECT_GE(moved.GetX(), 5) << "a blank takes no room elsewhere";
    const double pitch = text.GetLetter(0).GetAdvance();
    text.SetTrackingForRange(2, true);
    EXPECT_NEAR(text.GetLetter(1).GetCellEdge(true).from.x, 2 * pitch * 96, 1e-9);
    text.SetTrackingForRange(1, true);
    text.SetFontSizeForRange(3, true);
    EXPECT_NEAR(text.bounds.max_y, 0, 1e-9);
    EXPECT_NEAR(text.GetHeight(), 3 * 0.729, 0.003);

    CRV_VexoObjectGroupText column(TextSubtype::Vertical);
    Type(column, U"Hji");
    for (const CRV_VexoObject* const letter : column.children)
        EXPECT_NEAR(letter->bounds.min_x, -letter->bounds.max_x, 1e-9) << "in the middle";
    EXPECT_NEAR(column.GetLetter(2).GetCellEdge(true).from.y, 2 * 96, 1e-9);
}

TEST_F(Texts, RandomTypingGivesTheTextTypedAfresh) {
    std::mt19937 random(5);
    for (const TextSubtype subtype :
         {TextSubtype::Plain, TextSubtype::Vertical, TextSubtype::OnPath}) {
        CRV_VexoObjectGroupText straight(subtype), straight_again(subtype);
        const TextOnCircle circle(400), circle_again(400);
        const bool on_path = subtype == TextSubtype::OnPath;
        CRV_VexoObjectGroupText& text = on_path ? *circle.text : straight;
        CRV_VexoObjectGroupText& fresh = on_path ? *circle_again.text : straight_again;
        std::u32string expected;
        for (int step = 0; step < 300; ++step) {
            const int count = text.CountLetters();
            const int cursor = static_cast<int>(random() % static_cast<unsigned>(count + 1));
            const int end = random() % 4 == 0 ? std::min(cursor + 2, count) : cursor;
            text.SetCursor(cursor, end);
            const auto from = static_cast<std::size_t>(cursor);
            const auto size = static_cast<std::size_t>(end - cursor);
            if (random() % 3 == 0) {
                const bool backspace = random() % 2 == 0;
                const bool deletes = text.DeleteAtCursor(backspace);
                const std::size_t at = size > 0 || !backspace ? from : from - 1;
                EXPECT_EQ(deletes, at < expected.size());
                if (deletes) expected.erase(at, std::max<std::size_t>(size, 1));
            } else {
                const char32_t letter = U"Aőgi €W"[random() % 7];
                text.AddChild(Letter(letter, subtype));
                expected.replace(from, size, 1, letter);
            }
        }
        Type(fresh, expected);
        EXPECT_EQ(PlacesIn(text), PlacesIn(fresh));
    }
}

TEST_F(Texts, LettersStandOnACircle) {
    constexpr double kRadius = 300;
    TextOnCircle circle(kRadius);
    Type(*circle.text, U"HHHHHHHHHHHHHHHHHHHHHHHHHHHHHH");
    const auto check = [&](double scale) {
        for (const CRV_VexoObject* const letter : circle.text->children) {
            double nearest = 1e9;
            for (const CRV_Point place : Places(*letter)) {
                nearest = std::min(nearest, std::abs(VectorLength(place * (1 / scale) -
                                                                  CRV_Point{kRadius, kRadius}) -
                                                     kRadius));
            }
            EXPECT_LT(nearest, 0.2);
        }
    };
    check(1);
    const std::vector<CRV_Point> placed = PlacesIn(*circle.text);
    for (int i = 0; i < 50; ++i) circle.text->AttachToPath();
    EXPECT_EQ(PlacesIn(*circle.text), placed);

    // However the transform is kept, the text looks the same.
    circle.group.Scale(2, 2);
    const std::vector<CRV_Point> enlarged = PlacesIn(*circle.text);
    check(2);
    circle.group.BakeTransform();
    const std::vector<CRV_Point> baked = PlacesIn(*circle.text);
    for (std::size_t i = 0; i < baked.size(); ++i)
        EXPECT_LT(VectorLength(baked[i] - enlarged[i]), 0.05);
}

TEST_F(Texts, ClicksCountAlongTheLettersCells) {
    CRV_VexoObjectGroupText text;
    Type(text, U"HH");
    text.RotateBy(180);
    const CRV_Point first = text.GetLetter(0).GetCenter();
    text.PlaceCursorAtPoint(first.x - 0.1, first.y);
    EXPECT_EQ(text.GetCursor(), 1) << "upside down its left half is the second";
    text.PlaceCursorAtPoint(first.x + 0.1, first.y);
    EXPECT_EQ(text.GetCursor(), 0);
}

TEST_F(Texts, AreStoredAsTheyLie) {
    CRV_VexoGlyphSettings odd;
    odd.width = 1.5;
    odd.vertical_offset = 0.25;
    odd.rotation = odd.skew = 30;
    ASSERT_TRUE(OpenRows(""));
    for (const TextSubtype subtype : {TextSubtype::Plain, TextSubtype::Vertical}) {
        auto text = std::make_unique<CRV_VexoObjectGroupText>(subtype);
        Type(*text, U"Aő€");
        text->AddChild(Letter(U'g', subtype, odd));
        text->RotateBy(20);
        PageAddObject(*document.current_page, std::move(text));
    }
    const PagePicture before(document);
    const std::string saved = Save();
    EXPECT_NE(saved.find("glyph_id=\"128\""), std::string::npos) << "the euro of the old code page";
    EXPECT_NE(saved.find("glyph_id=\"337\""), std::string::npos);
    ASSERT_TRUE(OpenBytes(saved));
    EXPECT_EQ(before.Area(0xFFFFFF), PagePicture(document).Area(0xFFFFFF));
    EXPECT_TRUE(PagesOf(Save()) == PagesOf(saved));
}

TEST_F(Texts, AMissingFontKeepsItsNameAndTheLettersTheirLook) {
    ASSERT_TRUE(OpenRows(""));
    auto text = std::make_unique<CRV_VexoObjectGroupText>();
    Type(*text, U"Ag");
    PageAddObject(*document.current_page, std::move(text));
    std::string saved = Save();
    const std::string name = "name=\"DejaVu Sans\" bold";
    for (std::size_t at = 0; (at = saved.find(name, at)) != std::string::npos;)
        saved.replace(at, name.size(), "name=\"No Such Font\" bold");
    ASSERT_TRUE(OpenBytes(saved));
    EXPECT_TRUE(PagesOf(Save()) == PagesOf(saved));
}

TEST_F(Texts, FailedChangesLeaveLettersAlone) {
    CRV_VexoObjectGroupText text;
    Type(text, U"Ab");
    const std::vector<CRV_Point> before = PlacesIn(text);
    for (const double bad : {0.0, -1.0, 1e308, std::nan("")}) {
        text.SetFontSizeForRange(bad, true);
        text.SetFontWidthForRange(bad, true);
        text.SetTrackingForRange(bad, true);
    }
    EXPECT_EQ(PlacesIn(text), before);
}

TEST_F(Texts, ConvertingToOutlinesChangesNoPixel) {
    ASSERT_TRUE(OpenRows(""));
    CRV_VexoPage& page = *document.current_page;
    CRV_VexoGlyphSettings wide;
    wide.width = 1.7;
    wide.vertical_offset = 0.1;
    auto group = std::make_unique<CRV_VexoObjectGroupPath>();
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    ObjectAddCircle(*shape, {200, 200, 800, 800});
    ObjectFinishPaths(*shape);
    auto text = std::make_unique<CRV_VexoObjectGroupTextPath>();
    CRV_VexoObjectGroupTextPath& words = *text;
    group->AddChild(std::move(shape));
    group->AddChild(std::move(text));
    group->FinishLinking();
    for (const char32_t letter : U"Round")
        if (letter != 0) words.AddChild(Letter(letter, TextSubtype::OnPath, wide));
    const std::vector<CRV_Point> before = PlacesIn(words);
    std::vector<CRV_Point> after;
    for (const auto& outline : words.CollectGlyphShapes()) {
        const std::vector<CRV_Point> places = Places(*outline);
        after.insert(after.end(), places.begin(), places.end());
    }
    EXPECT_EQ(before, after);
    PageAddObject(page, std::move(group));
    const PagePicture drawn(document);
    ASSERT_TRUE(OpenBytes(Save()));
    EXPECT_EQ(drawn.Area(0xFFFFFF), PagePicture(document).Area(0xFFFFFF)) << "nor does storing it";
}

// Whatever a file says of a letter, the project opens, can be edited and is saved.
TEST_F(Texts, OddValuesInFilesDoNoHarm) {
    ASSERT_TRUE(OpenRows(""));
    auto made = std::make_unique<CRV_VexoObjectGroupText>();
    Type(*made, U"ab");
    PageAddObject(*document.current_page, std::move(made));
    const std::string saved = Save();
    for (const std::string name :
         {"glyph_id", "ascent", "advance_width", "font_size", "em", "font_tracking", "font_width",
          "font_rotate", "em_xmin", "emw", "a", "e"}) {
        for (const char* const value : {"0", "-1", "1e308", "nan", ""}) {
            std::string odd = saved;
            const std::size_t letter = odd.find("<glyph ");
            const std::size_t at = odd.find(" " + name + "=\"", letter) + name.size() + 3;
            odd.replace(at, odd.find('"', at) - at, value);
            ASSERT_TRUE(OpenBytes(odd)) << name << value;
            CRV_VexoObjectGroupText* const text =
                TextBehind(document.current_page->layers.Back()->Objects().front().get());
            ASSERT_NE(text, nullptr);
            text->AddChild(Letter(U'c'));
            text->SetFontSizeForRange(2, true);
            EXPECT_NE(Save().find("</group_text>"), std::string::npos);
        }
    }
}

TEST_F(Texts, AFontFileKeepsItsNameInAnyScript) {
    auto bytes = FileReadAll(FindInstalledFont("DejaVu Sans", false, false).path);
    ASSERT_TRUE(bytes);
    constexpr std::array<std::uint8_t, 6> kLatin{0, 'D', 0, 'e', 0, 'j'};
    for (auto at = bytes->begin();
         (at = std::search(at, bytes->end(), kLatin.begin(), kLatin.end())) != bytes->end(); ++at) {
        at[0] = 0x03;
        at[1] = 0xA9;
    }
    ASSERT_TRUE(FileWriteAll(In("greek.ttf"), *bytes));
    CRV_VexoFont font;
    ASSERT_TRUE(FontLoadFile(font, In("greek.ttf")));
    EXPECT_EQ(font.face_name, "ΩejaVu Sans");
}

// Many fonts for handwriting draw each stroke of a letter by itself.
TEST_F(Texts, StrokesOfALetterAreOneArea) {
    const MadeFont::Contour bar{{0, 400}, {900, 400}, {900, 500}, {0, 500}},
        stem{{400, 0}, {500, 0}, {500, 900}, {400, 900}}, hole{{100, 420}, {200, 420}, {200, 480}};
    const auto bytes = MadeFont::WithLetter({bar, stem, hole});
    for (const char* file : {"cross.ttf", "cross.opf"}) {
        ASSERT_TRUE(FileWriteAll(In(file), bytes));
        CRV_VexoFont font;
        ASSERT_TRUE(FontLoadFile(font, In(file)));
        const auto letter = Letter(U'x', {}, {}, font);
        if (font.open_path) {
            EXPECT_EQ(letter->sub_paths.size(), 3u) << "its lines are meant as lines";
            continue;
        }
        ASSERT_EQ(letter->sub_paths.size(), 2u);
        EXPECT_EQ(SubPathCountAnchors(*letter->sub_paths[0]), 12);
        EXPECT_EQ(SubPathCountAnchors(*letter->sub_paths[1]), 3) << "the hole";
        EXPECT_NEAR(letter->GetWidth(), 0.9, 1e-9);

        auto text = std::make_unique<CRV_VexoObjectGroupText>();
        text->AddChild(Letter(U'x', {}, {}, font));
        DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
        PageAddObject(*document.current_page, std::move(text));
        ASSERT_TRUE(OpenBytes(Save()));
        const CRV_VexoObject& opened =
            *document.current_page->layers.Front()->GetObject(0)->GetChild(0);
        EXPECT_EQ(opened.sub_paths.size(), 2u);
    }
}

// In the font every sign has such a line.
TEST_F(Texts, LinesWithinLettersStayWhenTheyAreMadeBold) {
    const MadeFont::Contour stroke{{0, 0}, {0, 900}, {400, 900}, {400, 0}},
        line{{190, 100}, {210, 100}, {210, 800}, {190, 800}};
    ASSERT_TRUE(FileWriteAll(In("inline.ttf"), MadeFont::WithLetter({stroke, line})));
    CRV_VexoFont font;
    ASSERT_TRUE(FontLoadFile(font, In("inline.ttf")));
    font.bold = true;
    const auto letter = Letter(U'x', {}, {}, font);
    ASSERT_EQ(letter->sub_paths.size(), 2u);
    EXPECT_GT(letter->GetWidth(), 0.43);
    EXPECT_NEAR(SubPathSourceBounds(*letter->sub_paths[1]).Width(), 0.02 * InternalUnitsPerInch,
                0.01);
}

TEST_F(Texts, NewLettersAreWeldedLikeTheirText) {
    auto made = std::make_unique<CRV_VexoObjectGroupText>();
    CRV_VexoObjectGroupText& text = *made;
    text.SetWeld(true);
    Type(text, U"ab");
    EXPECT_TRUE(text.GetLetter(1).weld);

    ASSERT_TRUE(OpenRows(""));
    PageAddObject(*document.current_page, std::move(made));
    text.GetLetter(1).weld = false;  // as older versions stored it
    ASSERT_TRUE(OpenBytes(Save()));
    const CRV_VexoObject& opened = *document.current_page->layers.Front()->GetObject(0);
    EXPECT_TRUE(opened.GetChild(1)->weld);
}

TEST_F(Texts, SkewingATextDoesNotChangeHowItsLettersTurn) {
    auto made = std::make_unique<CRV_VexoObjectGroupText>();
    Type(*made, U"ab");
    made->SetRotateType(RotateType::Skew);
    ASSERT_TRUE(OpenRows(""));
    PageAddObject(*document.current_page, std::move(made));
    ASSERT_TRUE(OpenBytes(Save()));
    auto* const text =
        dynamic_cast<CRV_VexoObjectGroupText*>(document.current_page->layers.Front()->GetObject(0));
    ASSERT_NE(text, nullptr);
    text->SetRotateForRange(30, true);
    EXPECT_EQ(text->GetLetter(0).GetSettings().skew, 30) << "they turn as a whole";
    EXPECT_EQ(text->rotate_type, RotateType::Skew);
}

// Its ascent and descent are more than one em together.
TEST_F(Texts, AFontIsTheSameInstalledAndLoaded) {
    CRV_VexoFont loaded;
    ASSERT_TRUE(FontLoadFile(loaded, FindInstalledFont("DejaVu Sans", false, false).path));
    CRV_VexoGlyphSettings large;
    large.size = 2;
    const auto type = [&](CRV_VexoObjectGroupText& text, const CRV_VexoFont& font) {
        for (const char32_t letter : {U'H', U' ', U'g'})
            text.AddChild(Letter(letter, text.GetSubtype(), large, font));
        return PlacesIn(text);
    };
    const auto expect_same = [](const std::vector<CRV_Point>& a, const std::vector<CRV_Point>& b) {
        ASSERT_EQ(a.size(), b.size());
        for (std::size_t i = 0; i < a.size(); ++i) EXPECT_LT(VectorLength(a[i] - b[i]), 1e-6);
    };
    CRV_VexoObjectGroupText text, other;
    expect_same(type(text, CRV_VexoFont("DejaVu Sans")), type(other, loaded));
    const TextOnCircle circle(400), other_circle(400);
    expect_same(type(*circle.text, CRV_VexoFont("DejaVu Sans")), type(*other_circle.text, loaded));
}

TEST_F(Texts, AFamilyInSeveralFilesIsWrittenWithTheOneOfEachStyle) {
    CRV_VexoFontManager fonts;
    CurrentFontManager = &fonts;
    const auto copy = [&](const char* name, bool bold, bool italic) {
        const std::string file = FindInstalledFont("DejaVu Sans", bold, italic).path;
        std::filesystem::copy_file(file, In(std::string("fonts/") + name));
    };
    const auto expect_like_installed = [&](bool bold, bool italic) {
        CRV_VexoFont font = fonts.AllFonts().at(0), installed("DejaVu Sans");
        font.bold = installed.bold = bold;
        font.italic = installed.italic = italic;
        EXPECT_EQ(font.source, FontSource::File);
        EXPECT_EQ(Places(*Letter(U'g', {}, {}, font)), Places(*Letter(U'g', {}, {}, installed)))
            << bold << italic;
    };
    std::filesystem::create_directories(In("fonts"));
    copy("a-bold.ttf", true, false);
    copy("b-slanted.ttf", false, true);
    copy("c.ttf", false, false);
    fonts.ScanFolder(In("fonts"));
    ASSERT_EQ(fonts.AllFonts().size(), 1U);
    expect_like_installed(false, false);
    expect_like_installed(true, false);
    expect_like_installed(false, true);

    std::filesystem::remove(In("fonts/a-bold.ttf"));
    fonts.ScanFolder(In("fonts"));
    CRV_VexoFont thick = fonts.AllFonts().at(0);
    thick.bold = true;
    EXPECT_GT(Letter(U'l', {}, {}, thick)->GetWidth(),
              Letter(U'l', {}, {}, fonts.AllFonts().at(0))->GetWidth());
}

// The fonts of the tests have bars for letters.
TEST_F(Texts, AVariableFontIsWrittenInTheWeightThatIsChosen) {
    constexpr double kUnits = 1000, kRegular = 160, kBold = 280;
    const auto expect_weights = [](CRV_VexoFont font, const char* how) {
        for (const bool bold : {false, true}) {
            font.bold = bold;
            EXPECT_NEAR(Letter(U'l', {}, {}, font)->GetWidth(), (bold ? kBold : kRegular) / kUnits,
                        1e-3)
                << how << bold;
        }
    };
    std::filesystem::create_directories(In("test-fonts"));
    std::filesystem::copy_file(TEST_DATA "/variable.ttf", In("test-fonts/variable.ttf"));
    CRV_VexoFont loaded;
    ASSERT_TRUE(FontLoadFile(loaded, In("test-fonts/variable.ttf")));
    expect_weights(loaded, "its file");
    CRV_VexoFontManager fonts;
    fonts.ScanFolder(In("test-fonts"));
    CurrentFontManager = &fonts;
    expect_weights(fonts.AllFonts().at(0), "the user's folder");
    CurrentFontManager = nullptr;

    setenv("XDG_DATA_HOME", In("").c_str(), 1);
    RescanInstalledFonts();
    expect_weights(CRV_VexoFont("Bars"), "installed");
    unsetenv("XDG_DATA_HOME");
    RescanInstalledFonts();
}

TEST_F(Texts, EachSignOfAFontOfPicturesCanBeHad) {
    CRV_VexoFont signs;
    ASSERT_TRUE(FontLoadFile(signs, TEST_DATA "/signs.ttf"));
    const auto face = FontGetFace(signs).face;
    for (int code = 0x21; code <= 0xFF; ++code) {
        const char32_t character = CodePage1252Character(static_cast<unsigned char>(code));
        ASSERT_TRUE(face->HasCharacter(character)) << code;
        EXPECT_NEAR(Letter(character, {}, {}, signs)->GetWidth(), code / 1000.0, 1e-3);
    }
}

TEST_F(Texts, LettersOfOlderProjectsStayAndOthersStandLevelWithThem) {
    CRV_VexoFont loaded;
    ASSERT_TRUE(FontLoadFile(loaded, FindInstalledFont("DejaVu Sans", false, false).path));
    CRV_VexoFontManager fonts;
    CurrentFontManager = &fonts;
    fonts.AddFontFiles(std::vector{loaded.path});
    ASSERT_TRUE(OpenRows(""));
    auto made = std::make_unique<CRV_VexoObjectGroupText>();
    made->AddChild(Letter(U'H', TextSubtype::Plain, {}, loaded));
    PageAddObject(*document.current_page, std::move(made));
    std::string old = Save();
    // What the whole height of the font's lines, taken as one em, has above the baseline.
    constexpr double kAscent = 0.928223 / (0.928223 + 0.23584);
    const auto replace = [&](const std::string& before, double value) {
        const std::size_t at = old.find(before, old.find("<glyph ")) + before.size();
        old.replace(at, old.find('"', at) - at, std::to_string(value));
    };
    replace(" ascent=\"", kAscent);
    const std::size_t transform = old.find("<transform ", old.find("<glyph "));
    const std::size_t y = old.find(" h=\"", transform) + 4;
    old.replace(y, old.find('"', y) - y, std::to_string(-kAscent * 96));

    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(OpenBytes(old));
        CRV_VexoObjectGroupText& text =
            *TextBehind(document.current_page->layers.Back()->Objects().front().get());
        EXPECT_NEAR(text.GetLetter(0).bounds.max_y, -(kAscent - 1 + 0.23584) * 96, 1e-3);
        for (const CRV_VexoFont& font : {loaded, CRV_VexoFont("DejaVu Sans")}) {
            text.AddChild(Letter(U'H', TextSubtype::Plain,
                                 text.GetStyledLetters().front()->GetSettings(), font));
            EXPECT_NEAR(text.GetLetter(0).bounds.max_y, text.bounds.max_y, 1e-3);
            EXPECT_NEAR(text.GetLetter(0).bounds.min_y, text.bounds.min_y, 1e-3);
        }
        old = Save();
    }
}

TEST_F(Texts, ALetterIsStoredWithTheFontThatItIsMadeOf) {
    CRV_VexoFontManager fonts;
    fonts.AddInstalledFonts();
    CurrentFontManager = &fonts;
    CRV_VexoFont missing("No Such Font");
    missing.bold = true;
    const auto letter = Letter(U'g', {}, {}, missing);
    const CRV_VexoFont stand_in = letter->GetFont();
    EXPECT_FALSE(FontIsMissing(stand_in)) << stand_in.face_name;
    EXPECT_TRUE(stand_in.bold);
    EXPECT_EQ(Places(*letter), Places(*Letter(U'g', {}, {}, stand_in)));
    // What new texts are set in keeps its name on every computer.
    EXPECT_EQ(Letter(U'g', {}, {}, CRV_VexoFont())->GetFont().face_name, "Arial");
}

TEST_F(Texts, TheFrameHoldsTheShadowOfEachLetter) {
    CRV_VexoObjectGroupText text;
    Type(text, U"H");
    const auto expect_whole = [&](const char* after) {
        const CRV_Bounds shown = text.bounds;
        text.UpdateGeometry();
        EXPECT_NEAR(shown.min_x, text.bounds.min_x, 1e-6) << after;
        EXPECT_NEAR(shown.max_x, text.bounds.max_x, 1e-6) << after;
        EXPECT_NEAR(shown.min_y, text.bounds.min_y, 1e-6) << after;
    };
    text.SetStyle(ObjectStyle::Shadow, true);
    Type(text, U"HT");
    expect_whole("typing");
    text.SetFontSizeForRange(2, true);
    expect_whole("another size");
    text.SetCursor(0);
    Type(text, U"j");
    expect_whole("typing before the others");
}

TEST_F(Texts, AShadowIsAsWideAsItIsTyped) {
    EnterPathEngine();
    constexpr double kTyped = 0.02;
    CRV_VexoObjectGroupText text;
    Type(text, U"HI");
    const auto expect_typed = [&] {
        const auto plain = text.Clone(true);
        plain->SetStyle(ObjectStyle::Normal, true);
        EXPECT_NEAR(text.GetHeight(), plain->GetHeight() + 2 * kTyped, 0.001);
        double shown = 0;
        EXPECT_EQ(text.GetShadowLength(shown), ValueAnswer::Common);
        EXPECT_NEAR(shown, kTyped, 1e-9);
    };
    text.SetFontSizeForRange(0.2, true);
    text.SetStyle(ObjectStyle::Shadow, true);
    text.SetShadowLength(kTyped);
    expect_typed();
    text.SetFontSizeForRange(2, true);
    text.RebuildDecorations();
    expect_typed();
    text.SetCursor(1);
    Type(text, U"H");
    text.RebuildDecorations();
    expect_typed();
    SetPathEngine(nullptr);
}

TEST_F(Texts, CutOffFontFilesDoNoHarm) {
    const auto whole = FileReadAll(FindInstalledFont("DejaVu Sans", false, false).path);
    ASSERT_TRUE(whole);
    const std::string path = In("cut.ttf");
    for (std::size_t size = 0; size < whole->size(); size += whole->size() / 40) {
        ASSERT_TRUE(FileWriteAll(path, std::span(*whole).first(size)));
        CloseFontFaces();
        CRV_VexoFont font;
        if (!FontLoadFile(font, path)) continue;
        for (const char32_t character : U"Aő€") {
            CRV_VexoObjectGlyph letter;
            static_cast<void>(letter.Build({character, font, TextSubtype::Plain, {}}));
        }
    }
}

TEST_F(Texts, LettersThatAreSplitOffStayAndCanBeTypedOn) {
    const auto check = [](CRV_VexoObjectGroupText& text) {
        const std::vector<CRV_Point> before = PlacesIn(text);
        std::vector<CRV_Point> after;
        const auto letters = text.SplitIntoGlyphTexts();
        ASSERT_EQ(letters.size(), 3u);
        for (const auto& letter : letters) {
            const std::vector<CRV_Point> places = PlacesIn(*letter);
            after.insert(after.end(), places.begin(), places.end());
        }
        ASSERT_EQ(after.size(), before.size());
        for (std::size_t i = 0; i < after.size(); ++i)
            EXPECT_LT(VectorLength(after[i] - before[i]), 1e-6);
        auto& second = static_cast<CRV_VexoObjectGroupText&>(*letters[1]);
        const CRV_Point end = second.GetLetter(0).GetCellEdge(false).to;
        CRV_VexoTextStyle next;
        next.Gather(second.GetStyledLetters());
        second.AddChild(Letter(U'H', second.GetSubtype(), next.settings));
        EXPECT_LT(VectorLength(second.GetLetter(1).GetCellEdge(true).to - end), 12);
    };
    for (const TextSubtype subtype : {TextSubtype::Plain, TextSubtype::Vertical}) {
        CRV_VexoObjectGroupText text(subtype);
        Type(text, U"HHH");
        text.RotateBy(30);
        text.Scale(2, 2);
        check(text);
    }
    TextOnCircle circle(300);
    Type(*circle.text, U"HHH");
    circle.group.MembersLeave();
    check(*circle.text);
}
