#include <gtest/gtest.h>

#include <cmath>

#include "cutter/cutter.h"
#include "document/object/object.h"
#include "document/object/object_defaults.h"
#include "tests/cutter/known_brand.h"

namespace {

std::unique_ptr<CRV_VexoCutter> NewCutter(const CutterBrand& brand) {
    return brand.makeCutter != nullptr ? brand.makeCutter(brand)
                                       : std::make_unique<CRV_VexoCutter>(brand);
}

void ExpectNear(CRV_Point point, CRV_Point expected) {
    EXPECT_NEAR(point.x, expected.x, 1e-6);
    EXPECT_NEAR(point.y, expected.y, 1e-6);
}

}  // namespace

// The page stands upright on a mat that was turned to the right, and the mat goes into the machine
// as ever. All of it is within the machine's reach.
TEST(CutterMapping, OnePlaceOfTheMatGoesToOnePlaceInTheMachine) {
    constexpr double kWidth = 24, kHeight = 12;
    const CutMat lying{.upright = false, .width = kWidth, .height = kHeight};
    const CutMat upright{.upright = true, .width = kWidth, .height = kHeight};
    for (const CutterBrand* const brand : GetCutterBrands()) {
        SCOPED_TRACE(brand->displayName);
        const std::unique_ptr<CRV_VexoCutter> cutter = NewCutter(*brand);
        const double inch = cutter->GetSettings().resolutionX;
        CRV_Bounds reach = EmptyBounds;
        for (const CRV_Point place :
             {CRV_Point{0, 0}, {kWidth, 0}, {0, kHeight}, {kWidth, kHeight}, {3, 5}}) {
            const CRV_Point turned{kHeight - place.y, place.x};
            const CRV_Point reached =
                CutMatMapping(*cutter, lying).MapPoint(place * InternalUnitsPerInch);
            ExpectNear(CutMatMapping(*cutter, upright).MapPoint(turned * InternalUnitsPerInch),
                       reached);
            ExpectNear(cutter->MirrorForPage(reached, lying), place * inch);
            ExpectNear(cutter->MirrorForPage(reached, upright), turned * inch);
            BoundsExtend(reach, std::abs(reached.x), reached.y);
        }
        const bool across = brand->matInMachine.acrossFirst;
        EXPECT_NEAR(reach.min_x, 0, 1e-6);
        EXPECT_NEAR(reach.min_y, 0, 1e-6);
        EXPECT_NEAR(reach.max_x, (across ? kHeight : kWidth) * inch, 1e-6);
        EXPECT_NEAR(reach.max_y, (across ? kWidth : kHeight) * inch, 1e-6);
    }
}

// The corner of the lying mat where each machine counts from, and one place in its steps.
TEST(CutterMapping, EachMachineCountsInItsWay) {
    struct Case {
        const char* brand;
        bool right, bottom;
        CRV_Point place;  // 2 inches from the left and 3 from the top of a mat of 24 x 12
    };
    for (const Case& test : {Case{"gcc", true, false, {22 * 1016, 3 * 1016}},
                             {"bosskut", true, false, {22 * 1000, 3 * 1000}},
                             {"graphtec", false, true, {9 * 508, 2 * 508}},
                             {"silhouette_cameo", false, true, {9 * 508, 2 * 508}},
                             {"pazzles", false, false, {3 * 1595, 2 * 1595}},
                             {"Roland", true, true, {9 * 1016, 22 * 1016}},
                             {"craftwell", false, true, {-9 * 96, 2 * 96}}}) {
        SCOPED_TRACE(test.brand);
        const std::unique_ptr<CRV_VexoCutter> cutter = NewCutter(BrandOf(test.brand));
        const CutMat lying{.upright = false, .width = 24, .height = 12};
        ExpectNear(CutMatMapping(*cutter, lying).MapPoint({192, 288}), test.place);
        EXPECT_EQ(cutter->GetOriginCorner(false).right, test.right);
        EXPECT_EQ(cutter->GetOriginCorner(false).bottom, test.bottom);
    }
}

// The printed page lies a quarter turn round (5, 5) inches, an inch to the right and twice as wide.
TEST(CutterMapping, FollowsThePrintedPage) {
    const CRV_VexoCutter cutter(BrandOf("gcc"));
    ExpectNear(cutter.ScreenToDeviceAligned({96, 480}, {}), {1016, 5080});
    const RegMarkCorrection page{
        .factorX = 2, .offsetX = 1, .rotation = 90, .centerX = 5, .centerY = 5};
    ExpectNear(cutter.ScreenToDeviceAligned({480, 480}, page), {6 * 1016, 5 * 1016});
    ExpectNear(cutter.ScreenToDeviceAligned({576, 480}, page), {6 * 1016, 3 * 1016});
    ExpectNear(cutter.ScreenToDeviceAligned({480, 576}, page), {7 * 1016, 5 * 1016});
    EXPECT_DOUBLE_EQ(cutter.DeviceToScreenX(cutter.ScreenToDeviceX(33)), 33);
}
