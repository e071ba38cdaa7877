/*
 * Decodes a GIF from memory or a file into one 24-bit picture: all frames are drawn over each
 * other on a screen of colour indices, and the indices become colours only at the end of the file.
 * GifReader walks the records in file order through GifInput, which remembers running out of
 * bytes, so several reads can share one check. For each frame, CodeReader cuts codes out of the
 * data blocks and CodeTable expands them into pixels, which are then copied to the screen. Colour
 * tables and blocks are views into the caller's bytes, which must outlive the reader.
 */
#include "raster/gif_decoder.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "foundation/files.h"

namespace {

constexpr std::uint32_t kMostCodes = 4096;
constexpr int kLongestCode = 12;
// The pixels that any file may have, and how many more each of its bytes may bring: no byte of
// codes gives more. A screen beyond that would be empty but for a corner.
constexpr std::int64_t kAlwaysAllowed = 1 << 20;
// A file of 1000 bytes may thus have up to 1048576 + 4096000 = 5144576 pixels, unless
// MostPixelsFrom sets a lower limit.
constexpr std::int64_t kMostFromByte = 4096;

using ColorTable = std::span<const std::uint8_t>;  // three bytes for each colour

// Steps through the file's bytes. Once it has asked for more than there is, it gives nothing more.
class GifInput {
public:
    explicit GifInput(std::span<const std::uint8_t> bytes) : rest_(bytes) {}

    // An empty result can also come from asking for 0 bytes, so HasEnded, not emptiness, tells
    // whether the file was too short.
    std::span<const std::uint8_t> Take(std::size_t count) {
        if (count > rest_.size()) {
            ended_ = true;
            rest_ = {};
            return {};
        }
        const auto taken = rest_.first(count);
        rest_ = rest_.subspan(count);
        return taken;
    }

    // The 0 given at the end also stops SkipBlocks, which takes it for the closing empty block.
    std::uint8_t Byte() {
        const auto taken = Take(1);
        return taken.empty() ? std::uint8_t{0} : taken[0];
    }

    int Word() {
        // Read in a statement of its own, because the operands of | have no fixed order of
        // evaluation.
        const int low = Byte();
        return low | Byte() << 8;
    }

    void SkipBlocks() {
        while (const std::size_t size = Byte()) Take(size);
    }

    [[nodiscard]] bool HasEnded() const { return ended_; }

private:
    std::span<const std::uint8_t> rest_;
    bool ended_ = false;
};

// Codes of growing length, from data in blocks.
class CodeReader {
public:
    // Holds a reference and moves the shared input on, one whole block at a time. When reading
    // stops within a block, the input already stands at the next block's length byte, where
    // SkipBlocks can go on.
    explicit CodeReader(GifInput& input) : input_(input) {}

    // Nothing when the data end first.
    std::optional<std::uint32_t> Read(int bits) {
        // New bytes go in above the bits still held, and codes leave from the low end. With 3-bit
        // codes, the byte 0x8C gives 4, then 1, and keeps 2 bits for the next code. An empty block
        // ends the data just as the end of the file does.
        while (held_ < bits) {
            if (block_.empty()) block_ = input_.Take(input_.Byte());
            if (block_.empty()) return std::nullopt;
            register_ |= std::uint32_t{block_[0]} << held_;
            block_ = block_.subspan(1);
            held_ += 8;
        }
        const std::uint32_t code = register_ & ((1U << bits) - 1);
        register_ >>= bits;
        held_ -= bits;
        return code;
    }

private:
    GifInput& input_;
    std::span<const std::uint8_t> block_;
    std::uint32_t register_ = 0;
    int held_ = 0;
};

// The strings that the codes stand for. Each is what the code before gave and one pixel more, so
// all of them lie in the pixels that are there already.
class CodeTable {
public:
    explicit CodeTable(int bits) : clear_(1U << bits), bits_(bits) { Reset(); }

    // The two codes from clear_ on are reserved for clear and end, so learning starts at clear_ +
    // 2. For 2 bits: clear is 4, end is 5, the first learned string is 6 and codes start 3 bits
    // long.
    void Reset() {
        next_ = clear_ + 2;
        code_bits_ = bits_ + 1;
        last_ = {};
    }

    [[nodiscard]] int CodeBits() const { return code_bits_; }
    [[nodiscard]] bool IsClear(std::uint32_t code) const { return code == clear_; }
    [[nodiscard]] bool IsEnd(std::uint32_t code) const { return code == clear_ + 1; }

