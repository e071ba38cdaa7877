#include "postscript/document_run.h"

#include <algorithm>
#include <vector>

#include "postscript/interpreter.h"

namespace {

struct Section {
    enum class Kind {
        Preparation,  // may fail
        Drawing,
        Page,
        Embedded,  // another document, with comments of its own
        Skipped
    };
    std::string_view begin;
    std::string_view end;
    Kind kind;
};
using Kind = Section::Kind;

constexpr Section kSections[] = {
    {"%%BeginDefaults", "%%EndDefaults", Kind::Preparation},
    {"%%BeginProlog", "%%EndProlog", Kind::Preparation},
    {"%%BeginResource:", "%%EndResource", Kind::Preparation},
    {"%%BeginSetup", "%%EndSetup", Kind::Preparation},
    {"%%BeginPageSetup", "%%EndPageSetup", Kind::Preparation},
    {"%%Page:", "%%PageTrailer", Kind::Page},
    {"%%BeginDocument:", "%%EndDocument", Kind::Embedded},
    {"_BeginLayer", "_EndLayer--", Kind::Drawing},
    {"_BeginRaster", "_EndRaster", Kind::Skipped},
    {"_Begin_NonPrinting", "_End_NonPrinting--", Kind::Skipped},
    {"_BeginPalette", "_EndPalette", Kind::Skipped},
};
constexpr std::size_t kDeepestSection = 1000;

std::string_view TakeWord(std::string_view& words) {
    words.remove_prefix(std::min(words.find_first_not_of(" \t"), words.size()));
    const std::string_view word = words.substr(0, words.find_first_of(" \t"));
    words.remove_prefix(word.size());
    return word;
}

class DocumentRun {
public:
    explicit DocumentRun(CRV_PostscriptVM& vm) : vm_(vm), text_(vm.text) {}

    // False when it ends with a failure, or in the middle of its work.
    bool Run() {
        if (!FindSignature()) return true;
        vm_.run_on = [this] { return RunInside(); };
        while (!RunOn()) {
            if (!Recover()) return vm_.last_error == PsStatus::Quit;
        }
        // Some programs catch their own failures, and go on to the end without painting.
        return vm_.last_error == PsStatus::None && (tells_end_ || HasTidiedUp());
    }

private:
    // Up to the end of the text. False when an object fails.
    bool RunOn() {
        PsScanner scanner(text_, vm_.heap, vm_.names, vm_.dictionaries);
        std::size_t operands = vm_.operands.Size();
        while (true) {
            const PsScanner::Token token = scanner.Next();
            switch (token.kind) {
                case PsScanner::Token::Kind::End:
                    ends_with_operand_ = vm_.operands.Size() == operands + 1;
                    return true;
                case PsScanner::Token::Kind::Comment:
                    if (!Follow(token.comment)) return true;
                    break;
                case PsScanner::Token::Kind::Object:
                    operands = vm_.operands.Size();
                    if (!vm_.Execute(token.object)) return false;
            }
        }
    }

    // The same for a part that one of the program's objects runs.
    bool RunInside() {
        static constexpr Section kInside{{}, {}, Kind::Embedded};
        const std::vector<const Section*> around = open_;
        open_.push_back(&kInside);
        const bool done = RunOn();
        open_ = around;
        return done;
    }

    // The comments behind the signature need no "%%EndComments": many programs leave it out.
    bool FindSignature() {
        constexpr std::string_view kSignature = "%!PS-Adobe-";
        constexpr std::size_t kReach = 1000;
        const std::size_t signature = text_.bytes.substr(0, kReach).find(kSignature);
        if (signature == std::string_view::npos) return false;
        text_.at = signature;
        return true;
    }

