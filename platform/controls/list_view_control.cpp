#include <QHeaderView>
#include <QPainter>
#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <QTreeWidget>

#include "platform/controls/control.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/native_drawing.h"

namespace {

constexpr int kParameterRole = Qt::UserRole;

// Asks the owner about each cell before it is painted.
class CellPainter : public QStyledItemDelegate {
public:
    CellPainter(HWND window, QObject* parent) : QStyledItemDelegate(parent), window_(window) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        if (!DrawnByOwner(*painter, option, index)) {
            QStyledItemDelegate::paint(painter, option, index);
        }
    }

private:
    // The owner draws into a picture of the cell, which is then copied into the list.
    bool DrawnByOwner(QPainter& painter, const QStyleOptionViewItem& option,
                      const QModelIndex& index) const {
        const Window* window = FindWindowRecord(window_);
        if (!window || option.rect.isEmpty() || !AsksForCells(*window, index)) return false;
        const double scale = GetScreenScale();
        QImage cell((QSizeF(option.rect.size()) * scale).toSize(), QImage::Format_RGB32);
        cell.setDevicePixelRatio(scale);
        cell.fill(option.palette.color((option.state & QStyle::State_Selected) ? QPalette::Highlight
                                                                               : QPalette::Base));
        const QRect area(QPoint(0, 0), option.rect.size());
        const HDC context = CreateImageDC(cell, area);
        NMLVCUSTOMDRAW request = Request(index, CDDS_ITEMPREPAINT | CDDS_SUBITEM);
        request.hdc = context;
        request.rc = {0, 0, area.width(), area.height()};
        if (option.state & QStyle::State_Selected) request.uItemState = LVIS_SELECTED;
        const LRESULT answer = NotifyParent(*window, NM_CUSTOMDRAW, request.hdr);
        DeleteDC(context);
        if (!(answer & CDRF_SKIPDEFAULT)) return false;
        painter.drawImage(option.rect.topLeft(), cell);
        return true;
    }

    static NMLVCUSTOMDRAW Request(const QModelIndex& index, UINT stage) {
        NMLVCUSTOMDRAW request;
        request.dwDrawStage = stage;
        request.dwItemSpec = static_cast<std::uintptr_t>(index.row());
        request.iSubItem = index.column();
        request.lItemlParam =
            static_cast<LPARAM>(index.siblingAtColumn(0).data(kParameterRole).toLongLong());
        return request;
    }

    static bool AsksForCells(const Window& window, const QModelIndex& index) {
        NMLVCUSTOMDRAW request = Request(index, CDDS_PREPAINT);
        if (!(NotifyParent(window, NM_CUSTOMDRAW, request.hdr) & CDRF_NOTIFYITEMDRAW)) return false;
        request = Request(index, CDDS_ITEMPREPAINT);
        return (NotifyParent(window, NM_CUSTOMDRAW, request.hdr) & CDRF_NOTIFYSUBITEMDRAW) != 0;
    }

    HWND window_;
};

UINT StateOf(const QTreeWidgetItem& item) {
    UINT state = item.isSelected() ? LVIS_SELECTED : 0;
    if (item.treeWidget() && item.treeWidget()->currentItem() == &item) state |= LVIS_FOCUSED;
    const QVariant check = item.data(0, Qt::CheckStateRole);
    if (check.isValid()) state |= check.toInt() == Qt::Checked ? 0x2000 : 0x1000;
    return state;
}

void SetState(QTreeWidgetItem& item, UINT state, UINT mask) {
    if (mask & LVIS_SELECTED) item.setSelected(state & LVIS_SELECTED);
    if ((mask & LVIS_FOCUSED) && (state & LVIS_FOCUSED)) {
        item.treeWidget()->setCurrentItem(&item, 0, QItemSelectionModel::NoUpdate);
    }
    if (!(mask & LVIS_STATEIMAGEMASK)) return;
    const UINT box = (state & LVIS_STATEIMAGEMASK) >> 12;
    if (box == 0) {
        item.setData(0, Qt::CheckStateRole, QVariant());
    } else {
        item.setCheckState(0, box == 2 ? Qt::Checked : Qt::Unchecked);
    }
}

