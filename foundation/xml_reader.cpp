#include "foundation/xml_reader.h"

#include <cmath>

#include "foundation/base64.h"
#include "foundation/files.h"
#include "foundation/number_text.h"
#include "platform/system/text_encoding.h"

CRV_XmlNodeHandle CRV_XmlNodeList::First(const CRV_XmlNodeHandle& element) {
    if (!element) return {};
    return {element.tree_, element.tree_->FirstChild(element.element_)};
}

CRV_XmlNodeHandle CRV_XmlNodeList::Next(const CRV_XmlNodeHandle& element) {
    return {element.tree_, element.tree_->NextSibling(element.element_)};
}

bool CRV_XmlReader::LoadFromFile(const std::string& path) {
    path_ = path;
    return tree_.ParseFile(path);
}

bool CRV_XmlReader::LoadFromText(std::string_view text) {
    path_.clear();
    return tree_.Parse(text);
}

CRV_XmlNodeHandle XmlNodeFindChild(const CRV_XmlNodeHandle& element, std::string_view name) {
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(child) == name) return child;
    }
    return {};
}

CRV_XmlNodeHandle XmlAttributesFind(const CRV_XmlNodeHandle& element, std::string_view name) {
    if (!element) return {};
    const std::uint32_t index = element.tree_->FindAttribute(element.element_, name);
    if (index == element.tree_->AttributeCount(element.element_)) return {};
    return {element.tree_, element.element_, index};
}

std::string_view XmlNodeGetName(const CRV_XmlNodeHandle& node) {
    if (!node) return {};
    if (node.attribute_ == CRV_XmlNodeHandle::kNoAttribute) return node.tree_->Name(node.element_);
    return node.tree_->AttributeName(node.element_, node.attribute_);
}

std::string_view XmlNodeGetValue(const CRV_XmlNodeHandle& attribute) {
    if (!attribute || attribute.attribute_ == CRV_XmlNodeHandle::kNoAttribute) return {};
    return attribute.tree_->AttributeValue(attribute.element_, attribute.attribute_);
}

std::string XmlNodeGetValueStd(const CRV_XmlNodeHandle& attribute) {
    return std::string(XmlNodeGetValue(attribute));
}

std::int32_t XmlNodeGetInt(const CRV_XmlNodeHandle& attribute) {
    return TextToInt(XmlNodeGetValue(attribute));
}

std::uint32_t XmlNodeGetUInt(const CRV_XmlNodeHandle& attribute) {
    return TextToUInt(XmlNodeGetValue(attribute));
}

double XmlNodeGetDouble(const CRV_XmlNodeHandle& attribute, double missing) {
    const double value = attribute ? TextToDouble(XmlNodeGetValue(attribute)) : missing;
    return std::fabs(value) <= kLargestStoredNumber ? value : missing;
}

bool XmlNodeGetBool(const CRV_XmlNodeHandle& attribute) {
    const std::string_view value = XmlNodeGetValue(attribute);
    return value.size() == 4 && CompareIgnoringCase(value, "true") == 0;
}

std::optional<std::vector<std::uint8_t>> XmlNodeGetBase64(const CRV_XmlNodeHandle& attribute) {
    if (!attribute) return std::nullopt;
    const std::string_view value = XmlNodeGetValue(attribute);
    std::vector<std::uint8_t> bytes = Base64Decode(value);
    if (bytes.empty() && !value.empty()) return std::nullopt;
    return bytes;
}

namespace {

template <class Value, class Getter>
bool Read(const CRV_XmlNodeHandle& element, std::string_view name, Value& value, Getter get) {
    const CRV_XmlNodeHandle attribute = XmlAttributesFind(element, name);
    if (!attribute) return false;
    value = get(attribute);
    return true;
}

}  // namespace

bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, std::string& value) {
    return Read(element, name, value, XmlNodeGetValue);
}

bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name,
                      std::int32_t& value) {
    return Read(element, name, value, XmlNodeGetInt);
}

bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name,
                      std::uint32_t& value) {
    return Read(element, name, value, XmlNodeGetUInt);
}

bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, double& value) {
    return Read(element, name, value, [value](const CRV_XmlNodeHandle& attribute) {
        return XmlNodeGetDouble(attribute, value);
    });
}

bool XmlReadAttribute(const CRV_XmlNodeHandle& element, std::string_view name, bool& value) {
    return Read(element, name, value, XmlNodeGetBool);
}
