#include "platform/drawing/printer.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>
#include <fstream>

#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "platform/windows/windows.h"

namespace {

TEST(PrinterTest, PrintsAPageOfItsPaperIntoAFile) {
    if (!HasWindowSystem()) StartWindowSystem(0, nullptr);
    const QTemporaryDir folder;
    DEVMODE mode;
    mode.output_file = folder.path().toStdString() + "/page.pdf";
    mode.dmPaperWidth = 2159;
    mode.dmPaperLength = 2794;
    const HDC printer = CreatePrinterDC(mode);
    ASSERT_NE(printer, nullptr);
    EXPECT_EQ(GetDeviceCaps(printer, LOGPIXELSX), 300);
    EXPECT_NEAR(GetDeviceCaps(printer, PHYSICALWIDTH), 2550, 1);
    EXPECT_NEAR(GetDeviceCaps(printer, PHYSICALHEIGHT), 3300, 1);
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

}  // namespace
