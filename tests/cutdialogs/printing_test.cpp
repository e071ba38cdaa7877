/*
 * Prints pages to PDF through the print dialog, draws the PDF as an image with pdftoppm and checks
 * its pixels: where objects and registration marks land, which paper is taken and when the user is
 * asked first. The dialogs are modal, so a test queues its clicks and answers with When, Answer
 * and InDialogWith before the call that opens them. The fixture holds the printer, the output
 * folder and a cutter that is made the current one. Coordinates in the tests are pixels of 1/96
 * inch unless a finer resolution is asked for.
 */
#include "cutdialogs/page_printing.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QImage>
#include <QPrintDialog>
#include <QPushButton>
#include <QSpinBox>
#include <cstdlib>
#include <filesystem>

#include "cutter/device.h"
#include "cutter/reg_marks.h"
#include "document/object/object_makers.h"
#include "foundation/files.h"
#include "foundation/special_folders.h"
#include "geometry/engine_object.h"
#include "objects/text/text.h"
#include "tests/cutdialogs/cut_user.h"
#include "tests/foundation/temporary_folder.h"

namespace {

// The boxes are found by Qt object names that are these numbers in decimal, so the one for
// outlines is "8888".
constexpr int kOutlinesOnly = 8888, kMarks = 8889;

// A test changes document_, printer_ or the current cutter and then prints. The mode of printer_
// holds from one print to the next, so a paper set once also serves the later prints of the same
// test.
class Printing : public CutUser {
protected:
    void SetUp() override {
        ::setenv("CUPS_SERVER", "/no printers", 1);  // nothing comes out of those of this machine
        CutUser::SetUp();
        marked_.modelIndex = 0;
        // The list takes a plain pointer, so the cutter must last as long as pages are printed
        // with it. A member lasts through the whole test body.
        CutterManagerFind(kUserCutters)->current = &marked_;
        DEVMODE letter;
        // Paper is measured in tenths of a millimetre: 2159 is 215.9 mm or 8.5 inches, and 2794 is
        // 11 inches, which makes a Letter sheet.
        letter.dmPaperWidth = 2159;
        letter.dmPaperLength = 2794;
        letter.output_file = Path(".pdf");
        printer_.SetMode(letter);
    }
    // An empty ending gives the bare stem, which pdftoppm needs because it adds ".png" itself.
    [[nodiscard]] std::string Path(const std::string& end) const { return files_.In("page") + end; }

    // Goes through the printer's dialog with these boxes.
    QImage Print(bool outlines, bool marks, int resolution = 96) {
        // A file left by an earlier print would bring up the question whether to replace it, and
        // could be mistaken for the new page if printing failed.
        std::remove(Path(".pdf").c_str());
        When(
            "the print dialog", [] { return Dialog() != nullptr; },
            [=] {
                // Both boxes are set whatever state the dialog opens with, so the page depends on
                // the arguments alone.
                Dialog()
                    ->findChild<QCheckBox*>(QString::number(kOutlinesOnly))
                    ->setChecked(outlines);
                Dialog()->findChild<QCheckBox*>(QString::number(kMarks))->setChecked(marks);
                Dialog()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->click();
            });
        EXPECT_TRUE(PrintPageWithDialog(
            {.document = document_, .printer = printer_, .project_path = "", .owner = main_}));
        // At 96 dots an inch, a pixel of the image equals a unit of AddBox, and a box placed at
        // 200 begins at column 200.
        const std::string draw = "pdftoppm -r " + std::to_string(resolution) +
                                 " -png -singlefile " + Path(".pdf") + " " + Path("");
        EXPECT_EQ(std::system(draw.c_str()), 0);
        return QImage(Path(".png").c_str());
    }
    // The page is printed only when the user wants it all the same.
    void ExpectQuestion(const std::string& beginning) {
        // No comes first and must leave neither a file nor a true result; Yes must then give both.
        // The file is removed before each turn, so its existence tells about that turn.
        for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) {
            std::remove(Path(".pdf").c_str());
            When(
                "the print dialog", [] { return Dialog() != nullptr; },
                [] {
                    Dialog()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->click();
                });
            Answer(beginning, answer);
            EXPECT_EQ(PrintPageWithDialog({.document = document_,
                                           .printer = printer_,
                                           .project_path = "",
                                           .owner = main_}),
                      answer == QMessageBox::Yes);
            EXPECT_EQ(std::filesystem::exists(Path(".pdf")), answer == QMessageBox::Yes);
        }
    }
    // Gives null while no modal window is open or another kind of dialog is in front, so it serves
    // both as the condition to wait for and as the way to the controls.
    static QPrintDialog* Dialog() {
        return qobject_cast<QPrintDialog*>(QApplication::activeModalWidget());
    }

