#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "cutter/silhouette_device.h"
#include "foundation/string_buffer.h"
#include "tests/cutter/cut_session.h"
#include "tests/cutter/known_brand.h"
#include "tests/cutter/spoken_lines.h"

namespace {

using Kind = PlayedMachine::Kind;

constexpr double kWidth = 24, kHeight = 12;  // inches of the lying mat

// Where a place of the machine, in inches, lies on the lying mat.
using ToMat = CRV_Point (*)(CRV_Point);
CRV_Point FromTopRight(CRV_Point at) {
    return {kWidth - at.x, at.y};
}
CRV_Point FromBottomRight(CRV_Point at) {
    return {kWidth - at.y, kHeight - at.x};
}

CRV_Point FromBottomLeft(CRV_Point at) {
    return {at.y, kHeight - at.x};
}

CRV_Point FromTopLeft(CRV_Point at) {
    return {at.y, at.x};
}
// It counts downwards.
CRV_Point FromBottomLeftDown(CRV_Point at) {
    return {at.y, kHeight + at.x};
}

struct Machine {
    const char* brand;
    const char* model;
    double steps;  // an inch
    ToMat toMat;
    CutLines (*follow)(const std::string&);
    Kind kind;
    int vendorId, productId;
    CommandLanguage language = CommandLanguage::Gpgl;
};

CutLines FollowGcc(const std::string& job) {
    CutLines lines = FollowPlotter(job);
    for (CutLine& line : lines)
        for (CRV_Point& point : line) std::swap(point.x, point.y);
    return lines;
}

CutLines FollowGraphtec(const std::string& job) {
    return FollowGpgl(job, '\x03');
}
CutLines FollowCommas(const std::string& job) {
    return FollowGpgl(job, ',');
}

constexpr Machine kMachines[] = {
    {"gcc", "Expert 24 XL", 1016, FromTopRight, FollowGcc, Kind::Printer, 0x0F0B, 0x8011},
    {"blackcat", "Cougar", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x0403, 0x6001},
    {"blackcat", "Cougar Pro", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x1A86, 0x5523},
    {"silverbullet", "Professional", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x0403,
     0x6001},
    {"bosskut", "Gazelle", 1000, FromTopRight, FollowPlotter, Kind::Printer, 0x4348, 0x5584},
    {"ramtin", "UK720", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x7447, 0x5419},
    {"Roland", "GX-24", 1016, FromBottomRight, FollowPlotter, Kind::Printer, 0x0B75, 0x017D},
    {"uscutter", "Copam", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x0403, 0x6001},
    {"uscutter", "LaserPoint I", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x0403,
     0x6001},
    {"uscutter", "SC", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x0403, 0x6001},
    {"uscutter", "MH", 1016, FromTopRight, FollowPlotter, Kind::Printer, 0x7447, 0x5419},
    {"uscutter", "TC", 1016, FromTopRight, FollowPlotter, Kind::UsbSerial, 0x04D8, 0x000A},
    {"uscutter", "ZenCut", 1016, FromTopRight, FollowPlotter, Kind::Printer, 0x0F0B, 0x0030},
    {"vinylexpress", "R31", 1016, FromTopRight, FollowPlotter, Kind::SerialPort, 0x0403, 0x6001},
    {"vinylexpress", "QE60", 1016, FromTopRight, FollowPlotter, Kind::Printer, 0x0B4D, 0x1113},
    {"graphtec", "CC100-20", 508, FromBottomLeft, FollowGraphtec, Kind::Printer, 0x0B4D, 0x110A},
    {"graphtec", "CE-5000", 508, FromBottomLeft, FollowCommas, Kind::Printer, 0x0B4D, 0x1115},
    {"graphtec", "CE-5000", 508, FromBottomLeft, FollowGcc, Kind::Printer, 0x0B4D, 0x1112,
     CommandLanguage::Hpgl},
    {"xyron", "Wishblade", 508, FromBottomLeft, FollowGraphtec, Kind::Printer, 0x0B4D, 0x111D},
    {"silhouette", "SD", 508, FromBottomLeft, FollowGraphtec, Kind::Printer, 0x0B4D, 0x111C},
    {"silhouette_cameo", "CAMEO", 508, FromBottomLeft, FollowGraphtec, Kind::Printer, 0x0B4D,
     0x1121},
    {"silhouette_portrait", "Portrait", 508, FromBottomLeft, FollowGraphtec, Kind::Printer, 0x0B4D,
     0x1123},
    {"pazzles", "Inspiration", 1595, FromTopLeft, FollowPazzles, Kind::SerialPort, 0x0403, 0x6001},
    {"craftwell", "eCraft", 31.64 * 25.4, FromBottomLeftDown, FollowEcraft, Kind::SerialPort,
     0x10C4, 0xEA60},
};

// Some machines answer, the eCraft each of its frames, the Pazzles at the end.
std::string AnswerAsPazzles(const std::string& job) {
    constexpr std::string_view kEnd("\x02\x10\0\0\0\0\0\x38", 8);
    return job.ends_with(kEnd) ? "ok" : "";
}
class EcraftAnswers {
public:
    std::string operator()(const std::string& job) {
        if (job.size() < at_) at_ = 0;  // the next job
        std::string answers;
        while (at_ + 4 < job.size()) {
            const int command = job[at_ + 4];
            const std::size_t data = command == 7                                 ? 3
                                     : command >= 10 && command <= 14             ? 0
                                     : (command & 15) == 2 || (command & 15) == 3 ? 16
                                                                                  : 8;
            if (at_ + 7 + data > job.size()) break;
            at_ += 7 + data;
            answers += std::string(16, '\0');
        }
        return answers;
    }

private:
    std::size_t at_ = 0;
};

PlayedMachine::Setup Play(const Machine& machine) {
    PlayedMachine::Setup setup{
        .kind = machine.kind, .vendorId = machine.vendorId, .productId = machine.productId};
    if (machine.follow == FollowPazzles) setup.answer = AnswerAsPazzles;
    if (machine.follow == FollowEcraft) setup.answer = EcraftAnswers();
    return setup;
}

// A shape on the lying mat, in inches: corners, or a circle around the only one.
struct Shape {
    CutLine corners;
    double radius = 0;
};

// Shapes in all corners of the mat, and the same ones on an upright page.
class EveryMachine : public CutSession {
protected:
    void Draw(const Machine& machine, MatOrientation orientation) {
        document_.orientation = orientation;
        ASSERT_TRUE(DocumentSetMatSize(document_, 24000, 12000));
        document_.pages.clear();
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        document_.current_page = document_.pages.front().get();
        lines_.clear();
        // The Pazzles knows no place beyond 20.5 inches.
        const double reach = machine.follow == FollowPazzles ? 20.5 / kWidth : 1;
        const auto place = [&](CRV_Point at) {
            return orientation == MatOrientation::Horizontal ? at * 96
                                                             : CRV_Point{kHeight - at.y, at.x} * 96;
        };
        for (const Shape& shape : kShapes) {
            auto object = std::make_unique<CRV_VexoObjectShape>();
            CutLine line;
            for (const CRV_Point corner : shape.corners) {
                line.push_back({corner.x * reach, corner.y});
                const CRV_Point at = place(line.back());
                if (shape.radius > 0) continue;
                if (line.size() == 1) object->PathBeginAt(at.x, at.y);
                if (line.size() > 1) object->PathLineToDeferred(at.x, at.y);
            }
            if (shape.radius > 0) line = AddCircle(*object, line[0], shape.radius, place);
            ObjectFinishPaths(*object);
            Add(std::move(object));
            lines_.push_back(std::move(line));
        }
    }

