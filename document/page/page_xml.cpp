#include "document/page/page_xml.h"

#include <algorithm>

#include "document/object/group.h"
#include "document/page/layer_xml.h"
#include "document/page/page.h"
#include "document/project/xml_words.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

void PageWriteStartXml(const CRV_VexoPage& page, CRV_XmlWriter& writer) {
    writer.WriteText("<page");
    writer.WriteAttribute("id", page.id);
    writer.WriteAttribute("name", page.name);
    writer.WriteAttribute("color", page.color);
    writer.WriteText(" >\n<selection>");
    for (const CRV_VexoObject* object : page.selection.Objects()) {
        writer.WriteText("<select id=\"").WriteInt(object->id).WriteText("\" />\n");
    }
    writer.WriteText("</selection><layers ");
    if (page.current_layer) {
        writer.WriteText("current=\"").WriteInt(page.current_layer->id).WriteText("\"");
    }
    writer.WriteText(" >\n");
}

void PageWriteXml(const CRV_VexoPage& page, CRV_XmlWriter& writer,
                  CRV_VexoProjectXmlContext& context) {
    PageWriteStartXml(page, writer);
    for (const auto& layer : page.layers) LayerWriteXml(*layer, writer, context);
    writer.WriteText(kPageEnd);
}

namespace {

void ReadAttributes(CRV_VexoPage& page, const CRV_XmlNodeHandle& element) {
    XmlReadAttribute(element, "id", page.id);
    XmlReadAttribute(element, "name", page.name);
    XmlReadColor(element, "color", page.color);
}

void ReadSelection(const CRV_XmlNodeHandle& element, CRV_VexoProjectXmlContext& context) {
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) != "select") continue;
        ProjectXmlContextAddSelectedId(context, XmlNodeGetInt(XmlAttributesFind(child, "id")));
    }
}

}  // namespace

bool PageReadXml(CRV_VexoPage& page, const CRV_XmlNodeHandle& element,
                 CRV_VexoProjectXmlContext& context) {
    const UncountedEdits reading;
    ReadAttributes(page, element);
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) == "selection") {
            ReadSelection(child, context);
        } else if (XmlNodeGetName(child) == "layers") {
            constexpr int none = -1;
            context.current_layer_id = none;
            XmlReadAttribute(child, "current", context.current_layer_id);
            ReadLayersFromXml(child, page, nullptr, context);
        }
    }
    PageLinkGroups(page, page.layers);
    PageMakeLayerCurrent(page, context.current_layer);
    for (const auto& layer : page.layers) layer->RebuildDecorations();
    ProjectXmlContextApplySelection(context, page.selection);
    return true;
}

bool PageReadXmlV1(CRV_VexoPage& page, const CRV_XmlNodeHandle& element) {
    const UncountedEdits reading;
    CRV_VexoProjectXmlContext context;
    ReadAttributes(page, element);
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) == "layers") ReadLayersFromXmlV1(child, page, nullptr, context);
    }
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) != "groups") continue;
        for (const CRV_XmlNodeHandle& group : XmlNodeGetChildren(child)) {
            auto object = ReadObjectFromXml(group, context);
            if (!object) continue;
            CRV_VexoLayer* layer = PageAddObject(page, std::move(object));
            if (layer) LayerSetName(*layer, "<Group>");
        }
    }
    PageLinkGroups(page, page.layers);
    PagePruneEmptyGroups(page);
    PageMakeLayerCurrent(page, nullptr);
    for (const auto& layer : page.layers) layer->RebuildDecorations();
    return true;
}

// ---- ids

namespace {

// Beyond it the counters would run over.
constexpr int kLargestStoredId = 1'000'000'000;

bool IsGoodId(int id) {
    return id > 0 && id <= kLargestStoredId;
}

template <class OnLayer, class OnObject>
void ForEachId(const CRV_VexoLayerList& layers, OnLayer&& on_layer, OnObject&& on_object) {
    for (const auto& layer : layers) {
        on_layer(*layer);
        for (const auto& object : layer->Objects()) {
            on_object(*object);
            if (object->kind != ObjectKind::Text) continue;
            for (CRV_VexoObject* glyph : object->children) on_object(*glyph);
        }
        ForEachId(layer->children, on_layer, on_object);
    }
}

void RaiseCounter(int& counter, int id) {
    if (IsGoodId(id)) counter = std::max(counter, id + 1);
}

void GiveNewId(CRV_VexoPage& page, CRV_VexoObject& object) {
    const bool on_page = object.layer != nullptr;
    if (on_page) page.ObjectLeft(object);
    object.id = NextObjectId++;
    if (on_page) page.ObjectArrived(object);
}

}  // namespace

void PageCollectIds(const CRV_VexoPage& page, DocumentIds& ids) {
    ids.pages.insert(page.id);
    ForEachId(
        page.layers, [&](const CRV_VexoLayer& layer) { ids.layers.insert(layer.id); },
        [&](const CRV_VexoObject& object) { ids.objects.insert(object.id); });
}

void PageMakeIdsUnique(CRV_VexoPage& page, DocumentIds& ids) {
    // No new id may be one that comes later on the page.
    RaiseCounter(PageIdCounter, page.id);
    ForEachId(
        page.layers, [](const CRV_VexoLayer& layer) { RaiseCounter(LayerIdCounter, layer.id); },
        [](const CRV_VexoObject& object) { RaiseCounter(NextObjectId, object.id); });

    if (!IsGoodId(page.id) || !ids.pages.insert(page.id).second) {
        page.id = PageIdCounter++;
        ids.pages.insert(page.id);
    }
    ForEachId(
        page.layers,
        [&](CRV_VexoLayer& layer) {
            if (IsGoodId(layer.id) && ids.layers.insert(layer.id).second) return;
            layer.id = LayerIdCounter++;
            ids.layers.insert(layer.id);
        },
        [&](CRV_VexoObject& object) {
            if (IsGoodId(object.id) && ids.objects.insert(object.id).second) return;
            GiveNewId(page, object);
            ids.objects.insert(object.id);
        });
    // Of several with one id the page knew only one, maybe not the one that kept it.
    ForEachId(
        page.layers, [](CRV_VexoLayer&) {},
        [&](CRV_VexoObject& object) {
            if (object.layer) page.ObjectArrived(object);
        });
}

void PageRenewIds(CRV_VexoPage& page) {
    page.id = PageIdCounter++;
    ForEachId(
        page.layers, [](CRV_VexoLayer& layer) { layer.id = LayerIdCounter++; },
        [&](CRV_VexoObject& object) { GiveNewId(page, object); });
}
