#pragma once

#include <gtest/gtest.h>

#include <QPoint>
#include <Qt>
#include <functional>
#include <string>

#include "platform/controls/controls.h"
#include "platform/windows/dialogs.h"

// Windows driven as a person drives them: with keys and clicks that enter through Qt's windows.
class WindowTest : public ::testing::Test {
protected:
    void SetUp() override;
    void TearDown() override;

    // Dispatches, by way of the dialog's keys, everything that waits.
    static void Run(HWND dialog);
    // What a loop of the program would do with one message.
    static void Dispatch(HWND dialog, MSG& message);

    static void Key(HWND window, Qt::Key key, Qt::KeyboardModifiers modifiers = {});
    // So long that it comes four times.
    static void HoldKey(HWND window, Qt::Key key, Qt::KeyboardModifiers modifiers = {});
    static void Type(HWND window, const char* text);
    // As of a key that is still held.
    static void Repeat(HWND window, char character);
    static void Click(HWND window, Qt::MouseButton button = Qt::LeftButton);
    static void ClickAt(HWND window, QPoint point, Qt::MouseButton button = Qt::LeftButton);
    // So soon after another click as the second one of a double click.
    static void ClickAgain(HWND window);
    static void DoubleClick(HWND window);
    static void DoubleClickAt(HWND window, QPoint point);
    static void Press(HWND window, QPoint point);
    static void MoveTo(HWND window, QPoint point);
    static void Release(HWND window, QPoint point);
    static void Wheel(HWND window, int delta);

    // The control of that number that shows, however deep it lies in the window; null without any.
    static HWND ShownControl(HWND window, int id);
    // What a person sees at that point of the window.
    static COLORREF ShownColor(HWND window, QPoint point);
};

// Runs as soon as the program has nothing left to do, from inside of whatever loop is running then.
void Later(std::function<void()> action);
