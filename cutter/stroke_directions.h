#pragma once

#include "document/object/object.h"

// The non-zero rule joins strokes that run the same way, but people draw them either way. Turns the
// lines of an outline so that all strokes run one way, and the holes in them the other.
void TurnStrokesOneWay(SubPathList& lines);
