#pragma once

#include "fileio/clip_frame.h"
#include "fileio/svg/svg_style.h"
#include "fileio/svg/svg_viewport.h"
#include "foundation/matrix.h"
#include "foundation/xml_tree.h"

class CRV_VexoObjectGroup;
class SvgWindow;

// What an element has from those around it.
struct SvgSurroundings {
    CRV_XmlTree::Element element = CRV_XmlTree::kNone;  // itself, once it is being read
    const SvgSurroundings* outer = nullptr;
    CRV_Matrix3 matrix;  // to internal units
    SvgStyle style;
    SvgStyledElement styled;  // the same element for the style sheets
    SvgViewport viewport;
    const SvgSurroundings* clipped = nullptr;  // the nearest with a clip or a mask
    ClipFrame frame;                           // of the clips
    SvgWindow* window = nullptr;               // that is being read
    CRV_VexoObjectGroup* group = nullptr;
    int groups_deep = 0;
    int depth = 0;
    bool copied = false;  // inside a "use"
};
