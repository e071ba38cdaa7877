#include "fileio/scan_codes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <ranges>
#include <span>
#include <vector>

#include "document/object/group.h"
#include "fileio/drawn_outline.h"
#include "foundation/matrix.h"
#include "geometry/join_strokes.h"

namespace {

// Of one shape. Where two of them lie on each other, it has a hole.
using Boxes = std::vector<CRV_Bounds>;

class ScanCode {
public:
    // None for all else.
    static std::optional<ScanCode> Find(std::span<const Boxes> shapes) {
        constexpr int kLeast = 8, kMost = 177;  // squares along a side
        CRV_Bounds frame = EmptyBounds;
        for (const Boxes& boxes : shapes)
            for (const CRV_Bounds& box : boxes) BoundsExtend(frame, box);
        if (!(std::max(frame.Width(), frame.Height()) * kLeast <
              std::min(frame.Width(), frame.Height()) * kMost))
            return {};
        for (int across = kLeast; across <= kMost; ++across) {
            ScanCode code(frame, across);
            if (code.down_ < kLeast || code.down_ > kMost || !code.IsGridOf(shapes)) continue;
            for (const Boxes& boxes : shapes) code.Paint(boxes);
            return code.IsQrCode() || code.IsDataMatrix() ? std::optional(std::move(code))
                                                          : std::nullopt;
        }
        return {};
    }

    // A box for all dark squares that stand side by side.
    [[nodiscard]] PaintedPath Rows() const {
        PaintedPath rows;
        for (int row = 0; row < down_; ++row) {
            for (int left = 0, right = 0; left < across_; left = right + 1) {
                for (right = left; right < across_ && IsDark(right, row);) ++right;
                if (right == left) continue;
                const CRV_Point low = corner_ + CRV_Point(left, row) * square_,
                                high = corner_ + CRV_Point(right, row + 1) * square_;
                rows.AddBox({low.x, low.y, high.x, high.y});
            }
        }
        return rows;
    }

private:
    ScanCode(const CRV_Bounds& frame, int across)
        : corner_(frame.min_x, frame.min_y),
          square_(frame.Width() / across),
          across_(across),
          down_(static_cast<int>(std::lround(RowAt(frame.max_y)))) {}

    [[nodiscard]] double ColumnAt(double x) const { return (x - corner_.x) / square_; }
    [[nodiscard]] double RowAt(double y) const { return (y - corner_.y) / square_; }

    [[nodiscard]] bool IsGridOf(std::span<const Boxes> shapes) const {
        const auto is_on_grid = [&](const CRV_Bounds& box) {
            return std::ranges::all_of(std::array{ColumnAt(box.min_x), ColumnAt(box.max_x),
                                                  RowAt(box.min_y), RowAt(box.max_y)},
                                       [](double place) {
                                           constexpr double kNear = .05;
                                           return std::abs(place - std::round(place)) < kNear;
                                       });
        };
        return std::ranges::all_of(
            shapes, [&](const Boxes& boxes) { return std::ranges::all_of(boxes, is_on_grid); });
    }

    void Paint(const Boxes& boxes) {
        const auto squares = static_cast<std::size_t>(across_ * down_);
        std::vector<char> own(squares);
        dark_.resize(squares);
        for (const auto& [left, low, right, high] : boxes)
            for (long row = std::lround(RowAt(low)); row < std::lround(RowAt(high)); ++row)
                for (long column = std::lround(ColumnAt(left));
                     column < std::lround(ColumnAt(right)); ++column)
                    own[static_cast<std::size_t>(row * across_ + column)] ^= 1;
        for (std::size_t i = 0; i < squares; ++i) dark_[i] |= own[i];
    }

    [[nodiscard]] bool IsDark(int column, int row) const {
        return dark_[static_cast<std::size_t>(row * across_ + column)] != 0;
    }

    // Three corners have a mark: a square in a ring.
    [[nodiscard]] bool IsQrCode() const {
        constexpr int kMark = 7, kMiddle = kMark / 2, kGap = 2;
        const auto is_mark = [&](int left, int low) {
            for (int i = 0; i < kMark * kMark; ++i) {
                const int column = i % kMark, row = i / kMark;
                const int ring = std::max(std::abs(column - kMiddle), std::abs(row - kMiddle));
                if (IsDark(left + column, low + row) != (ring != kGap)) return false;
            }
            return true;
        };
        const int far = across_ - kMark;
        return across_ == down_ &&
               is_mark(0, 0) + is_mark(far, 0) + is_mark(0, far) + is_mark(far, far) == 3;
    }

    // Within its sides a lattice is the same in every second row, and so is a panel with fingers.
    [[nodiscard]] bool IsRegular() const {
        for (int row = 1; row + 3 < down_; ++row)
            for (int column = 1; column + 1 < across_; ++column)
                if (IsDark(column, row) != IsDark(column, row + 2)) return false;
        return true;
    }

