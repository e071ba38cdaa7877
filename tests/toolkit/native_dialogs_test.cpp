/*
 * Checks popup menus, message boxes and file dialogs by working the real Qt widgets behind them.
 * These calls return only when the user has answered, so a test first queues the answer with Later
 * and then makes the call. The queued step runs in the loop of the open dialog and finds it as the
 * active modal or popup widget. When one answer opens a further box, another Later inside the step
 * reaches it. The tests then compare the result, and for file dialogs use temporary folders that
 * are removed when they go out of scope.
 */
#include <gmock/gmock.h>

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QTemporaryDir>
#include <QTest>
#include <QTreeView>
#include <filesystem>
#include <fstream>

#include "platform/controls/menu.h"
#include "platform/desktop/common_dialogs.h"
#include "tests/window_driver.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/command_ids.h"
#include "toolkit/resources/text_ids.h"

namespace {

using ::testing::ElementsAre;

void PressKeys(QWidget* window, std::initializer_list<Qt::Key> keys) {
    // Ends just this helper when no window is open. The test fails but doesn't crash on the null
    // pointer.
    ASSERT_NE(window, nullptr);
    for (const Qt::Key key : keys) QTest::keyClick(window->windowHandle(), key);
}

class NativeDialogsTest : public WindowTest {
protected:
    static HWND MakeWindow() {
        const HWND window = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 100, 100, nullptr,
                                            nullptr, nullptr, nullptr);
        ShowWindow(window, SW_SHOW);
        return window;
    }
};

TEST_F(NativeDialogsTest, APopupMenuAnswersWhatWasChosen) {
    const HWND owner = MakeWindow();
    const HMENU menu = LoadMenu(358);
    const HMENU popup = GetSubMenu(menu, 0);
    EnableMenuItem(menu, CommandId::DeleteLibraryFile, MF_GRAYED);
    struct Case {
        // Up in a menu where nothing is marked yet starts from the end. Escape chooses nothing,
        // which is answered with 0.
        std::initializer_list<Qt::Key> keys;
        int command;
    };
    const Case cases[] = {
        {{Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}, CommandId::RevealLibraryFile},
        {{Qt::Key_Up, Qt::Key_Return}, CommandId::EditTags},
        {{Qt::Key_Escape}, 0}};
    for (const Case& test : cases) {
        Later([&] { PressKeys(QApplication::activePopupWidget(), test.keys); });
        // With TPM_RETURNCMD the chosen command comes back as the result, so it can be compared
        // directly.
        EXPECT_EQ(TrackPopupMenu(popup, TPM_RETURNCMD, 10, 10, owner), test.command);
    }
    DestroyMenu(menu);
    DestroyWindow(owner);
}

TEST_F(NativeDialogsTest, ADoubleClickThatOpensAPopupMenuChoosesNothing) {
    const HWND owner = MakeWindow();
    const HMENU popup = CreatePopupMenu();
    MENUITEMINFO info;
    info.fMask = MIIM_ID | MIIM_TYPE;
    info.dwTypeData = "Lock";
    // Thirty items make the menu too high for the space below the pointer, so it has to open
    // beside it.
    for (info.wID = 1; info.wID <= 30; ++info.wID) InsertMenuItem(popup, 0, true, info);
    for (const int x : {100, 790}) {
        const QPoint pointer(x, 400);
        Later([pointer] {
            QWidget* const menu = QApplication::activePopupWidget();
            ASSERT_NE(menu, nullptr);
            EXPECT_FALSE(menu->geometry().contains(pointer))
                << "high menus open beside the pointer";
            EXPECT_TRUE(menu->screen()->geometry().contains(menu->geometry()));
            const QPointF first_item(20, 10);
            // These are the second press and release of the double click whose first click opened
            // the menu. They hit the first item but must not choose it. The menu stays open until
            // Escape, and the answer is 0.
            for (const auto type : {QEvent::MouseButtonDblClick, QEvent::MouseButtonRelease}) {
                QMouseEvent event(type, first_item, menu->mapToGlobal(first_item), Qt::RightButton,
                                  Qt::RightButton, {});
                QApplication::sendEvent(menu, &event);
            }
            EXPECT_TRUE(menu->isVisible());
            PressKeys(menu, {Qt::Key_Escape});
        });
        EXPECT_EQ(TrackPopupMenu(popup, TPM_RETURNCMD, pointer.x(), pointer.y(), owner), 0);
    }
    DestroyMenu(popup);
    DestroyWindow(owner);
}

