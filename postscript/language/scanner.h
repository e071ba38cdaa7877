#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "postscript/language/comment.h"
#include "postscript/language/dictionary_stack.h"

// A program and the place up to which it has been read. Who reads data out of the program's own
// text moves that place on.
struct PsText {
    std::string_view bytes;
    std::size_t at = 0;

    [[nodiscard]] bool AtEnd() const { return at >= bytes.size(); }
    [[nodiscard]] std::string_view Rest() const { return bytes.substr(at); }
    [[nodiscard]] char Here() const { return bytes[at]; }
    // Gives what it passes.
    std::string_view Take(std::size_t count);
    // The line without its end, which is passed, too: CR, LF, or both together.
    std::string_view TakeLine();
    void SkipLineEnd();
};

// Turns a program's text into objects. Of malformed text it makes what can be made.
class PsScanner {
public:
    PsScanner(PsText& text, PsHeap& heap, PsNames& names, const PsDictStack& dictionaries)
        : text_(text), heap_(heap), names_(names), dictionaries_(dictionaries) {}

    struct Token {
        enum class Kind { End, Object, Comment };
        Kind kind = Kind::End;
        PsObject object;
        PsComment comment;
    };
    // The next object, or a comment that tells how the document is made up.
    [[nodiscard]] Token Next();

private:
    // None when there was nothing but a stray character, or the text ended.
    [[nodiscard]] std::optional<PsObject> ScanObject();
    [[nodiscard]] PsObject ScanSlashName();
    [[nodiscard]] std::optional<PsObject> ScanLiteralString();
    [[nodiscard]] std::optional<PsObject> ScanHexString();
    [[nodiscard]] std::optional<PsObject> ScanAscii85String();
    [[nodiscard]] PsObject MakeString(std::string text);
    [[nodiscard]] std::string_view TakeWord();

    PsText& text_;
    PsHeap& heap_;
    PsNames& names_;
    const PsDictStack& dictionaries_;
};
