/*
 * Plays a user of the main window by sending mouse, key and control messages to its mat, the
 * Properties panel and the Layers panel. Places on the mat are given in inches and turned into
 * pixels by Mouse, while fields are reached by control id and layers by their row. Settle empties
 * the message queue between steps, so that what is read next shows the result of what was done
 * before. Random choices come from the shared random_, and the range that RunWithOthers keeps in
 * numbers_ tells AnswerDialog to alter a dialog before confirming it.
 */
#pragma once

#include <random>
#include <string>

#include "document/page/layer_commands.h"
#include "document/project/ruler_units.h"
#include "foundation/number_text.h"
#include "geometry/engine_object.h"
#include "panels/layer_row_painter.h"
#include "panels/panel_ids.h"
#include "platform/windows/native_windows.h"
#include "tests/app/open_program.h"
#include "workspace/tools/tool_table.h"

// Somebody who draws: with the tools on the mat, in the Properties and in the Layers. What isn't
// told is chosen by chance.
class ProgramUser : public MainWindowTest {
public:
    [[nodiscard]] CRV_VexoWorkspaceUI& Workspace() const { return window_->workspace; }
    [[nodiscard]] CRV_VexoPage& Page() const { return *Workspace().GetPage(); }
    // Gives 0 to count - 1. The count must not be 0, since the remainder would then divide by
    // zero.
    std::size_t Any(std::size_t count) { return random_() % count; }

    // ---- the tools; places in inches

    void Take(MatToolId tool) { WorkspaceSelectTool(Workspace(), tool); }
    // The pointer arrives before the button goes down, and a real drag passes the halfway point
    // before its end. With equal places there is no move under the button, which makes it a click.
    // MK_LBUTTON is absent from the last message because the button is up by then.
    void Drag(CRV_Point from, CRV_Point to, WPARAM keys = 0) {
        Mouse(WM_MOUSEMOVE, from, keys);
        Mouse(WM_LBUTTONDOWN, from, keys | MK_LBUTTON);
        if (to != from) {
            Mouse(WM_MOUSEMOVE, (from + to) * 0.5, keys | MK_LBUTTON);
            Mouse(WM_MOUSEMOVE, to, keys | MK_LBUTTON);
        }
        Mouse(WM_LBUTTONUP, to, keys);
    }
    // Around the left half of what is selected.
    void PullBand() {
        double x = 0, y = 0, width = 0, height = 0;
        SelectionGetPosition(Page().selection, x, y);
        SelectionGetSize(Page().selection, width, height);
        // For a selection at (2, 1) that is 4 wide and 2 high, the band runs from (1.7, 0.7) to
        // (4, 3.3).
        Drag({x - 0.3, y - 0.3}, {x + width / 2, y + height + 0.3});
    }
    void Click(CRV_Point place, WPARAM keys = 0) { Drag(place, place, keys); }
    // Sends one message, so a key stays down until a second call passes WM_KEYUP. This name hides
    // the Press of the base class.
    void Press(int key, UINT message = WM_KEYDOWN) {
        SendMessageA(Mat(), message, static_cast<WPARAM>(key), 0);
    }

    [[nodiscard]] CRV_Point Near(CRV_Point place) {
        // Each coordinate moves by a tenth of an inch times 0 to 12, less 0.6, which is -0.6 to
        // 0.6 inches.
        return place + CRV_Point{0.1 * static_cast<double>(Any(13)) - 0.6,
                                 0.1 * static_cast<double>(Any(13)) - 0.6};
    }
    // A node of what is selected, or a place on the line behind it.
    CRV_Point AnyNode(bool on_line = false) {
        std::vector<CRV_Point> places;
        ObjectList leaves;
        for (CRV_VexoObject* const object : Page().selection.Objects())
            ObjectCollectLeaves(*object, leaves);
        for (const CRV_VexoObject* const leaf : leaves)
            for (const auto& line : leaf->DisplayedOutline()) AddPlaces(*line, on_line, places);
        // With nothing selected a default point is returned, as Any can't choose among 0 places.
        return places.empty() ? CRV_Point{} : places[Any(places.size())];
    }

    [[nodiscard]] QImage ShownMat() {
        Settle();
        return NativeWidget(Mat())->grab().toImage();
    }

    // ---- dialogs

    // The command's dialog gets other choices than it has, and numbers between these.
    void RunWithOthers(int command, unsigned least, unsigned most) {
        // The range holds while Run is going, so AnswerDialog has to be called during it.
        // Afterwards dialogs are confirmed unchanged again.
        numbers_ = {least, most};
        Workspace().commands.Run(Workspace(), command);
        numbers_.reset();
    }

