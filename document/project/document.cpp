#include "document/project/document.h"

#include <algorithm>
#include <utility>

#include "document/object/object_defaults.h"
#include "document/page/page.h"
#include "document/project/cutter_link.h"

namespace {

constexpr double kThousandths = 1000.0;
constexpr int kLargestMat = 72000;
constexpr int kSmallestMaterial = 1000;

SizeInches Oriented(const CRV_VexoDocument& document, SizeInches size) {
    if (document.orientation == MatOrientation::Vertical) std::swap(size.width, size.height);
    return size;
}

auto FindPage(CRV_VexoDocument& document, const CRV_VexoPage* page) {
    return std::ranges::find(document.pages, page, &std::unique_ptr<CRV_VexoPage>::get);
}

}  // namespace

CRV_VexoDocument::CRV_VexoDocument()
    : text_style(MakeDocumentTextStyle()), second_text_style(MakeDocumentTextStyle()) {
    DocumentReset(*this);
}

CRV_VexoDocument::~CRV_VexoDocument() = default;

void DocumentReset(CRV_VexoDocument& document) {
    if (document.text_style) document.text_style->Reset();
    if (document.second_text_style) document.second_text_style->Reset();
    document.mat_size_preset = MatSizePreset::Size12x12;
    document.mat_width = document.mat_height = 12000;
    document.orientation = MatOrientation::Vertical;
    document.material_x = document.material_y = 0;
    document.material_width = document.material_height = 12000;
    document.units = MatUnits::Inches;
    document.tool = ToolType::Arrow;
    DocumentUpdateCutArea(document);
    DocumentStartPagesAnew(document);
}

void DocumentStartPagesAnew(CRV_VexoDocument& document) {
    document.next_page = {};
    document.appearance.text_is_drawn = false;  // the next project may be one for the blade
    DocumentClearPages(document);
}

// ---- mat, material and view

bool DocumentSetZoom(CRV_VexoDocument& document, double zoom) {
    if (!(zoom > 0.01 && zoom < 100)) return false;
    document.zoom = zoom;
    return true;
}

bool DocumentSetMaterialSize(CRV_VexoDocument& document, int width, int height) {
    if (width < kSmallestMaterial || width > document.mat_width) return false;
    if (height < kSmallestMaterial || height > document.mat_height) return false;
    document.material_width = width;
    document.material_height = height;
    return true;
}

bool DocumentSetMatSize(CRV_VexoDocument& document, int width, int height) {
    if (width < 1 || width > kLargestMat || height < 1 || height > kLargestMat) return false;
    document.mat_width = width;
    document.mat_height = height;
    DocumentUpdateCutArea(document);
    document.material_width = width;
    document.material_height = height;
    return true;
}

void DocumentUpdateCutArea(CRV_VexoDocument& document) {
    const CutterLink::Margins margins = GetCutterLink().GetMargins();
    const SizeInches mat = DocumentGetMatSize(document);
    document.cut_area = {margins.left, margins.top, mat.width - margins.right,
                         mat.height - margins.bottom};
}

SizeInches DocumentGetMaterialSize(const CRV_VexoDocument& document) {
    return {document.material_width / kThousandths, document.material_height / kThousandths};
}

SizeInches DocumentGetMaterialSizeOriented(const CRV_VexoDocument& document) {
    return Oriented(document, DocumentGetMaterialSize(document));
}

CRV_Bounds DocumentGetMaterialPlace(const CRV_VexoDocument& document) {
    const SizeInches material = DocumentGetMaterialSizeOriented(document);
    const bool upright = document.orientation == MatOrientation::Vertical;
    const double top = upright ? 0 : DocumentGetMatExtent(document).height - material.height;
    return {0, top, material.width, top + material.height};
}

SizeInches DocumentGetMatExtent(const CRV_VexoDocument& document) {
    return {document.mat_width / kThousandths, document.mat_height / kThousandths};
}

SizeInches DocumentGetMatSize(const CRV_VexoDocument& document) {
    return DocumentGetMatExtent(document);
}

