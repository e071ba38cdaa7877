#include "fileio/pdf/pdf_importer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <optional>
#include <ranges>
#include <string_view>
#include <vector>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "fileio/pdf/pdf_output.h"
#include "fileio/svg/svg_outline.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "platform/system/child_program.h"

namespace {

// The records of the page, as far as they make sense.
class PageRecords {
public:
    explicit PageRecords(std::string_view bytes) : bytes_(bytes) {}

    [[nodiscard]] bool AtEnd() const { return bytes_.empty(); }
    [[nodiscard]] unsigned char Record() {
        const auto record = static_cast<unsigned char>(bytes_.front());
        bytes_.remove_prefix(1);
        return record;
    }
    // NaN where the bytes end.
    [[nodiscard]] double Number() {
        double number = NAN;
        if (bytes_.size() < sizeof number) {
            bytes_ = {};
            return number;
        }
        std::memcpy(&number, bytes_.data(), sizeof number);
        bytes_.remove_prefix(sizeof number);
        return number;
    }
    [[nodiscard]] CRV_Point Point() {
        const double x = Number();
        return {x, Number()};
    }

private:
    std::string_view bytes_;
};

void SetPaint(double color, FillType& type, ObjectColor& to) {
    type = color >= 0 ? FillType::Color : FillType::None;
    if (color >= 0 && color <= 0xFFFFFF) to = static_cast<ObjectColor>(color);
}

// From one end to the other; a straight one has its handles at its ends.
using Piece = std::array<CRV_Point, 4>;

struct Line {
    std::vector<Piece> pieces;
    bool closed = false;

    [[nodiscard]] CRV_Point Start() const { return pieces.front().front(); }
    [[nodiscard]] CRV_Point End() const { return pieces.back().back(); }
};

// Points of the page: programs don't write the same place twice with the same digits.
constexpr double kSamePlace = 0.05;

bool IsSamePlace(CRV_Point a, CRV_Point b) {
    return std::abs(a.x - b.x) <= kSamePlace && std::abs(a.y - b.y) <= kSamePlace;
}

// Whichever way they go, and wherever they begin. An open line is taken with the way back to its
// start, which many programs leave out when they fill it.
bool IsSameLine(const Line& one, const Line& other) {
    const auto round = [](const Line& line) {
        std::vector<Piece> pieces = line.pieces;
        const CRV_Point start = line.Start(), end = line.End();
        if (!IsSamePlace(start, end)) pieces.push_back({end, end, start, start});
        return pieces;
    };
    const std::vector<Piece> a = round(one), b = round(other);
    const std::size_t count = a.size();
    if (b.size() != count) return false;
    constexpr std::size_t kMostStarts = 100;  // lines of many pieces could take for ever
    for (std::size_t first = 0; first < std::min(count, kMostStarts); ++first) {
        const auto forth = [&](std::size_t i) {
            return std::ranges::equal(a[i], b[(first + i) % count], IsSamePlace);
        };
        const auto back = [&](std::size_t i) {
            const Piece& piece = b[(first + count - i) % count];
            return std::equal(a[i].begin(), a[i].end(), piece.rbegin(), IsSamePlace);
        };
        const auto all = std::views::iota(std::size_t{0}, count);
        if (std::ranges::all_of(all, forth) || std::ranges::all_of(all, back)) return true;
    }
    return false;
}

// Makes one shape of each path, also when it is filled and then stroked.
class ShapeMaker {
public:
    void MoveTo(CRV_Point to) {
        EndLine();
        pen_ = to;
    }
    void LineTo(CRV_Point to) {
        if (pen_) CurveTo(*pen_, to, to);
    }
    void CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
        if (!pen_) return;
        line_.pieces.push_back({*pen_, handle1, handle2, to});
        pen_ = to;
    }
    void Close() {
        if (line_.pieces.empty()) return;
        pen_ = line_.Start();
        line_.closed = true;
        EndLine();
    }

    // Each is a colour or a negative number.
    void Paint(double fill, double stroke) {
        EndLine();
        Painting painting{std::move(lines_), fill, stroke};
        lines_.clear();
        pen_.reset();
        if (fill < 0 && last_.fill >= 0 && last_.TakeIn(painting)) {
            last_.stroke = stroke;
        } else if (stroke < 0 && last_.fill < 0 && painting.TakeIn(last_)) {
            painting.stroke = last_.stroke;
            last_ = std::move(painting);
        } else {
            AddShape();
            last_ = std::move(painting);
        }
    }

    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> Finish() {
        AddShape();
        return std::move(page_);
    }

private:
    struct Painting {
        std::vector<Line> lines;
        double fill = -1, stroke = -1;
        std::size_t next = 0;  // some programs stroke one line after another

