/*
 * Splits a comment line into a keyword and the rest, which keeps its leading blank, and gives
 * nothing for comments of other kinds.
 */
#include "postscript/language/comment.h"

#include <algorithm>

namespace {

std::size_t CountDigits(std::string_view text) {
    return std::min(text.find_first_not_of("0123456789"), text.size());
}

}  // namespace

std::optional<PsComment> PsReadComment(std::string_view line) {
    const std::size_t end = std::min(line.find_first_of(" \t\f\v"), line.size());
    PsComment comment{line.substr(0, end), line.substr(end)};
    if (line.starts_with("%%")) return comment;

    constexpr std::string_view kDrawing = "%AI";
    if (!line.starts_with(kDrawing)) return std::nullopt;
    comment.keyword.remove_prefix(kDrawing.size());
    const std::size_t digits = CountDigits(comment.keyword);
    comment.keyword.remove_prefix(digits);
    // Digits are required and dropped, but the underscore stays: "%AI5_Name" gives "_Name", while
    // "%AI_Name" is refused.
    if (digits == 0 || !comment.keyword.starts_with('_')) return std::nullopt;
    return comment;
}
