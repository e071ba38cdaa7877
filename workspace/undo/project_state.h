#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/page/page_state.h"
#include "document/project/document.h"

// All pages, or one of them, at some moment.
struct ProjectState {
    bool whole = false;
    int current_page = 0;  // its id
    NextPage next_page;
    std::vector<std::shared_ptr<const PageState>> pages;
};

// Of the current page when not `whole`. New texts go to files whose names begin with the path. None
// without a page, and when that fails.
[[nodiscard]] std::shared_ptr<const ProjectState> ProjectKeepState(CRV_VexoDocument& document,
                                                                   const std::string& path,
                                                                   bool whole);

// The state with its pages as they are now: what is hidden or locked changes without a step.
[[nodiscard]] std::shared_ptr<const ProjectState> ProjectRenewState(
    CRV_VexoDocument& document, std::shared_ptr<const ProjectState> state, const std::string& path);

// Brings the pages back to the state, and gives the layers that were read for it; none, and the
// project as before, when one can't be read.
[[nodiscard]] std::optional<ExchangedLayers> ProjectGoToState(CRV_VexoDocument& document,
                                                              const ProjectState& state);