    // False when the document ends here.
    bool Follow(PsComment comment) {
        const bool embedded = std::ranges::any_of(
            open_, [](const Section* section) { return section->kind == Kind::Embedded; });
        if (comment.Is("%%Trailer") || comment.Is("%%EOF")) tells_end_ |= !embedded;
        if (comment.Is("%%Trailer")) return embedded;
        if (comment.Is("%%IncludeResource:") && TakeWord(comment.words) == "procset") {
            IncludeProcedures(TakeWord(comment.words));
            return true;
        }
        for (const Section& section : kSections) {
            if (comment.Is(section.end)) {
                Leave(section);
                // Mostly it was a font.
                if (section.kind == Kind::Preparation) vm_.last_error = PsStatus::None;
            }
            if (!comment.Is(section.begin)) continue;
            if (section.kind == Kind::Skipped) {
                SkipPast(section.end);
                continue;
            }
            if (section.kind == Kind::Page) {
                if (embedded) continue;
                // Many programs don't say where a page ends.
                Leave(section);
            }
            if (open_.size() < kDeepestSection) open_.push_back(&section);
        }
        return true;
    }

    // As every program does before it ends; one whose text was cut off doesn't come to it.
    [[nodiscard]] bool HasTidiedUp() const {
        // Texts leave the current point behind.
        const auto has_line = [](const PsSubPath& sub_path) { return sub_path.points.size() > 1; };
        return vm_.gstates.size() == 1 && !ends_with_operand_ &&
               std::ranges::none_of(vm_.gstates.back().path.SubPaths(), has_line);
    }

    // What the file expects the system to have: programs look their own things up in it.
    void IncludeProcedures(std::string_view name) {
        if (name.empty() || vm_.dictionaries.IsFull()) return;
        vm_.dictionaries.Push(vm_.heap.Make<PsDictionary>(std::string(name)));
    }

    void Leave(const Section& section) {
        const auto left = std::ranges::find(open_.rbegin(), open_.rend(), &section);
        if (left != open_.rend()) open_.erase(left.base() - 1, open_.end());
    }

    void SkipPast(std::string_view end) {
        while (!text_.AtEnd()) {
            const auto comment = PsReadComment(text_.TakeLine());
            if (comment && comment->Is(end)) return;
        }
    }

    // After a failure in a section that prepares: goes on behind the setup, else behind that
    // section, at the latest with the next page. False for a failure anywhere else.
    bool Recover() {
        if (vm_.budget.Spent() || open_.empty() || open_.back()->kind != Kind::Preparation) {
            return false;
        }
        const bool gave_up = vm_.last_error == PsStatus::Quit;
        vm_.last_error = PsStatus::None;
        // Programs quit there when they find the printer too simple, which this may not be.
        if (gave_up) return true;
        const Section& failed = *open_.back();
        const std::size_t begin = text_.at;
        std::size_t behind_section = 0;
        int embedded = 0;
        while (!text_.AtEnd()) {
            const std::size_t line_start = text_.at;
            const auto comment = PsReadComment(text_.TakeLine());
            if (!comment) continue;
            if (comment->Is("%%BeginDocument:")) ++embedded;
            if (comment->Is("%%EndDocument")) --embedded;
            if (embedded > 0) continue;
            if (comment->Is("%%EndSetup")) {
                behind_section = 0;
                break;
            }
            if (comment->Is(failed.end) && behind_section == 0) behind_section = text_.at;
            if (embedded < 0 || comment->Is("%%Page:") || comment->Is("%%Trailer")) {
                text_.at = line_start;
                break;
            }
        }
        vm_.budget.Work(text_.at - begin);
        if (behind_section != 0) {
            text_.at = behind_section;
            open_.pop_back();
            return true;
        }
        while (!open_.empty() && open_.back()->kind == Kind::Preparation) open_.pop_back();
        return true;
    }

    CRV_PostscriptVM& vm_;
    PsText& text_;
    std::vector<const Section*> open_;
    bool tells_end_ = false;
    bool ends_with_operand_ = false;  // which the next word was to take
};

}  // namespace

bool PsRunDocument(CRV_PostscriptVM& vm) {
    const bool whole = DocumentRun(vm).Run();
    vm.FinishCompound();
    return whole;
}
