#include "app/splash.h"

#include <algorithm>

#include "foundation/string_buffer.h"
#include "platform/drawing/icon.h"
#include "platform/system/resources.h"
#include "toolkit/picture_ids.h"
#include "toolkit/text_ids.h"

namespace {

constexpr int kTextLeft = 10;
constexpr int kTextTop = 20;
constexpr int kLineHeight = 14;
constexpr int kStatusLeft = 10;
constexpr int kStatusBaseline = 200;
constexpr TextId::Id kNoticeTexts[] = {TextId::DesignDrawCut, TextId::ForYourCutter};

CRV_XAppSplashScreen* splash_screen = nullptr;

// Makes the window as large as the picture that fills it.
void FitToPicture(HWND window, const RECT& picture) {
    RECT outer, inner;
    GetWindowRect(window, &outer);
    GetClientRect(window, &inner);
    const int width = outer.right - outer.left - inner.right + picture.right;
    const int height = outer.bottom - outer.top - inner.bottom + picture.bottom;
    SetWindowPos(window, nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool PaintLogo(const LogoPicture& logo, HWND window) {
    PAINTSTRUCT paint;
    BeginPaint(window, &paint);
    logo.Paint(window);
    EndPaint(window, &paint);
    return true;
}

}  // namespace

bool LogoPicture::Draw(int logo_id, int text_left, int text_top) {
    const HICON picture = LoadIcon(logo_id);
    const SIZE size = picture ? GetIconSize(picture) : SIZE{300, 200};
    if (!canvas_.Create(size.cx, size.cy, 32) || !picture) return false;
    DrawIconEx(canvas_.GetDC(), 0, 0, picture, 0, 0);
    DestroyIcon(picture);
    CRV_GdiFont font;
    font.SetPointSize(10);
    canvas_.SelectFont(font);
    canvas_.SetColor(RGB(40, 62, 84));
    canvas_.TextOut(FormatText("Version %d.%03d", kVersionMajor, kVersionMinor), text_left,
                    text_top);
    for (int line = 1; const TextId::Id id : kNoticeTexts)
        canvas_.TextOut(LoadString(id), text_left, text_top + kLineHeight * line++);
    return true;
}

CRV_XAppSplashScreen::~CRV_XAppSplashScreen() {
    splash_screen = nullptr;
}

bool CRV_XAppSplashScreen::CreateSplash() {
    return CreateModeless(kTemplate, nullptr);
}

bool CRV_XAppSplashScreen::OnInitDialog() {
    splash_screen = this;
    logo_.Draw(IconId::Logo, kTextLeft, kTextTop);
    const RECT& picture = logo_.GetCanvas().GetRect();
    status_strip_ = {0, std::max(0, kStatusBaseline - 20), picture.right,
                     std::min(kStatusBaseline + 20, static_cast<int>(picture.bottom))};
    FitToPicture(window_, picture);
    CenterOnScreen();
    return true;
}

bool CRV_XAppSplashScreen::OnPaint() {
    return PaintLogo(logo_, window_);
}

void CRV_XAppSplashScreen::SetStatus(const std::string& text) {
    if (!window_) return;
    logo_.GetCanvas().BlitToWindow(&status_strip_, &status_strip_, window_);
    const HDC dc = GetDC(window_);
    SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(dc, TRANSPARENT);
    TextOutA(dc, kStatusLeft, kStatusBaseline - 16, text);
    ReleaseDC(window_, dc);
}

void SplashSetStatus(const std::string& text) {
    if (splash_screen) splash_screen->SetStatus(text);
}

void SplashSetStatus(int text_id) {
    SplashSetStatus(LoadString(text_id));
}

bool CRV_XAppAboutBox::OnInitDialog() {
    logo_.Draw(IconId::Logo, kTextLeft, kTextTop);
    FitToPicture(window_, logo_.GetCanvas().GetRect());
    CenterOnScreen();
    return true;
}

bool CRV_XAppAboutBox::OnPaint() {
    return PaintLogo(logo_, window_);
}

bool CRV_XAppAboutBox::OnClose() {
    EndDialog(window_, IDOK);
    return true;
}

bool CRV_XAppAboutBox::OnLButtonDown(int, int, int) {
    EndDialog(window_, IDOK);
    return true;
}

void ShowAboutBox(HWND owner) {
    CRV_XAppAboutBox().Run(owner);
}
