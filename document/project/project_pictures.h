#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <tuple>

#include "document/object/side_picture.h"

// What a picture is for; the two kinds are counted apart.
enum class PictureUse { OnPage, Pattern };

// What the pictures in the text of one project have in common, over all its pages.
struct ProjectPictures {
    // Bytes of a picture that a project can hold; the reader takes no longer texts.
    static constexpr std::size_t kLargest = 380'000'000;
    // Bytes that may stand in a project again and again, as all versions read it.
    static constexpr std::uint64_t kMostRepeated = 64 << 20;

    // Read so far, by the text that holds or names them and by their resolution: what is the same
    // in the text is one picture. Texts live as long as the reader.
    std::map<std::tuple<PictureUse, int, int, std::string_view>, SidePicture> read;
    // The texts by the numbers that later elements may give in their place.
    std::map<std::tuple<PictureUse, std::uint32_t, std::uint32_t>, std::string_view> texts;

    // The sizes of those written so far, by their working copies.
    std::map<std::string, std::size_t> written;
    std::uint64_t repeated = 0;  // bytes that were written once more
    bool each_once = false;      // later elements only name what an earlier one holds
    [[nodiscard]] bool RepeatsMuch() const { return repeated > kMostRepeated; }

    // Why one that is there couldn't be read or stored (errno), else 0.
    int error = 0;
};
