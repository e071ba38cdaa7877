/*
 * Runs a Windows-style message queue on top of Qt's event loop. Posts from any thread land in a
 * locked list, which the user interface's thread moves into its own queue; native input goes
 * straight into that one together with its Qt event. Taking a message notes its time, keys and
 * press, directs it to its window and runs the hooks. Dispatching calls the window, whose handler
 * may play the kept event back into the Qt widget. EnsureApplication has to come before waiting,
 * and dispatching needs the message to stay alive until the handler returns.
 */
#include "platform/windows/message_queue.h"

#include <QAbstractButton>
#include <QAbstractEventDispatcher>
#include <QAbstractSlider>
#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QThread>
#include <atomic>
#include <chrono>
#include <deque>
#include <mutex>
#include <unordered_map>

#include "platform/windows/dialogs.h"
#include "platform/windows/native_windows.h"
#include "platform/windows/window_record.h"

namespace {

using Clock = std::chrono::steady_clock;

// Ties a kept event to the call depth at which its message was taken, so that HoldEvent can tell
// when the handler is done with it.
struct HeldEvent {
    int depth = 0;
    std::uint64_t event = 0;
};

struct PlayedEvent {
    const QEvent* event = nullptr;
    const QObject* target = nullptr;
};

struct Hook {
    HHOOK handle = nullptr;
    HOOKPROC procedure = nullptr;
};

struct Queue {
    std::mutex lock;
    std::vector<MSG> incoming;  // guarded: from any thread
    // Read by WakeLoop on the posting thread; Wait sets it before it looks at the incoming list.
    std::atomic<bool> waiting = false;
    std::atomic<int> native_loops = 0;

    // Only the user interface's thread touches what follows.
    std::deque<MSG> ready;
    // By the number in MSG::event. Numbers start at 1, since 0 stands for no event.
    std::unordered_map<std::uint64_t, KeptEvent> events;
    std::uint64_t last_event = 0;
    std::vector<HeldEvent> held;  // of the messages taken, one for each nesting
    // The callers' own messages, innermost last; each pointer stays here just as long as its
    // DispatchMessageA runs.
    std::vector<const MSG*> dispatched;
    std::vector<PlayedEvent> played;
    QPointer<QWidget> pressed;  // by the mouse, and still held
    std::vector<Hook> hooks;
    std::uintptr_t last_hook = 0;
    std::optional<int> quit;
    Clock::time_point last_poll;
    unsigned loops = 0;
    DWORD message_time = 0;
    bool input_by_key = false;
    MousePress last_press;
    bool quick_click = false;
    POINT cursor;
};

Queue& TheQueue() {
    static Queue queue;
    return queue;
}

// Dispatches our queue while a loop of Qt's own runs.
class Pump : public QObject {
public:
    void Wake() {
        // The exchange lets one event at most be under way, however many messages are posted
        // meanwhile. Qt takes ownership of a posted event, hence the release.
        if (!posted_.exchange(true)) QCoreApplication::postEvent(this, MakeEvent().release());
    }

    bool event(QEvent* event) override {
        if (event->type() != QEvent::User) return QObject::event(event);
        // Cleared before any message is handled, so that a Wake from a handler posts a new event
        // instead of getting lost.
        posted_ = false;
        MSG message;
        for (int count = 0; count < 1000; ++count) {
            // An event may arrive after the last native loop has ended; the messages then stay for
            // the outer loop. So does the end: PeekMessageA would take WM_QUIT away from it.
            if (TheQueue().native_loops == 0 || TheQueue().quit) return true;
            if (!PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) return true;
            DispatchInLoop(GetAncestor(message.hwnd, GA_ROOT), message);
        }
        // After 1000 messages Qt's loop gets its turn, and a new event continues the work.
        Wake();
        return true;
    }

private:
    static std::unique_ptr<QEvent> MakeEvent() { return std::make_unique<QEvent>(QEvent::User); }

