#include "postscript/operators/pictures.h"

#include <algorithm>

#include "postscript/program_data.h"

namespace {

struct Size {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t bits = 1;
    std::int32_t parts = 1;

    [[nodiscard]] std::uint64_t Bytes() const {
        const auto count = [](std::int32_t value, std::int32_t most) {
            return static_cast<std::uint64_t>(std::clamp(value, 0, most));
        };
        constexpr std::int32_t kMostPixels = 1 << 24;
        const std::uint64_t row = count(width, kMostPixels) * count(bits, 16) * count(parts, 64);
        return (row + 7) / 8 * count(height, kMostPixels);
    }
};

class Entries {
public:
    Entries(CRV_PostscriptVM& vm, const PsDictionary& dictionary)
        : vm_(vm), dictionary_(dictionary) {}

    [[nodiscard]] PsObject operator[](std::string_view key) const {
        const PsObject* const value = dictionary_.Find(vm_.names.Get(key));
        return value ? *value : PsObject();
    }

private:
    CRV_PostscriptVM& vm_;
    const PsDictionary& dictionary_;
};

bool PassDictionary(CRV_PostscriptVM& vm, const PsDictionary& dictionary, bool is_mask) {
    const Entries entries(vm, dictionary);
    Size size{entries["Width"].ToInteger(), entries["Height"].ToInteger()};
    if (!is_mask) size.bits = entries["BitsPerComponent"].ToInteger();
    if (const PsHeld<PsArray> decode(entries["Decode"]); decode && !is_mask) {
        size.parts = static_cast<std::int32_t>(decode->Size() / 2);
    }
    std::vector<PsObject> sources{entries["DataSource"]};
    // One source for each part of the colour.
    if (const PsHeld<PsArray> many(sources[0]); many && !many->executable) {
        sources.clear();
        for (std::size_t i = 0; i < std::min<std::size_t>(many->Size(), 64); ++i) {
            sources.push_back((*many)[i]);
        }
        size.parts = 1;
    }
    return PsSkipPicture(vm, sources, size.Bytes());
}

bool PassPicture(CRV_PostscriptVM& vm, bool is_mask) {
    vm.lacks_pictures = true;
    PsObject source;
    if (!vm.Take(source)) return false;
    if (const PsDictionary* const dictionary = source.As<PsDictionary>()) {
        // A picture together with what it is cut out by.
        const Entries entries(vm, *dictionary);
        const PsHeld<PsDictionary> data(entries["DataDict"]), mask(entries["MaskDict"]);
        if (!data) return PassDictionary(vm, *dictionary, is_mask);
        return PassDictionary(vm, *data, false) && (!mask || PassDictionary(vm, *mask, true));
    }
    PsObject matrix, bits, height, width;
    if (!vm.Take(matrix, bits, height, width)) return false;
    const Size size{width.ToInteger(), height.ToInteger(), is_mask ? 1 : bits.ToInteger()};
    return PsSkipPicture(vm, {source}, size.Bytes());
}

}  // namespace

bool PsPassImage(CRV_PostscriptVM& vm) {
    return PassPicture(vm, false);
}
bool PsPassMask(CRV_PostscriptVM& vm) {
    return PassPicture(vm, true);
}

bool PsPassColorImage(CRV_PostscriptVM& vm) {
    vm.lacks_pictures = true;
    std::int32_t parts = 0;
    bool many_sources = false;
    if (!vm.Take(parts, many_sources)) return false;
    std::vector<PsObject> sources(many_sources ? static_cast<std::size_t>(std::clamp(parts, 1, 4))
                                               : 1);
    for (std::size_t i = sources.size(); i-- > 0;) {
        if (!vm.Take(sources[i])) return false;
    }
    PsObject matrix;
    Size size;
    if (!vm.Take(matrix, size.bits, size.height, size.width)) return false;
    size.parts = many_sources ? 1 : parts;
    return PsSkipPicture(vm, sources, size.Bytes());
}
