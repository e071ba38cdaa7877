#include <QFileDialog>
#include <fstream>

#include "document/project/project_file.h"
#include "platform/windows/native_windows.h"
#include "tests/app/open_program.h"

namespace {

// The pictures that dialogs show of files.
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
                for (const std::string& other : {empty, notes}) {
                    EXPECT_NE(look(star), no_drawing);
                    EXPECT_EQ(look(other), no_drawing) << other;
                }
            }
            dialog.reject();
        });
        Choose(command);
    }
}

}  // namespace