    template <class Place>
    static CutLine AddCircle(CRV_VexoObject& object, CRV_Point centre, double radius, Place place,
                             int curves = 4) {
        const double turn = 2 * std::numbers::pi / curves;
        const double arm = std::tan(turn / 4) * 4 / 3;
        CRV_Point out{radius, 0};
        CutLine line{centre + out};
        object.PathBeginAt(place(line[0]).x, place(line[0]).y);
        for (int i = 0; i < curves; ++i) {
            const CRV_Point next = Left(out) * std::sin(turn) + out * std::cos(turn);
            const CRV_CubicBezier arc{centre + out, centre + out + Left(out) * arm,
                                      centre + next - Left(next) * arm, centre + next};
            object.PathCurveToDeferred(place(arc.p1).x, place(arc.p1).y, place(arc.p2).x,
                                       place(arc.p2).y, place(arc.p3).x, place(arc.p3).y);
            for (int k = 1; k <= 50; ++k) {
                line.push_back(BezierEvaluate(arc, static_cast<float>(k) / 50));
            }
            out = next;
        }
        return line;
    }

    static CRV_Point Left(CRV_Point arm) { return {-arm.y, arm.x}; }

    // Each line was cut once, within 3 steps; the eCraft counts in 1/96 inch.
    void ExpectCut(const Machine& machine, const std::string& job) {
        CutLines cut = machine.follow(job);
        for (CutLine& line : cut)
            for (CRV_Point& at : line) at = machine.toMat(at * (1 / machine.steps));
        EXPECT_EQ(cut.size(), lines_.size());
        const double limit = machine.follow == FollowEcraft ? 1.0 / 96 : 3 / machine.steps;
        for (const CutLine& line : lines_) {
            const auto count = std::ranges::count_if(cut, [&](const CutLine& one) {
                return DeviationFrom(WalkAlong(one, 0.05), line).most < limit &&
                       DeviationFrom(WalkAlong(line, 0.05), one).most < limit;
            });
            EXPECT_EQ(count, 1) << "at " << line[0].x << ", " << line[0].y;
        }
    }

