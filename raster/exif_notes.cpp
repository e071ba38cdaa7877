/*
 * Picks the orientation and the density out of a block of Exif data laid out like TIFF. One pass
 * goes over the entries of the first list, with each number fetched through a reader that knows
 * the byte order and gives 0 beyond the end. Damaged or empty notes therefore need no error path:
 * their entries match no case or bring zeros.
 */
#include "raster/exif_notes.h"

#include <cstddef>

namespace {

// The notes are built like a TIFF file: the byte order, where the first list lies, and the list
// with its count and entries of twelve bytes.
class NoteReader {
public:
    // An 'M' at the start means high byte first; anything else is read low byte first.
    explicit NoteReader(std::span<const std::uint8_t> notes)
        : notes_(notes), high_first_(!notes.empty() && notes[0] == 'M') {}

    // 0 beyond the end.
    [[nodiscard]] std::uint32_t Read(std::size_t at, std::size_t count) const {
        std::uint32_t value = 0;
        // The first test keeps the subtraction from wrapping below zero. With high byte first, 01
        // 12 gives 0x112; otherwise 12 01 does, as the loop then starts at the last byte.
        if (at > notes_.size() || notes_.size() - at < count) return value;
        for (std::size_t i = 0; i < count; ++i)
            value = value << 8 | notes_[at + (high_first_ ? i : count - 1 - i)];
        return value;
    }

    // A fraction; 0 without one.
    [[nodiscard]] double ReadFraction(std::size_t at) const {
        const std::uint32_t divisor = Read(at + 4, 4);
        return divisor == 0 ? 0 : static_cast<double>(Read(at, 4)) / divisor;
    }

private:
    std::span<const std::uint8_t> notes_;
    bool high_first_;
};

}  // namespace

ExifNotes ReadExifNotes(std::span<const std::uint8_t> notes) {
    constexpr std::size_t kEntry = 12, kValue = 8;
    enum : std::uint32_t { Orientation = 0x112, Across = 0x11A, Down = 0x11B, Unit = 0x128 };
    constexpr std::uint32_t kCentimetre = 3;
    constexpr double kCentimetresPerInch = 2.54;

    const NoteReader reader(notes);
    const std::size_t list = reader.Read(4, 4);
    const std::size_t count = reader.Read(list, 2);
    ExifNotes found;
    double factor = 1;
    for (std::size_t i = 0; i < count; ++i) {
        // An entry holds its tag at byte 0 and its value at byte 8. A fraction takes eight bytes
        // and doesn't fit there, so for the densities the value is an offset from the start of the
        // notes.
        const std::size_t entry = list + 2 + i * kEntry, value = entry + kValue;
        switch (reader.Read(entry, 2)) {
            case Orientation:
                found.turn = ImageTurnFromNumber(static_cast<int>(reader.Read(value, 2)));
                break;
            case Across:
                found.density.horizontal = reader.ReadFraction(reader.Read(value, 4));
                break;
            case Down:
                found.density.vertical = reader.ReadFraction(reader.Read(value, 4));
                break;
            case Unit:
                if (reader.Read(value, 2) == kCentimetre) factor = kCentimetresPerInch;
                break;
            default:
                break;
        }
    }
    // Applied after the loop, so the unit counts wherever it stands in the list: 100 dots per
    // centimetre become 254 per inch.
    found.density.horizontal *= factor;
    found.density.vertical *= factor;
    return found;
}
