/*
 * Creates fonts from their descriptions and measures and draws text with them through Qt. A font
 * object holds both the description it was asked for and the QFont made from it; measuring and
 * drawing start from the font selected in the device context. Text is taken as UTF-8. Drawing goes
 * through ContextPainter and is wrapped in save and restore, because the painter can be that of a
 * printer page which is used again afterwards.
 */
#include "platform/drawing/font.h"

#include <fontconfig/fontconfig.h>

#include <QFontDatabase>
#include <QFontMetrics>
#include <QGuiApplication>
#include <algorithm>

#include "platform/drawing/device_context.h"
#include "platform/drawing/drawing_objects.h"
#include "platform/drawing/drawing_target.h"
#include "platform/drawing/native_drawing.h"

namespace {

QFont MakeFont(const LOGFONT& description) {
    QFont font;
    if (!description.lfFaceName.empty())
        font.setFamily(QString::fromStdString(description.lfFaceName));
    // Weight is reduced to two steps: 400 gives a normal font, 700 a bold one.
    font.setBold(description.lfWeight > 550);
    font.setItalic(description.lfItalic);
    font.setUnderline(description.lfUnderline);
    // A height of 0 matches neither branch and leaves the default size of the QFont.
    if (description.lfHeight < 0) {
        font.setPixelSize(-description.lfHeight);
    } else if (description.lfHeight > 0) {
        // The height of a line: take the characters that fit it.
        font.setPixelSize(description.lfHeight);
        // The font is first tried with the wanted line height as its character size, then reduced
        // in proportion. For a height of 20 whose line turns out 24 high, 20 * 20 / 24 gives 16.
        // The lower limit of 1 is needed since Qt refuses a pixel size of 0.
        const int line = QFontMetrics(font).height();
        const int fitting = description.lfHeight * description.lfHeight / std::max(line, 1);
        font.setPixelSize(std::max(fitting, 1));
    }
    return font;
}

QFont ContextFont(const DeviceContext& context) {
    // A null handle, or one that is not a font, gives the default font.
    return NativeFont(context.font);
}

QString ToQString(std::string_view text) {
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

// Letters stand on the same places in every kind of context.
QFontMetrics Metrics(HDC dc) {
    const DeviceContext* context = FindDeviceContext(dc);
    return QFontMetrics(context != nullptr ? ContextFont(*context) : QFont());
}

// Translates the DT_ flags to Qt's. DT_CENTER wins over DT_RIGHT, and the vertical flags count
// only together with DT_SINGLELINE; otherwise the text starts at the top.
int TextFlags(UINT format) {
    int flags = 0;
    flags |= (format & DT_CENTER) != 0  ? Qt::AlignHCenter
             : (format & DT_RIGHT) != 0 ? Qt::AlignRight
                                        : Qt::AlignLeft;
    const bool single = (format & DT_SINGLELINE) != 0;
    flags |= single && (format & DT_VCENTER) != 0  ? Qt::AlignVCenter
             : single && (format & DT_BOTTOM) != 0 ? Qt::AlignBottom
                                                   : Qt::AlignTop;
    if (single) flags |= Qt::TextSingleLine;
    if ((format & DT_WORDBREAK) != 0) flags |= Qt::TextWordWrap;
    // Unless DT_NOPREFIX is set, an & is not drawn but underlines the letter after it.
    if ((format & DT_NOPREFIX) == 0) flags |= Qt::TextShowMnemonic;
    return flags;
}

}  // namespace

HFONT CreateFontIndirectA(const LOGFONT& description) {
    return static_cast<HFONT>(AddDrawingObject(DrawingFont{description, MakeFont(description)}));
}

bool GetObjectA(HFONT handle, LOGFONT& out) {
    const DrawingFont* font = FindDrawing<DrawingFont>(handle);
    if (font == nullptr) return false;
    // This is the description as it was passed in, so a positive line height comes back unchanged
    // and not as the reduced character size.
    out = font->description;
    return true;
}

int AddFontResourceEx(const std::string& path) {
    const auto* file = reinterpret_cast<const FcChar8*>(path.c_str());
    int faces = 0;
    // Asking for the first face checks that the file is a font and also yields the number of faces
    // in it. The returned pattern belongs to the caller and is released at once.
    FcPattern* face = FcFreeTypeQuery(file, 0, nullptr, &faces);
    if (face == nullptr) return 0;
    FcPatternDestroy(face);
    // Qt keeps a list of its own; fontconfig's serves cairo and the font menu.
    if (qGuiApp != nullptr) QFontDatabase::addApplicationFont(QString::fromStdString(path));
    return FcConfigAppFontAddFile(nullptr, file) ? faces : 0;
}

bool GetTextMetricsA(HDC dc, TEXTMETRIC& out) {
    if (FindDeviceContext(dc) == nullptr) return false;
    const QFontMetrics metrics = Metrics(dc);
    out.tmHeight = metrics.height();
    out.tmAscent = metrics.ascent();
    out.tmDescent = metrics.descent();
    // QFontInfo tells the pixel size really in use, even for a font set in points. What the line
    // has beyond it is the internal leading: a height of 19 with 16 pixel characters leaves 3.
    const int characters = QFontInfo(ContextFont(*FindDeviceContext(dc))).pixelSize();
    out.tmInternalLeading = std::max(metrics.height() - characters, 0);
    out.tmAveCharWidth = metrics.averageCharWidth();
    return true;
}

bool GetTextExtentPoint32A(HDC dc, std::string_view text, SIZE& out) {
    if (FindDeviceContext(dc) == nullptr) return false;
    const QFontMetrics metrics = Metrics(dc);
    out = SIZE{metrics.horizontalAdvance(ToQString(text)), metrics.height()};
    return true;
}

bool TextOutA(HDC dc, int x, int y, std::string_view text) {
    return ExtTextOutA(dc, x, y, 0, nullptr, text);
}

bool ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* rect, std::string_view text) {
    ContextPainter painter(dc);
    if (!painter) return false;
    const DeviceContext& context = painter.context();
    const QFont font = ContextFont(context);
    const QFontMetrics metrics(font);
    const QString letters = ToQString(text);
    // RECT stores edges while QRect takes a width and a height, hence the subtractions.
    const QRect box = rect != nullptr ? QRect(rect->left, rect->top, rect->right - rect->left,
                                              rect->bottom - rect->top)
                                      : QRect();
    painter->save();
    // At most one background is filled: the whole rectangle with ETO_OPAQUE, otherwise the area of
    // the text if the context's mode asks for it. Without a rectangle, both options have no
    // effect.
    if ((options & ETO_OPAQUE) != 0 && rect != nullptr) {
        painter->fillRect(box, ToQColor(context.background));
    } else if (context.background_mode == OPAQUE) {
        painter->fillRect(x, y, metrics.horizontalAdvance(letters), metrics.height(),
                          ToQColor(context.background));
    }
    if ((options & ETO_CLIPPED) != 0 && rect != nullptr)
        painter->setClipRect(box, Qt::IntersectClip);
    painter->setFont(font);
    painter->setPen(ToQColor(context.text_color));
    // Qt places text by its baseline, while y is the top edge. With y at 10 and an ascent of 12
    // the baseline lies at 22.
    painter->drawText(x, y + metrics.ascent(), letters);
    painter->restore();
    return true;
}

