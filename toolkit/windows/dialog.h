#pragma once

#include <string>
#include <vector>

#include "platform/controls/controls.h"
#include "platform/windows/dialogs.h"
#include "toolkit/controls/control.h"
#include "toolkit/windows/thread_windows.h"

// A message as a dialog's operations get to see it.
struct DialogMessage {
    HWND window = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
};

// The base of every dialog, panel, page and of the main window. Its messages arrive as calls of the
// operations below, which answer whether they have dealt with them.
class CRV_Dialog {
public:
    CRV_Dialog() = default;
    virtual ~CRV_Dialog();
    CRV_Dialog(const CRV_Dialog&) = delete;
    CRV_Dialog& operator=(const CRV_Dialog&) = delete;

    // Runs the dialog of that number over its owner, whose program waits meanwhile. Answers what
    // EndDialog was given; -1 when the dialog is missing.
    virtual std::intptr_t RunModal(int template_id, HWND owner);
    // The same with an empty dialog of that place and size in pixels. All windows wait for it if
    // the style says so (DS_SYSMODAL), else only the owner and the windows that belong to it.
    virtual std::intptr_t RunModalIndirect(const RECT& rect, HWND owner, DWORD style);
    // Opens the dialog beside its parent.
    bool CreateModeless(int template_id, HWND parent);
    // Puts the dialog into its parent as a page, at the rectangle if there is one.
    virtual bool CreateChild(int template_id, const RECT* rect, HWND parent);

    [[nodiscard]] HWND GetHandle() const { return window_; }
    [[nodiscard]] HWND GetOwner() const { return owner_; }

    // In the middle of the primary screen.
    void CenterOnScreen();
    void GetClientRect(RECT& rect) const;
    void GetNormalRect(RECT& rect) const;
    bool GetNormalSize(int& width, int& height) const;
    void GetPosition(int& x, int& y) const;
    void SetX(int x);
    void SetWidth(int width);
    // The cursor in client coordinates.
    virtual bool GetCursorPos(POINT& point) const;

    // The one procedure of all dialogs.
    static LRESULT DialogWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

protected:
    virtual bool CanProceed(int, int) { return true; }

    // Sees every message first; true keeps it from the operations below.
    virtual bool PreTranslateMessage(const DialogMessage&) { return false; }
    virtual bool OnInitDialog() { return true; }
    virtual bool OnDestroy() { return false; }
    // Closing a modal dialog means Cancel; another one is hidden and ended.
    virtual bool OnClose();
    virtual bool OnPaint() { return false; }
    virtual bool OnCommand(int command, const DialogMessage& message);
    virtual bool OnActivate(bool active);
    virtual bool OnFocus(bool gained);
    virtual bool OnSize(int width, int height);
    virtual bool OnMoving(RECT& rect, int side);
    virtual bool OnMove(int x, int y);
    virtual bool OnHScroll(WPARAM wParam, LPARAM lParam);
    virtual bool OnVScroll(WPARAM wParam, LPARAM lParam);
    virtual bool OnShowWindow(bool shown);
    virtual bool OnNotify(int id, NMHDR& header);
    virtual bool OnDrawItem(int id, const DRAWITEMSTRUCT& item);
    virtual bool OnLButtonDblClk(int x, int y, int keys);
    virtual bool OnLButtonDown(int x, int y, int keys);
    virtual bool OnLButtonUp(int x, int y, int keys);
    virtual bool OnRButtonDown(int x, int y, int keys);
    virtual bool OnRButtonUp(int x, int y, int keys);
    virtual bool OnMouseMove(int x, int y, int keys);
    virtual bool OnMouseWheel(int delta, const DialogMessage& message);
    virtual bool OnDropFiles(HDROP drop);
    // One dropped file; several come in the order of their names.
    virtual void OnFileDropped(const std::string&, const POINT&) {}
    virtual bool OnKeyDown(const DialogMessage& message);
    // A field was left: `wParam` is the window that has the focus now, `lParam` the field. Also
    // what others send as WM_USER + 1.
    virtual bool OnUserMessage(WPARAM wParam, LPARAM lParam);

    HWND window_ = nullptr;
    HACCEL accelerators_ = nullptr;  // set before a modal run; they work while it is in front
    HBRUSH background_ = nullptr;    // null for the system's own
    bool keep_window_ = false;       // the window outlives the object
    bool modal_running_ = false;
    bool modeless_child_ = false;

private:
    bool Route(const DialogMessage& message, LRESULT& result);
    bool RouteMouse(const DialogMessage& message);
    bool RouteScroll(const DialogMessage& message);
    bool RouteCommand(const DialogMessage& message);
    template <typename Run>
    std::intptr_t RunWith(HWND owner, ThreadWindowsDisabler::Windows waiting, Run run);

    HWND owner_ = nullptr;
};

// A control of a resizable dialog, and how it follows the dialog's size.
struct CRV_ControlAnchor {
    CRV_Control* control = nullptr;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    bool move_x = false;
    bool move_y = false;
    bool stretch_width = false;
    bool stretch_height = false;
    bool proportional = false;
    double x_ratio = 0.0;
    double y_ratio = 0.0;
};
using ControlAnchorList = std::vector<CRV_ControlAnchor>;

// Each notes the place and size that the control has now.
void ControlAnchorListAdd(ControlAnchorList& list, CRV_Control& control, bool move_x, bool move_y,
                          bool stretch_width, bool stretch_height);
// The control follows by a part of the growth only.
void ControlAnchorListAddProportional(ControlAnchorList& list, CRV_Control& control, bool move_x,
                                      bool stretch_width, bool stretch_height, double x_ratio,
                                      double y_ratio);
// Places all controls for a dialog that has grown by that much since they were noted.
void ControlAnchorListApply(const ControlAnchorList& list, int dx, int dy);
