#pragma once

#include <memory>
#include <vector>

#include "cutter/color_groups.h"
#include "document/object/object.h"

class CRV_VexoPage;

// How objects are prepared. Places are inches, the tolerance is 1/96 inch.
struct CRV_VexoCutPathSetOptions {
    double clipLeft = 0, clipRight = 12, clipTop = 0, clipBottom = 12;
    double tolerance = 0.2;  // of the smoothing
    bool simplify = false;   // smooths what is welded
    bool weld = true;
    bool keepColors = false;  // joins only letters that look alike
    bool clip = true;
    bool dashedOutlines = true;

    // In internal units.
    [[nodiscard]] CRV_Bounds GetMaterial() const {
        return {clipLeft * InternalUnitsPerInch, clipTop * InternalUnitsPerInch,
                clipRight * InternalUnitsPerInch, clipBottom * InternalUnitsPerInch};
    }
};

// An object of a page, and what is cut or printed in its place.
struct PreparedObject {
    CRV_VexoObject* object = nullptr;
    std::unique_ptr<CRV_VexoObject> made = {};  // none while the object stands for itself
    bool dashed = false;
    std::unique_ptr<CRV_VexoObject> undashed = {};  // as `made`, for the dashes
    // Another one of those it is welded to, which stands for it.
    const CRV_VexoObject* joined_to = nullptr;
    bool swallowed = false;  // none of its lines is left there
    bool clipped = false;    // without what lies beyond the material

    // None when nothing is cut in its place.
    [[nodiscard]] CRV_VexoObject* GetOutput() const {
        return joined_to ? nullptr : made ? made.get() : object;
    }
    // The same without gaps in its lines.
    [[nodiscard]] CRV_VexoObject* GetSolidOutput() const {
        return !dashed ? GetOutput() : undashed ? undashed.get() : object;
    }
};

// The objects of a page, ready to be cut or printed. The page itself stays as it is.
struct CRV_VexoCutPathSet {
    std::vector<PreparedObject> objects;
};

// What isn't put out, besides hidden objects.
namespace CutPathSetSkip {
enum : unsigned { Images = 1, PrintCutCut = 2, PrintCutPrint = 4 };
}

[[nodiscard]] CRV_VexoCutPathSet CutPathSetPrepare(const CutObjectList& objects,
                                                   const CRV_VexoCutPathSetOptions& options);
// The object that is put out; none when there is none, or when it is skipped.
[[nodiscard]] CRV_VexoObject* GetVisibleOutput(const PreparedObject& prepared, unsigned skip);
[[nodiscard]] CutObjectList CutPathSetCollectVisible(const CRV_VexoCutPathSet& set, unsigned skip);