int DrawTextA(HDC dc, std::string_view text, RECT& rect, UINT format) {
    const DeviceContext* context = FindDeviceContext(dc);
    if (context == nullptr) return 0;
    const QFont font = ContextFont(*context);
    const QFontMetrics metrics(font);
    const QRect box(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
    const int flags = TextFlags(format);
    QString letters = ToQString(text);
    // Only word wrapping depends on the width of the rectangle. Otherwise the text is measured in
    // a very large area, so that its full extent comes out.
    const QRect wide((format & DT_WORDBREAK) != 0 ? box : QRect(rect.left, rect.top, 32000, 32000));
    // The low eight bits hold Qt's alignment flags. They are cleared because only the size matters
    // here; the flags for wrapping, single line and mnemonics stay, as they change the size.
    const QRect covered = metrics.boundingRect(wide, (flags & ~0xff) | Qt::AlignLeft, letters);
    // The top left corner stays and the other two edges move. No painter is needed for this, so it
    // returns before one is made.
    if ((format & DT_CALCRECT) != 0) {
        rect.right = rect.left + covered.width();
        rect.bottom = rect.top + covered.height();
        return covered.height();
    }
    // Shortening comes after measuring, so the answered height is that of the full text.
    if ((format & DT_END_ELLIPSIS) != 0)
        letters = metrics.elidedText(letters, Qt::ElideRight, box.width());
    ContextPainter painter(dc);
    if (!painter) return 0;
    painter->save();
    painter->setFont(font);
    // The background covers only the place of the text, cut to the rectangle.
    if (context->background_mode == OPAQUE)
        painter->fillRect(metrics.boundingRect(box, flags, letters) & box,
                          ToQColor(context->background));
    painter->setPen(ToQColor(context->text_color));
    painter->drawText(box, flags, letters);
    painter->restore();
    return covered.height();
}

QFont NativeFont(HFONT handle) {
    const DrawingFont* font = FindDrawing<DrawingFont>(handle);
    return font != nullptr ? font->font : QFont();
}
