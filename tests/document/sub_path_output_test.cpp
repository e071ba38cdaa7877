#include "document/outline/sub_path_output.h"

#include <gtest/gtest.h>

#include <sstream>

#include "tests/document/outlines.h"

namespace {

class Recorder : public PathCommandBuilder {
public:
    void MoveTo(CRV_Point to) override { text << "M" << to.x << "," << to.y << " "; }
    void LineTo(CRV_Point, CRV_Point to) override { text << "L" << to.x << "," << to.y << " "; }
    void CurveTo(CRV_Point from, CRV_Point, CRV_Point, CRV_Point to) override {
        text << "C" << from.x << "-" << to.x << " ";
    }
    void Finish(bool closed) override { text << (closed ? "Z " : "| "); }

    std::ostringstream text;
};

class Device : public PathOutputDevice {
public:
    explicit Device(int passes) : passes_(passes) {}
    [[nodiscard]] int GetPasses() const override { return passes_; }
    [[nodiscard]] CRV_Point MapPoint(CRV_Point point) const override {
        return {point.x * 10, -point.y * 10};
    }

private:
    int passes_;
};

std::string Emitted(const CRV_VexoSubPath& sub_path, int passes) {
    const Device device(passes);
    Recorder recorder;
    EXPECT_TRUE(SubPathEmitCommands(&device, sub_path, recorder));
    return recorder.text.str();
}

}  // namespace

TEST(SubPathOutput, ClosedLinesAreOneStrokeOverAllPasses) {
    EXPECT_EQ(Emitted(*MakeBox(0, 0, 1, 2)->sub_paths.front(), 2),
              "M0,-0 L10,-0 L10,-20 L0,-20 L0,-0 L10,-0 L10,-20 L0,-20 L0,-0 Z ");
}

TEST(SubPathOutput, OpenLinesStartAnewInEachPass) {
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 1);
    shape.PathCurveTo(1, 1, 2, 2, 3, 3);
    shape.PathLineTo(4, 4);
    EXPECT_EQ(Emitted(*shape.sub_paths.front(), 2),
              "M0,-10 C0-30 L40,-40 | M0,-10 C0-30 L40,-40 | ");
    EXPECT_EQ(Emitted(CRV_VexoSubPath{}, 2), "");
    Recorder recorder;
    EXPECT_FALSE(SubPathEmitCommands(nullptr, *shape.sub_paths.front(), recorder));
}
