#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <array>
#include <bitset>
#include <map>

#include "platform/windows/held_keys.h"
#include "platform/windows/message_queue.h"

namespace {

using KeySet = std::bitset<256>;

struct Keyboard {
    KeySet now;         // as the events come
    KeySet at_message;  // as they stood when the last message taken was made
};

Keyboard& TheKeyboard() {
    static Keyboard keyboard;
    return keyboard;
}

// Numbers of the right-hand keys in the keyboard system of X.
constexpr quint32 kRightShift = 0xffe2;
constexpr quint32 kRightControl = 0xffe4;
constexpr quint32 kRightAlt = 0xffea;

const std::map<int, int>& KeyNumbers() {
    static const std::map<int, int> numbers = {
        {Qt::Key_Backspace, VK_BACK},
        {Qt::Key_Tab, VK_TAB},
        {Qt::Key_Backtab, VK_TAB},
        {Qt::Key_Return, VK_RETURN},
        {Qt::Key_Enter, VK_RETURN},
        {Qt::Key_Shift, VK_SHIFT},
        {Qt::Key_Control, VK_CONTROL},
        {Qt::Key_Alt, VK_MENU},
        {Qt::Key_AltGr, VK_MENU},
        {Qt::Key_Pause, VK_PAUSE},
        {Qt::Key_CapsLock, VK_CAPITAL},
        {Qt::Key_Escape, VK_ESCAPE},
        {Qt::Key_Space, VK_SPACE},
        {Qt::Key_PageUp, VK_PRIOR},
        {Qt::Key_PageDown, VK_NEXT},
        {Qt::Key_End, VK_END},
        {Qt::Key_Home, VK_HOME},
        {Qt::Key_Left, VK_LEFT},
        {Qt::Key_Up, VK_UP},
        {Qt::Key_Right, VK_RIGHT},
        {Qt::Key_Down, VK_DOWN},
        {Qt::Key_Insert, VK_INSERT},
        {Qt::Key_Delete, VK_DELETE},
        {Qt::Key_Super_L, VK_LWIN},
        {Qt::Key_Menu, VK_APPS},
        {Qt::Key_Semicolon, VK_OEM_1},
        {Qt::Key_Colon, VK_OEM_1},
        {Qt::Key_Equal, VK_OEM_PLUS},
        {Qt::Key_Plus, VK_OEM_PLUS},
        {Qt::Key_Comma, VK_OEM_COMMA},
        {Qt::Key_Less, VK_OEM_COMMA},
        {Qt::Key_Minus, VK_OEM_MINUS},
        {Qt::Key_Underscore, VK_OEM_MINUS},
        {Qt::Key_Period, VK_OEM_PERIOD},
        {Qt::Key_Greater, VK_OEM_PERIOD},
        {Qt::Key_Slash, VK_OEM_2},
        {Qt::Key_Question, VK_OEM_2},
        {Qt::Key_QuoteLeft, VK_OEM_3},
        {Qt::Key_AsciiTilde, VK_OEM_3},
        {Qt::Key_BracketLeft, VK_OEM_4},
        {Qt::Key_BraceLeft, VK_OEM_4},
        {Qt::Key_Backslash, VK_OEM_5},
        {Qt::Key_Bar, VK_OEM_5},
        {Qt::Key_BracketRight, VK_OEM_6},
        {Qt::Key_BraceRight, VK_OEM_6},
        {Qt::Key_Apostrophe, VK_OEM_7},
        {Qt::Key_QuoteDbl, VK_OEM_7},
        {Qt::Key_Exclam, '1'},
        {Qt::Key_At, '2'},
        {Qt::Key_NumberSign, '3'},
        {Qt::Key_Dollar, '4'},
        {Qt::Key_Percent, '5'},
        {Qt::Key_AsciiCircum, '6'},
        {Qt::Key_Ampersand, '7'},
        {Qt::Key_Asterisk, '8'},
        {Qt::Key_ParenLeft, '9'},
        {Qt::Key_ParenRight, '0'},
    };
    return numbers;
}

int KeypadKey(int key) {
    if (key >= Qt::Key_0 && key <= Qt::Key_9) return VK_NUMPAD0 + key - Qt::Key_0;
    switch (key) {
        case Qt::Key_Plus:
            return VK_ADD;
        case Qt::Key_Minus:
            return VK_SUBTRACT;
        case Qt::Key_Asterisk:
            return VK_MULTIPLY;
        case Qt::Key_Slash:
            return VK_DIVIDE;
        case Qt::Key_Period:
        case Qt::Key_Comma:
            return VK_DECIMAL;
        default:
            return 0;
    }
}

// The number of a digit's key in the top row. Some layouts write other characters with it, but it
// stays the digit's key. Only X tells its place; others give 0.
int DigitKey(const QKeyEvent& event) {
    constexpr quint32 kFirstPlace = 10;
    const quint32 place = event.nativeScanCode();
    if (place < kFirstPlace || place >= kFirstPlace + 10) return 0;
    return '0' + static_cast<int>(place - kFirstPlace + 1) % 10;
}

void SetModifier(KeySet& keys, bool down, int either, int left, int right) {
    if (!down) {
        keys.reset(static_cast<std::size_t>(left));
        keys.reset(static_cast<std::size_t>(right));
    } else if (!keys[static_cast<std::size_t>(left)] && !keys[static_cast<std::size_t>(right)]) {
        keys.set(static_cast<std::size_t>(left));
    }
    keys.set(static_cast<std::size_t>(either), down);
}

void SetModifiers(KeySet& keys, Qt::KeyboardModifiers modifiers) {
    SetModifier(keys, modifiers & Qt::ShiftModifier, VK_SHIFT, VK_LSHIFT, VK_RSHIFT);
    SetModifier(keys, modifiers & Qt::ControlModifier, VK_CONTROL, VK_LCONTROL, VK_RCONTROL);
    SetModifier(keys, modifiers & Qt::AltModifier, VK_MENU, VK_LMENU, VK_RMENU);
}

struct SidedKey {
    int key;
    quint32 right_number;
    int either;
    int left;
    int right;
};

constexpr std::array<SidedKey, 3> kSidedKeys = {{
    {Qt::Key_Shift, kRightShift, VK_SHIFT, VK_LSHIFT, VK_RSHIFT},
    {Qt::Key_Control, kRightControl, VK_CONTROL, VK_LCONTROL, VK_RCONTROL},
    {Qt::Key_Alt, kRightAlt, VK_MENU, VK_LMENU, VK_RMENU},
}};

void ApplyKey(KeySet& keys, const QKeyEvent& event) {
    const bool down = event.type() == QEvent::KeyPress;
    for (const auto& sided : kSidedKeys) {
        if (sided.key != event.key()) continue;
        const bool is_right = event.nativeVirtualKey() == sided.right_number;
        keys.set(static_cast<std::size_t>(is_right ? sided.right : sided.left), down);
        keys.set(static_cast<std::size_t>(sided.either),
                 keys[static_cast<std::size_t>(sided.left)] ||
                     keys[static_cast<std::size_t>(sided.right)]);
        return;
    }
    // Of a modifier key itself the event doesn't tell yet what it changes.
    SetModifiers(keys, event.modifiers());
    keys.set(static_cast<std::size_t>(VirtualKey(event)), down);
}

void Apply(KeySet& keys, const QEvent& event) {
    if (event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease) {
        ApplyKey(keys, static_cast<const QKeyEvent&>(event));
        return;
    }
    if (!event.isPointerEvent()) return;
    const auto& pointer = static_cast<const QSinglePointEvent&>(event);
    SetModifiers(keys, pointer.modifiers());
    keys.set(VK_LBUTTON, pointer.buttons() & Qt::LeftButton);
    keys.set(VK_RBUTTON, pointer.buttons() & Qt::RightButton);
    keys.set(VK_MBUTTON, pointer.buttons() & Qt::MiddleButton);
}

std::int16_t StateOf(const KeySet& keys, int key) {
    const bool down = key >= 0 && key < 256 && keys[static_cast<std::size_t>(key)];
    return down ? static_cast<std::int16_t>(0x8000) : std::int16_t{0};
}

}  // namespace

