#include <QAbstractButton>
#include <QMessageBox>
#include <QPushButton>

#include "platform/desktop/common_dialogs.h"
#include "platform/desktop/desktop_frame.h"
#include "platform/windows/native_windows.h"

namespace {

struct AnswerButton {
    QMessageBox::StandardButton button;
    int answer;
};

constexpr AnswerButton kAnswers[] = {
    {QMessageBox::Ok, IDOK},
    {QMessageBox::Cancel, IDCANCEL},
    {QMessageBox::Yes, IDYES},
    {QMessageBox::No, IDNO},
};

// In the order in which the default flags count them.
std::vector<QMessageBox::StandardButton> Buttons(UINT flags) {
    switch (flags & 0xF) {
        case MB_OKCANCEL:
            return {QMessageBox::Ok, QMessageBox::Cancel};
        case MB_YESNOCANCEL:
            return {QMessageBox::Yes, QMessageBox::No, QMessageBox::Cancel};
        case MB_YESNO:
            return {QMessageBox::Yes, QMessageBox::No};
        default:
            return {QMessageBox::Ok};
    }
}

QMessageBox::Icon Icon(UINT flags) {
    switch (flags & 0xF0) {
        case MB_ICONERROR:
            return QMessageBox::Critical;
        case MB_ICONQUESTION:
            return QMessageBox::Question;
        case MB_ICONEXCLAMATION:
            return QMessageBox::Warning;
        case MB_ICONINFORMATION:
            return QMessageBox::Information;
        default:
            return QMessageBox::NoIcon;
    }
}

}  // namespace

int MessageBoxA(HWND owner, const std::string& text, const std::string& caption, UINT flags) {
    // Over a window that doesn't show yet, it would stand in the screen's corner.
    QWidget* const around = IsWindowVisible(owner) ? NativeWidget(owner) : nullptr;
    QMessageBox box(around != nullptr ? around->window() : nullptr);
    box.setWindowTitle(QString::fromStdString(caption));
    box.setTextFormat(Qt::PlainText);
    box.setText(QString::fromStdString(text));
    box.setIcon(Icon(flags));
    const std::vector<QMessageBox::StandardButton> buttons = Buttons(flags);
    for (const QMessageBox::StandardButton button : buttons) box.addButton(button);
    const std::size_t wanted = (flags & 0xF00) >> 8;
    box.setDefaultButton(wanted < buttons.size() ? buttons[wanted] : buttons[0]);
    // Escape would press "No", which is an answer.
    if ((flags & 0xF) == MB_YESNO) {
        QPushButton* const none = box.addButton(QMessageBox::Cancel);
        none->hide();
        box.setEscapeButton(none);
    }
    const int pressed = RunDialog(box);
    for (const AnswerButton& answer : kAnswers)
        if (answer.button == pressed) return answer.answer;
    return IDCANCEL;
}
