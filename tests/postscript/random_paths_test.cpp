/*
 * Checks the interpreter's path operators against cairo. TwoPens makes random steps, each as a
 * cairo call and as a line of PostScript with the same numbers. The program then runs in the
 * interpreter, whose stroke reaches Flattener, while cairo gives its own path as flat lines. Both
 * end as Polylines in device space, and the test compares their number, whether they are closed,
 * and their distance in both directions.
 */
#include <cairo.h>
#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "foundation/curve.h"
#include "foundation/string_buffer.h"
#include "postscript/document_run.h"
#include "postscript/interpreter.h"
#include "tests/postscript/painted.h"

namespace {

struct Polyline {
    std::vector<CRV_Point> points;
    bool closed = false;
};

// Keeps the outline that was painted last.
class Flattener : public PsPainter {
public:
    void SetColor(const PsColor&) override {}
    void FillPath(const PsPath&, bool) override {}
    void StrokePath(const PsPath& path, double, const PaintedDashes&) override {
        for (const PsSubPath& sub_path : path.SubPaths()) {
            const std::vector<PsPathPoint>& p = sub_path.points;
            // Takes the first point without asking, so a sub-path must have at least one.
            Polyline line{{p[0].at}, sub_path.closed};
            for (std::size_t i = 1; i < p.size(); ++i) {
                // A control point at i means a curve: i and i + 1 are controls, i + 2 is the end
                // and i - 1 the start. The curve is sampled in steps of .02, then i jumps to the
                // end point, which is added below like that of a line.
                if (p[i].is_control) {
                    for (float t = .02F; t < 1; t += .02F) {
                        line.points.push_back(
                            BezierPointAt(p[i - 1].at, p[i].at, p[i + 1].at, p[i + 2].at, t));
                    }
                    i += 2;
                }
                line.points.push_back(p[i].at);
            }
            lines.push_back(std::move(line));
        }
    }
    std::vector<Polyline> lines;
};

// One step for cairo and for a program alike.
class TwoPens {
public:
    TwoPens() {
        cairo_surface_t* const surface =
            cairo_recording_surface_create(CAIRO_CONTENT_COLOR, nullptr);
        cairo_ = cairo_create(surface);
        // The context holds its own reference to the surface, so this one can be given up here.
        cairo_surface_destroy(surface);
        // Bounds the error of the flat copy in CairoLines, well within the .1 that the test
        // allows.
        cairo_set_tolerance(cairo_, .03);
    }
    ~TwoPens() { cairo_destroy(cairo_); }
    TwoPens(const TwoPens&) = delete;
    TwoPens& operator=(const TwoPens&) = delete;

    void Step(std::mt19937& random) {
        const auto number = [&](double from, double to) {
            // Two decimals, so that %g with its six digits writes exactly the number that cairo
            // gets. -399.99 has five digits; more digits would let the two paths drift apart.
            return std::round(std::uniform_real_distribution(from, to)(random) * 100) / 100;
        };
        const auto place = [&] { return number(-100, 100); };
        // Separate initialisers run from left to right, which keeps the sequence of numbers the
        // same from run to run.
        const double a = place(), b = place(), c = place(), d = place(), e = place(), f = place();
        const double radius = number(1, 50), from = number(-400, 400), to = number(-400, 400);
        constexpr double kRadians = std::numbers::pi / 180;
        // After a closed line the two languages don't start relative steps from the same place.
        const int step = std::uniform_int_distribution(0, closed_ ? 1 : 12)(random);
        closed_ = false;
        switch (step) {
            case 0:
            case 1:
                cairo_move_to(cairo_, a, b);
                return Write("%g %g moveto", a, b);
            case 2:
                cairo_line_to(cairo_, a, b);
                return Write("%g %g lineto", a, b);
            case 3:
                cairo_rel_line_to(cairo_, a, b);
                return Write("%g %g rlineto", a, b);
            case 4:
                cairo_curve_to(cairo_, a, b, c, d, e, f);
                return Write("%g %g %g %g %g %g curveto", a, b, c, d, e, f);
            case 5:
                cairo_rel_curve_to(cairo_, a, b, c, d, e, f);
                return Write("%g %g %g %g %g %g rcurveto", a, b, c, d, e, f);
            case 6:
                cairo_arc(cairo_, a, b, radius, from * kRadians, to * kRadians);
                return Write("%g %g %g %g %g arc", a, b, radius, from, to);
            case 7:
                cairo_arc_negative(cairo_, a, b, radius, from * kRadians, to * kRadians);
                return Write("%g %g %g %g %g arcn", a, b, radius, from, to);
            case 8:
                cairo_close_path(cairo_);
                closed_ = true;
                return Write("closepath");
            case 9:
                cairo_translate(cairo_, a / 10, b / 10);
                return Write("%g %g translate", a / 10, b / 10);
            case 10:
                cairo_rotate(cairo_, from * kRadians);
                return Write("%g rotate", from);
            case 11: {
                // y is negative, so each scale mirrors the page and later arcs turn the other way.
                // Factors near 1 keep 25 steps from blowing the path up or shrinking it away.
                const double x = number(.8, 1.2), y = -number(.8, 1.2);
                cairo_scale(cairo_, x, y);
                return Write("%g %g scale", x, y);
            }
            default:
                cairo_rel_move_to(cairo_, a, b);
                return Write("%g %g rmoveto", a, b);
        }
    }

