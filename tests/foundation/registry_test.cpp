#include "foundation/registry.h"

#include <array>
#include <fstream>
#include <thread>

#include "tests/foundation/temporary_folder.h"

namespace fs = std::filesystem;

namespace {

class Registry : public WithTemporaryFolder {
protected:
    [[nodiscard]] SettingsStore Store() const { return SettingsStore(In("in/settings")); }
};

}  // namespace

TEST_F(Registry, ValuesSurviveWithTheirTypes) {
    const std::string text = "C:\\Ärger \"x\"\n\x01=[;] €";
    {
        CRV_RegistryKey key(Store());
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        EXPECT_TRUE(RegistryWriteString(text, key, "odd = \"name\""));
        EXPECT_TRUE(RegistryWriteString("", key, "empty"));
        EXPECT_TRUE(RegistryWriteString(std::string(1000, 'x'), key, "long"));
        EXPECT_TRUE(RegistryWriteDword(0xFFFFFFFE, key, "number"));
        EXPECT_TRUE(key.Set("list", {SettingsType::TextList, std::string("a\0b\0\0", 5)}));
        EXPECT_TRUE(key.Set("large", {SettingsType::Number64, "12345678"}));
        EXPECT_TRUE(key.Set("bytes", {SettingsType::Binary, std::string("\0\xFF", 2)}));
        EXPECT_TRUE(RegistryKeyCloseChecked(key));
        EXPECT_FALSE(RegistryKeyCloseChecked(key));
    }
    CRV_RegistryKey key(Store());
    ASSERT_TRUE(key.Open(RegistryAccess::Read));
    std::string read;
    EXPECT_TRUE(RegistryReadString("ODD = \"name\"", key, read));
    EXPECT_EQ(read, text);
    EXPECT_TRUE(RegistryReadString("long", key, read));
    EXPECT_EQ(read.size(), 1000U);
    EXPECT_TRUE(RegistryReadString("empty", key, read));
    EXPECT_EQ(read, "");
    EXPECT_EQ(key.Find("empty")->bytes.size(), 1U);
    EXPECT_EQ(key.Find("bytes")->bytes, std::string("\0\xFF", 2));
    EXPECT_EQ(key.Find("list")->bytes, std::string("a\0b\0\0", 5));
    EXPECT_FALSE(RegistryReadString("list", key, read));

    std::int32_t number = 5;
    EXPECT_TRUE(RegistryReadDword("number", key, number));
    EXPECT_EQ(number, -2);
    EXPECT_FALSE(RegistryReadDword("large", key, number));
    EXPECT_EQ(key.LastResult(), RegistryResult::MoreData);
    EXPECT_FALSE(RegistryReadDword("missing", key, number));
    EXPECT_EQ(key.LastResult(), RegistryResult::NotFound);
    EXPECT_EQ(number, -2);
    bool flag = false;
    EXPECT_TRUE(RegistryReadBool("number", key, flag));
    EXPECT_TRUE(flag);
    EXPECT_FALSE(RegistryWriteDword(1, key, "number"));
}

TEST_F(Registry, TextLongerThanTheBufferIsRefused) {
    CRV_RegistryKey key(Store());
    ASSERT_TRUE(key.Open(RegistryAccess::Write));
    RegistryWriteString("1234567", key, "fits");
    RegistryWriteString("12345678", key, "too long");
    std::array<char, 9> room{'?', '?', '?', '?', '?', '?', '?', '?', '!'};
    EXPECT_TRUE(RegistryReadString("fits", key, std::span(room).first(8)));
    EXPECT_STREQ(room.data(), "1234567");
    EXPECT_FALSE(RegistryReadString("too long", key, std::span(room).first(8)));
    EXPECT_STREQ(room.data(), "");
    EXPECT_EQ(room[8], '!');
}

TEST_F(Registry, WritersSideBySideLoseNothing) {
    constexpr int kWriters = 8;
    constexpr int kRounds = 20;
    std::vector<std::thread> writers;
    for (int writer = 0; writer < kWriters; ++writer) {
        writers.emplace_back([this, writer] {
            for (int round = 0; round < kRounds; ++round) {
                CRV_RegistryKey key(Store());
                EXPECT_TRUE(key.Open(RegistryAccess::Write));
                RegistryWriteDword(static_cast<std::uint32_t>(round), key,
                                   std::to_string(writer) + "_" + std::to_string(round));
                EXPECT_TRUE(key.Close());
            }
        });
    }
    for (std::thread& writer : writers) writer.join();
    SettingsValues values;
    EXPECT_EQ(Store().Read(kPreferencesKey, values), 0);
    EXPECT_EQ(values.size(), static_cast<std::size_t>(kWriters * kRounds));
}

TEST_F(Registry, WhatThisProgramHasNotChangedIsLeftToOthers) {
    const auto write = [&](std::initializer_list<std::pair<const char*, std::uint32_t>> values) {
        CRV_RegistryKey key(Store());
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        for (const auto& [name, value] : values) RegistryWriteDword(value, key, name);
        key.KeepTogether("pair_");
        ASSERT_TRUE(key.Close());
    };
    {
        CRV_RegistryKey key(Store());
        ASSERT_TRUE(key.Open(RegistryAccess::Last));
        RegistryWriteDword(1, key, "default");
    }
    write({{"a", 1}, {"b", 1}, {"pair_x", 1}, {"pair_y", 1}});
    SettingsValues others;
    for (const char* const name : {"a", "default", "pair_x", "pair_y"})
        others[name] = {SettingsType::Number32, SettingsBytes(5, 4)};
    ASSERT_EQ(Store().Write(kPreferencesKey, others), 0);
    write({{"a", 7}, {"a", 1}, {"b", 2}, {"default", 1}, {"pair_x", 3}, {"pair_y", 1}});

    SettingsValues values;
    ASSERT_EQ(Store().Read(kPreferencesKey, values), 0);
    const auto stored = [&](const char* name) { return SettingsNumber(values[name].bytes); };
    EXPECT_EQ(stored("a"), 5U);
    EXPECT_EQ(stored("b"), 2U);
    EXPECT_EQ(stored("default"), 5U);
    EXPECT_EQ(stored("pair_x"), 3U);
    EXPECT_EQ(stored("pair_y"), 1U);
    fs::remove(Store().Path());
    write({{"a", 1}});
    ASSERT_EQ(Store().Read(kPreferencesKey, values), 0);
    EXPECT_EQ(stored("a"), 1U) << "the file was deleted meanwhile";
}

TEST_F(Registry, ForeignLinesAndFailuresDoNoHarm) {
    const std::string path = Store().Path();
    fs::create_directories(fs::path(path).parent_path());
    std::ofstream(path)
        << "junk\n\"early\"=number:1\n[Key]\n\"a\"=number:99999999999\n\"b\"=\"open\n"
           "\"c\"=bytes:0\n\"d\"=number:7\r\n\"e\"=\"\\xZZ\"\n[Key";
    SettingsValues values;
    EXPECT_EQ(Store().Read("key", values), 0);
    EXPECT_EQ(values.size(), 1U);

    const SettingsStore blocked(path + "/below/a/file");
    CRV_RegistryKey key(blocked);
    ASSERT_FALSE(key.Open(RegistryAccess::Write));
    EXPECT_FALSE(RegistryWriteDword(1, key, "x"));
    EXPECT_EQ(key.LastResult(), RegistryResult::InvalidHandle);
}
