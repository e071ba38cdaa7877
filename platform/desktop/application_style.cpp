#include "platform/desktop/application_style.h"

#include <QApplication>
#include <QProxyStyle>
#include <QStyleOptionButton>
#include <QStyleOptionSlider>
#include <memory>

namespace {

class ApplicationStyle : public QProxyStyle {
public:
    ApplicationStyle() : QProxyStyle("fusion") {}

    // What Qt's own style draws a little darker than the window can't be seen where the window is
    // dark already.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
        const bool is_mark = element == PE_IndicatorCheckBox || element == PE_IndicatorRadioButton;
        const bool is_chosen = element == PE_PanelButtonCommand && (option->state & State_On);
        if (!button || !IsDark(button->palette) || !(is_mark || is_chosen)) {
            QProxyStyle::drawPrimitive(element, option, painter, widget);
            return;
        }
        QStyleOptionButton clearer(*button);
        QPalette& palette = clearer.palette;
        if (is_mark) LightenFrames(palette);
        if (is_chosen) palette.setColor(QPalette::Button, palette.color(QPalette::Highlight));
        QProxyStyle::drawPrimitive(element, &clearer, painter, widget);
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                            QPainter* painter, const QWidget* widget) const override {
        const auto* slider = qstyleoption_cast<const QStyleOptionSlider*>(option);
        if (!slider || control != CC_Slider || !IsDark(slider->palette)) {
            QProxyStyle::drawComplexControl(control, option, painter, widget);
            return;
        }
        QStyleOptionSlider clearer(*slider);
        LightenFrames(clearer.palette);
        QProxyStyle::drawComplexControl(control, &clearer, painter, widget);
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
    // Frames take their colour from the window's.
    static void LightenFrames(QPalette& palette) {
        palette.setColor(QPalette::Window, palette.color(QPalette::Mid).lighter(400));
    }
};

}  // namespace

void ImproveStyle() {
    // Styles that the user has chosen for all programs stay as they are.
    if (QApplication::style()->name() == "fusion") {
        QApplication::setStyle(std::make_unique<ApplicationStyle>().release());
    }
}
