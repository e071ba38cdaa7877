/*
 * Keeps pens, brushes, fonts and bitmaps in one handle table and builds stock objects and system
 * colours on top of it. The creating functions wrap a value in the variant, add it to the table
 * and cast the general handle to the wanted type; FindDrawing leads back from the handle to the
 * value. A second set names the handles that DeleteObject must leave in place. System colours are
 * read from the Qt palette at each call.
 */
#include "platform/drawing/drawing_objects.h"

#include <QGuiApplication>
#include <QPalette>
#include <map>
#include <set>

#include "platform/drawing/device_context.h"
#include "platform/windows/handle_table.h"

namespace {

// The table is made on the first call, so it exists even for a caller that runs during static
// initialisation.
HandleTable<HGDIOBJ, DrawingObject>& Objects() {
    static HandleTable<HGDIOBJ, DrawingObject> table;
    return table;
}

// They outlive DeleteObject.
std::set<HGDIOBJ>& StockObjects() {
    static std::set<HGDIOBJ> objects;
    return objects;
}

HGDIOBJ KeepStock(DrawingObject object) {
    const HGDIOBJ handle = AddDrawingObject(std::move(object));
    StockObjects().insert(handle);
    return handle;
}

LOGFONT DescribeGuiFont() {
    LOGFONT description;
    const QFont font = qGuiApp != nullptr ? QGuiApplication::font() : QFont();
    // pixelSize() is -1 for a font that was set in points, so points are converted at 96 pixels to
    // the inch: 10 points give 13.33 and lfHeight becomes -13. The minus sign makes MakeFont take
    // it as the height of the characters, not of the line.
    const double pixels = font.pixelSize() > 0 ? font.pixelSize() : font.pointSizeF() * 96.0 / 72.0;
    description.lfHeight = -static_cast<LONG>(pixels + 0.5);
    description.lfFaceName = font.family().toStdString();
    return description;
}

HGDIOBJ MakeStock(int index) {
    const auto brush = [](int red, int green, int blue) {
        return KeepStock(DrawingBrush{QColor(red, green, blue)});
    };
    switch (index) {
        case WHITE_BRUSH:
            return brush(255, 255, 255);
        case GRAY_BRUSH:
            return brush(128, 128, 128);
        case BLACK_BRUSH:
            return brush(0, 0, 0);
        case NULL_BRUSH:
            return KeepStock(DrawingBrush{});
        case WHITE_PEN:
            return KeepStock(DrawingPen{PS_SOLID, 1, QColor(255, 255, 255)});
        case BLACK_PEN:
            return KeepStock(DrawingPen{PS_SOLID, 1, QColor(0, 0, 0)});
        case NULL_PEN:
            return KeepStock(DrawingPen{PS_NULL, 1, QColor(0, 0, 0)});
        case DEFAULT_GUI_FONT: {
            const HFONT font = CreateFontIndirectA(DescribeGuiFont());
            // CreateFontIndirectA has already put the font in the table, so only the mark as a
            // stock object is still needed; KeepStock would add a second object.
            StockObjects().insert(font);
            return font;
        }
        default:
            return nullptr;
    }
}

QColor SystemColor(int index) {
    const QPalette palette = qGuiApp != nullptr ? QGuiApplication::palette() : QPalette();
    switch (index) {
        case COLOR_MENU:
            return palette.color(QPalette::Base).lighter(108);  // as the other menus are filled
        case COLOR_WINDOW:
            return palette.color(QPalette::Base);
        case COLOR_WINDOWTEXT:
            return palette.color(QPalette::Text);
        case COLOR_HIGHLIGHT:
            return palette.color(QPalette::Highlight);
        case COLOR_HIGHLIGHTTEXT:
            return palette.color(QPalette::HighlightedText);
        case COLOR_BTNSHADOW:
            return palette.color(QPalette::Mid);
        case COLOR_GRAYTEXT:
            return palette.color(QPalette::Disabled, QPalette::WindowText);
        case COLOR_MENUTEXT:
            return palette.color(QPalette::Text);
        case COLOR_BTNTEXT:
            return palette.color(QPalette::ButtonText);
        default:
            return palette.color(QPalette::Window);
    }
}

}  // namespace

HGDIOBJ AddDrawingObject(DrawingObject object) {
    return Objects().Add(std::move(object));
}

DrawingObject* FindDrawingObject(HGDIOBJ handle) {
    return Objects().Find(handle);
}

bool DeleteObject(HGDIOBJ object) {
    // A stock handle answers true and stays usable, because the test on the left ends the
    // expression before Remove runs.
    return StockObjects().contains(object) || Objects().Remove(object);
}

HPEN CreatePen(int style, int width, COLORREF color) {
    return static_cast<HPEN>(
        AddDrawingObject(DrawingPen{style, std::max(width, 1), ToQColor(color)}));
}

HBRUSH CreateSolidBrush(COLORREF color) {
    return static_cast<HBRUSH>(AddDrawingObject(DrawingBrush{ToQColor(color)}));
}

HGDIOBJ GetStockObject(int index) {
    static std::map<int, HGDIOBJ> stock;
    // Repeated calls get the same handle. The GUI font is therefore described once, at the first
    // request, and does not follow later changes. An unknown index is not remembered.
    const auto found = stock.find(index);
    if (found != stock.end()) return found->second;
    const HGDIOBJ made = MakeStock(index);
    if (made != nullptr) stock[index] = made;
    return made;
}

COLORREF GetSysColor(int index) {
    return ToColorRef(SystemColor(index));
}

HBRUSH GetSysColorBrush(int index) {
    static std::map<int, HGDIOBJ> brushes;
    // The reference points into the map, so the assignment below also stores the new handle. All
    // callers with the same index share one brush and see its colour change. The lookup after it
    // needs no null test, as DeleteObject never removes a stock brush.
    HGDIOBJ& brush = brushes[index];
    if (brush == nullptr) brush = KeepStock(DrawingBrush{});
    // The desktop may have changed its colours since.
    FindDrawing<DrawingBrush>(brush)->color = SystemColor(index);
    return static_cast<HBRUSH>(brush);
}
