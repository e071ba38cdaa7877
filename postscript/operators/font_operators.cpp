#include "postscript/interpreter.h"
#include "postscript/operators/fonts.h"
#include "postscript/operators/matrix_array.h"
#include "postscript/operators/operator_tables.h"
#include "postscript/operators/stack_effects.h"

namespace {

bool CurrentFont(CRV_PostscriptVM& vm) {
    vm.Push(PsMakeFont(vm, PsObject::Name(vm.names.Get("Courier"))));
    return true;
}

// There is one size for all fonts.
bool ScaleFont(CRV_PostscriptVM& vm) {
    PsObject size, font;
    if (!vm.Take(size, font)) return false;
    vm.Push(std::move(font));
    return true;
}

bool DefineFont(CRV_PostscriptVM& vm) {
    PsObject font, name;
    if (!vm.Take(font, name)) return false;
    vm.dictionaries.fonts->Put(vm.names.Key(name), font);
    vm.Push(std::move(font));
    return true;
}

// No text has a width.
bool StringWidth(CRV_PostscriptVM& vm) {
    if (!PsTakeOnly<1>(vm)) return false;
    vm.PushReals({0, 0});
    return true;
}

bool FontDirectory(CRV_PostscriptVM& vm) {
    vm.Push(vm.dictionaries.fonts);
    return true;
}

bool CacheStatus(CRV_PostscriptVM& vm) {
    for (const std::int32_t value : {1000, 10000, 1101, 11001, 1202, 12002, vm.font_cache_limit}) {
        vm.Push(PsObject::Integer(value));
    }
    return true;
}

bool SetCacheLimit(CRV_PostscriptVM& vm) {
    PsObject limit;
    if (!vm.Take(limit)) return false;
    vm.font_cache_limit = limit.ToInteger();
    return true;
}

constexpr PsOperator kOperators[] = {
    {"FontDirectory", FontDirectory},
    {"StandardEncoding", PsEncoding},
    {"ashow", PsTakeOnly<3>},
    {"awidthshow", PsTakeOnly<6>},
    {"cachestatus", CacheStatus},
    {"charpath", PsTakeOnly<2>},
    {"cshow", PsTakeOnly<2>},
    {"currentfont", CurrentFont},
    {"definefont", DefineFont},
    {"findfont", PsFindFont},
    {"kshow", PsTakeOnly<2>},
    {"makefont", ScaleFont},
    {"scalefont", ScaleFont},
    {"setcachedevice", PsTakeOnly<6>},
    {"setcachedevice2", PsTakeOnly<10>},
    {"setcachelimit", SetCacheLimit},
    {"setcacheparams", PsTakeOnly<4>},
    {"setfont", PsTakeOnly<1>},
    {"show", PsTakeOnly<1>},
    {"stringwidth", StringWidth},
    {"widthshow", PsTakeOnly<4>},
    {"xshow", PsTakeOnly<2>},
    {"xyshow", PsTakeOnly<2>},
    {"yshow", PsTakeOnly<2>},
};

}  // namespace

PsObject PsMakeFont(CRV_PostscriptVM& vm, PsObject name) {
    const auto put_array = [&](PsDictionary& font, std::string_view key,
                               std::initializer_list<double> values) {
        std::vector<PsObject> elements;
        for (const double value : values) elements.push_back(PsObject::Real(value));
        font.Put(vm.names.Get(key), PsObject(vm.heap.Make<PsArray>(std::move(elements))));
    };
    PsHeld<PsDictionary> font(vm.heap.Make<PsDictionary>());
    font->Put(vm.names.Get("FontType"), PsObject::Integer(1));
    font->Put(vm.names.Get("FontName"), std::move(name));
    put_array(*font, "FontMatrix", {0.001, 0, 0, 0.001, 0, 0});
    put_array(*font, "FontBBox", {0, 0, 1000, 1000});
    PsEncoding(vm);
    font->Put(vm.names.Get("Encoding"), vm.operands.Pop());
    return font.Object();
}

bool PsFindFont(CRV_PostscriptVM& vm) {
    PsObject name;
    if (!vm.Take(name)) return false;
    const PsObject* const defined = vm.dictionaries.fonts->Find(vm.names.Key(name));
    vm.Push(defined ? PsObject(*defined) : PsMakeFont(vm, std::move(name)));
    return true;
}

bool PsEncoding(CRV_PostscriptVM& vm) {
    constexpr std::size_t kCharacters = 256;
    vm.PushArray(std::vector<PsObject>(kCharacters, PsObject::Name(vm.names.Get(".notdef"))));
    return true;
}

std::span<const PsOperator> PsFontOperators() {
    return kOperators;
}
