#include "fileio/library/drawing_tags.h"

#include <expat.h>
#include <zlib.h>

#include <memory>
#include <optional>
#include <utility>

#include "foundation/files.h"
#include "foundation/memory_limit.h"
#include "foundation/string_buffer.h"
#include "foundation/xml_tree.h"
#include "platform/system/text_encoding.h"

namespace {

constexpr char kElement[] = "vexo_meta";

struct TagField {
    const char* name;
    std::string DrawingTags::*text;
};
constexpr TagField kFields[] = {{"title", &DrawingTags::title},
                                {"artist", &DrawingTags::artist},
                                {"category", &DrawingTags::category},
                                {"description", &DrawingTags::description}};

// ---- compressed files

bool IsCompressed(std::string_view bytes) {
    return bytes.starts_with("\x1F\x8B");
}

// Runs zlib over all of the text; none when it is damaged or grows beyond measure.
template <class Step>
std::optional<std::string> RunThrough(z_stream& stream, std::string_view text, Step step) {
    constexpr std::size_t kMost = 500'000'000, kPiece = 1 << 16;
    std::string result;
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    for (int state = Z_OK; state != Z_STREAM_END;) {
        if (result.size() > kMost) return std::nullopt;
        const std::size_t known = result.size();
        result.resize(known + kPiece);
        stream.next_out = reinterpret_cast<Bytef*>(result.data() + known);
        stream.avail_out = kPiece;
        state = step(&stream, Z_FINISH);
        result.resize(known + kPiece - stream.avail_out);
        const bool goes_on = state == Z_OK || (state == Z_BUF_ERROR && stream.avail_out == 0);
        if (state != Z_STREAM_END && !goes_on) return std::nullopt;
    }
    return result;
}

constexpr int kGzipWindow = 15 + 16;

std::optional<std::string> Unpack(std::string_view packed) {
    z_stream stream{};
    if (inflateInit2(&stream, kGzipWindow) != Z_OK) return std::nullopt;
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
    return RunThrough(stream, packed, inflate);
}

std::optional<std::string> Pack(std::string_view text) {
    constexpr int kMemoryLevel = 8;
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzipWindow, kMemoryLevel,
                     Z_DEFAULT_STRATEGY) != Z_OK)
        return std::nullopt;
    const std::unique_ptr<z_stream, decltype(&deflateEnd)> end(&stream, deflateEnd);
    return RunThrough(stream, text, deflate);
}

std::optional<std::string> ReadWhole(const std::string& path, bool& compressed) {
    std::optional<std::string> text = FileReadText(path);
    compressed = text && IsCompressed(*text);
    return compressed ? Unpack(*text) : std::move(text);
}

// ---- where the element stands

// Bytes of the text.
struct Place {
    std::size_t begin = 0;  // of the old element, or where a new one can stand
    std::size_t end = 0;
    bool opens_root = false;  // "<svg/>" has no room inside yet
};

class PlaceFinder {
public:
    [[nodiscard]] std::optional<Place> Find(std::string_view text) {
        const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser(
            XML_ParserCreate(nullptr), XML_ParserFree);
        parser_ = parser.get();
        XML_SetUserData(parser_, this);
        XML_SetElementHandler(parser_, Begin, End);
        XML_SetUnknownEncodingHandler(parser_, TakeBytes, nullptr);
        const int length = static_cast<int>(text.size());
        if (XML_Parse(parser_, text.data(), length, XML_TRUE) != XML_STATUS_OK) return std::nullopt;
        return place_;
    }

private:
    [[nodiscard]] std::size_t Here() const {
        return static_cast<std::size_t>(XML_GetCurrentByteIndex(parser_));
    }
    [[nodiscard]] std::size_t Behind() const {
        return Here() + static_cast<std::size_t>(XML_GetCurrentByteCount(parser_));
    }

    static void Begin(void* user, const char* name, const char**) {
        auto& self = *static_cast<PlaceFinder*>(user);
        const bool is_first = self.depth_++ == 1 && !self.has_element_;
        if (!is_first || std::string_view(name) != kElement) return;
        self.has_element_ = self.is_inside_ = true;
        self.place_.begin = self.Here();
    }
    static void End(void* user, const char*) {
        auto& self = *static_cast<PlaceFinder*>(user);
        const int depth = --self.depth_;
        if (depth == 1 && std::exchange(self.is_inside_, false)) self.place_.end = self.Behind();
        if (depth != 0 || self.has_element_) return;
        self.place_ = {self.Here(), self.Here(), XML_GetCurrentByteCount(self.parser_) == 0};
    }
    // Only the signs of the markup matter, and all encodings of a byte a letter have them alike.
    static int TakeBytes(void*, const char*, XML_Encoding* encoding) {
        for (int i = 0; i < 256; ++i) encoding->map[i] = i;
        encoding->data = nullptr;
        encoding->convert = nullptr;
        encoding->release = nullptr;
        return XML_STATUS_OK;
    }

