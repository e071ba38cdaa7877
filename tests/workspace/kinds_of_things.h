#pragma once

#include <memory>
#include <string_view>
#include <utility>

#include "document/outline/path_editing.h"
#include "document/page/page_commands.h"
#include "document/page/selection_style.h"
#include "document/page/selection_text.h"
#include "objects/pictures/image_object.h"
#include "objects/pictures/print_and_cut.h"
#include "objects/text/text.h"
#include "objects/text/text_style.h"
#include "raster/image.h"
#include "tests/workspace/open_workspace.h"

// The kinds of things that a user has on the mat, each two to three inches large.

// Draws as the user does: what is new is what is selected.
class ThingDrawer {
public:
    explicit ThingDrawer(CRV_VexoWorkspaceUI& workspace)
        : workspace_(workspace), there_before_(Page().layers.size()) {}

    [[nodiscard]] CRV_VexoPage& Page() const { return *workspace_.GetPage(); }
    [[nodiscard]] CRV_VexoSelection& Selection() const { return Page().selection; }

    CRV_VexoObject& Add(std::unique_ptr<CRV_VexoObject> object) const {
        CRV_VexoObject& added = *object;
        PageAddObject(Page(), std::move(object));
        SelectionClear(Selection());
        SelectionAddMarked(Selection(), added);
        return added;
    }
    CRV_VexoObject& Box(double x, double y, double width, double height) const {
        constexpr double kUnit = InternalUnitsPerInch;
        return Add(MakeBox(x * kUnit, y * kUnit, width * kUnit, height * kUnit));
    }
    // Broad below and pointed above, so that it shows how it lies, with a round hole.
    CRV_VexoObject& Ring() const {
        auto ring = std::make_unique<CRV_VexoObjectShape>();
        ring->PathReset();
        ObjectMoveTo(*ring, 200, 400);
        for (const CRV_Point corner : {CRV_Point{420, 400}, {340, 190}, {250, 210}, {200, 400}})
            ring->PathLineTo(corner.x, corner.y);
        ObjectAddCircle(*ring, {260, 280, 340, 360});
        ObjectFinishPaths(*ring);
        return Add(std::move(ring));
    }
    CRV_VexoObject& Wave() const {
        auto wave = std::make_unique<CRV_VexoObjectShape>();
        wave->PathReset();
        ObjectMoveTo(*wave, 200, 300);
        wave->PathCurveTo(260, 200, 300, 200, 330, 300);
        wave->PathCurveTo(360, 380, 400, 380, 440, 300);
        ObjectFinishPaths(*wave);
        return Add(std::move(wave));
    }
    void Type(std::u32string_view letters, MatToolId tool = MatToolId::Type) const {
        workspace_.tool = tool;
        workspace_.text_caret = {.on_mat = tool != MatToolId::TextOnPath};
        if (tool != MatToolId::TextOnPath) SelectionClear(Selection());
        Page().text_insertion_point = {2, 3.5};
        for (const char32_t letter : letters) WorkspaceTypeCharacter(workspace_, letter);
        SelectionEndTextEdit(Selection());
        workspace_.tool = MatToolId::Selection;
        workspace_.text_caret = {};
    }
    // All that it has drawn.
    CRV_VexoObjectGroup& Group() const {
        SelectionClear(Selection());
        auto layer = std::next(Page().layers.begin(), static_cast<std::ptrdiff_t>(there_before_));
        for (; layer != Page().layers.end(); ++layer)
            SelectionAddMarked(Selection(), *(*layer)->Objects().front());
        PageGroupSelection(Page(), false);
        return dynamic_cast<CRV_VexoObjectGroup&>(*Selection().Objects().front());
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> Photo() const {
        constexpr int kWidth = 220, kHeight = 180, kCorner = 50;
        CRV_Image pixels;
        static_cast<void>(pixels.SetPixels(24, kWidth, kHeight));
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < 3 * kWidth; ++x) pixels.Row(y)[x] = x + y < kCorner ? 255 : 0x88;
        auto photo = std::make_unique<CRV_VexoObjectImage>();
        static_cast<void>(photo->SaveImageFiles(pixels));
        photo->Translate(2, 2);
        return photo;
    }

private:
    CRV_VexoWorkspaceUI& workspace_;
    std::size_t there_before_;  // on the page
};

struct KindOfThing {
    const char* name;
    void (*draw)(const ThingDrawer& drawer);
};
inline void PrintTo(const KindOfThing& kind, std::ostream* out) {
    *out << kind.name;
}

inline void SetDashes(CRV_VexoSelection& selection) {
    static constexpr double kLengths[] = {20, 12};
    CreateLineStyleLibrary();
    SelectionSetLineStyle(selection, LineStyleLibraryShare(CRV_VexoLineStyle(kLengths, true)));
}

template <ObjectStyle Style>
void SetStyle(const ThingDrawer& drawer) {
    SelectionSetStyle(drawer.Selection(), Style, true);
    if (HasShadow(Style)) SelectionSetShadowLength(drawer.Selection(), 0.15);
}

