#include "platform/fonts/embolden.h"

#include <gtest/gtest.h>

#include <type_traits>

namespace {

using Corners = std::vector<FT_Vector>;

// The types of its members depend on FreeType's version.
class Outline : public FT_Outline {
public:
    explicit Outline(const std::vector<Corners>& contours_of) : FT_Outline() {
        for (const Corners& contour : contours_of) {
            points_.insert(points_.end(), contour.begin(), contour.end());
            ends_.push_back(static_cast<End>(points_.size() - 1));
        }
        tags_.resize(points_.size(), FT_CURVE_TAG_ON);
        n_contours = static_cast<decltype(n_contours)>(ends_.size());
        n_points = static_cast<decltype(n_points)>(points_.size());
        points = points_.data();
        contours = ends_.data();
        tags = tags_.data();
    }

private:
    using End = std::remove_pointer_t<decltype(FT_Outline::contours)>;
    std::vector<FT_Vector> points_;
    std::vector<End> ends_;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags_;
};

Corners Box(FT_Pos left, FT_Pos bottom, FT_Pos right, FT_Pos top) {
    return {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
}
Corners Backwards(const Corners& corners) {
    return {corners.rbegin(), corners.rend()};
}

}  // namespace

TEST(Embolden, FillsWhatIsNarrowerThanTheAddedWeight) {
    const Corners stroke = Box(0, 0, 500, 500);
    struct Case {
        const char* what;
        std::vector<Corners> letter;
        std::vector<std::size_t> gone;
    };
    const std::vector<Case> cases{
        {"a wide loop", {stroke, Backwards(Box(100, 100, 160, 400))}, {}},
        {"a narrow loop", {stroke, Backwards(Box(100, 100, 130, 400))}, {1}},
        {"a narrow gap all around",
         {stroke, Backwards(Box(100, 100, 400, 400)), Box(110, 110, 390, 390)},
         {1, 2}},
        {"a wide gap all around",
         {stroke, Backwards(Box(100, 100, 400, 400)), Box(150, 150, 350, 350)},
         {}},
    };
    for (const Case& each : cases) {
        Outline outline(each.letter);
        EXPECT_EQ(Embolden(outline, 40), each.gone) << each.what;
        EXPECT_EQ(outline.points[2].x - outline.points[0].x, 540) << each.what;
    }
}

TEST(Embolden, MakesStrokesBolderThatRunTheOtherWay) {
    Outline outline({Box(0, 0, 100, 500), Backwards(Box(-100, 300, 300, 330))});
    EXPECT_TRUE(Embolden(outline, 40).empty());
    FT_Pos lowest = 500, highest = 0;
    for (int i = 4; i < 8; ++i) {
        lowest = std::min(lowest, outline.points[i].y);
        highest = std::max(highest, outline.points[i].y);
    }
    EXPECT_EQ(highest - lowest, 70);
}

TEST(Embolden, LeavesLinesWithinStrokesAsTheyAre) {
    Outline outline({Box(0, 0, 500, 500), Backwards(Box(100, 100, 110, 400))});
    EXPECT_TRUE(HasHole(outline));
    EmboldenAround(outline, 40);
    EXPECT_EQ(outline.points[2].x - outline.points[0].x, 540);
    EXPECT_EQ(outline.points[4].x - outline.points[7].x, 10);
}

TEST(Embolden, MovesPointsThatAllButCoincideAsOne) {
    Outline outline({{{0, 0}, {0, 250}, {-1, 249}, {0, 500}, {500, 500}, {500, 1}, {500, 0}}});
    EXPECT_TRUE(Embolden(outline, 40).empty());
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(outline.points[i].x, 0, 1) << i;
    for (int i = 4; i < 7; ++i) EXPECT_EQ(outline.points[i].x, 540) << i;
}
