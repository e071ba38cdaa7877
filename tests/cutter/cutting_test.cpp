#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <thread>

#include "geometry/engine_object.h"
#include "tests/cutter/cut_session.h"

namespace {

using std::chrono::milliseconds;

CutLine Scaled(const CutLine& line, double factor) {
    CutLine scaled;
    for (const CRV_Point point : line) scaled.push_back(point * factor);
    return scaled;
}

// A letter with two holes, a ring of curves in a frame, a wave, and small details.
class Drawing : public CutSession {
protected:
    void Draw() {
        Polygon({{100, 100}, {220, 100}, {240, 180}, {220, 300}, {100, 300}, {100, 100}});
        Polygon({{130, 130}, {200, 130}, {200, 180}, {130, 180}, {130, 130}});
        Polygon({{130, 210}, {200, 210}, {200, 270}, {130, 270}, {130, 210}});
        Polygon({{300, 300}, {700, 300}, {700, 700}, {300, 700}, {300, 300}});
        Circle({500, 500}, 150);
        Circle({500, 500}, 40);
        Polygon({{300, 120}, {420, 130}, {310, 150}, {640, 160}});
        for (int i = 0; i < 8; ++i) Circle({120.0 + i * 14, 600}, 5);
    }

    void Polygon(const CutLine& line) {
        AddLine(line);
        expected_.push_back(Scaled(line, kSteps));
    }

    void Circle(CRV_Point centre, double radius) {
        constexpr double kArm = 0.5522847498;
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        CRV_Point out{radius, 0};
        shape->PathBeginAt(centre.x + radius, centre.y);
        CutLine line{centre + out};
        for (int i = 0; i < 4; ++i) {
            const CRV_Point next{-out.y, out.x};
            const CRV_CubicBezier arc{centre + out, centre + out + next * kArm,
                                      centre + next + out * kArm, centre + next};
            shape->PathCurveToDeferred(arc.p1.x, arc.p1.y, arc.p2.x, arc.p2.y, arc.p3.x, arc.p3.y);
            for (int k = 1; k <= 100; ++k) {
                line.push_back(BezierEvaluate(arc, static_cast<float>(k) / 100));
            }
            out = next;
        }
        ObjectFinishPaths(*shape);
        Add(std::move(shape));
        expected_.push_back(Scaled(line, kSteps));
    }

    // Each of the drawn lines was cut once, and nothing else.
    void ExpectCut(const CutLines& cut) {
        ASSERT_EQ(cut.size(), expected_.size());
        std::vector<int> found;
        for (const CutLine& line : cut) {
            int match = -1;
            for (std::size_t i = 0; i < expected_.size(); ++i) {
                if (DeviationFrom(WalkAlong(line, 20), expected_[i]).most > 3) continue;
                if (DeviationFrom(expected_[i], line).most <= 3) match = static_cast<int>(i);
            }
            found.push_back(match);
        }
        std::vector<int> each = found;
        std::ranges::sort(each);
        for (std::size_t i = 0; i < each.size(); ++i) EXPECT_EQ(each[i], static_cast<int>(i));
        const auto place = [&](int line) { return std::ranges::find(found, line); };
        EXPECT_LT(place(1), place(0));
        EXPECT_LT(place(2), place(0));
        EXPECT_LT(place(5), place(4));
        EXPECT_LT(place(4), place(3));
    }

    CutLines expected_;
};

// A job that no system holds back for a machine.
class LongJob : public CutSession {
protected:
    LongJob() { AddZigzags(12); }

    void AddZigzags(int count) {
        for (int k = 0; k < count; ++k) {
            CutLine line;
            for (int i = 0; i < 200; ++i) line.push_back({i * 5.0, k * 10.0 + i % 2 * 5});
            AddLine(line);
        }
    }

