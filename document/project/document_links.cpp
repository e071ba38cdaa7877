/*
 * Keeps one program-wide maker of text styles in a function-local static, created at its first
 * use; until a maker is set, callers get null.
 */
#include "document/project/document_links.h"

#include <utility>

namespace {

std::function<std::unique_ptr<DocumentTextStyle>()>& TextStyleMaker() {
    static std::function<std::unique_ptr<DocumentTextStyle>()> maker;
    return maker;
}

}  // namespace

void SetDocumentTextStyleMaker(std::function<std::unique_ptr<DocumentTextStyle>()> maker) {
    TextStyleMaker() = std::move(maker);
}

std::unique_ptr<DocumentTextStyle> MakeDocumentTextStyle() {
    return TextStyleMaker() ? TextStyleMaker()() : nullptr;
}