    std::atomic<bool> posted_ = false;
};

Pump& ThePump() {
    static Pump pump;
    return pump;
}

void PollNative() {
    Queue& queue = TheQueue();
    queue.last_poll = Clock::now();
    // Inside a native loop Qt itself fetches the events.
    if (queue.native_loops == 0) QCoreApplication::processEvents(QEventLoop::AllEvents);
}

// Appends in the order of posting and holds the lock just for the copy. Call it on the user
// interface's thread, as the ready queue has no lock.
void CollectIncoming() {
    Queue& queue = TheQueue();
    const std::lock_guard guard(queue.lock);
    queue.ready.insert(queue.ready.end(), queue.incoming.begin(), queue.incoming.end());
    queue.incoming.clear();
}

bool Matches(const MSG& message, HWND window, UINT first, UINT last) {
    if (window && message.hwnd != window && !IsChild(window, message.hwnd)) return false;
    return (first == 0 && last == 0) || (message.message >= first && message.message <= last);
}

// Frees the events of messages whose handling is over. With event 5 taken at depth 0 and 6 at
// depth 1, taking 7 at depth 1 drops 6 and keeps 5, which the outer handler still uses; the next
// message at depth 0 drops both that are left. A message without an event frees them, too.
void HoldEvent(std::uint64_t event) {
    Queue& queue = TheQueue();
    const int depth = CallDepth();
    while (!queue.held.empty() && queue.held.back().depth >= depth) {
        queue.events.erase(queue.held.back().event);
        queue.held.pop_back();
    }
    if (event) queue.held.push_back({depth, event});
}

// Its window is gone, or waits by now for a dialog that an earlier click has opened.
bool IsTooLate(const MSG& message) {
    // The test for a dialog applies to messages with a kept event; others still reach a blocked
    // window. A message to no window is never too late.
    return message.hwnd && (!FindWindowRecord(message.hwnd) ||
                            (message.event && IsBlocked(GetAncestor(message.hwnd, GA_ROOT))));
}

std::optional<MSG> TakePosted(HWND window, UINT first, UINT last, bool remove) {
    Queue& queue = TheQueue();
    for (auto place = queue.ready.begin(); place != queue.ready.end();) {
        if (IsTooLate(*place)) {
            // Such a message never gets into the held list, so nothing else would free its event.
            // This happens even when the caller merely looks, or asks for another range.
            queue.events.erase(place->event);
            place = queue.ready.erase(place);
            continue;
        }
        if (!Matches(*place, window, first, last)) {
            ++place;
            continue;
        }
        const MSG message = *place;
        if (remove) queue.ready.erase(place);
        return message;
    }
    return std::nullopt;
}

// What is made only when nothing else waits: the end, painting, timers.
std::optional<MSG> TakeMade(HWND window, UINT first, UINT last, bool remove) {
    Queue& queue = TheQueue();
    // The end comes whatever window and range are asked for, and stays until someone removes it.
    if (queue.quit) {
        const MSG message{nullptr, WM_QUIT, static_cast<WPARAM>(*queue.quit), 0, 0, {}, 0};
        if (remove) queue.quit.reset();
        return message;
    }
    // The window is compared with itself here, so the range alone decides.
    if (Matches({window, WM_PAINT, 0, 0, 0, {}, 0}, window, first, last) && HasWindowToPaint()) {
        if (!remove) return MSG{nullptr, WM_PAINT, 0, 0, 0, {}, 0};
        return MSG{NextWindowToPaint(), WM_PAINT, 0, 0, 0, {}, 0};
    }
    if (!Matches({window, WM_TIMER, 0, 0, 0, {}, 0}, window, first, last)) return std::nullopt;
    return DueTimer(remove);
}

std::optional<MSG> Next(HWND window, UINT first, UINT last, bool remove) {
    Queue& queue = TheQueue();
    if (queue.ready.empty()) {
        // Much that is posted must not keep the user's input waiting.
        const bool fresh = Clock::now() - queue.last_poll < std::chrono::milliseconds(5);
        CollectIncoming();
        // With the last poll 3 ms ago, waiting posts are taken at once; with 6 ms, Qt's events are
        // fetched first. Input fetched now queues up behind the posts collected above.
        if (queue.ready.empty() || !fresh) {
            PollNative();
            CollectIncoming();
        }
    }
    if (auto message = TakePosted(window, first, last, remove)) return message;
    // When the ready queue held only messages that don't match, nothing has been collected yet,
    // and a fitting one may still lie among the incoming.
    CollectIncoming();
    if (auto message = TakePosted(window, first, last, remove)) return message;
    return TakeMade(window, first, last, remove);
}

// Calls the newest hook alone; older ones get their turn if it calls CallNextHookEx. It works on
// the caller's message, so its changes reach the caller.
void RunHooks(MSG& message) {
    const auto& hooks = TheQueue().hooks;
    if (hooks.empty()) return;
    hooks.back().procedure(HC_ACTION, PM_REMOVE, reinterpret_cast<LPARAM>(&message));
}

void NotePress(const QMouseEvent& event) {
    Queue& queue = TheQueue();
    const MousePress press(event);
    // Compared before it is replaced. A third fast press is measured against the second and so
    // counts as quick again.
    queue.quick_click = queue.last_press.IsDoubledBy(press);
    queue.last_press = press;
}

void NoteTaken(MSG& message) {
    Queue& queue = TheQueue();
    // First lets go of the event of the message before at this depth; this one's entry stays until
    // the next is taken.
    HoldEvent(message.event);
    if (message.time) queue.message_time = message.time;
    if (KeptEvent* kept = EventOf(message); kept && kept->event) {
        NoteKeysOfMessage(*kept->event);
        queue.input_by_key = !kept->event->isPointerEvent();
        const QEvent::Type type = kept->event->type();
        if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick)
            NotePress(static_cast<const QMouseEvent&>(*kept->event));
        // Before the hooks, so that they see the message with its final window.
        DirectInput(message, *kept);
    }
    RunHooks(message);
}

