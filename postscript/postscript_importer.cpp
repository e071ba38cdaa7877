#include "postscript/postscript_importer.h"

#include <algorithm>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "fileio/svg/svg_outline.h"
#include "foundation/curve.h"
#include "foundation/files.h"
#include "postscript/document_run.h"
#include "postscript/interpreter.h"

namespace {

constexpr double kUnitsPerPoint = 96.0 / 72;
constexpr CRV_Matrix3 kToUnits{{kUnitsPerPoint, 0, 0, 0, kUnitsPerPoint, 0, 0, 0, 1}};
constexpr std::size_t kPreviewSteps = 2'000'000;

ObjectColor ToObjectColor(const PsColor& color) {
    const auto channel = [](double part) { return std::clamp(PsTruncate(part * 255), 0, 255); };
    return MakeObjectColor(channel(color.red), channel(color.green), channel(color.blue));
}

void DrawSubPath(const PsSubPath& sub_path, SvgOutline& outline) {
    // Closing adds a line even where a curve has already come back, give or take a rounding error.
    constexpr double kSamePlace = 1e-4;
    std::size_t size = sub_path.points.size();
    const auto at = [&](std::size_t i) { return sub_path.points[i].at; };
    const bool came_back = sub_path.closed && size > 2 && at(size - 1) == at(0) &&
                           VectorLength(at(size - 2) - at(0)) < kSamePlace;
    if (came_back) --size;
    const auto end = [&](std::size_t i) { return came_back && i + 1 == size ? at(0) : at(i); };

    outline.MoveTo(at(0));
    for (std::size_t i = 1; i < size; ++i) {
        if (sub_path.points[i].is_control) {
            outline.CurveTo(at(i), at(i + 1), end(i + 2));
            i += 2;
        } else {
            outline.LineTo(end(i));
        }
    }
}

// Makes one shape of each outline, also when it is filled and then stroked.
class ShapeMaker : public PsPainter {
public:
    void SetColor(const PsColor& color) override { color_ = ToObjectColor(color); }
    void FillPath(const PsPath& path) override {
        Begin(path);
        look_.fill_type = FillType::Color;
        look_.fill_color = color_;
    }
    void StrokePath(const PsPath& path) override {
        Begin(path);
        look_.stroke_type = StrokeType::Color;
        look_.stroke_color = color_;
    }

    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> Finish() {
        AddShape();
        return std::move(drawing_);
    }

private:
    void Begin(const PsPath& path) {
        if (path_ && path_->IsSameAs(path)) return;
        AddShape();
        path_ = path;
        look_ = {};
        look_.fill_type = FillType::None;
        look_.stroke_type = StrokeType::None;
    }

    void AddShape() {
        if (!path_) return;
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathReset();
        // What is only filled has no open lines.
        SvgOutline outline(*shape, kToUnits, look_.stroke_type == StrokeType::None);
        for (const PsSubPath& sub_path : path_->SubPaths()) DrawSubPath(sub_path, outline);
        path_.reset();
        if (!outline.Finish()) return;
        shape->appearance = look_;
        drawing_->AddChild(std::move(shape));
    }

    std::unique_ptr<CRV_VexoObjectGroup> drawing_ = std::make_unique<CRV_VexoObjectGroup>();
    ObjectColor color_ = 0;
    // Painted last, perhaps not for the last time.
    std::optional<PsPath> path_;
    ObjectAppearance look_;
};

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterPs::Import(const std::string& path,
                                                                 unsigned flags) {
    const std::optional<std::string> program = FileReadText(path);
    if (!program) return nullptr;
    std::unique_ptr<CRV_VexoObject> drawing = ImportProgram(*program, flags);
    if (drawing) drawing->name = drawing->library = PathGetFileName(path);
    return drawing;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterPs::ImportProgram(std::string_view program,
                                                                        unsigned flags) {
    ShapeMaker shapes;
    CRV_PostscriptVM vm(program, shapes,
                        flags & ImportFlags::Preview ? kPreviewSteps : PsBudget::kMostSteps);
    PsRunDocument(vm);
    // A preview may show a part of it.
    if (vm.budget.Spent() && !(flags & ImportFlags::Preview)) return nullptr;
    return FinishDrawing(shapes.Finish());
}
