#include <QAbstractItemView>
#include <QDropEvent>
#include <QMimeData>
#include <QUrl>

#include "foundation/files.h"
#include "foundation/string_buffer.h"
#include "platform/windows/native_windows.h"
#include "raster/jpeg_codec.h"
#include "tests/app/open_program.h"
#include "tests/foundation/played_server.h"

namespace {

class DroppedFilesTest : public MainWindowTest {
protected:
    void Drop(const std::string& path) {
        QMimeData files;
        files.setUrls({QUrl::fromLocalFile(QString::fromStdString(path))});
        QWidget* const widget = NativeWidget(window_->GetHandle());
        QDragEnterEvent enter({200, 200}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(widget, &enter);
        QDropEvent drop({200, 200}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(widget, &drop);
        Run(window_->GetHandle());
    }
};

}  // namespace

TEST_F(DroppedFilesTest, PhotosComeOntoTheMat) {
    CRV_Image pixels;
    ASSERT_TRUE(pixels.SetPixels(24, 30, 20));
    const std::string photo = files_.In("photo.JPG"), text = files_.In("notes.txt");
    ASSERT_TRUE(WriteJpegFile(pixels, photo));
    ASSERT_TRUE(FileWriteAll(text, std::string_view("nothing to see")));
    Drop(photo);
    ASSERT_EQ(Shapes(), 1U);
    EXPECT_EQ(window_->workspace.GetPage()->selection.Objects().front()->kind, ObjectKind::Image);
    Answer(QMessageBox::Ok);
    Drop(text);
    EXPECT_EQ(text_of_last_box.find("The image type is not supported."), 0U) << text_of_last_box;
    EXPECT_EQ(Shapes(), 1U);
}

TEST_F(DroppedFilesTest, OrdersAreFetchedIntoThePersonalLibrary) {
    const std::string design =
        FileReadText(PathRemoveFileName(PathRemoveFileName(TEST_DATA)) + "/fileio/data/shape.vexo")
            .value();
    OneAnswerServer shop(WebAnswer(design));
    const std::string order = files_.In("mine.VEXOORDER");
    ASSERT_TRUE(
        FileWriteAll(order, "<vexoorder><item name=\"Stern\" kind=\"vexo\" size=\"0\" url=\"" +
                                shop.Url() + "/1\"/></vexoorder>"));
    Drop(order);
    const std::string fetched = PathJoin(AppSettings.user_art_path, "Stern.vexo");
    for (int i = 0; i < 100 && !FileExists(fetched); ++i) {
        QTest::qWait(50);
        Run(window_->GetHandle());
    }
    EXPECT_EQ(FileReadText(fetched), design);
    const auto* const list = ShownWindow("Downloads")->findChild<QAbstractItemView*>();
    EXPECT_EQ(list->model()->index(0, 2).data(),
              FormatText("%.2f kb", design.size() / 1024.0).c_str());

    ASSERT_TRUE(FileWriteAll(order, "<order/>"));
    Answer(QMessageBox::Ok);
    Drop(order);
    EXPECT_NE(text_of_last_box.find("mine.VEXOORDER"), std::string::npos);
}
