#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "cutter/cutter_catalogue.h"
#include "cutter/device.h"

namespace {

class CutterMapping : public testing::Test {
protected:
    CutterMapping() { RegisterAllCutters(list_); }

    CRV_VexoCutterManager list_;
};

void ExpectNear(CRV_Point point, CRV_Point expected) {
    EXPECT_NEAR(point.x, expected.x, 1e-6);
    EXPECT_NEAR(point.y, expected.y, 1e-6);
}

}  // namespace

// A mat 24 inches wide and 12 high. Its corners are the corners of what the machine reaches, each
// its own.
TEST_F(CutterMapping, PutsTheWholeMatIntoTheMachine) {
    const CRV_VexoCutter& cutter = *CutterManagerFindByKey(list_, "gcc");
    for (const int rotation : {0, 90}) {
        const CutMat mat{.rotation = rotation, .width = 12, .height = 24};
        const CutMatMapping mapping(cutter, mat);
        const double width = rotation == 0 ? 12 : 24;
        const double height = rotation == 0 ? 24 : 12;
        const CRV_Point first = mapping.MapPoint({0, 0});
        const CRV_Point last = mapping.MapPoint({width * 96, height * 96});
        EXPECT_DOUBLE_EQ(std::abs(first.x - last.x), 12 * 1016) << rotation;
        EXPECT_DOUBLE_EQ(std::abs(first.y - last.y), 24 * 1016) << rotation;
        for (const CRV_Point& corner : {first, last}) {
            EXPECT_GE(std::min(corner.x, corner.y), 0) << rotation;
            EXPECT_LE(corner.x, 12 * 1016) << rotation;
            EXPECT_LE(corner.y, 24 * 1016) << rotation;
        }
    }
    CutMat mat{.rotation = 0, .width = 12, .height = 24};
    const CutMatMapping mapping(cutter, mat);
    ExpectNear(mapping.MapPoint({96, 96}), {11 * 1016, 1016});
    mat.rotation = 90;
    ExpectNear(mapping.MapPoint({96, 192}), {10 * 1016, 23 * 1016});
}

// The printed page lies a quarter turn round (5, 5) inches, an inch to the right and twice as wide.
TEST_F(CutterMapping, FollowsThePrintedPage) {
    const CRV_VexoCutter& cutter = *CutterManagerFindByKey(list_, "gcc");
    ExpectNear(cutter.ScreenToDeviceAligned({96, 480}, {}), {1016, 5080});
    const RegMarkCorrection page{
        .factorX = 2, .offsetX = 1, .rotation = 90, .centerX = 5, .centerY = 5};
    ExpectNear(cutter.ScreenToDeviceAligned({480, 480}, page), {6 * 1016, 5 * 1016});
    ExpectNear(cutter.ScreenToDeviceAligned({576, 480}, page), {6 * 1016, 3 * 1016});
    ExpectNear(cutter.ScreenToDeviceAligned({480, 576}, page), {7 * 1016, 5 * 1016});
    EXPECT_DOUBLE_EQ(cutter.DeviceToScreenX(cutter.ScreenToDeviceX(33)), 33);
}
