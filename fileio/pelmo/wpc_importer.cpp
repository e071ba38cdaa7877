#include "fileio/pelmo/wpc_importer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "fileio/pelmo/wpc_reader.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/side_picture_store.h"
#include "objects/text/glyph.h"

namespace {

constexpr double kUnits = InternalUnitsPerInch;

// Makes objects of what the reader tells.
class WpcDrawing : public WpcClient {
public:
    WpcDrawing() : root_(std::make_unique<CRV_VexoObjectGroup>()), groups_{root_.get()} {}

    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> TakeRoot() { return std::move(root_); }

    void BeginGroup() override { groups_.push_back(&Add(std::make_unique<CRV_VexoObjectGroup>())); }
    void EndGroup() override {
        CRV_VexoObject* const group = groups_.back();
        groups_.pop_back();
        if (group->children.empty()) {
            groups_.back()->RemoveChild(group);
        } else {
            group->UpdateGeometry();
        }
    }

    void BeginPath() override {
        shape_ = std::make_unique<CRV_VexoObjectShape>();
        shape_->PathReset();
        path_ = nullptr;
    }
    void MoveTo(CRV_Point to) override { ObjectMoveTo(*shape_, to.x * kUnits, to.y * kUnits); }
    void LineTo(CRV_Point to) override { shape_->PathLineTo(to.x * kUnits, to.y * kUnits); }
    void CurveTo(CRV_Point control1, CRV_Point control2, CRV_Point to) override {
        shape_->PathCurveTo(control1.x * kUnits, control1.y * kUnits, control2.x * kUnits,
                            control2.y * kUnits, to.x * kUnits, to.y * kUnits);
    }
    void ArcTo(CRV_Point centre, bool backwards, CRV_Point to) override;
    void EndPath() override {
        ObjectFinishPaths(*shape_);
        shape_->pen = {};
        // An outline without any points would only be in the way.
        if (!shape_->sub_paths.empty()) path_ = &Add(std::move(shape_));
    }

    void SetFill(std::uint32_t style, std::uint32_t color) override {
        enum : std::uint32_t { Plain = 0, None = 5 };
        constexpr std::uint32_t kColor = 0xFFFFFF;
        if (!path_) return;
        path_->SetFillColor(color & kColor);
        if (style == Plain) path_->SetFillType(FillType::Color);
        if (style == None) path_->SetFillType(FillType::None);
    }
    void SetFillPicture(const CRV_Image& picture) override {
        auto files = SidePictureFromImage(PictureUse::Pattern, picture, false);
        if (!path_ || !files) return;
        CRV_VexoPatternFill fill;
        fill.source_type = PatternSourceType::File;
        fill.picture = std::move(*files);
        path_->SetFillType(FillType::Pattern);
        path_->SetPatternFill(&fill);
    }

    void AddCircle(const CRV_Bounds& box) override {
        AddShape([&](CRV_VexoObject& shape) { ObjectAddCircle(shape, InUnits(box)); });
    }
    void AddEllipse(const CRV_Bounds& box) override {
        AddShape([&](CRV_VexoObject& shape) { ObjectAddEllipse(shape, InUnits(box)); });
    }
    void AddDrillPoint(const CRV_Bounds& box) override {
        BeginPath();
        const CRV_Point left_top{box.min_x, box.min_y}, right_bottom{box.max_x, box.max_y};
        const CRV_Point right_top{box.max_x, box.min_y}, left_bottom{box.min_x, box.max_y};
        MoveTo(left_top);
        for (const CRV_Point corner : {right_top, right_bottom, left_bottom, left_top})
            LineTo(corner);
        MoveTo(left_top);
        LineTo(right_bottom);
        MoveTo(right_top);
        LineTo(left_bottom);
        EndPath();
    }
    void AddBitmap(const CRV_Image& picture, const CRV_Bounds& box) override {
        auto image = std::make_unique<CRV_VexoObjectImage>();
        const double width = std::abs(box.Width()), height = std::abs(box.Height());
        if (!(width > 0) || !(height > 0) || !image->SaveImageFiles(picture)) return;
        image->SetSize(width, height);
        image->SetPosition(std::min(box.min_x, box.max_x), std::min(box.min_y, box.max_y));
        Add(std::move(image));
    }
    void AddTextLine(const std::vector<WpcTextRun>& letters) override;

private:
    CRV_VexoObject& Add(std::unique_ptr<CRV_VexoObject> object) {
        CRV_VexoObject& added = *object;
        groups_.back()->AddChild(std::move(object));
        return added;
    }
    template <class Draw>
    void AddShape(Draw draw) {
        BeginPath();
        draw(*shape_);
        EndPath();
    }
    static CRV_Bounds InUnits(const CRV_Bounds& box) {
        return {box.min_x * kUnits, box.min_y * kUnits, box.max_x * kUnits, box.max_y * kUnits};
    }

