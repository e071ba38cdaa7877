#include "fileio/pdf/pdf_importer.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
#include <string_view>
#include <utility>

#include "document/object/group.h"
#include "fileio/painted_shapes.h"
#include "fileio/pdf/pdf_output.h"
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

// A negative number stands for none.
std::optional<ObjectColor> ToColor(double color) {
    constexpr double kWhite = 0xFFFFFF;
    if (!(color >= 0)) return std::nullopt;
    return static_cast<ObjectColor>(std::min(color, kWhite));
}

// Tells the number of pages where there are several. Null for one that was cut off.
std::unique_ptr<CRV_VexoObjectGroup> MakePage(std::string_view bytes, unsigned flags,
                                              unsigned& notes, int& pages) {
    PaintedShapes shapes(flags);
    PaintedPath path;
    PaintedDashes dashes;
    PageRecords records(bytes);
    while (!records.AtEnd()) {
        switch (records.Record()) {
            case PdfOutput::Move:
                path.MoveTo(records.Point());
                break;
            case PdfOutput::Line:
                path.LineTo(records.Point());
                break;
            case PdfOutput::Curve: {
                const CRV_Point handle1 = records.Point(), handle2 = records.Point();
                path.CurveTo(handle1, handle2, records.Point());
                break;
            }
            case PdfOutput::Close:
                path.Close();
                break;
            case PdfOutput::Dash:
                dashes.Add(records.Number());
                break;
            case PdfOutput::Paint: {
                PaintedThing thing{.path = std::exchange(path, {})};
                thing.fill = ToColor(records.Number());
                thing.stroke = ToColor(records.Number());
                thing.even_odd = records.Number() != 0;
                thing.stroke_width = records.Number();
                thing.dashes = std::exchange(dashes, {});
                thing.hides_strokes = records.Number() != 0;
                shapes.Paint(std::move(thing));
                break;
            }
            case PdfOutput::BeginClip:
                shapes.BeginClip(std::exchange(path, {}), records.Number() != 0);
                break;
            case PdfOutput::EndClip:
                shapes.EndClip();
                break;
            case PdfOutput::Gradient:
                shapes.PaintGradient();
                break;
            case PdfOutput::NotWhole:
                notes |= ImportNotes::NotWhole;
                break;
            case PdfOutput::NoPictures:
                notes |= ImportNotes::NoPictures;
                break;
            case PdfOutput::NoTexts:
                notes |= ImportNotes::NoTexts;
                break;
            case PdfOutput::Pages:
                if (const double count = records.Number(); count > 1) {
                    pages = static_cast<int>(count);
                    notes |= ImportNotes::FurtherPages;
                }
                break;
            case PdfOutput::End:
                return shapes.Finish(notes);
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
    notes_ = 0;
    pages_ = 1;
    // A small file can hold a page that only repeats itself.
    constexpr std::size_t kMemory = 1'400'000'000, kSmall = 50'000'000, kLargest = 1'000'000'000;
    constexpr std::size_t kMostRatio = 50;
    const auto size = static_cast<std::size_t>(std::max<std::int64_t>(FileGetStamp(path).size, 0));
    const ChildLimits limits{flags & ImportFlags::Preview ? seconds(2) : seconds(20),
                             kMemory + 2 * size, std::clamp(size * kMostRatio, kSmall, kLargest)};
    // A name that begins with "-" is no option.
    const std::optional<std::string> records =
        RunChildProgram(MakeProgramFilePath("read_pdf"), {PathMakeAbsolute(path)}, limits);
    if (!records) return nullptr;
    std::unique_ptr<CRV_VexoObject> drawing =
        FinishDrawing(MakePage(*records, flags, notes_, pages_));
    if (drawing) drawing->name = drawing->library = PathGetFileName(path);
    return drawing;
}
