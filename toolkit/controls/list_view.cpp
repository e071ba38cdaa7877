#include "toolkit/controls/list_view.h"

#include <utility>

#include "platform/system/resources.h"

namespace {

constexpr UINT kPlainMarks = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM | LVIF_STATE;
constexpr UINT kUnchecked = 0x1000;
constexpr UINT kChecked = 0x2000;

// Without the toolkit's own marks. The text stays the item's.
LVITEMA PlainItem(const ListViewItem& item) {
    LVITEMA record;
    record.mask = item.mask & kPlainMarks;
    record.iItem = item.item;
    record.iSubItem = item.sub_item;
    record.state = item.state;
    record.stateMask = item.state_mask;
    record.pszText = const_cast<char*>(item.text.c_str());
    record.iImage = item.image;
    record.lParam = item.parameter;
    return record;
}

template <typename Record>
LRESULT Send(HWND window, UINT message, WPARAM wParam, const Record& record) {
    return SendMessageA(window, message, wParam, reinterpret_cast<LPARAM>(&record));
}

void SetChecked(HWND list, int row, bool checked) {
    LVITEMA record;
    record.state = checked ? kChecked : kUnchecked;
    record.stateMask = LVIS_STATEIMAGEMASK;
    Send(list, LVM_SETITEMSTATE, static_cast<WPARAM>(row), record);
}

}  // namespace

CRV_ControlListView::~CRV_ControlListView() {
    SetImageList(nullptr);
}

bool CRV_ControlListView::OnAttached() {
    SendMessageA(GetHandle(), LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT);
    column_count_ = 0;
    return true;
}

void CRV_ControlListView::SetImageList(HIMAGELIST images) {
    if (!images && !images_) return;
    SendMessageA(GetHandle(), LVM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images));
    ImageList_Destroy(std::exchange(images_, images));
}

void CRV_ControlListView::SetPictures(
    int count, int size, const std::function<void(CRV_GdiCanvas& canvas, int index)>& draw) {
    const HIMAGELIST images = ImageList_Create(size, size);
    for (int index = 0; index < count; ++index) {
        CRV_GdiCanvas canvas;
        if (!canvas.Create(size, size, 32)) continue;
        draw(canvas, index);
        ImageList_Add(images, canvas.GetBitmap());
    }
    SetImageList(images);
}

void CRV_ControlListView::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_NOTIFY) return;
    if (notice.code == static_cast<int>(LVN_ITEMCHANGED)) TellListener();
    if (notice.code == static_cast<int>(NM_CUSTOMDRAW) && drawn_column_ >= 0)
        SetWindowLongPtrA(GetParentWindow(), DWL_MSGRESULT,
                          AnswerDrawing(reinterpret_cast<const NMLVCUSTOMDRAW&>(*notice.header)));
}

LRESULT CRV_ControlListView::AnswerDrawing(const NMLVCUSTOMDRAW& request) {
    if (!(request.dwDrawStage & CDDS_SUBITEM)) return CDRF_NOTIFYSUBITEMDRAW;
    if (request.iSubItem != drawn_column_) return CDRF_DODEFAULT;
    DrawCell(request.hdc, request.rc, static_cast<int>(request.dwItemSpec));
    return CDRF_SKIPDEFAULT;
}

int CRV_ControlListView::InsertColumn(const ListViewColumn& column, int position) {
    const std::string title = column.text.empty() ? LoadString(column.text_id) : column.text;
    LVCOLUMNA record;
    record.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT;
    record.fmt = column.format;
    record.cx = column.width;
    record.pszText = title.c_str();
    const auto index = static_cast<int>(
        Send(GetHandle(), LVM_INSERTCOLUMNA, static_cast<WPARAM>(position), record));
    if (index < 0) return -1;
    if (column.width == 0)
        SendMessageA(GetHandle(), LVM_SETCOLUMNWIDTH, static_cast<WPARAM>(index),
                     LVSCW_AUTOSIZE_USEHEADER);
    ++column_count_;
    return index;
}

int CRV_ControlListView::InsertItem(const ListViewItem& item) {
    const auto row = static_cast<int>(Send(GetHandle(), LVM_INSERTITEMA, 0, PlainItem(item)));
    if (row >= 0 && (item.mask & LVIF_CHECKBOX)) SetChecked(GetHandle(), row, item.checked);
    return row;
}

bool CRV_ControlListView::SetItem(const ListViewItem& item) {
    const bool set = Send(GetHandle(), LVM_SETITEMA, 0, PlainItem(item)) != FALSE;
    if (set && (item.mask & LVIF_CHECKBOX)) SetChecked(GetHandle(), item.item, item.checked);
    if (item.mask & LVIF_REDRAW) {
        SendMessageA(GetHandle(), LVM_UPDATE, static_cast<WPARAM>(item.item), 0);
    }
    return set;
}

bool CRV_ControlListView::GetItem(ListViewItem& item) const {
    LVITEMA record = PlainItem(item);
    std::string text(1024, '\0');
    record.pszText = text.data();
    record.cchTextMax = static_cast<int>(text.size());
    if (item.mask & LVIF_CHECKBOX) {
        record.mask |= LVIF_STATE;
        record.stateMask |= LVIS_STATEIMAGEMASK;
    }
    if (Send(GetHandle(), LVM_GETITEMA, 0, record) == FALSE) return false;
    if (item.mask & LVIF_CHECKBOX) {
        item.checked = (record.state & LVIS_STATEIMAGEMASK) != kUnchecked;
    }
    if (item.mask & LVIF_STATE) item.state = record.state & item.state_mask;
    if (item.mask & LVIF_TEXT) item.text = text.c_str();
    if (item.mask & LVIF_PARAM) item.parameter = record.lParam;
    return true;
}

int CRV_ControlListView::GetItemCount() const {
    return static_cast<int>(SendMessageA(GetHandle(), LVM_GETITEMCOUNT, 0, 0));
}

int CRV_ControlListView::GetFirstSelected() const {
    return static_cast<int>(
        SendMessageA(GetHandle(), LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED));
}

bool CRV_ControlListView::ClearItems() {
    return SendMessageA(GetHandle(), LVM_DELETEALLITEMS, 0, 0) != FALSE;
}
