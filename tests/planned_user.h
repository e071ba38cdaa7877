#pragma once

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>
#include <chrono>
#include <deque>
#include <functional>
#include <string>
#include <utility>

#include "tests/window_driver.h"

// A user whose steps are planned ahead, each for the moment when its window is there. So a test can
// follow the program through dialogs and menus that run loops of their own.
class PlannedUser : public WindowTest {
protected:
    using WindowTest::Press;

    void TearDown() override {
        EXPECT_TRUE(steps_.empty()) << "The user still waits for " << steps_.front().what;
        WindowTest::TearDown();
    }

    void When(std::string what, std::function<bool()> ready, std::function<void()> act) {
        steps_.push_back({std::move(what), std::move(ready), std::move(act)});
        if (steps_.size() == 1) Watch();
    }
    // Once a dialog with that item is in front.
    void InDialogWith(int item, std::function<void(HWND)> act) {
        When(
            "the dialog with " + std::to_string(item),
            [item] { return FindDialog(item) && !QApplication::activeModalWidget(); },
            [item, act = std::move(act)] { act(FindDialog(item)); });
    }
    void Press(int item) {
        InDialogWith(item, [item](HWND dialog) { Click(GetDlgItem(dialog, item)); });
    }
    // The key goes to the next dialog.
    void PressNext(Qt::Key key) {
        InDialogWith(IDOK, [key](HWND dialog) { Key(dialog, key); });
    }
    // Reads a message and answers it with the button.
    void Answer(const std::string& beginning,
                QMessageBox::StandardButton button = QMessageBox::Ok) {
        When(
            "\"" + beginning + "\"", [] { return Message() != nullptr; },
            [beginning, button] {
                EXPECT_EQ(Message()->text().toStdString().substr(0, beginning.size()), beginning);
                Message()->button(button)->click();
            });
    }

    // The message in front; null without any.
    static QMessageBox* Message() {
        return qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
    }

    static HWND FindDialog(int item) {
        struct Search {
            int item;
            HWND found;
        } search{item, nullptr};
        EnumThreadWindows(
            GetCurrentThreadId(),
            [](HWND window, LPARAM data) -> BOOL {
                auto& wanted = *reinterpret_cast<Search*>(data);
                if (GetDlgItem(window, wanted.item) && IsWindowEnabled(window) &&
                    IsWindowVisible(window)) {
                    wanted.found = window;
                }
                return wanted.found == nullptr;
            },
            reinterpret_cast<LPARAM>(&search));
        return search.found;
    }

private:
    struct Step {
        std::string what;
        std::function<bool()> ready;
        std::function<void()> act;
    };

    using Clock = std::chrono::steady_clock;

    // The program may wait for a thread or another program itself, and long on a busy machine.
    void Watch(Clock::time_point patience_ends = Clock::now() + std::chrono::minutes(4)) {
        Later([this, patience_ends] {
            if (!steps_.front().ready()) {
                if (Clock::now() > patience_ends) {
                    ADD_FAILURE() << "Nothing came of " << steps_.front().what;
                    std::abort();  // the dialogs would wait for ever
                }
                constexpr std::chrono::milliseconds kNextLook{2};
                return QTimer::singleShot(kNextLook,
                                          [this, patience_ends] { Watch(patience_ends); });
            }
            const Step step = std::move(steps_.front());
            steps_.pop_front();
            // What the step opens may need the next one.
            if (!steps_.empty()) Watch();
            step.act();
        });
    }

    std::deque<Step> steps_;
};
