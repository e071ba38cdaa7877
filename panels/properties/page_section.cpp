#include "panels/properties/page_section.h"

#include "document/object/object_defaults.h"
#include "document/page/page.h"

namespace {

constexpr int kTemplate = 255;
constexpr int kName = 3586, kColor = 3587;

}  // namespace

PageSection::PageSection(CRV_VexoWorkspaceUI& workspace) : PropertySection(kTemplate, workspace) {}

bool PageSection::OnInitDialog() {
    Bind(name_, kName, [this] {
        ChangePage("Name", [this](CRV_VexoPage& page) { PageSetName(page, name_.GetText()); });
        workspace_.Refresh(WorkspacePart::Pages);
    });
    name_.SetKind(EditKind::Anything);
    name_.SetCommitOnEnter(true);
    Bind(color_, kColor, [this] {
        ChangePage("Color", [this](CRV_VexoPage& page) { PageSetColor(page, color_.GetColor()); });
        workspace_.Refresh(WorkspacePart::Pages);
    });
    return true;
}

void PageSection::ShowValues() {
    const CRV_VexoPage* const page = workspace_.GetPage();
    const ValueAnswer answer = page ? ValueAnswer::Common : ValueAnswer::Nothing;
    ShowNumber(name_, answer, page ? page->name : "");
    const COLORREF color = page ? page->color : 0;
    if (color_.GetColor() != color) color_.SetColor(color);
    EnableField(color_, page != nullptr);
}
