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

// The shape libraries that were opened for the present project.
class DocumentLibraryList {
public:
    virtual ~DocumentLibraryList() = default;
    virtual void Clear() = 0;
};
// The list belongs to the room that enters it, and must outlive every document.
void SetDocumentLibraryList(DocumentLibraryList* list);
[[nodiscard]] DocumentLibraryList* GetDocumentLibraryList();