void Wait() {
    Queue& queue = TheQueue();
    ShowHeldDrawing();
    // Set before the list is checked: a post from another thread either is already in the list or
    // comes later, sees the flag and wakes the dispatcher. The other way round, a post in between
    // could go unnoticed while Qt sleeps.
    queue.waiting = true;
    bool empty = false;
    {
        const std::lock_guard guard(queue.lock);
        empty = queue.incoming.empty();
    }
    if (empty) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    queue.waiting = false;
    queue.last_poll = Clock::now();
}

// Needs the application to exist at the first call; PostMessageA checks that beforehand.
bool OnOwnThread() {
    static const QThread* own = QCoreApplication::instance()->thread();
    return QThread::currentThread() == own;
}

}  // namespace

MousePress::MousePress(const QMouseEvent& event)
    : time(event.timestamp()), place(event.globalPosition().toPoint()), button(event.button()) {}

// Call it on the earlier press. A next press with a smaller time wraps to a huge difference and
// doesn't count. 6 pixels across and 4 down make 10 and are near enough, 6 and 5 are not.
bool MousePress::IsDoubledBy(const MousePress& next) const {
    constexpr int kNear = 10;  // pixels
    const auto interval = static_cast<std::uint64_t>(QApplication::doubleClickInterval());
    return next.button == button && next.time - time < interval &&
           (next.place - place).manhattanLength() <= kNear;
}

void WakeLoop() {
    Queue& queue = TheQueue();
    if (queue.native_loops > 0) {
        ThePump().Wake();
        return;
    }
    // A loop that isn't asleep comes round to the queue by itself.
    if (!queue.waiting) return;
    const auto* application = QCoreApplication::instance();
    if (auto* dispatcher = QAbstractEventDispatcher::instance(application->thread())) {
        dispatcher->wakeUp();
    }
}

int RunNativeLoop(const std::function<int()>& loop) {
    CountLoop();
    // Creates the pump here, on this thread, before the count lets another thread's WakeLoop reach
    // for it: a QObject belongs to the thread that makes it.
    ThePump();
    ++TheQueue().native_loops;
    // For messages that were waiting already; without it they would lie until the next post.
    WakeLoop();
    // Whoever is asked something needn't wait.
    int waits = 0;
    for (; QGuiApplication::overrideCursor(); ++waits) ShowWaitCursor(false);
    const int result = loop();
    --TheQueue().native_loops;
    for (; waits > 0; --waits) ShowWaitCursor(true);
    return result;
}

unsigned LoopCount() {
    return TheQueue().loops;
}
void CountLoop() {
    ++TheQueue().loops;
}

bool IsInNativeLoop() {
    return TheQueue().native_loops > 0;
}

BOOL GetMessageA(MSG* message, HWND window, UINT first, UINT last) {
    EnsureApplication();
    while (true) {
        // Further in, an outer DispatchMessageA may still be working with the record of an ended
        // window.
        if (CallDepth() == 0) ForgetEndedWindows();
        if (const auto next = Next(window, first, last, true)) {
            *message = *next;
            NoteTaken(*message);
            return message->message != WM_QUIT;
        }
        Wait();
    }
}

// A mere look skips NoteTaken: key state, message time and hooks stay untouched, and input isn't
// directed to its window yet.
BOOL PeekMessageA(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    EnsureApplication();
    if (CallDepth() == 0) ForgetEndedWindows();
    const bool take = (remove & PM_REMOVE) != 0;
    const auto next = Next(window, first, last, take);
    if (!next) {
        // A program that polls without ever waiting doesn't get to Wait, which shows the drawing
        // otherwise.
        ShowHeldDrawing();
        return FALSE;
    }
    *message = *next;
    if (take) NoteTaken(*message);
    return TRUE;
}