int VirtualKey(const QKeyEvent& event) {
    const int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier) {
        if (const int keypad = KeypadKey(key)) return keypad;
    }
    if ((key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9)) {
        return key;
    }
    if (const int digit = DigitKey(event)) return digit;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return VK_F1 + key - Qt::Key_F1;
    const auto found = KeyNumbers().find(key);
    return found == KeyNumbers().end() ? 0 : found->second;
}

std::vector<char32_t> CharactersOf(const QEvent* event) {
    if (!event || event->type() != QEvent::KeyPress) return {};
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const int number = VirtualKey(key);
    const bool control = key.modifiers() & Qt::ControlModifier;
    const bool alternate = key.modifiers() & Qt::AltModifier;
    if (control && !alternate) {
        if (number >= 'A' && number <= 'Z') return {static_cast<char32_t>(number - 'A' + 1)};
        if (number == VK_BACK) return {0x7F};
        if (number == VK_RETURN) return {U'\n'};
        return {};
    }
    if (number == VK_RETURN) return {U'\r'};
    if (number == VK_BACK || number == VK_TAB || number == VK_ESCAPE) {
        return {static_cast<char32_t>(number)};
    }
    std::vector<char32_t> characters;
    for (const char32_t character : key.text().toUcs4()) {
        if (character >= U' ' && character != 0x7F) characters.push_back(character);
    }
    return characters;
}

void NoteKeysNow(const QEvent& event) {
    Apply(TheKeyboard().now, event);
}
void NoteKeysOfMessage(const QEvent& event) {
    Apply(TheKeyboard().at_message, event);
}

namespace {

// A release over a window that waits for a message box never reaches the window.
std::optional<bool> IsButtonHeld(int key) {
    const Qt::MouseButtons held = QGuiApplication::mouseButtons();
    if (key == VK_LBUTTON) return held.testFlag(Qt::LeftButton);
    if (key == VK_RBUTTON) return held.testFlag(Qt::RightButton);
    if (key == VK_MBUTTON) return held.testFlag(Qt::MiddleButton);
    return std::nullopt;
}

}  // namespace

std::int16_t GetAsyncKeyState(int key) {
    const auto button = IsButtonHeld(key);
    const auto held = button ? button : IsKeyHeld(key);
    if (!held) return StateOf(TheKeyboard().now, key);
    return *held ? static_cast<std::int16_t>(0x8000) : std::int16_t{0};
}

std::int16_t GetKeyState(int key) {
    // While the program starts, no message has told of the keys yet.
    return GetMessageTime() == 0 ? GetAsyncKeyState(key) : StateOf(TheKeyboard().at_message, key);
}
