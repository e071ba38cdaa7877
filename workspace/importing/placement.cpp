#include "workspace/importing/placement.h"

#include <algorithm>

#include "dialogs/choose_image.h"
#include "document/object/object.h"
#include "document/page/page.h"
#include "document/project/project_file.h"
#include "fileio/object_importer.h"
#include "foundation/curve.h"
#include "foundation/paths.h"
#include "foundation/string_buffer.h"
#include "objects/pictures/image_object.h"
#include "platform/system/resources.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

CRV_Point FindInsertionPlace(const CRV_VexoWorkspaceUI& workspace, const CRV_VexoObject& object,
                             bool beside_others) {
    constexpr double kStep = 0.25, kNear = 0.01;  // inches
    const MatView& mat = workspace.mat_view;
    const double last_x = std::max(mat.GetMatWidth() - object.GetWidth(), 0.0);
    const double last_y = std::max(mat.GetMatHeight() - object.GetHeight(), 0.0);
    CRV_Point start = mat.GetInsertionPoint();
    start = {std::min(start.x, last_x), std::min(start.y, last_y)};
    if (!beside_others) return start;

    std::vector<CRV_VexoObject*> others;
    PageCollectObjects(*workspace.GetPage(), others);
    const auto is_free = [&](CRV_Point place) {
        return std::ranges::none_of(others, [&](const CRV_VexoObject* other) {
            return VectorLength(other->GetPosition() - place) < kNear;
        });
    };
    const auto step = [](double from, double way, double last) {
        return from + way >= 0 && from + way <= last ? from + way : from;
    };
    for (const CRV_Point way : {CRV_Point{kStep, kStep}, CRV_Point{-kStep, -kStep},
                                CRV_Point{kStep, -kStep}, CRV_Point{-kStep, kStep}}) {
        CRV_Point place, next = start;
        do {
            place = next;
            if (is_free(place)) return place;
            next = {step(place.x, way.x, last_x), step(place.y, way.y, last_y)};
        } while (next != place);
    }
    // It has no room on the mat.
    while (!is_free(start)) start = start + CRV_Point{kStep, kStep};
    return start;
}

// Where the object's corner comes to.
CRV_Point FindPlace(CRV_VexoWorkspaceUI& workspace, const CRV_VexoObject& object, unsigned flags,
                    CRV_Point point) {
    CRV_Bounds& row = workspace.placed_row;
    if (flags & PlaceFlags::AtOrigin) return {};
    if (flags & PlaceFlags::AtInsertionPoint)
        return FindInsertionPlace(workspace, object, flags & PlaceFlags::BesideOthers);
    if (flags & PlaceFlags::AtPoint) {
        row = {point.x, point.y, point.x + object.GetWidth(), point.y + object.GetHeight()};
        return point;
    }
    if (flags & PlaceFlags::BesideLast) {
        const CRV_Point beside{row.max_x, row.min_y};
        row.max_x += object.GetWidth();
        row.max_y = std::max(row.max_y, beside.y + object.GetHeight());
        return beside;
    }
    return object.GetPosition();
}

void Place(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object, unsigned flags) {
    CRV_VexoObject& placed = *object;
    const unsigned row_flags = (flags & PlaceFlags::AtBack ? PageAddAtBack : 0u) |
                               (flags & PlaceFlags::IntoFolder ? PageAddToFolder : 0u);
    const CRV_VexoLayer* const row = PageAddObject(page, std::move(object), row_flags);
    if (!row) return;
    if (flags & PlaceFlags::RowColors) {
        placed.SetFillColor(row->color);
        placed.SetStrokeColor(row->color);
    }
    LayerPaletteAdvance(page);
    SelectionClear(page.selection);
    SelectionAddMarked(page.selection, placed);
    PageMarkSelected(page);
}

// At the insertion point without a place.
bool PlaceFromFile(CRV_VexoWorkspaceUI& workspace, std::unique_ptr<CRV_VexoObject> object,
                   const CRV_Point* place) {
    const unsigned flags =
        place ? PlaceFlags::AtPoint : PlaceFlags::AtInsertionPoint | PlaceFlags::BesideOthers;
    return WorkspacePlaceObject(workspace, std::move(object), flags | PlaceFlags::IntoFolder,
                                place ? *place : CRV_Point{});
}

