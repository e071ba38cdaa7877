#pragma once

#include <string>

#include "toolkit/drawing/gdi_canvas.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// The program's picture with its version, drawn once and copied to the window.
class LogoPicture {
public:
    // False when there is no such picture; it is empty then.
    bool Draw(int logo_id, int text_left, int text_top);

    [[nodiscard]] const CRV_GdiCanvas& GetCanvas() const { return canvas_; }

private:
    CRV_GdiCanvas canvas_;
};

// What the user sees while the program starts, with a line that tells how far it has come.
class CRV_XAppSplashScreen : public Form {
public:
    static constexpr int kTemplate = 214;
    CRV_XAppSplashScreen() : Form(kTemplate) {}

    ~CRV_XAppSplashScreen() override;

    bool CreateSplash();
    void SetStatus(const std::string& text);

protected:
    bool OnInitDialog() override;

private:
    LogoPicture logo_;
    RECT status_strip_;
};

// The status line of the splash window, if there is one now.
void SplashSetStatus(const std::string& text);
void SplashSetStatus(int text_id);

// Goes with a click, Enter or Escape.
class CRV_XAppAboutBox : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 208;
    CRV_XAppAboutBox() : CRV_OkCancelDialog(kTemplate) {}

protected:
    bool OnInitDialog() override;
    bool OnClose() override;
    bool OnLButtonDown(int x, int y, int keys) override;

private:
    LogoPicture logo_;
};

void ShowAboutBox(WindowRef owner);