    // Appends the code's string; false for a code that means nothing yet.
    bool Expand(std::uint32_t code, std::vector<std::uint8_t>& pixels) {
        Learn();
        const std::size_t end = pixels.size();
        if (code < clear_) {
            pixels.push_back(static_cast<std::uint8_t>(code));
            last_ = {end, 1};
            return true;
        }
        if (code >= next_) return false;
        // Say pixel A stands alone at 0 and the code for the string learned just now follows: that
        // string is {0, 2}, but its second pixel isn't written yet. The copy brings A to place 1,
        // and the last line then reads it from there, giving A A A.
        const auto [start, length] = strings_[code];
        pixels.resize(end + length);
        std::copy_n(&pixels[start], length - 1, &pixels[end]);
        // Of the string learned just now this is the first pixel that was copied.
        pixels.back() = pixels[start + length - 1];
        last_ = {end, length};
        return true;
    }

private:
    struct String {
        std::size_t start = 0;
        std::size_t length = 0;
    };

    // The new string is the previous one plus the pixel after it, which the current code is about
    // to append. A full table learns no more but stays usable until a clear code.
    void Learn() {
        if (last_.length == 0 || next_ >= kMostCodes) return;
        strings_[next_] = {last_.start, last_.length + 1};
        ++next_;
        // Codes grow as soon as the next number needs another bit: with 3-bit codes, learning
        // string 7 makes next_ 8, so the following code is read with 4 bits. The length stays at
        // 12 once reached.
        if (next_ == 1U << code_bits_ && code_bits_ < kLongestCode) ++code_bits_;
    }

    std::uint32_t clear_;
    int bits_;
    std::uint32_t next_ = 0;
    int code_bits_ = 0;
    String last_;  // empty after a new start
    std::array<String, kMostCodes> strings_{};
};

struct Frame {
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;
    bool interlaced = false;
};

class GifReader {
public:
    explicit GifReader(std::span<const std::uint8_t> bytes)
        : input_(bytes),
          most_pixels_(std::min(MostPixelsFrom(bytes.size()),
                                kAlwaysAllowed + kMostFromByte * std::ssize(bytes))) {}

    [[nodiscard]] GifError Error() const { return error_; }

    // The signature and the screen that all frames are drawn on.
    [[nodiscard]] bool ReadScreen() {
        const auto signature = input_.Take(6);
        if (signature.empty()) return Fail(GifError::EndsEarly);
        if (!std::ranges::equal(signature.first(3), std::string_view("GIF"))) {
            return Fail(GifError::NotGif);
        }
        width_ = input_.Word();
        height_ = input_.Word();
        const std::uint8_t packed = input_.Byte();
        background_ = input_.Byte();
        input_.Byte();
        global_ = ReadColorTable(packed);
        return !input_.HasEnded() || Fail(GifError::EndsEarly);
    }

    [[nodiscard]] bool ReadPicture(CRV_Image& image) {
        // Multiplied in 64 bits, as two sides of 65535 exceed an int, and tested before the screen
        // is allocated.
        if (!ReadScreen() || std::int64_t{width_} * height_ > most_pixels_) return false;
        screen_.assign(static_cast<std::size_t>(width_) * static_cast<std::size_t>(height_),
                       background_);
        for (;;) {
            const std::uint8_t record = input_.Byte();
            if (input_.HasEnded()) return Fail(GifError::EndsEarly);
            if (record == ';') return Finish(image);
            // Extensions are stepped over by their label and blocks, so nothing in them affects
            // the picture.
            if (record == '!') {
                input_.Byte();
                input_.SkipBlocks();
            } else if (record != ',') {
                return Fail(GifError::NotGif);
            } else if (!ReadFrame()) {
                return false;
            }
        }
    }

private:
    bool Fail(GifError error) {
        error_ = error;
        return false;
    }

    ColorTable ReadColorTable(std::uint8_t packed) {
        if ((packed & 0x80) == 0) return {};
        // The low three bits give the size: 7 means 3 << 8 = 768 bytes, or 256 colours.
        return input_.Take(std::size_t{3} << ((packed & 7) + 1));
    }