    // The list belongs to the dialog behind the properties button and is found by the object name
    // it has inside Qt. Null means that this dialog isn't in front yet.
    static QComboBox* PaperList() {
        QWidget* const front = QApplication::activeModalWidget();
        return front ? front->findChild<QComboBox*>("pageSizeCombo") : nullptr;
    }

    // Places a text of two letters, with x and y in pixels of 1/96 inch as for the boxes.
    void AddText(double x, double y) {
        auto text = std::make_unique<CRV_VexoObjectGroupText>();
        for (const char32_t character : {U'j', U'H'}) {
            auto letter = std::make_unique<CRV_VexoObjectGlyph>();
            // A letter that can't be built ends this function before the text reaches the page;
            // the calling test itself goes on.
            ASSERT_TRUE(
                letter->Build({character, CRV_VexoFont("DejaVu Sans"), TextSubtype::Plain, {}}));
            text->AddChild(std::move(letter));
        }
        text->SetFillType(FillType::Color);
        text->SetPosition(x / 96, y / 96);
        PageAddObject(*document_.current_page, std::move(text));
    }

    UserFolder files_;
    CRV_Printer printer_;
    CRV_VexoCutter marked_{BrandOf("silverbullet")};
};

// Colours given to AddBox have blue in the high byte, so 0xFF0000 is pure blue. The limits leave
// room for smoothing at the edges.
bool IsBlue(const QImage& sheet, int x, int y) {
    const QColor color = sheet.pixelColor(x, y);
    return color.blue() > 200 && color.red() < 60;
}
// Pure blue has a lightness of about 128 and so counts as dark too, not just black lines.
bool IsDark(const QImage& sheet, int x, int y) {
    return sheet.pixelColor(x, y).lightness() < 130;
}

TEST_F(Printing, TheSheetShowsWhatTheMatShows) {
    CRV_VexoObject& box = AddBox(200, 300, 100, 50, 0xFF0000);
    QImage sheet = Print(false, false);
    // 8.5 inches at 96 dots an inch are 816 pixels.
    EXPECT_NEAR(sheet.width(), 816, 1);
    // The box covers 200 to 300 across and 300 to 350 down. The points lie three pixels inside two
    // opposite corners and three pixels outside the left edge, so even a small shift is noticed.
    EXPECT_TRUE(IsBlue(sheet, 203, 303));
    EXPECT_TRUE(IsBlue(sheet, 297, 347));
    EXPECT_FALSE(IsBlue(sheet, 197, 303));
    EXPECT_FALSE(IsDark(sheet, 190, 276));

    sheet = Print(true, true);
    // With outlines alone the middle must be bare. A blue filling would count as dark here and
    // fail the check.
    EXPECT_FALSE(IsDark(sheet, 250, 325));
    EXPECT_TRUE(IsDark(sheet, 200, 325));
    EXPECT_TRUE(IsDark(sheet, 190, 276)) << "an arm of the first mark";

    // The sheet's left edge lies along the bottom of the mat.
    document_.orientation = MatOrientation::Horizontal;
    // A point of the mat now appears at (1152 - y, x). At its old height of 300 the box would
    // reach column 852, beyond the 816 of the sheet; at 400 it ends at 752.
    box.SetPosition(200 / 96.0, 400 / 96.0);
    sheet = Print(false, false);
    const int bottom = 12 * 96;
    // Height 447 is three pixels above the lower edge of the box, at 450, and lands in column 705.
    // Height 453 is just below that edge and lands in column 699.
    EXPECT_TRUE(IsBlue(sheet, bottom - 447, 203));
    EXPECT_TRUE(IsBlue(sheet, bottom - 447, 297));
    EXPECT_FALSE(IsBlue(sheet, bottom - 453, 203));
}

