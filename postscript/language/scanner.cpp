/*
 * Cuts PostScript text into objects, one for each call of Next. Blanks and stray closing signs are
 * passed over, strings and words go through ScanObject, and what stands in braces is collected on
 * a local stack until the outermost brace closes, so that a procedure comes out whole, as one
 * executable array. All reading moves the shared position in PsText on, and between two calls
 * others may take raw data from that same text.
 */
#include "postscript/language/scanner.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

#include "foundation/number_text.h"
#include "postscript/operators/operator_tables.h"

namespace {

constexpr std::size_t kDeepestProcedure = 1000;

// What drawing programs add for others, and the data of their fonts: from one line to another.
constexpr std::pair<std::string_view, std::string_view> kSkippedLines[] = {
    {"%ADOBeginClientInjection:", "%ADOEndClientInjection:"},
    {"%ADOBeginSubsetFont:", "%ADOEndSubsetFont"},
};

constexpr bool IsBlank(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r') || c == '\0';
}
constexpr bool EndsWord(char c) {
    return IsBlank(c) || std::string_view("()<>[]{}/%").find(c) != std::string_view::npos;
}
constexpr bool IsHexDigit(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F') || (c >= 'a' && c <= 'f');
}

// "16#FF": the digits before the sign tell the base.
std::optional<std::int32_t> ReadRadixNumber(std::string_view word) {
    const std::size_t sign = word.find('#');
    if (sign == std::string_view::npos || sign == 0 || sign + 1 == word.size()) return std::nullopt;
    int base = 0;
    const char* const end = word.data() + word.size();
    const char* const digits = word.data() + sign + 1;
    // For "16#FF" the base is read up to the sign, which stands right before digits; a base with
    // other characters in it, like "1x#7", stops earlier and is refused.
    if (std::from_chars(word.data(), digits, base).ptr != digits - 1 || base < 2 || base > 36) {
        return std::nullopt;
    }
    std::int32_t value = 0;
    const auto [rest, error] = std::from_chars(digits, end, value, base);
    if (rest != end || error == std::errc::invalid_argument) return std::nullopt;
    // Digits that are valid but too large for 32 bits give the greatest integer.
    return error == std::errc() ? value : std::numeric_limits<std::int32_t>::max();
}

std::optional<PsObject> ReadNumber(std::string_view word) {
    // std::from_chars takes a leading minus but no plus.
    if (!word.empty() && word[0] == '+') word.remove_prefix(1);
    const std::string_view digits = word.substr(word.starts_with('-') ? 1 : 0);
    // Words like "inf" are names.
    if (digits.empty() || !(digits[0] == '.' || (digits[0] >= '0' && digits[0] <= '9'))) {
        return std::nullopt;
    }
    if (digits.find_first_not_of("0123456789") == std::string_view::npos) {
        return PsObject::Integer(TextToInt(word));
    }
    // Tried before the real number, which would stop at the sign and make the word a name.
    if (const auto value = ReadRadixNumber(word)) return PsObject::Integer(*value);
    double value = 0;
    const char* const end = word.data() + word.size();
    const auto [rest, error] = std::from_chars(word.data(), end, value);
    if (rest != end || error == std::errc::invalid_argument) return std::nullopt;
    // On a range error from_chars leaves value as it was. So "1e-999" keeps the 0 from above,
    // while "1e999" has to be made infinite here.
    if (error == std::errc::result_out_of_range && word.find("e-") == std::string_view::npos &&
        word.find("E-") == std::string_view::npos) {
        value = std::numeric_limits<double>::infinity();
    }
    return PsObject::Real(value);
}

}  // namespace

std::string_view PsText::Take(std::size_t count) {
    // A count beyond the end gives just what is left, even npos, so the position does not run past
    // the end.
    const std::string_view taken = bytes.substr(at, count);
    at += taken.size();
    return taken;
}

std::string_view PsText::TakeLine() {
    const std::string_view line = Take(std::min(Rest().find_first_of("\r\n"), Rest().size()));
    SkipLineEnd();
    return line;
}

void PsText::SkipLineEnd() {
    // The comparison counts as 1 or 0, so nothing is passed where no line ends.
    Take(Rest().starts_with("\r\n") ? 2 : Rest().starts_with('\r') || Rest().starts_with('\n'));
}

PsScanner::Token PsScanner::Next() {
    std::vector<std::vector<PsObject>> procedures;  // whose end is still to come
    while (true) {
        while (!text_.AtEnd() && IsBlank(text_.Here())) ++text_.at;
        // A procedure still open when the text ends is dropped with the local stack.
        if (text_.AtEnd()) return {};
        std::optional<PsObject> object;
        switch (text_.Here()) {
            case '%': {
                const std::string_view line = text_.TakeLine();
                // The whole block is passed, its closing line included; without such a line, that
                // is the rest of the text.
                for (const auto& [begin, end] : kSkippedLines) {
                    if (!line.starts_with(begin)) continue;
                    while (!text_.AtEnd() && !text_.TakeLine().starts_with(end)) {
                    }
                }
                const auto comment = PsReadComment(line);
                // Inside a procedure the comment is dropped, since returning it would lose the
                // elements collected so far.
                if (comment && procedures.empty()) return {Token::Kind::Comment, {}, *comment};
                continue;
            }
            case '{':
                ++text_.at;
                if (procedures.size() == kDeepestProcedure) {
                    // Nested too deeply, the program counts as read to its end, so the next call
                    // finds nothing more either.
                    text_.at = text_.bytes.size();
                    return {};
                }
                procedures.emplace_back();
                continue;
            case '}':
                ++text_.at;
                if (procedures.empty()) continue;
                {
                    // The array is made from the innermost list before that list is popped. Below,
                    // it is handed out, or becomes one element of the procedure around it: "{a {b}
                    // c}" gives three elements.
                    PsArray& procedure = heap_.Make<PsArray>(std::move(procedures.back()));
                    procedure.executable = procedure.ends_at_failure = true;
                    object.emplace(procedure);
                }
                procedures.pop_back();
                break;
            default:
                object = ScanObject();
                if (!object) continue;
        }
        if (procedures.empty()) return {Token::Kind::Object, std::move(*object), {}};
        // Elements beyond the limit are read but left out, so the closing brace is still found.
        if (procedures.back().size() < kPsMostElements) {
            procedures.back().push_back(std::move(*object));
        }
    }
}

