#include "fileio/pelmo/wpc_reader.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>

#include "fileio/pelmo/wpc_source.h"

namespace {

enum class Element { Picture, Path, Circle, Ellipse, Bitmap, DrillPoint, TextLine };
constexpr std::string_view kClassNames[] = {"EPicture", "EPath",        "ECircle",  "EEllipse",
                                            "EBitmap",  "CPointDrille", "ETextLine"};
constexpr int kDeepest = 250;

// How many words stand before and behind what is known of a style, by the element's version: 100,
// 104, 107 and 108.
struct StyleFrame {
    int before, behind;
};
using StyleFrames = std::array<StyleFrame, 4>;
constexpr StyleFrames kPathStyle{{{0, 2}, {0, 23}, {1, 23}, {1, 23}}};
constexpr StyleFrames kCircleStyle{{{0, 1}, {1, 21}, {1, 21}, {1, 21}}};
constexpr StyleFrames kEllipseStyle{{{0, 1}, {0, 21}, {1, 22}, {1, 22}}};

// The place of a version in such a table; none for an unknown one.
std::optional<std::size_t> FindVersion(int version) {
    constexpr std::array kVersions{100, 104, 107, 108};
    const auto found = std::ranges::find(kVersions, version);
    if (found == kVersions.end()) return std::nullopt;
    return static_cast<std::size_t>(found - kVersions.begin());
}

struct Style {
    std::uint32_t fill_style = 0;
    std::uint32_t fill_color = 0;
    CRV_Image picture;  // empty for no picture in the fill
};

class WpcReader {
public:
    explicit WpcReader(WpcClient& client) : client_(client) {}

    bool Read(const std::string& path) {
        if (!source_.Open(path)) return false;
        source_.Pass("wwsw");
        if (!ReadHeader()) return false;
        const int count = source_.Short();
        for (int i = 0; i < count; ++i)
            if (!ReadObject(0)) return false;
        source_.PassWords(2);
        return source_.IsSound();
    }

private:
    bool ReadHeader() {
        source_.Pass("wddbw");
        const std::uint32_t is_without_entry = source_.Word();
        if (is_without_entry > 1) return false;
        source_.PassWords(1);
        if (is_without_entry == 0) source_.Pass("dwssd");
        source_.Pass("bdss");
        source_.Pass("bbbbbs");
        source_.PassWords(7);
        source_.PassBytes(3);
        return source_.IsSound();
    }

    // An element, or nothing where its class isn't known within a picture.
    bool ReadObject(int depth) {
        constexpr int kNewClass = 0xFFFF, kClassBits = 0x7FFF;
        const int tag = source_.Short();
        if (!source_.IsSound()) return false;
        std::optional<Element> element;
        if (tag == kNewClass) {
            element = ReadNewClass();
            if (!element || (depth > 0 && *element == Element::Picture)) return false;
        } else if (const auto known = classes_.find(tag & kClassBits); known != classes_.end()) {
            element = known->second;
        } else {
            return depth > 0;
        }
        NumberObject(*element);
        return ReadBody(*element, depth);
    }

    std::optional<Element> ReadNewClass() {
        const int version = source_.Short();
        const std::string name = source_.Text(source_.Short());
        const auto found = std::ranges::find(kClassNames, name);
        if (found == std::end(kClassNames)) return std::nullopt;
        const auto element = static_cast<Element>(found - std::begin(kClassNames));
        versions_[element] = version;
        return element;
    }

    // Classes and objects share their numbers; a class has the one before its first object.
    void NumberObject(Element element) {
        ++objects_;
        const bool is_numbered = std::ranges::any_of(
            classes_, [element](const auto& one) { return one.second == element; });
        if (!is_numbered) classes_.emplace(objects_ + static_cast<int>(classes_.size()), element);
    }

    bool ReadBody(Element element, int depth) {
        const int version = versions_[element];
        switch (element) {
            case Element::Picture:
                return depth < kDeepest && ReadPicture(version, depth);
            case Element::Path:
                return ReadPath(version);
            case Element::Circle:
            case Element::Ellipse:
                return ReadRound(element, version);
            case Element::Bitmap:
                return ReadBitmap(version);
            case Element::DrillPoint:
                return ReadDrillPoint(version);
            case Element::TextLine:
                return ReadTextLine(version);
        }
        return false;
    }

