#include "cutter/ftdi_driver.h"

#include <gtest/gtest.h>

#include <cstring>
#include <map>

#include "tests/cutter/played_machine.h"

namespace {

// What the played chip has seen; the library's calls are plain functions.
struct PlayedChip {
    std::string received;
    std::string answer;
    std::uint32_t baudRate = 0;
    int openIndex = -1;
    bool dead = false;
};
PlayedChip chip;

using Status = FtdiCalls::Status;
using Handle = FtdiCalls::Handle;

Status CreateList(std::uint32_t* count) {
    *count = 3;
    return 0;
}
Status GetList(FtdiDeviceNode* nodes, std::uint32_t* count) {
    const char* names[] = {"Other", "First Cutter", "Creative Cutter Inspiration"};
    for (std::uint32_t i = 0; i < *count; ++i) {
        nodes[i].id = i == 0 ? 0x04030001 : 0x04036001;
        std::strncpy(nodes[i].description.data(), names[i], 63);
    }
    return 0;
}
Status Open(int index, Handle* device) {
    chip.openIndex = index;
    *device = &chip;
    return 0;
}
Status Close(Handle) {
    chip.openIndex = -1;
    return 0;
}
Status SetBaudRate(Handle, std::uint32_t baud) {
    chip.baudRate = baud;
    return 0;
}
Status SetTimeouts(Handle, std::uint32_t, std::uint32_t) {
    return 0;
}
Status SetCharacteristics(Handle, std::uint8_t, std::uint8_t, std::uint8_t) {
    return 0;
}
Status Write(Handle, void* bytes, std::uint32_t count, std::uint32_t* written) {
    *written = chip.dead ? 0 : std::min(count, 100U);
    chip.received.append(static_cast<const char*>(bytes), *written);
    return 0;
}
Status Read(Handle, void* buffer, std::uint32_t count, std::uint32_t* read) {
    std::memcpy(buffer, chip.answer.data(), count);
    chip.answer.erase(0, count);
    *read = count;
    return 0;
}
Status GetStatus(Handle, std::uint32_t* received, std::uint32_t* waiting, std::uint32_t* events) {
    *received = static_cast<std::uint32_t>(chip.answer.size());
    *waiting = *events = 0;
    return 0;
}
Status Unused() {
    return 1;
}

class PlayedLibrary : public SharedLibrary {
public:
    explicit PlayedLibrary(std::string missing = "") : missing_(std::move(missing)) {}
    bool Load(const std::string& name) override { return name == "libftd2xx.so"; }
    void* Find(const char* name) const override {
        static const std::map<std::string, void*> calls = {
            {"FT_CreateDeviceInfoList", reinterpret_cast<void*>(CreateList)},
            {"FT_GetDeviceInfoList", reinterpret_cast<void*>(GetList)},
            {"FT_Open", reinterpret_cast<void*>(Open)},
            {"FT_Close", reinterpret_cast<void*>(Close)},
            {"FT_SetBaudRate", reinterpret_cast<void*>(SetBaudRate)},
            {"FT_SetTimeouts", reinterpret_cast<void*>(SetTimeouts)},
            {"FT_SetDataCharacteristics", reinterpret_cast<void*>(SetCharacteristics)},
            {"FT_Write", reinterpret_cast<void*>(Write)},
            {"FT_Read", reinterpret_cast<void*>(Read)},
            {"FT_GetStatus", reinterpret_cast<void*>(GetStatus)},
        };
        if (name == missing_ || std::string_view(name) == "FT_GetComPortNumber") return nullptr;
        const auto found = calls.find(name);
        return found != calls.end() ? found->second : reinterpret_cast<void*>(Unused);
    }

private:
    std::string missing_;
};

}  // namespace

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
