#pragma once

#include <span>

#include "cutter/cutter_list.h"

// All that the program knows, also those that it can't cut with yet.
[[nodiscard]] std::span<const CutterBrand* const> GetCutterBrands();

// Puts one cutter of each brand that the program can cut with into the list.
void RegisterAllCutters(CRV_VexoCutterManager& list);

// At start-up, before the preferences are read: the catalogue, the user's list, still empty, and
// what the design asks of the current cutter.
void CreateCutterLists();
