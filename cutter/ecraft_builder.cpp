#include "cutter/ecraft_builder.h"

#include <algorithm>

#include "foundation/arc_fit.h"

bool CRV_VexoEcraftCommandBuilder::Begin() {
    Clear();
    return true;
}

void CRV_VexoEcraftCommandBuilder::Add(EcraftStep step) {
    step.draws = draws_;
    steps_.push_back(step);
}

void CRV_VexoEcraftCommandBuilder::CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2,
                                           CRV_Point to) {
    constexpr double kShortCurve = 24;  // 1/96 inch
    CRV_CubicBezier curve{from, control1, control2, to};
    const double length = BezierLength(curve);
    std::vector<CRV_ArcFitPiece> pieces;
    if (length <= kShortCurve || !FitArcsToBezier(from, control1, control2, to, pieces)) {
        return AddPoints(curve, length);
    }
    for (const CRV_ArcFitPiece& piece : pieces) {
        if (piece.kind == CRV_ArcFitPiece::Kind::Line) {
            LineTo(piece.start, piece.end);
        } else {
            Add({.kind = EcraftStep::Kind::Arc,
                 .to = piece.end,
                 .centre = piece.centre,
                 .negativeSweep = piece.negative_sweep});
        }
    }
}

void CRV_VexoEcraftCommandBuilder::AddPoints(const CRV_CubicBezier& curve, double length) {
    constexpr int kMostPoints = 100'000;
    constexpr double kShortestPiece = 0.25;  // 1/96 inch
    const int count =
        std::clamp(ToWholeSteps(length / 2), BezierLeastChords(curve, kShortestPiece), kMostPoints);
    for (int i = 1; i < count; ++i) {
        const float t = static_cast<float>(i) / static_cast<float>(count);
        LineTo({}, BezierEvaluate(curve, t));
    }
    LineTo({}, curve.p3);
}
