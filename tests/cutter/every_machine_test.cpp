#include <gtest/gtest.h>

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
};

// Shapes in all corners of the mat, in inches, and the same ones on an upright page.
class EveryMachine : public CutSession {
protected:
    void Draw(MatOrientation orientation) {
        document_.orientation = orientation;
        ASSERT_TRUE(DocumentSetMatSize(document_, 24000, 12000));
        while (!document_.pages.empty()) document_.pages.pop_back();
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        document_.current_page = document_.pages.front().get();
        for (const CutLine& line : lines_) {
            CutLine drawn;
            for (const CRV_Point at : line) {
                const bool lies = orientation == MatOrientation::Horizontal;
                drawn.push_back((lies ? at : CRV_Point{kHeight - at.y, at.x}) * 96);
            }
            AddLine(drawn);
        }
    }

    // Each line was cut once, within 3 steps.
    void ExpectCut(const Machine& machine, const std::string& job) {
        CutLines cut = machine.follow(job);
        for (CutLine& line : cut)
            for (CRV_Point& at : line) at = machine.toMat(at * (1 / machine.steps));
        EXPECT_EQ(cut.size(), lines_.size());
        const double limit = 3 / machine.steps;
        for (const CutLine& line : lines_) {
            const auto count = std::ranges::count_if(cut, [&](const CutLine& one) {
                return DeviationFrom(WalkAlong(one, 0.05), line).most < limit &&
                       DeviationFrom(WalkAlong(line, 0.05), one).most < limit;
            });
            EXPECT_EQ(count, 1) << "at " << line[0].x << ", " << line[0].y;
        }
    }

    CutLines lines_{{{0.2, 0.2}, {1.2, 0.2}, {0.2, 1.7}, {0.2, 0.2}},
                    {{23.8, 0.3}, {23.8, 1.3}, {21, 0.3}, {23.8, 0.3}},
                    {{0.3, 11.8}, {2.3, 11.8}, {0.3, 10}, {0.3, 11.8}},
                    {{23.9, 11.9}, {22.9, 11.9}, {23.9, 9}, {23.9, 11.9}},
                    {{10, 5}, {11, 7}, {12, 5}, {13.5, 5.5}}};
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
            Draw(orientation);
            PlayedMachine played({.kind = machine.kind,
                                  .vendorId = machine.vendorId,
                                  .productId = machine.productId});
            ASSERT_TRUE(Cut(hasty_)) << static_cast<int>(device_->errorCode);
            ExpectCut(machine, played.Received());
        }
    }
}
