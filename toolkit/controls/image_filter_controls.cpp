#include "toolkit/controls/image_filter_controls.h"

#include <algorithm>

namespace {

constexpr int kLimit = 100;
constexpr int kHeight = 120;  // of all controls together
constexpr int kSettingHeight = 64;

constexpr int kBrightnessIds = 1000;  // label, slider, field
constexpr int kContrastIds = 1003;

RECT Place(POINT position, const RECT& rect) {
    return {position.x + rect.left, position.y + rect.top, position.x + rect.right,
            position.y + rect.bottom};
}

}  // namespace

ImageFilterControls::ImageFilterControls(CRV_ImageFilterBrightness& filter) : filter_(&filter) {
    brightness_.value = &filter.brightness;
    contrast_.value = &filter.contrast;
}

bool ImageFilterControls::CreateControls(HWND dialog, POINT position) {
    RECT window;
    GetWindowRect(dialog, &window);
    SetWindowPos(dialog, nullptr, 0, 0, window.right - window.left,
                 window.bottom - window.top + kHeight, SWP_NOMOVE | SWP_NOZORDER);
    const POINT below{position.x, position.y + kSettingHeight};
    return Create(brightness_, dialog, position, kBrightnessIds, "Brightness:") &&
           Create(contrast_, dialog, below, kContrastIds, "Contrast:");
}

bool ImageFilterControls::Create(Setting& setting, HWND dialog, POINT position, int first_id,
                                 const char* title) {
    if (!setting.label.Create(dialog, first_id, Place(position, {0, 0, 125, 20}), title) ||
        !setting.box.Create(dialog, first_id + 2, Place(position, {133, 0, 178, 20}), "") ||
        !setting.slider.Create(dialog, first_id + 1, Place(position, {0, 24, 208, 44}), "")) {
        return false;
    }
    setting.box.SetKind(EditKind::SignedInteger);
    setting.slider.SetRange(-kLimit, kLimit);
    setting.slider.SetValue(*setting.value);
    return setting.box.SetTextInt(*setting.value);
}

void ImageFilterControls::DestroyControls() {
    for (Setting* setting : {&brightness_, &contrast_}) {
        setting->label.DestroyWindow();
        setting->box.DestroyWindow();
        setting->slider.DestroyWindow();
    }
}

bool ImageFilterControls::OnCommand(int id) {
    for (Setting* setting : {&brightness_, &contrast_}) {
        if (id == setting->box.GetId()) {
            TakeFromBox(*setting);
        } else if (id == setting->slider.GetId()) {
            TakeFromSlider(*setting);
        } else {
            continue;
        }
        return true;
    }
    return false;
}

void ImageFilterControls::OnScroll(int request, HWND sender) {
    if (request == SB_THUMBTRACK) return;
    for (Setting* setting : {&brightness_, &contrast_}) {
        if (sender == setting->slider.GetHandle()) TakeFromSlider(*setting);
    }
}

void ImageFilterControls::TakeFromBox(Setting& setting) {
    const int typed = setting.box.GetIntValue();
    const int value = std::clamp(typed, -kLimit, kLimit);
    if (value != typed) setting.box.SetTextInt(value);
    setting.slider.SetValue(value);
    Change(setting, value);
}

void ImageFilterControls::TakeFromSlider(Setting& setting) {
    const int value = setting.slider.GetValue();
    if (value == *setting.value) return;
    Change(setting, value);
    setting.box.SetTextInt(value);
}

void ImageFilterControls::Change(Setting& setting, int value) {
    if (*setting.value == value) return;
    *setting.value = value;
    change_event.Fire(filter_);
}