    XML_Parser parser_ = nullptr;
    int depth_ = 0;
    bool has_element_ = false;
    bool is_inside_ = false;
    Place place_;
};

// ---- the element

// Nothing but ASCII, so that it fits into every encoding.
std::string Escape(std::string_view text) {
    std::string escaped;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t character = NextUtf8Character(text, at);
        const bool is_plain = character >= ' ' && character < 0x7F && character != '"' &&
                              character != '&' && character != '<' && character != '>';
        if (is_plain) {
            escaped += static_cast<char>(character);
        } else {
            escaped += FormatText("&#x%x;", static_cast<unsigned>(character));
        }
    }
    return escaped;
}

std::string MakeElement(const DrawingTags& tags) {
    std::string element = std::string("<") + kElement;
    for (const TagField& field : kFields)
        element += std::string(" ") + field.name + "=\"" + Escape(tags.*field.text) + '"';
    element += "><keywords>";
    for (const std::string& keyword : tags.keywords)
        if (!keyword.empty()) element += "<kw val=\"" + Escape(keyword) + "\"/>";
    return element + "</keywords></" + kElement + '>';
}

// In the encoding that the text begins with.
std::string InEncodingOf(std::string_view text, const std::string& ascii) {
    const bool is_little = text.starts_with("\xFF\xFE"), is_big = text.starts_with("\xFE\xFF");
    if (!is_little && !is_big) return ascii;
    std::string wide;
    for (const char letter : ascii) {
        if (is_big) wide += '\0';
        wide += letter;
        if (is_little) wide += '\0';
    }
    return wide;
}

}  // namespace

bool ReadDrawingTags(const std::string& path, DrawingTags& tags) {
    bool compressed = false;
    CRV_XmlTree tree;
    const bool is_read = ReadWithinMemory([&] {
        const std::optional<std::string> text = ReadWhole(path, compressed);
        return text && tree.Parse(*text);
    });
    if (!is_read) return false;
    const CRV_XmlTree::Element element = tree.FindChild(tree.Root(), kElement);
    tags.keywords.clear();
    if (element == CRV_XmlTree::kNone) return true;
    for (const TagField& field : kFields) {
        const std::uint32_t index = tree.FindAttribute(element, field.name);
        if (index < tree.AttributeCount(element))
            tags.*field.text = tree.AttributeValue(element, index);
    }
    const CRV_XmlTree::Element keywords = tree.FindChild(element, "keywords");
    if (keywords == CRV_XmlTree::kNone) return true;
    for (auto word = tree.FirstChild(keywords); word != CRV_XmlTree::kNone;
         word = tree.NextSibling(word)) {
        const std::uint32_t index = tree.FindAttribute(word, "val");
        if (tree.Name(word) != "kw" || index == tree.AttributeCount(word)) continue;
        const std::string_view keyword = tree.AttributeValue(word, index);
        if (!keyword.empty()) tags.keywords.emplace_back(keyword);
    }
    return true;
}

bool WriteDrawingTags(const std::string& path, const DrawingTags& tags, const std::string& target) {
    bool compressed = false;
    std::optional<std::string> text = ReadWhole(path, compressed);
    if (!text || text->size() > static_cast<std::size_t>(INT32_MAX)) return false;
    const std::optional<Place> place = PlaceFinder().Find(*text);
    if (!place) return false;
    std::string element = MakeElement(tags);
    std::size_t begin = place->begin;
    if (place->opens_root) {
        // The slash of "<svg .../>" goes, and the root gets an end of its own.
        const std::size_t name = text->rfind('<', begin - 1);
        const std::size_t slash = text->rfind('/', begin - 1);
        if (name == std::string::npos || slash == std::string::npos || slash < name) return false;
        const std::size_t name_end = text->find_first_of(" \t\r\n/>", name);
        element = '>' + element + "</" + text->substr(name + 1, name_end - name - 1) + '>';
        text->replace(slash, begin - slash, element);
    } else {
        text->replace(begin, place->end - begin, InEncodingOf(*text, element));
    }
    if (!compressed) return SafeWriteFile(target, *text);
    const std::optional<std::string> packed = Pack(*text);
    return packed && SafeWriteFile(target, *packed);
}
