#include <QFileDialog>
#include <QLineEdit>
#include <fstream>

#include "document/project/project_file.h"
#include "platform/windows/native_windows.h"
#include "tests/app/open_program.h"

namespace {

// The pictures that dialogs show of files, and those that are exported.
class FilePicturesTest : public MainWindowTest {
protected:
    void InFileDialog(std::function<void(QFileDialog&)> act) {
        When(
            "the file dialog",
            [] { return qobject_cast<QFileDialog*>(QApplication::activeModalWidget()) != nullptr; },
            [act = std::move(act)] {
                act(*qobject_cast<QFileDialog*>(QApplication::activeModalWidget()));
            });
    }
    void AnswerExport(const std::string& path, WPARAM row_of_resolution) {
        constexpr int kResolutions = 1517;
        InFileDialog([=](QFileDialog& dialog) {
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(path.c_str());
            QTest::keyClick(dialog.windowHandle(), Qt::Key_Return);
        });
        InDialogWith(kResolutions, [=](HWND dialog) {
            SendMessageA(GetDlgItem(dialog, kResolutions), CB_SETCURSEL, row_of_resolution, 0);
            Key(dialog, Qt::Key_Return);
        });
    }
};

TEST_F(FilePicturesTest, AFileWithoutOneDoesntShowThatOfTheFileBefore) {
    const std::string star = files_.In("star.svg"), empty = files_.In("empty.svg"),
                      notes = files_.In("notes.txt"), project = files_.In("box.vexd3"),
                      damaged = files_.In("damaged.vexd3");
    std::ofstream(star) << "<svg xmlns='http://www.w3.org/2000/svg'><path d='M0 0H90V90Z'/></svg>";
    std::ofstream(empty) << "<svg xmlns='http://www.w3.org/2000/svg'/>";
    std::ofstream(notes) << "nothing to see";
    std::ofstream(damaged) << "<xml><vexora>";
    Draw();
    CRV_VexoVexd file;
    ASSERT_TRUE(WriteProjectFile(window_->workspace.document, file, project));
    window_->workspace.undo.MarkSaved();
    constexpr int kPreviewBox = 8888;
    for (const int command : {CommandId::Import, CommandId::OpenProject}) {
        InFileDialog([&](QFileDialog& dialog) {
            const auto look = [&](const std::string& path) {
                emit dialog.currentChanged(path.c_str());
                Run(window_->GetHandle());
                return NativeWidget(FindDialog(kPreviewBox))->grab().toImage();
            };
            const QImage none = look(damaged);
            EXPECT_NE(look(project), none);
            EXPECT_EQ(look(damaged), none);
            if (command == CommandId::Import) {
                const QImage no_drawing = look(empty);
                for (const std::string& other : {empty, notes, files_.In("")}) {
                    EXPECT_NE(look(star), no_drawing);
                    EXPECT_EQ(look(other), no_drawing) << other;
                }
            }
            dialog.reject();
        });
        Choose(command);
    }
}

TEST_F(FilePicturesTest, APageIsExportedAsItLiesOnTheMat) {
    Draw();
    CRV_VexoDocument& document = window_->workspace.document;
    ASSERT_TRUE(DocumentSetMatSize(document, 24000, 12000));
    for (const MatOrientation lies : {MatOrientation::Horizontal, MatOrientation::Vertical}) {
        document.orientation = lies;
        const bool upright = lies == MatOrientation::Vertical;
        const std::string path = files_.In(upright ? "upright.png" : "lying.png");
        AnswerExport(path, 0);
        Choose(CommandId::Export);
        const QImage picture(path.c_str());
        EXPECT_EQ(picture.size(), upright ? QSize(864, 1728) : QSize(1728, 864));
        EXPECT_NE(picture.pixel(108, 72), picture.pixel(300, 300)) << "the upper line of the box";
    }
    constexpr WPARAM kFinest = 3;
    ASSERT_TRUE(DocumentSetMatSize(document, 72000, 12000));
    for (const char* name : {"long.png", "large.jpg"}) {
        AnswerExport(files_.In(name), kFinest);
        Answer(QMessageBox::Ok);
        Choose(CommandId::Export);
        EXPECT_EQ(text_of_last_box, "The picture would be too large. Choose a lower resolution.");
        ASSERT_TRUE(DocumentSetMatSize(document, 24000, 48000));
    }
}

}  // namespace
