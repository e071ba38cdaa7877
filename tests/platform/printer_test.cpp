#include "platform/drawing/printer.h"

#include <gmock/gmock.h>

#include <cairo.h>

#include <QImage>
#include <QTemporaryDir>
#include <cstdlib>
#include <fstream>

#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "platform/windows/windows.h"

namespace {

class PrinterTest : public testing::Test {
protected:
    PrinterTest() {
        if (!HasWindowSystem()) StartWindowSystem(0, nullptr);
    }
    // Of a paper in tenths of a millimetre.
    DEVMODE IntoAFile(int width, int length) const {
        DEVMODE mode;
        mode.output_file = base_ + ".pdf";
        mode.dmPaperWidth = width;
        mode.dmPaperLength = length;
        return mode;
    }

    const QTemporaryDir folder_;
    const std::string base_ = folder_.path().toStdString() + "/page";
};

TEST_F(PrinterTest, PrintsAPageOfItsPaperIntoAFile) {
    DEVMODE mode = IntoAFile(2159, 2794);
    const HDC printer = CreatePrinterDC(mode);
    ASSERT_NE(printer, nullptr);
    EXPECT_EQ(GetDeviceCaps(printer, LOGPIXELSX), 600);
    EXPECT_NEAR(GetDeviceCaps(printer, PHYSICALWIDTH), 5100, 1);
    EXPECT_NEAR(GetDeviceCaps(printer, PHYSICALHEIGHT), 6600, 1);
    EXPECT_FALSE(StartPage(printer)) << "there is no document yet";

    const HDC picture = CreateCompatibleDC(printer);
    const HBITMAP bitmap = CreateDIBSection(printer, {300, -300, 24}, nullptr);
    SelectObject(picture, bitmap);
    EXPECT_TRUE(StartDoc(printer, "Untitled"));
    EXPECT_TRUE(StartPage(printer));
    EXPECT_TRUE(BitBlt(printer, 0, 0, 300, 300, picture, 0, 0, SRCCOPY));
    EXPECT_TRUE(EndPage(printer));
    EXPECT_TRUE(EndDoc(printer));
    DeleteDC(picture);
    DeleteObject(bitmap);
    DeleteDC(printer);

    std::ifstream file(mode.output_file, std::ios::binary);
    std::string start(5, '\0');
    file.read(start.data(), 5);
    EXPECT_EQ(start, "%PDF-");
    mode.output_file.clear();
    mode.dmDeviceName = "no such printer";
    EXPECT_EQ(CreatePrinterDC(mode), nullptr);
}

// Its pages are drawn with cairo, in units of 1/96 inch from the paper's corner.
TEST_F(PrinterTest, PrintsDrawnPages) {
    const DEVMODE mode = IntoAFile(2159, 2794);
    PrinterPaper paper;
    ASSERT_TRUE(GetPrinterPaper(mode, paper));
    EXPECT_NEAR(paper.width, 8.5, 0.01);
    EXPECT_NEAR(paper.height, 11, 0.01);
    PrintJob job;
    ASSERT_TRUE(job.Start(mode, "Untitled"));
    for (int page = 0; page < 2; ++page) {
        cairo_t* const cairo = cairo_create(job.StartPage());
        cairo_set_source_rgb(cairo, 1, 0, 0);
        cairo_rectangle(cairo, 96, 192, 96, 96);
        cairo_fill(cairo);
        cairo_destroy(cairo);
        EXPECT_TRUE(job.EndPage());
    }
    EXPECT_TRUE(job.End());
    ASSERT_EQ(std::system(("pdftoppm -r 96 -png " + mode.output_file + " " + base_).c_str()), 0);
    const QImage second((base_ + "-2.png").c_str());
    EXPECT_NEAR(second.width(), 816, 1);
    // Its colours are those of a compressed picture.
    const auto is_red = [&](int x, int y) {
        const QColor color = second.pixelColor(x, y);
        return color.red() > 240 && color.green() < 15 && color.blue() < 15;
    };
    EXPECT_TRUE(is_red(100, 196));
    EXPECT_TRUE(is_red(188, 284));
    EXPECT_GT(second.pixelColor(90, 240).green(), 240);
    EXPECT_GT(second.pixelColor(196, 240).green(), 240);
}

TEST_F(PrinterTest, PrintsABannerAsLongAsTheLargestMat) {
    PrintJob job;
    ASSERT_TRUE(job.Start(IntoAFile(1016, 18288), "Untitled"));
    EXPECT_NE(job.StartPage(), nullptr);
    EXPECT_TRUE(job.EndPage());
    EXPECT_TRUE(job.End());
}

}  // namespace
