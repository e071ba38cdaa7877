#include "workspace/undo/project_state.h"

#include <algorithm>
#include <utility>

#include "document/page/page.h"

std::shared_ptr<const ProjectState> ProjectKeepState(CRV_VexoDocument& document,
                                                     const std::string& path, bool whole) {
    if (!document.current_page) return nullptr;
    auto state = std::make_shared<ProjectState>();
    state->whole = whole;
    state->current_page = document.current_page->id;
    state->next_page = document.next_page;
    for (const auto& page : document.pages) {
        if (!whole && page.get() != document.current_page) continue;
        const std::string own = whole ? path + '_' + std::to_string(page->id) : path;
        state->pages.push_back(PageKeepState(*page, own));
        if (!state->pages.back()) return nullptr;
    }
    return state;
}

std::shared_ptr<const ProjectState> ProjectRenewState(CRV_VexoDocument& document,
                                                      std::shared_ptr<const ProjectState> state,
                                                      const std::string& path) {
    auto renewed = std::make_shared<ProjectState>(*state);
    for (auto& page : renewed->pages) {
        const auto open = std::ranges::find(document.pages, page->id, &CRV_VexoPage::id);
        const auto now = open == document.pages.end()
                             ? nullptr
                             : PageKeepState(**open, path + '_' + std::to_string(page->id));
        if (!now) return state;
        auto same = std::make_shared<PageState>(*page);
        same->layers = now->layers;
        page = std::move(same);
    }
    return renewed;
}

std::optional<ExchangedLayers> ProjectGoToState(CRV_VexoDocument& document,
                                                const ProjectState& state) {
    std::vector<std::unique_ptr<CRV_VexoPage>> made;
    std::vector<CRV_VexoPage*> pages;
    std::vector<PageRestoring> restoring;
    const auto read_all = [&] {
        for (const auto& page : state.pages) {
            const auto open = std::ranges::find(document.pages, page->id, &CRV_VexoPage::id);
            if (open == document.pages.end()) {
                if (!state.whole) return false;
                made.push_back(std::make_unique<CRV_VexoPage>());
                made.back()->id = page->id;
                made.back()->text_insertion_point = {document.cut_area.left, document.cut_area.top};
            }
            pages.push_back(open == document.pages.end() ? made.back().get() : open->get());
            if (!restoring.emplace_back(*pages.back(), *page).Read()) return false;
        }
        return true;
    };
    if (!read_all()) return std::nullopt;

    ExchangedLayers layers;
    for (PageRestoring& page : restoring)
        std::ranges::copy(page.Finish(), std::back_inserter(layers));
    document.next_page = state.next_page;
    if (state.whole) {
        // Pages that the state lacks go, the others take its order.
        std::ranges::move(document.pages, std::back_inserter(made));
        document.pages.clear();
        for (const CRV_VexoPage* const page : pages)
            document.pages.push_back(
                std::move(*std::ranges::find(made, page, &std::unique_ptr<CRV_VexoPage>::get)));
    }
    document.current_page =
        std::ranges::find(document.pages, state.current_page, &CRV_VexoPage::id)->get();
    return layers;
}
