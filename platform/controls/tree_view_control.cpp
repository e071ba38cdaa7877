#include <QApplication>
#include <QSignalBlocker>
#include <QTreeWidget>
#include <algorithm>

#include "platform/controls/control.h"
#include "platform/drawing/native_drawing.h"

namespace {

constexpr int kHandleRole = Qt::UserRole;
constexpr int kParameterRole = Qt::UserRole + 1;

HTREEITEM HandleOf(const QTreeWidgetItem* item) {
    return item ? reinterpret_cast<HTREEITEM>(item->data(0, kHandleRole).toLongLong()) : nullptr;
}

LPARAM ParameterOf(const QTreeWidgetItem& item) {
    return static_cast<LPARAM>(item.data(0, kParameterRole).toLongLong());
}

TVITEMA Describe(const QTreeWidgetItem* item) {
    TVITEMA record;
    if (!item) return record;
    record.mask = TVIF_HANDLE | TVIF_PARAM | TVIF_STATE;
    record.hItem = HandleOf(item);
    record.lParam = ParameterOf(*item);
    record.state =
        (item->isSelected() ? TVIS_SELECTED : 0) | (item->isExpanded() ? TVIS_EXPANDED : 0);
    return record;
}

class TreeViewControl : public Control {
public:
    QWidget* CreateWidget(Window& window, QWidget* parent) override {
        auto tree = std::make_unique<QTreeWidget>(parent);
        PrepareWidget(*tree);
        PrepareWidget(*tree->viewport());
        tree->setHeaderHidden(true);
        tree->setColumnCount(1);
        tree->setRootIsDecorated(window.style & (TVS_LINESATROOT | TVS_HASBUTTONS));
        tree->setEditTriggers(QAbstractItemView::NoEditTriggers);
        tree->setExpandsOnDoubleClick(true);
        const HWND handle = window.handle;
        QObject::connect(tree.get(), &QTreeWidget::currentItemChanged,
                         [handle](const QTreeWidgetItem* now, const QTreeWidgetItem* before) {
                             Report(handle, TVN_SELCHANGEDA, now, before, 0);
                         });
        QObject::connect(tree.get(), &QTreeWidget::itemExpanded,
                         [handle](const QTreeWidgetItem* item) {
                             Report(handle, TVN_ITEMEXPANDEDA, item, nullptr, TVE_EXPAND);
                         });
        QObject::connect(tree.get(), &QTreeWidget::itemCollapsed,
                         [handle](const QTreeWidgetItem* item) {
                             Report(handle, TVN_ITEMEXPANDEDA, item, nullptr, TVE_COLLAPSE);
                         });
        return tree.release();
    }