void WaitMessage() {
    EnsureApplication();
    while (!Next(nullptr, 0, 0, false)) Wait();
}

BOOL PostMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!QCoreApplication::instance()) return FALSE;
    // Window records are looked up on their own thread alone. From another thread a post to a
    // missing window succeeds, and TakePosted drops it later.
    if (window && OnOwnThread() && !FindWindowRecord(window)) return FALSE;
    Queue& queue = TheQueue();
    {
        const std::lock_guard guard(queue.lock);
        queue.incoming.push_back({window, message, wParam, lParam, 0, {}, 0});
    }
    // Has to follow the push, or the woken loop could find the list empty and sleep again.
    WakeLoop();
    return TRUE;
}

void PostInput(const MSG& message, KeptEvent event) {
    Queue& queue = TheQueue();
    MSG entry = message;
    entry.event = ++queue.last_event;
    entry.time = GetTickCount();
    GetCursorPos(&entry.pt);
    // Keeps earlier posts ahead of this input, and makes the last entry below the true last one.
    // Move, press, move stay three messages; two moves in a row over one window become one.
    CollectIncoming();
    if (message.message == WM_MOUSEMOVE && !queue.ready.empty()) {
        MSG& last = queue.ready.back();
        if (last.message == WM_MOUSEMOVE && last.hwnd == message.hwnd) {
            queue.events.erase(last.event);
            queue.ready.pop_back();
        }
    }
    queue.events[entry.event] = std::move(event);
    queue.ready.push_back(entry);
    WakeLoop();
}

// The pointer holds until the entry is erased; adding other events doesn't move it.
KeptEvent* EventOf(const MSG& message) {
    if (!message.event) return nullptr;
    auto& events = TheQueue().events;
    const auto found = events.find(message.event);
    return found == events.end() ? nullptr : &found->second;
}

// Kept beside the queue, so messages already posted come first. A second call replaces the exit
// code.
void PostQuitMessage(int exit_code) {
    TheQueue().quit = exit_code;
    WakeLoop();
}

BOOL TranslateMessage(const MSG* message) {
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return FALSE;
    const KeptEvent* kept = EventOf(*message);
    if (!kept || !kept->event) return FALSE;
    const auto characters = CharactersOf(kept->event.get());
    Queue& queue = TheQueue();
    const KeptEvent source = *kept;
    // Goes backwards because each character is put in front: for "ab" first b, then a. They thus
    // come in order and ahead of all that waits, such as the next key.
    for (std::size_t index = characters.size(); index-- > 0;) {
        MSG character = *message;
        character.message = message->message == WM_SYSKEYDOWN ? WM_SYSCHAR : WM_CHAR;
        character.wParam = characters[index];
        character.event = 0;
        if (index == 0) {
            // The first character alone carries the event, so that one key isn't played back once
            // per character. It gets a number of its own, since taking it frees the entry of the
            // key press.
            character.event = ++queue.last_event;
            queue.events[character.event] = source;
        }
        queue.ready.push_front(character);
    }
    return !characters.empty();
}

LRESULT DispatchMessageA(const MSG* message) {
    // A timer with a procedure needs no window and goes past the window's handler.
    if (message->message == WM_TIMER && message->lParam) {
        const auto procedure = reinterpret_cast<TIMERPROC>(message->lParam);
        procedure(message->hwnd, WM_TIMER, message->wParam, GetTickCount());
        return 0;
    }
    Window* window = FindWindowRecord(message->hwnd);
    if (!window) return 0;
    if (message->message >= WM_MOUSEMOVE && message->message <= WM_MBUTTONDBLCLK) {
        AskForCursor(message->hwnd, message->message);
        // The handler asked for the cursor may have destroyed the window.
        if (!IsWindow(message->hwnd)) return 0;
    }
    auto& dispatched = TheQueue().dispatched;
    dispatched.push_back(message);
    const LRESULT result = CallWindow(*window, message->message, message->wParam, message->lParam);
    dispatched.pop_back();
    return result;
}

void DispatchInLoop(HWND dialog, MSG& message) {
    if (dialog && IsDialogMessageA(dialog, &message)) return;
    TranslateMessage(&message);
    DispatchMessageA(&message);
}

const QEvent* CurrentEvent(HWND window, UINT message) {
    const auto& dispatched = TheQueue().dispatched;
    if (dispatched.empty()) return nullptr;
    const MSG& current = *dispatched.back();
    // A handler may send further messages while it runs; the event must not be taken for theirs.
    if (current.hwnd != window || current.message != message) return nullptr;
    const KeptEvent* kept = EventOf(current);
    return kept ? kept->event.get() : nullptr;
}

