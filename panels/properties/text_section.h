#pragma once

#include <array>

#include "objects/text/text_style.h"
#include "panels/properties/property_section.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/font_names.h"

// The font of the selected letters or texts and how they are set. With a type tool and no letter
// selected it is all for what is typed next.
class TextSection : public PropertySection {
public:
    explicit TextSection(CRV_VexoWorkspaceUI& workspace);

    void ShowValues() override;
    // The lists of fonts are others now.
    void ReloadFontList();

protected:
    bool OnInitDialog() override;

private:
    void BindSettings();
    void ChangeLetters(const char* label, const std::function<void(CRV_VexoSelection&)>& change);
    void ChangeFavorite(bool add);
    void ShowFonts(const CRV_VexoTextStyle& style);

    CRV_ControlDropList view_;
    FontList fonts_;
    CRV_ControlScrollBar bar_;
    CRV_ControlCheckBox bold_, italic_, apart_;
    std::array<CRV_ControlEditBox, 6> numbers_;
    CRV_ControlEditBox start_;
    std::size_t shown_count_ = 0;
};