    // Two sides that meet are dark, and of the others every second square.
    [[nodiscard]] bool IsDataMatrix() const {
        const int right = across_ - 1, last = down_ - 1;
        const auto are_sides = [&](int column, int row) {
            bool fits = true;
            for (int i = 0; i < down_; ++i)
                fits = fits && IsDark(column, i) &&
                       IsDark(right - column, std::abs(row - i)) == (i % 2 == 0);
            for (int i = 0; i < across_; ++i)
                fits = fits && IsDark(i, row) &&
                       IsDark(std::abs(column - i), last - row) == (i % 2 == 0);
            return fits;
        };
        return across_ % 2 == 0 && down_ % 2 == 0 && !IsRegular() &&
               (are_sides(0, 0) || are_sides(right, 0) || are_sides(0, last) ||
                are_sides(right, last));
    }

    CRV_Point corner_;
    double square_;
    int across_, down_;
    std::vector<char> dark_;
};

// Empty for a shape with anything else.
Boxes BoxesOf(const CRV_VexoObject& shape) {
    constexpr std::size_t kMostNodes = 6;
    const auto is_small = [](const auto& line) { return line->nodes.size() <= kMostNodes; };
    return std::ranges::all_of(shape.sub_paths, is_small) ? PaintedPath(shape).Boxes() : Boxes();
}

void Draw(const ScanCode& code, CRV_VexoObject& shape) {
    shape.sub_paths.clear();
    shape.PathReset();
    shape.appearance.stroke_type = StrokeType::None;
    const CRV_Matrix3 as_it_stands;
    DrawnOutline outline(shape, as_it_stands, true);
    code.Rows().DrawInto(outline);
    (void)outline.Finish();
}

bool IsOnlyFilled(const CRV_VexoObject& shape) {
    const ObjectAppearance& look = shape.appearance;
    return look.fill_type == FillType::Color && look.stroke_type == StrokeType::None &&
           look.cutdraw_type == CutDrawType::Cut && !shape.GetDashPattern();
}

}  // namespace

std::optional<PaintedPath> FillScanCode(const PaintedPath& strokes, double stroke_width) {
    constexpr std::size_t kOfPiece = 4;
    const double half = stroke_width / 2, tiny = stroke_width / 100;
    const std::vector<CRV_Point> points = strokes.Points();
    std::vector<Boxes> boxes;
    for (std::size_t i = 0; i < points.size(); i += kOfPiece) {
        const CRV_Point from = points[i], to = points[i + kOfPiece - 1];
        const bool is_level = std::abs(from.y - to.y) <= tiny;
        if ((!is_level && std::abs(from.x - to.x) > tiny) || from != points[i + 1] ||
            to != points[i + 2])
            return {};
        const CRV_Point side = is_level ? CRV_Point(0, half) : CRV_Point(half, 0);
        const auto [left, right] = std::minmax(from.x, to.x);
        const auto [low, high] = std::minmax(from.y, to.y);
        boxes.push_back({{left - side.x, low - side.y, right + side.x, high + side.y}});
    }
    const std::optional<ScanCode> code = ScanCode::Find(boxes);
    return code ? std::optional(code->Rows()) : std::nullopt;
}

bool StraightenScanCode(CRV_VexoObject& shape) {
    const Boxes boxes = BoxesOf(shape);
    const std::optional<ScanCode> code = ScanCode::Find({&boxes, 1});
    if (code) Draw(*code, shape);
    return code.has_value();
}

void JoinScanCodes(CRV_VexoObjectGroup& drawing) {
    std::vector<CRV_VexoObject*> shapes;  // that stand side by side in one colour
    std::vector<Boxes> boxes;
    const auto end_shapes = [&] {
        if (const std::optional<ScanCode> code = ScanCode::Find(boxes)) {
            Draw(*code, *shapes.front());
            JoinStrokes(shapes.front()->sub_paths, true);
            for (CRV_VexoObject* const shape : std::span(shapes).subspan(1) | std::views::reverse) {
                std::unique_ptr<CRV_VexoObject> removed;
                drawing.RemoveChild(shape, &removed);
            }
        }
        shapes.clear();
        boxes.clear();
    };
    const std::vector<CRV_VexoObject*> members(drawing.children.begin(), drawing.children.end());
    for (CRV_VexoObject* const member : members) {
        Boxes own = IsOnlyFilled(*member) ? BoxesOf(*member) : Boxes();
        if (own.empty() || (!shapes.empty() &&
                            member->appearance.fill_color != shapes.front()->appearance.fill_color))
            end_shapes();
        if (!own.empty()) {
            shapes.push_back(member);
            boxes.push_back(std::move(own));
        }
        if (member->IsGroup()) JoinScanCodes(static_cast<CRV_VexoObjectGroup&>(*member));
    }
    end_shapes();
}
