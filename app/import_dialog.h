#pragma once

#include <string>

#include "toolkit/windows/window_ref.h"
#include "workspace/importing/importers.h"

// Lets the user choose a project or a file that one of the importers reads, with a preview. False
// when cancelled.
[[nodiscard]] bool ChooseFileToImport(WindowRef owner, const ImporterTable& importers,
                                      std::string& path);
