#pragma once

#include <string_view>
#include <unordered_set>

#include "document/project/project_xml_context.h"

class CRV_VexoLayer;
class CRV_VexoObject;
class CRV_VexoPage;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;

void PageWriteXml(const CRV_VexoPage& page, CRV_XmlWriter& writer,
                  CRV_VexoProjectXmlContext& context);
// The element up to the layers, and what ends it behind them.
void PageWriteStartXml(const CRV_VexoPage& page, CRV_XmlWriter& writer);
inline constexpr std::string_view kPageEnd = "</layers>\n</page>\n";
// The current layout, and the one whose layers don't tell their kind.
[[nodiscard]] bool PageReadXml(CRV_VexoPage& page, const CRV_XmlNodeHandle& element,
                               CRV_VexoProjectXmlContext& context);
// The layout of "vexo_data".
[[nodiscard]] bool PageReadXmlV1(CRV_VexoPage& page, const CRV_XmlNodeHandle& element);

// The ids that a document uses already. One record serves a whole reading.
struct DocumentIds {
    std::unordered_set<int> pages, layers, objects;
};
// Tells which ids the page uses.
void PageCollectIds(const CRV_VexoPage& page, DocumentIds& ids);
// Gives new ids to whatever on the page has one that is taken or no good, notes them all, and
// raises the counters above them. Call it once the page is read and linked.
void PageMakeIdsUnique(CRV_VexoPage& page, DocumentIds& ids);
// Gives everything new ids: for pages that come from another project.
void PageRenewIds(CRV_VexoPage& page);
