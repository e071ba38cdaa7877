#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <memory>
#include <vector>

#include "document/object/dash_object.h"
#include "tests/document/outlines.h"

// Shapes side by side, all of them dashed.
namespace {

using Line = std::vector<CRV_Point>;

Line Box(double left, double top, double right, double bottom) {
    return {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
}

struct Side {
    CRV_Point from, to;
};

class DashedTogether : public testing::Test {
protected:
    void Add(const std::vector<Line>& lines, const CRV_VexoLineStyle& style) {
        auto& shape = shapes_.emplace_back(std::make_unique<CRV_VexoObjectShape>());
        for (const Line& line : lines) {
            ObjectMoveTo(*shape, Place(line[0]).x, Place(line[0]).y);
            for (std::size_t i = 1; i < line.size(); ++i)
                shape->PathLineTo(Place(line[i]).x, Place(line[i]).y);
        }
        shape->pen = {};
        ObjectFinishPaths(*shape);
        shape->SetDashPattern(&style);
    }
    void Add(const Line& line) { Add({line}, style_); }

    void Lay() {
        std::vector<const CRV_VexoObject*> objects;
        for (const auto& shape : shapes_) objects.push_back(shape.get());
        dashes_ = MakeDashes(objects);
    }

    // How much of the side is cut, by whichever shape.
    [[nodiscard]] double CutLength(const Side& side) const {
        const CRV_Point start = Place(side.from), way = Place(side.to) - start;
        const double length = VectorLength(way);
        const CRV_Point along = way * (1 / length);
        std::vector<std::pair<double, double>> cuts;
        for (const auto& shape : dashes_) {
            for (const auto& dash : shape->sub_paths) {
                SubPathForEachSegment(
                    *dash,
                    [&](CRV_Point a, CRV_Point b) {
                        constexpr double kNear = 0.4;
                        if (std::abs(VectorCross(along, a - start)) > kNear ||
                            std::abs(VectorCross(along, b - start)) > kNear)
                            return;
                        const double from = VectorDot(along, a - start);
                        const double to = VectorDot(along, b - start);
                        cuts.emplace_back(std::max(0.0, std::min(from, to)),
                                          std::min(length, std::max(from, to)));
                    },
                    [](const CRV_CubicBezier&) {});
            }
        }
        std::ranges::sort(cuts);
        double cut = 0, end = 0;
        for (const auto& [from, to] : cuts) {
            cut += std::max(0.0, to - std::max(from, end));
            end = std::max(end, to);
        }
        return cut;
    }

    // As a line alone, wherever in the pattern it begins.
    void ExpectFold(const Side& side, double dash = kDash, double gap = kGap) const {
        const double length = VectorLength(side.to - side.from), part = dash / (dash + gap);
        EXPECT_NEAR(CutLength(side), part * length, part * gap + 0.2)
            << "from " << side.from.x << "," << side.from.y << " to " << side.to.x << ","
            << side.to.y << ", turned by " << degrees_;
    }

    void Turn(double degrees) {
        degrees_ = degrees;
        shapes_.clear();
    }

    static constexpr double kDash = 6, kGap = 3;
    CRV_VexoLineStyle style_{std::array{kDash, kGap}};
    std::vector<std::unique_ptr<CRV_VexoObjectShape>> shapes_;
    std::vector<std::unique_ptr<CRV_VexoObjectDash>> dashes_;

private:
    [[nodiscard]] CRV_Point Place(CRV_Point point) const {
        const double turn = degrees_ * std::numbers::pi / 180;
        return {500 + point.x * std::cos(turn) - point.y * std::sin(turn),
                500 + point.x * std::sin(turn) + point.y * std::cos(turn)};
    }

    double degrees_ = 0;
};

}  // namespace

TEST_F(DashedTogether, TicketsHaveOneFoldBetweenThem) {
    constexpr double kWidth = 200.3, kHeight = 97.1, kAside = 0.01 / 25.4 * 96;
    for (const double degrees : {0.0, 36.0, 45.0, 90.0, 133.7}) {
        for (const double aside : {0.0, kAside}) {
            Turn(degrees);
            for (int i = 0; i < 12; ++i) {
                const double x = i % 4 * kWidth, y = i / 4 * kHeight;
                const double off = i % 2 * aside;
                Add({{x + off, y},
                     {x + kWidth, y + off},
                     {x + kWidth - off, y + kHeight},
                     {x, y + kHeight - off},
                     {x + off, y}});
            }
            Lay();
            for (int i = 0; i < 12; ++i) {
                const double x = i % 4 * kWidth, y = i / 4 * kHeight;
                const double right = x + kWidth, bottom = y + kHeight;
                ExpectFold({{right, y}, {right, bottom}});
                ExpectFold({{x, bottom}, {right, bottom}});
            }
        }
    }
}

TEST_F(DashedTogether, SidesMayLieOnEachOtherInPart) {
    for (const double degrees : {0.0, 36.0}) {
        Turn(degrees);
        // Three beside each other on one line, and a long one across from them.
        Add(Box(0, 0, 100, 50));
        Add(Box(100, 0, 230, 50));
        Add(Box(230, 0, 300, 50));
        Add(Box(40, 50, 280, 90));
        Lay();
        ExpectFold({{0, 50}, {300, 50}});
        ExpectFold({{100, 0}, {100, 50}});
        ExpectFold({{40, 90}, {280, 90}});

        // Nets come in one object, and with lines that are drawn there and back.
        Turn(degrees);
        Add({Box(0, 0, 100, 50), Box(100, 0, 170, 50), {{0, 25}, {95, 25}, {0, 25}}}, style_);
        Lay();
        ExpectFold({{100, 0}, {100, 50}});
        ExpectFold({{0, 25}, {95, 25}});
        EXPECT_NEAR(CutLength({{0, 25}, {kDash, 25}}), kDash, 0.1) << "as any line begins";
    }
}

TEST_F(DashedTogether, OfTwoPatternsTheOneHoldsThatCutsLess) {
    const CRV_VexoLineStyle fine(std::array{4.0, 8.0});
    for (const bool fine_first : {false, true}) {
        Turn(0);
        Add({Box(0, 0, 100, 80)}, fine_first ? fine : style_);
        Add({Box(100, 0, 200, 80)}, fine_first ? style_ : fine);
        Lay();
        ExpectFold({{100, 0}, {100, 80}}, 4, 8);
    }
}

TEST_F(DashedTogether, ALineOfTwoColorsKeepsBoth) {
    constexpr ObjectColor kRed = 0x0000FF;
    const CRV_VexoLineStyle even(std::array{10.0, 10.0});
    Add({{{0, 0}, {200, 0}}}, even);
    Add({{{10, 0}, {200, 0}}}, even);
    shapes_[1]->SetStrokeColor(kRed);
    Lay();
    EXPECT_NEAR(CutLength({{0, 0}, {200, 0}}), 200, 0.1);

    shapes_[0]->SetStrokeColor(kRed);
    Lay();
    EXPECT_NEAR(CutLength({{0, 0}, {200, 0}}), 100, 0.1) << "a fold that was drawn twice";

    // Beside an area it is a fold, too.
    Turn(0);
    Add({{10, 0}, {200, 0}});
    shapes_[0]->SetStrokeColor(kRed);
    Add(Box(10, 0, 200, 50));
    Add(Box(10, -50, 200, 0));
    Lay();
    ExpectFold({{10, 0}, {200, 0}});
}

// Dashes may be longer than a side, but not go all around.
TEST_F(DashedTogether, SmallPartsDontComeFree) {
    const CRV_VexoLineStyle style(std::array{30.0, 2.0});
    for (const double width : {10.0, 14.0, 19.0}) {
        for (const double height : {8.0, 10.0, 13.0}) {
            Turn(0);
            for (int i = 0; i < 16; ++i) {
                const double x = i % 4 * width, y = i / 4 * height;
                Add({Box(x, y, x + width, y + height)}, style);
            }
            Lay();
            for (int i = 0; i < 16; ++i) {
                const double left = i % 4 * width, top = i / 4 * height;
                const double right = left + width, bottom = top + height;
                double cut = 0;
                for (const Side& side : {Side{{left, top}, {right, top}},
                                         {{left, bottom}, {right, bottom}},
                                         {{left, top}, {left, bottom}},
                                         {{right, top}, {right, bottom}}})
                    cut += CutLength(side);
                EXPECT_LT(cut, 2 * (width + height) - 1) << width << " by " << height;
            }
        }
    }
}

TEST_F(DashedTogether, WhatAPenDrawsChangesNoCut) {
    const CRV_VexoLineStyle fine(std::array{1.0, 30.0});
    Add({Box(0, 0, 100, 80)}, fine);
    shapes_[0]->SetCutDrawType(CutDrawType::Draw);
    Add(Box(100, 0, 200, 80));
    Lay();
    EXPECT_FALSE(dashes_[1]->follows_others);
}

TEST_F(DashedTogether, ThousandsOfThemTakeNoWait) {
    const std::clock_t start = std::clock();
    for (int i = 0; i < 4000; ++i) {
        const double x = i % 50 * 40, y = i / 50 * 40;
        Add(Box(x, y, x + 40, y + 40));
        Add(Box(0, 0, 40, 40));
    }
    Lay();
    // Of the processor, which others may keep busy, too.
    constexpr std::clock_t kSeconds = 8;
    EXPECT_LT(std::clock() - start, kSeconds * CLOCKS_PER_SEC);
    ExpectFold({{400, 400}, {400, 440}});
}