// A table of rows with a heading.
class ListViewControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto list = std::make_unique<QTreeWidget>(parent);
        PrepareWidget(*list);
        PrepareWidget(*list->viewport());
        list->setRootIsDecorated(false);
        list->setUniformRowHeights(true);
        list->setColumnCount(0);
        list->setHeaderHidden(window.style & LVS_NOCOLUMNHEADER);
        list->header()->setStretchLastSection(false);
        list->setSelectionMode((window.style & LVS_SINGLESEL)
                                   ? QAbstractItemView::SingleSelection
                                   : QAbstractItemView::ExtendedSelection);
        const HWND handle = window.handle;
        list->setItemDelegate(std::make_unique<CellPainter>(handle, list.get()).release());
        QObject::connect(list.get(), &QTreeWidget::itemSelectionChanged,
                         [handle] { Changed(handle, nullptr); });
        QObject::connect(list.get(), &QTreeWidget::itemChanged,
                         [handle](const QTreeWidgetItem* item) { Changed(handle, item); });
        return list.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* list = WidgetAs<QTreeWidget>(window);
        if (!list) return Control::Handle(window, message, wParam, lParam);
        if (message >= LVM_SETIMAGELIST && message <= LVM_GETEXTENDEDLISTVIEWSTYLE) {
            return HandleRequest(window, *list, message, wParam, lParam);
        }
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS | DLGC_WANTCHARS;
            case WM_LBUTTONUP:
            case WM_LBUTTONDBLCLK:
            case WM_RBUTTONUP: {
                const LRESULT result = Control::Handle(window, message, wParam, lParam);
                if (IsWindow(window.handle)) ReportMouse(window, *list, message, lParam);
                return result;
            }
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