    // All commands are whole, and the pen is up at the end.
    static void ExpectSoundEnd(const std::string& job) {
        EXPECT_TRUE(job.ends_with("PA;PU0,0;!PG;PA;PU0,0;")) << job.substr(job.size() - 60);
        std::istringstream commands(job);
        for (std::string word; std::getline(commands, word, ';');) {
            if (word == "PA" || word == "IN" || word == "SP1" || word == "!PG") continue;
            int x = 0;
            int y = 0;
            int end = 0;
            EXPECT_TRUE(std::sscanf(word.c_str(), "P%*[UD]%d,%d%n", &x, &y, &end) == 2 &&
                        end == static_cast<int>(word.size()))
                << word;
        }
    }
};

}  // namespace

TEST_F(Drawing, IsCutWhereItWasDrawn) {
    for (const MatOrientation orientation :
         {MatOrientation::Horizontal, MatOrientation::Vertical}) {
        document_.orientation = orientation;
        ASSERT_TRUE(DocumentSetMatSize(document_, 24000, 12000));
        if (expected_.empty()) Draw();
        PlayedMachine machine;
        ASSERT_TRUE(Cut());
        EXPECT_EQ(device_->errorCode, CutError::None);
        const std::string job = machine.Received();
        EXPECT_TRUE(job.starts_with("IN;SP1;PA;PU")) << job.substr(0, 60);
        EXPECT_EQ(job.find('-'), std::string::npos) << "beyond the machine's corner";
        ExpectCut(Plot(job));
    }
}

// Shapes, shadows and lattices that hang over all sides of a small material.
TEST_F(Drawing, IsCutNowhereBeyondTheMaterial) {
    EnterPathEngine();
    Draw();
    constexpr CRV_Point kCorners[] = {{20, 30}, {560, 40}, {30, 700}, {550, 690}, {290, 0}};
    for (const CRV_Point corner : kCorners) {
        const auto box = [&](double half) {
            const double x = corner.x, y = corner.y;
            return CutLine{{x - half, y - half},
                           {x + half, y - half},
                           {x + half, y + half},
                           {x - half, y + half},
                           {x - half, y - half}};
        };
        AddLine(box(60)).SetStyle(ObjectStyle::Shadow, true);
        AddLine(box(90)).SetWeld(true);
        CRV_VexoLatticeSettings lattice;
        lattice.i = corner.x > 500;  // reaches far beyond its box
        AddLine(box(110)).SetLatticeSettings(&lattice, true);
    }
    for (const MatOrientation orientation :
         {MatOrientation::Horizontal, MatOrientation::Vertical}) {
        document_.orientation = orientation;
        ASSERT_TRUE(DocumentSetMatSize(document_, 24000, 12000));
        ASSERT_TRUE(DocumentSetMaterialSize(document_, 7500, 6000));
        const CRV_Bounds material = DocumentGetMaterialPlace(document_);
        PlayedMachine machine;
        ASSERT_TRUE(Cut());
        const CutLines cut = Plot(machine.Received());
        EXPECT_GT(cut.size(), 100U);
        CRV_Bounds box = EmptyBounds;
        for (const CutLine& line : cut) {
            for (const CRV_Point point : line) BoundsExtend(box, point.x, point.y);
        }
        EXPECT_NEAR(box.min_x, material.min_x * 1016, 1);
        EXPECT_NEAR(box.min_y, material.min_y * 1016, 1);
        EXPECT_NEAR(box.max_x, material.max_x * 1016, 1);
        EXPECT_NEAR(box.max_y, material.max_y * 1016, 1);
    }
}

TEST_F(Drawing, IsFollowedByTheTrailingBlade) {
    Draw();
    cutter_->GetSettings().holder = ToolHolder::Auto;
    PlayedMachine machine;
    ASSERT_TRUE(Cut());
    const double offset = cutter_->GetSettings().bladeOffset;
    // At first it points along the machine's first axis.
    TrailingBlade blade(offset, {0, -1});
    const CutLines holder = Plot(machine.Received());
    double sum = 0;
    double count = 0;
    CutLines cut;
    for (const CutLine& line : holder) {
        const CutLine tip = blade.Cut(line);
        CutLine places;
        for (std::size_t i = 0; i < tip.size(); i += 20) {
            places.push_back(tip[i]);
            const double distance = DistanceToLines(tip[i], expected_);
            EXPECT_LT(distance, 4);
            sum += distance;
            ++count;
        }
        cut.push_back(std::move(places));
    }
    EXPECT_LT(sum / count, 1);
    for (const CutLine& line : expected_) {
        for (const CRV_Point point : WalkAlong(line, 100)) {
            EXPECT_LT(DistanceToLines(point, cut), 5);
        }
    }
}