    std::unique_ptr<CRV_VexoObjectGroup> root_;
    std::vector<CRV_VexoObject*> groups_;  // the open ones, the root first
    std::unique_ptr<CRV_VexoObjectShape> shape_;
    CRV_VexoObject* path_ = nullptr;  // the last one
};

// Each letter is a shape that fills its box. Blanks leave nothing behind.
void WpcDrawing::AddTextLine(const std::vector<WpcTextRun>& letters) {
    BeginGroup();
    for (const WpcTextRun& letter : letters) {
        CRV_VexoGlyphSpec spec;
        spec.character = letter.character;
        spec.font = CRV_VexoFont(letter.face);
        if (letter.size > 0) spec.settings.size = letter.size;
        const double width = std::abs(letter.box.Width()), height = std::abs(letter.box.Height());
        CRV_VexoObjectGlyph glyph;
        if (!(width > 0) || !(height > 0) || !glyph.Build(spec) || glyph.sub_paths.empty())
            continue;
        auto shape = glyph.ToShape(false);
        shape->UpdateGeometry();
        shape->SetSize(width, height);
        shape->SetPosition(std::min(letter.box.min_x, letter.box.max_x),
                           std::min(letter.box.min_y, letter.box.max_y));
        // The drawing's y axis points up.
        shape->FlipVertical();
        shape->TransformNodesRecursive({}, 1);
        Add(std::move(shape));
    }
    EndGroup();
}

// The radius is that from the given centre to the pen; the centre itself is worked out anew, so
// that the shorter arc leads to the end.
void WpcDrawing::ArcTo(CRV_Point centre, bool backwards, CRV_Point to) {
    constexpr double kWholeTurn = 2 * std::numbers::pi, kLongestPiece = 1.5717963267948964;
    if (!shape_->pen.sub_path) return;
    const CRV_Point from{shape_->pen.x, shape_->pen.y}, end = to * kUnits, chord = end - from;
    const double radius = VectorLength(centre * kUnits - from), length = VectorLength(chord);
    if (!(radius > 0) || !(length > 0)) return;
    const double off =
        std::sqrt(std::max(0.0, radius * radius / (length * length) - 0.25)) * (backwards ? -1 : 1);
    const CRV_Point middle{(from.x + end.x) / 2 - off * chord.y,
                           (from.y + end.y) / 2 + off * chord.x};
    const double reach = VectorLength(from - middle);
    const double start = std::atan2(from.y - middle.y, from.x - middle.x);
    double sweep = std::atan2(end.y - middle.y, end.x - middle.x) - start;
    if (!backwards && sweep < 0) sweep += kWholeTurn;
    if (backwards && sweep > 0) sweep -= kWholeTurn;

    const int pieces = static_cast<int>(std::ceil(std::abs(sweep) / kLongestPiece));
    for (int i = 0; i < pieces; ++i) {
        const double a = start + sweep * i / pieces, b = start + sweep * (i + 1) / pieces;
        const double quarter = std::sin((b - a) / 4);
        const double handle = 8.0 / 3 * quarter * quarter / std::sin((b - a) / 2);
        const auto on_circle = [&](double angle, double ahead) {
            return middle + CRV_Point{std::cos(angle) - ahead * std::sin(angle),
                                      std::sin(angle) + ahead * std::cos(angle)} *
                                reach;
        };
        const CRV_Point control1 = on_circle(a, handle), control2 = on_circle(b, -handle);
        const CRV_Point stop = i + 1 == pieces ? end : on_circle(b, 0);
        shape_->PathCurveTo(control1.x, control1.y, control2.x, control2.y, stop.x, stop.y);
    }
}

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterWpc::Import(const std::string& path,
                                                                  unsigned /*flags*/) {
    WpcDrawing drawing;
    if (!ParseWpcFile(path, drawing)) return nullptr;
    return FinishDrawing(drawing.TakeRoot());
}