CutArea DocumentGetCutAreaOriented(const CRV_VexoDocument& document) {
    const CutArea& area = document.cut_area;
    if (document.orientation != MatOrientation::Vertical) return area;
    return {area.top, area.left, area.bottom, area.right};
}

SizeInches DocumentGetMatSizeOriented(const CRV_VexoDocument& document) {
    return Oriented(document, DocumentGetMatExtent(document));
}

SizeInches DocumentGetMatHalfSize(const CRV_VexoDocument& document) {
    const SizeInches mat = DocumentGetMatExtent(document);
    return {mat.width / 2, mat.height / 2};
}

// ---- pages

int DocumentCurrentPageIndex(const CRV_VexoDocument& document) {
    const auto current = std::ranges::find(document.pages, document.current_page,
                                           &std::unique_ptr<CRV_VexoPage>::get);
    return current == document.pages.end() ? 0 : static_cast<int>(current - document.pages.begin());
}

CRV_VexoPage* DocumentPageAt(const CRV_VexoDocument& document, int index) {
    if (index < 0 || index >= static_cast<int>(document.pages.size())) return nullptr;
    return document.pages[static_cast<std::size_t>(index)].get();
}

std::string PageDefaultName(const CRV_VexoDocument& document) {
    return "Page " + std::to_string(document.next_page.number);
}

std::uint32_t PageDefaultColor(const CRV_VexoDocument& document) {
    return CRV_VexoPageColorTable[static_cast<std::size_t>(document.next_page.color)];
}

void DocumentStartPage(CRV_VexoDocument& document, CRV_VexoPage& page) {
    page.name = PageDefaultName(document);
    page.color = PageDefaultColor(document);
    page.text_insertion_point = {document.cut_area.left, document.cut_area.top};
    ++document.next_page.number;
    document.next_page.color =
        (document.next_page.color + 1) % static_cast<int>(CRV_VexoPageColorTable.size());
}

CRV_VexoPage& DocumentAppendPage(CRV_VexoDocument& document, std::unique_ptr<CRV_VexoPage> page) {
    if (page->name.empty()) DocumentStartPage(document, *page);
    document.current_page = document.pages.emplace_back(std::move(page)).get();
    CountDocumentEdit();
    return *document.current_page;
}

bool DocumentReplacePage(CRV_VexoDocument& document, std::unique_ptr<CRV_VexoPage> page, int id) {
    const auto old = std::ranges::find(document.pages, id, &CRV_VexoPage::id);
    if (old == document.pages.end()) return false;
    if (document.current_page == old->get()) document.current_page = page.get();
    *old = std::move(page);
    return true;
}

bool DocumentDeletePage(CRV_VexoDocument& document, CRV_VexoPage* page) {
    const auto found = FindPage(document, page);
    if (found == document.pages.end()) return false;
    if (document.pages.size() > 1) {
        const auto after = document.pages.erase(found);
        const auto neighbour = after == document.pages.begin() ? after : after - 1;
        document.current_page = neighbour->get();
        CountDocumentEdit();
        return true;
    }
    DocumentClearPages(document);
    document.next_page = {};
    CRV_VexoPage& empty = DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    PageInsertLayer(empty, std::make_unique<CRV_VexoLayer>(empty, false));
    return true;
}

void DocumentClearPages(CRV_VexoDocument& document) {
    document.current_page = nullptr;
    document.pages.clear();
}

void DocumentCollectFonts(const CRV_VexoDocument& document, std::vector<const CRV_VexoFont*>& out) {
    for (const auto& page : document.pages) PageCollectFonts(*page, out);
}

void DocumentMovePage(CRV_VexoDocument& document, int from, int to) {
    const int count = static_cast<int>(document.pages.size());
    from = std::max(from, 0);
    to = std::clamp(to, 0, count);
    if (from == to || from >= count) return;
    const auto first = document.pages.begin();
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to);
    else
        std::rotate(first + to, first + from, first + from + 1);
    CountDocumentEdit();
}
