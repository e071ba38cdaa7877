#include "postscript/program_data.h"

#include <algorithm>
#include <cstring>

namespace {

void SkipToSectionEnd(PsText& text) {
    const auto ends_section = [](std::string_view rest) {
        return rest.starts_with("%%End") || rest.starts_with("%%Page") ||
               rest.starts_with("%%Trailer");
    };
    while (!text.AtEnd() && !ends_section(text.Rest())) text.TakeLine();
}

// Places in the program's text.
struct DataEnd {
    std::size_t end;
    std::size_t next;  // where the program goes on
};

DataEnd FindDataEnd(CRV_PostscriptVM& vm, const PsFile::Data& data) {
    PsText text = vm.text;
    if (data.end == PsFile::Data::End::AfterMark && data.mark.empty()) {
        text.Take(static_cast<std::size_t>(std::max(data.times, 0)));
        return {text.at, text.at};
    }
    if (data.end == PsFile::Data::End::AfterMark) {
        int missing = std::max(data.times, 1);
        for (; missing > 0; --missing) {
            // Fast for every mark, however much it repeats itself.
            const std::string_view rest = text.Rest();
            const void* const mark =
                memmem(rest.data(), rest.size(), data.mark.data(), data.mark.size());
            if (!mark) break;
            text.at = static_cast<std::size_t>(static_cast<const char*>(mark) - text.bytes.data()) +
                      data.mark.size();
        }
        vm.budget.Work(((missing > 0 ? text.bytes.size() : text.at) - vm.text.at) / kTextPerStep);
        if (missing == 0) return {text.at - data.mark.size(), text.at};
        text = vm.text;
    }
    SkipToSectionEnd(text);
    return {text.at, text.at};
}

}  // namespace

void PsSkipData(CRV_PostscriptVM& vm, PsFile& file) {
    if (const auto data = std::move(file.data)) vm.text.at = FindDataEnd(vm, *data).next;
}

bool PsRunData(CRV_PostscriptVM& vm, PsFile& file) {
    if (!file.data) return !file.is_program || vm.run_on();
    if (!file.data->is_plain) {
        PsSkipData(vm, file);
        return true;
    }
    const auto data = std::move(file.data);
    const auto [end, next] = FindDataEnd(vm, *data);
    const std::string_view whole = vm.text.bytes;
    vm.text.bytes = whole.substr(0, end);
    const bool done = vm.run_on();
    vm.text = {whole, next};
    return done;
}

void PsSkipEncrypted(CRV_PostscriptVM& vm) {
    const std::size_t end = vm.text.Rest().find("cleartomark");
    vm.budget.Work(std::min(end, vm.text.Rest().size()) / kTextPerStep);
    if (end == std::string_view::npos) {
        SkipToSectionEnd(vm.text);
    } else {
        vm.text.Take(end);
    }
}

bool PsSkipPicture(CRV_PostscriptVM& vm, const std::vector<PsObject>& sources,
                   std::uint64_t bytes) {
    for (const PsObject& source : sources) {
        PsFile* const file = source.As<PsFile>();
        if (file) PsSkipData(vm, *file);
        if (file && file->is_program) vm.text.Take(bytes);
    }
    // Procedures take turns, each for a part of a line.
    std::vector<std::uint64_t> missing(sources.size(), bytes);
    for (bool more = true; more;) {
        more = false;
        for (std::size_t i = 0; i < sources.size(); ++i) {
            if (missing[i] == 0 || !sources[i].IsProcedure()) continue;
            if (!vm.Run(sources[i])) return !vm.IsLeaving();
            const PsHeld<PsString> part(vm.operands.Pop());
            const std::uint64_t size = part ? part->Size() : 0;
            missing[i] = size == 0 ? 0 : missing[i] - std::min(missing[i], size);
            more = more || missing[i] > 0;
        }
    }
    return true;
}
