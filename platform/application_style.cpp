#include "platform/application_style.h"

#include <QApplication>
#include <QProxyStyle>
#include <QStyleOptionButton>
#include <memory>

namespace {

class ApplicationStyle : public QProxyStyle {
public:
    ApplicationStyle() : QProxyStyle("fusion") {}

    // Qt's own style draws the frames of these marks a little darker than the window, which can't
    // be seen where the window is dark already.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const auto* mark = qstyleoption_cast<const QStyleOptionButton*>(option);
        const bool is_mark = element == PE_IndicatorCheckBox || element == PE_IndicatorRadioButton;
        if (!mark || !is_mark || !IsDark(mark->palette)) {
            QProxyStyle::drawPrimitive(element, option, painter, widget);
            return;
        }
        QStyleOptionButton lighter(*mark);
        lighter.palette.setColor(QPalette::Window, mark->palette.color(QPalette::Mid).lighter(400));
        QProxyStyle::drawPrimitive(element, &lighter, painter, widget);
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        // The buttons of all dialogs look alike.
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons) return 0;
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }

private:
    static bool IsDark(const QPalette& palette) {
        return palette.color(QPalette::Window).lightness() < 128;
    }
};

}  // namespace

void ImproveStyle() {
    // Styles that the user has chosen for all programs stay as they are.
    if (QApplication::style()->name() == "fusion") {
        QApplication::setStyle(std::make_unique<ApplicationStyle>().release());
    }
}