    [[nodiscard]] std::vector<Polyline> CairoLines() const {
        // cairo hands out points in the user space of the moment. With the matrix reset they come
        // in device space, like those of the painter. This changes the context, so no Step may
        // follow.
        cairo_identity_matrix(cairo_);
        cairo_path_t* const path = cairo_copy_path_flat(cairo_);
        std::vector<Polyline> lines;
        // The length counts the header too: 2 for a line with one point, 1 for a closing.
        for (int i = 0; i < path->num_data; i += path->data[i].header.length) {
            const auto& [type, length] = path->data[i].header;
            if (type == CAIRO_PATH_MOVE_TO) lines.emplace_back();
            if (type == CAIRO_PATH_CLOSE_PATH) {
                lines.back().closed = true;
                // The closing element has no point of its own. Repeating the start makes the
                // closing edge part of the comparison.
                lines.back().points.push_back(lines.back().points.front());
            } else {
                lines.back().points.push_back(
                    {path->data[i + 1].point.x, path->data[i + 1].point.y});
            }
        }
        cairo_path_destroy(path);
        return lines;
    }

    std::string program;

private:
    template <class... Numbers>
    void Write(const char* format, Numbers... numbers) {
        program += FormatText(format, numbers...) + '\n';
    }

    cairo_t* cairo_;
    // True at the start, so that the first step is a move: lines and relative steps need a current
    // point.
    bool closed_ = true;
};

// Of some forty places along the line.
double FarthestFrom(const Polyline& line, const Polyline& other) {
    double farthest = 0;
    // With 100 points the step is 1 + 2 = 3, which gives 34 places; below 40 points each one is
    // taken.
    for (std::size_t place = 0; place < line.points.size(); place += 1 + line.points.size() / 40) {
        const CRV_Point point = line.points[place];
        double nearest = VectorLength(point - other.points[0]);
        for (std::size_t i = 1; i < other.points.size(); ++i) {
            nearest = std::min(nearest,
                               PointSegmentDistance(other.points[i - 1], other.points[i], point));
        }
        farthest = std::max(farthest, nearest);
    }
    return farthest;
}

TEST(PostScriptPathTest, RandomPathsLieWhereCairoHasThem) {
    // A fixed seed, so a failure comes again with the same standard library. The failing program
    // is printed with it.
    std::mt19937 random(7);
    for (int round = 0; round < 50; ++round) {
        TwoPens pens;
        for (int i = 0; i < 25; ++i) pens.Step(random);
        const std::string program = kPostScriptHeader + pens.program + "stroke";

        Flattener painted;
        CRV_PostscriptVM vm(program, painted);
        (void)PsRunDocument(vm);
        std::vector<Polyline> expected = pens.CairoLines();
        // Places that nothing was drawn from.
        const auto is_place = [](const Polyline& line) { return line.points.size() < 2; };
        // cairo adds a move after each closed line, and moves may follow each other. Such single
        // points go from both lists before they are compared by position.
        std::erase_if(expected, is_place);
        std::erase_if(painted.lines, is_place);

        ASSERT_EQ(painted.lines.size(), expected.size()) << program;
        for (std::size_t i = 0; i < expected.size(); ++i) {
            EXPECT_EQ(painted.lines[i].closed, expected[i].closed) << program;
            ASSERT_LT(FarthestFrom(painted.lines[i], expected[i]), .1) << program;
            ASSERT_LT(FarthestFrom(expected[i], painted.lines[i]), .1) << program;
        }
    }
}

}  // namespace
