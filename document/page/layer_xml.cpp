#include "document/page/layer_xml.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "document/object/group.h"
#include "document/object/object_makers.h"
#include "document/page/page.h"
#include "document/project/project_xml_context.h"
#include "document/project/xml_words.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

using namespace std::string_view_literals;

constexpr std::array kStypes{"folder"sv, "group"sv, "text"sv, "text_path"sv, "shape"sv};

}  // namespace

// ---- writing

void LayerWriteStartXml(const CRV_VexoLayer& layer, CRV_XmlWriter& writer,
                        CRV_VexoProjectXmlContext& context) {
    writer.WriteText(layer.folder ? "<layer_folder " : "<layer ");
    writer.WriteAttribute("id", layer.id);
    writer.WriteAttribute("stype", WordOf(kStypes, layer.stype));
    writer.WriteAttribute("name", layer.name);
    writer.WriteAttribute("color", layer.color);
    writer.WriteAttribute("selected",
                          layer.IsSelected() && !(context.mode & ProjectXmlWriteMode::LayerTexts));
    writer.WriteAttribute("visible", layer.visible);
    writer.WriteAttribute("locked", layer.locked);
    writer.WriteAttribute("expanded", layer.expanded);
    writer.WriteText(" >\n<objects>\n");
    for (const auto& object : layer.Objects()) object->WriteXml(writer, context);
    writer.WriteText("</objects>\n<layers>\n");
}

void LayerWriteXml(const CRV_VexoLayer& layer, CRV_XmlWriter& writer,
                   CRV_VexoProjectXmlContext& context) {
    LayerWriteStartXml(layer, writer, context);
    for (const auto& child : layer.children) LayerWriteXml(*child, writer, context);
    writer.WriteText(layer.folder ? kLayerFolderEnd : "</layers>\n</layer>\n");
}

// ---- reading layers

namespace {

// False when the element doesn't tell the kind of the layer.
bool ReadAttributes(const CRV_XmlNodeHandle& element, CRV_VexoLayer& layer,
                    CRV_VexoProjectXmlContext& context) {
    if (XmlReadAttribute(element, "id", layer.id) && layer.id == context.current_layer_id) {
        context.current_layer = &layer;
    }
    XmlReadAttribute(element, "name", layer.name);
    XmlReadColor(element, "color", layer.color);
    context.layer_color = layer.color;
    XmlReadAttribute(element, "visible", layer.visible);
    XmlReadAttribute(element, "locked", layer.locked);
    XmlReadAttribute(element, "expanded", layer.expanded);

    XmlReadWord(element, "stype", kStypes, layer.stype);
    return static_cast<bool>(XmlAttributesFind(element, "stype"));
}

CRV_VexoLayer& AppendRow(CRV_VexoPage& page, CRV_VexoLayer* folder,
                         std::unique_ptr<CRV_VexoLayer> layer) {
    layer->parent = folder;
    layer->SetPage(&page);
    return (folder ? folder->children : page.layers).Insert(std::move(layer), nullptr);
}

void ReadObjects(const CRV_XmlNodeHandle& element, CRV_VexoLayer& layer,
                 CRV_VexoProjectXmlContext& context) {
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        layer.AddObject(ReadObjectFromXml(child, context));
    }
}

// Layers of the earlier layout were folders or layers, whatever they held.
LayerStype StypeByContent(const CRV_VexoLayer& layer) {
    for (const auto& object : layer.Objects()) {
        if (!IsPlainGroup(*object)) continue;
        return object->perm_group ? LayerStype::TextPath : LayerStype::Group;
    }
    return layer.folder && layer.Objects().empty() ? LayerStype::Folder : LayerStype::Shape;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> ReadObjectFromXml(const CRV_XmlNodeHandle& element,
                                                  CRV_VexoProjectXmlContext& context) {
    std::unique_ptr<CRV_VexoObject> object = MakeObjectForElement(XmlNodeGetName(element));
    object->appearance.fill_color = object->appearance.stroke_color = context.layer_color;
    if (!object->ReadXml(element, context)) return nullptr;
    ProjectXmlContextResolveObject(context, object.get());
    return object;
}

void ReadLayersFromXml(const CRV_XmlNodeHandle& element, CRV_VexoPage& page, CRV_VexoLayer* folder,
                       CRV_VexoProjectXmlContext& context) {
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        const std::string_view name = XmlNodeGetName(child);
        if (name != "layer" && name != "layer_folder") continue;
        CRV_VexoLayer& layer =
            AppendRow(page, folder, std::make_unique<CRV_VexoLayer>(page, name == "layer_folder"));
        const bool tells_kind = ReadAttributes(child, layer, context);
        if (tells_kind) context.earlier_format = false;
        for (const CRV_XmlNodeHandle& part : XmlNodeGetChildren(child)) {
            if (XmlNodeGetName(part) == "objects") ReadObjects(part, layer, context);
            if (XmlNodeGetName(part) == "layers") ReadLayersFromXml(part, page, &layer, context);
        }
        if (!tells_kind) layer.stype = StypeByContent(layer);
    }
}

