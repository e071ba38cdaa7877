#include "cutter/gpgl_builder.h"

#include <algorithm>

#include "foundation/curve.h"

namespace {

constexpr double kLongCurve = 200, kPiece = 12, kShortestPiece = 2;  // steps
constexpr int kLeastPieces = 3, kMostPieces = 1000;

void AppendCurve(CRV_CubicBezier curve, std::vector<GpglStep>& steps, int mostSplits) {
    const double length = BezierLength(curve);
    if (length > kLongCurve && mostSplits > 0) {
        CRV_CubicBezier first;
        CRV_CubicBezier second;
        BezierSplit(curve, 0.5, first, second);
        AppendCurve(first, steps, mostSplits - 1);
        AppendCurve(second, steps, mostSplits - 1);
        return;
    }
    // A short curve may still turn right round.
    const int least =
        std::max(length < kPiece ? 1 : kLeastPieces, BezierLeastChords(curve, kShortestPiece));
    const int count = std::clamp(ToWholeSteps(length / kPiece), least, kMostPieces);
    for (int i = 1; i < count; ++i) {
        const float t = static_cast<float>(i) / static_cast<float>(count);
        steps.push_back({BezierEvaluate(curve, t), true});
    }
    steps.push_back({curve.p3, true});
}

}  // namespace

bool CRV_VexoGpglCommandBuilder::Begin() {
    Clear();
    return true;
}

void CRV_VexoGpglCommandBuilder::CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2,
                                         CRV_Point to) {
    constexpr int kMostSplits = 12;
    AppendCurve({from, control1, control2, to}, steps_, kMostSplits);
}
