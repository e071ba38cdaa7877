#include <QListWidget>
#include <QSignalBlocker>

#include "platform/controls/control.h"

namespace {

class ListBoxControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto list = std::make_unique<QListWidget>(parent);
        PrepareWidget(*list);
        PrepareWidget(*list->viewport());
        if (window.style & LBS_EXTENDEDSEL) {
            list->setSelectionMode(QAbstractItemView::ExtendedSelection);
        }
        list->setSortingEnabled(window.style & LBS_SORT);
        const HWND handle = window.handle;
        QObject::connect(list.get(), &QListWidget::itemSelectionChanged,
                         [handle] { Report(handle, LBN_SELCHANGE); });
        QObject::connect(list.get(), &QListWidget::itemDoubleClicked,
                         [handle] { Report(handle, LBN_DBLCLK); });
        return list.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* list = WidgetAs<QListWidget>(window);
        if (!list) return Control::Handle(window, message, wParam, lParam);
        const auto* text = reinterpret_cast<const char*>(lParam);
        const auto index = static_cast<int>(wParam);
        const bool exists = index >= 0 && index < list->count();
        const QSignalBlocker quiet(message >= LB_ADDSTRING && message <= LB_SETITEMDATA ? list
                                                                                        : nullptr);
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS | DLGC_WANTCHARS;
            case LB_ADDSTRING:
            case LB_INSERTSTRING: {
                const bool at_end = message == LB_ADDSTRING || !exists;
                auto item = std::make_unique<QListWidgetItem>(QString::fromUtf8(text));
                QListWidgetItem* added = item.release();
                list->insertItem(at_end ? list->count() : index, added);
                return list->row(added);
            }
            case LB_DELETESTRING:
                if (!exists) return LB_ERR;
                std::unique_ptr<QListWidgetItem>(list->takeItem(index));
                return list->count();
            case LB_RESETCONTENT:
                list->clear();
                return 0;
            case LB_GETCOUNT:
                return list->count();
            case LB_GETCURSEL:
                return list->selectedItems().isEmpty() ? LB_ERR : list->currentRow();
            case LB_SETCURSEL:
                list->setCurrentRow(exists ? index : -1);
                if (!exists) list->clearSelection();
                return exists ? index : LB_ERR;
            case LB_GETSEL:
                return exists ? list->item(index)->isSelected() : LB_ERR;
            case LB_SETSEL: {
                QListWidgetItem* item = list->item(static_cast<int>(lParam));
                if (!item) return LB_ERR;
                item->setSelected(wParam != 0);
                return 0;
            }
            case LB_GETTEXT:
                return exists ? GiveText(list->item(index)->text(), lParam) : LB_ERR;
            case LB_GETTEXTLEN:
                return exists ? list->item(index)->text().toUtf8().size() : LB_ERR;
            case LB_GETITEMDATA:
                if (!exists) return LB_ERR;
                return static_cast<LRESULT>(list->item(index)->data(Qt::UserRole).toLongLong());
            case LB_SETITEMDATA:
                if (!exists) return LB_ERR;
                list->item(index)->setData(Qt::UserRole, QVariant::fromValue<qlonglong>(lParam));
                return 0;
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

private:
    static void Report(HWND handle, int code) {
        const Window* window = FindWindowRecord(handle);
        if (window && (window->style & LBS_NOTIFY)) NotifyCommand(*window, code);
    }
};

}  // namespace

std::unique_ptr<Control> MakeListBox() {
    return std::make_unique<ListBoxControl>();
}
