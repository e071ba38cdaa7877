#pragma once

#include <set>
#include <string>

#include "document/object/object.h"

class CRV_VexoDocument;
class CRV_VexoWorkspaceUI;

// Reads the shape libraries beside the program, then those of the user.
void WorkspaceLoadLibraries(CRV_VexoWorkspaceUI& workspace);
// Asks for a library file and adds it to the user's. True when there is one more.
bool WorkspaceAddLibrary(CRV_VexoWorkspaceUI& workspace);

// Puts a copy of a library's shape on the page, its corner at the point (inches). Without a point
// it was dropped beside the mat, and the user is told.
bool WorkspacePlaceLibraryShape(CRV_VexoWorkspaceUI& workspace, const CRV_VexoObject& shape,
                                const CRV_Point* place);

// The libraries that the objects of the document come from.
[[nodiscard]] std::set<std::string> ListUsedLibraries(const CRV_VexoDocument& document);