TEST_F(Drawing, StartsAtTheCornerInOriginMode) {
    Polygon({{300, 300}, {700, 300}, {700, 500}, {300, 500}, {300, 300}});
    cutter_->GetSettings().cutMode = CutMode::Origin;
    PlayedMachine machine;
    ASSERT_TRUE(Cut());
    const std::string job = machine.Received();
    EXPECT_EQ(job,
              "IN;SP1;PA;PU4234,2117;PA;PU4234,0;PA;PD4234,2117;PA;PD1,2117;PA;PD1,0;PA;PD4234,0;"
              "PA;PU0,0;!PG;PA;PU0,0;");
    cutter_->GetSettings().useSoftwareSpeedForce = true;
    cutter_->GetCurrentPreset().speed = 7;
    cutter_->GetCurrentPreset().pressure = 5;
    machine.Clear();
    ASSERT_TRUE(Cut());
    EXPECT_TRUE(machine.Received().starts_with("IN;SP1;US7;VS7;FS5;PA;"));
}

TEST_F(LongJob, ASlowMachineGetsAllOfIt) {
    PlayedMachine machine;
    ASSERT_TRUE(Cut());
    const std::string job = machine.Received();
    ExpectSoundEnd(job);
    EXPECT_GT(job.size(), 25'000U);
    PlayedMachine slow({.pausePerByte = std::chrono::microseconds(1)});
    ASSERT_TRUE(Cut());
    EXPECT_EQ(slow.Received(), job);
}

TEST_F(LongJob, AMachineThatFailsIsReportedAndTheNextCutWorks) {
    struct Case {
        const char* name;
        PlayedMachine::Setup setup;
        CutError error;
    };
    // So much waits between the program and the machine at the most: once it is unplugged later
    // than that before the end, a busy computer has sent all of the job.
    constexpr std::size_t kMostOnTheWay = 100'000;
    AddZigzags(80);
    std::size_t whole = 0;
    {
        PlayedMachine machine;
        ASSERT_TRUE(Cut());
        whole = machine.Received().size();
    }
    const Case cases[] = {
        {"takes nothing", {.stopsReadingAfter = 0}, CutError::Communication},
        {"stops", {.stopsReadingAfter = 5000}, CutError::Communication},
        {"is pulled out", {.closesAfter = 5000}, CutError::Communication},
        {"is pulled out late", {.closesAfter = whole - kMostOnTheWay}, CutError::Communication},
        {"isn't there", {.vendorId = 1, .productId = 2}, CutError::ConnectionFailed},
    };
    for (const Case& test : cases) {
        const auto start = hasty_.Elapsed();
        {
            PlayedMachine machine(test.setup);
            EXPECT_FALSE(Cut(hasty_)) << test.name;
        }
        EXPECT_EQ(device_->errorCode, test.error) << test.name;
        EXPECT_LT(hasty_.Elapsed() - start, std::chrono::minutes(3)) << test.name;
        PlayedMachine machine;
        EXPECT_TRUE(Cut()) << test.name;
    }
}

TEST_F(LongJob, CancelStopsBetweenTwoCommandsAndLiftsThePen) {
    constexpr std::size_t kWholeJob = 25'000;
    for (const std::size_t taken : {0, 1, 20, 500, 3000}) {
        PlayedMachine machine({.pausePerByte = std::chrono::microseconds(60)});
        std::thread user([&] {
            while (machine.ReceivedCount() < taken) std::this_thread::yield();
            progress_.cancelled = true;
        });
        EXPECT_TRUE(Cut()) << taken;
        user.join();
        EXPECT_EQ(device_->errorCode, CutError::None) << taken;
        const std::string job = machine.Received();
        EXPECT_LT(job.size(), kWholeJob) << taken;
        if (!job.empty()) ExpectSoundEnd(job);
        progress_.Reset();
    }
}

// A machine takes nothing while it follows a long line.
TEST_F(LongJob, AfterCancelAMachineHasTwoMinutesToGoOn) {
    for (const bool goesOn : {true, false}) {
        PlayedMachine machine({.stopsReadingAfter = 3000});
        std::thread user([&] {
            while (machine.ReceivedCount() < 3000) std::this_thread::yield();
            std::this_thread::sleep_for(milliseconds(50));
            progress_.cancelled = true;
            std::this_thread::sleep_for(milliseconds(20));
            hasty_.Pass(std::chrono::minutes(goesOn ? 1 : 2));
            std::this_thread::sleep_for(milliseconds(20));
            if (goesOn) machine.ReadOn();
        });
        const auto start = hasty_.Elapsed();
        EXPECT_TRUE(Cut(hasty_));
        user.join();
        EXPECT_EQ(device_->errorCode, CutError::None);
        EXPECT_LT(hasty_.Elapsed() - start, std::chrono::minutes(3));
        if (goesOn) ExpectSoundEnd(machine.Received());
        progress_.Reset();
    }
}

namespace {

// A machine of the brands that speak with short moves, on a serial port.
class ShortSpokenDevice : public CRV_VexoDeviceHpgl {
public:
    using CRV_VexoDeviceHpgl::CRV_VexoDeviceHpgl;
    HpglHabits habits;

protected:
    const HpglHabits& GetHabits() const override { return habits; }
    std::string GetHeader() const override { return "H "; }
};

}  // namespace

TEST_F(CutSession, ShortMovesTurnTheBladeAndSkipWhatTheMachineDoesNotShow) {
    AddLine({{96, 96}, {96, 192}});
    AddLine({{192, 192}, {192, 96}});
    cutter_->GetSettings().holder = ToolHolder::Blade;
    PlayedMachine machine(
        {.kind = PlayedMachine::Kind::SerialPort, .vendorId = 0x0403, .productId = 0x6001});
    ShortSpokenDevice device(cutter_, clock_);
    CutterManagerFind(kUserCutters)->current = nullptr;  // it keeps the one that it was made for
    for (const auto& [lowers, places] : {std::pair{false, "{9}"}, {true, "{10}"}}) {
        machine.Clear();
        device.habits.lowersBeforeArcs = lowers;
        ASSERT_TRUE(device.Connect(GetCutMat(document_), nullptr));
        EXPECT_TRUE(device.connected);
        EXPECT_TRUE(Cut(device)) << "the connection is there already";
        EXPECT_FALSE(device.connected);
        device.Close();
        const std::string job = machine.Received();
        // The first path; the arc around the beginning of the second one; its way back; the end.
        const std::string up = "U[0-9]+,[0-9]+ ", down = "(D[0-9]+,[0-9]+ )";
        EXPECT_THAT(job, testing::MatchesRegex("H " + up + down + "U11188,11176 " + down + places +
                                               up + down + "U0,0 !PG;"));
    }
}

TEST(ScanReply, HasANumberAndTwoValues) {
    int a = 0;
    int b = 0;
    EXPECT_TRUE(ParseReply("!2: 120,0x10;", a, b));
    EXPECT_EQ(a, 120);
    EXPECT_EQ(b, 16);
    EXPECT_TRUE(ParseReply("!1:-5," + std::string(100, '9') + ";", a, b));
    EXPECT_EQ(a, -5);
    for (const char* const text : {"", "!1:", "1:2,3;", "!1;2,3;", "!1:23;"}) {
        EXPECT_FALSE(ParseReply(text, a, b)) << text;
    }
}
