#include "fileio/painted_shapes.h"

#include <algorithm>
#include <utility>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "fileio/object_importer.h"
#include "fileio/scan_codes.h"
#include "fileio/spikes.h"
#include "foundation/matrix.h"

namespace {

constexpr double kPointsPerInch = 72;

}  // namespace

// Some write the same frames again for each thing in a long outline.
bool PaintedShapes::Clip::IsFramedBy(const PaintedPath& clip) {
    constexpr std::size_t kMostKept = 10;
    const auto is_same = [&](const InnerClip& other) { return other.outline.HasSameLines(clip); };
    if (const auto known = std::ranges::find_if(inner, is_same); known != inner.end()) {
        std::rotate(known, known + 1, inner.end());
    } else {
        if (inner.size() == kMostKept) inner.erase(inner.begin());
        inner.push_back({clip, clip.Covers(outline, box)});
    }
    return inner.back().is_frame;
}

PaintedShapes::PaintedShapes(unsigned flags) : is_preview_((flags & ImportFlags::Preview) != 0) {}

PaintedShapes::~PaintedShapes() = default;

void PaintedShapes::Paint(PaintedThing thing) {
    constexpr std::size_t kMostStrips = 1000;
    const bool is_strip = thing.fill && !thing.stroke;
    LeaveClip();
    if (!strips_.empty() &&
        (!is_strip || strips_.size() == kMostStrips || !GoOnWith(strips_, *thing.fill)))
        PaintStrips();
    if (is_strip) {
        strips_.push_back(
            {std::move(thing.path), *thing.fill, thing.even_odd, thing.hides_strokes});
    } else {
        PaintThing(std::move(thing));
    }
}

void PaintedShapes::BeginClip(PaintedPath outline, bool even_odd, bool is_stroke) {
    if (leaves_clip_ && !strips_.empty() && clips_.back().outline.HasSameLines(outline)) {
        leaves_clip_ = false;
        return;
    }
    LeaveClip();
    PaintStrips();
    if (outline.IsInRows()) {
        outline.JoinRows();
        even_odd = false;
    }
    // Many programs clip by the shape, and then by the rectangle around it, which leans where the
    // colours do.
    Clip* const around = ShownClip();
    const bool is_frame = around && around->IsFramedBy(outline);
    const std::size_t shown = is_frame ? clips_.back().shown : clips_.size();
    const CRV_Bounds box = outline.Bounds();
    ClipFrame frame = clips_.empty() || outline.IsEmpty() ? ClipFrame() : clips_.back().frame;
    if (!outline.IsEmpty() && !is_stroke) frame.Narrow(outline.Corners(box));
    clips_.push_back({std::move(outline), box, even_odd, frame, shown});
}

void PaintedShapes::EndClip() {
    LeaveClip();
    leaves_clip_ = !clips_.empty();
}

void PaintedShapes::LeaveClip() {
    if (!std::exchange(leaves_clip_, false)) return;
    PaintStrips();
    const Clip& clip = clips_.back();
    if (clip.gradient && clip.things > 1 && clip.outline.IsRectangle()) {
        std::unique_ptr<CRV_VexoObjectShape>& shape = shapes_[*clip.gradient];
        if (shape && shape->appearance.stroke_type == StrokeType::None) shape.reset();
    }
    clips_.pop_back();
}

void PaintedShapes::PaintGradient() {
    LeaveClip();
    PaintStrips();
    (void)PaintClip();
}

// Some programs write a gradient in many rectangles. One that isn't wholly inside of the outline
// around it can't be seen as such, nor can those that go on from there.
PaintedShapes::Clip* PaintedShapes::GradientClip() {
    Clip* const clip = ShownClip();
    if (!clip || clip == &clips_.front() || !clip->outline.IsRectangle()) return clip;
    const Clip& outer = clips_[clips_.back().shown - 1];
    Clip& around = clips_[outer.shown];
    const auto& [left, low, right, high] = clip->box;
    const CRV_Point corners[] = {{left, low}, {right, low}, {right, high}, {left, high}};
    const auto is_inside = [&](CRV_Point corner) {
        if (!around.area) around.area.emplace(around.outline);
        std::size_t steps = 0;
        return around.area->Holds(corner, steps);
    };
    const auto touches = [&](const CRV_Bounds& last) {
        constexpr double kNear = .1;
        return left <= last.max_x + kNear && right >= last.min_x - kNear &&
               low <= last.max_y + kNear && high >= last.min_y - kNear;
    };
    const bool goes_on = around.piece && touches(*around.piece);
    if (around.outline.IsEmpty() || around.outline.IsRectangle() ||
        (std::ranges::all_of(corners, is_inside) && !goes_on))
        return clip;
    around.piece = clip->box;
    return &around;
}