    LRESULT Handle(Window& window, UINT message, WPARAM wParam, LPARAM lParam) override {
        auto* tree = WidgetAs<QTreeWidget>(window);
        if (!tree) return Control::Handle(window, message, wParam, lParam);
        if (message >= TVM_INSERTITEMA && message <= TVM_SORTCHILDRENCB) {
            return HandleRequest(*tree, message, wParam, lParam);
        }
        const QPoint point(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
        switch (message) {
            case WM_GETDLGCODE:
                return DLGC_WANTARROWS | DLGC_WANTCHARS;
            case WM_LBUTTONDOWN:
                press_ = point;
                pressed_ = ItemAt(*tree, point);
                return Control::Handle(window, message, wParam, lParam);
            case WM_LBUTTONUP:
                pressed_ = nullptr;
                return Control::Handle(window, message, wParam, lParam);
            case WM_MOUSEMOVE:
                if (BeginsDrag(window, wParam, point)) return 0;
                return Control::Handle(window, message, wParam, lParam);
            case WM_RBUTTONDOWN: {
                // The item under the menu to come is marked without being chosen.
                drop_target_ = ItemAt(*tree, point);
                SetFocus(window.handle);
                return 0;
            }
            case WM_RBUTTONUP: {
                NMHDR notice;
                NotifyParent(window, NM_RCLICK, notice);
                drop_target_ = nullptr;
                return 0;
            }
            case WM_LBUTTONDBLCLK: {
                Control::Handle(window, message, wParam, lParam);
                NMHDR notice;
                if (IsWindow(window.handle)) NotifyParent(window, NM_DBLCLK, notice);
                return 0;
            }
            default:
                return Control::Handle(window, message, wParam, lParam);
        }
    }

private:
    LRESULT HandleRequest(QTreeWidget& tree, UINT message, WPARAM wParam, LPARAM lParam) {
        auto* item = Find(tree, reinterpret_cast<HTREEITEM>(lParam));
        switch (message) {
            case TVM_INSERTITEMA:
                return reinterpret_cast<LRESULT>(
                    Insert(tree, *reinterpret_cast<const TVINSERTSTRUCTA*>(lParam)));
            case TVM_DELETEITEM:
                return Delete(tree, reinterpret_cast<HTREEITEM>(lParam));
            case TVM_EXPAND:
                if (!item) return FALSE;
                item->setExpanded(wParam == TVE_EXPAND ||
                                  (wParam == TVE_TOGGLE && !item->isExpanded()));
                return TRUE;
            case TVM_GETCOUNT:
                return CountItems(*tree.invisibleRootItem());
            case TVM_SETIMAGELIST:
                images_ = NativeImages(reinterpret_cast<HIMAGELIST>(lParam));
                if (!images_.empty()) {
                    tree.setIconSize(NativeImageSize(reinterpret_cast<HIMAGELIST>(lParam)));
                }
                return 0;
            case TVM_GETNEXTITEM:
                return reinterpret_cast<LRESULT>(Next(tree, wParam, item));
            case TVM_SELECTITEM:
                if (wParam == TVGN_DROPHILITE) {
                    drop_target_ = reinterpret_cast<HTREEITEM>(lParam);
                } else {
                    tree.setCurrentItem(item);
                }
                return TRUE;
            case TVM_GETITEMA:
                return Read(tree, *reinterpret_cast<TVITEMA*>(lParam));
            case TVM_SETITEMA: {
                const auto& record = *reinterpret_cast<const TVITEMA*>(lParam);
                item = Find(tree, record.hItem);
                if (item) Write(*item, record);
                return item != nullptr;
            }
            case TVM_HITTEST: {
                auto& test = *reinterpret_cast<TVHITTESTINFO*>(lParam);
                test.hItem = ItemAt(tree, QPoint(test.pt.x, test.pt.y));
                return reinterpret_cast<LRESULT>(test.hItem);
            }
            case TVM_ENSUREVISIBLE:
                if (item) tree.scrollToItem(item);
                return item != nullptr;
            case TVM_SORTCHILDRENCB:
                return Sort(tree, *reinterpret_cast<const TVSORTCB*>(lParam));
            default:
                return 0;
        }
    }

    static QTreeWidgetItem* FindBelow(QTreeWidgetItem& item, HTREEITEM handle) {
        for (int index = 0; index < item.childCount(); ++index) {
            QTreeWidgetItem* child = item.child(index);
            if (HandleOf(child) == handle) return child;
            if (QTreeWidgetItem* found = FindBelow(*child, handle)) return found;
        }
        return nullptr;
    }

    QTreeWidgetItem* Find(const QTreeWidget& tree, HTREEITEM handle) const {
        return handle ? FindBelow(*tree.invisibleRootItem(), handle) : nullptr;
    }

    static int CountItems(const QTreeWidgetItem& item) {
        int count = item.childCount();
        for (int index = 0; index < item.childCount(); ++index) {
            count += CountItems(*item.child(index));
        }
        return count;
    }

    HTREEITEM Insert(QTreeWidget& tree, const TVINSERTSTRUCTA& request) {
        QTreeWidgetItem* parent = Find(tree, request.hParent);
        if (!parent) {
            if (request.hParent && request.hParent != TVI_ROOT) return nullptr;
            parent = tree.invisibleRootItem();
        }
        int place = parent->childCount();
        if (request.hInsertAfter == TVI_FIRST) place = 0;
        if (QTreeWidgetItem* before = Find(tree, request.hInsertAfter)) {
            place = parent->indexOfChild(before) + 1;
        }
        auto made = std::make_unique<QTreeWidgetItem>();
        QTreeWidgetItem& item = *made;
        item.setData(0, kHandleRole, QVariant::fromValue<qlonglong>(++last_handle_));
        Write(item, request.item);
        const QSignalBlocker quiet(tree);
        parent->insertChild(place, made.release());
        return HandleOf(&item);
    }

    BOOL Delete(QTreeWidget& tree, HTREEITEM handle) {
        if (!handle || handle == TVI_ROOT) {
            tree.clear();
            return TRUE;
        }
        const std::unique_ptr<QTreeWidgetItem> item(Find(tree, handle));
        return item != nullptr;
    }

    void Write(QTreeWidgetItem& item, const TVITEMA& record) const {
        if (record.mask & TVIF_TEXT) item.setText(0, QString::fromUtf8(record.pszText));
        if (record.mask & TVIF_PARAM) {
            item.setData(0, kParameterRole, QVariant::fromValue<qlonglong>(record.lParam));
        }
        if (!(record.mask & (TVIF_IMAGE | TVIF_SELECTEDIMAGE))) return;
        QIcon icon = item.icon(0);
        const auto normal = static_cast<std::size_t>(record.iImage);
        const auto selected = static_cast<std::size_t>(record.iSelectedImage);
        if ((record.mask & TVIF_IMAGE) && normal < images_.size()) icon = images_[normal];
        if ((record.mask & TVIF_SELECTEDIMAGE) && selected < images_.size()) {
            icon.addPixmap(images_[selected].pixmap(QSize(16, 16)), QIcon::Selected);
        }
        item.setIcon(0, icon);
    }

    BOOL Read(const QTreeWidget& tree, TVITEMA& record) const {
        const QTreeWidgetItem* item = Find(tree, record.hItem);
        if (!item) return FALSE;
        if ((record.mask & TVIF_TEXT) && record.pszText) {
            CopyText(item->text(0).toStdString(), record.pszText, record.cchTextMax);
        }
        const TVITEMA now = Describe(item);
        if (record.mask & TVIF_PARAM) record.lParam = now.lParam;
        if (record.mask & TVIF_STATE) record.state = now.state & record.stateMask;
        record.cChildren = item->childCount() > 0 ? 1 : 0;
        return TRUE;
    }

    HTREEITEM Next(const QTreeWidget& tree, WPARAM relation, const QTreeWidgetItem* item) const {
        const QTreeWidgetItem* root = tree.invisibleRootItem();
        const QTreeWidgetItem* parent = item && item->parent() ? item->parent() : root;
        const int place = item ? parent->indexOfChild(const_cast<QTreeWidgetItem*>(item)) : 0;
        switch (relation) {
            case TVGN_ROOT:
                return HandleOf(root->child(0));
            case TVGN_CHILD:
                return HandleOf((item ? item : root)->child(0));
            case TVGN_NEXT:
                return item ? HandleOf(parent->child(place + 1)) : nullptr;
            case TVGN_PREVIOUS:
                return item ? HandleOf(parent->child(place - 1)) : nullptr;
            case TVGN_PARENT:
                return item ? HandleOf(item->parent()) : nullptr;
            case TVGN_CARET:
                return HandleOf(tree.currentItem());
            case TVGN_DROPHILITE:
                return drop_target_;
            default:
                return nullptr;
        }
    }

    BOOL Sort(QTreeWidget& tree, const TVSORTCB& request) const {
        QTreeWidgetItem* parent = Find(tree, request.hParent);
        if (!parent) parent = tree.invisibleRootItem();
        if (!request.lpfnCompare) return FALSE;
        const QSignalBlocker quiet(tree);
        QTreeWidgetItem* chosen = tree.currentItem();
        std::vector<HTREEITEM> open;
        for (int index = 0; index < parent->childCount(); ++index) {
            CollectOpen(*parent->child(index), open);
        }
        QList<QTreeWidgetItem*> children = parent->takeChildren();
        std::stable_sort(children.begin(), children.end(),
                         [&](const QTreeWidgetItem* first, const QTreeWidgetItem* second) {
                             return request.lpfnCompare(ParameterOf(*first), ParameterOf(*second),
                                                        request.lParam) < 0;
                         });
        parent->addChildren(children);
        for (const HTREEITEM handle : open) Find(tree, handle)->setExpanded(true);
        if (chosen) tree.setCurrentItem(chosen);
        return TRUE;
    }

    static void CollectOpen(const QTreeWidgetItem& item, std::vector<HTREEITEM>& open) {
        if (item.isExpanded()) open.push_back(HandleOf(&item));
        for (int index = 0; index < item.childCount(); ++index) {
            CollectOpen(*item.child(index), open);
        }
    }

    static HTREEITEM ItemAt(const QTreeWidget& tree, const QPoint& point) {
        return HandleOf(tree.itemAt(tree.viewport()->mapFrom(&tree, point)));
    }

    bool BeginsDrag(const Window& window, WPARAM keys, const QPoint& point) {
        if (!pressed_ || !(keys & MK_LBUTTON) || (window.style & TVS_DISABLEDRAGDROP)) return false;
        if ((point - press_).manhattanLength() < QApplication::startDragDistance()) return false;
        const auto* tree = WidgetAs<QTreeWidget>(window);
        NMTREEVIEWA notice;
        notice.itemNew = Describe(Find(*tree, pressed_));
        notice.ptDrag = {press_.x(), press_.y()};
        pressed_ = nullptr;
        NotifyParent(window, TVN_BEGINDRAGA, notice.hdr);
        return true;
    }

    static void Report(HWND handle, UINT code, const QTreeWidgetItem* now,
                       const QTreeWidgetItem* before, UINT action) {
        const Window* window = FindWindowRecord(handle);
        if (!window) return;
        NMTREEVIEWA notice;
        notice.action = action;
        notice.itemNew = Describe(now);
        notice.itemOld = Describe(before);
        NotifyParent(*window, code, notice.hdr);
    }

    std::vector<QIcon> images_;
    std::uintptr_t last_handle_ = 0x1000;
    HTREEITEM drop_target_ = nullptr;
    HTREEITEM pressed_ = nullptr;
    QPoint press_;
};

}  // namespace

std::unique_ptr<Control> MakeTreeView() {
    return std::make_unique<TreeViewControl>();
}
