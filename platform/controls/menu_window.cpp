#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QStyleOption>
#include <algorithm>
#include <memory>

#include "platform/controls/menu_record.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_objects.h"
#include "platform/drawing/native_drawing.h"
#include "platform/windows/messages.h"
#include "platform/windows/native_windows.h"

namespace {

constexpr int kMarkWidth = 20;  // room that each item gets beside what its owner asks for

// What an action of a menu window stands for.
struct ActionItem {
    HMENU menu;
    int position;

    [[nodiscard]] const MenuItem* Find() const {
        const MenuRecord* record = FindMenu(menu);
        const auto place = static_cast<std::size_t>(position);
        return record != nullptr && place < record->items.size() ? &record->items[place] : nullptr;
    }
};

class MenuWindow;
void FillMenuWindow(MenuWindow& window);

// A menu as it opens: it is filled from the menu's items each time, and its owner measures and
// draws the items that are marked so.
class MenuWindow : public QMenu {
public:
    MenuWindow(HMENU menu, HWND owner, QWidget* parent);

    HMENU menu() const { return menu_; }
    HWND owner() const { return owner_; }
    // The item that Qt is about to measure or paint.
    const MenuItem* current_item() const;

    std::vector<std::pair<const QAction*, ActionItem>> items;

protected:
    void initStyleOption(QStyleOptionMenuItem* option, const QAction* action) const override {
        QMenu::initStyleOption(option, action);
        current_ = action;
    }
    // Leaving a menu of the bar leaves the bar too: the next key is the window's again.
    void keyPressEvent(QKeyEvent* event) override {
        auto* const bar = qobject_cast<QMenuBar*>(parentWidget());
        QMenu::keyPressEvent(event);
        if (event->key() != Qt::Key_Escape || !bar) return;
        QKeyEvent leave(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QApplication::sendEvent(bar, &leave);
    }

    // The second click of a double one that opened the menu chooses nothing.
    void mouseDoubleClickEvent(QMouseEvent*) override {}

private:
    HMENU menu_;
    HWND owner_;
    mutable const QAction* current_ = nullptr;
};

class OwnerDrawStyle : public QProxyStyle {
public:
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const auto* window = dynamic_cast<const MenuWindow*>(widget);
        const MenuItem* item = window != nullptr ? window->current_item() : nullptr;
        if (type != CT_MenuItem || item == nullptr || (item->type & MFT_OWNERDRAW) == 0)
            return QProxyStyle::sizeFromContents(type, option, size, widget);
        MEASUREITEMSTRUCT measure;
        measure.CtlType = ODT_MENU;
        measure.itemID = item->id;
        measure.itemData = item->data;
        SendMessageA(window->owner(), WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&measure));
        return QSize(static_cast<int>(measure.itemWidth) + kMarkWidth,
                     static_cast<int>(measure.itemHeight));
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        const auto* window = dynamic_cast<const MenuWindow*>(widget);
        const MenuItem* item = window != nullptr ? window->current_item() : nullptr;
        if (element != CE_MenuItem || item == nullptr || (item->type & MFT_OWNERDRAW) == 0) {
            QProxyStyle::drawControl(element, option, painter, widget);
            return;
        }
        DrawOwnItem(*window, *item, *option, *painter);
    }

    // A menu that is higher than the screen scrolls: columns would go beyond its sides.
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        if (hint == SH_Menu_Scrollable) return 1;
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }

private:
    static void DrawOwnItem(const MenuWindow& window, const MenuItem& item,
                            const QStyleOption& option, QPainter& painter) {
        const double scale = window.devicePixelRatioF();
        QImage image((QSizeF(option.rect.size()) * scale).toSize(), QImage::Format_RGB32);
        image.setDevicePixelRatio(scale);
        image.fill(ToQColor(GetSysColor(COLOR_MENU)));
        DRAWITEMSTRUCT draw;
        draw.CtlType = ODT_MENU;
        draw.itemID = item.id;
        draw.itemData = item.data;
        if ((option.state & QStyle::State_Selected) != 0) draw.itemState |= ODS_SELECTED;
        if ((option.state & QStyle::State_Enabled) == 0)
            draw.itemState |= ODS_DISABLED | ODS_GRAYED;
        if ((item.state & MFS_CHECKED) != 0) draw.itemState |= ODS_CHECKED;
        draw.rcItem = RECT{0, 0, option.rect.width(), option.rect.height()};
        draw.hDC = CreateImageDC(image, QRect());
        SendMessageA(window.owner(), WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&draw));
        DeleteDC(draw.hDC);
        // The frame of the menu stays free.
        painter.save();
        painter.setClipRect(window.rect().adjusted(1, 1, -1, -1), Qt::IntersectClip);
        painter.drawImage(option.rect.topLeft(), image);
        painter.restore();
    }
};

