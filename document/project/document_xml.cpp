/*
 * Turns a document into a "vexo2_data" element and back. Writing goes through one function that
 * lays out mat, view and tool and hands the pages to a callback; the flags decide whether all
 * pages go out or just the current one. Reading a whole project resets the document and sets the
 * mat before the pages, while undo and merge work on the document as it stands. The mode also
 * decides how a page enters: merged pages get new ids, undo pages replace the page with the same
 * id, others are appended.
 */
#include <algorithm>
#include <array>
#include <string_view>

#include "document/page/page.h"
#include "document/page/page_xml.h"
#include "document/project/cutter_link.h"
#include "document/project/document.h"
#include "document/project/xml_words.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"

namespace {

using namespace std::string_view_literals;

// The words stand in the order of the enum values, here and in the two tables below, so an enum
// and its table must change together.
constexpr std::array kOrientations{"horizontal"sv, "vertical"sv};
constexpr std::array kUnits{"in"sv, "mm"sv, "cm"sv};
constexpr std::array kTools{"arrow"sv,     "arrow_node"sv,  "text"sv, "text_vert"sv,
                            "text_path"sv, "text_circle"sv, "zoom"sv, "zoom_out"sv,
                            "hand"sv,      "draw_bezier"sv};

struct MatPreset {
    std::string_view word;
    int width, height;
};
// The row number is the MatSizePreset value, both for writing and for reading: "24x12" is found at
// position 2, which is Size24x12. Sizes are in thousandths of an inch.
constexpr std::array kMatPresets{MatPreset{"12x6", 12000, 6000}, MatPreset{"12x12", 12000, 12000},
                                 MatPreset{"24x12", 24000, 12000}};

// Sets just the preset and leaves it to the caller to apply the size. A word outside the table
// gives null and leaves the preset as it was.
const MatPreset* ReadMatPreset(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element) {
    const std::string_view word = XmlNodeGetValue(XmlAttributesFind(element, "mat_size"));
    const auto found = std::ranges::find(kMatPresets, word, &MatPreset::word);
    if (found == kMatPresets.end()) return nullptr;
    document.mat_size_preset = static_cast<MatSizePreset>(found - kMatPresets.begin());
    return &*found;
}

// Thousandths of an inch, or in older files inches.
void ReadLength(const CRV_XmlNodeHandle& element, std::string_view name,
                std::string_view older_name, int& length) {
    // The newer attribute wins; if neither can be read, the length keeps the value that the caller
    // put in.
    if (XmlReadAttribute(element, name, length)) return;
    double inches = 0;
    if (!XmlReadAttribute(element, older_name, inches)) return;
    // The clamp comes before the cast because a double beyond the range of int has no defined
    // conversion. 8.5 inches become 8500, and 5000 inches end at 1000000.
    length = static_cast<int>(std::clamp(inches * 1000.0, -1e6, 1e6));
}

// Material that can't lie on any mat is a damaged value and changes nothing.
void ReadMaterial(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element) {
    // Each value is judged alone and copied only when in range: an x of 0 is taken, a width of 0
    // is not, and a width of 80000 leaves the old width while the other three are still read.
    const auto read = [&](std::string_view name, int lowest, int& value) {
        int given = value;
        if (XmlReadAttribute(element, name, given) && given >= lowest && given <= 72000)
            value = given;
    };
    read("material_xu", 0, document.material_x);
    read("material_yu", 0, document.material_y);
    read("material_wu", 1, document.material_width);
    read("material_hu", 1, document.material_height);
}

void ReadOrientationAndUnits(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element) {
    XmlReadWord(element, "mat_orientation", kOrientations, document.orientation);
    XmlReadWord(element, "mat_units", kUnits, document.units);
    DocumentUpdateCutArea(document);
}

void ReadMat(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element) {
    int width = document.mat_width;
    int height = document.mat_height;
    if (const MatPreset* const preset = ReadMatPreset(document, element)) {
        width = preset->width;
        height = preset->height;
        // Set here already, so that the preset's size remains if the setter refuses the explicit
        // lengths read below.
        DocumentSetMatSize(document, width, height);
    }
    ReadLength(element, "mat_wu", "mat_w", width);
    ReadLength(element, "mat_hu", "mat_h", height);
    DocumentSetMatSize(document, width, height);
    ReadMaterial(document, element);
    ReadOrientationAndUnits(document, element);
}

// The page to be replaced is left out because its new version carries the same ids, which would
// otherwise count as taken.
DocumentIds IdsOfOtherPages(const CRV_VexoDocument& document, int except_page) {
    DocumentIds ids;
    for (const auto& page : document.pages)
        if (page->id != except_page) PageCollectIds(*page, ids);
    return ids;
}

// One "pages" element being read into a document.
class PagesReader {
public:
    PagesReader(CRV_VexoProjectXmlContext& context, CRV_VexoDocument& document, unsigned mode)
        : context_(context), document_(document), mode_(mode) {}

