#pragma once

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "cutter/cutter_brand.h"
#include "cutter/cutter_catalogue.h"
#include "cutter/cutter_list.h"
#include "cutter/hpgl_device.h"
#include "document/document.h"
#include "document/page.h"
#include "document/shape_object.h"
#include "tests/cutter/played_machine.h"
#include "tests/window_driver.h"

// A GCC cutter whose time passes at once.
class PlayedCutter : public CRV_VexoBrandCutter {
public:
    explicit PlayedCutter(Clock& clock) : CRV_VexoBrandCutter(kGccBrand), clock_(clock) {}
    std::unique_ptr<CRV_VexoDevice> CreateDevice() override {
        return std::make_unique<CRV_VexoDeviceGcc>(this, clock_);
    }

private:
    Clock& clock_;
};

// A user in front of the cut dialogs, who has a page with shapes and a machine. What the user does
// is planned ahead, each step for the moment when its window is there.
class CutUser : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        CreateCutterLists();
        CRV_VexoCutterManager& user = *CutterManagerFind(kUserCutters);
        user.cutters = {&cutter_};
        user.current = &cutter_;
        cutter_.GetSettings().holder = ToolHolder::Pen;
        DocumentAppendPage(document_, std::make_unique<CRV_VexoPage>());
        document_.current_page = document_.pages.front().get();
        main_ = CreateWindowExA(0, "#32770", "Vexora", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 900,
                                600, nullptr, nullptr, nullptr, nullptr);
        panel_ = CreateWindowExA(0, "#32770", "Layers", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100,
                                 main_, nullptr, nullptr, nullptr);
    }
    void TearDown() override {
        EXPECT_TRUE(steps_.empty()) << "The user still waits for " << steps_.front().what;
        CutterManagerDestroyAll();
        WindowTest::TearDown();
    }

    CRV_VexoObject& AddBox(double x, double y, double width, double height, ObjectColor color) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathBeginAt(x, y);
        shape->PathLineToDeferred(x + width, y);
        shape->PathLineToDeferred(x + width, y + height);
        shape->PathLineToDeferred(x, y + height);
        shape->PathLineToDeferred(x, y);
        ObjectFinishPaths(*shape);
        shape->SetFillType(FillType::Color);
        shape->SetFillColor(color);
        CRV_VexoObject& added = *shape;
        PageAddObject(*document_.current_page, std::move(shape));
        return added;
    }

    // ---- what the user does

    void When(std::string what, std::function<bool()> ready, std::function<void()> act) {
        steps_.push_back({std::move(what), std::move(ready), std::move(act)});
        if (steps_.size() == 1) Watch(0);
    }
    // Once a dialog with that item is in front.
    void InDialogWith(int item, std::function<void(HWND)> act) {
        When(
            "the dialog with " + std::to_string(item),
            [item] { return FindDialog(item) && !QApplication::activeModalWidget(); },
            [item, act = std::move(act)] { act(FindDialog(item)); });
    }
    void Press(int item) {
        InDialogWith(item, [item](HWND dialog) { Click(GetDlgItem(dialog, item)); });
    }
    // Reads a message and answers it with the button.
    void Answer(const std::string& beginning,
                QMessageBox::StandardButton button = QMessageBox::Ok) {
        When(
            "\"" + beginning + "\"", [] { return Message() != nullptr; },
            [beginning, button] {
                EXPECT_EQ(Message()->text().toStdString().substr(0, beginning.size()), beginning);
                Message()->button(button)->click();
            });
    }

    static HWND FindDialog(int item) {
        struct Search {
            int item;
            HWND found;
        } search{item, nullptr};
        EnumThreadWindows(
            GetCurrentThreadId(),
            [](HWND window, LPARAM data) -> BOOL {
                auto& wanted = *reinterpret_cast<Search*>(data);
                if (GetDlgItem(window, wanted.item) && IsWindowEnabled(window)) {
                    wanted.found = window;
                }
                return wanted.found == nullptr;
            },
            reinterpret_cast<LPARAM>(&search));
        return search.found;
    }

    PlayedClock clock_;
    PlayedCutter cutter_{clock_};
    CRV_VexoDocument document_;
    HWND main_ = nullptr;
    HWND panel_ = nullptr;

private:
    struct Step {
        std::string what;
        std::function<bool()> ready;
        std::function<void()> act;
    };

    static QMessageBox* Message() {
        return qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
    }

    void Watch(int looks) {
        constexpr int kPatience = 600;
        Later([this, looks] {
            if (looks == kPatience) {
                ADD_FAILURE() << "Nothing came of " << steps_.front().what;
                std::abort();  // the dialogs would wait for ever
            }
            if (!steps_.front().ready()) return Watch(looks + 1);
            const Step step = std::move(steps_.front());
            steps_.pop_front();
            // What the step opens may need the next one.
            if (!steps_.empty()) Watch(0);
            step.act();
        });
    }

    std::deque<Step> steps_;
};
