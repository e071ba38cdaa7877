#include <array>

#include "document/project/xml_words.h"
#include "foundation/xml_writer.h"
#include "objects/text/text.h"

bool CRV_VexoObjectGroupText::ReadXml(const CRV_XmlNodeHandle& element,
                                      CRV_VexoProjectXmlContext& context) {
    ReadAttributesXml(element, context);
    // Stones and shadows of the letters are built for the size that they have on the mat.
    ReadTransformXml(XmlNodeFindChild(element, "transform"));
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const std::string_view child_name = XmlNodeGetName(child);
        if (child_name == "rhinestone") ReadRhinestoneXml(child);
        if (child_name == "lattice") ReadLatticeXml(child);
    }
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) != "glyph") continue;
        auto letter = std::make_unique<CRV_VexoObjectGlyph>();
        letter->SetParent(this);
        letter->ReadXml(child, context);
        letter->weld = weld;  // older versions stored it without, when it was typed later
        children.Append(std::move(letter));
    }
    KeepLetters();
    SetCursor(CountLetters());
    UpdateGeometry();
    return !children.empty();
}

bool CRV_VexoObjectGroupText::WriteXml(CRV_XmlWriter& writer,
                                       CRV_VexoProjectXmlContext& context) const {
    constexpr std::array<std::string_view, 3> kElements{"group_text", "group_text_vert",
                                                        "group_text_path"};
    const std::string_view element = WordOf(kElements, subtype_);
    writer.WriteText("<").WriteText(element).WriteText(" ");
    WriteAttributesXml(writer);
    writer.WriteText("\" >\n");
    WriteTransformXml(writer);
    WriteRhinestoneXml(writer);
    WriteLatticeXml(writer);
    for (const CRV_VexoObject* const letter : children) letter->WriteXml(writer, context);
    writer.WriteText("</").WriteText(element).WriteText(">\n");
    return true;
}
