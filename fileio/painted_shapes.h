#pragma once

#include <memory>
#include <optional>

#include "document/object/object_appearance.h"
#include "fileio/painted_path.h"

class CRV_VexoObjectGroup;

// Makes a shape of each path that a page description paints, also when it is filled and then
// stroked.
class PaintedShapes {
public:
    PaintedShapes();
    ~PaintedShapes();

    // In points of the page, y upwards. Without a colour the path isn't filled or not stroked.
    // Unless it is filled by the even-odd rule, strokes that run into each other are one area.
    void Paint(PaintedPath path, std::optional<ObjectColor> fill, std::optional<ObjectColor> stroke,
               bool even_odd);
    // A group with the shapes, in the order in which they were painted first. Adds what the user
    // should know of them to the ImportNotes.
    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> Finish(unsigned& notes);

private:
    void AddShape();

    std::unique_ptr<CRV_VexoObjectGroup> drawing_;
    // What was painted last: perhaps it is still stroked.
    PaintedPath path_;
    std::optional<ObjectColor> fill_, stroke_;
    bool even_odd_ = false;
    unsigned notes_ = 0;
};
