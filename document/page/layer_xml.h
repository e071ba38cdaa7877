#pragma once

#include <memory>
#include <string_view>

class CRV_VexoLayer;
class CRV_VexoLayerList;
class CRV_VexoObject;
class CRV_VexoPage;
class CRV_VexoProjectXmlContext;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;

// One "layer" or "layer_folder" element with all that lies in the layer.
void LayerWriteXml(const CRV_VexoLayer& node, CRV_XmlWriter& writer,
                   CRV_VexoProjectXmlContext& context);
// The element up to the layers that lie in this one, and what ends it behind those of a folder.
void LayerWriteStartXml(const CRV_VexoLayer& layer, CRV_XmlWriter& writer,
                        CRV_VexoProjectXmlContext& context);
inline constexpr std::string_view kLayerFolderEnd = "</layers>\n</layer_folder>\n";

// Reads the layers of a "layers" element into the folder, or without one to the front of the page.
// Groups come without their members.
void ReadLayersFromXml(const CRV_XmlNodeHandle& element, CRV_VexoPage& page, CRV_VexoLayer* folder,
                       CRV_VexoProjectXmlContext& context);
// The same in the layout of "vexo_data", where a layer holds many objects: each gets a layer of its
// own, with the name and colour of the old one.
void ReadLayersFromXmlV1(const CRV_XmlNodeHandle& element, CRV_VexoPage& page,
                         CRV_VexoLayer* folder, CRV_VexoProjectXmlContext& context);

// The object that an element of a layer stands for; none when it can't be read.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ReadObjectFromXml(const CRV_XmlNodeHandle& element,
                                                                CRV_VexoProjectXmlContext& context);

// Gives the groups in layers that were just read their members: the objects in the layers below,
// and those that the file lists by their ids, whose layers move there.
void PageLinkGroups(CRV_VexoPage& page, const CRV_VexoLayerList& rows);
