/*
 * Keeps settings as "[key]" lines, each followed by lines such as "name"=number:5, and turns them
 * into typed bytes and back. Nothing is held between calls: each read parses the whole file. A
 * write takes a lock, loads the file again, merges its values and replaces the whole file through
 * SafeFile. Loading under the lock matters, since two writers starting from the same contents
 * would otherwise lose the changes of whichever finished first. Errors travel up as errno numbers,
 * 0 meaning success.
 */
#include "platform/system/settings_store.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <optional>

#include "platform/system/ascii.h"
#include "platform/system/safe_file.h"

namespace {

constexpr std::size_t kLargestFile = std::size_t{64} << 20;
constexpr std::string_view kHexDigits = "0123456789abcdef";

std::string DefaultPath() {
    const char* config = std::getenv("XDG_CONFIG_HOME");
    // A relative XDG_CONFIG_HOME is ignored, or the settings' place would depend on the current
    // folder.
    if (config != nullptr && config[0] == '/') return std::string(config) + "/vexora/settings.txt";
    const char* home = std::getenv("HOME");
    return std::string(home != nullptr ? home : "") + "/.config/vexora/settings.txt";
}

// Closes its handle on every way out of a function; for the lock file, that is also what releases
// the lock.
class FileHandle {
public:
    explicit FileHandle(int handle) : handle_(handle) {}
    FileHandle(const FileHandle&) = delete;
    FileHandle& operator=(const FileHandle&) = delete;
    ~FileHandle() {
        if (handle_ >= 0) close(handle_);
    }
    [[nodiscard]] int Get() const { return handle_; }

private:
    int handle_;
};

// What the superuser makes is for the settings' owner, too.
int OpenLock(const std::string& settings) {
    // The lock sits on a file of its own because saving renames a new file over the settings. A
    // lock on the settings file would stay with the replaced one and not stop a program that opens
    // the new one.
    const std::string path = settings + ".lock";
    const int made = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (made < 0) return open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    struct stat info {};
    [[maybe_unused]] const bool given =
        stat(settings.c_str(), &info) == 0 && fchown(made, info.st_uid, info.st_gid) == 0;
    return made;
}

int ReadWhole(const std::string& path, std::string& text) {
    const FileHandle file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (file.Get() < 0) return errno == ENOENT ? 0 : errno;
    std::array<char, 16384> piece{};
    while (true) {
        const ssize_t count = read(file.Get(), piece.data(), piece.size());
        if (count == 0) return 0;
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return errno;
        text.append(piece.data(), static_cast<std::size_t>(count));
        // Checked after each piece, so the text can pass 64 MiB by at most one piece before it is
        // refused.
        if (text.size() > kLargestFile) return EFBIG;
    }
}

void AppendHex(std::string& out, unsigned char byte) {
    out += kHexDigits[byte >> 4];
    out += kHexDigits[byte & 15];
}

void AppendQuoted(std::string& out, std::string_view text) {
    out += '"';
    for (const char c : text) {
        if (c == '"' || c == '\\') {
            out += '\\';
            out += c;
        } else if (static_cast<unsigned char>(c) < 0x20 || c == 0x7F) {
            // A line break must not appear as itself, because Parse cuts the file at each one; it
            // becomes \x0a. Bytes from 0x80 up pass unchanged, which leaves UTF-8 readable.
            out += "\\x";
            AppendHex(out, static_cast<unsigned char>(c));
        } else {
            out += c;
        }
    }
    out += '"';
}

int HexValue(char c) {
    const std::size_t digit = kHexDigits.find(AsciiLower(c));
    return digit == std::string_view::npos ? -1 : static_cast<int>(digit);
}

std::optional<char> TakeHexByte(std::string_view& line) {
    if (line.size() < 2) return std::nullopt;
    const int high = HexValue(line[0]);
    const int low = HexValue(line[1]);
    if (high < 0 || low < 0) return std::nullopt;
    line.remove_prefix(2);
    return static_cast<char>(high << 4 | low);
}

bool TakePrefix(std::string_view& line, std::string_view prefix) {
    if (!line.starts_with(prefix)) return false;
    line.remove_prefix(prefix.size());
    return true;
}

// Cuts the quoted text off the front and leaves the line just behind the closing quote; without a
// closing quote there is no result.
std::optional<std::string> TakeQuoted(std::string_view& line) {
    if (!TakePrefix(line, "\"")) return std::nullopt;
    std::string text;
    while (!line.empty()) {
        const char c = line.front();
        line.remove_prefix(1);
        if (c == '"') return text;
        if (c != '\\') {
            text += c;
        } else if (TakePrefix(line, "x")) {
            const std::optional<char> byte = TakeHexByte(line);
            if (!byte) return std::nullopt;
            text += *byte;
        } else if (!line.empty()) {
            // Any character but x after a backslash stands for itself: \n reads as the letter n.
            text += line.front();
            line.remove_prefix(1);
        }
    }
    return std::nullopt;
}

std::optional<SettingsValue> ParseNumber(std::string_view text, SettingsType type) {
    const bool large = type == SettingsType::Number64;
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // "-1", "5 " and numbers beyond 64 bits are all refused; the digits must reach the end of the
    // line.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    if (!large && number > 0xFFFFFFFF) return std::nullopt;
    return SettingsValue{type, SettingsBytes(number, large ? 8 : 4)};
}

std::optional<SettingsValue> ParseTexts(std::string_view line) {
    // Each text ends with a zero and the list with one more: "a","b" becomes a, 0, b, 0, 0.
    SettingsValue value{SettingsType::TextList, ""};
    while (!line.empty()) {
        const std::optional<std::string> text = TakeQuoted(line);
        if (!text) return std::nullopt;
        value.bytes += *text + '\0';
        TakePrefix(line, ",");
    }
    value.bytes += '\0';
    return value;
}

std::optional<SettingsValue> ParseBytes(std::string_view line) {
    SettingsValue value{SettingsType::Binary, ""};
    while (!line.empty()) {
        const std::optional<char> byte = TakeHexByte(line);
        if (!byte) return std::nullopt;
        value.bytes += *byte;
    }
    return value;
}

std::optional<SettingsValue> ParseValue(std::string_view line) {
    if (TakePrefix(line, "number:")) return ParseNumber(line, SettingsType::Number32);
    if (TakePrefix(line, "number64:")) return ParseNumber(line, SettingsType::Number64);
    if (TakePrefix(line, "texts:")) return ParseTexts(line);
    if (TakePrefix(line, "bytes:")) return ParseBytes(line);
    std::optional<std::string> text = TakeQuoted(line);
    if (!text || !line.empty()) return std::nullopt;
    return SettingsValue{SettingsType::Text, *text + '\0'};
}

void AppendTexts(std::string& out, std::string_view bytes) {
    out += "texts:";
    bool first = true;
    // A single zero left over is the list's end mark; without this test it would be written as
    // another empty text.
    while (!bytes.empty() && bytes != std::string_view("\0", 1)) {
        const std::size_t end = std::min(bytes.find('\0'), bytes.size());
        if (!first) out += ',';
        first = false;
        AppendQuoted(out, bytes.substr(0, end));
        bytes.remove_prefix(std::min(end + 1, bytes.size()));
    }
}

void AppendValue(std::string& out, const SettingsValue& value) {
    const std::size_t size = value.bytes.size();
    if (value.type == SettingsType::Number32 && size == 4) {
        out += "number:" + std::to_string(SettingsNumber(value.bytes));
    } else if (value.type == SettingsType::Number64 && size == 8) {
        out += "number64:" + std::to_string(SettingsNumber(value.bytes));
    } else if (value.type == SettingsType::TextList) {
        AppendTexts(out, value.bytes);
    } else if (value.type == SettingsType::Text && value.bytes.ends_with('\0')) {
        AppendQuoted(out, std::string_view(value.bytes).substr(0, size - 1));
    } else {
        // A value whose bytes don't fit its type, such as a Number32 of three bytes, is written as
        // hex and comes back as Binary.
        out += "bytes:";
        for (const char c : value.bytes) AppendHex(out, static_cast<unsigned char>(c));
    }
}

// Lines that make no sense are passed over.
SettingsKeys Parse(std::string_view text) {
    SettingsKeys keys;
    SettingsValues* values = nullptr;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.starts_with('[') && line.ends_with(']')) {
            // The pointer stays valid while other keys are added, since map entries don't move. A
            // key met twice continues its first section.
            values = &keys[std::string(line.substr(1, line.size() - 2))];
            continue;
        }
        const std::optional<std::string> name = TakeQuoted(line);
        if (values == nullptr || !name || !TakePrefix(line, "=")) continue;
        // A repeated name takes the last value. Lines passed over here aren't in the result, so
        // the next Write leaves them out of the file.
        if (std::optional<SettingsValue> value = ParseValue(line)) (*values)[*name] = *value;
    }
    return keys;
}