// A dot stands where the pointer of the machine is led to.
TEST_F(Printing, ASheetWithoutItsPhotosIsntPrinted) {
    AddPhoto(300, 300, 200, 250);
    // The files stay in the folder but hold no bytes, so the photo is still on the page while its
    // picture can't be read.
    for (const std::string& picture : FolderListEntries(GetAssetsFolder()))
        std::filesystem::resize_file(picture, 0);
    When(
        "the print dialog", [] { return Dialog() != nullptr; },
        [] { Dialog()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->click(); });
    Answer("Nothing was printed, because pictures of the page are missing");
    EXPECT_FALSE(PrintPageWithDialog(
        {.document = document_, .printer = printer_, .project_path = "", .owner = main_}));
    EXPECT_FALSE(FileExists(Path(".pdf")));
}

TEST_F(Printing, MarksAreWhereTheWizardExpectsThem) {
    // Three pixels for each 1/96 inch, so that the place of a thin mark can be checked closely.
    constexpr int kResolution = 288;
    AddBox(200, 600, 100, 50, 0xFF0000);
    for (const MatOrientation orientation :
         {MatOrientation::Vertical, MatOrientation::Horizontal}) {
        document_.orientation = orientation;
        const QImage sheet = Print(false, true, kResolution);
        const CRV_VexoRegMarks marks(marked_, document_, *document_.current_page);
        ASSERT_EQ(marks.GetMarks().size(), 3U);
        for (const auto& mark : marks.GetMarks()) {
            // The same turn as for a lying mat above, here in inches of a mat 12 inches high.
            const CRV_Point at = orientation == MatOrientation::Vertical
                                     ? mark.place
                                     : CRV_Point{12 - mark.place.y, mark.place.x};
            const int x = static_cast<int>(at.x * kResolution);
            const int y = static_cast<int>(at.y * kResolution);
            // The place itself must be inked, while a point 8 pixels across and down, 1/36 inch
            // each way, must be bare. A mark drawn as a large patch or a little off its place
            // fails.
            EXPECT_TRUE(IsDark(sheet, x, y)) << mark.label;
            EXPECT_FALSE(IsDark(sheet, x + 8, y + 8)) << mark.label;
        }
    }
}

TEST_F(Printing, NoMarkLiesOnWhatIsPrinted) {
    // Sizes are in thousandths of an inch with the height first: 11 inches high and 8.5 wide.
    ASSERT_TRUE(DocumentSetMaterialSize(document_, 11000, 8500));
    AddPhoto(300, 300, 200, 250);
    AddBox(350, 350, 50, 50, 0x0000FF);
    CRV_VexoObject& shape = AddBox(250, 700, 100, 50, 0xFF0000);
    EnterPathEngine();
    shape.SetShadowLength(0.5);
    shape.SetStyle(ObjectStyle::Shadow, true);
    SetPathEngine(nullptr);
    AddText(500, 600);
    // The same page without marks. Whatever differs from it in a later print was drawn by the
    // marks.
    const QImage plain = Print(false, false);
    for (const auto& [brand, model] : {std::pair{"silverbullet", 0},
                                       {"bosskut", 0},
                                       {"ramtin", 0},
                                       {"blackcat", 3},
                                       {"graphtec", 0},
                                       {"xyron", 0},
                                       {"silhouette", 0},
                                       {"silhouette_cameo", 1}}) {
        CRV_VexoCutter cutter(BrandOf(brand));
        cutter.SetModelIndex(model);
        CutterManagerFind(kUserCutters)->current = &cutter;
        const QImage marked = Print(false, true);
        int covered = 0, drawn = 0;
        for (int y = 0; y < plain.height(); ++y) {
            for (int x = 0; x < plain.width(); ++x) {
                if (plain.pixel(x, y) == marked.pixel(x, y)) continue;
                ++drawn;
                // Adds one when the changed pixel wasn't nearly white before, which means that a
                // mark lies on something printed.
                covered += plain.pixelColor(x, y).lightness() < 250;
            }
        }
        // Without this a cutter that printed no marks at all would pass, since nothing would be
        // covered.
        EXPECT_GT(drawn, 100) << brand;
        EXPECT_EQ(covered, 0) << brand;
    }
}

