#include "panels/layer_header.h"

#include "panels/layer_row_painter.h"
#include "platform/drawing/device_context.h"
#include "platform/windows/messages.h"
#include "toolkit/picture_ids.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_CONTROLLAYERHEADER";
constexpr int kIconSize = 16;
constexpr int kNameLeft = 72;
constexpr int kNameRight = 272;

}  // namespace

CRV_VexoControlLayerHeader::CRV_VexoControlLayerHeader() {
    RegisterControlClass(kWindowClass, Background());
    font_.SetPointSize(12);
}

CRV_VexoControlLayerHeader::~CRV_VexoControlLayerHeader() {
    DestroyIcon(visible_);
    DestroyIcon(locked_);
}

bool CRV_VexoControlLayerHeader::OnAttached() {
    StoreInWindow();
    visible_ = LoadIcon(IconId::Visible);
    locked_ = LoadIcon(IconId::Locked);
    return true;
}

void CRV_VexoControlLayerHeader::Render(int width, int height) {
    const int middle = height / 2;
    canvas_.FillRect(0x969696, {0, 0, width, middle});
    canvas_.FillRect(0x878787, {0, middle, width, height});
    // The marks stand above those of the rows, on the same ground.
    canvas_.FillRect(0xC8C8C8, {0, 0, LayerRow::kNameStart, height});
    const int icon_top = middle - kIconSize / 2;
    DrawIconEx(canvas_.GetDC(), LayerRow::kVisibleLeft, icon_top, visible_, kIconSize, kIconSize);
    DrawIconEx(canvas_.GetDC(), LayerRow::kLockedLeft, icon_top, locked_, kIconSize, kIconSize);
    RECT name{kNameLeft, 0, kNameRight, height};
    canvas_.DrawText("Layer Name", name, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    canvas_.FrameRect(0x646464, {0, 0, width + 8, height});
}

void CRV_VexoControlLayerHeader::Present() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    const RECT& size = canvas_.GetRect();
    if (size.right != width || size.bottom != height) {
        if (!canvas_.Create(width, height, 32)) return;
        canvas_.SelectFont(font_);
    }
    Render(width, height);
    canvas_.BlitToWindow(nullptr, nullptr, GetHandle());
}

LRESULT CRV_VexoControlLayerHeader::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE) return DLGC_WANTALLKEYS;
    return SelfDrawnControl::OnMessage(message, wParam, lParam);
}
