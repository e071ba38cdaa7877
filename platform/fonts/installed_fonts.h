#pragma once

#include <string>
#include <string_view>
#include <vector>

// One face of a font file. The index also tells the variation, as fontconfig numbers it; a variable
// font without one is shown in its usual weight.
struct FontFile {
    std::string path;
    int index = 0;
    // The family lacks this style: it is made from the face that it has.
    bool embolden = false;
    bool slant = false;

    friend bool operator==(const FontFile&, const FontFile&) = default;
};

// Every family with outlines that this computer has, each once and in the order of their names.
// No font file is opened for it.
[[nodiscard]] std::vector<std::string> InstalledFontFamilies();
// The face that shows the family in this style. A family that isn't installed is shown by the one
// that fontconfig puts in its place; the path is empty on a computer without any font.
[[nodiscard]] FontFile FindInstalledFont(const std::string& family, bool bold, bool italic);
// A family that has all letters of the text, or most of them.
[[nodiscard]] std::string FindFontWithLetters(std::string_view utf8_text);
// Takes notice of fonts that came or went since the program started.
void RescanInstalledFonts();
