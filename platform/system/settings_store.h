#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

// What a stored value is; the numbers are those that settings files of the past used.
enum class SettingsType : std::uint32_t {
    Text = 1,
    Binary = 3,
    Number32 = 4,
    TextList = 7,
    Number64 = 11,
};

// A stored value as its bytes: numbers with the lowest byte first, texts with their ending zero.
struct SettingsValue {
    SettingsType type = SettingsType::Binary;
    std::string bytes;

    bool operator==(const SettingsValue&) const = default;
};

// The bytes of a stored number, and the number again.
[[nodiscard]] std::string SettingsBytes(std::uint64_t number, int count);
[[nodiscard]] std::uint64_t SettingsNumber(std::string_view bytes);

// Names are found without regard to case and keep the case they were first written in.
struct SettingsNameOrder {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

using SettingsValues = std::map<std::string, SettingsValue, SettingsNameOrder>;
using SettingsKeys = std::map<std::string, SettingsValues, SettingsNameOrder>;

// The user's settings: named values below keys, kept in one text file that a person can read and
// edit. Several running programs may share it: each write merges its values into what the file
// holds by then, and locks it only so long.
class SettingsStore {
public:
    // The file of this user, or another one.
    SettingsStore();
    explicit SettingsStore(std::string path) : path_(std::move(path)) {}

    // Both give 0, or the system's error number. A file or key that isn't there has no values.
    [[nodiscard]] int Read(std::string_view key, SettingsValues& values) const;
    [[nodiscard]] int Write(std::string_view key, const SettingsValues& changed) const;

    [[nodiscard]] const std::string& Path() const { return path_; }

private:
    [[nodiscard]] int Load(SettingsKeys& keys) const;

    std::string path_;
};
