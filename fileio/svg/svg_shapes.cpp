#include "fileio/svg/svg_shapes.h"

#include <atomic>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/style/line_style_library.h"
#include "fileio/object_importer.h"
#include "fileio/scan_codes.h"
#include "fileio/spikes.h"
#include "fileio/svg/strokes_beneath.h"
#include "foundation/matrix.h"
#include "foundation/side_by_side.h"

void SvgShapes::Name(CRV_VexoObject& shape, std::string_view id) {
    const std::size_t score = id.find(".SCORE"), draw = id.find(".DRAW");
    const bool is_scored = score != std::string_view::npos;
    if (is_scored)
        shape.SetDashPattern(LineStyleForScore());
    else if (draw != std::string_view::npos)
        shape.SetCutDrawType(CutDrawType::Draw);
    shape.name = id.substr(0, is_scored ? score : draw);
}

void SvgShapes::Add(std::unique_ptr<CRV_VexoObjectShape> shape, PaintedThing thing,
                    CRV_VexoObjectGroup& group, bool is_beside_last) {
    is_anything_filled_ |= thing.fill.has_value();
    if (is_beside_last && last_.Takes(thing)) {
        is_last_drawn_ = false;
        return Name(*last_shape_, last_.name);
    }
    EndLast();
    constexpr ObjectColor kUnpainted = 0xFFFFFF;
    shape->appearance.fill_color = shape->appearance.stroke_color = kUnpainted;
    thing.ColorShape(*shape);
    if (!are_own_) colors_.Add(thing.stroke ? std::nullopt : thing.fill);
    last_ = std::move(thing);
    last_shape_ = shape.get();
    group.AddChild(std::move(shape));
}

// A shape of many lines may have taken a stroke for each.
void SvgShapes::DrawLast() {
    if (std::exchange(is_last_drawn_, true) || !last_shape_) return;
    (void)last_.DrawInto(*last_shape_, {});
    for (CRV_VexoObject* group = last_shape_->parent; group; group = group->parent)
        BoundsExtend(group->bounds, last_shape_->bounds);
}

void SvgShapes::EndLast() {
    DrawLast();
    if (last_shape_ && !are_own_ && last_.IsOneArea())
        unjoined_.emplace_back(last_shape_, last_.is_seen_through);
    if (last_shape_ && !are_own_ && last_.IsOnlyFilled()) only_filled_.push_back(last_shape_);
    last_shape_ = nullptr;
}

void SvgShapes::NoteStrokeBeneath() {
    if (!is_anything_filled_ && last_.name.empty()) beneath_.push_back(last_shape_);
}

unsigned SvgShapes::Finish(CRV_VexoObjectGroup& drawing) {
    EndLast();
    RemoveStrokesBeneath(drawing, beneath_);
    unsigned notes = JoinStrokes();
    for (CRV_VexoObject* const shape : only_filled_) LeaveOutSpikes(*shape);
    if (!are_own_) JoinScanCodes(drawing);
    if (colors_.AreMany()) notes |= ImportNotes::ManyLines;
    return notes;
}

unsigned SvgShapes::JoinStrokes() {
    std::atomic<unsigned> notes = 0;
    const auto join = [&](int number) {
        const auto& [shape, joins_touching] = unjoined_[static_cast<std::size_t>(number)];
        notes |= JoinFilledStrokes(*shape, joins_touching);
    };
    constexpr int kMany = 1000;
    const int count = static_cast<int>(unjoined_.size());
    if (count > kMany) {
        RunSideBySide(count, join);
    } else {
        for (int number = 0; number < count; ++number) join(number);
    }
    return notes;
}
