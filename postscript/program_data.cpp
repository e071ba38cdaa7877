#include "postscript/program_data.h"

#include <algorithm>

namespace {

void SkipToSectionEnd(PsText& text) {
    const auto ends_section = [](std::string_view rest) {
        return rest.starts_with("%%End") || rest.starts_with("%%Page") ||
               rest.starts_with("%%Trailer");
    };
    while (!text.AtEnd() && !ends_section(text.Rest())) text.TakeLine();
}

}  // namespace

void PsSkipData(CRV_PostscriptVM& vm, PsFile& file) {
    const auto data = std::move(file.data);
    if (!data) return;
    PsText& text = vm.text;
    if (data->end == PsFile::Data::End::AfterMark) {
        if (data->mark.empty()) {
            text.Take(static_cast<std::size_t>(std::max(data->times, 0)));
            return;
        }
        for (int i = 0; i < std::max(data->times, 1) && !text.AtEnd(); ++i) {
            const std::size_t mark = text.Rest().find(data->mark);
            text.Take(mark);
            text.Take(data->mark.size());
        }
        return;
    }
    SkipToSectionEnd(text);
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
