#include <algorithm>
#include <charconv>
#include <string>

#include "document/object/object.h"
#include "foundation/number_text.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

// Outlines make up nearly all of a large project, so they are read and written by a way of their
// own that takes each point in one go.

namespace {

constexpr std::string_view kNodeKinds[] = {"l", "c", "co"};
constexpr std::string_view kSmoothness[] = {"c", "p", "s", "y"};
constexpr std::string_view kSubPathKinds[] = {"u", "e", "i"};

void AppendAttribute(std::string& text, std::string_view name, double value) {
    text.append(name);
    AppendDouble(text, value);
}

void AppendIndex(std::string& text, std::size_t index) {
    char digits[24];
    const auto end = std::to_chars(digits, digits + sizeof digits, index).ptr;
    text.append(digits, end);
}

// Puts the pieces of a line one after the other into a buffer that surely holds them.
class PointLine {
public:
    PointLine& operator<<(std::string_view piece) {
        end_ = std::copy(piece.begin(), piece.end(), end_);
        return *this;
    }
    PointLine& operator<<(double value) {
        end_ = WriteDouble(end_, value);
        return *this;
    }
    PointLine& operator<<(std::size_t value) {
        end_ = std::to_chars(end_, std::end(line_), value).ptr;
        return *this;
    }
    [[nodiscard]] std::string_view Text() const { return {line_, end_}; }

private:
    char line_[160];
    char* end_ = line_;
};

void AppendPoint(std::string& text, std::size_t number, const CRV_VexoPathNode& node) {
    PointLine line;
    line << "<pt i=\"" << number << "\" x=\"" << node.source_x << "\" y=\"" << node.source_y
         << "\" t=\"" << kNodeKinds[static_cast<int>(node.kind)] << "\" a=\""
         << kSmoothness[static_cast<int>(node.smoothness)] << "\" />\n";
    text.append(line.Text());
}

void AppendPath(std::string& text, std::size_t number, const CRV_VexoSubPath& sub_path) {
    const CRV_Bounds bounds = SubPathSourceBounds(sub_path);
    text.append("<path i=\"");
    AppendIndex(text, number);
    text.append("\" t=\"").append(kSubPathKinds[static_cast<int>(sub_path.kind)]);
    AppendAttribute(text, "\" xmin=\"", bounds.min_x);
    AppendAttribute(text, "\" xmax=\"", bounds.max_x);
    AppendAttribute(text, "\" ymin=\"", bounds.min_y);
    AppendAttribute(text, "\" ymax=\"", bounds.max_y);
    text.append("\" >\n");
    for (std::size_t i = 0; i < sub_path.nodes.size(); ++i)
        AppendPoint(text, i + 1, sub_path.nodes[i]);
    text.append("</path>\n");
}

NodeKind NodeKindOf(std::string_view word) {
    if (word == "c") return NodeKind::CurveEnd;
    return word == "co" ? NodeKind::Control : NodeKind::Line;
}

NodeSmoothness SmoothnessOf(std::string_view word) {
    if (word == "c") return NodeSmoothness::Corner;
    if (word == "s") return NodeSmoothness::Smooth;
    return word == "y" ? NodeSmoothness::Symmetric : NodeSmoothness::Cusp;
}

CRV_VexoPathNode ReadPoint(const CRV_XmlNodeHandle& element) {
    CRV_VexoPathNode node;
    for (const CRV_XmlNodeHandle& attribute : XmlNodeGetAttributes(element)) {
        const std::string_view name = XmlNodeGetName(attribute);
        if (name.size() != 1) continue;
        switch (name[0]) {
            case 'x':
                node.source_x = XmlNodeGetDouble(attribute);
                break;
            case 'y':
                node.source_y = XmlNodeGetDouble(attribute);
                break;
            case 't':
                node.kind = NodeKindOf(XmlNodeGetValue(attribute));
                break;
            case 'a':
                node.smoothness = SmoothnessOf(XmlNodeGetValue(attribute));
                break;
        }
    }
    node.x = node.source_x;
    node.y = node.source_y;
    return node;
}

// The handles beside a corner can't be picked.
void DisableCornerHandles(CRV_VexoSubPath& sub_path) {
    std::vector<CRV_VexoPathNode>& nodes = sub_path.nodes;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (nodes[i].IsControl() || nodes[i].smoothness != NodeSmoothness::Corner) continue;
        if (i > 0 && nodes[i - 1].IsControl()) nodes[i - 1].handle_enabled = false;
        if (i + 1 < nodes.size() && nodes[i + 1].IsControl()) nodes[i + 1].handle_enabled = false;
    }
}

void ReadPath(CRV_VexoSubPath& sub_path, const CRV_XmlNodeHandle& element,
              std::vector<CRV_VexoPathNode>& nodes) {
    const std::string_view kind = XmlNodeGetValue(XmlAttributesFind(element, "t"));
    if (kind == "e") sub_path.kind = SubPathKind::Exterior;
    if (kind == "i") sub_path.kind = SubPathKind::Interior;

    // Collected first, since an outline shouldn't hold more room than it needs.
    nodes.clear();
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element))
        if (XmlNodeGetName(child) == "pt") nodes.push_back(ReadPoint(child));
    sub_path.nodes.assign(nodes.begin(), nodes.end());
    DisableCornerHandles(sub_path);
    SubPathUpdateClosed(sub_path);
}

}  // namespace

void CRV_VexoObject::WriteOutlinesXml(CRV_XmlWriter& writer) const {
    writer.WriteText("<outlines").WriteAttribute("emw", em_width).WriteAttribute("emh", em_height);
    writer.WriteText(" >\n");
    std::string text;
    for (std::size_t i = 0; i < sub_paths.size(); ++i) {
        text.clear();
        AppendPath(text, i + 1, *sub_paths[i]);
        writer.WriteText(text);
    }
    writer.WriteText("</outlines>\n");
}

void CRV_VexoObject::ReadOutlinesXml(const CRV_XmlNodeHandle& element) {
    bounds = EmptyBounds;
    pen.sub_path = nullptr;
    pen.last_node = -1;
    pen.pending_start = false;
    XmlReadAttribute(element, "emw", em_width);
    XmlReadAttribute(element, "emh", em_height);
    std::vector<CRV_VexoPathNode> nodes;
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) != "path") continue;
        auto sub_path = std::make_unique<CRV_VexoSubPath>();
        ReadPath(*sub_path, child, nodes);
        // Damaged files may hold lines of nothing but handles.
        if (std::ranges::all_of(sub_path->nodes, &CRV_VexoPathNode::IsControl)) continue;
        for (const CRV_VexoPathNode& node : sub_path->nodes) ExtendBounds(node.x, node.y);
        sub_paths.push_back(std::move(sub_path));
    }
}
