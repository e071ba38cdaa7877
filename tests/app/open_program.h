#pragma once

#include <QApplication>
#include <QMessageBox>
#include <QTest>

#include "app/main_window.h"
#include "cutter/cutter_catalogue.h"
#include "document/page/page.h"
#include "foundation/special_folders.h"
#include "objects/special_objects.h"
#include "tests/document/outlines.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"
#include "workspace/app_settings.h"
#include "workspace/undo/edit_command.h"

inline std::string text_of_last_box;

// Null when none of that title shows.
inline QWidget* ShownWindow(const std::string& title) {
    for (QWidget* const widget : QApplication::topLevelWidgets())
        if (widget->isVisible() && widget->windowTitle().toStdString() == title) return widget;
    return nullptr;
}

// The whole program, with a user of its own.
class MainWindowTest : public PlannedUser {
protected:
    void SetUp() override {
        PlannedUser::SetUp();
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
        PlannedUser::TearDown();
    }

    // Presses the button of the message that opens next.
    void Answer(QMessageBox::StandardButton button) {
        When(
            "a message", [] { return Message() != nullptr; },
            [button] {
                text_of_last_box = Message()->text().toStdString();
                Message()->button(button)->click();
            });
    }
    // Presses Enter in the message that opens next, and tells what that has answered.
    void AnswerWithEnter() {
        When(
            "a message", [] { return Message() != nullptr; },
            [] {
                ASSERT_NE(Message()->defaultButton(), nullptr);
                text_of_last_box = Message()->defaultButton()->text().remove('&').toStdString();
                QTest::keyClick(Message()->windowHandle(), Qt::Key_Return);
            });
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
    std::string MenuLabel(int command) {
        MENUITEMINFO item;
        item.fMask = MIIM_STRING;
        EXPECT_TRUE(GetMenuItemInfo(GetMenu(window_->GetHandle()), static_cast<UINT>(command),
                                    false, item));
        return item.dwTypeData;
    }

    UserFolder files_;
    std::unique_ptr<CRV_VexoWorkspaceDialog> window_;
};
