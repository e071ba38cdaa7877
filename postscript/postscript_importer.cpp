#include "postscript/postscript_importer.h"

#include <algorithm>

#include "document/object/group.h"
#include "fileio/painted_shapes.h"
#include "foundation/curve.h"
#include "foundation/files.h"
#include "postscript/document_run.h"
#include "postscript/interpreter.h"

namespace {

constexpr std::size_t kPreviewSteps = 2'000'000;

ObjectColor ToObjectColor(const PsColor& color) {
    const auto channel = [](double part) { return std::clamp(PsTruncate(part * 255), 0, 255); };
    return MakeObjectColor(channel(color.red), channel(color.green), channel(color.blue));
}

void DrawSubPath(const PsSubPath& sub_path, PaintedPath& outline) {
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

PaintedPath ToPaintedPath(const PsPath& path) {
    PaintedPath outline;
    for (const PsSubPath& sub_path : path.SubPaths()) DrawSubPath(sub_path, outline);
    return outline;
}

// A file that also holds a preview tells the program's place and length in its header.
std::string_view FindProgram(std::string_view file) {
    constexpr std::string_view kMark = "\xC5\xD0\xD3\xC6";
    constexpr std::size_t kPlaceAt = 4, kLengthAt = 8, kNumberSize = 4;
    if (!file.starts_with(kMark)) return file;
    const auto read_number = [file](std::size_t at) {
        std::size_t number = 0;
        for (std::size_t i = std::min(at + kNumberSize, file.size()); i-- > at;)
            number = number << 8 | static_cast<unsigned char>(file[i]);
        return number;
    };
    const std::size_t place = std::min(read_number(kPlaceAt), file.size());
    const std::string_view program = file.substr(place, read_number(kLengthAt));
    return program.starts_with("%!") ? program : file;
}

// An outline can be painted twice, filled and then stroked.
class OutlinePainter : public PsPainter {
public:
    explicit OutlinePainter(unsigned flags) : shapes_(flags) {}

    void SetColor(const PsColor& color) override { color_ = ToObjectColor(color); }
    void FillPath(const PsPath& path, bool even_odd) override {
        Begin(path);
        painted_.fill = color_;
        painted_.even_odd = even_odd;
    }
    void StrokePath(const PsPath& path, double width, const PaintedDashes& dashes) override {
        Begin(path);
        painted_.AddStroke(color_, dashes);
        painted_.stroke_width = width;
    }

    void BeginClip(const PsPath& path, bool even_odd) override {
        Paint();
        shapes_.BeginClip(ToPaintedPath(path), even_odd, path.IsStroke());
    }
    void EndClip() override {
        Paint();
        shapes_.EndClip();
    }
    void PaintGradient() override {
        Paint();
        shapes_.PaintGradient();
    }

    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> Finish(unsigned& notes) {
        Paint();
        return shapes_.Finish(notes);
    }

private:
    void Begin(const PsPath& path) {
        if (path_ && path_->IsSameAs(path)) return;
        Paint();
        path_.emplace(path);
        painted_ = {.hides_strokes = true};
    }

    void Paint() {
        if (!path_) return;
        painted_.path = ToPaintedPath(*path_);
        shapes_.Paint(std::move(painted_));
        path_.reset();
    }

    PaintedShapes shapes_;
    ObjectColor color_ = 0;
    // Painted last, perhaps not for the last time.
    std::optional<PsPath> path_;
    PaintedThing painted_;
};

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterPs::Import(const std::string& path,
                                                                 unsigned flags) {
    const std::optional<std::string> file = FileReadText(path);
    if (!file) return nullptr;
    std::unique_ptr<CRV_VexoObject> drawing = ImportProgram(FindProgram(*file), flags);
    if (drawing) drawing->name = drawing->library = PathGetFileName(path);
    return drawing;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterPs::ImportProgram(std::string_view program,
                                                                        unsigned flags) {
    OutlinePainter shapes(flags);
    CRV_PostscriptVM vm(program, shapes,
                        flags & ImportFlags::Preview ? kPreviewSteps : PsBudget::kMostSteps);
    notes_ = 0;
    if (!PsRunDocument(vm)) notes_ |= ImportNotes::NotWhole;
    if (vm.lacks_pictures) notes_ |= ImportNotes::NoPictures;
    // A preview may show a part of it.
    if (vm.budget.Spent() && !(flags & ImportFlags::Preview)) return nullptr;
    return FinishDrawing(shapes.Finish(notes_));
}
