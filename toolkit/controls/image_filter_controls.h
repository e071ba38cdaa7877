#pragma once

#include "raster/image_filter.h"
#include "toolkit/controls/event.h"
#include "toolkit/controls/number_box.h"
#include "toolkit/controls/slider.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/windows/dialog.h"

// Brightness and contrast of a picture, set in a dialog: each has a field and a slider. The dialog
// hands its commands and scroll messages on.
class ImageFilterControls {
public:
    explicit ImageFilterControls(CRV_ImageFilterBrightness& filter);

    // Makes the dialog higher and puts the controls into it.
    bool CreateControls(HWND dialog, POINT position);
    void DestroyControls();

    // True for a command of these controls.
    bool OnCommand(int id);
    void OnScroll(int request, HWND sender);

    TRV_Event<CRV_ImageFilter*> change_event;  // the user has changed a setting

private:
    // One setting with what shows it.
    struct Setting {
        int* value = nullptr;
        CRV_ControlStaticText label;
        CRV_ControlEditBox box;
        CRV_ControlSlider slider;
    };

    bool Create(Setting& setting, HWND dialog, POINT position, int first_id, const char* title);
    void TakeFromBox(Setting& setting);
    void TakeFromSlider(Setting& setting);
    void Change(Setting& setting, int value);

    CRV_ImageFilterBrightness* filter_;
    Setting brightness_;
    Setting contrast_;
};
