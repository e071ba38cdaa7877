#include "app/splash.h"

#include <algorithm>

#include "foundation/version.h"
#include "platform/system/resources.h"
#include "toolkit/drawing/resource_icon.h"
#include "toolkit/resources/picture_ids.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kTextLeft = 10;
constexpr int kTextTop = 20;
constexpr int kLineHeight = 14;
constexpr int kStatusLeft = 10;
constexpr int kStatusBaseline = 200;
constexpr TextId::Id kNoticeTexts[] = {TextId::DesignDrawCut, TextId::ForYourCutter};

CRV_XAppSplashScreen* splash_screen = nullptr;

}  // namespace

bool LogoPicture::Draw(int logo_id, int text_left, int text_top) {
    ResourceIcon picture(logo_id);
    const SIZE size = picture.GetSize();
    const bool found = size.cx > 0;
    if (!canvas_.Create(found ? size.cx : 300, found ? size.cy : 200, 32) || !found) return false;
    picture.Draw(canvas_, 0, 0);
    CRV_GdiFont font;
    font.SetPointSize(10);
    canvas_.SelectFont(font);
    canvas_.SetColor(RGB(40, 62, 84));
    canvas_.TextOut("Version " + VersionText(), text_left, text_top);
    for (int line = 1; const TextId::Id id : kNoticeTexts)
        canvas_.TextOut(LoadString(id), text_left, text_top + kLineHeight * line++);
    return true;
}

CRV_XAppSplashScreen::~CRV_XAppSplashScreen() {
    splash_screen = nullptr;
}

bool CRV_XAppSplashScreen::CreateSplash() {
    if (!Open(nullptr)) return false;
    Show(true);
    PaintNow();
    return true;
}

bool CRV_XAppSplashScreen::OnInitDialog() {
    splash_screen = this;
    logo_.Draw(IconId::Logo, kTextLeft, kTextTop);
    const RECT& picture = logo_.GetCanvas().GetRect();
    status_strip_ = {0, std::max(0, kStatusBaseline - 20), picture.right,
                     std::min(kStatusBaseline + 20, static_cast<int>(picture.bottom))};
    ShowPicture(logo_.GetCanvas());
    CenterOnScreen();
    return true;
}

void CRV_XAppSplashScreen::SetStatus(const std::string& text) {
    if (!window_) return;
    logo_.GetCanvas().BlitToWindow(&status_strip_, &status_strip_, window_);
    CRV_GdiCanvas::WriteOnWindow(window_, text, kStatusLeft, kStatusBaseline - 16);
}

void SplashSetStatus(const std::string& text) {
    if (splash_screen) splash_screen->SetStatus(text);
}

void SplashSetStatus(int text_id) {
    SplashSetStatus(LoadString(text_id));
}

bool CRV_XAppAboutBox::OnInitDialog() {
    logo_.Draw(IconId::Logo, kTextLeft, kTextTop);
    ShowPicture(logo_.GetCanvas());
    CenterOnScreen();
    return true;
}

bool CRV_XAppAboutBox::OnClose() {
    End(IDOK);
    return true;
}

bool CRV_XAppAboutBox::OnLButtonDown(int, int, int) {
    End(IDOK);
    return true;
}

void ShowAboutBox(WindowRef owner) {
    CRV_XAppAboutBox().Run(owner);
}
