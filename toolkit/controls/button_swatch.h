#pragma once

#include "platform/windows/window_types.h"
#include "raster/image.h"

// The picture that a button shows of a colour, a pattern or none. The button gets back what it
// showed before when the swatch goes.
class ButtonSwatch {
public:
    ButtonSwatch() = default;
    ~ButtonSwatch() { Release(); }
    ButtonSwatch(const ButtonSwatch&) = delete;
    ButtonSwatch& operator=(const ButtonSwatch&) = delete;

    void SetButton(HWND button);
    void ShowColor(COLORREF color);
    // A red line from corner to corner.
    void ShowNone();
    // A grey line for objects that differ.
    void ShowMixed();
    // Fitted into the button.
    void ShowPicture(const CRV_Image& image);
    void Release();

private:
    [[nodiscard]] SIZE Size() const;
    void Show(HBITMAP bitmap);

    HWND button_ = nullptr;
    HBITMAP bitmap_ = nullptr;
    LPARAM previous_image_ = 0;
};