    // ---- the Properties

    void Enter(int field, double number) {
        Settle();
        const HWND box = Field(field);
        if (!box || !IsWindowEnabled(box)) return;
        // The undo position tells later whether the number was accepted: if it hasn't moved, a
        // differing text is no error.
        const std::size_t steps = Workspace().undo.GetPosition();
        const std::string typed = FixedToText(number, 2);
        SetFocus(box);
        // Selects the whole old text, so the typed characters replace it and aren't added to it.
        SendMessageA(box, EM_SETSEL, 0, -1);
        Type(Properties(), typed.c_str());
        Settle();
        Workspace().FinishWork();
        Settle();
        const std::string shown = WindowText(box);
        // A photo among the selected objects may have a border of its own.
        const double off = std::abs(TextToDouble(shown) - TextToDouble(typed));
        // The tolerance is 0.002 inch in the document's units, about 0.05 when these are
        // millimetres. The comparison is with the typed text, not with number, so rounding to the
        // typed decimals doesn't count.
        const double kNear = 2e-3 * UnitsPerInch(Workspace().document.units);
        if (steps != Workspace().undo.GetPosition() && shown != "?" && off > kNear)
            not_met = typed + " typed, and " + shown + " shows";
    }
    void EnterLength(int field, double inches) {
        // At 25.4 units per inch, 2 inches are typed as 50.80.
        Enter(field, inches * UnitsPerInch(Workspace().document.units));
    }
    std::string not_met;  // the last number that was accepted and became another one
    void ChooseAny(int list) {
        const HWND box = Field(list);
        // A missing list counts as 0 and a failed message gives a negative count; neither leads to
        // a choice.
        const LRESULT count = box ? SendMessageA(box, CB_GETCOUNT, 0, 0) : 0;
        if (count > 0) Choose(list, Any(static_cast<std::size_t>(count)));
    }
    void Choose(int list, std::size_t place) {
        const HWND box = Field(list);
        if (!box || !IsWindowEnabled(box)) return;
        ChooseIn(box, place);
        Settle();
    }
    void Push(int button) {
        const HWND box = Field(button);
        if (box && IsWindowEnabled(box)) SendMessageA(box, BM_CLICK, 0, 0);
        Settle();
    }

    // ---- the Layers

    void ClickRow(CRV_VexoLayer& layer) {
        // A row inside a collapsed group isn't listed, so the groups around the layer are opened
        // and the list refreshed before rows are counted. The count ends at the layer's row alone,
        // so the layer must be on the current page.
        for (CRV_VexoLayer* around = layer.parent; around; around = around->parent)
            around->expanded = true;
        Workspace().Refresh(WorkspacePart::Layers);
        Settle();
        int row = 0;
        while (PageFindLayerByRow(Page(), row) != &layer) ++row;
        ClickAt(LayersList(), PlaceOfRow(row));
        Settle();
    }

    void DragAnyRow() {
        // Rows are taken blindly from the first four, and the target from the first five, so a
        // drop may land on the row it came from or below the last one.
        const QPoint from = PlaceOfRow(static_cast<int>(Any(4)));
        const QPoint to = PlaceOfRow(static_cast<int>(Any(5)));
        WindowTest::Press(LayersList(), from);
        MoveTo(LayersList(), to);
        Release(LayersList(), to);
        Settle();
    }

protected:
    // Presses Enter in every dialog.
    void AnswerDialog() {
        // A message box is answered first and gets no numbers; a dialog is looked for when there
        // is none.
        if (QMessageBox* const message = Message()) return message->defaultButton()->click();
        const HWND dialog = FindDialog(IDOK);
        if (!dialog) return;
        if (numbers_) ChangeAll(dialog);
        Key(dialog, Qt::Key_Return);
    }

    void SetUp() override {
        EnterPathEngine();
        MainWindowTest::SetUp();
        // Fixed sizes make places repeatable, and the view is fitted after the resize because it
        // depends on the window's size. The panels are made tall since PlaceOfRow takes no account
        // of scrolling.
        SetWindowPos(window_->GetHandle(), nullptr, 0, 0, 1200, 1000, SWP_NOMOVE);
        Workspace().commands.Run(Workspace(), CommandId::FitToWindow);
        window_->ShowPanel(PanelId::Layers, true);
        SetWindowPos(window_->GetPanel(PanelId::Layers), nullptr, 0, 0, 300, 1200, SWP_NOMOVE);
        SetWindowPos(Properties(), nullptr, 0, 0, 320, 1200, SWP_NOMOVE);
    }