    bool ReadFrame() {
        // Braces evaluate their items from left to right, which keeps the four words in file
        // order.
        Frame frame{input_.Word(), input_.Word(), input_.Word(), input_.Word()};
        const std::uint8_t packed = input_.Byte();
        frame.interlaced = (packed & 0x40) != 0;
        // Replaced for each frame, and empty when the frame has no table, so that Finish sees what
        // the last frame brought.
        local_ = ReadColorTable(packed);
        const int bits = input_.Byte();
        if (input_.HasEnded()) return Fail(GifError::EndsEarly);
        // Draw relies on this to stay within its screen row and the buffer. The limit on bits
        // keeps each plain pixel code within a byte.
        const bool inside =
            frame.left + frame.width <= width_ && frame.top + frame.height <= height_;
        if (!inside || bits < 1 || bits > 8) return false;

        const std::size_t count =
            static_cast<std::size_t>(frame.width) * static_cast<std::size_t>(frame.height);
        if (!ReadPixels(bits, count)) {
            return input_.HasEnded() ? Fail(GifError::EndsEarly) : false;
        }
        Draw(frame);
        return true;
    }

    bool ReadPixels(int bits, std::size_t count) {
        pixels_.clear();
        CodeReader codes(input_);
        CodeTable table(bits);
        // The last string may run past count; Draw takes only the frame's own pixels. The end code
        // needn't have been read by then, as the remaining blocks are skipped.
        while (pixels_.size() < count) {
            const std::optional<std::uint32_t> code = codes.Read(table.CodeBits());
            if (!code) return false;
            if (table.IsClear(*code)) {
                table.Reset();
            } else if (table.IsEnd(*code)) {
                if (pixels_.size() + 1 != count) return false;  // one missing pixel is let pass
                pixels_.push_back(background_);
            } else if (!table.Expand(*code, pixels_)) {
                return false;
            }
        }
        input_.SkipBlocks();
        return !input_.HasEnded();
    }

    // Interlaced frames come in four passes over their rows.
    void Draw(const Frame& frame) {
        // The pixels arrive in pass order: a frame of 10 rows fills rows 0, 8, then 4, then 2, 6,
        // then 1, 3, 5, 7, 9.
        static constexpr struct { int start, step; } kPasses[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
        const auto width = static_cast<std::size_t>(frame.width);
        auto from = pixels_.begin();
        const auto draw_pass = [&](int start, int step) {
            for (int row = start; row < frame.height; row += step) {
                const std::size_t place =
                    static_cast<std::size_t>(frame.top + row) * static_cast<std::size_t>(width_) +
                    static_cast<std::size_t>(frame.left);
                std::copy_n(from, width, screen_.begin() + static_cast<std::ptrdiff_t>(place));
                from += frame.width;
            }
        };
        if (frame.interlaced) {
            for (const auto& [start, step] : kPasses) draw_pass(start, step);
        } else {
            draw_pass(0, 1);
        }
    }

    // The last frame's colours count for all.
    bool Finish(CRV_Image& image) {
        const ColorTable table = local_.empty() ? global_ : local_;
        if (table.empty()) return false;
        std::vector<std::uint8_t> colors(screen_.size() * 3);
        for (std::size_t i = 0; i < screen_.size(); ++i) {
            const std::size_t entry = std::size_t{screen_[i]} * 3;
            // An index beyond the table leaves its pixel black, as the buffer starts out zeroed.
            if (entry < table.size()) std::copy_n(&table[entry], 3, &colors[i * 3]);
        }
        return image.SetPixels(24, width_, height_, std::move(colors));
    }

    GifInput input_;
    std::int64_t most_pixels_;
    GifError error_ = GifError::None;
    int width_ = 0;
    int height_ = 0;
    std::uint8_t background_ = 0;
    ColorTable global_;
    ColorTable local_;
    std::vector<std::uint8_t> screen_;
    std::vector<std::uint8_t> pixels_;  // of the frame
};

}  // namespace

bool GifDecodeFile(const std::string& path, CRV_Image& image, GifError* error) {
    // A file that can't be read becomes an empty span and is reported as NoData, like an empty
    // file.
    const auto bytes = FileReadAll(path);
    return GifDecodeMemory(
        bytes ? std::span<const std::uint8_t>(*bytes) : std::span<const std::uint8_t>(), image,
        error);
}

bool GifDecodeMemory(std::span<const std::uint8_t> bytes, CRV_Image& image, GifError* error) {
    GifReader reader(bytes);
    const bool done = !bytes.empty() && reader.ReadPicture(image);
    // Success is told by the return value alone: a frame that reaches outside the screen, for one,
    // gives false while the error stays None.
    if (error != nullptr) *error = bytes.empty() ? GifError::NoData : reader.Error();
    return done;
}

bool GifProbeFile(const std::string& path) {
    const auto bytes = FileReadAll(path);
    // Checks the signature, the screen's fields and a global table's length, but neither the pixel
    // limit nor the frames, so a file that passes may still fail to decode.
    return bytes && GifReader(*bytes).ReadScreen();
}
