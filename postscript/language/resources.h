#pragma once

#include <functional>
#include <map>
#include <string>

#include "postscript/language/dictionary_stack.h"

// What programs keep by category and name: procedures, encodings, patterns.
using PsResources = std::map<std::string, PsHeld<PsDictionary>, std::less<>>;

[[nodiscard]] PsResources PsMakeResources(PsHeap& heap, PsNames& names,
                                          const PsDictStack& dictionaries);