    inline static const Shape kShapes[] = {{{{0.2, 0.2}, {1.2, 0.2}, {0.2, 1.7}, {0.2, 0.2}}},
                                           {{{23.8, 0.3}, {23.8, 1.3}, {21, 0.3}, {23.8, 0.3}}},
                                           {{{0.3, 11.8}, {2.3, 11.8}, {0.3, 10}, {0.3, 11.8}}},
                                           {{{23.9, 11.9}, {22.9, 11.9}, {23.9, 9}, {23.9, 11.9}}},
                                           {{{10, 5}, {11, 7}, {12, 5}, {13.5, 5.5}}},
                                           {{{16, 6}}, 1.5},
                                           {{{5, 6}}, 0.02}};
    CutLines lines_;
};

}  // namespace

TEST_F(EveryMachine, CutsWhereTheMatShowsIt) {
    for (const Machine& machine : kMachines) {
        for (const MatOrientation orientation :
             {MatOrientation::Horizontal, MatOrientation::Vertical}) {
            SCOPED_TRACE(std::string(machine.brand) + " " + machine.model +
                         (orientation == MatOrientation::Horizontal ? " lying" : " upright"));
            UseCutter(machine.brand, machine.model);
            cutter_->GetSettings().commandLanguage = machine.language;
            Draw(machine, orientation);
            PlayedMachine played(Play(machine));
            ASSERT_TRUE(Cut(hasty_)) << static_cast<int>(device_->errorCode);
            ExpectCut(machine, played.Received());
        }
    }
}

TEST_F(EveryMachine, SmallRoundHolesStayRound) {
    constexpr double kSizes[] = {0.8, 1.1, 1.6};  // millimetres
    for (const Machine& machine : kMachines) {
        SCOPED_TRACE(std::string(machine.brand) + " " + machine.model);
        UseCutter(machine.brand, machine.model);
        cutter_->GetSettings().commandLanguage = machine.language;
        Draw(machine, MatOrientation::Horizontal);
        document_.current_page->layers.Clear();
        std::vector<double> drawn;
        for (const double size : kSizes) {
            for (const int curves : {2, 3, 4}) {
                const double radius = size / 2 / 25.4;
                auto hole = std::make_unique<CRV_VexoObjectShape>();
                AddCircle(
                    *hole, {size, curves * 1.0}, radius, [](CRV_Point at) { return at * 96; },
                    curves);
                ObjectFinishPaths(*hole);
                Add(std::move(hole));
                drawn.push_back(std::numbers::pi * radius * radius);
            }
        }
        PlayedMachine played(Play(machine));
        ASSERT_TRUE(Cut(hasty_));
        std::vector<double> cut;
        for (const CutLine& line : machine.follow(played.Received())) {
            double twice = 0;
            for (std::size_t i = 1; i < line.size(); ++i)
                twice += VectorCross(line[i - 1], line[i]);
            cut.push_back(std::abs(twice) / 2 / (machine.steps * machine.steps));
        }
        std::ranges::sort(cut);
        ASSERT_EQ(cut.size(), drawn.size());
        for (std::size_t i = 0; i < cut.size(); ++i) EXPECT_GT(cut[i] / drawn[i], 0.88) << i;
    }
}

