// Shows every standard control in one window, the program's own controls, or the dialog of a number
// in the resources:
//   gallery [toolkit | number]

#include <cstdlib>
#include <string>
#include <string_view>

#include "platform/controls/controls.h"
#include "platform/drawing/icon.h"
#include "platform/system/resources.h"
#include "platform/windows/dialogs.h"
#include "tests/toolkit_gallery.h"

namespace {

constexpr DWORD kStop = WS_TABSTOP;

// Builds the dialog in memory, so it needs no resource of its own. The ids given here are used
// again by the functions that fill the controls and by Procedure, so a change of one has to be
// made in both places.
DialogTemplate Gallery() {
    DialogTemplate dialog;
    dialog.caption = "Gallery";
    dialog.width = 420;
    dialog.height = 250;
    dialog.style = WS_OVERLAPPEDWINDOW;
    dialog.menu = 205;
    // The order matters. A label's & key moves the focus to the next control that can take it, so
    // each label stands right before its field. WS_GROUP on the first radio button begins the
    // group within which the arrow keys move and one choice clears the others.
    dialog.items = {
        {"BUTTON", "Size", 101, 8, 34, 130, 84, BS_GROUPBOX, 0, false, 0},
        {"STATIC", "&Width:", 102, 16, 48, 40, 10, SS_LEFT, 0, false, 0},
        {"EDIT", "12.50", 10, 60, 46, 66, 12, kStop | WS_BORDER, WS_EX_CLIENTEDGE, false, 0},
        {"STATIC", "&Height:", 103, 16, 64, 40, 10, SS_LEFT, 0, false, 0},
        {"EDIT", "8.00", 11, 60, 62, 66, 12, kStop | WS_BORDER, WS_EX_CLIENTEDGE, false, 0},
        {"STATIC", "&Unit:", 104, 16, 80, 40, 10, SS_LEFT, 0, false, 0},
        {"COMBOBOX", "", 12, 60, 78, 66, 60, CBS_DROPDOWNLIST | kStop, 0, false, 0},
        {"BUTTON", "&Keep proportions", 13, 16, 98, 110, 12, BS_AUTOCHECKBOX | kStop, 0, false, 0},
        {"BUTTON", "Order", 105, 8, 124, 130, 58, BS_GROUPBOX, 0, false, 0},
        {"BUTTON", "By &colour", 14, 16, 136, 100, 12, BS_AUTORADIOBUTTON | kStop | WS_GROUP, 0,
         false, 0},
        {"BUTTON", "By &layer", 15, 16, 150, 100, 12, BS_AUTORADIOBUTTON | kStop, 0, false, 0},
        {"BUTTON", "Not available", 16, 16, 164, 100, 12, BS_AUTORADIOBUTTON | kStop | WS_DISABLED,
         0, false, 0},
        {"SysListView32", "", 20, 146, 38, 130, 66, LVS_REPORT | kStop, WS_EX_CLIENTEDGE, false, 0},
        {"SysTreeView32", "", 21, 284, 38, 128, 66, TVS_HASBUTTONS | TVS_LINESATROOT | kStop,
         WS_EX_CLIENTEDGE, false, 0},
        {"SysTabControl32", "", 22, 146, 110, 130, 72, kStop, 0, false, 0},
        {"EDIT", "Notes take\r\nseveral lines.", 23, 284, 110, 128, 40, ES_MULTILINE | kStop,
         WS_EX_CLIENTEDGE, false, 0},
        {"LISTBOX", "", 24, 284, 154, 128, 40, LBS_NOTIFY | kStop, WS_EX_CLIENTEDGE, false, 0},
        {"msctls_trackbar32", "", 25, 8, 188, 130, 14, TBS_NOTICKS | kStop, 0, false, 0},
        {"msctls_progress32", "", 26, 146, 190, 130, 10, 0, 0, false, 0},
        {"SCROLLBAR", "", 27, 8, 208, 130, 11, SBS_HORZ, 0, false, 0},
        {"COMBOBOX", "", 28, 146, 206, 100, 60, CBS_DROPDOWN | kStop, 0, false, 0},
        {"BUTTON", "Apply", 29, 264, 216, 46, 14, kStop | WS_DISABLED, 0, false, 0},
        {"BUTTON", "OK", IDOK, 314, 216, 46, 14, BS_DEFPUSHBUTTON | kStop, 0, false, 0},
        {"BUTTON", "Cancel", IDCANCEL, 364, 216, 46, 14, kStop, 0, false, 0},
    };
    return dialog;
}

// Passes the address of a record as the message's last parameter. SendMessageA returns only when
// the message has been handled, so a local record, and the local text it points to, live long
// enough.
template <typename Record>
LRESULT Send(HWND window, UINT message, WPARAM wParam, Record& record) {
    return SendMessageA(window, message, wParam, reinterpret_cast<LPARAM>(&record));
}

// Gives both combo boxes and the list box the same three entries. Selections come last because
// they are made by index, counted from 0, and the entry must exist: 1 in the combo box is
// "Millimetres".
void FillLists(HWND dialog) {
    for (const char* text : {"Inches", "Millimetres", "Centimetres"}) {
        for (const int id : {12, 28}) {
            SendDlgItemMessageA(dialog, id, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
        }
        SendDlgItemMessageA(dialog, 24, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
    }
    SendDlgItemMessageA(dialog, 12, CB_SETCURSEL, 1, 0);
    SendDlgItemMessageA(dialog, 24, LB_SETCURSEL, 0, 0);
    CheckDlgButton(dialog, 13, BST_CHECKED);
    // Checks one radio button only; CheckDlgButton doesn't clear the others of a group.
    CheckDlgButton(dialog, 14, BST_CHECKED);
    // The two messages differ: the slider takes its position in the last parameter, with TRUE
    // before it to redraw, while the progress bar takes it in the first.
    SendDlgItemMessageA(dialog, 25, TBM_SETPOS, TRUE, 40);
    SendDlgItemMessageA(dialog, 26, PBM_SETPOS, 60, 0);
}

// Columns go in before rows, because the report view shows rows only in columns.
void FillTable(HWND list) {
    for (const char* title : {"Name", "State"}) {
        // The record wants a pointer to writable text, which a literal isn't, so a copy is made
        // for each entry.
        std::string text = title;
        LVCOLUMNA column;
        column.mask = LVCF_TEXT | LVCF_WIDTH;
        column.cx = 90;
        column.pszText = text.data();
        // An index past the end appends, so 9 keeps the columns in the order of their titles.
        Send(list, LVM_INSERTCOLUMNA, 9, column);
    }
    for (int row = 0; row < 6; ++row) {
        std::string text = "Letters " + std::to_string(row + 1);
        LVITEMA item;
        item.mask = LVIF_TEXT | LVIF_STATE;
        item.iItem = row;
        item.pszText = text.data();
        item.stateMask = LVIS_STATEIMAGEMASK | LVIS_SELECTED;
        // Bits 12 to 15 hold the number of the state picture, so 0x1000 shows the first and 0x2000
        // the second; rows alternate between them. Row 1 is selected as well. Bits outside
        // stateMask would be ignored.
        item.state = (row % 2 ? 0x2000U : 0x1000U) | (row == 1 ? LVIS_SELECTED : 0);
        Send(list, LVM_INSERTITEMA, 0, item);
    }
}

void FillTree(HWND tree) {
    // Each new item becomes the parent of the next, so the three titles form one branch, three
    // levels deep.
    HTREEITEM above = TVI_ROOT;
    for (const char* title : {"Library", "Letters", "Capitals"}) {
        std::string text = title;
        TVINSERTSTRUCTA request;
        request.hParent = above;
        request.hInsertAfter = TVI_LAST;
        request.item.mask = TVIF_TEXT;
        request.item.pszText = text.data();
        above = reinterpret_cast<HTREEITEM>(Send(tree, TVM_INSERTITEMA, 0, request));
        // Opens the parents of the new item, without which only "Library" would show.
        SendMessageA(tree, TVM_ENSUREVISIBLE, 0, reinterpret_cast<LPARAM>(above));
    }
}

void FillTabs(HWND tabs) {
    for (const char* title : {"Page", "Cutter"}) {
        std::string text = title;
        TCITEMA item;
        item.mask = TCIF_TEXT;
        item.pszText = text.data();
        Send(tabs, TCM_INSERTITEMA, 9, item);
    }
}

// Adds a toolbar and a status bar as children with no size, since both fit themselves to the
// dialog's width. The picture size is set before the buttons are added, and TB_AUTOSIZE comes
// after them, as the height depends on both.
void AddBars(HWND dialog) {
    const HWND toolbar =
        CreateWindowExA(0, "ToolbarWindow32", "", WS_CHILD | WS_VISIBLE | TBSTYLE_FLAT, 0, 0, 0, 0,
                        dialog, ChildId(226), nullptr, nullptr);
    SendMessageA(toolbar, TB_SETBITMAPSIZE, 0, MAKELPARAM(32, 32));
    SendMessageA(toolbar, TB_SETIMAGELIST, 0,
                 reinterpret_cast<LPARAM>(ImageList_LoadImage(258, 32)));
    for (int picture = 0; picture < 9; ++picture) {
        // Picture and command go up together, from picture 0 with command 57600 to picture 8 with
        // command 57608.
        TBBUTTON button{picture, 57600 + picture, TBSTATE_ENABLED, TBSTYLE_BUTTON, 0, nullptr};
        Send(toolbar, TB_ADDBUTTONSA, 1, button);
    }
    SendMessageA(toolbar, TB_AUTOSIZE, 0, 0);
    const HWND status =
        CreateWindowExA(0, "msctls_statusbar32", "", WS_CHILD | WS_VISIBLE | SBARS_SIZEGRIP, 0, 0,
                        0, 0, dialog, ChildId(227), nullptr, nullptr);
    // Right edges of the four parts in pixels; -1 lets the last one reach the window's edge.
    const int edges[] = {200, 400, 600, -1};
    SendMessageA(status, SB_SETPARTS, 4, reinterpret_cast<LPARAM>(edges));
    SendMessageA(status, SB_SETTEXTA, 0, reinterpret_cast<LPARAM>("Ready"));
    SendMessageA(status, SB_SETTEXTA, 1, reinterpret_cast<LPARAM>("12.00 x 12.00 in"));
}

// Serves both kinds of dialog. main passes 1 for the built-in gallery and 0 for one from the
// resources, which doesn't have these controls and so must not be filled.
LRESULT Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) {
        FillLists(dialog);
        FillTable(GetDlgItem(dialog, 20));
        FillTree(GetDlgItem(dialog, 21));
        FillTabs(GetDlgItem(dialog, 22));
        AddBars(dialog);
    }
    // The size can change before the bars exist, and a dialog from the resources may have none.
    // The bars work out their own place from the parent, so the zeros are enough.
    if (message == WM_SIZE && GetDlgItem(dialog, 227)) {
        SendDlgItemMessageA(dialog, 226, WM_SIZE, 0, 0);
        SendDlgItemMessageA(dialog, 227, WM_SIZE, 0, 0);
    }
    if (message == WM_COMMAND && (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL)) {
        EndDialog(dialog, LOWORD(wParam));
    }
    // True after WM_INITDIALOG lets the system set the first focus; false for the rest leaves them
    // to the default handling.
    return message == WM_INITDIALOG;
}

}  // namespace

int main(int argc, char** argv) {
    StartWindowSystem(argc, argv);
    if (argc > 1 && std::string_view(argv[1]) == "toolkit") {
        ShowToolkitGallery();
        return 0;
    }
    // Text that isn't a number gives 0 and so leads to the built-in gallery.
    const int number = argc > 1 ? std::atoi(argv[1]) : 0;
    // A dialog that can't be made gives a negative result, which becomes exit status 1. OK and
    // Cancel both end with 0.
    if (number != 0) return DialogBoxParamA(nullptr, number, nullptr, Procedure, 0) < 0;
    return DialogBoxIndirectParamA(nullptr, Gallery(), nullptr, Procedure, 1) < 0;
}
