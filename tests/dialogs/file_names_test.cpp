#include "dialogs/file_name_dialog.h"
#include "foundation/files.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"

namespace {

using FileNames = PlannedUser;

TEST_F(FileNames, UnderWhichTheLibraryWouldShowNothingAreRefused) {
    const UserFolder files;
    const std::string path = files.In("box.svg");
    ASSERT_TRUE(FileWriteAll(path, "<svg/>"));
    const auto expect_refused = [this](CRV_OkCancelDialog& dialog, const char* name,
                                       const char* message) {
        constexpr int kName = 1223;
        InDialogWith(kName, [=](HWND window) {
            SetDlgItemTextA(window, kName, name);
            Key(window, Qt::Key_Return);
        });
        Answer(message);
        PressNext(Qt::Key_Escape);
        EXPECT_FALSE(dialog.Ask(nullptr)) << name;
    };
    for (const char* const name : {".5 inch", "..", "a/b", ""}) {
        FolderNameDialog folder("Tags");
        expect_refused(folder, name, "The folder can't be called");
        CRV_VexoSvgRenameFileDialog file(path);
        expect_refused(file, name, "The file can't be called");
    }
    EXPECT_TRUE(FileExists(path));
}

}  // namespace
