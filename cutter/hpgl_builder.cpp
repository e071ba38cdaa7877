#include "cutter/hpgl_builder.h"

#include <algorithm>
#include <cmath>

#include "foundation/curve.h"

namespace {

// Steps that a machine doesn't show.
constexpr double kNear = 2.0;

bool IsNear(CRV_Point a, CRV_Point b) {
    return std::abs(a.x - b.x) <= kNear && std::abs(a.y - b.y) <= kNear;
}

int CountPieces(double length) {
    constexpr double kLongCurve = 300;
    constexpr double kMostPieces = 1'000'000;
    const double pieces = length < kLongCurve ? length / 30 : length / 40;
    return static_cast<int>(std::clamp(pieces, 3.0, kMostPieces));
}

}  // namespace

void CRV_VexoHpglCommandBuilder::Clear() {
    commands_.clear();
    pending_.clear();
    lastStart_ = lastEnd_ = {};
    pathCount_ = 0;
}

bool CRV_VexoHpglCommandBuilder::Begin() {
    Clear();
    return true;
}

void CRV_VexoHpglCommandBuilder::MoveTo(CRV_Point to) {
    commands_.emplace_back(HpglMove{to});
}

void CRV_VexoHpglCommandBuilder::LineTo(CRV_Point from, CRV_Point to) {
    if (pending_.empty()) pending_.push_back(from);
    Collect(to);
}

void CRV_VexoHpglCommandBuilder::CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2,
                                         CRV_Point to) {
    constexpr double kShortestPiece = 4;  // steps
    CRV_CubicBezier curve{from, control1, control2, to};
    if (pending_.empty()) pending_.push_back(from);
    const double length = BezierLength(curve);
    const int count = std::max(CountPieces(length), BezierLeastChords(curve, kShortestPiece));
    for (int i = 1; i <= count; ++i) {
        const float t = static_cast<float>(i) / static_cast<float>(count);
        Collect(BezierEvaluate(curve, std::min(t, 1.0F)));
    }
}

void CRV_VexoHpglCommandBuilder::Collect(CRV_Point point) {
    received_ = point;
    if (!IsNear(point, pending_.back())) pending_.push_back(point);
}

void CRV_VexoHpglCommandBuilder::CollectEnd() {
    if (pending_.empty() || received_ == pending_.back()) return;
    const std::size_t count = pending_.size();
    if (count > 1 && !IsNear(received_, pending_[count - 2])) {
        pending_.back() = received_;
    } else {
        pending_.push_back(received_);
    }
}

void CRV_VexoHpglCommandBuilder::Finish(bool closed) {
    CollectEnd();
    if (pending_.size() > 1) AddCutPath(closed);
    pending_.clear();
}

void CRV_VexoHpglCommandBuilder::AddCutPath(bool closed) {
    const double lastDirection = FullDirection(lastStart_, lastEnd_);
    // What a pen draws begins where it always did.
    if (closed) RestartAlongDirection(pending_, lastDirection, compensation_.active);
    HpglCutPath path{{}, closed};
    if (compensation_.active) {
        path.points.reserve(pending_.size() + pending_.size() / 8);
        CompensatePath(pending_, closed, compensation_, path.points);
    } else {
        path.points = pending_;
    }
    const CRV_Point first = path.points[0];
    const CRV_Point second = path.points[1];
    auto* const move = commands_.empty() ? nullptr : std::get_if<HpglMove>(&commands_.back());
    if (compensation_.active && move != nullptr) {
        constexpr double kTurn = 10;
        move->to = first;
        if (pathCount_ == 0) {
            commands_.emplace_back(HpglMove{first});
        } else if (TurnBetween(lastDirection, FullDirection(first, second)) > kTurn) {
            commands_.emplace_back(
                MakeSwivel(lastStart_, lastEnd_, first, second, compensation_.offset));
        }
    }
    // Not of the holder's way: after a short piece that leads elsewhere than the blade points.
    lastEnd_ = pending_.back();
    lastStart_ = pending_[pending_.size() - 2];
    ++pathCount_;
    commands_.emplace_back(std::move(path));
}