// The knife itself, which trails its holder: where it points elsewhere it is turned before a line.
TEST_F(EveryMachine, ATrailingBladeCutsEachLineFromItsStart) {
    const CutLines lines{
        {{3, 2}, {5, 2}}, {{5, 3}, {3, 3}}, {{6, 2}, {6, 4}}, {{7, 4}, {7, 2}}, {{4, 4}, {3, 5}}};
    for (const Machine& machine : kMachines) {
        UseCutter(machine.brand, machine.model);
        device_ = cutter_->brand.makeDevice(cutter_, hasty_);
        if (dynamic_cast<CRV_VexoDeviceHpgl*>(device_.get()) == nullptr) continue;
        Draw(machine, MatOrientation::Horizontal);
        document_.current_page->layers.Clear();
        for (const CutLine& line : lines) AddLine({line[0] * 96, line[1] * 96});
        CRV_VexoCutterSettings& settings = cutter_->GetSettings();
        settings.holder = ToolHolder::Blade;
        for (const double offset : {0.2, 0.9}) {
            SCOPED_TRACE(std::string(machine.brand) + " " + machine.model + " " +
                         std::to_string(offset));
            settings.SetBladeOffsetMm(offset);
            PlayedMachine played(Play(machine));
            ASSERT_TRUE(Cut(hasty_));
            const CutLines holder = machine.follow(played.Received());
            // Nobody knows where it points before the first line.
            const CRV_Point way = holder.at(0).at(1) - holder[0][0];
            TrailingBlade blade(settings.bladeOffset, way * (1 / VectorLength(way)));
            CutLines cut;
            for (const CutLine& line : holder) {
                cut.push_back(blade.Cut(line));
                for (CRV_Point& at : cut.back()) at = machine.toMat(at * (1 / machine.steps));
            }
            const double limit = 4 / machine.steps;
            for (const CutLine& line : cut)
                for (const CRV_Point at : line) EXPECT_LT(DistanceToLines(at, lines), limit);
            for (const CutLine& line : lines)
                for (const CRV_Point end : line) EXPECT_LT(DistanceToLines(end, cut), limit);
        }
    }
}

TEST_F(EveryMachine, CutsEachLineAsOftenAndWithTheSpeedThatTheUserWants) {
    const auto length = [](const CutLines& lines) {
        double sum = 0;
        for (const CutLine& line : lines)
            for (std::size_t i = 1; i < line.size(); ++i)
                sum += std::hypot(line[i].x - line[i - 1].x, line[i].y - line[i - 1].y);
        return sum;
    };
    for (const Machine& machine : kMachines) {
        SCOPED_TRACE(std::string(machine.brand) + " " + machine.model);
        UseCutter(machine.brand, machine.model);
        CRV_VexoCutterSettings& settings = cutter_->GetSettings();
        settings.commandLanguage = machine.language;
        settings.useSoftwareSpeedForce = true;
        Draw(machine, MatOrientation::Horizontal);
        PlayedMachine played(Play(machine));
        const auto cut = [&](int passes, int speed) {
            settings.passes = passes;
            cutter_->GetCurrentPreset().speed = speed;
            played.Clear();
            EXPECT_TRUE(Cut(hasty_));
            return played.Received();
        };
        const std::string once = cut(1, 2);
        EXPECT_NEAR(length(machine.follow(cut(3, 2))) / length(machine.follow(once)), 3, 0.01);
        settings.passes = 1;
        EXPECT_EQ(cut(1, 5) != once, cutter_->brand.choices.speed != SpeedChoice::Never);
    }
}

// The same sheet goes in twice: for what is drawn, and for what is cut.
TEST_F(EveryMachine, AtItsOriginThePenMeetsTheBlade) {
    const CutLine name{{2, 2}, {5, 3}, {6, 8}}, card{{4, 1}, {9, 1}, {9, 5}};
    for (const Machine& machine : kMachines) {
        SCOPED_TRACE(std::string(machine.brand) + " " + machine.model);
        UseCutter(machine.brand, machine.model);
        if (!cutter_->brand.choices.place) continue;
        cutter_->GetSettings().cutMode = CutMode::Origin;
        Draw(machine, MatOrientation::Horizontal);
        document_.current_page->layers.Clear();
        for (const CutLine& line : {name, card}) {
            CutLine on_page;
            for (const CRV_Point at : line) on_page.push_back(at * 96);
            CRV_VexoObject& object = AddLine(on_page);
            object.SetFillColor(line == name ? 0x0000FF : 0xFF0000);
            object.SetCutDrawType(line == name ? CutDrawType::Draw : CutDrawType::Cut);
        }
        PlayedMachine played(Play(machine));
        std::vector<CRV_Point> shifts;
        for (const CutLine& line : {name, card}) {
            CutPlan plan = Plan();
            for (CRV_VexoCutColorGroup& group : plan.groups.groups)
                group.enabled = group.is_drawn == (line == name);
            played.Clear();
            device_ = cutter_->brand.makeDevice(cutter_, hasty_);
            ASSERT_TRUE(device_->CutPass(plan, GetCutMat(document_), &progress_));
            const CutLines cut = machine.follow(played.Received());
            ASSERT_EQ(cut.size(), 1U);
            shifts.push_back(machine.toMat(cut[0][0] * (1 / machine.steps)) - line[0]);
        }
        EXPECT_GT(VectorLength(shifts[0]), 1);
        EXPECT_LT(VectorLength(shifts[1] - shifts[0]) * machine.steps, 2);
    }
}

