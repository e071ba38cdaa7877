#pragma once

#include <QKeyEvent>

#include "platform/controls/controls.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

// A standard control: one of Qt's widgets, and the messages that make it what it is.
class Control {
public:
    Control() = default;
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    // The widget that a person sees.
    virtual QWidget* CreateWidget(Window& window, QWidget* parent) = 0;
    // The size the control takes when it is asked to take that one.
    [[nodiscard]] virtual QSize Fit(const Window& window, QSize size) const;
    // The window that keys go to when the control has the focus.
    [[nodiscard]] virtual HWND KeyWindow(const Window& window) const;
    // Its parent draws it.
    [[nodiscard]] virtual bool IsOwnerDrawn(const Window& window) const;
    virtual LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam);

protected:
    // A press gives the control the focus.
    [[nodiscard]] virtual bool TakesFocus() const { return true; }
    // A press whose change of focus raised a question to the user.
    virtual void PressWasInterrupted(Window&) {}
    // False for closed lists and sliders, whose value mustn't change when the wheel or two fingers
    // come by. The wheel then goes to the dialog.
    [[nodiscard]] virtual bool TakesWheel() const { return true; }
};

// Lets keys and mouse reach the widget by way of messages.
void PrepareWidget(QWidget& widget);

// The whole text with its ending zero into the sender's buffer; answers its length.
LRESULT GiveText(const QString& text, LPARAM buffer);

// WM_COMMAND and WM_NOTIFY to the parent.
LRESULT NotifyCommand(const Window& window, int code);
LRESULT NotifyParent(const Window& window, UINT code, NMHDR& header);

template <typename T>
[[nodiscard]] T* WidgetAs(const Window& window) {
    return qobject_cast<T*>(window.widget.data());
}

std::unique_ptr<Control> MakeButton();
std::unique_ptr<Control> MakeEdit();
std::unique_ptr<Control> MakeComboBox();
std::unique_ptr<Control> MakeStatic();
std::unique_ptr<Control> MakeListBox();
std::unique_ptr<Control> MakeScrollBar();
std::unique_ptr<Control> MakeTrackBar();
std::unique_ptr<Control> MakeProgressBar();
std::unique_ptr<Control> MakeUpDown();
std::unique_ptr<Control> MakeStatusBar();
std::unique_ptr<Control> MakeToolbar();
std::unique_ptr<Control> MakeTooltips();
std::unique_ptr<Control> MakeListView();
std::unique_ptr<Control> MakeTreeView();
std::unique_ptr<Control> MakeTabControl();
