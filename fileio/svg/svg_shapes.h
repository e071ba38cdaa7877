#pragma once

#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "fileio/painted_gradient.h"
#include "fileio/painted_thing.h"

class CRV_VexoObject;
class CRV_VexoObjectGroup;
class CRV_VexoObjectShape;

// The shapes of a drawing, as they come one after another. The last one may still take the next.
class SvgShapes {
public:
    // All lines are meant in the program's own drawings: there each thing is a shape.
    explicit SvgShapes(bool are_own) : are_own_(are_own) {}

    // The shape has the thing's lines. "Beside" is as PaintedThing tells.
    void Add(std::unique_ptr<CRV_VexoObjectShape> shape, PaintedThing thing,
             CRV_VexoObjectGroup& group, bool is_beside_last);
    // What comes next isn't beside it.
    void EndLast();
    // Null where nothing can be beside it.
    [[nodiscard]] const CRV_VexoObject* Last() const { return are_own_ ? nullptr : last_shape_; }
    // The last one perhaps only fills the gaps of a picture.
    void NoteStrokeBeneath();

    // When all are in the drawing. Returns ImportNotes.
    [[nodiscard]] unsigned Finish(CRV_VexoObjectGroup& drawing);

    // The id may tell that the shape is to be scored, which is a dashed cut, or drawn.
    static void Name(CRV_VexoObject& shape, std::string_view id);

private:
    void DrawLast();
    [[nodiscard]] unsigned JoinStrokes();

    bool are_own_;
    PaintedThing last_;
    CRV_VexoObject* last_shape_ = nullptr;  // made of it
    bool is_last_drawn_ = true;             // as it is now
    FadingColors colors_;
    // Strokes that run into each other are one area, or also those that only touch.
    std::vector<std::pair<CRV_VexoObject*, bool>> unjoined_;
    std::vector<CRV_VexoObject*> only_filled_;
    std::vector<CRV_VexoObject*> beneath_;
    bool is_anything_filled_ = false;
};
