/*
 * Makes the resources that a run starts with: a dictionary for each category, with a procedure for
 * every method and two keys that describe it. The operators come out of systemdict, so the
 * dictionary stack has to be built first.
 */
#include "postscript/language/resources.h"

namespace {

constexpr std::string_view kCategories[] = {
    "Category",     "Font",        "CIDFont",      "CMap",
    "FontSet",      "Encoding",    "Form",         "Pattern",
    "ProcSet",      "ColorSpace",  "Halftone",     "ColorRendering",
    "IdiomSet",     "InkParams",   "TrapParams",   "OutputDevice",
    "Localization", "PDL",         "HWOptions",    "Filter",
    "IODevice",     "Emulator",    "FMapType",     "ColorSpaceFamily",
    "FontType",     "FormType",    "HalftoneType", "ColorRenderingType",
    "ImageType",    "PatternType", "FunctionType", "ShadingType",
    "TrappingType",
};

// How a category says that its resources are handled: by an operator.
struct Method {
    std::string_view key;
    // Empty for a method that does nothing: its procedure has no elements.
    std::string_view operator_name;
};
constexpr Method kMethods[] = {
    {"DefineResource", "defineresource"}, {"UndefineResource", "undefineresource"},
    {"FindResource", "findresource"},     {"ResourceStatus", "resourcestatus"},
    {"ResourceForAll", "resourceforall"}, {"ResourceFileName", ""},
};

}  // namespace

PsResources PsMakeResources(PsHeap& heap, PsNames& names, const PsDictStack& dictionaries) {
    const auto make_category = [&] {
        PsHeld<PsDictionary> category(heap.Make<PsDictionary>());
        // `Put` passes this time to the saves, so it is set before the first entry.
        category->SetLasting();
        for (const Method& method : kMethods) {
            std::vector<PsObject> body;
            if (!method.operator_name.empty()) {
                // The operator itself, not its name, so a later definition of that name changes
                // nothing here. `Find` gives null for an unknown name: what `kMethods` lists must
                // be in systemdict.
                body.push_back(*dictionaries.system->Find(names.Get(method.operator_name)));
            }
            PsArray& procedure = heap.Make<PsArray>(std::move(body));
            // Both flags belong to the shared array, so the object made from it below has them
            // too.
            procedure.executable = procedure.ends_at_failure = true;
            category->Put(names.Get(method.key), PsObject(procedure));
        }
        for (const char* const key : {"Category", "InstanceType"}) {
            category->Put(names.Get(key), PsObject::Name(names.Get(key)));
        }
        return category;
    };
    PsResources resources;
    // A new dictionary each time, so that a change to one category doesn't show in the others.
    for (const std::string_view name : kCategories) resources.emplace(name, make_category());
    // Relies on "Category" being in `kCategories`. Generic becomes an entry of that category, not
    // a category of the map.
    resources.find("Category")->second->Put(names.Get("Generic"), make_category().Object());
    return resources;
}
