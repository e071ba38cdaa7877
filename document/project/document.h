#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "document/object/appearance_holder.h"
#include "document/object/object_defaults.h"
#include "document/project/document_links.h"
#include "document/project/project_xml_context.h"

class CRV_VexoFont;
class CRV_VexoPage;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;

enum class MatSizePreset { Size12x6 = 0, Size12x12 = 1, Size24x12 = 2 };
enum class MatOrientation { Horizontal = 0, Vertical = 1 };
enum class MatUnits { Inches = 0, Millimetres = 1, Centimetres = 2 };
enum class ToolType {
    Arrow,
    ArrowNode,
    Text,
    TextVertical,
    TextPath,
    TextCircle,
    Zoom,
    ZoomOut,
    Hand,
    DrawBezier,
};

// What the user tells about a project.
struct CRV_VexoProjectNotes {
    std::string title, author, email, website, notes;
    std::uint32_t id = 0;

    bool operator==(const CRV_VexoProjectNotes&) const = default;
};

// The part of the mat that the current cutter reaches (inches).
struct CutArea {
    double left = 0, top = 0, right = 0, bottom = 0;
};

// What the next page of a document starts with.
struct NextPage {
    int number = 1;  // in its name
    int color = 0;   // in the table of page colours
};

// The project in memory: its pages, the mat with the material on it, and how it is looked at.
class CRV_VexoDocument {
public:
    CRV_VexoDocument();
    ~CRV_VexoDocument();
    CRV_VexoDocument(const CRV_VexoDocument&) = delete;
    CRV_VexoDocument& operator=(const CRV_VexoDocument&) = delete;

    std::vector<std::unique_ptr<CRV_VexoPage>> pages;
    CRV_VexoPage* current_page = nullptr;
    NextPage next_page;

    MatSizePreset mat_size_preset = MatSizePreset::Size12x12;
    // Mat and material are kept in thousandths of an inch.
    int mat_width = 12000, mat_height = 12000;
    int material_x = 0, material_y = 0, material_width = 12000, material_height = 12000;
    CutArea cut_area;
    MatOrientation orientation = MatOrientation::Vertical;
    MatUnits units = MatUnits::Inches;
    ToolType tool = ToolType::Arrow;
    double zoom = 1.0;
    double text_size = 1.0;  // of new text, in inches
    // None in a program without fonts.
    std::unique_ptr<DocumentTextStyle> text_style, second_text_style;
    AppearanceHolder appearance;

    CRV_VexoProjectNotes notes;
    // Added to the names of pages that come from another project.
    std::string page_name_suffix;
};

struct SizeInches {
    double width, height;
};

// An empty project on a 12 x 12 inch mat, without any page.
void DocumentReset(CRV_VexoDocument& document);
// All pages go, and the names and colours of new ones start again.
void DocumentStartPagesAnew(CRV_VexoDocument& document);

// The setters refuse sizes and factors that no mat or view can have.
bool DocumentSetZoom(CRV_VexoDocument& document, double zoom);
bool DocumentSetMaterialSize(CRV_VexoDocument& document, int width, int height);
bool DocumentSetMatSize(CRV_VexoDocument& document, int width, int height);
void DocumentUpdateCutArea(CRV_VexoDocument& document);

[[nodiscard]] SizeInches DocumentGetMaterialSize(const CRV_VexoDocument& document);
[[nodiscard]] SizeInches DocumentGetMaterialSizeOriented(const CRV_VexoDocument& document);
// What the machine reaches of the mat as it lies now.
[[nodiscard]] CutArea DocumentGetCutAreaOriented(const CRV_VexoDocument& document);
// On the mat as it lies (inches): a smaller sheet lies in the top left corner of an upright mat, in
// the bottom left one of a lying mat.
[[nodiscard]] CRV_Bounds DocumentGetMaterialPlace(const CRV_VexoDocument& document);
[[nodiscard]] SizeInches DocumentGetMatExtent(const CRV_VexoDocument& document);
[[nodiscard]] SizeInches DocumentGetMatSize(const CRV_VexoDocument& document);
[[nodiscard]] SizeInches DocumentGetMatSizeOriented(const CRV_VexoDocument& document);
[[nodiscard]] SizeInches DocumentGetMatHalfSize(const CRV_VexoDocument& document);

[[nodiscard]] int DocumentCurrentPageIndex(const CRV_VexoDocument& document);
[[nodiscard]] CRV_VexoPage* DocumentPageAt(const CRV_VexoDocument& document, int index);
[[nodiscard]] std::string PageDefaultName(const CRV_VexoDocument& document);
[[nodiscard]] std::uint32_t PageDefaultColor(const CRV_VexoDocument& document);
// Gives the page the next name and colour; texts on it start in the corner of the cut area.
void DocumentStartPage(CRV_VexoDocument& document, CRV_VexoPage& page);
// A page without a name is started.
CRV_VexoPage& DocumentAppendPage(CRV_VexoDocument& document, std::unique_ptr<CRV_VexoPage> page);
// Puts the page in the place of the one with this id; without such a page the new one is dropped.
bool DocumentReplacePage(CRV_VexoDocument& document, std::unique_ptr<CRV_VexoPage> page, int id);
bool DocumentDeletePage(CRV_VexoDocument& document, CRV_VexoPage* page);
void DocumentClearPages(CRV_VexoDocument& document);
// The fonts of all characters, page by page: what a font list takes over when a project is opened.
void DocumentCollectFonts(const CRV_VexoDocument& document, std::vector<const CRV_VexoFont*>& out);
// Puts the page before the one that stood at `to`; `to` may be the number of pages.
void DocumentMovePage(CRV_VexoDocument& document, int from, int to);

namespace DocumentXmlFlags {
enum : unsigned { Project = 0, UndoPage = 1, UndoAllPages = 3 };
}

// The project's body as a file holds it, for undo snapshots and project files.
// Gives what the snapshot must hold on to.
SideFileShares DocumentWriteXmlBody(const CRV_VexoDocument& document, CRV_XmlWriter& writer,
                                    unsigned flags);
// The same with pages that the caller writes.
void DocumentWriteXmlBody(const CRV_VexoDocument& document, CRV_XmlWriter& writer, unsigned flags,
                          const std::function<void(const CRV_VexoPage&)>& write_page);

// Readers of the current, the earlier and a foreign form of that body.
void ReadProjectXml(CRV_VexoProjectXmlContext& context, CRV_VexoDocument& document,
                    const CRV_XmlNodeHandle& element, unsigned mode);
void ReadProjectXmlV1(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element, bool merge);
void ReadForeignProjectXml(CRV_VexoDocument& document, const CRV_XmlNodeHandle& element,
                           bool merge);

void ProjectNotesWriteXml(const CRV_VexoProjectNotes& notes, CRV_XmlWriter& writer);
void ProjectNotesReadXml(CRV_VexoProjectNotes& notes, const CRV_XmlNodeHandle& element);