OwnerDrawStyle& MenuStyle() {
    // Qt's application object owns it, since a style can't outlive that.
    static OwnerDrawStyle* style = [] {
        auto made = std::make_unique<OwnerDrawStyle>();
        made->setParent(qApp);
        return made.release();
    }();
    return *style;
}

MenuWindow::MenuWindow(HMENU menu, HWND owner, QWidget* parent)
    : QMenu(parent), menu_(menu), owner_(owner) {
    setStyle(&MenuStyle());
    setSeparatorsCollapsible(false);
    connect(this, &QMenu::aboutToShow, this, [this] {
        SendMessageA(owner_, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(menu_), 0);
        FillMenuWindow(*this);
    });
}

const MenuItem* MenuWindow::current_item() const {
    for (const auto& [action, item] : items)
        if (action == current_) return item.Find();
    return nullptr;
}

void ShowState(QAction& action, const MenuItem& item) {
    action.setText(QString::fromStdString(item.text));
    action.setEnabled((item.state & MFS_GRAYED) == 0);
    action.setCheckable((item.state & MFS_CHECKED) != 0);
    action.setChecked((item.state & MFS_CHECKED) != 0);
    action.setData(item.id);
}

// Filled at once, since Qt doesn't open what is empty, and again whenever it opens.
MenuWindow* AddSubmenu(HMENU submenu, HWND owner, QWidget* parent) {
    auto window = std::make_unique<MenuWindow>(submenu, owner, parent);
    FillMenuWindow(*window);
    return window.release();  // the parent owns it
}

void FillMenuWindow(MenuWindow& window) {
    for (QMenu* old : window.findChildren<QMenu*>(Qt::FindDirectChildrenOnly)) old->deleteLater();
    window.clear();
    window.items.clear();
    const MenuRecord* record = FindMenu(window.menu());
    if (record == nullptr) return;
    int position = 0;
    for (const MenuItem& item : record->items) {
        QAction* action = nullptr;
        if ((item.type & MFT_SEPARATOR) != 0) {
            action = window.addSeparator();
        } else if (item.submenu != nullptr) {
            action = window.addMenu(AddSubmenu(item.submenu, window.owner(), &window));
            ShowState(*action, item);
        } else {
            action = window.addAction(QString());
            ShowState(*action, item);
        }
        window.items.emplace_back(action, ActionItem{window.menu(), position++});
    }
}

// Where neither above nor below the pointer there is room for the menu, it opens beside it.
QPoint PlaceOf(const QMenu& menu, const QPoint& pointer) {
    constexpr int kGap = 8;
    const QScreen* const screen = QGuiApplication::screenAt(pointer);
    const QSize size = menu.sizeHint();
    if (!screen) return pointer;
    const QRect area = screen->availableGeometry();
    const int room = std::max(area.bottom() - pointer.y(), pointer.y() - area.top());
    if (size.height() <= room) return pointer;
    const bool is_right = pointer.x() + kGap + size.width() <= area.right();
    return pointer + QPoint(is_right ? kGap : -kGap - size.width(), 0);
}

}  // namespace

int TrackPopupMenu(HMENU menu, UINT flags, int x, int y, HWND owner) {
    if (FindMenu(menu) == nullptr) return 0;
    QWidget* parent = NativeWidget(owner);
    MenuWindow window(menu, owner, parent != nullptr ? parent->window() : nullptr);
    FillMenuWindow(window);
    const int command = RunNativeLoop([&] {
        const QAction* chosen = window.exec(PlaceOf(window, {x, y}));
        return chosen != nullptr ? chosen->data().toInt() : 0;
    });
    if ((flags & TPM_RETURNCMD) != 0) return command;
    if (command != 0) PostMessageA(owner, WM_COMMAND, static_cast<WPARAM>(command), 0);
    return 1;
}

void ShowMenuBar(QMenuBar& bar, HMENU menu, HWND owner) {
    bar.clear();
    for (QMenu* old : bar.findChildren<QMenu*>(Qt::FindDirectChildrenOnly)) old->deleteLater();
    const MenuRecord* record = FindMenu(menu);
    if (record == nullptr) return;
    for (const MenuItem& item : record->items) {
        if (item.submenu != nullptr) {
            auto* window = AddSubmenu(item.submenu, owner, &bar);
            ShowState(*bar.addMenu(window), item);
        } else if ((item.type & MFT_SEPARATOR) == 0) {
            ShowState(*bar.addAction(QString()), item);
        }
    }
    QObject::disconnect(&bar, &QMenuBar::triggered, nullptr, nullptr);
    QObject::connect(&bar, &QMenuBar::triggered, &bar, [owner](const QAction* action) {
        if (const int command = action->data().toInt(); command != 0)
            PostMessageA(owner, WM_COMMAND, static_cast<WPARAM>(command), 0);
    });
}
