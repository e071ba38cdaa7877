#include "fileio/pdf/pdf_importer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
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

struct PathStep {
    unsigned char record;
    CRV_Point points[3];
};

void SetPaint(double color, FillType& type, ObjectColor& to) {
    type = color >= 0 ? FillType::Color : FillType::None;
    if (color >= 0 && color <= 0xFFFFFF) to = static_cast<ObjectColor>(color);
}

// Null for a path that can't be seen.
std::unique_ptr<CRV_VexoObject> MakeShape(const std::vector<PathStep>& path, double fill,
                                          double stroke) {
    static const CRV_Matrix3 kPointsToUnits = [] {
        CRV_Matrix3 matrix;
        MatrixScale(matrix, InternalUnitsPerInch / 72, InternalUnitsPerInch / 72);
        return matrix;
    }();
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    // What is only filled looks closed, so it is cut closed.
    SvgOutline outline(*shape, kPointsToUnits, stroke < 0);
    for (const PathStep& step : path) {
        const auto& [a, b, c] = step.points;
        if (step.record == PdfOutput::Move) outline.MoveTo(a);
        if (step.record == PdfOutput::Line) outline.LineTo(a);
        if (step.record == PdfOutput::Curve) outline.CurveTo(a, b, c);
        if (step.record == PdfOutput::Close) outline.Close();
    }
    if (!outline.Finish()) return nullptr;
    FillType stroke_type;
    ObjectColor stroke_color = 0;
    SetPaint(fill, shape->appearance.fill_type, shape->appearance.fill_color);
    SetPaint(stroke, stroke_type, stroke_color);
    shape->appearance.stroke_type =
        stroke_type == FillType::Color ? StrokeType::Color : StrokeType::None;
    shape->appearance.stroke_color = stroke_color;
    return shape;
}

// Null for a page that was cut off.
std::unique_ptr<CRV_VexoObjectGroup> MakePage(std::string_view bytes) {
    auto page = std::make_unique<CRV_VexoObjectGroup>();
    PageRecords records(bytes);
    std::vector<PathStep> path;
    while (!records.AtEnd()) {
        PathStep step{records.Record(), {}};
        switch (step.record) {
            case PdfOutput::Curve:
                for (CRV_Point& point : step.points) point = records.Point();
                break;
            case PdfOutput::Move:
            case PdfOutput::Line:
                step.points[0] = records.Point();
                break;
            case PdfOutput::Close:
                break;
            case PdfOutput::Paint: {
                const double fill = records.Number(), stroke = records.Number();
                if (auto shape = MakeShape(path, fill, stroke)) page->AddChild(std::move(shape));
                path.clear();
                continue;
            }
            case PdfOutput::End:
                return page;
            default:
                return nullptr;
        }
        path.push_back(step);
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
