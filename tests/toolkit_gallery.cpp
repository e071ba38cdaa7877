/*
 * Shows a modal dialog filled with sample controls, for looking at and trying out by hand.
 * OnInitDialog builds it group by group at fixed pixel positions, drawing ids from one running
 * counter. The dialog owns the controls and also the objects, pens and line styles they display.
 * Commands and horizontal scrolling are passed on to the image filter controls, and OK or Cancel
 * closes the window.
 */
#include "tests/toolkit_gallery.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "dialogs/line_style_preview.h"
#include "dialogs/pen_colors.h"
#include "panels/properties/appearance_buttons.h"
#include "platform/controls/menu.h"
#include "tests/document/outlines.h"
#include "toolkit/controls/buttons.h"
#include "toolkit/controls/combo_box.h"
#include "toolkit/controls/image_filter_controls.h"
#include "toolkit/controls/number_box.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/controls/tooltip.h"
#include "toolkit/drawing/object_previews.h"
#include "toolkit/windows/dialog.h"

namespace {

constexpr std::array kPopupMenus = {259, 260, 289, 297, 356, 358, 373};

struct Field {
    const char* title;
    EditKind kind;
    const char* text;
};
constexpr std::array kFields = {
    Field{"Any text:", EditKind::Unfiltered, "Any text"},
    Field{"Letters:", EditKind::Letters, "Letters"},
    Field{"Signed number:", EditKind::SignedInteger, "-12"},
    Field{"Number:", EditKind::Integer, "12"},
    Field{"Signed decimal:", EditKind::SignedDecimal, "-1.50"},
    Field{"Decimal:", EditKind::Decimal, "1.50"},
    Field{"Identifier:", EditKind::Identifier, "name_1"},
};

class ToolkitGallery : public CRV_Dialog {
public:
    // Binds to filter_, which is declared earlier and so is already constructed; keep that member
    // order.
    ToolkitGallery() : filter_controls_(filter_) {}

protected:
    bool OnInitDialog() override {
        SetWindowTextA(window_, "Toolkit");
        // Comes before AddButtons, which registers a tool with this tooltip window.
        TooltipCreate(tooltips_, window_);
        AddFields();
        AddButtons();
        AddPreviews();
        AddPens();
        filter_controls_.CreateControls(window_, {12, 300});
        return true;
    }

    // The filter controls see every command first, including the OK or Cancel that then ends the
    // dialog.
    bool OnCommand(int id, const DialogMessage&) override {
        filter_controls_.OnCommand(id);
        if (id == IDOK || id == IDCANCEL) EndDialog(window_, id);
        return true;
    }

    bool OnHScroll(WPARAM wParam, LPARAM lParam) override {
        filter_controls_.OnScroll(LOWORD(wParam), reinterpret_cast<HWND>(lParam));
        return false;
    }

private:
    template <typename Control>
    Control& Add(const RECT& rect, const std::string& text) {
        auto made = std::make_unique<Control>();
        // The reference stays valid after the move and when controls_ grows, because the vector
        // holds pointers and the control itself never moves.
        Control& control = *made;
        control.Create(window_, next_id_++, rect, text);
        controls_.push_back(std::move(made));
        return control;
    }

    // A control whose window a dialog's template would make.
    template <typename Control>
    Control& AddItem(const char* window_class, const RECT& rect) {
        auto made = std::make_unique<Control>();
        Control& control = *made;
        // The window is made with the current id and the counter is left alone, so that Attach
        // below can use the same id; only then does it advance. The rectangle's right and bottom
        // edges are turned into width and height here.
        CreateWindowExA(WS_EX_CLIENTEDGE, window_class, "", WS_CHILD | WS_VISIBLE, rect.left,
                        rect.top, rect.right - rect.left, rect.bottom - rect.top, window_,
                        ChildId(next_id_), nullptr, nullptr);
        control.Attach(next_id_++, window_);
        controls_.push_back(std::move(made));
        return control;
    }

