#include "cutter/ftdi_driver.h"

#include <gtest/gtest.h>

#include "tests/cutter/played_ftdi.h"
#include "tests/cutter/played_machine.h"

using namespace played_ftdi;

TEST(FtdiDriver, NeedsTheWholeLibraryButForItsNewerCalls) {
    CRV_FtdiDll driver(std::make_shared<PlayedLibrary>(), SystemClock());
    EXPECT_FALSE(driver.Find(0x0403, 0x6001, ""));
    EXPECT_TRUE(driver.LoadDriver());
    EXPECT_EQ(driver.Calls().GetComPortNumber, nullptr);
    CRV_FtdiDll old(std::make_shared<PlayedLibrary>("FT_SetEventNotification"), SystemClock());
    EXPECT_FALSE(old.LoadDriver());
}

TEST(FtdiDriver, CutsThroughTheFirstChipThatFits) {
    chip = {};
    PlayedClock clock;
    CRV_FtdiDll driver(std::make_shared<PlayedLibrary>(), clock);
    ASSERT_TRUE(driver.LoadDriver());
    EXPECT_FALSE(driver.Find(0x0403, 0x6001, "creative cutter inspiration"));
    EXPECT_FALSE(driver.Find(0x0403, 0x6002, ""));
    EXPECT_TRUE(driver.Find(0x0403, 0x6001, "FIRST cutter"));
    EXPECT_TRUE(driver.Find(0x0403, 0x6001, ""));
    driver.SetLine({57600, false});
    ASSERT_TRUE(driver.Open({}));
    EXPECT_EQ(chip.openIndex, 1);
    EXPECT_EQ(chip.baudRate, 57600U);

    const std::vector<std::uint8_t> job(1000, 'x');
    EXPECT_EQ(driver.Write(job), StreamResult::Done);
    EXPECT_EQ(chip.received, std::string(1000, 'x'));
    chip.answer.push_back('0');
    std::uint8_t answer[8];
    std::size_t read = 0;
    EXPECT_EQ(driver.Read(answer, read, std::chrono::seconds(5)), StreamResult::Done);
    EXPECT_EQ(read, 1U);
    EXPECT_EQ(driver.Close(), StreamResult::Done);
    EXPECT_EQ(chip.openIndex, -1);

    chip.dead = true;
    ASSERT_TRUE(driver.Open({}));
    const auto start = clock.Elapsed();
    EXPECT_EQ(driver.Write(job), StreamResult::Dead);
    EXPECT_LT(clock.Elapsed() - start, std::chrono::seconds(11));
}