private:
    LRESULT HandleRequest(Window& window, QTreeWidget& list, UINT message, WPARAM wParam,
                          LPARAM lParam) {
        const QSignalBlocker quiet(list);
        const auto row = static_cast<int>(wParam);
        auto* record = reinterpret_cast<LVITEMA*>(lParam);
        QTreeWidgetItem* item = list.topLevelItem(row);
        switch (message) {
            case LVM_SETIMAGELIST:
                images_ = NativeImages(reinterpret_cast<HIMAGELIST>(lParam));
                return 0;
            case LVM_GETITEMCOUNT:
                return list.topLevelItemCount();
            case LVM_INSERTCOLUMNA:
                return InsertColumn(list, row, *reinterpret_cast<const LVCOLUMNA*>(lParam));
            case LVM_GETCOLUMNWIDTH:
                return list.columnWidth(row);
            case LVM_SETCOLUMNWIDTH:
                list.header()->setStretchLastSection(lParam == LVSCW_AUTOSIZE_USEHEADER);
                if (lParam >= 0) list.setColumnWidth(row, static_cast<int>(lParam));
                return TRUE;
            case LVM_INSERTITEMA:
                return InsertItem(list, *record);
            case LVM_SETITEMA:
                item = list.topLevelItem(record->iItem);
                if (!item) return FALSE;
                Write(*item, *record);
                return TRUE;
            case LVM_GETITEMA:
                item = list.topLevelItem(record->iItem);
                if (!item) return FALSE;
                Read(*item, *record);
                return TRUE;
            case LVM_DELETEITEM:
                if (!item) return FALSE;
                std::unique_ptr<QTreeWidgetItem>(list.takeTopLevelItem(row));
                return TRUE;
            case LVM_DELETEALLITEMS:
                list.clear();
                return TRUE;
            case LVM_GETNEXTITEM:
                return NextItem(list, row, static_cast<UINT>(lParam));
            case LVM_ENSUREVISIBLE:
                if (item) list.scrollToItem(item);
                return item != nullptr;
            case LVM_UPDATE:
            case LVM_REDRAWITEMS:
                list.viewport()->update();
                return TRUE;
            case LVM_SETITEMSTATE:
                if (row == -1) {
                    for (int each = 0; each < list.topLevelItemCount(); ++each) {
                        SetState(*list.topLevelItem(each), record->state, record->stateMask);
                    }
                    return TRUE;
                }
                if (!item) return FALSE;
                SetState(*item, record->state, record->stateMask);
                return TRUE;
            case LVM_GETITEMSTATE:
                return item ? StateOf(*item) & static_cast<UINT>(lParam) : 0;
            case LVM_GETSELECTEDCOUNT:
                return list.selectedItems().size();
            case LVM_SETEXTENDEDLISTVIEWSTYLE: {
                const DWORD previous = extended_style_;
                const auto mask = wParam == 0 ? ~DWORD{0} : static_cast<DWORD>(wParam);
                extended_style_ = (previous & ~mask) | (static_cast<DWORD>(lParam) & mask);
                list.setAllColumnsShowFocus(extended_style_ & LVS_EX_FULLROWSELECT);
                return previous;
            }
            case LVM_GETEXTENDEDLISTVIEWSTYLE:
                return extended_style_;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

    static LRESULT InsertColumn(QTreeWidget& list, int place, const LVCOLUMNA& column) {
        place = std::clamp(place, 0, list.columnCount());
        QStringList titles;
        std::vector<int> widths;
        for (int index = 0; index < list.columnCount(); ++index) {
            titles << list.headerItem()->text(index);
            widths.push_back(list.columnWidth(index));
        }
        titles.insert(place, (column.mask & LVCF_TEXT) ? QString::fromUtf8(column.pszText) : "");
        widths.insert(widths.begin() + place, (column.mask & LVCF_WIDTH) ? column.cx : 80);
        list.setColumnCount(static_cast<int>(titles.size()));
        list.setHeaderLabels(titles);
        for (int index = 0; index < list.columnCount(); ++index) {
            list.setColumnWidth(index, widths[static_cast<std::size_t>(index)]);
        }
        if (column.mask & LVCF_FMT) {
            const auto side = column.fmt == LVCFMT_RIGHT    ? Qt::AlignRight
                              : column.fmt == LVCFMT_CENTER ? Qt::AlignHCenter
                                                            : Qt::AlignLeft;
            list.headerItem()->setTextAlignment(place, side | Qt::AlignVCenter);
        }
        return place;
    }

    LRESULT InsertItem(QTreeWidget& list, const LVITEMA& record) const {
        const int place = std::clamp(record.iItem, 0, list.topLevelItemCount());
        auto made = std::make_unique<QTreeWidgetItem>();
        QTreeWidgetItem& item = *made;
        item.setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
        list.insertTopLevelItem(place, made.release());
        Write(item, record);
        return place;
    }

    void Write(QTreeWidgetItem& item, const LVITEMA& record) const {
        const int column = std::max(record.iSubItem, 0);
        if (record.mask & LVIF_TEXT) {
            item.setText(column, QString::fromUtf8(record.pszText));
            const QTreeWidgetItem* header = item.treeWidget()->headerItem();
            item.setTextAlignment(column, Qt::Alignment(header->textAlignment(column)));
        }
        if (record.mask & LVIF_PARAM) {
            item.setData(0, kParameterRole, QVariant::fromValue<qlonglong>(record.lParam));
        }
        const auto image = static_cast<std::size_t>(record.iImage);
        if ((record.mask & LVIF_IMAGE) && image < images_.size()) {
            item.setIcon(column, images_[image]);
        }
        if (record.mask & LVIF_STATE) SetState(item, record.state, record.stateMask);
    }

    static void Read(const QTreeWidgetItem& item, LVITEMA& record) {
        if ((record.mask & LVIF_TEXT) && record.pszText) {
            CopyText(item.text(std::max(record.iSubItem, 0)).toStdString(), record.pszText,
                     record.cchTextMax);
        }
        if (record.mask & LVIF_PARAM) {
            record.lParam = static_cast<LPARAM>(item.data(0, kParameterRole).toLongLong());
        }
        if (record.mask & LVIF_STATE) record.state = StateOf(item) & record.stateMask;
    }

    static LRESULT NextItem(const QTreeWidget& list, int after, UINT wanted) {
        for (int row = after + 1; row < list.topLevelItemCount(); ++row) {
            const UINT state = StateOf(*list.topLevelItem(row));
            if (!(wanted & LVNI_SELECTED) || (state & LVIS_SELECTED)) return row;
        }
        return -1;
    }

    static void Changed(HWND handle, const QTreeWidgetItem* item) {
        const Window* window = FindWindowRecord(handle);
        const auto* list = window ? WidgetAs<QTreeWidget>(*window) : nullptr;
        if (!list) return;
        if (!item) item = list->currentItem();
        NMLISTVIEW notice;
        notice.iItem = item ? list->indexOfTopLevelItem(const_cast<QTreeWidgetItem*>(item)) : -1;
        notice.uChanged = LVIF_STATE;
        notice.uNewState = item ? StateOf(*item) : 0;
        if (item) notice.lParam = static_cast<LPARAM>(item->data(0, kParameterRole).toLongLong());
        NotifyParent(*window, LVN_ITEMCHANGED, notice.hdr);
    }

    static void ReportMouse(const Window& window, const QTreeWidget& list, UINT message,
                            LPARAM point) {
        const QPoint place =
            list.viewport()->mapFrom(&list, QPoint(GET_X_LPARAM(point), GET_Y_LPARAM(point)) +
                                                QPoint(window.Border(), window.Border()));
        const QModelIndex index = list.indexAt(place);
        NMLISTVIEW notice;
        notice.iItem = index.row();
        notice.iSubItem = index.column();
        notice.ptAction = {GET_X_LPARAM(point), GET_Y_LPARAM(point)};
        const UINT code = message == WM_LBUTTONDBLCLK ? NM_DBLCLK
                          : message == WM_RBUTTONUP   ? NM_RCLICK
                                                      : NM_CLICK;
        NotifyParent(window, code, notice.hdr);
    }

    std::vector<QIcon> images_;
    DWORD extended_style_ = 0;
};

}  // namespace

std::unique_ptr<Control> MakeListView() {
    return std::make_unique<ListViewControl>();
}
