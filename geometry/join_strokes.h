#pragma once

#include "document/object/object.h"

// Fonts and drawings let strokes overlap and fill them as one area, by the non-zero rule. This
// replaces the closed lines that intersect by the outline of that area. All others stay as they
// are, also a hole that runs the same way as the line around it. Only for lines without a
// transform: new nodes have none. Those whose outline doesn't close stay as they are. On request
// lines whose areas stand side by side are joined, too, as in letters: the knife would cut them
// apart.
enum class JoinResult { Joined, NothingToJoin, TooMuchWork, DoesntClose };
JoinResult JoinStrokes(SubPathList& lines, bool side_by_side = false);
