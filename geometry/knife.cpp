#include "geometry/knife.h"

#include <algorithm>
#include <vector>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "foundation/polynomial.h"
#include "geometry/shown_outline.h"

namespace {

class Knife {
public:
    Knife(KnifeSide side, double position)
        : upright_(side == KnifeSide::Right || side == KnifeSide::Left),
          sign_(side == KnifeSide::Right || side == KnifeSide::Below ? 1 : -1),
          position_(position) {}

    // Above 0 on the kept side, 0 on the knife itself.
    [[nodiscard]] double SideOf(CRV_Point p) const {
        return sign_ * ((upright_ ? p.x : p.y) - position_);
    }

    [[nodiscard]] CRV_Point CrossingOf(CRV_Point a, CRV_Point b) const {
        const double t = SideOf(a) / (SideOf(a) - SideOf(b));
        return OnKnife(a + (b - a) * t);
    }

    // Where a curve changes sides, in order.
    [[nodiscard]] std::vector<double> CrossingsOf(const CRV_CubicBezier& c) const {
        const double a = SideOf(c.p0), b = SideOf(c.p1), d = SideOf(c.p2), e = SideOf(c.p3);
        std::vector<double> roots;
        // A curve stays between its ends and handles.
        if (std::min({a, b, d, e}) > 0 || std::max({a, b, d, e}) < 0) return roots;
        PolynomialRoots({a, 3 * (b - a), 3 * (d - 2 * b + a), e - 3 * d + 3 * b - a}, roots);
        constexpr double kEnd = 0.000001;
        std::erase_if(roots, [](double t) { return !(t > kEnd && t < 1 - kEnd); });
        std::ranges::sort(roots);
        return roots;
    }

    [[nodiscard]] CRV_Point OnKnife(CRV_Point p) const {
        (upright_ ? p.x : p.y) = position_;
        return p;
    }

private:
    bool upright_;
    double sign_;
    double position_;
};

// Cuts one outline and writes the kept stretches into a new object.
class KnifeWalk {
public:
    KnifeWalk(const Knife& knife, CRV_VexoObject& kept) : knife_(knife), kept_(kept) {}

    void Line(CRV_Point from, CRV_Point to) {
        const double a = knife_.SideOf(from);
        const double b = knife_.SideOf(to);
        if (a < 0 && b > 0) {
            Start(knife_.CrossingOf(from, to));
            kept_.PathLineTo(to.x, to.y);
        } else if (a > 0 && b < 0) {
            StartUnlessRunning(from);
            const CRV_Point end = knife_.CrossingOf(from, to);
            kept_.PathLineTo(end.x, end.y);
            running_ = false;
        } else if (a >= 0 && b >= 0) {
            StartUnlessRunning(from);
            kept_.PathLineTo(to.x, to.y);
        } else {
            running_ = false;
        }
    }

    void Curve(const CRV_CubicBezier& curve) {
        const std::vector<double> crossings = knife_.CrossingsOf(curve);
        const bool is_cut = !crossings.empty();
        CRV_CubicBezier rest = curve;
        double done = 0;
        for (const double t : crossings) {
            CRV_CubicBezier piece;
            BezierSplit(CRV_CubicBezier(rest), (t - done) / (1 - done), piece, rest);
            piece.p3 = rest.p0 = knife_.OnKnife(piece.p3);
            Piece(piece, is_cut);
            done = t;
        }
        Piece(rest, is_cut);
    }

    void NextSubPath() { running_ = false; }

private:
    // A piece of a curve that was cut is a line of its own.
    void Piece(const CRV_CubicBezier& piece, bool is_cut) {
        if (knife_.SideOf(BezierEvaluate(piece, 0.5F)) < 0) {
            running_ = false;
            return;
        }
        if (is_cut || !running_) Start(piece.p0);
        kept_.PathCurveTo(piece.p1.x, piece.p1.y, piece.p2.x, piece.p2.y, piece.p3.x, piece.p3.y);
    }

    void StartUnlessRunning(CRV_Point at) {
        if (!running_) Start(at);
    }

    void Start(CRV_Point at) {
        ObjectMoveTo(kept_, at.x, at.y);
        running_ = true;
    }

    const Knife& knife_;
    CRV_VexoObject& kept_;
    bool running_ = false;
};

std::unique_ptr<CRV_VexoObject> CutOutline(const std::vector<const CRV_VexoSubPath*>& outline,
                                           KnifeSide side, double position) {
    auto kept = std::make_unique<CRV_VexoObjectShape>();
    kept->PathReset();
    const Knife knife(side, position);
    KnifeWalk walk(knife, *kept);
    for (const CRV_VexoSubPath* const sub_path : outline) {
        walk.NextSubPath();
        SubPathForEachSegment(
            *sub_path, [&](CRV_Point from, CRV_Point to) { walk.Line(from, to); },
            [&](const CRV_CubicBezier& curve) { walk.Curve(curve); });
    }
    kept->pen = {};
    ObjectFinishPaths(*kept);
    return kept;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> KnifeCut(const CRV_VexoObject& object, KnifeSide side,
                                         double position) {
    return CutOutline(GetShownOutline(object, 0), side, position);
}

std::unique_ptr<CRV_VexoObject> ClipObjectToRectangle(const CRV_VexoObject& object,
                                                      const CRV_Bounds& rectangle) {
    auto clipped = CutOutline(GetCutOutline(object), KnifeSide::Right, rectangle.min_x);
    clipped = KnifeCut(*clipped, KnifeSide::Left, rectangle.max_x);
    clipped = KnifeCut(*clipped, KnifeSide::Below, rectangle.min_y);
    clipped = KnifeCut(*clipped, KnifeSide::Above, rectangle.max_y);
    ObjectCopyAppearance(object, *clipped);
    return clipped;
}
