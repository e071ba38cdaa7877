#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <initializer_list>
#include <span>
#include <vector>

#include "fileio/read_pdf/matrix.h"
#include "fileio/read_pdf/put_record.h"

// The path that a page is writing, in places on the page. It goes out when it is painted or clips.
class PagePath {
public:
    void Add(PdfOutput::Record record, std::initializer_list<Point> points) {
        Step step{record, {}};
        std::ranges::copy(points, step.points.begin());
        steps_.push_back(step);
        const auto is_elsewhere = [this](Point point) { return point != end_; };
        leads_on_ |= record != PdfOutput::Move && std::ranges::any_of(points, is_elsewhere);
        end_ = *(points.end() - 1);
    }
    void Close() { steps_.push_back({PdfOutput::Close, {}}); }
    void Clear() {
        steps_.clear();
        leads_on_ = false;
    }

    void PutSteps() const {
        for (const Step& step : steps_) {
            const auto& [a, b, c] = step.points;
            if (step.record == PdfOutput::Curve) {
                Put(step.record, {a.x, a.y, b.x, b.y, c.x, c.y});
            } else if (step.record == PdfOutput::Close) {
                Put(step.record, {});
            } else {
                Put(step.record, {a.x, a.y});
            }
        }
    }

    [[nodiscard]] bool IsEmpty() const { return steps_.empty(); }
    // It is more than a place.
    [[nodiscard]] bool LeadsOn() const { return leads_on_; }
    // It is one upright rectangle, and none of the places lies outside of it.
    [[nodiscard]] bool IsRectangleAround(std::span<const Point> places) const {
        constexpr double kNear = 1;
        const auto is_near = [](double a, double b) { return std::abs(a - b) < kNear; };
        std::vector<Point> corners;
        for (const Step& step : steps_) {
            if (step.record == PdfOutput::Close) continue;
            if (step.record != (corners.empty() ? PdfOutput::Move : PdfOutput::Line)) return false;
            corners.push_back(step.points.front());
        }
        constexpr std::size_t kCorners = 4;
        if (corners.size() == kCorners) corners.push_back(corners.front());
        if (corners.size() != kCorners + 1 || !is_near(corners.front().x, corners.back().x) ||
            !is_near(corners.front().y, corners.back().y))
            return false;
        for (std::size_t i = 0; i < kCorners; ++i) {
            const Point from = corners[i], to = corners[i + 1];
            if (!is_near(from.x, to.x) && !is_near(from.y, to.y)) return false;
        }
        const auto [left, right] = std::ranges::minmax(corners, {}, &Point::x);
        const auto [low, high] = std::ranges::minmax(corners, {}, &Point::y);
        return std::ranges::all_of(places, [&](Point place) {
            return place.x > left.x - kNear && place.x < right.x + kNear &&
                   place.y > low.y - kNear && place.y < high.y + kNear;
        });
    }

private:
    struct Step {
        PdfOutput::Record record;
        std::array<Point, 3> points;
    };

    std::vector<Step> steps_;
    Point end_{0, 0};  // also of the last path
    bool leads_on_ = false;
};
