#include "panels/properties/line_style_list.h"

#include <algorithm>

#include "toolkit/drawing/gdi_canvas.h"

namespace {

constexpr int kWidth = 72, kHeight = 14;

int CountStyles() {
    const CRV_VexoLineStyleLibrary* const library = GetLineStyleLibrary();
    return library ? static_cast<int>(library->styles.size()) : 0;
}

void DrawSample(const CRV_VexoLineStyle& style, CRV_GdiCanvas& canvas) {
    canvas.Fill(RGB(255, 255, 255));
    canvas.SetColor(RGB(0, 0, 0));
    for (const LineStyleSampleDash& dash : LineStyleSample(style, 0, 0, kWidth, kHeight)) {
        canvas.MoveTo(dash.x1, dash.y);
        canvas.LineTo(std::min(dash.x2, kWidth - 4), dash.y);
    }
}

}  // namespace

void LineStyleList::AddNewStyles() {
    if (count_ == CountStyles() && GetItemCount() > 0) return;
    ClearItems();
    count_ = CountStyles();
    for (int index = 0; index < count_; ++index) {
        AddItem("");
        CRV_GdiCanvas sample;
        if (!sample.Create(kWidth, kHeight, 24)) continue;
        DrawSample(*GetLineStyleLibrary()->styles[static_cast<std::size_t>(index)], sample);
        SetItemPicture(index, sample);
    }
    AddItem("Custom...");
}

void LineStyleList::ShowStyle(ValueAnswer answer, const CRV_VexoLineStyle* style) {
    AddNewStyles();
    const bool enable = answer != ValueAnswer::Nothing;
    if (IsEnabled() != enable) Enable(enable);
    int index =
        style && GetLineStyleLibrary() ? LineStyleLibraryIndexOf(*GetLineStyleLibrary(), style) : 0;
    if (answer != ValueAnswer::Common) index = -1;
    if (GetSelectedItem() != index) SelectItem(index);
}

const CRV_VexoLineStyle* LineStyleList::GetStyle() const {
    const int index = GetSelectedItem();
    if (index <= 0 || index >= count_) return nullptr;
    return GetLineStyleLibrary()->styles[static_cast<std::size_t>(index)].get();
}

bool LineStyleList::IsCustomChosen() const {
    return GetSelectedItem() == count_;
}
