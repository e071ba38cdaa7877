#include <QAbstractButton>
#include <QLabel>

#include "platform/windows/native_windows.h"
#include "tests/window_driver.h"

namespace {

class DialogTextsTest : public WindowTest {
protected:
    static std::string TextOf(const QWidget& widget) {
        const auto* const label = qobject_cast<const QLabel*>(&widget);
        const auto* const button = qobject_cast<const QAbstractButton*>(&widget);
        return (label ? label->text() : button ? button->text() : QString()).toStdString();
    }
    static bool Fits(const QWidget& widget) {
        const auto* const label = qobject_cast<const QLabel*>(&widget);
        return label && label->wordWrap() ? label->heightForWidth(widget.width()) <= widget.height()
                                          : widget.sizeHint().width() <= widget.width();
    }
};

TEST_F(DialogTextsTest, FitTheirPlaces) {
    constexpr int kLastTemplate = 3000;
    const HWND around = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 900, 700,
                                        nullptr, nullptr, nullptr, nullptr);
    int seen = 0;
    for (int number = 1; number < kLastTemplate; ++number) {
        const HWND dialog = CreateDialogParamA(
            nullptr, number, around, [](HWND, UINT, WPARAM, LPARAM) -> LRESULT { return 0; }, 0);
        if (!dialog) continue;
        for (const QWidget* const widget : NativeWidget(dialog)->findChildren<QWidget*>()) {
            const std::string text = TextOf(*widget);
            if (text.empty() || widget->isHidden()) continue;
            ++seen;
            EXPECT_TRUE(Fits(*widget)) << number << ": " << text;
        }
        DestroyWindow(dialog);
    }
    EXPECT_GT(seen, 200);
    DestroyWindow(around);
}

}  // namespace
