#include "dialogs/pen_color_dialog.h"

#include <filesystem>

#include "foundation/files.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"

namespace {

constexpr int kSets = 3571, kAddSet = 3572, kRenameSet = 3573, kRemoveSet = 3574;
constexpr int kPens = 3575, kAddPen = 3577, kRemovePen = 3579, kName = 3301;

class PenColorDialogTest : public PlannedUser {
protected:
    void SetUp() override {
        PlannedUser::SetUp();
        library_.user_folder = folder_.Path();
        auto standard = std::make_unique<CRV_VexoPenSet>();
        standard->name = "Standard";
        standard->lock = true;
        auto red = std::make_unique<CRV_VexoStrokePen>();
        red->name = "Red";
        red->color = 0x0000FF;
        PenSetAddPen(*standard, std::move(red));
        library_.current_set = standard.get();
        library_.sets.push_back(std::move(standard));
    }

    // In the dialog that asks for a name.
    void EnterName(const char* name) {
        InDialogWith(kName, [name](HWND dialog) {
            SetFocus(GetDlgItem(dialog, kName));
            SendMessageA(GetDlgItem(dialog, kName), EM_SETSEL, 0, -1);
            SetWindowTextA(GetDlgItem(dialog, kName), name);
            Click(GetDlgItem(dialog, IDOK));
        });
    }
    // The pen dialog itself, once nothing is open over it.
    void InPens(std::function<void(HWND)> act) { InDialogWith(kPens, std::move(act)); }

    UserFolder folder_;
    CRV_VexoPenLibrary library_;
};

TEST_F(PenColorDialogTest, SetsOfOnesOwnAreKeptInFiles) {
    InPens([](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kAddPen))) << "a locked set";
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kRemoveSet)));
        Click(GetDlgItem(dialog, kAddSet));
    });
    EnterName("../mine");
    Answer("This name can't");
    EnterName("Standard");
    Answer("There is already a pen set");
    EnterName("Grüße & Co");
    Press(kAddPen);
    EnterName("Blue");
    Press(kAddPen);
    EnterName("blue");
    Answer("There is already a pen with");
    EnterName("Light Blue");
    Press(kRenameSet);
    EnterName("Renamed");
    InPens([](HWND dialog) {
        EXPECT_EQ(WindowText(GetDlgItem(dialog, kSets)), "Renamed");
        Click(GetDlgItem(dialog, kRemovePen));
    });
    Answer("Are you sure you want to remove the pen \"Light Blue\"?", QMessageBox::Yes);
    InPens([](HWND dialog) {
        EXPECT_EQ(GetFocus(), GetDlgItem(dialog, IDOK));
        ClickAt(GetDlgItem(dialog, kPens), {40, 10});
        Click(GetDlgItem(dialog, IDOK));
    });
    CRV_VexoPenColorDialog dialog(library_, nullptr);
    ASSERT_TRUE(dialog.Ask(nullptr));
    ASSERT_TRUE(dialog.GetPen());
    EXPECT_EQ(dialog.GetPen()->name, "Blue");

    CRV_VexoPenLibrary read;
    PenLibraryLoadFolder(read, folder_.Path());
    ASSERT_EQ(read.sets.size(), 1U);
    EXPECT_EQ(read.sets[0]->name, "Renamed");
    EXPECT_EQ(PathGetFileName(read.sets[0]->path), "Grüße & Co.pens");
    ASSERT_EQ(read.sets[0]->pens.size(), 1U);
    EXPECT_EQ(read.sets[0]->pens[0]->name, "Blue");
}

TEST_F(PenColorDialogTest, ARemovedSetLeavesTheListAndTheDisk) {
    Press(kAddSet);
    EnterName("Mine");
    Press(kAddPen);
    EnterName("Blue");
    Press(kRemoveSet);
    Answer("Are you sure", QMessageBox::Yes);
    InPens([](HWND dialog) {
        EXPECT_EQ(WindowText(GetDlgItem(dialog, kSets)), "Standard");
        Click(GetDlgItem(dialog, IDCANCEL));
    });
    CRV_VexoPenColorDialog dialog(library_, nullptr);
    EXPECT_FALSE(dialog.Ask(nullptr));
    EXPECT_EQ(library_.sets.size(), 1U);
    EXPECT_TRUE(FolderListEntries(folder_.Path()).empty());
}

}  // namespace