TEST_F(NativeDialogsTest, AMessageLeavesEveryWindowAsItWas) {
    const HWND owner = MakeWindow();
    const HWND other = MakeWindow();
    // This window is disabled before the message opens. Afterwards it must still be, so the
    // message may enable again just what it has disabled itself.
    EnableWindow(other, FALSE);
    Later([&] {
        EXPECT_FALSE(IsWindowEnabled(owner));
        auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        ASSERT_NE(box, nullptr);
        // The name of the preset contains "%s" itself and has to appear unchanged, so it can't be
        // used as a format.
        EXPECT_EQ(box->text(), "Do you want to delete the preset \"100%s\"?");
        PressKeys(box, {Qt::Key_Return});
    });
    EXPECT_EQ(MessageBoxFromResources(owner, MB_YESNO, TextId::DeletePreset,
                                      TextId::DeletePresetQuestion, "100%s"),
              IDNO)
        << "the second button is the default";
    Later([&] {
        QWidget* const box = QApplication::activeModalWidget();
        int buttons = 0;
        // Counts just the visible buttons. Escape is answered with IDCANCEL although the box shows
        // no third button for it.
        for (const auto* button : box->findChildren<QPushButton*>()) buttons += button->isVisible();
        EXPECT_EQ(buttons, 2);
        PressKeys(box, {Qt::Key_Escape});
    });
    EXPECT_EQ(MessageBoxFromResources(owner, MB_YESNO, TextId::ManageCutters,
                                      TextId::RemoveAllCuttersQuestion),
              IDCANCEL)
        << "no answer";
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_FALSE(IsWindowEnabled(other));
    DestroyWindow(other);
    DestroyWindow(owner);
}

TEST_F(NativeDialogsTest, AnErrorWithoutTextsStillShows) {
    Later([] {
        auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        ASSERT_NE(box, nullptr);
        // The box still needs something to say when its ids give no text, so the word "Error"
        // stands in.
        EXPECT_EQ(box->text(), "Error");
        EXPECT_EQ(box->icon(), QMessageBox::Critical);
        box->accept();
    });
    ErrorBoxFromResources(nullptr, 1, 2);
}

// Types the name into the open file dialog and accepts it.
void EnterFileName(const QString& name) {
    auto* dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    ASSERT_NE(dialog, nullptr);
    // Qt's own file dialog gives its parts fixed object names, by which the field is found. A
    // dialog of the desktop would have no such child.
    auto* field = dialog->findChild<QLineEdit*>("fileNameEdit");
    ASSERT_NE(field, nullptr);
    field->setText(name);
    const auto* const buttons = dialog->findChild<QDialogButtonBox*>();
    // Looks for the role and not the label, as the button reads differently for opening, saving
    // and choosing a folder.
    for (QAbstractButton* const button : buttons->buttons())
        if (buttons->buttonRole(button) == QDialogButtonBox::AcceptRole) button->click();
}

// For a project in a folder of its own.
struct ProjectRequest : FileDialogRequest {
    ProjectRequest() {
        FileFilterListAddPattern(projects, "*.vexd3");
        // Points to the member, so entries that a test adds to projects later are seen by the next
        // dialog.
        filters = &projects;
        default_extension = "vexd3";
        initial_folder = folder.path().toStdString();
    }

    QTemporaryDir folder;
    CRV_FileFilterList projects;
};

TEST_F(NativeDialogsTest, ASavedFileGetsTheExtensionOfItsType) {
    ProjectRequest request;
    struct Case {
        const char* typed;
        const char* saved;
    };
    // The ".2" in "v1.2" is part of the name and no extension, so the real one is added after it.
    // A name that already ends in it gets no second one. The first case runs with the project type
    // alone, the others with the entry for all files as well.
    for (const Case& test : {Case{"rose", "/rose.vexd3"}, Case{"flower", "/flower.vexd3"},
                             Case{"v1.2", "/v1.2.vexd3"}, Case{"mat.vexd3", "/mat.vexd3"}}) {
        Later([&] { EnterFileName(test.typed); });
        FileDialogResult result;
        EXPECT_TRUE(ShowFileDialog(nullptr, request, FileDialogKind::Save, result));
        EXPECT_EQ(result.path, request.initial_folder + test.saved);
        // Also where other names may be chosen.
        if (request.projects.entries.size() == 1) FileFilterListAddAllFiles(request.projects);
    }
}