// Until the user chooses another one, which stays for the next pages. The number of copies doesn't.
TEST_F(Printing, AFileBeginsWithTheMaterialAsItsPaper) {
    AddBox(200, 300, 100, 50, 0xFF0000);
    DEVMODE mode = printer_.GetMode();
    // With this flag the material sets the paper, in place of the Letter size that SetUp gave.
    mode.own_paper = true;
    printer_.SetMode(mode);
    ASSERT_TRUE(DocumentSetMaterialSize(document_, 11690, 8270));
    // 8270 thousandths of an inch are 793.9 pixels and the 210 mm of A4 are 793.7, so one pixel of
    // tolerance is enough.
    EXPECT_NEAR(Print(false, false).width(), 210 / 25.4 * 96, 1);
    ASSERT_TRUE(DocumentSetMaterialSize(document_, 11000, 8500));
    EXPECT_NEAR(Print(false, false).width(), 8.5 * 96, 1);

    // These two steps come before the one that Print queues. The first Print of the loop therefore
    // opens the properties, chooses A5, returns to the print dialog and confirms it there.
    When(
        "the print dialog", [] { return Dialog() != nullptr; },
        [] {
            Dialog()->findChild<QSpinBox*>("copies")->setValue(3);
            Dialog()->findChild<QPushButton*>("properties")->click();
        });
    When(
        "the paper", [] { return PaperList() != nullptr; },
        [] {
            EXPECT_TRUE(PaperList()->currentText().contains("Letter"));
            PaperList()->setCurrentText("A5");
            QApplication::activeModalWidget()
                ->findChild<QDialogButtonBox*>()
                ->button(QDialogButtonBox::Ok)
                ->click();
        });
    // The second turn touches no paper list, so its width of 148 mm shows that the choice was
    // kept. The three copies asked for must be back to one.
    for (int time = 0; time < 2; ++time) {
        EXPECT_NEAR(Print(false, false).width(), 148 / 25.4 * 96, 1);
        EXPECT_EQ(printer_.GetMode().dmCopies, 1);
    }
}

TEST_F(Printing, AFailedPrintIsTold) {
    DEVMODE full = printer_.GetMode();
    // On Linux this device can be opened but refuses each write as if the disk were full, so the
    // failure comes while the page is being written.
    full.output_file = "/dev/full";
    printer_.SetMode(full);
    When(
        "the print dialog", [] { return Dialog() != nullptr; },
        [] { Dialog()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->click(); });
    // The device exists as a file, so the question about replacing it comes before the message
    // about the failure.
    Answer("/dev/full already exists", QMessageBox::Yes);
    Answer("The page could not be printed");
    EXPECT_FALSE(PrintPageWithDialog(
        {.document = document_, .printer = printer_, .project_path = "", .owner = main_}));
}

