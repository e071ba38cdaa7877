#pragma once

#include <string>

#include "platform/controls/menu.h"
#include "platform/drawing/icon.h"
#include "toolkit/controls/control.h"
#include "toolkit/controls/event.h"

// The small icon that a button shows; it goes with the button.
class ButtonIcon {
public:
    ButtonIcon() = default;
    ~ButtonIcon() { DestroyIcon(icon_); }
    ButtonIcon(const ButtonIcon&) = delete;
    ButtonIcon& operator=(const ButtonIcon&) = delete;

    // False when there is no icon of that number; the button then shows none.
    bool Show(HWND button, int icon_id);

private:
    HICON icon_ = nullptr;
    int icon_id_ = 0;
};

// A push button, with an icon if it was given one.
class CRV_ControlButton : public CRV_Control {
public:
    // The argument is the number of the caption's text.
    bool CreateFromResource(HWND dialog, int id, const RECT& rect, int caption_id) override;
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;
    [[nodiscard]] int GetDefaultHeight() const override { return 23; }

    bool SetIcon(int icon_id) { return icon_.Show(GetHandle(), icon_id); }

private:
    ButtonIcon icon_;
};

// Goes on to the next step, and means another thing in each: a double click presses it once.
class StepButton : public CRV_ControlButton {
protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};

// A button whose owner shows by its icon that it is on.
class CRV_ControlButtonSticky : public CRV_ControlButton {};

// A flat button that is nothing but its icon.
class IconButton : public CRV_Control {
public:
    explicit IconButton(int icon_id) : icon_id_(icon_id) {}
    ~IconButton() override { DestroyIcon(icon_); }

    bool DrawOwn(const DRAWITEMSTRUCT& item) override;

private:
    int icon_id_;
    HICON icon_ = nullptr;
};

class CRV_ControlCheckBox : public CRV_Control {
public:
    bool CreateFromResource(HWND dialog, int id, const RECT& rect, int caption_id) override;
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    [[nodiscard]] bool IsChecked() const;
    void SetChecked(bool checked);
    // The third state, for objects that differ; a click leads out of it.
    void SetMixed();
};

// A titled frame around controls that belong together.
class CRV_ControlGroupBox : public CRV_Control {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;
};

// A button that drops a menu instead of being clicked.
class CRV_ControlButtonMenu : public CRV_Control {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;
    // The window stays until the object ends.
    bool DestroyWindow() override { return true; }

    bool SetIcon(int icon_id) { return icon_.Show(GetHandle(), icon_id); }
    // The menu stays with its owner. A menu from the resources shows its first submenu.
    void SetMenu(HMENU menu, bool use_first_submenu);

    TRV_Event<CRV_ControlButtonMenu*> before_menu_event;  // the menu is about to open
    TRV_Event<unsigned long> command_event;               // the chosen command, 0 for none

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void DropMenu();

    HMENU menu_ = nullptr;
    bool use_first_submenu_ = false;
    ButtonIcon icon_;
};

// Whether the message presses a button, by mouse or keyboard.
[[nodiscard]] bool IsButtonPress(UINT message, WPARAM wParam);
