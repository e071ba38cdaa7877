/*
 * Carries an element of an unknown kind from reading to saving. ReadXml takes it apart into its
 * name, attributes and children, and WriteXml joins these again in the same order. What may change
 * in between, such as the name, the visibility and the transform, is written from the object's own
 * members instead of the text that was read.
 */
#include "document/object/stored_object.h"

#include "document/project/kept_xml.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

std::unique_ptr<CRV_VexoObject> CRV_VexoStoredObject::CreateEmpty() const {
    return std::make_unique<CRV_VexoStoredObject>();
}

std::unique_ptr<CRV_VexoObject> CRV_VexoStoredObject::Clone(bool apply) const {
    auto copy = std::make_unique<CRV_VexoStoredObject>();
    copy->name = name;
    copy->content_ids = content_ids;
    copy->visible = visible;
    copy->locked = locked;
    // Otherwise the copy keeps the transform of a new object. The id and the selection are not
    // copied in either case, so WriteXml gives those of the copy.
    if (apply) copy->transform = transform;
    copy->element_name_ = element_name_;
    copy->attributes_ = attributes_;
    copy->parts_ = parts_;
    return copy;
}

// With no outline to reduce to, this is the full copy, which can still be saved.
std::unique_ptr<CRV_VexoObject> CRV_VexoStoredObject::CloneGeometry(bool apply) const {
    return Clone(apply);
}

// Attributes and parts are appended without clearing, so this needs a newly made object.
bool CRV_VexoStoredObject::ReadXml(const CRV_XmlNodeHandle& element,
                                   CRV_VexoProjectXmlContext& context) {
    ReadAttributesXml(element, context);
    element_name_ = XmlNodeGetName(element);
    for (const CRV_XmlNodeHandle& attribute : XmlNodeGetAttributes(element))
        attributes_.push_back(
            {std::string(XmlNodeGetName(attribute)), XmlNodeGetValueStd(attribute)});
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const bool is_transform = XmlNodeGetName(child) == "transform";
        if (is_transform) ReadTransformXml(child);
        // The empty text marks the place of the transform among its siblings: for a child, the
        // transform and another child, the parts are text, empty, text, and WriteXml puts the
        // current transform second.
        parts_.push_back(is_transform ? "" : XmlElementToText(child));
    }
    return true;
}

bool CRV_VexoStoredObject::WriteXml(CRV_XmlWriter& writer, CRV_VexoProjectXmlContext&) const {
    writer.WriteText("<").WriteText(element_name_);
    for (const Attribute& attribute : attributes_) {
        // These may have changed since the element was read.
        if (attribute.name == "id")
            writer.WriteAttribute("id", id);
        else if (attribute.name == "name")
            writer.WriteAttribute("name", name);
        else if (attribute.name == "selected")
            writer.WriteAttribute("selected", selected);
        else if (attribute.name == "visible")
            writer.WriteAttribute("visible", visible);
        else if (attribute.name == "locked")
            writer.WriteAttribute("locked", locked);
        else
            writer.WriteAttribute(attribute.name, attribute.value);
    }
    writer.WriteText(" >\n");
    for (const std::string& part : parts_) {
        if (part.empty())
            WriteTransformXml(writer);
        else
            writer.WriteText(part);
    }
    writer.WriteText("</").WriteText(element_name_).WriteText(">\n");
    return true;
}
