#include <QSignalBlocker>
#include <QTabBar>
#include <QTabWidget>

#include "platform/controls/control.h"

namespace {

// Tabs above a pane. The pages are windows of the program's, laid over the pane.
class TabControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto tabs = std::make_unique<QTabWidget>(parent);
        PrepareWidget(*tabs);
        PrepareWidget(*tabs->tabBar());
        const HWND handle = window.handle;
        QObject::connect(tabs->tabBar(), &QTabBar::currentChanged, [handle] {
            const Window* record = FindWindowRecord(handle);
            NMHDR notice;
            if (record) NotifyParent(*record, TCN_SELCHANGE, notice);
        });
        return tabs.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* tabs = WidgetAs<QTabWidget>(window);
        if (!tabs) return Control::Handle(window, message, wParam, lParam);
        const auto index = static_cast<int>(wParam);
        const bool exists = index >= 0 && index < tabs->count();
        const QSignalBlocker quiet(
            message >= TCM_GETITEMCOUNT && message <= TCM_SETCURSEL ? tabs->tabBar() : nullptr);
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS;
            case TCM_GETITEMCOUNT:
                return tabs->count();
            case TCM_INSERTITEMA:
                return Insert(*tabs, index, *reinterpret_cast<const TCITEMA*>(lParam));
            case TCM_SETITEMA:
                if (!exists) return FALSE;
                Write(*tabs, index, *reinterpret_cast<const TCITEMA*>(lParam));
                return TRUE;
            case TCM_GETITEMA:
                if (!exists) return FALSE;
                Read(*tabs, index, *reinterpret_cast<TCITEMA*>(lParam));
                return TRUE;
            case TCM_DELETEITEM: {
                if (!exists) return FALSE;
                const std::unique_ptr<QWidget> page(tabs->widget(index));
                tabs->removeTab(index);
                return TRUE;
            }
            case TCM_GETITEMRECT: {
                if (!exists) return FALSE;
                const QTabBar& bar = *tabs->tabBar();
                bar.ensurePolished();
                *reinterpret_cast<RECT*>(lParam) = ToRect(bar.tabRect(index).translated(bar.pos()));
                return TRUE;
            }
            case TCM_GETCURSEL:
                return tabs->currentIndex();
            case TCM_SETCURSEL: {
                const int previous = tabs->currentIndex();
                tabs->setCurrentIndex(index);
                return previous;
            }
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

private:
    static LRESULT Insert(QTabWidget& tabs, int place, const TCITEMA& item) {
        auto page = std::make_unique<QWidget>();
        page->setAttribute(Qt::WA_NoMousePropagation);
        const int index = tabs.insertTab(place, page.release(), "");
        Write(tabs, index, item);
        // Laid out at once: the pages are placed by the tabs' rectangles.
        tabs.ensurePolished();
        tabs.tabBar()->resize(tabs.tabBar()->sizeHint());
        return index;
    }

    static void Write(QTabWidget& tabs, int index, const TCITEMA& item) {
        if (item.mask & TCIF_TEXT) tabs.setTabText(index, QString::fromUtf8(item.pszText));
        if (item.mask & TCIF_PARAM) {
            tabs.tabBar()->setTabData(index, QVariant::fromValue<qlonglong>(item.lParam));
        }
    }

    static void Read(const QTabWidget& tabs, int index, TCITEMA& item) {
        if ((item.mask & TCIF_TEXT) && item.pszText) {
            CopyText(tabs.tabText(index).toStdString(), item.pszText, item.cchTextMax);
        }
        if (item.mask & TCIF_PARAM) {
            item.lParam = static_cast<LPARAM>(tabs.tabBar()->tabData(index).toLongLong());
        }
    }
};

}  // namespace

std::unique_ptr<Control> MakeTabControl() {
    return std::make_unique<TabControl>();
}