int CountLines(const CRV_VexoObject& object) {
    auto lines = static_cast<int>(object.sub_paths.size());
    for (const CRV_VexoObject* const child : object.children) lines += CountLines(*child);
    return lines;
}

struct NoteText {
    unsigned note;
    int text_id;
};
constexpr NoteText kNoteTexts[] = {
    {ImportNotes::FurtherPages, TextId::DrawingOfManyPages},
    {ImportNotes::NotWhole, TextId::DrawingNotWhole},
    {ImportNotes::NoPictures, TextId::DrawingWithoutPhotos},
    {ImportNotes::NoTexts, TextId::DrawingWithoutTexts},
    {ImportNotes::CrossingStrokes, TextId::DrawingNotJoined},
    {ImportNotes::ManyLines, TextId::DrawingOfManyLines},
    {ImportNotes::DashedLines, TextId::DrawingWithDashes},
};

void AddNotes(unsigned notes, int lines, int pages, std::string& text) {
    for (const NoteText& each : kNoteTexts) {
        if ((notes & each.note) == 0) continue;
        if (!text.empty()) text += "\n\n";
        text += FormatText(LoadString(each.text_id).c_str(),
                           each.note == ImportNotes::FurtherPages ? pages : lines);
    }
}

}  // namespace

bool WorkspacePlaceObject(CRV_VexoWorkspaceUI& workspace, std::unique_ptr<CRV_VexoObject> object,
                          unsigned flags, CRV_Point point) {
    if (!workspace.GetPage() || !object) return false;
    const auto place = [&](CRV_VexoPage& page) {
        const CRV_Point corner = FindPlace(workspace, *object, flags, point);
        object->SetPosition(corner.x, corner.y);
        Place(page, std::move(object), flags);
    };
    if (flags & PlaceFlags::InStep) {
        place(*workspace.GetPage());
    } else {
        WorkspaceCommandStep(workspace, "Add shape", place);
    }
    if (flags & PlaceFlags::NoRefresh) return true;
    if (flags & PlaceFlags::InStep) workspace.Refresh(WorkspacePart::Page);
    WorkspaceUpdateForSelection(workspace);
    return true;
}

bool WorkspacePlaceImageFile(CRV_VexoWorkspaceUI& workspace, const std::string& path,
                             const CRV_Point* place) {
    auto image = std::make_unique<CRV_VexoObjectImage>();
    bool loaded = false;
    {
        const WaitCursor wait;
        loaded = image->LoadFromFile(path);
    }
    if (!loaded) {
        ErrorBoxFromResources(workspace.window, TextId::Error, ImageFailureText(path));
        return false;
    }
    return PlaceFromFile(workspace, std::move(image), place);
}

bool WorkspaceImportFile(CRV_VexoWorkspaceUI& workspace, const std::string& path,
                         const CRV_Point* place) {
    if (!workspace.GetPage() || IsProjectFile(path)) return false;
    if (!CanImport(workspace.importers, path))
        return WorkspacePlaceImageFile(workspace, path, place);
    ImportedDrawing drawing;
    bool is_placed = false;
    int lines = 0;
    {
        const WaitCursor wait;
        drawing = ImportObject(workspace.importers, path);
        lines = drawing.object ? CountLines(*drawing.object) : 0;
        is_placed = PlaceFromFile(workspace, std::move(drawing.object), place);
        if (is_placed && drawing.notes == 0) return true;
    }
    std::string text;
    if (!is_placed) {
        text = LoadString(PathHasExtension(path, "png")             ? ImageFailureText(path)
                          : drawing.notes & ImportNotes::NoPictures ? TextId::DrawingOfPhotos
                                                                    : TextId::DrawingNotLoaded);
        // What this page lacks may stand on another one.
        drawing.notes &= ImportNotes::FurtherPages;
    }
    AddNotes(drawing.notes, lines, drawing.pages, text);
    // Several files can come at once.
    MessageBoxFromResources(workspace.window, is_placed ? MB_ICONEXCLAMATION : MB_ICONERROR,
                            is_placed ? TextId::Import : TextId::Error, TextId::ImportedFile,
                            text.c_str(), PathGetFileName(path).c_str());
    return is_placed;
}