// Its marks tell where it lies.
TEST_F(EveryMachine, APrintedSheetIsNotMovedToTheOrigin) {
    for (const Machine& machine : kMachines) {
        SCOPED_TRACE(std::string(machine.brand) + " " + machine.model);
        UseCutter(machine.brand, machine.model);
        if (cutter_->brand.marks != MarkFinder::User) continue;
        Draw(machine, MatOrientation::Horizontal);
        CutMat mat = GetCutMat(document_);
        mat.alignment.emplace();
        PlayedMachine played(Play(machine));
        std::string jobs[2];
        for (const CutMode mode : {CutMode::Wysiwyg, CutMode::Origin}) {
            cutter_->GetSettings().cutMode = mode;
            played.Clear();
            device_ = cutter_->brand.makeDevice(cutter_, hasty_);
            ASSERT_TRUE(device_->CutPass(Plan(), mat, &progress_));
            jobs[mode == CutMode::Origin] = played.Received();
        }
        EXPECT_EQ(jobs[0], jobs[1]);
    }
}

TEST_F(EveryMachine, APlaceThatItCannotNameIsRefusedAtOnce) {
    Draw(kMachines[0], MatOrientation::Horizontal);
    UseCutter("pazzles", "Inspiration");
    PlayedMachine played({.kind = Kind::SerialPort, .vendorId = 0x0403, .productId = 0x6001});
    EXPECT_FALSE(Cut(hasty_));
    EXPECT_EQ(device_->errorCode, CutError::TooLarge);
    EXPECT_EQ(played.Received(), "");
}

// Wherever Cancel is pressed, whole commands are followed by the usual end, and the next cut works.
TEST_F(EveryMachine, StopsWhenTheUserSaysSo) {
    std::mt19937 random(17);  // NOLINT: the same moments each time
    for (const Machine& machine : kMachines) {
        SCOPED_TRACE(std::string(machine.brand) + " " + machine.model);
        UseCutter(machine.brand, machine.model);
        cutter_->GetSettings().commandLanguage = machine.language;
        Draw(machine, MatOrientation::Horizontal);
        PlayedMachine played(Play(machine));
        ASSERT_TRUE(Cut(hasty_));
        const std::string whole = played.Received();
        const std::size_t moment = random() % whole.size();
        played.Clear();
        std::thread user([&] {
            while (played.ReceivedCount() < moment) std::this_thread::yield();
            progress_.cancelled = true;
        });
        EXPECT_TRUE(Cut(hasty_));
        user.join();
        progress_.Reset();
        std::string stopped = played.Received();
        EXPECT_LE(stopped.size(), whole.size() + 10);
        if (machine.follow == FollowPazzles && stopped.ends_with("\x16\x18\x18")) {
            stopped.resize(stopped.size() - 3);
        }
        constexpr std::size_t kEnd = 6;
        if (!stopped.empty()) {
            EXPECT_EQ(stopped.substr(stopped.size() - kEnd), whole.substr(whole.size() - kEnd));
        }
        played.Clear();
        ASSERT_TRUE(Cut(hasty_));
        EXPECT_EQ(played.Received(), whole);
    }
}

namespace {

// An eCraft that reports trouble from some frame on.
class TroubledEcraft {
public:
    TroubledEcraft(int frame, char state) : frame_(frame), state_(state) {}
    std::string operator()(const std::string& job) {
        std::string answers = sound_(job);
        for (std::size_t i = 13; i < answers.size(); i += 16) {
            if (++count_ >= frame_) answers[i] = state_;
        }
        return answers;
    }

private:
    EcraftAnswers sound_;
    int frame_, count_ = 0;
    char state_;
};

}  // namespace

