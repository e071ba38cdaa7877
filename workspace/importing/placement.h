#pragma once

#include <memory>
#include <string>

#include "foundation/point.h"

class CRV_VexoObject;
class CRV_VexoWorkspaceUI;

namespace PlaceFlags {
enum : unsigned {
    RowColors = 2,      // fill and stroke get the colour of the object's new row
    AtBack = 8,         // behind all others
    IntoFolder = 0x10,  // of the selected objects, or the current one
    // Where its corner comes to; without any of these the object stays where it is.
    AtOrigin = 0x20,
    AtInsertionPoint = 0x40,  // in the visible part of the mat, and not over its edge if it fits
    AtPoint = 0x100,          // starts a row of objects there
    BesideLast = 0x200,       // right of all objects of that row

    // With AtInsertionPoint: a little beside what stands there already. A drawing that is taken
    // twice would lie unseen on the first one.
    BesideOthers = 0x800,

    InStep = 0x80,      // the caller's undo step covers it
    NoRefresh = 0x400,  // the caller shows the page when all objects stand there
};
}

// Puts a new object on the current page, as an undo step "Add shape", and selects it. False without
// a page or an object. The point is in inches.
bool WorkspacePlaceObject(CRV_VexoWorkspaceUI& workspace, std::unique_ptr<CRV_VexoObject> object,
                          unsigned flags, CRV_Point point = {});

// Puts the picture file on the mat in the size that it has on paper; without a place, at the
// insertion point. The user is told when it can't be read.
bool WorkspacePlaceImageFile(CRV_VexoWorkspaceUI& workspace, const std::string& path,
                             const CRV_Point* place = nullptr);

// The one way in for files of other programs: what comes of the file is placed there, or at the
// insertion point. The user is told when nothing does, or only a part. What no importer reads is
// taken for a picture, and projects are passed over.
bool WorkspaceImportFile(CRV_VexoWorkspaceUI& workspace, const std::string& path,
                         const CRV_Point* place = nullptr);
