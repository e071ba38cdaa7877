#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

// A font file with one letter, for what no installed font is sure to have.
class MadeFont {
public:
    using Contour = std::vector<std::pair<int, int>>;  // corners, in thousandths of the em

    // Every character between blank and "~" is the letter.
    static std::vector<std::uint8_t> WithLetter(const std::vector<Contour>& letter) {
        constexpr int kFirst = 0x21, kLast = 0x7E;
        Bytes glyph;
        glyph.Add16({static_cast<int>(letter.size()), 0, 0, 1000, 1000});
        int last = -1;
        for (const Contour& contour : letter)
            glyph.Add16({last += static_cast<int>(contour.size())});
        glyph.Add16({0});
        for (int i = 0; i <= last; ++i) glyph.data.push_back(1);  // all on the line
        for (const bool down : {false, true}) {
            int before = 0;
            for (const Contour& contour : letter) {
                for (const auto& [x, y] : contour)
                    glyph.Add16({(down ? y : x) - std::exchange(before, down ? y : x)});
            }
        }
        glyph.Pad();

        const int size = static_cast<int>(glyph.data.size());
        std::vector<std::pair<std::string, Bytes>> tables{
            {"cmap", {}}, {"glyf", glyph}, {"head", {}}, {"hhea", {}},
            {"hmtx", {}}, {"loca", {}},    {"maxp", {}}, {"name", {}}};
        const auto table = [&](int number) -> Bytes& { return tables[std::size_t(number)].second; };
        // One segment for the letters, in which each has its own place in a list of glyphs.
        constexpr int kCount = kLast - kFirst + 1;
        table(0).Add16({0, 1, 3, 1, 0, 12, 4, 32 + 2 * kCount, 0, 4, 4, 1, 0, kLast, 0xFFFF, 0});
        table(0).Add16({kFirst, 0xFFFF, 0, 1, 4, 0});
        for (int i = 0; i < kCount; ++i) table(0).Add16({1});
        table(2).Add16({1, 0, 1, 0, 0, 0, 0x5F0F, 0x3CF5, 0, 1000, 0, 0, 0, 0, 0, 0, 0, 0});
        table(2).Add16({0, 0, 1000, 1000, 0, 8, 2, 1, 0});
        table(3).Add16({1, 0, 800, -200, 0, 1000, 0, 0, 1000, 1, 0, 0, 0, 0, 0, 0, 0, 2});
        table(4).Add16({1000, 0, 1000, 0});
        table(5).Add16({0, 0, 0, 0, 0, size});  // the first glyph, for what is missing, is empty
        table(6).Add16({1, 0, 2, 100, 10, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0});
        table(7).Add16({0, 1, 18, 3, 1, 0x409, 1, 8, 0, 'M', 'a', 'd', 'e'});
        return Joined(tables);
    }

private:
    struct Bytes {
        std::vector<std::uint8_t> data;

        void Add16(std::initializer_list<int> numbers) {
            for (const int number : numbers) {
                data.push_back(static_cast<std::uint8_t>(number >> 8));
                data.push_back(static_cast<std::uint8_t>(number));
            }
        }
        void Pad() {
            while (data.size() % 4 != 0) data.push_back(0);
        }
    };

    static std::vector<std::uint8_t> Joined(std::vector<std::pair<std::string, Bytes>>& tables) {
        const int count = static_cast<int>(tables.size());
        Bytes file;
        file.Add16({1, 0, count, 128, 3, 16 * count - 128});
        int start = 12 + 16 * count;
        for (auto& [tag, table] : tables) {
            const int size = static_cast<int>(table.data.size());
            file.data.insert(file.data.end(), tag.begin(), tag.end());
            file.Add16({0, 0, 0, start, 0, size});
            table.Pad();
            start += static_cast<int>(table.data.size());
        }
        for (const auto& [tag, table] : tables)
            file.data.insert(file.data.end(), table.data.begin(), table.data.end());
        return file.data;
    }
};