TEST_F(EveryMachine, WhatTheECraftReportsIsTold) {
    UseCutter("craftwell", "eCraft");
    Draw(kMachines[0], MatOrientation::Vertical);
    struct Case {
        const char* name;
        std::function<std::string(const std::string&)> answer;
        CutError error;
    };
    constexpr int kTrayCheck = 3, kInTheCut = 20;
    const Case cases[] = {
        {"jam before", TroubledEcraft(kTrayCheck, 0x10), CutError::PaperJam},
        {"empty tray", TroubledEcraft(kTrayCheck, 0x2A), CutError::NoPaper},
        {"used up", TroubledEcraft(kInTheCut, 0x30), CutError::PaperUsedUp},
        {"wall", TroubledEcraft(kInTheCut, 0x40), CutError::TrolleyHitWall},
        {"garbage", TroubledEcraft(1, '\x7F'), CutError::None},
        {"silence", [](const std::string&) { return ""; }, CutError::Communication},
        {"sudden silence",
         [sound = EcraftAnswers()](const std::string& job) mutable {
             return job.size() < 300 ? sound(job) : "";
         },
         CutError::Communication},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        const auto start = hasty_.Elapsed();
        {
            PlayedMachine played({.kind = Kind::SerialPort,
                                  .vendorId = 0x10C4,
                                  .productId = 0xEA60,
                                  .answer = test.answer});
            EXPECT_EQ(Cut(hasty_), test.error == CutError::None);
        }
        EXPECT_EQ(device_->errorCode, test.error);
        EXPECT_LT(hasty_.Elapsed() - start, std::chrono::minutes(3));
    }
}

TEST_F(EveryMachine, AnECraftPausesBetweenTwoStrokes) {
    struct PausingUser : CRV_VexoProgress {
        explicit PausingUser(bool gives_up) : gives_up(gives_up) {}
        void StepBy(int) override { paused = ++steps == 5; }
        void ConfirmPause() override {
            confirmed_at.push_back(steps);
            paused = gives_up;
            cancelled = gives_up;
        }
        bool gives_up;
        int steps = 0;
        std::vector<int> confirmed_at;
    };
    UseCutter("craftwell", "eCraft");
    const Machine& machine = *std::ranges::find(kMachines, &FollowEcraft, &Machine::follow);
    Draw(machine, MatOrientation::Vertical);
    PlayedMachine played(Play(machine));
    ASSERT_TRUE(Cut(hasty_));
    const std::string whole = played.Received();
    for (const bool gives_up : {false, true}) {
        played.Clear();
        PausingUser user(gives_up);
        EXPECT_TRUE(device_->CutPass(Plan(), GetCutMat(document_), &user));
        EXPECT_EQ(user.confirmed_at, (std::vector<int>{5, 5}));
        const std::string job = played.Received();
        EXPECT_EQ(job == whole, !gives_up);
        EXPECT_TRUE(job.ends_with(whole.substr(whole.size() - 15))) << "the tool stays down";
    }
}

TEST_F(EveryMachine, APazzlesPausesWhileItCutsAndMayTakeHours) {
    const Machine& machine = *std::ranges::find(kMachines, &FollowPazzles, &Machine::follow);
    UseCutter(machine.brand, machine.model);
    Draw(machine, MatOrientation::Vertical);
    PlayedMachine::Setup setup = Play(machine);
    setup.answer = [this](const std::string& job) {
        if (job.ends_with("\x16\x16")) return "ok";
        if (job.ends_with("\x16")) progress_.paused = false;
        if (!AnswerAsPazzles(job).empty()) progress_.paused = true;
        return "";
    };
    PlayedMachine played(setup);
    ASSERT_TRUE(Cut(hasty_));
    EXPECT_TRUE(played.Received().ends_with("\x38\x16\x16"));
}

TEST_F(EveryMachine, AGraphtecCountsFromTheMarksThatItHasFound) {
    UseCutter("graphtec", "CC100-20");
    Draw(kMachines[0], MatOrientation::Vertical);
    struct Case {
        const char* answer;
        CutError error;
    };
    for (const Case& test : {Case{"1\x03   0\x03", CutError::None},
                             {"   1\x03", CutError::NoRegMarks},
                             {"?\x03", CutError::NoRegMarks},
                             {"1\x03", CutError::NoRegMarks}}) {
        SCOPED_TRACE(test.answer);
        PlayedMachine played(
            {.vendorId = 0x0B4D, .productId = 0x110A, .answer = [&](const std::string& job) {
                 return job.ends_with("TB123,2032,1016\x03") ? test.answer : "";
             }});
        CutMat mat = GetCutMat(document_);
        mat.marks = PrintedMarks{.corners = {1, 2, 3, 6}, .size = 20, .thickness = 0.5};
        device_ = cutter_->brand.makeDevice(cutter_, hasty_);
        EXPECT_EQ(device_->CutPass(Plan(), mat, &progress_), test.error == CutError::None);
        EXPECT_EQ(device_->errorCode, test.error);
        const std::string job = played.Received();
        EXPECT_NE(job.find("TB51,400\x03TB52,2\x03TB53,10\x03"), std::string::npos) << job;
        if (test.error == CutError::None) {
            EXPECT_NE(job.find("Z2032,1016\x03"), std::string::npos) << job;
        }
    }
}

