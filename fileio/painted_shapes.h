#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "document/object/object_appearance.h"
#include "fileio/clip_frame.h"
#include "fileio/painted_area.h"
#include "fileio/painted_gradient.h"
#include "fileio/painted_path.h"
#include "fileio/painted_thing.h"

class CRV_VexoObjectGroup;
class CRV_VexoObjectShape;

// Makes a shape of each path that a page description paints, also when it is filled and then
// stroked, and of each outline that a gradient is painted in. Like all gradients it is white.
class PaintedShapes {
public:
    // Flags are ImportFlags.
    explicit PaintedShapes(unsigned flags);
    ~PaintedShapes();

    // In points of the page, y upwards.
    void Paint(PaintedThing thing);

    // Until its end, only what lies inside of the outline shows, or all again for an empty one.
    // What shows through a stroke may lie beside its outline.
    void BeginClip(PaintedPath outline, bool even_odd, bool is_stroke = false);
    void EndClip();
    // A gradient over all that shows. A rectangle around other things, like the page, is no shape.
    void PaintGradient();

    // A group with the shapes, in the order in which they were painted first. Adds what the user
    // should know of them to the ImportNotes.
    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> Finish(unsigned& notes);

private:
    struct InnerClip {
        PaintedPath outline;
        bool is_frame;  // it leaves all of the one around it
    };
    struct Clip {
        PaintedPath outline;
        CRV_Bounds box;
        bool even_odd;
        ClipFrame frame;         // with those around it
        std::size_t shown;       // among the clips: itself, or the one that it is only a frame for
        std::size_t things = 0;  // that were painted in it; 2 are many
        std::optional<std::size_t> gradient = {};  // among the shapes
        std::optional<CRV_Bounds> piece = {};      // the last one, of a gradient that has many
        std::optional<PaintedArea> area = {};      // of the outline, for all of these
        std::vector<InnerClip> inner = {};         // the last ones in it

        [[nodiscard]] bool IsFramedBy(const PaintedPath& clip);
    };

    [[nodiscard]] Clip* ShownClip() {
        if (clips_.empty() || clips_.back().outline.IsEmpty()) return nullptr;
        return &clips_[clips_.back().shown];
    }
    [[nodiscard]] Clip* GradientClip();
    [[nodiscard]] bool PaintClip();
    void LeaveClip();
    void PaintStrips();
    // False for what lies beside a clip.
    bool PaintThing(PaintedThing thing);
    void AddShape();

    bool is_preview_;
    std::vector<std::unique_ptr<CRV_VexoObjectShape>> shapes_;  // null for what gave none
    std::vector<Clip> clips_;
    bool leaves_clip_ = false;          // the last one, unless the same goes on with the strips
    std::vector<PaintedStrip> strips_;  // perhaps of one gradient
    FadingColors colors_;
    PaintedThing last_;  // perhaps it is still stroked
    std::vector<PaintedThing> beside_clips_;
    unsigned notes_ = 0;
};
