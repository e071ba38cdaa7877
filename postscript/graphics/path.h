#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "foundation/point.h"
#include "postscript/language/budget.h"

// A point on the outline, or one of the two handles before the end of a curve.
struct PsPathPoint {
    CRV_Point at;
    bool is_control = false;
};

struct PsSubPath {
    std::vector<PsPathPoint> points;
    bool closed = false;
};

// The outline that a program is building, where it lies on the page. Saved graphics states share it
// until one of them changes it.
class PsPath {
public:
    explicit PsPath(PsBudget& budget) : budget_(&budget) {}

    [[nodiscard]] const std::vector<PsSubPath>& SubPaths() const;
    [[nodiscard]] std::size_t CountPoints() const;
    // Never changed since one was copied from the other: painting both paints one outline twice.
    [[nodiscard]] bool IsSameAs(const PsPath& other) const {
        return outline_ && outline_ == other.outline_;
    }
    // Whether a line can go on from somewhere.
    [[nodiscard]] bool HasPen() const { return outline_ && outline_->has_pen; }
    [[nodiscard]] CRV_Point Pen() const { return outline_->sub_paths.back().points.back().at; }

    // Places that are no numbers never get in: a move there lifts the pen.
    void MoveTo(CRV_Point to);
    void LineTo(CRV_Point to);
    void CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to);
    void Close();
    void Clear() { *this = PsPath(*budget_); }
    // What is meant is the stroke along it. It keeps its own lines.
    void BecomeStroke() { is_stroke_ = true; }
    [[nodiscard]] bool IsStroke() const { return is_stroke_; }
    void Append(const PsPath& other);

private:
    struct Outline {
        explicit Outline(PsBudget& run) : budget(run) {}
        Outline(const Outline& other);
        Outline& operator=(const Outline&) = delete;
        ~Outline();

        PsBudget& budget;
        std::vector<PsSubPath> sub_paths;
        std::size_t points = 0;
        bool has_pen = false;
    };

    [[nodiscard]] Outline& Edit(std::size_t added_points);

    PsBudget* budget_;
    std::shared_ptr<Outline> outline_;
    bool is_stroke_ = false;
};
