#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/system/settings_store.h"

enum class RegistryResult : std::int32_t {
    Success = 0,
    NotFound = 2,
    AccessDenied = 5,
    InvalidHandle = 6,
    WriteFault = 29,
    MoreData = 234,
};

enum class RegistryAccess {
    Read,
    Write,
    // What this program has read or written last, whatever another one has stored since. Setting a
    // value there makes it count as stored.
    Last,
};

inline constexpr std::string_view kPreferencesKey = "SOFTWARE\\Tavimor\\Vexora3";

// The open key through which preferences and the cutters' settings are read or written value by
// value. What is written reaches the disk when the key is closed, all of it or nothing. Values that
// this program hasn't changed since it read or wrote them last aren't written: another one that
// runs beside it may have.
class CRV_RegistryKey {
public:
    CRV_RegistryKey() = default;
    explicit CRV_RegistryKey(SettingsStore store) : store_(std::move(store)) {}
    CRV_RegistryKey(const CRV_RegistryKey&) = delete;
    CRV_RegistryKey& operator=(const CRV_RegistryKey&) = delete;
    ~CRV_RegistryKey();

    // Closes the key that was open before.
    [[nodiscard]] bool Open(RegistryAccess access, std::string_view path = kPreferencesKey);
    bool Close();
    [[nodiscard]] bool IsOpen() const { return open_; }

    // The outcome of the last operation that asked the store.
    [[nodiscard]] RegistryResult LastResult() const { return lastResult_; }

    // The value as it is stored; null, with the reason in LastResult, when there is none.
    [[nodiscard]] const SettingsValue* Find(std::string_view name);
    // The same, for a value that this program takes over.
    [[nodiscard]] const SettingsValue* Read(std::string_view name);
    // Whether this program has read or written such a value.
    [[nodiscard]] bool Knows(std::string_view name) const { return open_ && last_->contains(name); }
    bool Set(std::string_view name, SettingsValue value);
    // Values whose names begin so make sense only with each other: when one of them has changed,
    // all are written.
    void KeepTogether(std::string_view start);

    // Keeps the result and tells whether it is a success.
    bool Finish(RegistryResult result);

private:
    SettingsStore store_;
    RegistryResult lastResult_ = RegistryResult::Success;
    RegistryAccess access_ = RegistryAccess::Read;
    bool open_ = false;
    std::string path_;
    SettingsValues values_;
    SettingsValues changed_;
    SettingsValues* last_ = nullptr;
};

// Closing an open key stores the result; closing none does nothing.
void RegistryKeyClose(CRV_RegistryKey& key);
// False also when no key was open.
[[nodiscard]] bool RegistryKeyCloseChecked(CRV_RegistryKey& key);

// The readers are false, and leave the variable as it was, when the value is missing or has more
// bytes than fit. Their result may be ignored: then a missing value means the default.
bool RegistryReadDword(std::string_view name, CRV_RegistryKey& key, std::uint32_t& value);
bool RegistryReadDword(std::string_view name, CRV_RegistryKey& key, std::int32_t& value);
bool RegistryReadBool(std::string_view name, CRV_RegistryKey& key, bool& value);
bool RegistryReadQword(std::string_view name, CRV_RegistryKey& key, std::uint64_t& value);
// Into a buffer of fixed room, which is empty after a failure.
bool RegistryReadString(std::string_view name, CRV_RegistryKey& key, std::span<char> buffer);
// A text of any length.
bool RegistryReadString(std::string_view name, CRV_RegistryKey& key, std::string& text);

bool RegistryWriteString(std::string_view text, CRV_RegistryKey& key, std::string_view name);
bool RegistryWriteDword(std::uint32_t value, CRV_RegistryKey& key, std::string_view name);
