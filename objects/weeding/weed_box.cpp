#include "objects/weeding/weed_box.h"

#include <algorithm>
#include <cmath>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "foundation/box_index.h"

namespace {

using Piece = std::pair<double, double>;

// Meets the sides of outlines with a line. Each side counts with its upper (or left) end and
// without the other one, so that a line through a corner crosses once or not at all.
class Crossings {
public:
    Crossings(double level, bool horizontal) : level_(level), horizontal_(horizontal) {}

    // Where the object's closed lines cross, in their order.
    std::vector<double> Of(const CRV_VexoObject& object) {
        found_.clear();
        for (const auto& sub_path : object.DisplayedOutline()) {
            if (!sub_path->closed) continue;
            SubPathForEachSegment(
                *sub_path, [&](CRV_Point from, CRV_Point to) { AddSide(from, to); },
                [&](const CRV_CubicBezier& curve) { AddCurve(curve); });
            // Its ends may lie a hair apart.
            AddSide(sub_path->nodes.back().Position(), sub_path->nodes.front().Position());
        }
        std::ranges::sort(found_);
        return std::move(found_);
    }

private:
    [[nodiscard]] double Across(CRV_Point p) const { return horizontal_ ? p.y : p.x; }
    [[nodiscard]] double Along(CRV_Point p) const { return horizontal_ ? p.x : p.y; }
    [[nodiscard]] bool Crosses(CRV_Point from, CRV_Point to) const {
        return (Across(from) <= level_) != (Across(to) <= level_);
    }

    void AddSide(CRV_Point from, CRV_Point to) {
        if (!Crosses(from, to)) return;
        const double share = (level_ - Across(from)) / (Across(to) - Across(from));
        found_.push_back(Along(from) + (Along(to) - Along(from)) * share);
    }

    static CRV_Point PointOn(const CRV_CubicBezier& c, double t) {
        const double s = 1 - t;
        return c.p0 * (s * s * s) + c.p1 * (3 * s * s * t) + c.p2 * (3 * s * t * t) +
               c.p3 * (t * t * t);
    }

    void AddCurve(const CRV_CubicBezier& curve) {
        constexpr int kPieces = 64, kHalvings = 48;
        for (int i = 0; i < kPieces; ++i) {
            double low = static_cast<double>(i) / kPieces;
            double high = static_cast<double>(i + 1) / kPieces;
            const CRV_Point from = PointOn(curve, low);
            if (!Crosses(from, PointOn(curve, high))) continue;
            for (int k = 0; k < kHalvings; ++k) {
                const double middle = (low + high) / 2;
                (Crosses(from, PointOn(curve, middle)) ? high : low) = middle;
            }
            found_.push_back(Along(PointOn(curve, low)));
        }
    }

    double level_;
    bool horizontal_;
    std::vector<double> found_;
};

// Pieces that overlap or touch become one.
std::vector<Piece> Unite(std::vector<Piece> pieces) {
    std::ranges::sort(pieces);
    std::vector<Piece> united;
    for (const Piece& piece : pieces) {
        if (!united.empty() && piece.first <= united.back().second)
            united.back().second = std::max(united.back().second, piece.second);
        else
            united.push_back(piece);
    }
    return united;
}

std::vector<Piece> GapsBetween(const std::vector<Piece>& pieces, double from, double to) {
    std::vector<Piece> gaps;
    for (const auto& [start, end] : pieces) {
        if (start > from) gaps.emplace_back(from, std::min(start, to));
        from = std::max(from, end);
    }
    if (from < to) gaps.emplace_back(from, to);
    return gaps;
}

}  // namespace

bool CRV_VexoObjectWeedBox::SetBoxAroundSource(double margin) {
    CRV_Bounds bounds;
    if (!ObjectListGetPathBounds(source_, bounds)) return false;
    box_ = BoundsGrown(bounds, margin);
    for (const auto& line : lines_) FindPieces(*line);
    return true;
}

const CRV_VexoWeedLine* CRV_VexoObjectWeedBox::AddLine(CRV_Point place, WeedLineKind kind,
                                                       bool horizontal) {
    const double at = horizontal ? place.y : place.x;
    const double low = horizontal ? box_.min_y : box_.min_x;
    const double high = horizontal ? box_.max_y : box_.max_x;
    if (!(at >= low && at <= high)) return nullptr;
    lines_.push_back(std::make_unique<CRV_VexoWeedLine>(place, kind, horizontal));
    FindPieces(*lines_.back());
    return lines_.back().get();
}

const CRV_VexoWeedLine* CRV_VexoObjectWeedBox::FindLineAt(CRV_Point place) const {
    constexpr double kReach = 3;
    for (const bool horizontal : {true, false})
        for (const auto& line : lines_) {
            const double distance = horizontal ? place.y - line->place.y : place.x - line->place.x;
            if (line->horizontal == horizontal &&
                std::abs(distance) * InternalUnitsPerInch < kReach)
                return line.get();
        }
    return nullptr;
}

void CRV_VexoObjectWeedBox::RemoveLine(const CRV_VexoWeedLine* line) {
    std::erase_if(lines_, [&](const auto& each) { return each.get() == line; });
}

void CRV_VexoObjectWeedBox::FindPieces(CRV_VexoWeedLine& line) const {
    const auto units = [](double inches) { return inches * InternalUnitsPerInch; };
    Crossings crossings(units(line.horizontal ? line.place.y : line.place.x), line.horizontal);
    std::vector<CRV_VexoObject*> shapes;
    for (CRV_VexoObject* const object : source_) ObjectCollectParts(*object, shapes);
    std::vector<Piece> inside;
    for (const CRV_VexoObject* const shape : shapes) {
        const std::vector<double> found = crossings.Of(*shape);
        if (found.size() < 2) continue;
        if (line.kind == WeedLineKind::AroundShapes) {
            inside.emplace_back(found.front(), found.back());
            continue;
        }
        for (std::size_t i = 1; i < found.size(); i += 2)
            inside.emplace_back(found[i - 1], found[i]);
    }
    inside = Unite(std::move(inside));
    if (line.kind == WeedLineKind::InsideShapes) {
        line.pieces = std::move(inside);
        return;
    }
    line.pieces = GapsBetween(inside, units(line.horizontal ? box_.min_x : box_.min_y),
                              units(line.horizontal ? box_.max_x : box_.max_y));
    if (line.kind != WeedLineKind::OneGap) return;
    const double place = units(line.horizontal ? line.place.x : line.place.y);
    std::erase_if(line.pieces, [&](const Piece& piece) {
        return !(piece.first <= place && place <= piece.second);
    });
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectWeedBox::BuildWeedObject() const {
    constexpr ObjectColor kGrey = 0x888888;
    const auto units = [](double inches) { return inches * InternalUnitsPerInch; };
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->name = "<Weeding>";
    ObjectAddRectangle(
        *shape, {units(box_.min_x), units(box_.min_y), units(box_.max_x), units(box_.max_y)});
    for (const bool horizontal : {false, true}) {
        for (const auto& line : lines_) {
            if (line->horizontal != horizontal) continue;
            for (const auto& [from, to] : line->pieces) {
                const double x = units(line->place.x), y = units(line->place.y);
                ObjectMoveTo(*shape, horizontal ? from : x, horizontal ? y : from);
                shape->PathLineTo(horizontal ? to : x, horizontal ? y : to);
            }
        }
    }
    ObjectFinishPaths(*shape);
    shape->pen = {};
    shape->RecomputeBounds();
    shape->SetFillType(FillType::None);
    shape->SetStrokeType(StrokeType::Color);
    shape->SetStrokeColor(kGrey);
    return shape;
}
