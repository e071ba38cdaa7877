/*
 * Reads plain outlines from project files, in the current form and two earlier ones, writes them,
 * and builds rectangles. Both earlier readers load the outlines first and then fit them to the
 * stored size and corner, because only nodes that are already there can be scaled and moved.
 */
#include "document/object/shape_object.h"

#include <utility>

#include "foundation/xml_reader.h"

namespace {

// Size and place as the file tells them, of the box around all nodes and handles, whatever
// proportions new objects keep.
void TakeStoredBox(CRV_VexoObject& object, CRV_Point size, CRV_Point corner) {
    const bool keeps = std::exchange(object.keep_aspect_ratio, false);
    object.SetSize(size.x, size.y);
    object.keep_aspect_ratio = keeps;
    // Measured again after the resize, from the nodes as they lie now, so that the corner applies
    // to the box in its final size.
    object.bounds = OutlineNodeBounds(object.sub_paths);
    object.SetPosition(corner.x, corner.y);
}

}  // namespace

CRV_VexoObjectShape::CRV_VexoObjectShape() {
    kind = ObjectKind::Shape;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectShape::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectShape>();
}

bool CRV_VexoObjectShape::ReadXml(const CRV_XmlNodeHandle& element,
                                  CRV_VexoProjectXmlContext& context) {
    ReadElementXml(element, context);
    return true;
}

bool CRV_VexoObjectShape::WriteXml(CRV_XmlWriter& writer,
                                   CRV_VexoProjectXmlContext& context) const {
    WriteElementXml(writer, context, "shape");
    return true;
}

bool CRV_VexoObjectShape::ReadXmlV2(const CRV_XmlNodeHandle& element) {
    ReadOutlinesXml(XmlNodeFindChild(element, "outlines"));
    bool welded = false;
    // Without the attribute the object keeps the weld state it has.
    if (XmlReadAttribute(element, "weld", welded)) SetWeld(welded);
    double x = 0, y = 0, width = 0, height = 0;
    XmlReadAttribute(element, "x", x);
    XmlReadAttribute(element, "y", y);
    XmlReadAttribute(element, "w", width);
    XmlReadAttribute(element, "h", height);
    TakeStoredBox(*this, {width, height}, {x, y});
    return true;
}

bool CRV_VexoObjectShape::ReadXmlV1(const CRV_XmlNodeHandle& element) {
    constexpr double kEm = 1024;
    ReadOutlinesXml(XmlNodeFindChild(element, "outlines"));
    double x = 0, width = 0, height = 0, advance_width = 0;
    XmlReadAttribute(element, "x", x);
    XmlReadAttribute(element, "w", width);
    XmlReadAttribute(element, "h", height);
    XmlReadAttribute(element, "advance_width", advance_width);
    const CRV_Bounds outline = bounds;
    // Here the stored numbers scale the outline instead of giving its size: a width of 512 with an
    // advance width of 1024 halves it, and a height of 2048 doubles it. An advance width of zero
    // can't divide, so the width is then taken as it is. Only x shifts the corner; the top stays
    // where the outline has it.
    TakeStoredBox(*this,
                  {advance_width == 0 ? width : outline.Width() * width / advance_width,
                   outline.Height() * height / kEm},
                  {outline.min_x / InternalUnitsPerInch + x, outline.min_y / InternalUnitsPerInch});
    return true;
}

void ShapeMakeRectangle(CRV_VexoObject& object, double width, double height) {
    object.ClearPaths();
    const double right = width * InternalUnitsPerInch;
    const double bottom = height * InternalUnitsPerInch;
    object.PathBeginAt(0, 0);
    object.PathLineToDeferred(right, 0);
    object.PathLineToDeferred(right, bottom);
    object.PathLineToDeferred(0, bottom);
    object.PathLineToDeferred(0, 0);
    // The corner at the origin is there twice, as first and last node, as in other closed lines.
    // The pen must be reset last, since it leads to the sub-path being closed.
    object.pen.sub_path->closed = true;
    object.pen = {};
}