std::string Print(const SettingsKeys& keys) {
    std::string text;
    for (const auto& [key, values] : keys) {
        text += "[" + key + "]\n";
        for (const auto& [name, value] : values) {
            AppendQuoted(text, name);
            text += '=';
            AppendValue(text, value);
            text += '\n';
        }
        text += '\n';
    }
    return text;
}

}  // namespace

std::string SettingsBytes(std::uint64_t number, int count) {
    std::string bytes;
    // The number 258 in four bytes becomes 2, 1, 0, 0. The count must not exceed 8, as a shift by
    // 64 is undefined.
    for (int i = 0; i < count; ++i) bytes += static_cast<char>(number >> (8 * i));
    return bytes;
}

std::uint64_t SettingsNumber(std::string_view bytes) {
    std::uint64_t number = 0;
    for (std::size_t i = 0; i < bytes.size() && i < 8; ++i) {
        // The cast to unsigned keeps a byte such as 0x80 from spreading its sign over the higher
        // bytes.
        number |= std::uint64_t{static_cast<unsigned char>(bytes[i])} << (8 * i);
    }
    return number;
}

bool SettingsNameOrder::operator()(std::string_view a, std::string_view b) const {
    constexpr auto lower = [](char c) { return AsciiLower(c); };
    return std::ranges::lexicographical_compare(a, b, {}, lower, lower);
}

