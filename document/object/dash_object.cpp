#include "document/object/dash_object.h"

#include <algorithm>
#include <numeric>
#include <optional>

#include "document/outline/path_editing.h"

namespace {

// Shorter patterns can't be cut, and would fill the memory with dashes.
constexpr double kShortestPattern = 0.1;

// So many that only a damaged file asks for more; what remains stays solid.
constexpr std::size_t kMostDashes = 500'000;

// Lays the pattern along one sub-path, with the pen up in the gaps.
class DashPen {
public:
    DashPen(CRV_VexoObjectDash& dash, CRV_Point at) : dash_(dash), at_(at) {}

    [[nodiscard]] CRV_Point At() const { return at_; }

    void Line(CRV_Point to) {
        double left = VectorLength(to - at_);
        if (!(left > 0)) return;
        const CRV_Point direction = (to - at_) * (1 / left);
        while (EndsWithin(left)) {
            left -= dash_.remaining;
            DrawLine(at_ + direction * dash_.remaining);
            NextElement();
        }
        if (!(left > 0)) return;
        dash_.remaining -= left;
        DrawLine(to);
    }

    void Curve(CRV_CubicBezier curve) {
        double left = BezierLength(curve);
        double t = 0;
        while (left > 0 && EndsWithin(left) && BezierParameterAtLength(curve, dash_.remaining, t)) {
            CRV_CubicBezier piece, rest;
            BezierSplit(curve, t, piece, rest);
            DrawCurve(piece);
            NextElement();
            curve = rest;
            left = BezierLength(curve);
        }
        if (!(left > 0)) return;
        dash_.remaining = std::max(0.0, dash_.remaining - left);
        DrawCurve(curve);
    }

private:
    [[nodiscard]] bool EndsWithin(double length) const {
        return dash_.remaining <= length && dash_.sub_paths.size() < kMostDashes;
    }

    void NextElement() {
        dash_.pen_down = !dash_.pen_down;
        dash_.index = (dash_.index + 1) % dash_.count;
        dash_.remaining = dash_.lengths[static_cast<std::size_t>(dash_.index)];
        drawing_ = false;
    }

    // A dash begins with its first stroke, so that none comes of a gap's end alone.
    bool BeginStroke() {
        if (!dash_.pen_down) return false;
        if (!drawing_) ObjectBeginPath(dash_, at_.x, at_.y);
        drawing_ = true;
        return true;
    }

    void DrawLine(CRV_Point to) {
        if (to != at_ && BeginStroke()) dash_.PathLineToDeferred(to.x, to.y);
        at_ = to;
    }

    void DrawCurve(const CRV_CubicBezier& curve) {
        if (BeginStroke()) {
            dash_.PathCurveToDeferred(curve.p1.x, curve.p1.y, curve.p2.x, curve.p2.y, curve.p3.x,
                                      curve.p3.y);
        }
        at_ = curve.p3;
    }

    CRV_VexoObjectDash& dash_;
    CRV_Point at_;
    bool drawing_ = false;
};

// The dashes go where the solid outline would go, in its colour.
void TakeOutput(CRV_VexoObjectDash& dash, const CRV_VexoObject& source) {
    dash.appearance.cutdraw_type = source.appearance.cutdraw_type;
    dash.appearance.fill_type = FillType::None;
    dash.appearance.stroke_type = source.appearance.stroke_type;
    dash.appearance.stroke_color = source.appearance.stroke_color;
    dash.appearance.stroke_width = source.appearance.stroke_width;
    dash.appearance.stroke_pen = source.appearance.stroke_pen;
}

}  // namespace

CRV_VexoObjectDash::CRV_VexoObjectDash() {
    kind = ObjectKind::Path;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectDash::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectDash>();
}

std::unique_ptr<CRV_VexoObjectDash> MakeDashes(const CRV_VexoObject& source) {
    if (!source.HasDashPattern()) return nullptr;
    CRV_VexoLineStyle counted = *source.GetDashPattern();
    LineStyleCountDashes(counted);
    const double whole =
        std::accumulate(counted.lengths.begin(), counted.lengths.begin() + counted.count, 0.0);
    if (!(whole >= kShortestPattern)) return nullptr;

    auto dash = std::make_unique<CRV_VexoObjectDash>();
    dash->count = counted.count;
    dash->lengths = counted.lengths;
    TakeOutput(*dash, source);
    dash->PathReset();
    for (const auto& sub_path : source.DisplayedOutline()) {
        if (!IsFilledHole(source, *sub_path)) DashSubPath(*dash, *sub_path);
    }
    dash->pen = {};
    return dash;
}

void DashSubPath(CRV_VexoObjectDash& dash, const CRV_VexoSubPath& sub_path) {
    dash.index = 0;
    dash.remaining = dash.lengths[0];
    dash.pen_down = true;
    std::optional<DashPen> pen;
    SubPathWalk(
        sub_path, [&](const CRV_VexoPathNode& node) { pen.emplace(dash, node.Position()); },
        [&](const CRV_VexoPathNode& node) { pen->Line(node.Position()); },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            pen->Curve({pen->At(), c1.Position(), c2.Position(), node.Position()});
        });
}
