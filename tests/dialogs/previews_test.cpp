#include "dialogs/line_style_preview.h"
#include "dialogs/pen_colors.h"
#include "tests/preview_window.h"

namespace {

TEST_F(PreviewTest, APenIsPickedFromTheRowsThatShow) {
    CRV_VexoPenSet set;
    for (int index = 0; index < 30; ++index) {
        auto pen = std::make_unique<CRV_VexoStrokePen>();
        pen->name = std::to_string(index);
        pen->color = index == 21 ? RGB(255, 0, 0) : 0;
        PenSetAddPen(set, std::move(pen));
    }
    CRV_VexoControlPenColors list;
    Attach(list, "WNDCLASS_CONTROLVEXOPENS", 150, 100);
    list.SetPens(&set);
    list.SetFirstVisible(20);
    EXPECT_EQ(ShownColor(list.GetHandle(), {10, 36}), RGB(255, 0, 0));
    ClickAt(list.GetHandle(), {60, 10});
    Run(parent_);
    EXPECT_EQ(list.GetSelectedPen(), set.pens[20].get());
    ClickAt(list.GetHandle(), {60, 30});
    Run(parent_);
    EXPECT_EQ(list.GetSelectedPen(), set.pens[21].get());
    list.SetFirstVisible(28);
    ClickAt(list.GetHandle(), {60, 60});
    Run(parent_);
    EXPECT_EQ(list.GetSelectedPen(), set.pens[21].get());
}

TEST_F(PreviewTest, APlainLineStandsForNoStyle) {
    CRV_VexoControlLineStylePreview preview;
    Attach(preview, "WNDCLASS_CONTROLLINESTYLE", 100, 20);
    preview.SetLineStyle(nullptr);
    const HWND window = preview.GetHandle();
    const COLORREF ground = ShownColor(window, {50, 2});
    EXPECT_EQ(ShownColor(window, {4, 10}), 0U);
    EXPECT_EQ(ShownColor(window, {95, 10}), 0U);
    EXPECT_EQ(ShownColor(window, {2, 10}), ground);
}

}  // namespace
