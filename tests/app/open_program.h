#pragma once

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QTest>

#include "app/main_window.h"
#include "cutter/cutter_catalogue.h"
#include "document/page/page.h"
#include "foundation/special_folders.h"
#include "objects/special_objects.h"
#include "tests/document/outlines.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/window_driver.h"
#include "workspace/app_settings.h"
#include "workspace/undo/edit_command.h"

inline std::string text_of_last_box;

// Presses the button of the message that opens next.
inline void Answer(QMessageBox::StandardButton button) {
    Later([button] {
        auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        ASSERT_NE(box, nullptr);
        text_of_last_box = box->text().toStdString();
        box->button(button)->click();
    });
}

// Presses Enter in the message that opens next, and tells what that has answered.
inline void AnswerWithEnter() {
    Later([] {
        auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        ASSERT_NE(box, nullptr);
        ASSERT_NE(box->defaultButton(), nullptr);
        text_of_last_box = box->defaultButton()->text().remove('&').toStdString();
        QTest::keyClick(box->windowHandle(), Qt::Key_Return);
    });
}

// Null when none of that title shows.
inline QWidget* ShownWindow(const std::string& title) {
    for (QWidget* const widget : QApplication::topLevelWidgets())
        if (widget->isVisible() && widget->windowTitle().toStdString() == title) return widget;
    return nullptr;
}

// The whole program, with a user of its own.
class MainWindowTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        ASSERT_TRUE(CreateAppTempFolder());
        AppSettingsResetDefaults(AppSettings);
        CreateCutterLists();
        EnterSpecialObjects();
        text_of_last_box.clear();
        window_ = std::make_unique<CRV_VexoWorkspaceDialog>();
        ASSERT_TRUE(window_->CreateModeless(CRV_VexoWorkspaceDialog::kTemplate, nullptr));
        window_->ShowFirstTime();
    }
    void TearDown() override {
        window_.reset();
        RemoveAppTempFolder();
        CutterManagerDestroyAll();
        WindowTest::TearDown();
    }

    void Draw() {
        WorkspaceCommandStep(window_->workspace, "Draw", [](CRV_VexoPage& page) {
            PageAddObject(page, MakeBox(96, 96, 96, 96));
        });
    }
    std::size_t Shapes() {
        std::vector<CRV_VexoObject*> objects;
        PageCollectObjects(*window_->workspace.GetPage(), objects);
        return objects.size();
    }
    bool Choose(int command) {
        return window_->workspace.commands.Run(window_->workspace, command);
    }

    UserFolder files_;
    std::unique_ptr<CRV_VexoWorkspaceDialog> window_;
};
