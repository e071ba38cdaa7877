#include "document/project/kept_xml.h"

#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

void WriteChildren(CRV_XmlWriter& writer, const CRV_XmlNodeHandle& element);

void WriteElement(CRV_XmlWriter& writer, const CRV_XmlNodeHandle& element) {
    const std::string_view name = XmlNodeGetName(element);
    writer.WriteText("<").WriteText(name);
    for (const CRV_XmlNodeHandle& attribute : XmlNodeGetAttributes(element))
        writer.WriteAttribute(XmlNodeGetName(attribute), XmlNodeGetValue(attribute));
    const CRV_XmlNodeList children = XmlNodeGetChildren(element);
    if (children.begin() == children.end()) {
        writer.WriteText(" />\n");
        return;
    }
    writer.WriteText(" >\n");
    WriteChildren(writer, element);
    writer.WriteText("</").WriteText(name).WriteText(">\n");
}

void WriteChildren(CRV_XmlWriter& writer, const CRV_XmlNodeHandle& element) {
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) WriteElement(writer, child);
}

}  // namespace

std::string XmlElementToText(const CRV_XmlNodeHandle& element) {
    CRV_XmlWriterMemory writer;
    writer.OpenBuffer({.write_header = false});
    WriteElement(writer, element);
    return writer.Text();
}