TEST_F(Printing, WhatThePaperHasNoRoomForIsCutOffOnlyWhenTheUserWants) {
    // The box ends at 850, which is 34 pixels beyond the 816 of the sheet.
    CRV_VexoObject& box = AddBox(750, 300, 100, 50, 0xFF0000);
    for (const MatOrientation orientation :
         {MatOrientation::Vertical, MatOrientation::Horizontal}) {
        document_.orientation = orientation;
        ExpectQuestion("The page reaches beyond what the printer can print");
        // The top of a lying mat is at the right of the sheet.
        box.SetPosition(1, 1);
    }
    // 3048 tenths of a millimetre are 12 inches, as wide as the mat. The box now fits and no
    // answer is queued, so the print has to go through without a question.
    DEVMODE large = printer_.GetMode();
    large.dmPaperWidth = large.dmPaperLength = 3048;
    printer_.SetMode(large);
    Print(false, false);
}

TEST_F(Printing, MarksBesideTheSheetOrTheMatArePrintedOnlyWhenTheUserWants) {
    // The box ends at 800, just 16 pixels short of the sheet's edge, so a mark beside it finds no
    // room on the paper.
    CRV_VexoObject& box = AddBox(700, 300, 100, 50, 0xFF0000);
    ShowRegMarks(true);
    // Each turn pairs an answer with a cause: marks beyond the sheet are cancelled, then marks
    // beyond the mat are accepted.
    for (const int answer : {IDCANCEL, IDOK}) {
        std::remove(Path(".pdf").c_str());
        When(
            "the print dialog", [] { return Dialog() != nullptr; },
            [] {
                Dialog()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->click();
            });
        InDialogWith(answer, [answer](HWND warning) { Click(GetDlgItem(warning, answer)); });
        EXPECT_EQ(
            PrintPageWithDialog(
                {.document = document_, .printer = printer_, .project_path = "", .owner = main_}),
            answer == IDOK);
        EXPECT_EQ(std::filesystem::exists(Path(".pdf")), answer == IDOK);

        // There is paper, but the machine doesn't get there.
        box.SetPosition(3, 11.5);
        DEVMODE long_paper = printer_.GetMode();
        long_paper.dmPaperLength = 4318;
        printer_.SetMode(long_paper);
    }
    ShowRegMarks(false);
}

// These stand at the edges of the material, whatever lies there.
TEST_F(Printing, MarksThatAreCoveredArePrintedOnlyWhenTheUserWants) {
    CRV_VexoCutter cutter(BrandOf("silhouette_cameo"));
    cutter.SetModelIndex(1);
    CutterManagerFind(kUserCutters)->current = &cutter;
    ASSERT_TRUE(DocumentSetMatSize(document_, 11000, 8500));
    // The photo covers the upper left corner from 20 to 120 across and down to 520, where a mark
    // of this cutter stands.
    AddPhoto(20, 20, 100, 500);
    ShowRegMarks(true);
    for (const MatOrientation orientation :
         {MatOrientation::Vertical, MatOrientation::Horizontal}) {
        document_.orientation = orientation;
        ExpectQuestion("Something on the page covers the registration marks");
    }
    ShowRegMarks(false);
}

TEST_F(Printing, NothingIsAskedWhenOnlyBarePaperLiesUnderTheMarks) {
    CRV_VexoCutter cutter(BrandOf("silhouette_cameo"));
    cutter.SetModelIndex(1);
    CutterManagerFind(kUserCutters)->current = &cutter;
    ASSERT_TRUE(DocumentSetMaterialSize(document_, 11000, 8500));
    // Its channels are 250 to 252, not quite white, and must still count as bare paper. No answer
    // is queued, so a question would hold up the print.
    AddPhoto(20, 20, 400, 700, 0xFAFCFB);  // the white of a JPEG file
    Print(false, true);
    // This photo has the usual colour, but with outlines alone its picture isn't printed, so the
    // marks again lie on bare paper.
    AddPhoto(20, 20, 400, 700);
    Print(true, true);
}

}  // namespace
