#include "objects/pictures/print_and_cut.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "document/object/group.h"
#include "document/outline/traced_outline.h"
#include "document/page/page.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/side_picture_store.h"
#include "raster/trace/trace_bitmap.h"

namespace {

// What is opaque in a picture, each pixel here standing for one or more of its own.
struct OpaqueParts {
    TraceMask mask;
    double edges = 0;  // from left to right
};

OpaqueParts FindOpaqueParts(const CRV_Image& picture, int width, int height) {
    OpaqueParts parts{.mask = TraceMask(width, height)};
    const auto begin = [](int place, int count, int whole) {
        return static_cast<int>(std::int64_t{place} * whole / count);
    };
    const int step = picture.BytesPerPixel();
    std::vector<int> ends;  // of the columns
    for (int x = 1; x <= width; ++x) ends.push_back(begin(x, width, picture.width));
    std::vector<std::int64_t> excess(ends.size());
    for (int y = 0; y < height; ++y) {
        std::ranges::fill(excess, 0);
        const int bottom = begin(y + 1, height, picture.height);
        for (int row = begin(y, height, picture.height); row < bottom; ++row) {
            const std::uint8_t* pixel = picture.Row(row);
            int column = 0;
            for (std::size_t x = 0; x < ends.size(); ++x)
                for (; column < ends[x]; ++column, pixel += step)
                    excess[x] += step == 4 ? 2 * pixel[3] - 255 : 255;
        }
        bool was_opaque = false;
        parts.mask.AddToRow(y, [&](int x) {
            const bool is_opaque = excess[static_cast<std::size_t>(x)] > 0;
            parts.edges += is_opaque != std::exchange(was_opaque, is_opaque);
            return is_opaque;
        });
    }
    return parts;
}

// As fine as the picture itself, which may be enlarged later on. Only a crafted one has more lines
// than a knife could ever follow.
TraceMask MakeCutMask(const CRV_Image& picture) {
    constexpr double kMostEdges = 1'000'000;
    double fineness = 1;
    for (;;) {
        OpaqueParts parts =
            FindOpaqueParts(picture, std::max(1, static_cast<int>(picture.width * fineness)),
                            std::max(1, static_cast<int>(picture.height * fineness)));
        if (parts.edges <= kMostEdges) return std::move(parts.mask);
        fineness *= std::clamp(kMostEdges / parts.edges, 0.2, 0.9);
    }
}

constexpr char kPictureName[] = "Print", kOutlinesName[] = "Cut";

// One hides the other, even if it was mirrored.
bool HaveTheSameFrame(const CRV_VexoObjectImage& a, const CRV_VexoObjectImage& b) {
    constexpr double kNear = 0.1;
    const auto& corners = a.sub_paths.front()->nodes;
    const auto& others = b.sub_paths.front()->nodes;
    return std::ranges::all_of(corners, [&](const CRV_VexoPathNode& corner) {
        return std::ranges::any_of(others, [&](const CRV_VexoPathNode& other) {
            return VectorLength(corner.Position() - other.Position()) < kNear;
        });
    });
}

// However often the file was read.
bool ShowTheSame(const SidePicture& a, const SidePicture& b) {
    return a.working_copy_path == b.working_copy_path ||
           SidePictureReadBytes(a) == SidePictureReadBytes(b);
}

}  // namespace

std::unique_ptr<CRV_VexoObject> MakePrintAndCutGroup(std::unique_ptr<CRV_VexoObject> picture,
                                                     std::unique_ptr<CRV_VexoObject> outlines) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    group->name = std::exchange(outlines->name, kOutlinesName);
    picture->name = kPictureName;
    outlines->SetFillType(FillType::None);
    group->AddChild(std::move(picture));
    group->AddChild(std::move(outlines));
    return group;
}

const CRV_VexoObjectImage* GetPrintAndCutPicture(const CRV_VexoObject& group) {
    if (group.children.size() != 2 || group.GetChild(1)->name != kOutlinesName) return nullptr;
    const auto* const picture = dynamic_cast<const CRV_VexoObjectImage*>(group.GetChild(0));
    return picture && picture->name == kPictureName ? picture : nullptr;
}

CRV_VexoObject* FindCutLine(const CRV_VexoObjectImage& picture) {
    if (picture.name != kPictureName || !picture.layer) return nullptr;
    const CRV_VexoLayer& row = *picture.layer;
    const CRV_VexoLayer* const next =
        (row.parent ? row.parent->children : row.page->layers).After(row);
    CRV_VexoObject* const object = next ? next->GetObject(0) : nullptr;
    return object && object->name == kOutlinesName ? object : nullptr;
}

bool LieOnEachOther(const CRV_VexoObjectImage& a, const CRV_VexoObjectImage& b) {
    return HaveTheSameFrame(a, b) && ShowTheSame(a.Picture(), b.Picture());
}

std::unique_ptr<CRV_VexoObject> ImportPngForPrintAndCut(const std::string& path) {
    auto picture = std::make_unique<CRV_VexoObjectImage>();
    CRV_Image pixels;
    if (!picture->LoadFromFile(path, &pixels)) return nullptr;
    const TraceMask mask = MakeCutMask(pixels);
    pixels = {};  // tracing needs the room
    const auto curves = mask.Trace({});
    std::unique_ptr<CRV_VexoObject> outlines = curves ? ShapeFromTrace(*curves) : nullptr;
    if (!outlines) return nullptr;
    outlines->SetStrokeType(StrokeType::None);
    outlines->SetStrokeColor(0);
    CRV_Matrix3 placement;
    MatrixScale(placement, picture->Picture().width / mask.Width(),
                picture->Picture().height / mask.Height());
    MatrixConcat(placement, picture->GetImageMatrix());
    outlines->ApplyMatrix(placement, true);
    outlines->name = picture->name;
    return MakePrintAndCutGroup(std::move(picture), std::move(outlines));
}