// It answers for the corners one after the other, from the one where it counts from.
TEST_F(EveryMachine, ACougarProTellsWhereThePrintedMarksLie) {
    UseCutter("blackcat", "Cougar Pro");
    constexpr CRV_Point kCorners[] = {{5, 2}, {1, 2}, {1, 4}, {5, 4}};  // on the lying mat
    std::string places;
    for (int i = 0; i < 4; ++i) {
        places += FormatText("!%d:%d,%d;", i + 1, static_cast<int>(1016 * (24 - kCorners[i].x)),
                             static_cast<int>(1016 * kCorners[i].y));
    }
    for (const bool upright : {false, true}) {
        PlayedMachine played({.kind = Kind::SerialPort,
                              .vendorId = 0x0403,
                              .productId = 0x6001,
                              .answer = [&](const std::string& text) {
                                  return text.ends_with("CO OZ;") ? places + "!OK;" : "";
                              }});
        device_ = cutter_->brand.makeDevice(cutter_, hasty_);
        auto& device = dynamic_cast<CRV_VexoDeviceHpgl&>(*device_);
        ASSERT_TRUE(device.Connect({.upright = upright, .width = 24, .height = 12}, nullptr));
        device.BeginManualControl();
        const PrintedMarks marks{.corners =
                                     upright ? CRV_Bounds{8, 1, 10, 5} : CRV_Bounds{1, 2, 5, 4}};
        FoundMarks found;
        ASSERT_TRUE(device.ScanRegMarks(marks, found, nullptr));
        const auto is_at = [](CRV_Point place, double x, double y) {
            return std::hypot(place.x - x * 1016, place.y - y * 1016) < 1;
        };
        const CRV_Bounds& at = marks.corners;
        EXPECT_TRUE(is_at(found.topLeft, at.min_x, at.min_y)) << upright;
        EXPECT_TRUE(is_at(found.topRight, at.max_x, at.min_y)) << upright;
        EXPECT_TRUE(is_at(found.bottomLeft, at.min_x, at.max_y)) << upright;
        EXPECT_TRUE(is_at(found.bottomRight, at.max_x, at.max_y)) << upright;
        device.Close();
        EXPECT_NE(played.Received().find("!2:4064,0;!3:0,2032;!4:4064,2032;"), std::string::npos);
    }
}

// Alone it tries several places; where the user has led the head, only that one.
TEST_F(EveryMachine, ACameoSearchesForTheMarks) {
    UseCutter("silhouette_cameo", "CAMEO");
    for (const bool placed : {false, true}) {
        int searches = 0;
        std::size_t heard = 0;
        PlayedMachine played(
            {.vendorId = 0x0B4D, .productId = 0x1121, .answer = [&](const std::string& text) {
                 const std::size_t search = text.find("5461,5461\x03", heard);
                 if (search == std::string::npos) return "0\x03";
                 heard = search + 1;
                 return ++searches == 4 ? "    0\x03" : "    1\x03";
             }});
        CutMat mat{.upright = true, .width = 12, .height = 12};
        mat.marks = PrintedMarks{.corners = {0.625, 0.625, 11.375, 11.375}, .thickness = 0.5};
        device_ = cutter_->brand.makeDevice(cutter_, hasty_);
        auto& device = dynamic_cast<CRV_VexoDeviceSilhouette&>(*device_);
        ASSERT_TRUE(device.Connect(mat, nullptr));
        if (placed) {
            device.JogLeft();
            device.JogStop();
            EXPECT_TRUE(
                played.Received().ends_with(std::string("\x1B\0\0\x1B\x05"
                                                        "FG\x03",
                                                        8)));
        }
        EXPECT_EQ(device.SearchRegMarks(nullptr), !placed);
        EXPECT_EQ(searches, placed ? 1 : 4);
        EXPECT_NE(played.Received().find("TB51,400\x03TB52,2\x03TB53,10\x03"), std::string::npos);
        device.Close();
    }
}