void ReadLayersFromXmlV1(const CRV_XmlNodeHandle& element, CRV_VexoPage& page,
                         CRV_VexoLayer* folder, CRV_VexoProjectXmlContext& context) {
    const auto read_parts = [&](const CRV_XmlNodeHandle& row, CRV_VexoLayer& old,
                                CRV_VexoLayer* target) {
        for (const CRV_XmlNodeHandle& part : XmlNodeGetChildren(row)) {
            if (XmlNodeGetName(part) == "layers") {
                ReadLayersFromXmlV1(part, page, target, context);
            } else if (XmlNodeGetName(part) == "objects") {
                for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(part)) {
                    auto object = ReadObjectFromXml(child, context);
                    if (!object) continue;
                    CRV_VexoLayer& layer = AppendRow(page, target, MakeLayerFor(page, *object));
                    layer.AddObject(std::move(object));
                    layer.SetColor(old.color);
                    LayerSetName(layer, old.name);
                    if (!old.visible) layer.SetVisible(false);
                    if (old.locked) layer.SetLocked(true);
                }
            }
        }
    };
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) == "layer_folder") {
            CRV_VexoLayer& layer = AppendRow(
                page, folder, std::make_unique<CRV_VexoLayer>(page, true, LayerStype::Folder));
            ReadAttributes(child, layer, context);
            layer.stype = LayerStype::Folder;
            read_parts(child, layer, &layer);
        } else if (XmlNodeGetName(child) == "layer") {
            CRV_VexoLayer old(page, false, LayerStype::Shape);
            ReadAttributes(child, old, context);
            if (context.current_layer == &old) context.current_layer = nullptr;
            read_parts(child, old, folder);
        }
    }
}

// ---- members of groups

namespace {

void CollectGroups(const CRV_VexoLayerList& layers, std::vector<CRV_VexoObjectGroup*>& groups) {
    for (const auto& layer : layers) {
        for (const auto& object : layer->Objects()) {
            if (!IsPlainGroup(*object)) continue;
            if (auto* group = dynamic_cast<CRV_VexoObjectGroup*>(object.get())) {
                groups.push_back(group);
            }
        }
        CollectGroups(layer->children, groups);
    }
}

// What lies below the layer of a group belongs to it.
void LinkByLayers(const CRV_VexoLayerList& layers, CRV_VexoObjectGroup* around) {
    for (const auto& layer : layers) {
        CRV_VexoObjectGroup* inner = layer->IsPlainFolder() ? around : nullptr;
        for (const auto& object : layer->Objects()) {
            if (around) around->ListChild(object.get());
            if (!inner && IsPlainGroup(*object)) {
                inner = dynamic_cast<CRV_VexoObjectGroup*>(object.get());
            }
        }
        LinkByLayers(layer->children, inner);
    }
}

int GroupDepth(const CRV_VexoObject& object) {
    int depth = 0;
    for (const CRV_VexoObject* group = object.parent; group; group = group->parent) {
        if (++depth > MostLayersDeep) break;
    }
    return depth;
}

bool LiesBelow(const CRV_VexoObject& member, const CRV_VexoObject& group) {
    return member.layer->IsDescendantOf(*group.layer);
}

// Puts the layers of the members below that of the group, which takes the place of the first.
void GatherLayers(CRV_VexoPage& page, CRV_VexoObjectGroup& group) {
    for (CRV_VexoObject* member : group.children) {
        if (!IsPlainGroup(*member)) continue;
        if (auto* inner = dynamic_cast<CRV_VexoObjectGroup*>(member)) GatherLayers(page, *inner);
    }
    const bool all_below =
        std::all_of(group.children.begin(), group.children.end(),
                    [&](const CRV_VexoObject* member) { return LiesBelow(*member, group); });
    if (all_below) return;

    if (!LiesBelow(*group.children.front(), group)) {
        CRV_VexoLayer& old = *group.layer;
        const bool alone = old.Objects().size() == 1;
        std::unique_ptr<CRV_VexoLayer> own = alone ? old.Detach() : MakeLayerApart(group);
        const CRV_VexoLayer& first = *group.children.front()->layer;
        own->parent = first.parent;
        own->SetPage(&page);
        CRV_VexoLayerList& layers = first.parent ? first.parent->children : page.layers;
        CRV_VexoLayer& placed = layers.Insert(std::move(own), layers.After(first));
        if (!alone) placed.AddObject(old.TakeObject(group));
    }
    CRV_VexoLayer& layer = *group.layer;
    layer.folder = true;
    layer.stype = group.perm_group ? LayerStype::TextPath : LayerStype::Group;
    for (CRV_VexoObject* member : group.children) {
        if (!LiesBelow(*member, group)) layer.InsertChild(LayerTakeWithObject(*member));
    }
}

// Leaves the group where it is, without the one around it.
void Unlink(CRV_VexoObject& group) {
    CRV_VexoChildList& members = group.parent->children;
    members.Remove(members.IndexOf(&group));
    group.SetParent(nullptr);
}

}  // namespace

void PageLinkGroups(CRV_VexoPage& page, const CRV_VexoLayerList& layers) {
    LinkByLayers(layers, nullptr);
    std::vector<CRV_VexoObjectGroup*> groups;
    CollectGroups(layers, groups);
    for (CRV_VexoObjectGroup* group : groups) {
        if (GroupDepth(*group) < MostLayersDeep) group->AddChildrenFrom(page);
        group->child_ids.clear();
    }
    for (CRV_VexoObjectGroup* group : groups) {
        if (GroupDepth(*group) >= MostLayersDeep) Unlink(*group);
    }
    for (CRV_VexoObjectGroup* group : groups) {
        if (!group->parent) GatherLayers(page, *group);
    }
    for (CRV_VexoObjectGroup* group : groups) group->FinishLinking();
    for (CRV_VexoObjectGroup* group : groups) {
        if (!group->parent) group->UpdateGeometry();
    }
}
