#include "cutter/material_presets.h"

#include <gmock/gmock.h>

#include "foundation/files.h"
#include "tests/foundation/temporary_folder.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> Names(const CRV_VexoCutMaterialPresetManager& manager) {
    std::vector<std::string> names;
    for (const CRV_VexoCutMaterialPreset& preset : manager.userPresets)
        names.push_back(preset.name);
    return names;
}

class MaterialPresets : public WithTemporaryFolder {
protected:
    [[nodiscard]] PresetsFileResult ReadText(std::string_view text) {
        EXPECT_TRUE(FileWriteAll(path(), text));
        return ReadMaterialPresets(path(), manager);
    }
    [[nodiscard]] std::string path() const { return In("Cut_Gcc.xml"); }

    CRV_VexoCutMaterialPresetManager manager{"GCC"};
};

}  // namespace

TEST_F(MaterialPresets, AreWrittenFromZToAAndReadBack) {
    manager.AddPresetSorted({.name = "apple", .pressure = 10, .speed = 3});
    manager.AddPresetSorted({.name = "Cherry \"4 < 5\"", .type = PresetType::Draw});
    manager.AddPresetSorted({.name = "banana & Söhne"});
    manager.modified = true;
    ASSERT_TRUE(WriteMaterialPresets(path(), manager));
    EXPECT_EQ(FileReadText(path()),
              "<xml version=\"1.0\" encoding=\"UTF-8\">\r\n"
              "<cut_material_presets name=\"GCC\" >\r\n"
              "<preset name=\"Cherry &quot;4 &lt; 5&quot;\" speed=\"1\" pressure=\"1\""
              " type=\"draw\" />\r\n"
              "<preset name=\"banana &amp; S&#xf6;hne\" speed=\"1\" pressure=\"1\""
              " type=\"cut\" />\r\n"
              "<preset name=\"apple\" speed=\"3\" pressure=\"10\" type=\"cut\" />\r\n"
              "</cut_material_presets>\r\n"
              "</xml>\r\n");

    CRV_VexoCutMaterialPresetManager read("");
    ASSERT_EQ(ReadMaterialPresets(path(), read), PresetsFileResult::Done);
    EXPECT_EQ(read.name, "GCC");
    ASSERT_EQ(Names(read), Names(manager));
    for (std::size_t i = 0; i < read.userPresets.size(); ++i) {
        EXPECT_TRUE(read.userPresets[i].Equals(manager.userPresets[i]));
        EXPECT_EQ(read.userPresets[i].type, manager.userPresets[i].type);
        EXPECT_FALSE(read.userPresets[i].locked);
    }
}

TEST_F(MaterialPresets, AreFoundInAnyLetterCaseAndRemovedByNumber) {
    manager.AddPresetSorted({.name = "VINYL"});
    EXPECT_EQ(manager.FindPresetByName("vinyl"), &manager.userPresets[0]);
    EXPECT_EQ(manager.FindPresetByName("viny"), nullptr);
    EXPECT_FALSE(manager.RemovePresetAt(-1));
    EXPECT_FALSE(manager.RemovePresetAt(1));
    EXPECT_TRUE(manager.RemovePresetAt(0));
    EXPECT_TRUE(manager.userPresets.empty());
}

TEST_F(MaterialPresets, OfAllKnownFormsAreRead) {
    ASSERT_EQ(ReadText("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                       "<cut_material_presets name=\"A\"><preset name=\"Foil\" pressure=\"7\""
                       " type=\"laser\"/></cut_material_presets>"),
              PresetsFileResult::Done);
    ASSERT_EQ(ReadText("<xml version=\"1.0\"><other/>"
                       "<cut_material_presets name=\"B\"><preset name=\"Bark\"/>"
                       "</cut_material_presets>"
                       "<cut_material_presets name=\"C\"><Preset name=\"no\"/>"
                       "<preset name=\"Cork\" speed=\"x\"/><preset/></cut_material_presets></xml>"),
              PresetsFileResult::Done);
    EXPECT_EQ(manager.name, "C");
    ASSERT_THAT(Names(manager), ElementsAre("Foil", "Cork", "Bark"));
    const CRV_VexoCutMaterialPreset& foil = manager.userPresets[0];
    EXPECT_EQ(foil.speed, 1);
    EXPECT_EQ(foil.pressure, 7);
    EXPECT_EQ(foil.type, PresetType::Cut);
    EXPECT_EQ(manager.userPresets[1].speed, 0);
}

TEST_F(MaterialPresets, InADamagedFileAreKeptUnderAnotherName) {
    const std::string damaged = "<xml><cut_material_presets name=\"GCC\"><preset name=\"My fo";
    EXPECT_EQ(ReadMaterialPresets(path(), manager), PresetsFileResult::Missing);
    for (const std::string_view text :
         {std::string_view(), std::string_view("<xml></xml>"), std::string_view(damaged)})
        EXPECT_EQ(ReadText(text), PresetsFileResult::Damaged) << text;
    EXPECT_EQ(manager.name, "GCC");
    EXPECT_TRUE(manager.userPresets.empty());

    ASSERT_TRUE(WriteMaterialPresets(path(), manager));
    EXPECT_EQ(FileReadText(path()), damaged) << "nothing was changed, so nothing is written";

    for (const char* kept : {"Cut_Gcc (damaged).xml", "Cut_Gcc (damaged 2).xml"}) {
        ASSERT_TRUE(FileWriteAll(path(), damaged));
        manager.modified = true;
        ASSERT_TRUE(WriteMaterialPresets(path(), manager));
        EXPECT_EQ(FileReadText(In(kept)), damaged);
        EXPECT_EQ(ReadMaterialPresets(path(), manager), PresetsFileResult::Done);
    }
}

TEST_F(MaterialPresets, ThatCouldNotBeWrittenStayChanged) {
    manager.modified = true;
    EXPECT_FALSE(WriteMaterialPresets(In("missing/Cut_Gcc.xml"), manager));
    EXPECT_TRUE(manager.modified);
}
