#include "fileio/pelmo/wpc_importer.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "fileio/drawn_outline.h"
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
        outline_.emplace(*shape_, to_units_, false);
        path_ = nullptr;
    }
    void MoveTo(CRV_Point to) override { outline_->MoveTo(to); }
    void LineTo(CRV_Point to) override { outline_->LineTo(to); }
    void CurveTo(CRV_Point control1, CRV_Point control2, CRV_Point to) override {
        outline_->CurveTo(control1, control2, to);
    }
    // The centre only tells the radius; the shorter arc leads to the end.
    void ArcTo(CRV_Point centre, bool backwards, CRV_Point to) override {
        const double radius = VectorLength(centre - outline_->Pen());
        if (radius > 0) outline_->ArcTo({radius, radius, 0, false, !backwards}, to);
    }
    void EndPath() override {
        // An outline without any points would only be in the way.
        if (outline_->Finish()) path_ = &Add(std::move(shape_));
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
    const CRV_Matrix3 to_units_{{kUnits, 0, 0, 0, kUnits, 0, 0, 0, 1}};
    std::optional<DrawnOutline> outline_;  // of the shape
    CRV_VexoObject* path_ = nullptr;       // the last one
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
        shape->TransformNodesRecursive({}, BakedOutlines::Displayed);
        Add(std::move(shape));
    }
    EndGroup();
}

}  // namespace

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectImporterWpc::Import(const std::string& path,
                                                                  unsigned /*flags*/) {
    WpcDrawing drawing;
    if (!ParseWpcFile(path, drawing)) return nullptr;
    return FinishDrawing(drawing.TakeRoot());
}