    void Read(const CRV_XmlNodeHandle& element) {
        int current = XmlNodeGetInt(XmlAttributesFind(element, "current"));
        for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element)) {
            if (XmlNodeGetName(child) != "page") continue;
            // Each page is read with a context of its own that borrows mode, folder and pictures.
            // Its content ids join the caller's only after the page was placed, so a page that
            // can't be read adds none.
            CRV_VexoProjectXmlContext page_context;
            page_context.mode = context_.mode;
            page_context.side_file_folder = context_.side_file_folder;
            page_context.pictures = context_.pictures;
            auto page = std::make_unique<CRV_VexoPage>();
            // The default name and colour are given before the reading, so they can't overwrite
            // what the file says.
            DocumentStartPage(document_, *page);
            if (!PageReadXml(*page, child, page_context)) continue;
            Place(std::move(page));
            // A merge shows what came in last: two pages added to a document of three end with
            // index 4, whatever the file's own "current" says.
            if (mode_ & ProjectXmlReadMode::Merge)
                current = static_cast<int>(document_.pages.size()) - 1;
            context_.content_ids.insert(context_.content_ids.end(),
                                        page_context.content_ids.begin(),
                                        page_context.content_ids.end());
        }
        // An index without a page leaves the current page unchanged.
        if (CRV_VexoPage* const page = DocumentPageAt(document_, current))
            document_.current_page = page;
    }

private:
    void Place(std::unique_ptr<CRV_VexoPage> page) {
        if (mode_ & ProjectXmlReadMode::Merge) {
            Merge(std::move(page));
        } else if (mode_ == ProjectXmlReadMode::Undo) {
            // The page keeps its ids, by which later undo steps find it.
            const int id = page->id;
            DocumentIds others = IdsOfOtherPages(document_, id);
            PageMakeIdsUnique(*page, others);
            PageUpdateGeometry(*page);
            DocumentReplacePage(document_, std::move(page), id);
        } else {
            // ids_ serves all pages that this reader places, so clashes between pages of one file
            // are found. It can start empty because ReadProjectXml has reset the document in this
            // mode.
            PageMakeIdsUnique(*page, ids_);
            PageUpdateGeometry(*page);
            DocumentAppendPage(document_, std::move(page));
        }
    }

    void Merge(std::unique_ptr<CRV_VexoPage> page) {
        // The ids are renewed, not just compared with those present, so the same project can be
        // merged more than once.
        PageRenewIds(*page);
        PageSetName(*page, page->name + document_.page_name_suffix);
        PageUpdateGeometry(*page);
        // A lone page without layers gives way to the first merged page. If that one has layers,
        // the next is appended, so merging two such pages leaves two and not three.
        const bool only_an_empty_page =
            document_.pages.size() == 1 && document_.pages.front()->layers.empty();
        if (only_an_empty_page)
            DocumentReplacePage(document_, std::move(page), document_.pages.front()->id);
        else
            DocumentAppendPage(document_, std::move(page));
    }

    CRV_VexoProjectXmlContext& context_;
    CRV_VexoDocument& document_;
    unsigned mode_;
    DocumentIds ids_;
};

// The flags are compared as whole values, not bit by bit: UndoAllPages is 3 and contains the bit
// of UndoPage, so a bit test would cut it down to the current page. Project files get mode 0.
unsigned WriteModeOf(unsigned flags) {
    using namespace ProjectXmlWriteMode;
    switch (flags) {
        case DocumentXmlFlags::UndoPage:
            return Undo | Snapshot | CurrentPage;
        case DocumentXmlFlags::UndoAllPages:
            return Undo | Snapshot;
        default:
            return 0;
    }
}

}  // namespace

// ---- writing

void DocumentWriteXmlBody(const CRV_VexoDocument& document, CRV_XmlWriter& writer, unsigned flags,
                          const std::function<void(const CRV_VexoPage&)>& write_page) {
    const unsigned mode = WriteModeOf(flags);
    const bool current_only = mode & ProjectXmlWriteMode::CurrentPage;
    if (mode & ProjectXmlWriteMode::Undo) {
        // A snapshot begins with an element of its own, ahead of the project's. "page_index" is
        // the number for the name of the next page, while "page" is the id of the current one.
        writer.WriteText("<vexo_undo").WriteAttribute("page_index", document.next_page.number);
        if (current_only && document.current_page)
            writer.WriteAttribute("page", document.current_page->id);
        writer.WriteText(" />\n");
    }
    // The preset indexes the table directly, so a new MatSizePreset needs a row there. The exact
    // lengths go beside the word because ReadMat applies them after the preset's size.
    writer.WriteText("<vexo2_data")
        .WriteAttribute("mat_size",
                        kMatPresets[static_cast<std::size_t>(document.mat_size_preset)].word)
        .WriteAttribute("mat_wu", document.mat_width)
        .WriteAttribute("mat_hu", document.mat_height)
        .WriteAttribute("material_xu", document.material_x)
        .WriteAttribute("material_yu", document.material_y)
        .WriteAttribute("material_wu", document.material_width)
        .WriteAttribute("material_hu", document.material_height)
        .WriteAttribute("mat_orientation", WordOf(kOrientations, document.orientation))
        .WriteAttribute("mat_units", WordOf(kUnits, document.units))
        .WriteAttribute("mat_zoom", document.zoom);
    if (GetCutterLink().HasCutter()) {
        const CutterLink::Names names = GetCutterLink().GetNames();
        writer.WriteAttribute("cut_machine", names.company)
            .WriteAttribute("cut_model", names.model);
    }
    writer.WriteAttribute("tool_type", WordOf(kTools, document.tool)).WriteText(" >\n<pages ");
    // The index counts all pages of the document, even if only one is written. With the third of
    // four pages current, a one-page snapshot holds "2", which finds the right page again once it
    // is replaced in its old position.
    if (document.current_page)
        writer.WriteText("current=\"").WriteInt(DocumentCurrentPageIndex(document)).WriteText("\"");
    writer.WriteText(">\n");
    // Without a current page a one-page snapshot has an empty "pages" element, since no page
    // matches null.
    for (const auto& page : document.pages)
        if (!current_only || page.get() == document.current_page) write_page(*page);
    writer.WriteText("</pages>\n</vexo2_data>\n");
}

