#include "foundation/registry.h"

#include <algorithm>
#include <cerrno>
#include <iterator>
#include <map>
#include <utility>

namespace {

RegistryResult ResultOf(int error) {
    if (error == 0) return RegistryResult::Success;
    return error == EACCES || error == EPERM || error == EROFS ? RegistryResult::AccessDenied
                                                               : RegistryResult::WriteFault;
}

// What was read or written last. Each thread remembers for itself.
SettingsValues& LastValues(const std::string& file, const std::string& key) {
    thread_local std::map<std::pair<std::string, std::string>, SettingsValues> values;
    return values[{file, key}];
}

// A value of any type as a number, when it has no more bytes than the number.
bool ReadNumber(std::string_view name, CRV_RegistryKey& key, std::size_t size,
                std::uint64_t& number) {
    const SettingsValue* value = key.Read(name);
    if (value == nullptr) return false;
    if (value->bytes.size() > size) return key.Finish(RegistryResult::MoreData);
    number = SettingsNumber(value->bytes);
    return true;
}

}  // namespace

CRV_RegistryKey::~CRV_RegistryKey() {
    Close();
}

bool CRV_RegistryKey::Finish(RegistryResult result) {
    lastResult_ = result;
    return result == RegistryResult::Success;
}

bool CRV_RegistryKey::Open(RegistryAccess access, std::string_view path) {
    Close();
    access_ = access;
    path_ = path;
    last_ = &LastValues(store_.Path(), path_);
    if (access == RegistryAccess::Last) values_ = *last_;
    open_ = access == RegistryAccess::Last || Finish(ResultOf(store_.Read(path_, values_)));
    return open_;
}

bool CRV_RegistryKey::Close() {
    if (!open_) return false;
    open_ = false;
    values_.clear();
    const SettingsValues changed = std::exchange(changed_, {});
    const bool stores = !changed.empty() && access_ == RegistryAccess::Write;
    if (!Finish(stores ? ResultOf(store_.Write(path_, changed)) : RegistryResult::Success))
        return false;
    for (const auto& [name, value] : changed) (*last_)[name] = value;
    return true;
}

const SettingsValue* CRV_RegistryKey::Find(std::string_view name) {
    const auto found = values_.find(name);
    if (open_ && found != values_.end()) {
        Finish(RegistryResult::Success);
        return &found->second;
    }
    Finish(open_ ? RegistryResult::NotFound : RegistryResult::InvalidHandle);
    return nullptr;
}

const SettingsValue* CRV_RegistryKey::Read(std::string_view name) {
    const SettingsValue* const value = Find(name);
    if (value != nullptr) (*last_)[std::string(name)] = *value;
    return value;
}

bool CRV_RegistryKey::Set(std::string_view name, SettingsValue value) {
    if (!open_) return Finish(RegistryResult::InvalidHandle);
    if (access_ == RegistryAccess::Read) return Finish(RegistryResult::AccessDenied);
    const auto last = last_->find(name);
    const bool changed = last == last_->end() || last->second != value || !values_.contains(name);
    if (changed)
        changed_[std::string(name)] = value;
    else
        changed_.erase(std::string(name));
    values_[std::string(name)] = std::move(value);
    return Finish(RegistryResult::Success);
}

void CRV_RegistryKey::KeepTogether(std::string_view start) {
    const auto belongs = [&](const auto& value) { return value.first.starts_with(start); };
    if (std::ranges::any_of(changed_, belongs))
        std::ranges::copy_if(values_, std::inserter(changed_, changed_.end()), belongs);
}

void RegistryKeyClose(CRV_RegistryKey& key) {
    key.Close();
}

bool RegistryKeyCloseChecked(CRV_RegistryKey& key) {
    return key.Close();
}

bool RegistryReadDword(std::string_view name, CRV_RegistryKey& key, std::uint32_t& value) {
    std::uint64_t number = 0;
    if (!ReadNumber(name, key, 4, number)) return false;
    value = static_cast<std::uint32_t>(number);
    return true;
}

bool RegistryReadDword(std::string_view name, CRV_RegistryKey& key, std::int32_t& value) {
    std::uint32_t number = 0;
    if (!RegistryReadDword(name, key, number)) return false;
    value = static_cast<std::int32_t>(number);
    return true;
}

bool RegistryReadBool(std::string_view name, CRV_RegistryKey& key, bool& value) {
    std::uint32_t number = 0;
    if (!RegistryReadDword(name, key, number)) return false;
    value = number != 0;
    return true;
}

bool RegistryReadQword(std::string_view name, CRV_RegistryKey& key, std::uint64_t& value) {
    return ReadNumber(name, key, 8, value);
}

bool RegistryReadString(std::string_view name, CRV_RegistryKey& key, std::string& text) {
    const RegistryResult before = key.LastResult();
    const SettingsValue* value = key.Read(name);
    if (value == nullptr) return false;
    if (value->type == SettingsType::TextList) {
        key.Finish(before);
        return false;
    }
    text = value->bytes.substr(0, value->bytes.find('\0'));
    return true;
}

bool RegistryReadString(std::string_view name, CRV_RegistryKey& key, std::span<char> buffer) {
    if (buffer.empty()) return false;
    buffer[0] = '\0';
    std::string text;
    if (!RegistryReadString(name, key, text)) return false;
    if (text.size() >= buffer.size()) return key.Finish(RegistryResult::MoreData);
    std::ranges::copy(text, buffer.begin());
    buffer[text.size()] = '\0';
    return true;
}

bool RegistryWriteString(std::string_view text, CRV_RegistryKey& key, std::string_view name) {
    return key.Set(name, {SettingsType::Text, std::string(text) + '\0'});
}

bool RegistryWriteDword(std::uint32_t value, CRV_RegistryKey& key, std::string_view name) {
    return key.Set(name, {SettingsType::Number32, SettingsBytes(value, 4)});
}