    void AddFields() {
        Add<CRV_ControlGroupBox>({6, 6, 236, 292}, "Fields");
        int y = 28;
        for (const Field& field : kFields) {
            Add<CRV_ControlStaticText>({16, y + 4, 128, y + 24}, field.title);
            auto& box = Add<CRV_ControlEditBox>({132, y, 226, y + 24}, field.text);
            if (field.kind != EditKind::Unfiltered) box.SetKind(field.kind);
            box.SetCommitOnEnter(true);
            // Relies on the order of EditKind: the number kinds must lie between SignedInteger and
            // Decimal. Letters and identifiers thus get no range to step in.
            if (field.kind >= EditKind::SignedInteger && field.kind <= EditKind::Decimal) {
                box.SetSpinRange(-100, 100, 1);
            }
            y += 30;
        }
        // Seven fields of 30 pixels from 28 put this row at y = 238. Another field would push the
        // link below out of the group box, which ends at 292.
        Add<CRV_ControlStaticText>({16, y + 4, 128, y + 24}, "List:");
        auto& combo = Add<CRV_ControlComboBox>({132, y, 226, y + 100}, "");
        for (const char* size : {"8", "10", "12", "24", "48"}) combo.AddItem(size);
        combo.SubclassEditPart();
        combo.SelectItem(2);
        auto& link = Add<CRV_ControlStaticLink>({16, y + 34, 160, y + 50}, "www.example.org");
        link.SetTarget("https://www.example.org");
    }

    void AddButtons() {
        Add<CRV_ControlGroupBox>({246, 6, 476, 292}, "Buttons");
        Add<CRV_ControlButton>({256, 28, 356, 52}, "Plain");
        auto& icon = Add<CRV_ControlButton>({362, 28, 466, 52}, "Delete");
        icon.SetIcon(301);
        TooltipAddTool(icon.GetHandle(), tooltips_, "Deletes what is selected");
        Add<CRV_ControlCheckBox>({256, 60, 466, 80}, "Keep proportions").SetChecked(true);

        int x = 256;
        int y = 88;
        for (const int menu : kPopupMenus) {
            menus_.push_back(LoadMenu(menu));
            MENUITEMINFO title;
            title.fMask = MIIM_STRING;
            // A menu whose first item gives no title gets no button. Skipping happens before x and
            // y move, so the next button takes the place and no hole is left.
            if (!GetMenuItemInfo(menus_.back(), 0, true, title)) continue;
            auto& button = Add<CRV_ControlButtonMenu>({x, y, x + 100, y + 24}, title.dwTypeData);
            button.SetMenu(menus_.back(), true);
            // Alternates between the columns at 256 and 362, going down a row after the right one.
            // With seven buttons the last stands alone on the left at y = 178, and the 34 added
            // after the loop clears it.
            x = x == 256 ? 362 : 256;
            if (x == 256) y += 30;
        }
        y += 34;
        Add<CRV_ControlColorButton>({256, y, 296, y + 24}, "Colour").SetColor(RGB(40, 120, 200));
        Add<CRV_VexoControlFillButton>({302, y, 342, y + 24}, "Fill").SetNone(false);
        Add<CRV_VexoControlFillButton>({348, y, 388, y + 24}, "Fill").SetColor(0, true);
        CRV_Image pattern;
        if (pattern.SetPixels(24, 40, 20)) {
            for (int row = 0; row < pattern.height; ++row) {
                for (std::size_t i = 0; i < pattern.RowBytes(); ++i) {
                    // The cast keeps the low eight bits, so the shading starts again from dark
                    // after 255: a sum of 260 is stored as 4.
                    pattern.Row(row)[i] = static_cast<std::uint8_t>(i * 2 + 4 * row);
                }
            }
        }
        Add<CRV_VexoControlFillButton>({394, y, 434, y + 24}, "Fill")
            .SetPatternImage(pattern, false);
        // Built without Add, since it is created by CreateFromResource with an extra argument for
        // its direction.
        auto& bar = *controls_.emplace_back(std::make_unique<CRV_ControlScrollBar>());
        bar.CreateFromResource(window_, next_id_++, {256, y + 34, 466, y + 50},
                               kScrollBarHorizontal);
    }

