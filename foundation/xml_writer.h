#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/system/safe_file.h"

// How an XML text begins and ends.
struct CRV_XmlWriterOptions {
    // Escaped texts are paths, written as seen from the folder of the file.
    bool relative_paths = false;
    // An XML declaration instead of an element "xml" around everything.
    bool declaration_header = false;
    bool write_header = true;
    // A file of this run alone: it need not outlive a power cut.
    bool temporary = false;
};

// Writes an XML file. Callers write the markup as plain text and the values in between with the
// typed operations. The old file stands until Close; a writer that is destroyed before leaves it.
class CRV_XmlWriter {
public:
    CRV_XmlWriter() = default;
    CRV_XmlWriter(const CRV_XmlWriter&) = delete;
    CRV_XmlWriter& operator=(const CRV_XmlWriter&) = delete;
    virtual ~CRV_XmlWriter() = default;

    // Without `replace` an existing file is an error.
    [[nodiscard]] bool Open(const std::string& path, const CRV_XmlWriterOptions& options = {},
                            bool replace = true);
    // Ends the text and puts the file in its place. False when any byte could not be written.
    [[nodiscard]] virtual bool Close();

    // The system's number of the first failure, 0 without one.
    [[nodiscard]] int Error() const { return file_.Error(); }

    // Writes "<name ", and ends the element at once when it is empty.
    void OpenElement(std::string_view name, bool empty = false);

    // Markup: written as it is.
    CRV_XmlWriter& WriteText(std::string_view text);
    // Values: quotes, signs with a meaning in XML, line ends and all characters beyond ASCII as
    // references. Control characters, which XML can't hold, are left out.
    CRV_XmlWriter& WriteEscaped(std::string_view text);
    // An escaped text, or path when the options ask for relative ones.
    CRV_XmlWriter& WriteStdString(const std::string& text);
    CRV_XmlWriter& WriteBool(bool value);
    CRV_XmlWriter& WriteInt(std::int32_t value);
    CRV_XmlWriter& WriteUInt(std::uint32_t value);
    CRV_XmlWriter& WriteInt64(std::int64_t value);
    CRV_XmlWriter& WriteShort(std::int16_t value);
    CRV_XmlWriter& WriteUShort(std::uint16_t value);
    // Six significant digits.
    CRV_XmlWriter& WriteDouble(double value);
    CRV_XmlWriter& WriteFloat(float value);
    CRV_XmlWriter& WriteChar(char character);

    // Gives the number of characters written.
    std::size_t WriteBase64(std::span<const std::uint8_t> bytes);
    std::size_t WriteBase64Text(std::string_view text);

    // A blank, the name and the value in quotes, escaped when it is a text.
    template <class Value>
    CRV_XmlWriter& WriteAttribute(std::string_view name, const Value& value) {
        WriteText(" ").WriteText(name).WriteText("=\"");
        if constexpr (std::same_as<Value, bool>) {
            WriteBool(value);
        } else if constexpr (std::floating_point<Value>) {
            WriteDouble(value);
        } else if constexpr (std::integral<Value>) {
            WriteInt64(static_cast<std::int64_t>(value));
        } else {
            WriteEscaped(value);
        }
        return WriteText("\"");
    }

protected:
    void Begin(const CRV_XmlWriterOptions& options, std::string_view encoding);
    void End();

    std::string text_;
    bool open_ = false;

private:
    // Passes a full block on to the file.
    CRV_XmlWriter& Written();

    SafeFile file_;
    std::size_t block_size_ = std::string::npos;
    std::string path_;
    CRV_XmlWriterOptions options_;
};

// Writes an XML text into memory.
class CRV_XmlWriterMemory : public CRV_XmlWriter {
public:
    // Starts a new text.
    void OpenBuffer(const CRV_XmlWriterOptions& options = {});
    [[nodiscard]] bool Close() override;
    // Whole after Close.
    [[nodiscard]] const std::string& Text() const { return text_; }
};
