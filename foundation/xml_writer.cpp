/*
 * Writes XML step by step into a text buffer that goes to a file block by block, or stays in
 * memory for the second class. Opening sets the options and writes the header, the Write methods
 * append and then let Written check the size, and Close adds the ending that matches the header.
 * Line ends are bare line feeds in the buffer and become CR LF on the way to the file. Escaped
 * text comes out as pure ASCII, with references for all other characters.
 */
#include "foundation/xml_writer.h"

#include <charconv>

#include "foundation/base64.h"
#include "foundation/files.h"
#include "foundation/number_text.h"
#include "platform/system/text_encoding.h"

namespace {

constexpr std::size_t kBlockSize = 65536;

// What stands for a byte of an ASCII text: "" for the byte itself, null for nothing.
const char* AsciiReference(char c) {
    // Tab and line ends go out as numbers because a parser would turn them into blanks in an
    // attribute. Other control characters are dropped, since XML 1.0 doesn't allow them.
    switch (c) {
        case '\t':
            return "&#x09;";
        case '\n':
            return "&#x0a;";
        case '\r':
            return "&#x0d;";
        case '"':
            return "&quot;";
        case '&':
            return "&amp;";
        case '\'':
            return "&apos;";
        case '<':
            return "&lt;";
        case '>':
            return "&gt;";
        default:
            return c >= ' ' ? "" : nullptr;
    }
}

// Files keep the characters of code page 1252 as its bytes, all others by their number.
void AppendReference(std::string& text, char32_t character) {
    // The euro sign, U+20AC, has byte 0x80 in the code page and becomes "&#x80;", which the tree's
    // builder turns back. U+0416 has no byte there and becomes "&#x416;". Characters below 0xA0
    // without a byte are dropped.
    const bool control = character < 0xA0 && !CodePage1252Byte(character);
    if (control || character == 0xFFFE || character == 0xFFFF) return;
    const char32_t number = CodePage1252Byte(character).value_or(0);
    char digits[8];
    const auto result =
        std::to_chars(digits, digits + sizeof digits,
                      static_cast<std::uint32_t>(number != 0 ? number : character), 16);
    text.append("&#x").append(digits, result.ptr).append(";");
}

// `text` must be valid UTF-8. The loop header doesn't advance: NextUtf8Character moves `position`
// past a whole character, the ASCII branch by one.
void AppendEscaped(std::string& output, std::string_view text) {
    for (std::size_t position = 0; position < text.size();) {
        const char c = text[position];
        if ((c & 0x80) != 0) {
            AppendReference(output, NextUtf8Character(text, position));
            continue;
        }
        ++position;
        const char* reference = AsciiReference(c);
        if (reference == nullptr) continue;
        if (*reference == '\0') {
            output += c;
        } else {
            output += reference;
        }
    }
}

template <class Number>
void AppendInteger(std::string& text, Number value) {
    // The longest 64-bit number, with its sign, takes 20 characters.
    char digits[24];
    text.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

// Each line feed is handled by itself, so a block may end anywhere. A carriage return already in
// front of one would be doubled.
std::string WithCrLf(std::string_view text) {
    std::string lines;
    lines.reserve(text.size() + text.size() / 16);
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        lines.append(text.substr(0, end));
        if (end == std::string_view::npos) break;
        lines += "\r\n";
        text.remove_prefix(end + 1);
    }
    return lines;
}

}  // namespace

bool CRV_XmlWriter::Open(const std::string& path, const CRV_XmlWriterOptions& options,
                         bool replace) {
    // The tests run in this order, so an existing file isn't opened unless it may be replaced, and
    // a refusal leaves the writer's own state unchanged.
    if (path.empty() || (!replace && FileExists(path)) || !file_.Open(path)) return false;
    if (options.temporary) file_.SkipSync();
    path_ = path;
    // Must come before Begin, whose writing already goes through Written and its limit.
    block_size_ = kBlockSize;
    Begin(options, " encoding=\"UTF-8\"");
    return true;
}

