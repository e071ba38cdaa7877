#include "cutter/cutter.h"

using enum ConnectionKind;

namespace {

constexpr int kQe60 = 2;

}  // namespace

extern const CutterBrand kVinylExpressBrand{
    .displayName = "Vinyl Express",
    .keyPrefix = "vinylexpress",
    .company = "Vinyl Express",
    .typeNumber = 20,
    .models = {{.name = "Q75", .storedWord = "q75", .projectName = ""},
               {"R31", "r31"},
               {"QE60", "qe60"}},
    .presets = {{"VinylExpress", "Cut_VinylExpress.xml"}},
    .connection = {.searches = {{kQe60, {{Printer, 0x0B4D, 0x1112}, {Printer, 0x0B4D, 0x1113}}},
                                {kAnyModel, WithBridges({{ChosenPort}}, 0x7447, 0x5419)}},
                   .comLine = {9600, true}},
};