        // False unless the other's lines are here, too. They are closed where either is.
        bool TakeIn(const Painting& other) {
            if (other.lines.empty() || other.lines.size() > lines.size()) return false;
            const auto own = [&](std::size_t i) -> Line& {
                return lines[(next + i) % lines.size()];
            };
            for (std::size_t i = 0; i < other.lines.size(); ++i)
                if (!IsSameLine(own(i), other.lines[i])) return false;
            for (std::size_t i = 0; i < other.lines.size(); ++i)
                own(i).closed |= other.lines[i].closed;
            next += other.lines.size();
            return true;
        }
    };

    void EndLine() {
        if (!line_.pieces.empty()) lines_.push_back(std::move(line_));
        line_ = {};
    }

    void AddShape() {
        static const CRV_Matrix3 kPointsToUnits = [] {
            CRV_Matrix3 matrix;
            MatrixScale(matrix, InternalUnitsPerInch / 72, InternalUnitsPerInch / 72);
            return matrix;
        }();
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        // What is only filled looks closed, so it is cut closed.
        SvgOutline outline(*shape, kPointsToUnits, last_.stroke < 0);
        for (const Line& line : last_.lines) {
            outline.MoveTo(line.Start());
            for (const auto& [from, handle1, handle2, to] : line.pieces) {
                if (handle1 == from && handle2 == to)
                    outline.LineTo(to);
                else
                    outline.CurveTo(handle1, handle2, to);
            }
            if (line.closed) outline.Close();
        }
        if (!outline.Finish()) return;
        FillType stroke_type;
        ObjectColor stroke_color = 0;
        SetPaint(last_.fill, shape->appearance.fill_type, shape->appearance.fill_color);
        SetPaint(last_.stroke, stroke_type, stroke_color);
        shape->appearance.stroke_type =
            stroke_type == FillType::Color ? StrokeType::Color : StrokeType::None;
        shape->appearance.stroke_color = stroke_color;
        page_->AddChild(std::move(shape));
    }

    std::unique_ptr<CRV_VexoObjectGroup> page_ = std::make_unique<CRV_VexoObjectGroup>();
    std::optional<CRV_Point> pen_;
    Line line_;
    std::vector<Line> lines_;
    Painting last_;  // perhaps it is still stroked
};

// Null for a page that was cut off.
std::unique_ptr<CRV_VexoObjectGroup> MakePage(std::string_view bytes) {
    ShapeMaker shapes;
    PageRecords records(bytes);
    while (!records.AtEnd()) {
        switch (records.Record()) {
            case PdfOutput::Move:
                shapes.MoveTo(records.Point());
                break;
            case PdfOutput::Line:
                shapes.LineTo(records.Point());
                break;
            case PdfOutput::Curve: {
                const CRV_Point handle1 = records.Point(), handle2 = records.Point();
                shapes.CurveTo(handle1, handle2, records.Point());
                break;
            }
            case PdfOutput::Close:
                shapes.Close();
                break;
            case PdfOutput::Paint: {
                const double fill = records.Number();
                shapes.Paint(fill, records.Number());
                break;
            }
            case PdfOutput::End:
                return shapes.Finish();
            default:
                return nullptr;
        }
    }
    return nullptr;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterPdf::Import(const std::string& path,
                                                                  unsigned flags) {
    using std::chrono::seconds;
    // A small file can hold a page that only repeats itself.
    constexpr std::size_t kMemory = 1'400'000'000, kSmall = 30'000'000, kLargest = 1'000'000'000;
    constexpr std::size_t kMostRatio = 30;
    const auto size = static_cast<std::size_t>(std::max<std::int64_t>(FileGetStamp(path).size, 0));
    const ChildLimits limits{flags & ImportFlags::Preview ? seconds(2) : seconds(20),
                             kMemory + 2 * size, std::clamp(size * kMostRatio, kSmall, kLargest)};
    // A name that begins with "-" is no option.
    const std::optional<std::string> records =
        RunChildProgram(MakeProgramFilePath("read_pdf"), {PathMakeAbsolute(path)}, limits);
    if (!records) return nullptr;
    std::unique_ptr<CRV_VexoObject> drawing = FinishDrawing(MakePage(*records));
    if (drawing) drawing->name = drawing->library = PathGetFileName(path);
    return drawing;
}
