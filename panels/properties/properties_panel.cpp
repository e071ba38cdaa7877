#include "panels/properties/properties_panel.h"

#include <algorithm>

#include "panels/properties/appearance_section.h"
#include "panels/properties/document_section.h"
#include "panels/properties/image_section.h"
#include "panels/properties/page_section.h"
#include "panels/properties/position_section.h"
#include "panels/properties/text_section.h"
#include "toolkit/windows/keys.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/text/text_settings.h"

namespace {

constexpr int kScrollBar = 1682;

template <class... Sets>
constexpr unsigned In(Sets... sets) {
    return ((1U << static_cast<unsigned>(sets)) | ...);
}

template <class Section>
std::unique_ptr<PropertySection> Make(CRV_VexoWorkspaceUI& workspace) {
    return std::make_unique<Section>(workspace);
}

// All sections from top to bottom, which is also the way that Tab goes.
struct SectionEntry {
    std::unique_ptr<PropertySection> (*make)(CRV_VexoWorkspaceUI& workspace);
    unsigned sets;
};
using Set = PropertySections;
constexpr SectionEntry kSections[] = {
    {Make<PositionSection>,
     In(Set::PositionAppearanceAndText, Set::PositionAndAppearance, Set::PositionAndImage)},
    {Make<AppearanceSection>,
     In(Set::AppearanceAndText, Set::PositionAppearanceAndText, Set::PositionAndAppearance)},
    {Make<TextSection>, In(Set::AppearanceAndText, Set::PositionAppearanceAndText)},
    {Make<ImageSection>, In(Set::PositionAndImage)},
    {Make<DocumentSection>, In(Set::DocumentAndPage)},
    {Make<PageSection>, In(Set::DocumentAndPage)},
};

}  // namespace

CRV_VexoPropertiesDialog::CRV_VexoPropertiesDialog(CRV_VexoWorkspaceUI& workspace)
    : Form(kTemplate), workspace_(workspace) {
    for (const SectionEntry& entry : kSections)
        sections_.push_back({entry.make(workspace), entry.sets});
    workspace_.AddView(*this);
}

CRV_VexoPropertiesDialog::~CRV_VexoPropertiesDialog() {
    workspace_.RemoveView(*this);
}

bool CRV_VexoPropertiesDialog::OnInitDialog() {
    Bind(scroll_bar_, kScrollBar, [this] { PlaceSections(); });
    Anchor(scroll_bar_, Follow::Right | Follow::Height);
    for (const Section& section : sections_) section.form->OpenInside(*this);
    UpdateSections();
    PlaceSections();
    return true;
}

// ---- which sections show, and where

bool CRV_VexoPropertiesDialog::IsShown(const Section& section) const {
    return (section.sets & In(shown_set_)) != 0;
}

void CRV_VexoPropertiesDialog::ShowSections() {
    constexpr int kNextLook = 30;  // milliseconds
    if (shown_set_ == workspace_.property_sections) return StopTimer();
    // Nothing moves under a hand that is pressing or dragging.
    if (Keys::IsMouseDown()) return StartTimer(kNextLook, [this] { ShowSections(); });
    StopTimer();
    shown_set_ = workspace_.property_sections;
    UpdateSections();
    PlaceSections();
}

void CRV_VexoPropertiesDialog::PlaceSections() {
    const auto height_of = [](const Section& section) {
        RECT client;
        section.form->GetClientRect(client);
        return static_cast<int>(client.bottom);
    };
    int whole = 0;
    for (const Section& section : sections_)
        if (IsShown(section)) whole += height_of(section);
    RECT client;
    GetClientRect(client);
    const int hidden = std::max(0, whole - static_cast<int>(client.bottom));
    const int position = std::min(scroll_bar_.GetPosition(), hidden);
    scroll_bar_.SetRange(hidden);
    scroll_bar_.SetPosition(position);
    scroll_bar_.Show(hidden > 0);

    int top = -position;
    for (const Section& section : sections_) {
        if (IsShown(section)) {
            section.form->MoveTo(0, top);
            top += height_of(section);
        }
        section.form->Show(IsShown(section));
    }
}

void CRV_VexoPropertiesDialog::OnResized() {
    PlaceSections();
}

void CRV_VexoPropertiesDialog::OnWheel(int delta, bool across) {
    constexpr int kNotch = 120, kPixels = 40;
    if (!across && scroll_bar_.ScrollBy(-delta * kPixels / kNotch) != 0) PlaceSections();
}

void CRV_VexoPropertiesDialog::OnFieldReached(int top, int bottom) {
    constexpr int kMargin = 4;
    RECT client;
    GetClientRect(client);
    const int below = bottom + kMargin - client.bottom;
    const int way = top < kMargin ? top - kMargin : std::max(below, 0);
    if (way != 0 && scroll_bar_.ScrollBy(way) != 0) PlaceSections();
}

// ---- what they show

void CRV_VexoPropertiesDialog::UpdateSections() {
    for (const Section& section : sections_)
        if (IsShown(section)) section.form->ShowValues();
}

void CRV_VexoPropertiesDialog::Refresh(unsigned parts) {
    constexpr unsigned kShown = WorkspacePart::Properties | WorkspacePart::Mat |
                                WorkspacePart::Pages | WorkspacePart::Commands;
    if (window_ == nullptr || (parts & (kShown | WorkspacePart::Place)) == 0) return;
    if (shown_set_ != workspace_.property_sections) return ShowSections();
    if (parts & kShown) return UpdateSections();
    for (const Section& section : sections_)
        if (IsShown(section)) section.form->ShowPlace();
}

void CRV_VexoPropertiesDialog::FinishTyping() {
    for (const Section& section : sections_) {
        section.form->FinishField();
        section.form->EndHeldStep();
    }
}

bool CRV_VexoPropertiesDialog::OnChosen(int command) {
    if (command == IDCANCEL) {
        for (const Section& section : sections_) section.form->DropField();
    } else if (command != IDOK) {
        return false;
    } else if (!IsTyping(workspace_)) {
        GoToNextField();
        return true;
    }
    if (workspace_.canvas) workspace_.canvas->TakeFocus();
    return true;
}
