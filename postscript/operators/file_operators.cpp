#include <algorithm>
#include <cctype>
#include <charconv>

#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"
#include "postscript/program_data.h"

namespace {

bool CurrentFile(CRV_PostscriptVM& vm) {
    PsFile& file = vm.heap.Make<PsFile>();
    file.is_program = true;
    vm.Push(PsObject(file));
    return true;
}

bool OpenFile(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<2>(vm)) return false;
    vm.Push(PsObject(vm.heap.Make<PsFile>()));
    return true;
}

// The program's text when the file has anything to read, else an empty one.
PsText& Read(CRV_PostscriptVM& vm, const PsObject& source, PsText& nothing) {
    PsFile* const file = source.As<PsFile>();
    if (file) PsSkipData(vm, *file);
    return file && file->is_program ? vm.text : nothing;
}

bool ReadByte(CRV_PostscriptVM& vm) {
    PsObject source;
    if (!vm.Take(source)) return false;
    PsText nothing;
    const std::string_view byte = Read(vm, source, nothing).Take(1);
    if (!byte.empty()) vm.Push(PsObject::Integer(static_cast<unsigned char>(byte[0])));
    vm.Push(PsObject::Boolean(!byte.empty()));
    return true;
}

std::string TakeBytes(PsText& text, std::size_t most) {
    return std::string(text.Take(most));
}

// Two digits make a byte; whatever else stands between them is passed over.
std::string TakeHexBytes(PsText& text, std::size_t most) {
    std::string bytes;
    char digits[2];
    for (int count = 0; bytes.size() < most && !text.AtEnd();) {
        digits[count] = text.Take(1)[0];
        if (!std::isxdigit(static_cast<unsigned char>(digits[count])) || ++count < 2) continue;
        int value = 0;
        std::from_chars(digits, digits + 2, value, 16);
        bytes += static_cast<char>(value);
        count = 0;
    }
    return bytes;
}

// Into the string as far as it reaches, and tells whether all of it was filled.
template <auto TakeSome>
bool ReadInto(CRV_PostscriptVM& vm) {
    PsHeld<PsString> string;
    PsObject source;
    if (!vm.Take(string, source)) return false;
    if (PsFile* const file = source.As<PsFile>(); file && file->data && !file->data->is_plain) {
        // What nobody decodes counts as read: pictures come line by line, each with a filter.
        PsSkipData(vm, *file);
        vm.Push(string);
        vm.Push(PsObject::Boolean(true));
        return true;
    }
    PsText nothing;
    const std::string bytes = TakeSome(Read(vm, source, nothing), string->Size());
    string->Write(bytes);
    vm.Push(PsObject(vm.heap.Make<PsString>(*string, 0, bytes.size())));
    vm.Push(PsObject::Boolean(bytes.size() == string->Size()));
    return true;
}

bool ReadLine(CRV_PostscriptVM& vm) {
    PsHeld<PsString> string;
    PsObject source;
    if (!vm.Take(string, source)) return false;
    PsText nothing;
    PsText& text = Read(vm, source, nothing);
    const bool more = !text.AtEnd();
    const std::string_view line = text.TakeLine().substr(0, string->Size());
    string->Write(line);
    vm.Push(PsObject(vm.heap.Make<PsString>(*string, 0, line.size())));
    vm.Push(PsObject::Boolean(more));
    return true;
}

bool ReadToken(CRV_PostscriptVM& vm) {
    PsObject source;
    if (!vm.Take(source)) return false;
    PsText nothing;
    const PsString* const string = source.As<PsString>();
    const std::string kept = string ? vm.TextOf(source) : std::string();
    PsText part{kept};
    PsText& text = string ? part : Read(vm, source, nothing);
    PsScanner scanner(text, vm.heap, vm.names, vm.dictionaries);
    PsScanner::Token token = scanner.Next();
    while (token.kind == PsScanner::Token::Kind::Comment) token = scanner.Next();
    const bool found = token.kind == PsScanner::Token::Kind::Object;
    if (found && string) {
        vm.Push(PsObject(vm.heap.Make<PsString>(*string, part.at, string->Size() - part.at)));
    }
    if (found) vm.Push(std::move(token.object));
    vm.Push(PsObject::Boolean(found));
    return true;
}

// Whoever reads on moves behind the data.
bool PassData(CRV_PostscriptVM& vm) {
    PsObject source;
    if (!vm.Take(source)) return false;
    if (PsFile* const file = source.As<PsFile>()) PsSkipData(vm, *file);
    return true;
}