SideFileShares DocumentWriteXmlBody(const CRV_VexoDocument& document, CRV_XmlWriter& writer,
                                    unsigned flags) {
    CRV_VexoProjectXmlContext context;
    context.mode = WriteModeOf(flags);
    DocumentWriteXmlBody(document, writer, flags,
                         [&](const CRV_VexoPage& page) { PageWriteXml(page, writer, context); });
    // One context has gathered the side files of all pages. A plain return would copy a member of
    // a local, so the move is spelled out.
    return std::move(context.side_files);
}

void ProjectNotesWriteXml(const CRV_VexoProjectNotes& notes, CRV_XmlWriter& writer) {
    writer.WriteText("<project_notes")
        .WriteAttribute("title", notes.title)
        .WriteAttribute("author", notes.author)
        .WriteAttribute("email", notes.email)
        .WriteAttribute("website", notes.website)
        .WriteAttribute("notes", notes.notes)
        .WriteText(" />\n");
}

// ---- reading

void ProjectNotesReadXml(CRV_VexoProjectNotes& notes, const CRV_XmlNodeHandle& element) {
    // Cleared first, so that notes without an "id" attribute don't keep the number of those read
    // before.
    notes.id = 0;
    XmlReadAttribute(element, "title", notes.title);
    XmlReadAttribute(element, "author", notes.author);
    XmlReadAttribute(element, "email", notes.email);
    XmlReadAttribute(element, "website", notes.website);
    XmlReadAttribute(element, "notes", notes.notes);
    XmlReadAttribute(element, "id", notes.id);
}

void ReadProjectXml(CRV_VexoProjectXmlContext& context, CRV_VexoDocument& document,
                    const CRV_XmlNodeHandle& element, unsigned mode) {
    const bool merge = mode & ProjectXmlReadMode::Merge;
    // Undo and merge must keep the pages and the mat that are there, so neither resets the
    // document. Undo still takes over the tool below; a merge doesn't.
    if (!merge && mode != ProjectXmlReadMode::Undo) {
        DocumentReset(document);
        // The mat has to come before the pages, because DocumentStartPage places texts by the cut
        // area, which ReadMat brings up to date.
        ReadMat(document, element);
    }
    if (!merge) XmlReadWord(element, "tool_type", kTools, document.tool);
    PagesReader pages(context, document, mode);
    for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(element))
        if (XmlNodeGetName(child) == "pages") pages.Read(child);
    DocumentUpdateCutArea(document);
}

void ReadProjectXmlV1(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element, bool merge) {
    if (!merge) {
        DocumentReset(document);
        const MatPreset* const preset = ReadMatPreset(document, element);
        // A missing or unknown word gives the first row, a mat of 12000 by 6000.
        const MatPreset& mat = preset ? *preset : kMatPresets[0];
        DocumentSetMatSize(document, mat.width, mat.height);
        ReadOrientationAndUnits(document, element);
        XmlReadWord(element, "tool_type", kTools, document.tool);
        // A factor that the setter refuses leaves the zoom as the reset made it.
        DocumentSetZoom(document, XmlNodeGetDouble(XmlAttributesFind(element, "mat_zoom")));
    }
    // Shared by all "pages" elements, so ids are compared across the whole file and not within one
    // element.
    DocumentIds ids;
    for (const CRV_XmlNodeHandle& pages : XmlNodeGetChildren(element)) {
        if (XmlNodeGetName(pages) != "pages") continue;
        for (const CRV_XmlNodeHandle& child : XmlNodeGetChildren(pages)) {
            if (XmlNodeGetName(child) != "page") continue;
            auto page = std::make_unique<CRV_VexoPage>();
            DocumentStartPage(document, *page);
            if (!PageReadXmlV1(*page, child)) continue;
            if (merge) {
                PageRenewIds(*page);
                PageSetName(*page, page->name + document.page_name_suffix);
            } else {
                PageMakeIdsUnique(*page, ids);
            }
            // Merged pages are appended here even beside a lone empty page, which PagesReader
            // would replace.
            DocumentAppendPage(document, std::move(page));
        }
    }
    DocumentUpdateCutArea(document);
}