// Gets neither blanks nor braces nor comments, as Next deals with them first. Each other sign that
// ends a word has its own case, so the word in the default case has at least one character and the
// scan moves on.
std::optional<PsObject> PsScanner::ScanObject() {
    switch (text_.Here()) {
        case '(':
            return ScanLiteralString();
        case '<':
            // All three forms begin with the same sign, so the longer openings are tested before a
            // hexadecimal string is assumed.
            if (text_.Rest().starts_with("<~")) return ScanAscii85String();
            if (!text_.Rest().starts_with("<<")) return ScanHexString();
            text_.Take(2);
            return PsObject::Mark(PsMark::Dictionary);
        case '>':
            if (text_.Rest().starts_with(">>")) {
                text_.Take(2);
                return PsObject::Operator(PsCloseDictionary());
            }
            ++text_.at;
            return std::nullopt;
        case '[':
            ++text_.at;
            return PsObject::Mark(PsMark::Array);
        case ']':
            ++text_.at;
            return PsObject::Operator(PsCloseArray());
        case ')':
            ++text_.at;
            return std::nullopt;
        case '/':
            ++text_.at;
            return ScanSlashName();
        default: {
            const std::string_view word = TakeWord();
            const auto number = ReadNumber(word);
            return number ? *number : PsObject::Name(names_.Get(word), true);
        }
    }
}

PsObject PsScanner::ScanSlashName() {
    const bool immediate = !text_.AtEnd() && text_.Here() == '/';
    if (immediate) ++text_.at;
    const PsName name = names_.Get(TakeWord());
    if (!immediate) return PsObject::Name(name);
    // After two slashes the name is looked up now, while scanning, and its value takes its place.
    // A name not yet defined becomes an executable one instead, to be looked up when it runs.
    const PsObject* const value = dictionaries_.Lookup(name).value;
    return value ? *value : PsObject::Name(name, true);
}

// Inner parentheses belong to the string as long as they pair: in "(a(b)c)" depth goes 1, 2, 1, 0
// and the content is "a(b)c". Each line end becomes one LF. A string that is never closed gives
// nothing.
std::optional<PsObject> PsScanner::ScanLiteralString() {
    std::string content;
    int depth = 1;
    for (++text_.at; !text_.AtEnd();) {
        const char c = text_.Here();
        if (c == '\r' || c == '\n') {
            text_.SkipLineEnd();
            content += '\n';
            continue;
        }
        ++text_.at;
        if (c == '(') ++depth;
        if (c == ')' && --depth == 0) return MakeString(std::move(content));
        content += c;
        // Whatever follows a backslash is part of the string; escapes stay as they are written.
        if (c == '\\' && !text_.AtEnd()) content += text_.Take(1);
    }
    return std::nullopt;
}

// Keeps the digits as text and does not decode them: "<48 65>" becomes the string "4865".
std::optional<PsObject> PsScanner::ScanHexString() {
    std::string digits;
    for (++text_.at; !text_.AtEnd();) {
        const char c = text_.Take(1)[0];
        if (c == '>') return MakeString(std::move(digits));
        if (IsHexDigit(c)) digits += c;
    }
    return std::nullopt;
}

std::optional<PsObject> PsScanner::ScanAscii85String() {
    text_.Take(2);
    const std::size_t end = text_.Rest().find("~>");
    // Without an end sign this takes all that is left, and the string is dropped below.
    std::string content(text_.Take(end));
    if (end == std::string_view::npos) return std::nullopt;
    text_.Take(2);
    return MakeString(std::move(content));
}

PsObject PsScanner::MakeString(std::string text) {
    if (text.size() > kPsMostElements) text.resize(kPsMostElements);
    return PsObject(heap_.Make<PsString>(std::move(text)));
}

// Together with the one white-space character that ends it: data may begin right behind.
std::string_view PsScanner::TakeWord() {
    std::size_t end = text_.at;
    while (end < text_.bytes.size() && !EndsWord(text_.bytes[end])) ++end;
    const std::string_view word = text_.Take(end - text_.at);
    // CR and LF together count as one end; passing only the CR would leave the LF in front of the
    // data.
    if (text_.Rest().starts_with("\r\n")) {
        text_.SkipLineEnd();
    } else if (!text_.AtEnd() && IsBlank(text_.Here())) {
        ++text_.at;
    }
    return word;
}
