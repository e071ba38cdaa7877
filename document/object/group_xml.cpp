#include "document/object/group.h"
#include "document/object/path_object.h"
#include "document/page/page.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

bool CRV_VexoObjectGroup::ReadXml(const CRV_XmlNodeHandle& element,
                                  CRV_VexoProjectXmlContext& context) {
    child_ids.clear();
    ReadAttributesXml(element, context);
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const std::string_view child_name = XmlNodeGetName(child);
        if (child_name == "transform") {
            ReadTransformXml(child);
        } else if (child_name == "obj" || child_name == "obj_group") {
            child_ids.push_back(XmlNodeGetInt(XmlAttributesFind(child, "id")));
        }
    }
    return true;
}

bool CRV_VexoObjectGroup::WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext&) const {
    writer.WriteText("<group ");
    WriteAttributesXml(writer);
    WriteContentXml(writer, "group");
    return true;
}

void CRV_VexoObjectGroup::WriteContentXml(CRV_XmlWriter& writer,
                                          std::string_view element_name) const {
    writer.WriteText("\" >\n");
    WriteTransformXml(writer);
    for (const CRV_VexoObject* child : children) {
        writer.WriteText(child->children.empty() ? "<obj id=\"" : "<obj_group id=\"");
        writer.WriteInt(child->id).WriteText("\" />\n");
    }
    writer.WriteText("</").WriteText(element_name).WriteText(">\n");
}

void CRV_VexoObjectGroup::AddChildrenFrom(const CRV_VexoPage& page) {
    for (const int child_id : child_ids) {
        CRV_VexoObject* member = page.FindObject(child_id);
        if (!member || member->parent || member == this) continue;
        const CRV_VexoObject* top = this;
        while (top->parent) top = top->parent;
        if (top != member) ListChild(member);
    }
}

bool CRV_VexoObjectGroupPath::ReadXml(const CRV_XmlNodeHandle& element,
                                      CRV_VexoProjectXmlContext& context) {
    start_offset = XmlNodeGetDouble(XmlAttributesFind(element, "start_length"));
    return CRV_VexoObjectGroup::ReadXml(element, context);
}

bool CRV_VexoObjectGroupPath::WriteXml(CRV_XmlWriter& writer,
                                       CRV_VexoProjectXmlContext& context) const {
    const CRV_VexoObject* shape = GetShapeChild();
    const CRV_VexoObjectPath* path = shape ? shape->decorations.path_object.get() : nullptr;
    // Its text must not take whatever lies beside it for its path.
    if (!path && !perm_group) return CRV_VexoObjectGroup::WriteXml(writer, context);
    writer.WriteText("<group_path ");
    WriteAttributesXml(writer);
    if (path || start_offset != 0) {
        writer.WriteText("\" start_length=\"");
        writer.WriteDouble(path ? path->start_distance : start_offset);
    }
    WriteContentXml(writer, "group_path");
    return true;
}