TEST_F(NativeDialogsTest, AFileHasTheNameThatWasTyped) {
    const ProjectRequest request;
    // With this folder in place, the quoted word in "\"Roses\" sign" names something that exists
    // and could be mistaken for the whole answer.
    std::filesystem::create_directory(request.initial_folder + "/Roses");
    // Qt's dialog uses quotes to separate several names, so names with inch signs need care.
    // Spaces at the ends and a dot at the end have to stay too.
    for (const std::string name : {"Heart 3\"", "Sign 12\" x 8\"", "\"Roses\" sign", "it's 100%",
                                   "v1.2", "end.", " both ends "}) {
        const std::string path = request.initial_folder + "/" + name + ".vexd3";
        const auto choose = [&](FileDialogKind kind, const std::string& typed) {
            Later([&] { EnterFileName(QString::fromStdString(typed)); });
            FileDialogResult result;
            EXPECT_TRUE(ShowFileDialog(nullptr, request, kind, result));
            return result.path;
        };
        EXPECT_EQ(choose(FileDialogKind::Save, name), path);
        // The dialog returns a path but writes nothing, so the file is made here for the opening
        // that follows.
        std::ofstream(path) << "work";
        EXPECT_EQ(choose(FileDialogKind::Open, name + ".vexd3"), path);
    }
}

TEST_F(NativeDialogsTest, WhatStandsBesideTheFilesTakesClicksAndLeavesTheKeys) {
    ProjectRequest request;
    std::ofstream(request.initial_folder + "/rose.vexd3") << "work";
    const HWND owner = MakeWindow();
    request.pane = MakeWindow();
    const HWND box =
        CreateWindowExA(0, "BUTTON", "Preview", WS_CHILD | WS_VISIBLE | BS_AUTOCHECKBOX, 0, 0, 90,
                        20, request.pane, nullptr, nullptr, nullptr);
    Later([&] {
        auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        ASSERT_NE(dialog, nullptr);
        dialog->findChild<QLineEdit*>("fileNameEdit")->setText("rose.vexd3");
        Click(box);
        // Return is pressed a turn later, when the click has been handled. It has to reach the
        // dialog even though the last click went to the pane.
        Later([dialog] { PressKeys(dialog, {Qt::Key_Return}); });
    });
    FileDialogResult result;
    EXPECT_TRUE(ShowFileDialog(owner, request, FileDialogKind::Open, result));
    // The check shows that the click really arrived in the pane while the modal dialog was open.
    EXPECT_EQ(SendMessageA(box, BM_GETCHECK, 0, 0), BST_CHECKED);
    DestroyWindow(request.pane);
    DestroyWindow(owner);
}

TEST_F(NativeDialogsTest, AFolderWithAnInchSignIsChosen) {
    const QTemporaryDir folder;
    FileDialogRequest request;
    request.initial_folder = folder.path().toStdString();
    for (const std::string name : {"Art 12\"", "\"Roses\" art", "Roses"})
        std::filesystem::create_directory(request.initial_folder + "/" + name);
    for (const std::string name : {"Art 12\"", "\"Roses\" art"}) {
        // Each folder is chosen twice, once by its row in the list and once by typing its name.
        for (const bool typed : {false, true}) {
            Later([&] {
                auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
                ASSERT_NE(dialog, nullptr);
                if (typed) return EnterFileName(QString::fromStdString(name));
                auto* const list = dialog->findChild<QTreeView*>("treeView");
                const QModelIndex root = list->rootIndex();
                // The file model reads the folder in the background, so the rows appear only after
                // a while. Without waiting for the three, the loop below could miss the one it
                // seeks.
                ASSERT_TRUE(QTest::qWaitFor([&] { return list->model()->rowCount(root) == 3; }));
                for (int i = 0; i < list->model()->rowCount(root); ++i) {
                    const QModelIndex row = list->model()->index(i, 0, root);
                    if (row.data().toString().toStdString() == name) list->setCurrentIndex(row);
                }
                PressKeys(dialog, {Qt::Key_Return});
            });
            FileDialogResult result;
            EXPECT_TRUE(ShowFileDialog(nullptr, request, FileDialogKind::Folder, result));
            EXPECT_EQ(result.path, request.initial_folder + "/" + name) << typed;
        }
    }
}

TEST_F(NativeDialogsTest, AnotherTypeChangesTheTypedName) {
    const QTemporaryDir folder;
    OPENFILENAME request;
    request.lpstrInitialDir = folder.path().toStdString();
    request.file = "design.svg";
    request.filters = {{"Scalable Vector File (*.svg)", {"*.svg"}}, {"PNG (*.png)", {"*.png"}}};
    // Called with the number of the new type, counted from 1, and the name in the field. What it
    // returns becomes the new name: "design.svg" loses all from the last dot and gets ".png" for
    // type 2.
    request.on_type = [](int type, const std::string& name) {
        return name.substr(0, name.rfind('.')) + (type == 2 ? ".png" : ".svg");
    };
    Later([] {
        auto* types = QApplication::activeModalWidget()->findChild<QComboBox*>("fileTypeCombo");
        ASSERT_NE(types, nullptr);
        EXPECT_EQ(types->currentText().trimmed(), "Scalable Vector File (*.svg)");
        types->setFocus();
        // One step down leads from the first type to the second, which the dialog then reports as
        // index 2.
        QTest::keyClick(types, Qt::Key_Down);
        auto* dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        // The slot is protected in QFileDialog, so it is called by its name.
        QMetaObject::invokeMethod(dialog, "accept");
    });
    ASSERT_TRUE(GetSaveFileNameA(request));
    EXPECT_EQ(request.nFilterIndex, 2);
    EXPECT_THAT(request.chosen, ElementsAre(request.lpstrInitialDir + "/design.png"));
}