namespace {

// Cancels the first search. By the next one the machine answers it, or two minutes have passed.
struct SearchingUser : CRV_VexoProgress {
    SearchingUser(const PlayedMachine& machine, PlayedClock& clock, std::string answer)
        : machine(machine), clock(clock), answer(std::move(answer)) {}
    void SetStatusTextId(int text) override {
        if (text == static_cast<int>(ProgressText::SearchingMarks)) cancelled = ++searches == 1;
        if (text != static_cast<int>(ProgressText::EndingOldSearch)) return;
        ++waits;
        machine.Say(answer);
        if (answer.empty()) clock.Pass(std::chrono::minutes(2));
    }
    const PlayedMachine& machine;
    PlayedClock& clock;
    const std::string answer;
    int searches = 0, waits = 0;
};

}  // namespace

TEST_F(EveryMachine, TheAnswerToACancelledSearchIsNotTakenForThatToTheNext) {
    struct Case {
        const char *brand, *model;
        Kind kind;
        int vendorId, productId;
        std::string_view search;
        std::string failure, success;
    };
    const std::string places = "!1:0,0;!2:9,0;!3:0,9;!4:9,9;!OK;";
    for (const Case& test :
         {Case{"blackcat", "Cougar Pro", Kind::SerialPort, 0x0403, 0x6001, "CO OZ;", "@;", places},
          {"silhouette", "SD", Kind::Printer, 0x0B4D, 0x111C, "TB123,", "   1\x03", "   0\x03"},
          {"graphtec", "CC100-20", Kind::Printer, 0x0B4D, 0x110A, "TB123,", "   1\x03",
           "   0\x03"}}) {
        UseCutter(test.brand, test.model);
        Draw(kMachines[0], MatOrientation::Vertical);
        for (const std::string& late : {test.failure, std::string()}) {
            SCOPED_TRACE(test.brand + (" " + late));
            std::size_t heard = std::string::npos;
            const auto answerNext = [&](const std::string& text) {
                const std::size_t search = text.rfind(test.search);
                const bool isNew = search != std::exchange(heard, search);
                return isNew && search != text.find(test.search) ? test.success : "";
            };
            PlayedMachine played({.kind = test.kind,
                                  .vendorId = test.vendorId,
                                  .productId = test.productId,
                                  .answer = answerNext});
            SearchingUser user(played, clock_, late);
            CutMat mat = GetCutMat(document_);
            mat.marks = PrintedMarks{.corners = {1, 2, 3, 6}};
            for (const bool cancels : {true, false, false}) {
                device_ = cutter_->brand.makeDevice(cutter_, clock_);
                ASSERT_TRUE(device_->Connect(mat, nullptr));
                user.Reset();
                bool found = false;
                if (auto* const silhouette =
                        dynamic_cast<CRV_VexoDeviceSilhouette*>(device_.get())) {
                    found = silhouette->SearchRegMarks(&user);
                } else if (auto* const hpgl = dynamic_cast<CRV_VexoDeviceHpgl*>(device_.get())) {
                    FoundMarks marks;
                    found = hpgl->ScanRegMarks(*mat.marks, marks, &user);
                } else {
                    found = device_->CutPass(Plan(), mat, &user) && !user.cancelled;
                }
                EXPECT_EQ(found, !cancels);
                device_->Close();
            }
            EXPECT_EQ(user.waits, 1);
        }
    }
}

TEST_F(EveryMachine, AHeadThatStopsAtTheCornerIsCountedThere) {
    for (const auto& [brand, kind, vendor, product] :
         {std::tuple{"bosskut", Kind::Printer, 0x4348, 0x5584},
          {"ramtin", Kind::SerialPort, 0x7447, 0x5419}}) {
        PlayedMachine played({.kind = kind, .vendorId = vendor, .productId = product});
        UseCutter(brand, brand == std::string("ramtin") ? "UK720" : "Gazelle");
        device_ = cutter_->brand.makeDevice(cutter_, hasty_);
        auto& device = dynamic_cast<CRV_VexoDeviceHpgl&>(*device_);
        ASSERT_TRUE(device.Connect({}, nullptr));
        device.BeginManualControl();
        device.MoveHeadTo(30, 700);
        device.JogDown(2);
        EXPECT_EQ(device.headX, 0) << brand;
        device.JogUp(2);
        EXPECT_EQ(device.headX, 50) << brand;
        EXPECT_EQ(device.headY, 700) << brand;
        device.Close();
    }
}
