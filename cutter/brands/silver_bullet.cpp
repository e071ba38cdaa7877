#include "cutter/black_cat_device.h"
#include "cutter/cutter.h"

using enum ConnectionKind;

extern const CutterBrand kSilverBulletBrand{
    .displayName = "Silver Bullet",
    .keyPrefix = "silverbullet",
    .company = "Silver Bullet",
    .preview = MachineView::SilverBullet,
    .mat = MatBrand::SilverBullet,
    .matLabel = "Silver Bullet",
    .models = {{"Professional", "pro", 0, 0, {0, 167}, {1, 255}, SpeedScale::Stepped}},
    .settings = {{KeepingTool({.laserOffsetX = 682, .laserOffsetY = 972, .baudRate = 38400})}},
    .presets = {{"SilverBullet", "Cut_SilverBullet.xml", CutPresetsAddDefaultOne}},
    .choices = {.speed = SpeedChoice::IfWanted},
    .connection = {.searches = {{kAnyModel, WithBridges({{ChosenPort}}, 0x1A86, 0x5523)}},
                   .comLine = {38400, true},
                   .driverBaudRate = 38400},
    .marks = MarkFinder::User,
    .makeDevice = MakeDevice<CRV_VexoDeviceBlackCatHpgl>,
};