// Writes the rest that never filled a block; the result is that of the commit. A second call does
// nothing and gives true.
bool CRV_XmlWriter::Close() {
    if (!open_) return true;
    End();
    file_.Write(WithCrLf(text_));
    text_.clear();
    return file_.Commit();
}

void CRV_XmlWriter::Begin(const CRV_XmlWriterOptions& options, std::string_view encoding) {
    // Kept for End, which must close the "<xml>" element exactly when it was opened here instead
    // of a declaration.
    options_ = options;
    open_ = true;
    text_.clear();
    if (!options.write_header) return;
    WriteText(options.declaration_header ? "<?xml version=\"1.0\"" : "<xml version=\"1.0\"");
    WriteText(encoding).WriteText(options.declaration_header ? " ?>\n" : ">\n");
}

void CRV_XmlWriter::End() {
    WriteText(options_.write_header && !options_.declaration_header ? "\n</xml>\n" : "\n");
    open_ = false;
}

CRV_XmlWriter& CRV_XmlWriter::Written() {
    if (text_.size() < block_size_) return *this;
    file_.Write(WithCrLf(text_));
    text_.clear();
    return *this;
}

// Unless `empty`, the tag stays open behind a blank for attributes, and the caller has to close
// it. The name isn't escaped.
void CRV_XmlWriter::OpenElement(std::string_view name, bool empty) {
    WriteText("<").WriteText(name).WriteText(empty ? " />\n" : " ");
}

CRV_XmlWriter& CRV_XmlWriter::WriteText(std::string_view text) {
    text_ += text;
    return Written();
}

CRV_XmlWriter& CRV_XmlWriter::WriteEscaped(std::string_view text) {
    // AppendEscaped decodes UTF-8, so anything else is converted first.
    if (IsValidUtf8(text)) {
        AppendEscaped(text_, text);
    } else {
        AppendEscaped(text_, TextToUtf8(text));
    }
    return Written();
}

CRV_XmlWriter& CRV_XmlWriter::WriteStdString(const std::string& text) {
    return WriteEscaped(options_.relative_paths ? PathMakeRelative(path_, text) : text);
}

CRV_XmlWriter& CRV_XmlWriter::WriteBool(bool value) {
    return WriteText(value ? "true" : "false");
}

CRV_XmlWriter& CRV_XmlWriter::WriteInt(std::int32_t value) {
    return WriteInt64(value);
}

CRV_XmlWriter& CRV_XmlWriter::WriteUInt(std::uint32_t value) {
    // 64 bits hold every unsigned 32-bit value, so 4294967295 doesn't turn negative.
    return WriteInt64(value);
}

CRV_XmlWriter& CRV_XmlWriter::WriteInt64(std::int64_t value) {
    AppendInteger(text_, value);
    return Written();
}

CRV_XmlWriter& CRV_XmlWriter::WriteShort(std::int16_t value) {
    return WriteInt64(value);
}

CRV_XmlWriter& CRV_XmlWriter::WriteUShort(std::uint16_t value) {
    return WriteInt64(value);
}

CRV_XmlWriter& CRV_XmlWriter::WriteDouble(double value) {
    AppendDouble(text_, value);
    return Written();
}

CRV_XmlWriter& CRV_XmlWriter::WriteFloat(float value) {
    return WriteDouble(value);
}

CRV_XmlWriter& CRV_XmlWriter::WriteChar(char character) {
    return WriteText({&character, 1});
}

// Gives the number of characters written, not of bytes taken. Base64 has no characters that need
// escaping.
std::size_t CRV_XmlWriter::WriteBase64(std::span<const std::uint8_t> bytes) {
    const std::string text = Base64Encode(bytes);
    WriteText(text);
    return text.size();
}

std::size_t CRV_XmlWriter::WriteBase64Text(std::string_view text) {
    return WriteBase64({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

void CRV_XmlWriterMemory::OpenBuffer(const CRV_XmlWriterOptions& options) {
    Begin(options, "");
}

// The finished text stays in `text_`, and a further call doesn't add the ending again.
bool CRV_XmlWriterMemory::Close() {
    if (open_) End();
    return true;
}
