#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>

#include "platform/controls/control.h"

namespace {

struct Selection {
    int start = 0;
    int end = 0;
};

// A field of one line, or of several.
class EditControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        // The edit part of a combo box is there already.
        if (auto* combo = qobject_cast<QComboBox*>(parent); combo && combo->isEditable()) {
            Watch(window, *combo->lineEdit());
            return combo->lineEdit();
        }
        return (window.style & ES_MULTILINE) ? CreateLines(window, parent)
                                             : CreateLine(window, parent);
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* line = WidgetAs<QLineEdit>(window);
        auto* lines = WidgetAs<QPlainTextEdit>(window);
        if (!line && !lines) return Control::Handle(window, message, wParam, lParam);
        switch (message) {
            case WM_SETTEXT: {
                const auto text = QString::fromUtf8(reinterpret_cast<const char*>(lParam));
                if (line) line->setText(text);
                if (lines) lines->setPlainText(QString(text).replace("\r\n", "\n"));
                return TRUE;
            }
            case WM_GETTEXT:
                return CopyText(TextOf(window), reinterpret_cast<char*>(lParam),
                                static_cast<int>(wParam));
            case WM_GETTEXTLENGTH:
                return static_cast<LRESULT>(TextOf(window).size());
            case WM_GETDLGCODE:
                return DialogCode(lines != nullptr, static_cast<int>(wParam));
            case WM_SETFOCUS:
                NotifyCommand(window, EN_SETFOCUS);
                return 0;
            case WM_KILLFOCUS:
                NotifyCommand(window, EN_KILLFOCUS);
                return 0;
            case EM_GETSEL: {
                const Selection selection = SelectionOf(window);
                if (wParam) *reinterpret_cast<DWORD*>(wParam) = static_cast<DWORD>(selection.start);
                if (lParam) *reinterpret_cast<DWORD*>(lParam) = static_cast<DWORD>(selection.end);
                return MAKELPARAM(selection.start, selection.end);
            }
            case EM_SETSEL:
                Select(window, static_cast<int>(wParam), static_cast<int>(lParam));
                return 0;
            case EM_REPLACESEL: {
                const auto text = QString::fromUtf8(reinterpret_cast<const char*>(lParam));
                if (line) line->insert(text);
                if (lines) lines->insertPlainText(text);
                return 0;
            }
            case EM_SETLIMITTEXT:
                if (line) line->setMaxLength(wParam == 0 ? 32767 : static_cast<int>(wParam));
                return 0;
            case WM_LBUTTONDBLCLK:
                Control::Handle(window, message, wParam, lParam);
                if (line) MarkUpToBlanks(*line);
                return 0;
            case EM_SETREADONLY:
                if (line) line->setReadOnly(wParam != 0);
                if (lines) lines->setReadOnly(wParam != 0);
                return TRUE;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

private:
    static void Watch(const Window& window, QLineEdit& line) {
        const HWND handle = window.handle;
        QObject::connect(&line, &QLineEdit::textChanged, [handle] { Changed(handle); });
    }

    static void Changed(HWND handle) {
        const Window* window = FindWindowRecord(handle);
        if (window && window->created) NotifyCommand(*window, EN_CHANGE);
    }

    static QWidget* CreateLine(const Window& window, QWidget* parent) {
        auto line = std::make_unique<QLineEdit>(QString::fromUtf8(window.text), parent);
        PrepareWidget(*line);
        line->setAcceptDrops(false);
        line->setFrame((window.style & WS_BORDER) || (window.extended_style & WS_EX_CLIENTEDGE));
        line->setReadOnly(window.style & ES_READONLY);
        if (window.style & ES_PASSWORD) line->setEchoMode(QLineEdit::Password);
        if (window.style & ES_RIGHT) line->setAlignment(Qt::AlignRight);
        if (window.style & ES_CENTER) line->setAlignment(Qt::AlignHCenter);
        Watch(window, *line);
        return line.release();
    }

    static QWidget* CreateLines(const Window& window, QWidget* parent) {
        auto lines = std::make_unique<QPlainTextEdit>(QString::fromUtf8(window.text), parent);
        PrepareWidget(*lines);
        lines->setAcceptDrops(false);
        lines->setTabChangesFocus(true);
        lines->setReadOnly(window.style & ES_READONLY);
        const HWND handle = window.handle;
        QObject::connect(lines.get(), &QPlainTextEdit::textChanged, [handle] { Changed(handle); });
        return lines.release();
    }

    // Lines are parted by carriage return and line feed, as stored notes have them.
    static std::string TextOf(const Window& window) {
        if (const auto* line = WidgetAs<QLineEdit>(window)) return line->text().toStdString();
        const auto* lines = WidgetAs<QPlainTextEdit>(window);
        return lines ? lines->toPlainText().replace("\n", "\r\n").toStdString() : std::string();
    }

    // Longer texts aren't marked when Tab leads to them: the next key would replace them.
    static LRESULT DialogCode(bool several_lines, int key) {
        const LRESULT code = DLGC_WANTCHARS | DLGC_WANTARROWS;
        if (!several_lines) return code | DLGC_HASSETSEL;
        return key == VK_RETURN ? code | DLGC_WANTALLKEYS : code;
    }

    // A double click marks a word, and of a number only what stands on one side of its point.
    static void MarkUpToBlanks(QLineEdit& line) {
        if (!line.hasSelectedText()) return;
        const QString text = line.text();
        const auto start = text.lastIndexOf(' ', line.selectionStart()) + 1;
        const auto blank = text.indexOf(' ', start);
        const auto end = blank < 0 ? text.size() : blank;
        line.setSelection(static_cast<int>(start), static_cast<int>(end - start));
    }

    static Selection SelectionOf(const Window& window) {
        if (const auto* line = WidgetAs<QLineEdit>(window)) {
            if (!line->hasSelectedText()) return {line->cursorPosition(), line->cursorPosition()};
            return {line->selectionStart(), line->selectionEnd()};
        }
        const QTextCursor cursor = WidgetAs<QPlainTextEdit>(window)->textCursor();
        return {cursor.selectionStart(), cursor.selectionEnd()};
    }

    static void Select(const Window& window, int start, int end) {
        if (auto* line = WidgetAs<QLineEdit>(window)) {
            const int length = static_cast<int>(line->text().size());
            const int last = end < 0 ? length : std::min(end, length);
            const int first = std::clamp(start, 0, last);
            start < 0 ? line->deselect() : line->setSelection(first, last - first);
            return;
        }
        auto* lines = WidgetAs<QPlainTextEdit>(window);
        const int length = std::max(0, lines->document()->characterCount() - 1);
        QTextCursor cursor = lines->textCursor();
        cursor.setPosition(std::clamp(start, 0, length));
        cursor.setPosition(end < 0 ? length : std::min(end, length), QTextCursor::KeepAnchor);
        lines->setTextCursor(cursor);
    }
};

}  // namespace

std::unique_ptr<Control> MakeEdit() {
    return std::make_unique<EditControl>();
}
