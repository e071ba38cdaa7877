#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "toolkit/controls/buttons.h"
#include "toolkit/controls/color_button.h"
#include "toolkit/controls/combo_box.h"
#include "toolkit/controls/menu.h"
#include "toolkit/controls/number_box.h"
#include "toolkit/drawing/gdi_canvas.h"
#include "toolkit/windows/dialog.h"
#include "toolkit/windows/window_ref.h"

enum class MatUnits;

// How a control follows the size of its form.
namespace Follow {
enum : unsigned {
    Right = 1,   // keeps its distance from the right edge
    Bottom = 2,  // and from the bottom edge
    Width = 4,   // grows with the form
    Height = 8,
};
}

// A dialog, panel or window that hears its fields in one way: OnInitDialog binds each to its item
// in the resources, together with what is to happen when the user has changed it.
//
//     bool OnInitDialog() override {
//         Bind(kRows, settings_.rows);
//         Bind(invert_, kInvert, [this] { ShowResult(); });
//         return true;
//     }
class Form : public CRV_Dialog {
public:
    // The number of its template in the resources.
    explicit Form(int template_id) : template_id_(template_id) {}

    // Runs it over its owner; answers what it was ended with.
    std::intptr_t Run(WindowRef owner) { return RunModal(template_id_, owner); }
    // Opens it beside its owner; false when that fails.
    bool Open(WindowRef owner) { return CreateModeless(template_id_, owner); }

    // Opens it as a part of another form, which goes on hearing the wheel and the keys of dialogs;
    // it doesn't show yet. False when that fails.
    bool OpenInside(const Form& around);
    void MoveTo(int x, int y);

    void Show(bool show);
    [[nodiscard]] bool IsShown() const;

    // What was typed into the field that has the keys counts, though it wasn't left.
    void FinishField();
    // Or it is as if nothing had been typed.
    void DropField();

    using Action = std::function<void()>;

    // ---- for the form and for parts of it that are classes of their own

    // The action runs when the user has pressed the control, chosen in it, moved it, or left it
    // with another text; it may end the form.
    void Bind(CRV_Control& field, int item, Action changed = {});
    // The same for a control that the form has made itself.
    void Listen(CRV_Control& field, Action changed);
    // A button that is only pressed.
    CRV_ControlButton& Bind(int item, Action pressed);

    // Fields that show a value and hand it over in TakeValues; the form has the control itself. A
    // number that the user leaves as it was shown stays what it was.
    CRV_ControlCheckBox& Bind(int item, bool& value, Action changed = {});
    CRV_ControlEditBox& Bind(int item, std::string& value, Action changed = {});
    CRV_ControlEditBox& Bind(int item, int& value, Action changed = {});
    CRV_ControlEditBox& Bind(int item, double& value, EditKind kind = EditKind::Decimal,
                             Action changed = {});
    // A length in inches, shown and typed in the unit of the rulers, whose name the label gets.
    CRV_ControlEditBox& BindLength(int item, int unit_label, double& inches, MatUnits units,
                                   EditKind kind = EditKind::Decimal, Action changed = {});
    CRV_ControlColorButton& Bind(int item, COLORREF& value, Action changed = {});
    // The place of the chosen entry, -1 for none.
    CRV_ControlDropList& Bind(int item, int& chosen, const std::vector<std::string>& entries,
                              Action changed = {});
    // Shows the text while the mouse rests on the control.
    void AddTip(CRV_Control& control, int text_id);
    // A dialog with an OK button does this by itself before it ends.
    void TakeValues();

    std::intptr_t RunModal(int template_id, HWND owner) override;

protected:
    // The text of a field is another one, while the user still types. The fields keep it.
    virtual void OnTyping() {}
    // A command that no bound field stands for: of a menu, a key or a button. True when it meant
    // something.
    virtual bool OnChosen(int) { return false; }
    // A button or a list was used with the mouse, or the mouse was pressed beside them: the next
    // key is meant for the window that a panel belongs to. In a modal form the keys stay.
    virtual void OnKeysLetGo();
    // Ends a modal form.
    void End(int result);
    // The keys go to the next field, as after Tab, or to that item.
    void GoToNextField();
    void GoToItem(int item);
    // On the screen, where it covers the place as little as it can.
    void StandBeside(const CRV_IntRect& place);

    // A further item, as a dialog file would tell it; its place and size in dialog units.
    void AddItem(const std::string& kind, const std::string& text, int item,
                 const CRV_IntRect& place);
    // An item that needs no field: a label, or a button to be greyed.
    void SetItemText(int item, const std::string& text);
    void EnableItem(int item, bool enable);
    void ShowItem(int item, bool show);
    void CheckItem(int item, bool checked);

    // From now on the control follows the form's size; a combination of Follow.
    void Anchor(CRV_Control& control, unsigned follow);
    // The controls stand at their new places.
    virtual void OnResized() {}

    // The wheel was turned over the form, or over a control that has no use for it. Away from the
    // user or to the right is positive; 120 for a notch.
    virtual void OnWheel(int /*delta*/, bool /*across*/) {}
    // Tab and the like have led to a field, which reaches from one line of the form to the other.
    virtual void OnFieldReached(int /*top*/, int /*bottom*/) {}
    // One of the form's menus is about to show.
    virtual void OnMenuOpening() {}
    // Another program, or another run of this one, asks for something.
    virtual void OnRequest(std::uintptr_t /*number*/, const std::string& /*data*/) {}

    void SetTitle(const std::string& title);
    // By their numbers in the resources.
    void SetWindowIcon(int icon_id);
    void SetTip(int command, int text_id);
    void SetBackground(COLORREF color);
    // The form becomes as large as the picture and shows it; the picture must live as long.
    void ShowPicture(const CRV_GdiCanvas& picture);
    void AcceptFiles();
    void AcceptRequests(const char* name);
    // Parts of a notch of the wheel come, too.
    void UseSmoothWheel();
    // How many lines the user wants it to scroll with a notch.
    [[nodiscard]] static int GetWheelLines();
    [[nodiscard]] MenuRef GetMenuBar() const;
    [[nodiscard]] bool IsUnderMouse() const;
    void PaintNow();
    // One timer at a time; it ends with the window.
    void StartTimer(int milliseconds, Action tick);
    void StopTimer();

    bool PreTranslateMessage(const DialogMessage& message) override;
    bool OnCommand(int command, const DialogMessage& message) final;
    bool OnNotify(int id, NMHDR& header) override;
    bool OnHScroll(WPARAM wParam, LPARAM lParam) final;
    bool OnVScroll(WPARAM wParam, LPARAM lParam) final;
    bool OnLButtonDown(int x, int y, int keys) override;
    bool OnSize(int width, int height) override;
    bool OnPaint() override;
    bool OnDrawItem(int id, const DRAWITEMSTRUCT& item) final;

private:
    template <typename Field>
    Field& Make(int item, Action changed);
    [[nodiscard]] CRV_Control* FindField(int id) const;
    bool HandleScroll(UINT message, HWND sender);
    // Of a form without a control that has the keys.
    bool HandKeyOn(const DialogMessage& message);
    [[nodiscard]] CRV_Control* FindFocusedField() const;

    int template_id_;
    std::vector<CRV_Control*> fields_;
    std::vector<std::unique_ptr<CRV_Control>> own_fields_;
    std::vector<Action> value_takers_;
    Action tick_;
    std::map<int, int> tips_;  // texts by command
    HWND tooltip_ = nullptr;
    const CRV_GdiCanvas* picture_ = nullptr;
    ControlAnchorList anchors_;
    RECT first_size_;  // of the client area, when the first control was anchored
};