bool PlayBack(HWND window, UINT message) {
    if (!CurrentEvent(window, message)) return false;
    Queue& queue = TheQueue();
    KeptEvent* kept = EventOf(*queue.dispatched.back());
    // The copy shares ownership of the event, which therefore survives if a loop inside the
    // widget's handler drops the entry.
    const KeptEvent source = *kept;
    // Cleared before sending, so that a second call, even from within the widget, returns false.
    kept->widget = nullptr;
    if (!source.widget) return false;
    const QEvent::Type type = source.event->type();
    // Noted before the widget gets the press, as its handler may open a dialog or menu during
    // which LetGoOfPressed has to find it.
    if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick)
        queue.pressed = source.widget;
    if (type == QEvent::MouseButtonRelease) queue.pressed = nullptr;
    queue.played.push_back({source.event.get(), source.widget});
    QCoreApplication::sendEvent(source.widget, source.event.get());
    queue.played.pop_back();
    return true;
}

void LetGoOfPressed(const QWidget* around) {
    const QPointer<QWidget> widget = TheQueue().pressed;
    if (!widget || (around && around != widget && !around->isAncestorOf(widget))) return;
    // Forgotten before anything is sent, so a call from within the handlers below finds nothing to
    // let go. Widgets of other kinds are forgotten without a release.
    TheQueue().pressed = nullptr;
    const bool is_button = qobject_cast<QAbstractButton*>(widget) != nullptr;
    // A text would take the release for a click on what is marked in it.
    if (!is_button && !qobject_cast<QAbstractSlider*>(widget)) return;
    // Widget coordinates start at 0, so this point lies outside: the button comes up without a
    // click.
    constexpr QPointF kBeside(-1, -1);
    // Only a button that the mouse has left tells that it was let go.
    if (is_button) {
        QMouseEvent leave(QEvent::MouseMove, kBeside, kBeside, Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(widget, &leave);
    }
    QMouseEvent release(QEvent::MouseButtonRelease, kBeside, kBeside, Qt::LeftButton, {}, {});
    // The move may have led to the widget's deletion, which empties the QPointer.
    if (widget) QCoreApplication::sendEvent(widget, &release);
}

const QObject* PlayedInto(const QEvent* event) {
    for (const auto& played : TheQueue().played) {
        if (played.event == event) return played.target;
    }
    return nullptr;
}

// Looks at the innermost playback. For a button in a group on a page it is true for group and
// page, but false for the button itself.
bool IsAroundPlayed(const QObject& object) {
    const auto& played = TheQueue().played;
    if (played.empty()) return false;
    for (const QObject* inner = played.back().target; inner; inner = inner->parent()) {
        if (inner == &object) return inner != played.back().target;
    }
    return false;
}

HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE, DWORD) {
    if (kind != WH_GETMESSAGE || !procedure) return nullptr;
    Queue& queue = TheQueue();
    // A running number, not an address; counting up first keeps it from being null.
    const auto handle = reinterpret_cast<HHOOK>(++queue.last_hook);
    queue.hooks.push_back({handle, procedure});
    return handle;
}

BOOL UnhookWindowsHookEx(HHOOK hook) {
    return std::erase_if(TheQueue().hooks,
                         [hook](const Hook& entry) { return entry.handle == hook; }) > 0;
}

LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam) {
    const auto& hooks = TheQueue().hooks;
    // Starts at 1, because the oldest hook has none after it; for that one, as for an unknown
    // handle, the result is 0.
    for (std::size_t index = 1; index < hooks.size(); ++index) {
        if (hooks[index].handle == hook) return hooks[index - 1].procedure(code, wParam, lParam);
    }
    return 0;
}

DWORD GetMessageTime() {
    return TheQueue().message_time;
}

bool IsInputByKey() {
    return TheQueue().input_by_key;
}

// The mark outlasts its press: release and moves after it count as well, until the next press. A
// key taken in between hides it while it is the last input.
bool IsQuickClick() {
    return TheQueue().quick_click && !IsInputByKey();
}

// From the steady clock, so setting the system's time doesn't disturb it. The cut to DWORD makes
// it wrap round in the long run: compare times by their difference.
DWORD GetTickCount() {
    const auto since_start = Clock::now().time_since_epoch();
    return static_cast<DWORD>(
        std::chrono::duration_cast<std::chrono::milliseconds>(since_start).count());
}