    // All that waits is done.
    void Settle() {
        MSG message;
        // Messages that are posted while others are dispatched are taken as well. Nothing is
        // waited for, so a timer that isn't due yet stays out.
        while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE))
            Dispatch(window_->GetHandle(), message);
    }

    // Default seeding gives the same sequence in each run until somebody seeds it.
    std::mt19937 random_;

private:
    [[nodiscard]] HWND Mat() const { return GetDlgItem(window_->GetHandle(), 1079); }
    [[nodiscard]] HWND Properties() const { return window_->GetPanel(PanelId::Properties); }
    [[nodiscard]] HWND Field(int id) const { return ShownControl(Properties(), id); }

    void Mouse(UINT message, CRV_Point place, WPARAM keys) {
        const CRV_Point at = Workspace().mat_view.ToWindow(place.x, place.y);
        // The 16-bit cast keeps a negative place within its half of the parameter: -5 becomes
        // 65531, which reads as -5 again when taken as signed. Otherwise its sign bits would
        // overwrite y.
        const auto x = static_cast<std::uint16_t>(std::lround(at.x));
        const auto y = static_cast<std::uint16_t>(std::lround(at.y));
        SendMessageA(Mat(), message, keys, static_cast<LPARAM>(y) << 16 | x);
    }

    static void AddPlaces(const CRV_VexoSubPath& line, bool on_line,
                          std::vector<CRV_Point>& places) {
        // Nodes are held in internal units, whereas Drag and Click expect inches.
        constexpr double kInches = 1 / InternalUnitsPerInch;
        if (!on_line) {
            for (const CRV_VexoPathNode& node : line.nodes)
                if (!node.IsControl()) places.push_back(node.Position() * kInches);
            return;
        }
        SubPathForEachSegment(
            line,
            [&](CRV_Point from, CRV_Point to) { places.push_back((from + to) * 0.5 * kInches); },
            [&](const CRV_CubicBezier& curve) {
                // Parameter 0.5 lies on the curve, but not necessarily at half its length.
                places.push_back(BezierEvaluate(curve, 0.5F) * kInches);
            });
    }

    [[nodiscard]] HWND LayersList() const {
        return GetDlgItem(window_->GetPanel(PanelId::Layers), 1080);
    }
    static QPoint PlaceOfRow(int row) {
        // The 40 pixels lead past the expander, so a click selects the row and doesn't fold it.
        return {LayerRow::kExpandRight + 40, row * LayerRow::kHeight + 10};
    }

    void ChangeAll(HWND dialog) {
        EnumChildWindows(
            dialog,
            [](HWND child, LPARAM data) -> BOOL {
                reinterpret_cast<ProgramUser*>(data)->Change(child);
                return TRUE;
            },
            reinterpret_cast<LPARAM>(this));
    }
    void Change(HWND field) {
        std::array<char, 32> name{};
        GetClassNameA(field, name.data(), static_cast<int>(name.size()));
        const std::string_view kind = name.data();
        const auto style = static_cast<DWORD>(GetWindowLongPtrA(field, GWL_STYLE));
        // The chance is drawn first, for labels and hidden children too, so it uses up a random
        // number per child. About a third of the fields keep what they have.
        if (Any(3) == 0 || !IsWindowEnabled(field) || !IsWindowVisible(field)) return;
        if (kind == "EDIT") {
            const auto [least, most] = *numbers_;
            // Both ends are included: 2 and 5 give 2 + Any(4), which is 2 to 5.
            SetWindowTextA(field, std::to_string(least + Any(most - least + 1)).c_str());
        } else if (kind == "COMBOBOX") {
            ChooseIn(field, Any(static_cast<std::size_t>(SendMessageA(field, CB_GETCOUNT, 0, 0))));
        } else if (kind == "BUTTON" && (style & BS_TYPEMASK) == BS_AUTOCHECKBOX) {
            // The type is compared under its mask, so push buttons such as OK are not clicked
            // here.
            SendMessageA(field, BM_CLICK, 0, 0);
        }
    }
    static void ChooseIn(HWND list, std::size_t place) {
        SendMessageA(list, CB_SETCURSEL, place, 0);
        // CB_SETCURSEL doesn't notify the parent, so the message that a user's choice would cause
        // is sent by hand.
        SendMessageA(GetParent(list), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(list), CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(list));
    }

    std::optional<std::pair<unsigned, unsigned>> numbers_;  // for the fields of a dialog
};
