#pragma once

#include "document/object/object.h"

// Fonts and drawings let strokes run into each other and fill them as one area. This puts the
// outline of that area in the place of the closed lines that cross; all others stay as they are,
// also a hole that runs the same way as the line around it. The lines must lie on the mat as they
// were drawn. False when nothing changes.
bool JoinStrokes(SubPathList& lines);
