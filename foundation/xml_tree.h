#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The elements of an XML text with their attributes, in the order of the text. Elements are known
// by their number, which stays the same while the tree lives. Names and values lie in one block of
// text, so that large projects are read fast and take little room.
class CRV_XmlTree {
public:
    using Element = std::uint32_t;
    static constexpr Element kNone = 0xFFFFFFFF;
    // Elements nested deeper than this are refused, so that readers may recurse.
    static constexpr int kMaxDepth = 1000;

    struct Attribute {
        std::uint32_t name;
        std::uint32_t value;
    };

    enum class Content {
        Elements,   // texts between the elements are skipped
        Texts,      // these too
        Everything  // as it was written, to be printed again
    };

    // False, and an empty tree, for a text that is not XML.
    [[nodiscard]] bool Parse(std::string_view text, Content content = Content::Elements);
    // The elements of a file, which needn't fit into memory a second time.
    [[nodiscard]] bool ParseFile(const std::string& path);
    // Elements and texts as far as the text can be read; false when that is not even the root.
    [[nodiscard]] bool ParseBeginning(std::string_view text);
    // Whether that was all of the root.
    [[nodiscard]] bool IsWhole() const { return root_ends_; }

    // Numbers below this one, in the order of the text, with the pieces of text among them.
    [[nodiscard]] Element Count() const { return static_cast<Element>(nodes_.size()); }
    [[nodiscard]] Element Root() const { return nodes_.empty() ? kNone : 0; }
    [[nodiscard]] Element FirstChild(Element element) const {
        return SkipText(nodes_[element].first_child);
    }
    [[nodiscard]] Element NextSibling(Element element) const {
        return SkipText(nodes_[element].next);
    }
    // Empty for a piece of text.
    [[nodiscard]] std::string_view Name(Element element) const {
        return TextAt(nodes_[element].name);
    }

    // The texts that stand directly in the element.
    [[nodiscard]] std::string TextIn(Element element) const;

    [[nodiscard]] std::uint32_t AttributeCount(Element element) const {
        return nodes_[element].attribute_count;
    }
    [[nodiscard]] std::string_view AttributeName(Element element, std::uint32_t index) const {
        return TextAt(attributes_[nodes_[element].first_attribute + index].name);
    }
    // Ends with a NUL.
    [[nodiscard]] std::string_view AttributeValue(Element element, std::uint32_t index) const {
        return TextAt(attributes_[nodes_[element].first_attribute + index].value);
    }
    // The attribute's index; AttributeCount when there is none of that name.
    [[nodiscard]] std::uint32_t FindAttribute(Element element, std::string_view name) const;

    // The first child element of exactly that name.
    [[nodiscard]] Element FindChild(Element element, std::string_view name) const;
    // Adds an empty element behind the last child.
    Element AddChild(Element element, std::string_view name);
    // Replaces the value of an attribute, or adds the attribute.
    void SetAttribute(Element element, std::string_view name, std::string_view value);
    // Takes a child with all that it holds out of the tree.
    void RemoveChild(Element element, Element child);

    // The whole text again, three blanks of indentation for each level. Where texts stand between
    // elements no white space is added, since it could show.
    [[nodiscard]] std::string Print() const;

private:
    friend class XmlTreeBuilder;
    friend class XmlTreePrinter;

    struct Node {
        std::uint32_t name = 0;             // 0 for a piece of text
        std::uint32_t first_attribute = 0;  // the text itself for a piece of text
        std::uint32_t attribute_count = 0;
        Element first_child = kNone;
        Element last_child = kNone;
        Element next = kNone;
    };

    // The place of a long text is its number, marked as such.
    static constexpr std::uint32_t kLongMark = 0x80000000;

    [[nodiscard]] std::string_view TextAt(std::uint32_t place) const {
        if ((place & kLongMark) != 0) return long_texts_[place & ~kLongMark];
        return text_.data() + place;
    }
    [[nodiscard]] Element SkipText(Element element) const {
        while (element != kNone && nodes_[element].name == 0) element = nodes_[element].next;
        return element;
    }
    [[nodiscard]] bool ParseConverted(std::string_view text, const std::string& encoding,
                                      Content content);
    void Reserve(std::size_t length);
    bool Finish(bool whole);
    std::uint32_t AddText(std::string_view text);
    Element AddNode(Element parent, const Node& node);
    void Clear();

    std::string text_;
    std::vector<std::string> long_texts_;  // pictures, and what `text_` has no room for
    std::vector<Node> nodes_;
    std::vector<Attribute> attributes_;
    Element parsed_count_ = 0;  // elements from here on were added later
    bool root_ends_ = false;
    bool has_encoding_ = false;
    int standalone_ = -1;
};

// A tree from a file, with the texts between the elements, and back into one.
[[nodiscard]] bool XmlTreeLoadFile(CRV_XmlTree& tree, const std::string& path);
[[nodiscard]] bool XmlTreePrintDocument(const CRV_XmlTree& tree, const std::string& path);
