#pragma once

#include <QMouseEvent>
#include <QPointer>
#include <QWidget>
#include <memory>
#include <optional>
#include <vector>

#include "platform/windows/messages.h"

// The inside of the thread's queue, for the sources of the window system.

// A native event kept with its message until the control plays it back into its widget.
struct KeptEvent {
    std::shared_ptr<QEvent> event;
    QPointer<QWidget> widget;
    // The window is found when the message is taken: what came before may move the focus.
    bool goes_to_focus = false;
};

// Where and when a button of the mouse went down.
struct MousePress {
    MousePress() = default;
    explicit MousePress(const QMouseEvent& event);
    // Whether both make a double click.
    [[nodiscard]] bool IsDoubledBy(const MousePress& next) const;

    std::uint64_t time = 0;  // as the screen counts it, also while the program is busy
    QPoint place;
    Qt::MouseButton button = Qt::NoButton;
};

// Gives an input message its window as focus and mouse capture stand now.
void DirectInput(MSG& message, KeptEvent& kept);

// Queues an input message; a mouse move takes the place of one that waits last.
void PostInput(const MSG& message, KeptEvent event);
// Null when none was kept.
[[nodiscard]] KeptEvent* EventOf(const MSG& message);
// The characters that a key press stands for, control characters included.
[[nodiscard]] std::vector<char32_t> CharactersOf(const QEvent* event);

// Plays the event kept with the message that is being dispatched into its widget, if it is this
// message of this window; once only.
bool PlayBack(HWND window, UINT message);
// Lets go of the button or slider that the mouse holds in the widget, or anywhere: over a minimised
// window, or behind a dialog or menu that a key has opened, the release is never heard of, and they
// would go on by themselves.
void LetGoOfPressed(const QWidget* around = nullptr);
// The kept event of the message that is being dispatched, if it is this one.
[[nodiscard]] const QEvent* CurrentEvent(HWND window, UINT message);
// The object that the event is being played back into; null when it isn't one of those.
[[nodiscard]] const QObject* PlayedInto(const QEvent* event);
// Whether an event is being played back into a widget inside of the object.
[[nodiscard]] bool IsAroundPlayed(const QObject& object);

// Makes the running loop look at the queue again; any thread may call it.
void WakeLoop();

// Hands on one message of a modal or native loop.
void DispatchInLoop(HWND dialog, MSG& message);
// How many loops have begun inside handlers: a change tells that one came between.
[[nodiscard]] unsigned LoopCount();
void CountLoop();
// While a dialog or menu of Qt's own is open, all of its loops dispatch our messages, too.
[[nodiscard]] bool IsInNativeLoop();

// The next timer that is due.
[[nodiscard]] std::optional<MSG> DueTimer(bool remove);
void ForgetTimers(HWND window);

// The keys as the events come, and as the messages made of them are taken.
void NoteKeysNow(const QEvent& event);
void NoteKeysOfMessage(const QEvent& event);
[[nodiscard]] int VirtualKey(const QKeyEvent& event);

// The screen point of the last mouse event.
void NoteCursorPosition(const QPoint& position);
// Sends WM_SETCURSOR before a mouse message.
void AskForCursor(HWND window, UINT message);
// Gives a control its own cursor back.
void RestoreCursor(HWND window);
void ForgetCursor(HWND window);
