#include <gtest/gtest.h>

#include "cutter/cutter_catalogue.h"
#include "document/page/layer_commands.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "tests/workspace/kinds_of_things.h"
#include "tests/workspace/mat_look.h"
#include "workspace/undo/edit_command.h"

// What a command makes of a thing lies where that lay, between the same neighbours.

namespace {

class ResultPlacesTest : public ::testing::Test {
protected:
    ResultPlacesTest() {
        CreateCutterLists();  // or nothing is welded in print
        EnterSpecialObjects();
        EnterPathEngine();
    }
    [[nodiscard]] CRV_VexoPage& Page() const { return *workspace_.GetPage(); }
    bool Run(int command) { return workspace_.commands.Run(workspace_, command); }
    MatPicture SelectAndDraw(const ObjectList& objects) {
        CRV_VexoSelection& selection = Page().selection;
        SelectionClear(selection);
        for (CRV_VexoObject* const object : objects) SelectionAddMarked(selection, *object);
        SelectionRebuildEffects(selection);
        return DrawOnPaper(workspace_.document);
    }

    OpenWorkspace workspace_;
};

TEST_F(ResultPlacesTest, NothingPassesItsNeighbours) {
    struct Case {
        int command;
        const char* apart;  // the first and the third of four
        const char* side_by_side;
    };
    for (const Case& test :
         {Case{CommandId::ObjectToPath, "d c b a", "d c b a"},
          {CommandId::SplitPath, "d c_(Split_2) c_(Split_1) b a_(Split_2) a_(Split_1)",
           "d c b_(Split_2) b_(Split_1) a_(Split_2) a_(Split_1)"},
          {CommandId::BreakApart, "d c_(Break)(c_(1)) b a_(Break)(a_(1))",
           "d c b_(Break)(b_(1) a_(1))"}}) {
        for (const bool apart : {true, false}) {
            CRV_VexoObject& a = workspace_.AddBox("a", 1, 1);
            CRV_VexoObject& b = workspace_.AddBox("b", 1, 1);
            CRV_VexoObject& c = workspace_.AddBox("c", 1, 1);
            workspace_.AddBox("d", 1, 1);
            workspace_.Select({apart ? &c : &b, &a});
            for (const CRV_VexoObject* const object : Page().selection.Objects())
                for (const std::size_t node : {0U, 2U})
                    object->sub_paths.front()->nodes[node].selected = true;
            EXPECT_TRUE(Run(test.command));
            EXPECT_EQ(workspace_.Rows(), apart ? test.apart : test.side_by_side);
            PageClearLayers(Page());
        }
    }
}

TEST_F(ResultPlacesTest, WeldedLettersStayOneOnPaper) {
    const ThingDrawer drawer(workspace_);
    drawer.Type(U"Bog");
    CRV_VexoObject& text = *drawer.Selection().Objects().front();
    text.AsText()->SetTrackingForRange(0.7, true);
    text.SetFillColor(0xFFFFFF);
    text.SetStrokeColor(0);
    const MatPicture apart = DrawOnPaper(workspace_.document);
    text.SetWeld(true);
    const MatPicture joined = DrawOnPaper(workspace_.document);
    EXPECT_TRUE(joined.FindDifference(apart));
    for (const int command :
         {CommandId::TextToOutlines, CommandId::Ungroup, CommandId::Cut, CommandId::PasteInPlace,
          CommandId::Group, CommandId::Ungroup, CommandId::Merge, CommandId::Undo}) {
        if (command != CommandId::PasteInPlace) Run(CommandId::SelectAll);
        EXPECT_TRUE(Run(command));
        if (command == CommandId::Cut) continue;
        for (CRV_VexoObject* const object : PageCollectPrintObjects(*workspace_.GetPage()))
            if (object->layer) LayerSetName(*object->layer, "renamed");
        EXPECT_FALSE(joined.FindDifference(DrawOnPaper(workspace_.document))) << command;
    }
}

class ResultPlaces : public ResultPlacesTest, public testing::WithParamInterface<KindOfThing> {};

TEST_P(ResultPlaces, WhatShowsStaysAsItIs) {
    enum Around { Nothing, Folder, TurnedGroup };
    for (const int command : {CommandId::ObjectToPath, CommandId::TextToOutlines}) {
        for (const Around around : {Nothing, Folder, TurnedGroup}) {
            SCOPED_TRACE(command);
            SCOPED_TRACE(around);
            PageClearLayers(Page());
            ThingDrawer(workspace_).Box(1, 1, 4, 2.5).SetFillColor(0xFF0000);
            const ThingDrawer drawer(workspace_);
            GetParam().draw(drawer);
            const ObjectList thing = drawer.Selection().Objects();
            SelectionSetFillColor(drawer.Selection(), 0x00FF00);
            drawer.Box(3, 2, 1, 3).SetFillColor(0x0000FF);
            if (around == Folder) {
                Run(CommandId::AddLayerFolder);
                CRV_VexoLayer& folder = *Page().current_layer;
                while (Page().layers.size() > 1)
                    folder.InsertChild(Page().layers.Front()->Detach(), 0);
            } else if (around == TurnedGroup) {
                PageSelectAll(Page(), true);
                PageGroupSelection(Page(), false);
                SelectionTurn(drawer.Selection(), 30);
            }
            const MatPicture before = SelectAndDraw(thing);
            const bool has_stones = thing.front()->HasRhinestones();  // they become mere lines
            if (!Run(command) || has_stones) continue;
            const auto place = before.FindDifference(DrawOnPaper(workspace_.document));
            EXPECT_FALSE(place) << "near " << place->x << ", " << place->y;
            EXPECT_TRUE(around == Nothing || Page().layers.size() == 1);
        }
    }
}

TEST_P(ResultPlaces, WhatGoesToAnotherPageComesBackAsItWas) {
    DocumentAppendPage(workspace_.document, std::make_unique<CRV_VexoPage>());
    const auto& pages = workspace_.document.pages;
    for (const bool in_turned_group : {false, true}) {
        SCOPED_TRACE(in_turned_group);
        workspace_.document.current_page = pages[0].get();
        PageClearLayers(Page());
        const ThingDrawer drawer(workspace_);
        drawer.Box(1, 1, 4, 2.5).SetFillColor(0xFF0000);
        ThingDrawer(workspace_).Box(1, 4, 1, 1);
        GetParam().draw(ThingDrawer(workspace_));
        const ObjectList thing = drawer.Selection().Objects();
        if (in_turned_group) {
            drawer.Group();
            SelectionTurn(drawer.Selection(), 30);
        }
        const MatPicture before = SelectAndDraw(thing);
        const auto expect_as_before = [&] {
            const auto place = before.FindDifference(DrawOnPaper(workspace_.document));
            EXPECT_FALSE(place) << "near " << place->x << ", " << place->y;
        };
        for (const int from : {0, 1}) {
            workspace_.document.current_page = pages[from].get();
            EXPECT_TRUE(WorkspaceCommandStep(
                workspace_, "Send",
                [&](CRV_VexoPage& page) { PageSendLayersTo(page, *pages[1 - from]); },
                UndoFlags::WholeDocument));
        }
        workspace_.document.current_page = pages[0].get();
        expect_as_before();
        WorkspaceUndo(workspace_);
        WorkspaceUndo(workspace_);
        expect_as_before();
    }
}

INSTANTIATE_TEST_SUITE_P(Of, ResultPlaces, testing::ValuesIn(kKindsOfThings),
                         [](const auto& kind) { return kind.param.name; });

}  // namespace
