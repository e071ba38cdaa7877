#pragma once

#include <memory>
#include <string>

class CRV_VexoObject;
class CRV_VexoObjectGroup;

namespace ImportFlags {
enum : unsigned {
    KeepPlace = 8,       // the drawing's corner isn't moved to the origin
    PixelsAre72 = 0x20,  // to the inch, whatever the preferences say
    Preview = 0x40,      // somebody looks through files: give up early
};
}

// What the user should know of a drawing that comes in.
namespace ImportNotes {
enum : unsigned {
    NotWhole = 1,         // it ended early: its object has what came before
    NoPictures = 2,       // photos stayed out
    CrossingStrokes = 4,  // some run into each other and couldn't be joined
    ManyLines = 8,        // which may all show one gradient
    NoTexts = 16,         // texts stayed out
    FurtherPages = 32,    // than the first stayed out
    DashedLines = 64,     // which the knife cuts in dashes
};
}

// For a shape that is filled as one area, and has no strokes of its own. Perhaps those that only
// touch belong together, too, as they always do in a code to scan. Returns ImportNotes.
[[nodiscard]] unsigned JoinFilledStrokes(CRV_VexoObject& shape, bool joins_touching);

// Makes one object of a file of another program: a group with a shape for each outline that shows,
// or perhaps the shape itself when there is only one.
//
// A new format is a class like this, and a row in workspace/importing/importers.cpp. The Import
// dialog, dropped files and messages follow from there.
class CRV_VexoObjectImporter {
public:
    virtual ~CRV_VexoObjectImporter() = default;

    // None when nothing comes of the file. The user hears of it from whoever has called.
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoObject> Import(const std::string& path,
                                                                 unsigned flags = 0) = 0;
    // Of the last drawing, also when nothing came of it: ImportNotes.
    [[nodiscard]] unsigned GetNotes() const { return notes_; }
    [[nodiscard]] int GetPageCount() const { return pages_; }

protected:
    // The last steps for a drawing whose y axis points up, in internal units without transforms: it
    // is turned over, and its left edge comes to 0. None when the group is empty.
    [[nodiscard]] static std::unique_ptr<CRV_VexoObject> FinishDrawing(
        std::unique_ptr<CRV_VexoObjectGroup> drawing);

    unsigned notes_ = 0;
    int pages_ = 1;
};
