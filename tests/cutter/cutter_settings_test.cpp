#include "cutter/cutter_settings.h"

#include "cutter/craftwell_settings.h"
#include "foundation/registry.h"
#include "tests/foundation/temporary_folder.h"

namespace {

class CutterSettings : public WithTemporaryFolder {
protected:
    void Store(const CRV_VexoCutterSettings& settings) {
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        settings.SaveToRegistry(key, "gcc");
        ASSERT_TRUE(key.Close());
    }
    void Load(CRV_VexoCutterSettings& settings) {
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Read));
        settings.LoadFromRegistry(key, "gcc");
    }
};

}  // namespace

TEST_F(CutterSettings, SurviveARestart) {
    CRV_VexoCutterSettings changed;
    changed.laserOffsetX = 100;
    changed.laserOffsetY = -200;
    changed.bladeWidth = 7;
    changed.minAngle = 45;
    changed.originOffsetX = -500;
    changed.originOffsetY = 33;
    changed.bladeOffset = 10;
    changed.overcut = 21;
    changed.passes = 3;
    changed.useOvercut = changed.useSoftwareSpeedForce = true;
    changed.cutMode = CutMode::Origin;
    changed.holder = ToolHolder::Auto;
    changed.commandLanguage = CommandLanguage::Dmpl;
    changed.serialParams.baudRate = 57600;
    changed.port = {12, "/dev/" + std::string(300, 'x'), "not stored"};
    Store(changed);

    CRV_VexoCutterSettings loaded;
    Load(loaded);
    EXPECT_EQ(loaded.laserOffsetX, 100);
    EXPECT_EQ(loaded.laserOffsetY, -200);
    EXPECT_EQ(loaded.bladeWidth, 7);
    EXPECT_EQ(loaded.minAngle, 45);
    EXPECT_EQ(loaded.originOffsetX, -500);
    EXPECT_EQ(loaded.originOffsetY, 33);
    EXPECT_EQ(loaded.bladeOffset, 10);
    EXPECT_EQ(loaded.overcut, 21);
    EXPECT_EQ(loaded.passes, 3);
    EXPECT_TRUE(loaded.useOvercut);
    EXPECT_TRUE(loaded.useSoftwareSpeedForce);
    EXPECT_EQ(loaded.cutMode, CutMode::Origin);
    EXPECT_EQ(loaded.holder, ToolHolder::Auto);
    EXPECT_EQ(loaded.commandLanguage, CommandLanguage::Dmpl);
    EXPECT_EQ(loaded.serialParams, changed.serialParams);
    EXPECT_EQ(loaded.port.number, 12);
    EXPECT_EQ(loaded.port.path, changed.port.path);
}

TEST_F(CutterSettings, StayInTheirRangesWhateverIsStored) {
    CRV_RegistryKey key;
    ASSERT_TRUE(key.Open(RegistryAccess::Write));
    RegistryWriteDword(55, key, "gcc_compensation_bladewidth");
    RegistryWriteDword(static_cast<std::uint32_t>(-501), key, "gcc_origin_offset_x");
    RegistryWriteDword(0x7FFFFFFF, key, "gcc_origin_offset_y");
    RegistryWriteDword(0, key, "gcc_passes");
    RegistryWriteString("Pen", key, "gcc_holder");
    RegistryWriteString(std::string(10000, 'o'), key, "gcc_cutmode");
    ASSERT_TRUE(key.Close());

    CRV_VexoCutterSettings settings;
    settings.holder = ToolHolder::Auto;
    Load(settings);
    EXPECT_EQ(settings.bladeWidth, 40);
    EXPECT_EQ(settings.originOffsetX, -500);
    EXPECT_EQ(settings.originOffsetY, 500);
    EXPECT_EQ(settings.passes, 1);
    EXPECT_EQ(settings.holder, ToolHolder::Auto);
    EXPECT_EQ(settings.cutMode, CutMode::Wysiwyg);
}

TEST_F(CutterSettings, OfTheECraftHoldItsPaperAndPen) {
    CRV_VexoCutterSettings_Craftwell settings;
    EXPECT_EQ(settings.resolutionX, 96);
    settings.paperMode = PaperMode::Roll;
    settings.cutDrawMode = CutDrawMode::DrawAll;
    Store(settings);
    settings.cutDrawMode = static_cast<CutDrawMode>(3);  // has no word, so the old one stays
    settings.overcut = 5;
    Store(settings);

    CRV_VexoCutterSettings_Craftwell loaded;
    Load(loaded);
    EXPECT_EQ(loaded.paperMode, PaperMode::Roll);
    EXPECT_EQ(loaded.cutDrawMode, CutDrawMode::DrawAll);
    EXPECT_EQ(loaded.overcut, 5);
    loaded.InitDefaults();
    EXPECT_EQ(loaded.paperMode, PaperMode::Tray);
}

// Opening and closing the settings dialog must not wear the values down.
TEST_F(CutterSettings, KeepEveryStepThroughMillimetres) {
    for (const int resolution : {508, 1000, 1016, 1595}) {
        CRV_VexoCutterSettings settings({.resolution = resolution});
        for (int steps = -500; steps <= 2000; ++steps) {
            settings.bladeOffset = settings.overcut = steps;
            settings.SetBladeOffsetMm(settings.GetBladeOffsetMm());
            settings.SetOvercutMm(settings.GetOvercutMm());
            ASSERT_EQ(settings.bladeOffset, steps) << resolution;
            ASSERT_EQ(settings.overcut, steps) << resolution;
        }
    }
    CRV_VexoCutterSettings settings;
    settings.SetBladeOffsetMm(19.99 / 1016 * 25.4);
    EXPECT_EQ(settings.bladeOffset, 19);
    settings.SetResolution(1015.9);
    EXPECT_EQ(settings.resolutionX, 1015);
}

TEST_F(CutterSettings, GoBackToTheDefaultsOfTheirModel) {
    const auto reset = [](const CutterDefaults& defaults) {
        CRV_VexoCutterSettings settings(defaults);
        settings.port.number = 5;
        settings.serialParams.baudRate = 19200;
        settings.bladeOffset = 99;
        settings.holder = ToolHolder::Pen;
        settings.InitDefaults();
        EXPECT_EQ(settings.bladeOffset, defaults.bladeOffset);
        return settings;
    };
    const CRV_VexoCutterSettings plain = reset({});
    EXPECT_EQ(plain.port.number, 0);
    EXPECT_EQ(plain.serialParams.baudRate, 9600U);
    EXPECT_EQ(plain.holder, ToolHolder::Blade);

    const CRV_VexoCutterSettings withoutLine = reset({.bladeOffset = 0,
                                                      .baudRate = {},
                                                      .commandLanguage = CommandLanguage::Gpgl,
                                                      .resetsTool = false});
    EXPECT_EQ(withoutLine.port.number, 5);
    EXPECT_EQ(withoutLine.serialParams.baudRate, 19200U);
    EXPECT_EQ(withoutLine.holder, ToolHolder::Pen);
    EXPECT_EQ(withoutLine.commandLanguage, CommandLanguage::Gpgl);
}
