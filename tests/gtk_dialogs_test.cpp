#include <dlfcn.h>
#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <fstream>
#include <stop_token>
#include <thread>

#include "tests/own_screen.h"
#include "tests/window_driver.h"
#include "toolkit/desktop/file_dialogs.h"

namespace {

// On a screen of its own, with the dialogs of desktops that are built with GTK.
class GtkDialogsTest : public WindowTest {
protected:
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(screen_.Start());
        qputenv("QT_QPA_PLATFORMTHEME", "gtk3");
        qputenv("GSETTINGS_BACKEND", "memory");
        qputenv("XDG_DATA_HOME", folder_.path().toUtf8());  // for GTK's list of recent files
        WindowTest::SetUp();
        ASSERT_TRUE(dlopen("libgtk-3.so.0", RTLD_LAZY | RTLD_NOLOAD)) << "these are Qt's dialogs";
    }

    void TearDown() override {
        WindowTest::TearDown();
        screen_.End();
    }

    const QTemporaryDir folder_;

private:
    OwnScreen screen_;
};

QString RunTool(const QStringList& words) {
    return OwnScreen::RunTool(words);
}

// Empty while no such window shows.
QString FindWindow(const QString& title) {
    return RunTool({"search", "--onlyvisible", "--name", "^" + title + "$"});
}

// Types the name into the dialog with that title and presses Enter until all is done, also as the
// answer to a question. Windows pass over keys that come too early. Tells whether the dialog came
// back after a question.
bool EnterName(const std::stop_token& done, const QString& title, const QString& name) {
    bool is_typed = false;
    bool is_asked = false;
    bool is_back = false;
    while (!done.stop_requested()) {
        if (const QString question = FindWindow("Save As"); !question.isEmpty()) {
            is_asked = true;
            RunTool({"windowfocus", question});
            RunTool({"key", "Return"});
        } else if (const QString dialog = FindWindow(title); !dialog.isEmpty()) {
            is_back = is_asked;
            RunTool({"windowfocus", dialog});
            if (!is_typed) RunTool({"type", name});
            is_typed = true;
            RunTool({"key", "--window", dialog, "Return"});
        }
    }
    return is_back;
}

TEST_F(GtkDialogsTest, ASavedFileHasTheTypedNameAndReplacesNoneWithoutAQuestion) {
    CRV_FileFilterList projects;
    FileFilterListAddPattern(projects, "*.vexd3");
    FileDialogRequest request;
    request.filters = &projects;
    request.default_extension = "vexd3";
    request.initial_folder = folder_.path().toStdString();
    std::ofstream(request.initial_folder + "/old.vexd3") << "work";
    struct Case {
        std::string typed;
        bool is_back;
        std::string saved;
    };
    for (const Case& test : {Case{"rose", false, "/rose.vexd3"}, Case{"old", true, "/old.vexd3"},
                             Case{"Heart 3\"", false, "/Heart 3\".vexd3"}}) {
        request.title = "Save " + test.typed;
        bool is_back = false;
        std::jthread person([&](const std::stop_token& done) {
            is_back = EnterName(done, QString::fromStdString(request.title),
                                QString::fromStdString(test.typed));
        });
        FileDialogResult result;
        EXPECT_TRUE(ShowFileDialog(nullptr, request, FileDialogKind::Save, result));
        person.request_stop();
        person.join();
        EXPECT_EQ(result.path, request.initial_folder + test.saved);
        EXPECT_EQ(is_back, test.is_back) << test.typed;
    }
}

}  // namespace