// False when its outline is no shape.
bool PaintedShapes::PaintClip() {
    Clip* const clip = GradientClip();
    if (!clip) return false;
    if (clip->gradient) return true;
    if (clip->things > 0 && clip->outline.IsRectangle()) return false;
    if (last_.fill && last_.path.HasSameLines(clip->outline)) {
        last_.fill = kGradientColor;
        last_.hides_strokes = false;
        return true;
    }
    if (PaintThing({.path = clip->outline, .fill = kGradientColor, .even_odd = clip->even_odd}))
        clip->gradient = shapes_.size();
    return true;
}

// As what they are: a gradient, or shapes.
void PaintedShapes::PaintStrips() {
    std::vector<PaintedStrip> strips = std::exchange(strips_, {});
    const Clip* const clip = ShownClip();
    std::size_t shown = clip ? CountGradientStrips(strips, clip->outline) : 0;
    if (shown > 0 && !PaintClip()) shown = 0;
    for (PaintedStrip& strip : std::span(strips).subspan(shown))
        PaintThing({.path = std::move(strip.path),
                    .fill = strip.color,
                    .even_odd = strip.even_odd,
                    .hides_strokes = strip.hides_strokes});
}

bool PaintedShapes::PaintThing(PaintedThing thing) {
    // A place alone paints nothing, and what follows may still stroke the last thing.
    if (thing.path.IsEmpty() && (thing.fill || thing.stroke)) return true;
    thing.inch = kPointsPerInch;
    if (!thing.path.IsEmpty() && !clips_.empty() && !clips_.back().frame.Shows(thing)) {
        beside_clips_.push_back(std::move(thing));
        return false;
    }
    // Their styles stay in the user's list.
    if (is_preview_) thing.dashes = {};
    // Some programs fill its strokes first, which shows nothing.
    const bool is_filled = last_.path.HasSameLines(thing.path);
    if (thing.FillsCode() && is_filled) {
        last_ = std::move(thing);
        return true;
    }
    // Of many things it would be a long outline each time.
    if (const Clip* const clip = ShownClip(); clip && clip->things < 2)
        (void)thing.ShowsThrough(clip->outline, clip->box, clip->even_odd);
    colors_.Add(thing.stroke ? std::nullopt : thing.fill);
    if (last_.Takes(thing)) return true;
    AddShape();
    // Those further out hold no fewer things.
    for (auto clip = clips_.rbegin(); clip != clips_.rend() && clip->things < 2; ++clip)
        ++clip->things;
    last_ = std::move(thing);
    return true;
}

std::unique_ptr<CRV_VexoObjectGroup> PaintedShapes::Finish(unsigned& notes) {
    do {
        EndClip();
    } while (!clips_.empty());
    PaintStrips();
    AddShape();
    // They come in after all where there is nothing else.
    if (std::ranges::none_of(shapes_, [](const auto& shape) { return shape != nullptr; })) {
        for (PaintedThing& thing : beside_clips_) PaintThing(std::move(thing));
        AddShape();
    }
    if (colors_.AreMany()) notes |= ImportNotes::ManyLines;
    auto drawing = std::make_unique<CRV_VexoObjectGroup>();
    for (std::unique_ptr<CRV_VexoObjectShape>& shape : shapes_)
        if (shape) drawing->AddChild(std::move(shape));
    JoinScanCodes(*drawing);
    notes |= notes_;
    return drawing;
}

void PaintedShapes::AddShape() {
    constexpr double kUnitsPerPoint = InternalUnitsPerInch / kPointsPerInch;
    constexpr CRV_Matrix3 kToUnits{{kUnitsPerPoint, 0, 0, 0, kUnitsPerPoint, 0, 0, 0, 1}};
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    if (!last_.DrawInto(*shape, kToUnits)) return shapes_.emplace_back().reset();
    if (last_.IsOneArea()) notes_ |= JoinFilledStrokes(*shape, last_.is_seen_through);
    if (last_.IsOnlyFilled()) LeaveOutSpikes(*shape);
    if (IsCutInDashes(*shape)) notes_ |= ImportNotes::DashedLines;
    shapes_.push_back(std::move(shape));
}
