/*
 * Builds a single page from the "group_data" elements of a foreign project. Each group is read
 * shape by shape, turned, measured, moved to its place and only then handed to the page, which
 * gives the layer whose colour it takes. Without a merge the document is reset and the mat set up
 * as well; a merge leaves the mat alone.
 */
#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/string_buffer.h"
#include "foundation/xml_reader.h"

// Projects of another cutting program: groups of shapes and letters with their place on the mat.

namespace {

std::unique_ptr<CRV_VexoObjectShape> ReadShape(const CRV_VexoPage& page,
                                               const CRV_XmlNodeHandle& element) {
    const std::string_view name = XmlNodeGetName(element);
    const bool is_letter = name == "glyph";
    if (!is_letter && name != "shape" && name != "shape_svg") return nullptr;
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    if (!(is_letter ? shape->ReadXmlV1(element) : shape->ReadXmlV2(element))) return nullptr;
    // The layer number doesn't move while a group is being read, so all shapes of one group get
    // the same name.
    shape->name = FormatText("Layer %d", page.next_layer.number);
    return shape;
}

void ReadGroup(CRV_VexoPage& page, const CRV_XmlNodeHandle& element) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element))
        if (auto shape = ReadShape(page, child)) group->AddChild(std::move(shape));
    // A group without any readable shape leaves no trace on the page.
    if (group->children.empty()) return;

    const CRV_Point centre = group->GetCenter();
    const double angle = XmlNodeGetDouble(XmlAttributesFind(element, "angle"));
    group->SetRotationCenter(centre.x, centre.y);
    // The sign is turned: an angle of 30 in the file is applied as -30.
    group->RotateSkew(-angle, -angle);
    // The place is that of the box around all nodes and handles.
    group->bounds = EmptyBounds;
    for (const CRV_VexoObject* const member : group->children)
        BoundsExtend(group->bounds, OutlineNodeBounds(member->sub_paths));
    // Must follow the turn and the new bounds, because x and y are the place of the box as already
    // turned.
    group->SetPosition(XmlNodeGetDouble(XmlAttributesFind(element, "x")),
                       XmlNodeGetDouble(XmlAttributesFind(element, "y")));

    // Taken before the pointer is moved away, and used only after a layer has come back.
    CRV_VexoObjectGroup& placed = *group;
    CRV_VexoLayer* const layer = PageAddObject(page, std::move(group));
    if (!layer) return;
    placed.SetFillColor(layer->color);
    // Moves on after the colour was used, so a group that was not added uses up no colour.
    LayerPaletteAdvance(page);
    LayerSetName(*layer, "<Group>");
}

}  // namespace

void ReadForeignProjectXml(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element,
                           bool merge) {
    if (!merge) DocumentReset(document);
    CRV_VexoPage& page = DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    if (!merge) {
        // These stand for missing attributes and are whole inches, unlike the document's
        // thousandths: 12 becomes 12000 below.
        int width = 12, height = 6;
        XmlReadAttribute(element, "mat_size_x", width);
        XmlReadAttribute(element, "mat_size_y", height);
        if (width == 12 && height == 6) document.mat_size_preset = MatSizePreset::Size12x6;
        if (width == 12 && height == 12) document.mat_size_preset = MatSizePreset::Size12x12;
        if (width == 24 && height == 12) document.mat_size_preset = MatSizePreset::Size24x12;
        // Sizes that no mat has are refused there.
        if (width > 0 && width <= 72 && height > 0 && height <= 72)
            DocumentSetMatSize(document, width * 1000, height * 1000);
        document.orientation = MatOrientation::Horizontal;
        DocumentUpdateCutArea(document);
    }
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element))
        if (XmlNodeGetName(child) == "group_data") ReadGroup(page, child);
}
