#pragma once

#include <functional>
#include <memory>

// Font and letter settings of the text tools. The room that has the fonts enters how to make them.
class DocumentTextStyle {
public:
    virtual ~DocumentTextStyle() = default;
    virtual void Reset() = 0;
};
void SetDocumentTextStyleMaker(std::function<std::unique_ptr<DocumentTextStyle>()> maker);
// None until a maker is entered.
[[nodiscard]] std::unique_ptr<DocumentTextStyle> MakeDocumentTextStyle();
