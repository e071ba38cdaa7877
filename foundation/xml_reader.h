#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/xml_tree.h"

// An element of a loaded XML text, or one of its attributes, or nothing. Cheap to copy; lives only
// as long as the reader it comes from.
class CRV_XmlNodeHandle {
public:
    CRV_XmlNodeHandle() = default;
    CRV_XmlNodeHandle(const CRV_XmlTree* tree, CRV_XmlTree::Element element,
                      std::uint32_t attribute = kNoAttribute)
        : tree_(element == CRV_XmlTree::kNone ? nullptr : tree),
          element_(element),
          attribute_(attribute) {}

    // False for nothing: an attribute that the element lacks, the child of an empty element.
    explicit operator bool() const { return tree_ != nullptr; }
    friend bool operator==(const CRV_XmlNodeHandle&, const CRV_XmlNodeHandle&) = default;

private:
    friend class CRV_XmlNodeList;
    friend class CRV_XmlAttributeList;
    friend std::string_view XmlNodeGetName(const CRV_XmlNodeHandle& node);
    friend std::string_view XmlNodeGetValue(const CRV_XmlNodeHandle& attribute);
    friend CRV_XmlNodeHandle XmlAttributesFind(const CRV_XmlNodeHandle& element,
                                               std::string_view name);
    static constexpr std::uint32_t kNoAttribute = 0xFFFFFFFF;

    const CRV_XmlTree* tree_ = nullptr;
    CRV_XmlTree::Element element_ = CRV_XmlTree::kNone;
    std::uint32_t attribute_ = kNoAttribute;
};

// The child elements of an element, for a range-based loop.
class CRV_XmlNodeList {
public:
    explicit CRV_XmlNodeList(const CRV_XmlNodeHandle& element) : element_(element) {}

    class Iterator {
    public:
        explicit Iterator(const CRV_XmlNodeHandle& node) : node_(node) {}
        const CRV_XmlNodeHandle& operator*() const { return node_; }
        Iterator& operator++() {
            node_ = Next(node_);
            return *this;
        }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        CRV_XmlNodeHandle node_;
    };

    [[nodiscard]] Iterator begin() const { return Iterator(First(element_)); }
    [[nodiscard]] Iterator end() const { return Iterator({}); }

private:
    static CRV_XmlNodeHandle First(const CRV_XmlNodeHandle& element);
    static CRV_XmlNodeHandle Next(const CRV_XmlNodeHandle& element);

    CRV_XmlNodeHandle element_;
};

// The attributes of an element in the order of the text, for a range-based loop.
class CRV_XmlAttributeList {
public:
    explicit CRV_XmlAttributeList(const CRV_XmlNodeHandle& element) : element_(element) {}

    class Iterator {
    public:
        Iterator(const CRV_XmlNodeHandle& element, std::uint32_t index)
            : element_(element), index_(index) {}
        CRV_XmlNodeHandle operator*() const { return {element_.tree_, element_.element_, index_}; }
        Iterator& operator++() {
            ++index_;
            return *this;
        }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        CRV_XmlNodeHandle element_;
        std::uint32_t index_;
    };

    [[nodiscard]] Iterator begin() const { return {element_, 0}; }
    [[nodiscard]] Iterator end() const {
        return {element_, element_ ? element_.tree_->AttributeCount(element_.element_) : 0};
    }

private:
    CRV_XmlNodeHandle element_;
};

// A loaded XML text. The usual way to read a record:
//     for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
//         if (XmlNodeGetName(child) == "pen") XmlReadAttribute(child, "width", pen.width);
//     }
class CRV_XmlReader {
public:
    // False for a missing file and for one that isn't XML.
    [[nodiscard]] bool LoadFromFile(const std::string& path);
    [[nodiscard]] bool LoadFromText(std::string_view text);

    // The outermost element: in most files of the program the element "xml" around the data.
    [[nodiscard]] CRV_XmlNodeHandle GetFirstChild() const { return {&tree_, tree_.Root()}; }
    // Empty when loaded from a text.
    [[nodiscard]] const std::string& Path() const { return path_; }

private:
    CRV_XmlTree tree_;
    std::string path_;
};

[[nodiscard]] inline CRV_XmlNodeList XmlNodeGetChildren(const CRV_XmlNodeHandle& element) {
    return CRV_XmlNodeList(element);
}
// The first child element of exactly that name, or nothing.
[[nodiscard]] CRV_XmlNodeHandle XmlNodeFindChild(const CRV_XmlNodeHandle& element,
                                                 std::string_view name);
[[nodiscard]] inline CRV_XmlAttributeList XmlNodeGetAttributes(const CRV_XmlNodeHandle& element) {
    return CRV_XmlAttributeList(element);
}
[[nodiscard]] CRV_XmlNodeHandle XmlAttributesFind(const CRV_XmlNodeHandle& element,
                                                  std::string_view name);

// Of an element or an attribute. Texts live as long as the reader.
[[nodiscard]] std::string_view XmlNodeGetName(const CRV_XmlNodeHandle& node);

// The value of an attribute; of a missing one it is "", 0, false, or the given default.
[[nodiscard]] std::string_view XmlNodeGetValue(const CRV_XmlNodeHandle& attribute);
[[nodiscard]] std::string XmlNodeGetValueStd(const CRV_XmlNodeHandle& attribute);
[[nodiscard]] std::int32_t XmlNodeGetInt(const CRV_XmlNodeHandle& attribute);
// Also hexadecimal with "0x" and octal with a leading 0.
[[nodiscard]] std::uint32_t XmlNodeGetUInt(const CRV_XmlNodeHandle& attribute);
// A number beyond kLargestStoredNumber counts as missing.
[[nodiscard]] double XmlNodeGetDouble(const CRV_XmlNodeHandle& attribute, double missing = 0);
// True only for the word "true" in any letter case.
[[nodiscard]] bool XmlNodeGetBool(const CRV_XmlNodeHandle& attribute);
// None when the attribute is missing or holds no Base64 text.
[[nodiscard]] std::optional<std::vector<std::uint8_t>> XmlNodeGetBase64(
    const CRV_XmlNodeHandle& attribute);

// Reads a field of a record; false, and no change, when the element lacks the attribute.
bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, std::string& value);
bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, std::int32_t& value);
bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name,
                      std::uint32_t& value);
bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, double& value);
bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, bool& value);