SettingsStore::SettingsStore() : path_(DefaultPath()) {}

int SettingsStore::Load(SettingsKeys& keys) const {
    std::string text;
    if (const int error = ReadWhole(path_, text); error != 0) return error;
    keys = Parse(text);
    return 0;
}

int SettingsStore::Read(std::string_view key, SettingsValues& values) const {
    SettingsKeys keys;
    if (const int error = Load(keys); error != 0) return error;
    const auto found = keys.find(key);
    // A missing key empties the caller's values; after an error they are left as they were.
    values = found != keys.end() ? std::move(found->second) : SettingsValues();
    return 0;
}

int SettingsStore::Write(std::string_view key, const SettingsValues& changed) const {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path_).parent_path(), error);
    if (error) return error.value();

    const FileHandle lock(OpenLock(path_));
    if (lock.Get() < 0) return errno;
    while (flock(lock.Get(), LOCK_EX) != 0) {
        if (errno != EINTR) return errno;
    }

    SettingsKeys keys;
    // Going on after a failed read would replace the file with the new values alone.
    if (const int failed = Load(keys); failed != 0) return failed;
    SettingsValues& values = keys[std::string(key)];
    // Names not in the change keep their values; an existing name keeps its spelling and only its
    // value is replaced.
    for (const auto& [name, value] : changed) values[name] = value;

    // Opening gives the new file the old one's mode, so the mode has to be set after it.
    SafeFile file(path_);
    if (!file.IsOpen()) return file.Error();
    // Accounts are kept here too.
    if (fchmod(fileno(file.Stream()), 0600) != 0) return errno;
    file.Write(Print(keys));
    return file.Commit() ? 0 : file.Error();
}