    void AddPreviews() {
        Add<CRV_ControlGroupBox>({486, 6, 886, 420}, "Previews");
        objects_.push_back(MakeBox(0, 0, 96, 60));
        objects_.push_back(MakeBox(30, 20, 40, 90));
        // Plain pointers into objects_, which keeps ownership. The list is filled before its
        // address goes to the four previews below.
        for (const auto& object : objects_) shown_.push_back(object.get());
        AddItem<CRV_VexoControlObjectPreview>("WNDCLASS_VEXO_OBJECT_PREVIEW", {496, 28, 676, 168})
            .SetContent(&shown_, 3);
        auto& paths = AddItem<CRV_VexoControlObjectPathPreview>("WNDCLASS_VEXO_OBJECT_PREVIEW",
                                                                {686, 28, 876, 168});
        paths.SetContent(&shown_, 1);
        paths.HighlightItem(objects_.back()->sub_paths.front().get());
        auto& order = AddItem<CRV_VexoControlCutPathSorterPreview>("WNDCLASS_VEXO_CUTSORT_PREVIEW",
                                                                   {496, 178, 676, 318});
        order.SetContent(&shown_, 0);
        const CRV_VexoSubPath* const first = objects_.front()->sub_paths.front().get();
        order.HighlightPaths({&first, 1});
        AddItem<CRV_VexoControlLatticePreview>("WNDCLASS_VEXO_LATTICE_PREVIEW",
                                               {686, 178, 876, 318})
            .SetContent(&shown_, 1);
        LineStyleLibraryLoadDefaults(line_styles_);
        int y = 328;
        // Shows three styles at most, and fewer if the library has fewer. The rows start at 328,
        // 356 and 384, so the last ends at 408, inside the group box.
        for (std::size_t index = 0; index < 3 && index < line_styles_.styles.size(); ++index) {
            AddItem<CRV_VexoControlLineStylePreview>("WNDCLASS_CONTROLLINESTYLE",
                                                     {496, y, 876, y + 24})
                .SetLineStyle(line_styles_.styles[index].get());
            y += 28;
        }
    }

    void AddPens() {
        // The lowest byte is red, as in the last entry; 0xA06020 is therefore red 0x20, green 0x60
        // and blue 0xA0.
        constexpr struct {
            const char* name;
            std::uint32_t color;
        } kPens[] = {{"Black", 0}, {"Sea Blue", 0xA06020}, {"Leaf Green", 0x30A030}, {"Red", 0xFF}};
        for (const auto& each : kPens) {
            auto pen = std::make_unique<CRV_VexoStrokePen>();
            pen->name = each.name;
            pen->color = each.color;
            PenSetAddPen(pens_, std::move(pen));
        }
        auto& list =
            AddItem<CRV_VexoControlPenColors>("WNDCLASS_CONTROLVEXOPENS", {246, 300, 476, 420});
        list.SetPens(&pens_);
        // Index 1 is "Sea Blue", so the pens have to be added before this.
        list.SelectPen(pens_.pens[1].get());
    }

    // Starting at 100 keeps the ids clear of IDOK and IDCANCEL, which would close the dialog.
    int next_id_ = 100;
    HWND tooltips_ = nullptr;
    std::vector<HMENU> menus_;
    std::vector<std::unique_ptr<CRV_VexoObject>> objects_;
    std::vector<CRV_VexoObject*> shown_;
    CRV_VexoLineStyleLibrary line_styles_;
    CRV_VexoPenSet pens_;
    CRV_ImageFilterBrightness filter_;
    ImageFilterControls filter_controls_;
    // Declared last and so destroyed first, while the objects, pens and styles that the controls
    // were given still exist.
    std::vector<std::unique_ptr<CRV_Control>> controls_;
};

}  // namespace

void ShowToolkitGallery() {
    // The temporary lives until the modal run returns, so its members outlast the window's use of
    // them.
    ToolkitGallery().RunModalIndirect({4, 4, 896, 310}, nullptr,
                                      WS_POPUP | WS_CAPTION | WS_SYSMENU);
}
