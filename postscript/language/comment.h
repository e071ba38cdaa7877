#pragma once

#include <optional>
#include <string_view>

// What a line like "%%Page: 1 1" tells about the lines that follow it.
struct PsComment {
    // Up to the first white space: "%%Page:". Drawing programs write "%AI5_BeginLayer", with a
    // number for their version: "_BeginLayer".
    std::string_view keyword;
    std::string_view words;

    // Some keywords end with a colon, and their words may follow at once.
    [[nodiscard]] bool Is(std::string_view known) const {
        return known.ends_with(':') ? keyword.starts_with(known) : keyword == known;
    }
};

// None for a comment that only people read.
[[nodiscard]] std::optional<PsComment> PsReadComment(std::string_view line);
