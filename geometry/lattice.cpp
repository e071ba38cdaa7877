#include "geometry/lattice.h"

#include <algorithm>
#include <cmath>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "geometry/boolean_operation.h"

namespace {

// Narrower strips, and more of them, are no lattice that a knife could cut.
constexpr double kLeastPeriod = 0.001;
constexpr double kMostStrips = 5000;

// One more strip moves them all, so rounding errors in the object's size mustn't add one.
int CountStrips(double extent, double period) {
    constexpr double kNear = 1e-4;
    return static_cast<int>(std::min(extent / period + 1 + kNear, kMostStrips));
}

// Turned strips reach far beyond the box that will lie in their middle. Those that don't come near
// it are left out, but for the outermost ones, which tell where the middle is.
void LeaveOutFarStrips(SubPathList& strips, CRV_Point middle, const CRV_Bounds& box) {
    if (strips.size() < 3) return;
    const auto start_of = [](const auto& strip) { return strip->nodes.front().Position(); };
    const CRV_Point step = start_of(strips[1]) - start_of(strips[0]);
    // One more strip on each side closes the meshes that the box cuts.
    const double near = (std::abs(step.x) * box.Width() + std::abs(step.y) * box.Height()) / 2 +
                        2 * VectorDot(step, step);
    const auto is_far = [&](const auto& strip) {
        return std::abs(VectorDot(start_of(strip) - middle, step)) > near;
    };
    const auto last = strips.end() - 1;
    strips.erase(std::remove_if(strips.begin() + 1, last, is_far), last);
}

}  // namespace

std::unique_ptr<CRV_VexoObject> LatticeBuildStrips(const CRV_VexoLatticeSettings& settings,
                                                   bool vertical, double x, double y, double width,
                                                   double height) {
    auto strips = std::make_unique<CRV_VexoObjectShape>();
    const double period = settings.w + std::max(settings.g, 0.0);
    if (!(settings.w > 0) || !(period > kLeastPeriod) || !std::isfinite(period)) return strips;

    if (settings.a != 0 || settings.r != 0) {
        // Turned strips must still cover the corners of the box.
        const float diagonal = std::hypot(static_cast<float>(width), static_cast<float>(height));
        width += 2 * diagonal;
        height += 2 * diagonal;
    }
    const CRV_Bounds area{x * InternalUnitsPerInch, y * InternalUnitsPerInch,
                          (x + width) * InternalUnitsPerInch, (y + height) * InternalUnitsPerInch};
    const double strip = settings.w * InternalUnitsPerInch;
    const double step = period * InternalUnitsPerInch;
    const int count = CountStrips(vertical ? width : height, period);
    strips->PathReset();
    for (int i = 0; i < count; i++) {
        CRV_Bounds place = area;
        if (vertical) {
            place.min_x += i * step;
            place.max_x = place.min_x + strip;
        } else {
            place.min_y += i * step;
            place.max_y = place.min_y + strip;
        }
        ObjectAddRectangle(*strips, place);
    }
    strips->pen = {};
    ObjectFinishPaths(*strips);

    strips->SetRotationCenter(x + width / 2, y + height / 2);
    if (vertical && settings.a != 0) strips->RotateBy(settings.a);
    if (settings.r != 0) strips->RotateBy(settings.r);
    return strips;
}

std::unique_ptr<CRV_VexoObject> LatticeApplyToObject(const CRV_VexoLatticeSettings& settings,
                                                     const CRV_VexoObject& object) {
    const CRV_Bounds box = OutlineNodeBounds(object.DisplayedOutline());
    const CRV_Point corner = CRV_Point{box.min_x, box.min_y} * (1 / InternalUnitsPerInch);
    const CRV_Point size = CRV_Point{box.Width(), box.Height()} * (1 / InternalUnitsPerInch);
    const auto build = [&](bool vertical, bool wanted) -> std::unique_ptr<CRV_VexoObject> {
        if (!wanted) return std::make_unique<CRV_VexoObjectShape>();
        return LatticeBuildStrips(settings, vertical, corner.x, corner.y, size.x, size.y);
    };
    const auto upright = build(true, settings.vertical), lying = build(false, settings.horizontal);
    if (!settings.i) {
        CRV_Bounds all = EmptyBounds;
        BoundsExtendByOutline(all, upright->sub_paths);
        BoundsExtendByOutline(all, lying->sub_paths);
        const CRV_Point middle{(all.min_x + all.max_x) / 2, (all.min_y + all.max_y) / 2};
        LeaveOutFarStrips(upright->sub_paths, middle, box);
        LeaveOutFarStrips(lying->sub_paths, middle, box);
    }
    // Strips of one direction are united, too: without a gap they touch.
    const auto strips = BooleanOperation(*upright, *lying, BooleanOp::Union, {});
    if (strips->sub_paths.empty()) return nullptr;

    const CRV_Point spread = strips->GetSize();
    strips->SetPosition(corner.x + size.x / 2 - spread.x / 2, corner.y + size.y / 2 - spread.y / 2);
    const BooleanOp op = settings.i ? BooleanOp::Difference : BooleanOp::Intersection;
    auto lattice = BooleanOperation(*strips, object, op, {});
    LatticeTakeStyle(*lattice, object);
    return lattice;
}
