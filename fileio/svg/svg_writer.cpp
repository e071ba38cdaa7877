/*
 * Streams an SVG drawing straight into an XML file, so calls must come in the order in which the
 * text stands: Open, then groups, paths and pictures, then Close, which ends the root element.
 * BeginPath leaves the path's data attribute open, AddOutline appends to it and EndPath shuts it,
 * so nothing else may be written in between. Path coordinates and dashes are multiplied by scale_,
 * which Open sets. The map of pictures links both picture methods: the first stores an id and a
 * placement, the second refers back to them.
 */
#include "fileio/svg/svg_writer.h"

#include "document/object/object_defaults.h"

namespace svgtk {

bool CRV_SvgWriter::Open(const std::string& path, CRV_Point inches, double units_per_inch) {
    // Two inches at 72 units per inch give a width of "2in" and a viewBox 144 wide, so one unit of
    // the drawing is 1/72 inch.
    scale_ = units_per_inch / InternalUnitsPerInch;
    CRV_XmlWriterOptions options;
    options.write_header = false;
    if (!file_.Open(path, options)) return false;
    file_.WriteText(kFirstLines[0]).WriteText("\n").WriteText(kFirstLines[1]).WriteText("\n");
    file_.WriteText(kFirstLines[2]).WriteText(" x=\"0px\" y=\"0px\" width=\"");
    file_.WriteDouble(inches.x).WriteText("in\" height=\"").WriteDouble(inches.y);
    file_.WriteText("in\" viewBox=\"0 0 ").WriteDouble(inches.x * units_per_inch).WriteText(" ");
    file_.WriteDouble(inches.y * units_per_inch);
    // Holes are where outlines lie in outlines, whichever way they run.
    file_.WriteText("\" fill-rule=\"evenodd\" xml:space=\"preserve\">\n");
    return true;
}

bool CRV_SvgWriter::Close() {
    file_.WriteText("\n</svg>");
    return file_.Close();
}

void CRV_SvgWriter::BeginGroup(std::string_view id) {
    file_.WriteText("<g id=\"").WriteEscaped(id).WriteText("\">\n");
}

void CRV_SvgWriter::EndGroup() {
    file_.WriteText("</g>\n");
}

void CRV_SvgWriter::WriteColor(std::string_view property, ObjectColor color) {
    file_.WriteText(property).WriteText(":rgb(").WriteInt(ColorRed(color)).WriteText(",");
    file_.WriteInt(ColorGreen(color)).WriteText(",").WriteInt(ColorBlue(color)).WriteText(");");
}

void CRV_SvgWriter::BeginPath(const CRV_SvgStyle& style) {
    file_.WriteText("<path style=\"");
    // SVG fills a path with black when no fill is named, so a missing fill has to be written as
    // "none". A missing stroke can be left out, because "none" is its default.
    if (style.fill) {
        WriteColor("fill", *style.fill);
    } else {
        file_.WriteText("fill:none;");
    }
    if (style.stroke) WriteColor("stroke", *style.stroke);
    // Dashes of 10 and 4 at a scale of 0.5 become "stroke-dasharray:5,2;".
    for (std::size_t i = 0; i < style.dashes.size(); ++i)
        file_.WriteText(i == 0 ? "stroke-dasharray:" : ",").WriteDouble(style.dashes[i] * scale_);
    if (!style.dashes.empty()) file_.WriteText(";");
    file_.WriteText("\" d=\"");
}

void CRV_SvgWriter::WritePoint(CRV_Point point) {
    file_.WriteDouble(point.x * scale_).WriteText(" ").WriteDouble(point.y * scale_).WriteText(" ");
}

void CRV_SvgWriter::AddOutline(const CRV_VexoSubPath& sub_path) {
    bool drawn = false;
    SubPathWalk(
        sub_path,
        [&](const CRV_VexoPathNode& node) {
            file_.WriteText("M ");
            WritePoint(node.Position());
            drawn = true;
        },
        [&](const CRV_VexoPathNode& node) {
            file_.WriteText("L ");
            WritePoint(node.Position());
        },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            file_.WriteText("C ");
            WritePoint(c1.Position());
            WritePoint(c2.Position());
            WritePoint(node.Position());
        });
    // A walk that gave no starting point leaves nothing to close, and path data may not begin with
    // "z".
    if (drawn && sub_path.closed) file_.WriteText("z");
}

void CRV_SvgWriter::EndPath() {
    file_.WriteText("\"/>\n");
}

// In units of the drawing.
void CRV_SvgWriter::WriteTransform(CRV_Matrix3 matrix) {
    file_.WriteText(" transform=\"matrix(");
    // SVG takes six numbers for an affine matrix. Entries 2, 5 and 8 form the constant column and
    // are left out; 6 and 7 are the shift.
    for (const std::size_t entry : {0, 1, 3, 4, 6, 7})
        file_.WriteText(entry == 0 ? "" : ",").WriteDouble(matrix[entry]);
    file_.WriteText(")\"");
}

void CRV_SvgWriter::AddPicture(const std::string& name, const SvgPictureFile& picture,
                               const CRV_Matrix3& placement) {
    KnownPicture& known = pictures_[name];
    // The entry was inserted one line above and is already counted, so the first picture gets
    // number 1.
    known.id = "vexora-picture-" + std::to_string(pictures_.size());  // no name of a layer
    known.placement = placement;
    // Width and height below stay in pixels. The stored matrix therefore has to carry pixels all
    // the way to units of the drawing, and AddPictureAgain inverts this same scaled matrix.
    MatrixScale(known.placement, scale_, scale_);
    file_.WriteText("<image id=\"").WriteText(known.id).WriteText("\" x=\"0\" y=\"0\" width=\"");
    file_.WriteDouble(picture.size.x).WriteText("\" height=\"").WriteDouble(picture.size.y);
    file_.WriteText("\" preserveAspectRatio=\"none\"");
    WriteTransform(known.placement);
    file_.WriteText(" xlink:href=\"data:image/").WriteText(picture.type).WriteText(";base64,");
    file_.WriteBase64(picture.bytes);
    file_.WriteText("\"/>\n");
}

bool CRV_SvgWriter::AddPictureAgain(const std::string& name, const CRV_Matrix3& placement) {
    const auto known = pictures_.find(name);
    if (known == pictures_.end()) return false;
    CRV_Matrix3 there = placement;
    MatrixScale(there, scale_, scale_);
    file_.WriteText("<use xlink:href=\"#").WriteText(known->second.id).WriteText("\"");
    // The picture keeps its own place within.
    WriteTransform(MatrixMultiply3x3(MatrixInverse(known->second.placement), there));
    file_.WriteText("/>\n");
    return true;
}

}  // namespace svgtk