// The text that a string stands for: "\n" is a line end, and "\050" a bracket. Only marks are read
// like this, since they are looked for in the program's text.
std::string ReadEscapes(std::string_view written) {
    constexpr std::string_view kLetters = "nrtbf", kMeanings = "\n\r\t\b\f", kDigits = "01234567";
    std::string text;
    while (!written.empty()) {
        const char c = written.front();
        written.remove_prefix(1);
        if (c != '\\' || written.empty()) {
            text += c;
            continue;
        }
        const std::size_t digits =
            std::min({written.find_first_not_of(kDigits), written.size(), std::size_t{3}});
        const std::size_t letter = kLetters.find(written.front());
        if (digits > 0) {
            int code = 0;
            std::from_chars(written.data(), written.data() + digits, code, 8);
            text += static_cast<char>(code);
        } else if (letter != std::string_view::npos) {
            text += kMeanings[letter];
        } else if (written.front() != '\n' && written.front() != '\r') {
            text += written.front();
        }
        written.remove_prefix(std::max<std::size_t>(digits, 1));
    }
    return text;
}

// Where the filter's data end in the text: most are followed by a mark.
bool MakeFilter(CRV_PostscriptVM& vm) {
    PsObject name, top;
    if (!vm.Take(name, top)) return false;
    const std::string filter = vm.TextOf(name);
    PsFile::Data data;
    if (filter == "ASCII85Decode") data = {PsFile::Data::End::AfterMark, "~>", 1};
    if (filter == "ASCIIHexDecode") data = {PsFile::Data::End::AfterMark, ">", 1};

    if (const PsHeld<PsDictionary> parameters{top}) {
        const auto entry = [&](std::string_view key) {
            const PsObject* const value = parameters->Find(vm.names.Get(key));
            return value ? *value : PsObject();
        };
        if (const PsObject mark = entry("EODString"); mark.Is(PsType::String)) {
            data = {PsFile::Data::End::AfterMark, ReadEscapes(vm.TextOf(mark)),
                    entry("EODCount").ToInteger()};
        }
        if (!vm.Take(top)) return false;
    } else if (filter == "SubFileDecode") {
        data = {PsFile::Data::End::AfterMark, ReadEscapes(vm.TextOf(top)), 1};
        if (!vm.Take(data.times, top)) return false;
    }
    if (filter == "RunLengthEncode" && !vm.Take(top)) return false;

    data.is_plain = filter == "SubFileDecode";

    const PsHeld<PsFile> source(top);
    const bool is_endless = data.is_plain && data.mark.empty() && data.times == 0;
    if (source && (!source->is_program || is_endless)) {
        // A filter on a filter: the data are those of the first.
        if (source->data && !data.is_plain) source->data->is_plain = false;
        // This one reads all at once, to give it several times.
        if (filter == "ReusableStreamDecode") PsSkipData(vm, *source);
        vm.Push(source);
        return true;
    }
    PsFile& file = vm.heap.Make<PsFile>();
    if (source) file.data = std::make_unique<PsFile::Data>(std::move(data));
    vm.Push(PsObject(file));
    return true;
}

constexpr PsOperator kOperators[] = {
    {"=", PsNoEffect},
    {"==", PsNoEffect},
    {"annotatepage", PsNoEffect},
    {"banddevice", PsTakeOnly<4>},
    {"bytesavailable", PsAnswerInteger<1, 0>},
    {"closefile", PassData},
    {"copypage", PsNoEffect},
    {"currentfile", CurrentFile},
    {"echo", PsTakeOnly<1>},
    {"file", OpenFile},
    {"fileposition", PsAnswerInteger<1, 0>},
    {"filter", MakeFilter},
    {"flush", PsNoEffect},
    {"flushfile", PassData},
    {"framedevice", PsTakeOnly<4>},
    {"null", PsAnswerNull<0>},
    {"nulldevice", PsNoEffect},
    {"print", PsTakeOnly<1>},
    {"pstack", PsNoEffect},
    {"read", ReadByte},
    {"readhexstring", ReadInto<TakeHexBytes>},
    {"readline", ReadLine},
    {"readstring", ReadInto<TakeBytes>},
    {"renderbands", PsTakeOnly<1>},
    {"resetfile", PsTakeOnly<1>},
    {"run", PsTakeOnly<1>},
    {"showpage", PsNoEffect},
    {"stack", PsNoEffect},
    {"token", ReadToken},
    {"write", PsTakeOnly<2>},
    {"writehexstring", PsTakeOnly<2>},
    {"writestring", PsTakeOnly<2>},
};

}  // namespace

std::span<const PsOperator> PsFileOperators() {
    return kOperators;
}