TEST_F(NativeDialogsTest, NoFileIsReplacedOrLacksItsFolderWithoutAWord) {
    ProjectRequest request;
    // The first four names lead to a file that exists, with or without the extension typed. In the
    // last two the slash makes "Sign 1" a folder, and there is none. Either way a box has to
    // appear, and no path may be returned.
    for (const QString name :
         {"flower", "flower.vexd3", "3\"", "3\".vexd3", "Sign 1/2", "Sign 1/2\""}) {
        for (const char* file : {"/flower.vexd3", "/3\".vexd3"})
            std::ofstream(request.initial_folder + file) << "work";
        bool asked = false;
        Later([&] { EnterFileName(name); });
        // Accepting the name opens a box with a loop of its own, while EnterFileName is still
        // waiting. The nested turns let the box appear, then answer it with its default button,
        // and at last leave the file dialog with Escape.
        Later([&] {
            Later([&] {
                auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
                asked = box != nullptr;
                if (asked) PressKeys(box, {Qt::Key_Return});
                Later([] {
                    if (QWidget* dialog = QApplication::activeModalWidget())
                        PressKeys(dialog, {Qt::Key_Escape});
                });
            });
        });
        FileDialogResult result;
        EXPECT_FALSE(ShowFileDialog(nullptr, request, FileDialogKind::Save, result))
            << name.toStdString();
        EXPECT_TRUE(asked) << name.toStdString();
    }
}

TEST_F(NativeDialogsTest, AFileIsLookedForWhereTheLastOneLayAndAtFirstBesideTheProject) {
    const QTemporaryDir project, pictures;
    SetProjectFolder(project.path().toStdString());
    for (const QTemporaryDir* const folder : {&project, &pictures})
        std::ofstream(folder->filePath("a.png").toStdString()) << "a";
    // The order matters. The bare name is first found beside the project, then a full path leads
    // to the other folder, and the same bare name is found there. Both folders hold an "a.png", so
    // the folder alone decides which one comes back.
    for (const auto& [typed, chosen] :
         {std::pair(QString("a.png"), project.filePath("a.png")),
          std::pair(pictures.filePath("a.png"), pictures.filePath("a.png")),
          std::pair(QString("a.png"), pictures.filePath("a.png"))}) {
        Later([&] { EnterFileName(typed); });
        FileDialogResult result;
        // The empty request names no folder, so the dialog has to pick the place itself.
        EXPECT_TRUE(ShowFileDialog(nullptr, {}, FileDialogKind::Open, result));
        EXPECT_EQ(result.path, chosen.toStdString());
    }
}

TEST_F(NativeDialogsTest, SeveralFilesComeBackWithTheirFolder) {
    const QTemporaryDir folder;
    const std::string place = folder.path().toStdString();
    for (const char* name : {"a.png", "b.png", "c.png"}) std::ofstream(place + "/" + name) << name;
    FileDialogRequest request;
    request.initial_folder = place;
    request.multiple = true;
    // Several names are typed in quotes with spaces between them, as Qt's dialog expects.
    Later([] { EnterFileName("\"a.png\" \"b.png\" \"c.png\""); });
    FileDialogResult result;
    ASSERT_TRUE(ShowFileDialog(nullptr, request, FileDialogKind::Open, result));
    // The count includes the first file, which stands in path, while the other two are in
    // further_paths.
    EXPECT_EQ(result.count, 3);
    EXPECT_EQ(result.path, place + "/a.png");
    EXPECT_THAT(result.further_paths, ElementsAre(place + "/b.png", place + "/c.png"));

    Later([] { PressKeys(QApplication::activeModalWidget(), {Qt::Key_Escape}); });
    EXPECT_FALSE(ShowFileDialog(nullptr, request, FileDialogKind::Open, result));
    // The result still held three files from before, so a cancelled dialog has to reset the count.
    EXPECT_EQ(result.count, 0);
}

}  // namespace