inline const KindOfThing kKindsOfThings[] = {
    {"box", [](const ThingDrawer& drawer) { drawer.Box(2, 2, 2, 1.5); }},
    {"ring", [](const ThingDrawer& drawer) { drawer.Ring(); }},
    {"open_line", [](const ThingDrawer& drawer) { drawer.Wave(); }},
    {"ring_and_line",
     [](const ThingDrawer& drawer) {
         CRV_VexoObject& ring = drawer.Ring();
         ObjectMoveTo(ring, 230, 420);
         ring.PathLineTo(400, 440);
         ObjectFinishPaths(ring);
     }},
    {"drawn_ring",
     [](const ThingDrawer& drawer) { drawer.Ring().SetCutDrawType(CutDrawType::Draw); }},
    {"dashed_ring",
     [](const ThingDrawer& drawer) {
         drawer.Ring();
         SetDashes(drawer.Selection());
     }},
    {"shadowed_ring",
     [](const ThingDrawer& drawer) {
         drawer.Ring();
         SetStyle<ObjectStyle::Shadow>(drawer);
     }},
    {"blackout_ring",
     [](const ThingDrawer& drawer) {
         drawer.Ring();
         SetStyle<ObjectStyle::Blackout>(drawer);
     }},
    {"dashed_blackout_ring",
     [](const ThingDrawer& drawer) {
         drawer.Ring();
         SetDashes(drawer.Selection());
         SetStyle<ObjectStyle::Blackout>(drawer);
     }},
    {"shadowed_blackout_ring",
     [](const ThingDrawer& drawer) {
         drawer.Ring();
         SetStyle<ObjectStyle::ShadowBlackout>(drawer);
     }},
    {"lattice",
     [](const ThingDrawer& drawer) {
         const CRV_VexoLatticeSettings strips;
         drawer.Ring().SetLatticeSettings(&strips, true);
     }},
    {"stones",
     [](const ThingDrawer& drawer) {
         CRV_VexoRhinestoneSettings stones;
         stones.size = 4;
         stones.spacing = 5;
         drawer.Ring().SetRhinestoneSettings(&stones, true);
     }},
    {"text", [](const ThingDrawer& drawer) { drawer.Type(U"Bog"); }},
    {"column_of_letters",
     [](const ThingDrawer& drawer) {
         drawer.Type(U"Bog", MatToolId::VerticalType);
         drawer.Selection().Objects().front()->AsText()->SetFontSizeForRange(0.6, true);
     }},
    {"welded_text",
     [](const ThingDrawer& drawer) {
         drawer.Type(U"Bog");
         CRV_VexoObject& text = *drawer.Selection().Objects().front();
         text.AsText()->SetTrackingForRange(0.8, true);
         text.SetWeld(true);
     }},
    {"shadowed_text",
     [](const ThingDrawer& drawer) {
         drawer.Type(U"Bog");
         SetStyle<ObjectStyle::Shadow>(drawer);
     }},
    {"text_on_a_wave",
     [](const ThingDrawer& drawer) {
         drawer.Wave();
         drawer.Type(U"Bog", MatToolId::TextOnPath);
     }},
    {"text_on_a_box",
     [](const ThingDrawer& drawer) {
         drawer.Box(2, 3, 2, 1.5);
         drawer.Type(U"Bog", MatToolId::TextOnPath);
     }},
    {"text_around_a_border",
     [](const ThingDrawer& drawer) {
         drawer.Box(2, 3, 2, 1.5);
         SetStyle<ObjectStyle::Shadow>(drawer);
         drawer.Type(U"Bog", MatToolId::TextOnPath);
     }},
    {"group_with_a_text_on_a_wave",
     [](const ThingDrawer& drawer) {
         drawer.Wave();
         drawer.Type(U"Bo", MatToolId::TextOnPath);
         drawer.Box(2, 4, 1, 0.5);
         drawer.Group();
     }},
    {"group_with_a_hidden_member",
     [](const ThingDrawer& drawer) {
         CRV_VexoObject& hidden = drawer.Box(2.2, 3, 2.5, 1);
         drawer.Ring();
         drawer.Box(4, 2, 0.6, 0.8);
         drawer.Group();
         hidden.layer->SetVisible(false);
     }},
    {"turned_group_in_a_group",
     [](const ThingDrawer& drawer) {
         drawer.Ring();
         drawer.Box(3, 2, 1.5, 1);
         drawer.Group();
         SelectionTurn(drawer.Selection(), 20);
         drawer.Box(2, 4, 1, 0.5);
         drawer.Group();
     }},
    {"card_with_a_fold",
     [](const ThingDrawer& drawer) {
         drawer.Box(2, 2, 2.5, 2);
         drawer.Wave();
         SetDashes(drawer.Selection());
         drawer.Group();
     }},
    {"photo", [](const ThingDrawer& drawer) { drawer.Add(drawer.Photo()); }},
    {"sticker",
     [](const ThingDrawer& drawer) {
         auto outlines = MakeBox(190, 190, 224, 184);
         drawer.Add(MakePrintAndCutGroup(drawer.Photo(), std::move(outlines)));
     }},
};
