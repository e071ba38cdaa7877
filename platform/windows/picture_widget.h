#pragma once

#include <QMenuBar>
#include <QPointer>
#include <QWidget>

#include "platform/windows/window_types.h"

// The widget of a window of our own: it copies out what the program has painted into the window's
// picture, and tells the window what happens to it.
class PictureWidget : public QWidget {
public:
    PictureWidget(HWND window, QWidget* parent, Qt::WindowFlags flags);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    HWND window_;
};

// The outside of a window with a menu bar: the bar above, the client area below.
class MenuFrame : public QWidget {
public:
    MenuFrame(HWND window, QWidget* parent, Qt::WindowFlags flags);

    [[nodiscard]] QMenuBar& Bar() { return *bar_; }
    [[nodiscard]] int BarHeight() const;
    void Place(QWidget& client);

protected:
    bool event(QEvent* event) override;

private:
    HWND window_;
    QPointer<QWidget> client_;  // before the bar, whose making sends events here
    QMenuBar* bar_;
};

// What the outermost widget of a top-level window hears: its closing and its activation.
bool HandleTopLevelEvent(HWND window, QEvent& event);