    CRV_Bounds ReadBox(int version) {
        const auto known = FindVersion(version);
        if (!known) return {};
        source_.PassWords(*known == 0 ? 5 : 6);
        source_.PassBytes(1);
        const CRV_Point from = source_.Point(), to = source_.Point();
        source_.PassBytes(1);
        return {from.x, from.y, to.x, to.y};
    }

    Style ReadStyle(const StyleFrames& frames, int version) {
        Style style;
        const auto known = FindVersion(version);
        if (!known) return style;
        source_.PassWords(static_cast<std::uint64_t>(frames[*known].before));
        source_.PassWords(5);
        style.fill_style = source_.Word();
        style.fill_color = source_.Word();
        source_.PassWords(1);
        if (source_.Word() != 0) ReadFill(style);
        source_.PassWords(static_cast<std::uint64_t>(frames[*known].behind));
        return style;
    }

    void ReadFill(Style& style) {
        constexpr std::uint32_t kPicture = 5;
        constexpr std::uint64_t kStopBytes = 16;
        source_.PassWords(2);
        source_.PassBytes(source_.Short() * kStopBytes);
        source_.PassWords(1);
        const std::uint32_t kind = source_.Word();
        source_.PassWords(1);
        if (kind != kPicture) return;
        source_.PassWords(3);
        const std::uint32_t width = source_.Word(), height = source_.Word();
        source_.PassWords(4);
        const std::uint64_t row_bytes = sizeof(std::uint16_t) + std::uint64_t{width} * 3;
        const bool has_room = MakePicture(style.picture, width, height, row_bytes);
        for (std::uint32_t y = 0; y < height && source_.IsSound(); ++y)
            ReadPixels(has_room ? &style.picture : nullptr, y, source_.Short() / 3u);
    }

    // Room for a picture whose rows have so many bytes at least.
    bool MakePicture(CRV_Image& picture, std::uint32_t width, std::uint32_t height,
                     std::uint64_t row_bytes) {
        constexpr std::uint32_t kLongest = 1 << 20;
        constexpr int kDepth = 24;
        return width <= kLongest && height <= kLongest && source_.Holds(height * row_bytes) &&
               picture.SetPixels(kDepth, static_cast<int>(width), static_cast<int>(height));
    }

    // A row of pixels, blue first. What is wider than the picture is left out.
    void ReadPixels(CRV_Image* picture, std::uint32_t y, std::uint32_t count) {
        constexpr std::uint32_t kBytes = 3;
        const std::vector<std::uint8_t> row = source_.Bytes(std::size_t{count} * kBytes);
        if (!picture) return;
        std::uint8_t* to = picture->Row(static_cast<int>(y));
        const std::size_t shown = std::min(row.size(), picture->RowBytes());
        for (std::size_t i = 0; i + kBytes <= shown; i += kBytes) {
            *to++ = row[i + 2];
            *to++ = row[i + 1];
            *to++ = row[i];
        }
    }

    bool ReadPicture(int version, int depth) {
        client_.BeginGroup();
        if (version == 100) {
            source_.PassWords(2);
        } else if (version == 104 || version == 107) {
            source_.Pass("wwwswwbwwwsww");
        } else {
            return false;
        }
        const auto count = static_cast<std::int32_t>(source_.Word());
        for (std::int32_t i = 0; i < count; ++i)
            if (!ReadObject(depth + 1)) return false;
        (void)ReadBox(version);
        client_.EndGroup();
        return source_.IsSound();
    }

    bool ReadPath(int version) {
        client_.BeginPath();
        (void)ReadBox(version);
        const Style style = ReadStyle(kPathStyle, version);
        const std::uint32_t count = source_.Word();
        if (!source_.Holds(std::uint64_t{count} * 4)) return false;
        std::vector<std::uint32_t> segments(count);
        for (std::uint32_t& segment : segments) segment = source_.Word();
        auto points = std::int64_t{static_cast<std::int32_t>(source_.Word())};
        for (const std::uint32_t segment : segments)
            if (!ReadSegment(segment, points)) return false;
        client_.EndPath();
        client_.SetFill(style.fill_style, style.fill_color);
        if (!style.picture.IsEmpty()) client_.SetFillPicture(style.picture);
        return source_.IsSound();
    }

