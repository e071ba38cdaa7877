#include "fileio/svg/svg_importer.h"

#include <zlib.h>

#include <algorithm>
#include <optional>

#include "document/object/group.h"
#include "fileio/svg/svg_reader.h"
#include "foundation/files.h"

double SvgUnitsPerInch = 72;

void SetSvgUnitsPerInch(int svg_dpi) {
    SvgUnitsPerInch = svg_dpi == 1 ? 90 : 72;
}

namespace {

// Files that aren't compressed are read as they are. No text is packed tighter than the ratio, but
// for small ones that only repeat themselves.
std::optional<std::string> ReadUnpacked(const std::string& path) {
    constexpr std::int64_t kSmall = 10'000'000, kLargest = 500'000'000, kMostRatio = 30;
    constexpr std::size_t kPiece = 1 << 20;
    const auto most = static_cast<std::size_t>(
        std::clamp(FileGetStamp(path).size * kMostRatio, kSmall, kLargest));
    const std::unique_ptr<gzFile_s, decltype(&gzclose)> file(gzopen(path.c_str(), "rb"), gzclose);
    if (!file) return {};
    gzbuffer(file.get(), kPiece);
    const bool packed = gzdirect(file.get()) == 0;
    std::string text;
    for (;;) {
        const std::size_t known = text.size();
        text.resize(known + kPiece);
        const int length = gzread(file.get(), text.data() + known, kPiece);
        // What comes before a fault counts.
        text.resize(known + static_cast<std::size_t>(std::max(length, 0)));
        if (length <= 0) return text;
        if (packed && text.size() > most) return {};
    }
}

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterSvg::Import(const std::string& path,
                                                                  unsigned flags) {
    const std::optional<std::string> text = FolderExists(path) ? std::nullopt : ReadUnpacked(path);
    if (!text) return nullptr;
    std::unique_ptr<CRV_VexoObject> drawing = ImportBuffer(*text, flags);
    if (drawing) drawing->name = drawing->library = PathGetFileName(path);
    return drawing;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterSvg::ImportBuffer(std::string_view text,
                                                                        unsigned flags) {
    const SvgReading reading{
        .pixels_per_inch = flags & ImportFlags::PixelsAre72 ? 72 : SvgUnitsPerInch,
        .is_preview = (flags & ImportFlags::Preview) != 0,
    };
    std::unique_ptr<CRV_VexoObject> drawing = ReadSvg(text, reading, notes_);
    if (drawing && !(flags & ImportFlags::KeepPlace)) {
        drawing->UpdateGeometry();
        const CRV_Bounds box = drawing->bounds;
        drawing->ShiftAndFlipNodes(box.min_x, box.max_x, box.min_y, box.max_y, false);
    }
    return drawing;
}