    // Each segment takes its points out of a stock.
    bool ReadSegment(std::uint32_t kind, std::int64_t& points) {
        enum : std::uint32_t { Move, Line, Curve, Arc };
        if (kind > Arc) return false;
        const int needed = kind <= Line ? 1 : 3;
        points -= needed;
        if (points < 0) return false;
        const CRV_Point first = source_.Point();
        if (kind == Move) client_.MoveTo(first);
        if (kind == Line) client_.LineTo(first);
        if (needed == 1) return source_.IsSound();
        const CRV_Point second = source_.Point(), third = source_.Point();
        if (kind == Curve) {
            client_.CurveTo(first, second, third);
        } else {
            client_.ArcTo(first, second.x > 0.5, third);
        }
        return source_.IsSound();
    }

    bool ReadRound(Element element, int version) {
        const bool is_circle = element == Element::Circle;
        const CRV_Bounds box = ReadBox(version);
        (void)ReadStyle(is_circle ? kCircleStyle : kEllipseStyle, version);
        source_.Pass("wdddd");
        if (!source_.IsSound()) return false;
        is_circle ? client_.AddCircle(box) : client_.AddEllipse(box);
        return true;
    }

    bool ReadBitmap(int version) {
        source_.Pass("bwwsb");
        source_.PassWords(24);
        const std::uint32_t width = source_.Word(), height = source_.Word();
        source_.PassWords(7);
        const bool is_packed = source_.Word() != 0;
        source_.PassWords(2);
        CRV_Image picture;
        if (is_packed) {
            source_.PassWords(1);
            source_.PassBytes(source_.Word());
            constexpr std::uint64_t kMostBlankPixels = 1 << 24;
            if (std::uint64_t{width} * height > kMostBlankPixels) return false;
            if (MakePicture(picture, width, height, 0)) picture.Fill(0xFFFFFF);
        } else {
            if (!MakePicture(picture, width, height, std::uint64_t{width} * 3)) return false;
            for (std::uint32_t y = 0; y < height; ++y) ReadPixels(&picture, y, width);
        }
        source_.PassWords(2);
        const CRV_Bounds box = ReadBox(version);
        if (!source_.IsSound()) return false;
        client_.AddBitmap(picture, box);
        return true;
    }

    bool ReadDrillPoint(int version) {
        const CRV_Bounds box = ReadBox(version);
        if (FindVersion(version).value_or(0) != 0) source_.PassWords(5);
        if (!source_.IsSound()) return false;
        client_.AddDrillPoint(box);
        return true;
    }

    void PassFont() {
        source_.PassWords(8);
        source_.Pass("zb");
        source_.PassWords(6);
    }

    WpcTextRun ReadTextRun() {
        constexpr double kStepsPerInch = 10000;
        WpcTextRun run;
        source_.PassWords(1);
        PassFont();
        run.face = source_.ShortText();
        source_.PassWords(7);
        source_.PassBytes(1);
        run.character = static_cast<char16_t>(source_.Word());
        source_.PassWords(4);
        for (double* const side : {&run.box.min_x, &run.box.min_y, &run.box.max_x, &run.box.max_y})
            *side = static_cast<std::int32_t>(source_.Word()) / kStepsPerInch;
        source_.PassWords(51);
        source_.Pass("dddd");
        run.size = source_.Double();
        source_.Pass("dddwww");
        return run;
    }

    bool ReadTextLine(int version) {
        constexpr std::uint64_t kShortestRun = 400;
        (void)ReadBox(version);
        (void)ReadStyle(kPathStyle, version);
        source_.PassWords(10);
        source_.PassBytes(1);
        PassFont();
        const std::uint32_t count = source_.Word();
        if (!source_.Holds(count * kShortestRun)) return false;
        std::vector<WpcTextRun> runs(count);
        for (WpcTextRun& run : runs) run = ReadTextRun();
        source_.PassWords(10);
        source_.Pass("s");
        source_.PassWords(6);
        source_.PassBytes(1);
        if (!source_.IsSound()) return false;
        client_.AddTextLine(runs);
        return true;
    }

    WpcClient& client_;
    WpcSource source_;
    std::map<Element, int> versions_;
    std::map<int, Element> classes_;  // by their numbers
    int objects_ = 0;
};

}  // namespace

bool ParseWpcFile(const std::string& path, WpcClient& client) {
    return WpcReader(client).Read(path);
}
