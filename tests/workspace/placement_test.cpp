#include "workspace/importing/placement.h"

#include <gtest/gtest.h>

#include "fileio/object_importer.h"
#include "foundation/curve.h"
#include "tests/planned_user.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/importing/library_shapes.h"
#include "workspace/undo/edit_command.h"

namespace {

// The cursor changes meanwhile.
class PlacementTest : public PlannedUser {};

std::unique_ptr<CRV_VexoObject> Square() {
    auto square = MakeBox(50, 50, 96, 96);
    square->name = "square";
    return square;
}

TEST_F(PlacementTest, AnImportedFileIsOneStepAndIsSelected) {
    OpenWorkspace workspace;
    workspace.importers = {
        {"Squares",
         {"abc"},
         {[](const std::string&, unsigned) { return ImportedDrawing(); },
          [](const std::string&, unsigned) { return ImportedDrawing{Square()}; }}},
        {"Parts", {"part"}, {[](const std::string&, unsigned) {
             return ImportedDrawing{Square(), ImportNotes::NoTexts | ImportNotes::ManyLines};
         }}},
        {"Stickers", {"png"}, {[](const std::string&, unsigned) { return ImportedDrawing(); }}},
        {"Photos", {"photo"}, {[](const std::string&, unsigned) {
             return ImportedDrawing{nullptr, ImportNotes::NoPictures};
         }}},
        {"Patterns", {"pattern"}, {[](const std::string&, unsigned) {
             return ImportedDrawing{Square(), ImportNotes::FurtherPages | ImportNotes::DashedLines,
                                    12};
         }}},
        {"Covers", {"cover"}, {[](const std::string&, unsigned) {
             return ImportedDrawing{nullptr, ImportNotes::FurtherPages | ImportNotes::NoTexts, 12};
         }}}};
    CRV_VexoObject& other = workspace.AddBox("other", 0, 0);
    workspace.Select({&other});
    EXPECT_FALSE(WorkspaceImportFile(workspace, "/a/project.vexd3"));
    Answer("The image type is not supported.");
    EXPECT_FALSE(WorkspaceImportFile(workspace, "/a/drawing.xyz"));
    Answer("The image type is not supported.");
    EXPECT_FALSE(WorkspaceImportFile(workspace, "/a/in truth a WebP picture.png"));
    EXPECT_TRUE(WorkspaceImportFile(workspace, "/a/drawing.ABC"));
    EXPECT_EQ(workspace.Rows(), "square other");
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    ASSERT_EQ(selected.size(), 1u);
    EXPECT_EQ(selected[0]->name, "square");
    EXPECT_EQ(selected[0]->GetPosition(), workspace.mat_view.GetInsertionPoint());
    ASSERT_EQ(workspace.undo.GetCount(), 1u);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Add shape");
    WorkspaceUndo(workspace);
    EXPECT_EQ(workspace.Rows(), "other");
    Answer("Failed to load the drawing. There are no shapes in it, only photos.");
    EXPECT_FALSE(WorkspaceImportFile(workspace, "/a/drawing.photo"));
    Answer(
        "The texts stayed out. They come in once the other program has turned them into paths.\n\n"
        "The drawing has 1 lines");
    EXPECT_TRUE(WorkspaceImportFile(workspace, "/a/drawing.part"));
    WorkspaceUndo(workspace);
    Answer(
        "The file has 12 pages, and only the first one comes in. To get another one, print it into "
        "a PDF file of its own.\n\nDashed lines are cut in dashes.");
    EXPECT_TRUE(WorkspaceImportFile(workspace, "/a/drawing.pattern"));
    Answer(
        "Failed to load the drawing. The file is damaged, or there are no shapes in it. Letters "
        "come in once the other program has turned them into paths.\n\nThe file has 12 pages");
    EXPECT_FALSE(WorkspaceImportFile(workspace, "/a/drawing.cover"));
    EXPECT_EQ(workspace.Rows(), "square other");
    const CRV_Point place = selected[0]->GetPosition();
    EXPECT_TRUE(WorkspaceImportFile(workspace, "/a/drawing.abc"));
    EXPECT_NEAR(selected[0]->GetX(), place.x + 0.25, 1e-9) << "beside the first one";
}

TEST_F(PlacementTest, WhatComesIntoAFolderIsMarkedInTheLayersPanel) {
    OpenWorkspace workspace;
    CRV_VexoPage& page = *workspace.GetPage();
    workspace.commands.Run(workspace, CommandId::AddLayerFolder);
    CRV_VexoLayer& folder = *page.current_layer;
    for (std::size_t count = 1; count < 4; ++count) {
        EXPECT_TRUE(WorkspacePlaceObject(workspace, Square(), PlaceFlags::IntoFolder));
        EXPECT_EQ(page.current_layer, page.selection.Objects().front()->layer);
        EXPECT_EQ(folder.children.size(), count);
    }
}

// Clicks near the corner of the mat that is farthest from its beginning.
TEST_F(PlacementTest, ImportedDrawingsLieOnTheMatAndBesideEachOther) {
    struct Case {
        SizeInches mat, drawing;
        bool all_fit = true;
    };
    for (const Case& test :
         {Case{{12, 12}, {1, 1}}, Case{{24, 12}, {8, 11}}, Case{{12, 72}, {30, 11.9}},
          Case{{12, 12}, {12, 12}, false}, Case{{12, 12}, {20, 2}, false}}) {
        SCOPED_TRACE(test.drawing.width);
        OpenWorkspace workspace;
        ASSERT_TRUE(DocumentSetMatSize(workspace.document, static_cast<int>(1000 * test.mat.width),
                                       static_cast<int>(1000 * test.mat.height)));
        MatView& mat = workspace.mat_view;
        mat.Follow(workspace.document);
        mat.SetWindowSize(600, 400);
        mat.SetScroll(10000, 10000);
        std::vector<CRV_Point> places;
        const auto import = [&] {
            const double unit = InternalUnitsPerInch;
            WorkspacePlaceObject(
                workspace, MakeBox(0, 0, unit * test.drawing.width, unit * test.drawing.height),
                PlaceFlags::AtInsertionPoint | PlaceFlags::BesideOthers);
            return workspace.GetPage()->selection.Objects().front()->GetPosition();
        };
        for (int time = 0; time < 20; ++time) {
            const CRV_Point place = import();
            for (const CRV_Point other : places) EXPECT_GT(VectorLength(place - other), 0.2);
            places.push_back(place);
            if (!test.all_fit && time > 0) continue;
            EXPECT_GE(std::min(place.x, place.y), 0);
            EXPECT_LE(place.x, std::max(mat.GetMatWidth() - test.drawing.width, 0.0));
            EXPECT_LE(place.y, std::max(mat.GetMatHeight() - test.drawing.height, 0.0));
        }
        WorkspaceUndo(workspace);
        EXPECT_EQ(import(), places.back());
    }
}

TEST_F(PlacementTest, ObjectsStandSideBySideInTheStepOfTheirCommand) {
    OpenWorkspace workspace;
    WorkspaceCommandStep(workspace, "Split", [&](CRV_VexoPage&) {
        constexpr unsigned kInStep = PlaceFlags::InStep | PlaceFlags::NoRefresh;
        WorkspacePlaceObject(workspace, Square(), kInStep | PlaceFlags::AtPoint, {1, 2});
        WorkspacePlaceObject(workspace, Square(), kInStep | PlaceFlags::BesideLast);
        WorkspacePlaceObject(workspace, Square(),
                             kInStep | PlaceFlags::BesideLast | PlaceFlags::AtBack);
    });
    EXPECT_EQ(workspace.undo.GetCount(), 1u);
    ObjectList objects;
    PageCollectObjects(*workspace.GetPage(), objects);
    ASSERT_EQ(objects.size(), 3u);
    std::vector<double> across;
    for (const CRV_VexoObject* const object : objects) {
        across.push_back(object->GetX());
        EXPECT_NEAR(object->GetY(), 2, 1e-9);
    }
    EXPECT_EQ(across, (std::vector<double>{3, 1, 2}));
}

TEST_F(PlacementTest, TheLibraryOfAHiddenShapeIsInUse) {
    OpenWorkspace workspace;
    CRV_VexoObject& flower = workspace.AddBox("flower", 0, 0);
    flower.library = "Garden";
    flower.layer->SetVisible(false);
    EXPECT_EQ(ListUsedLibraries(workspace.document), std::set<std::string>{"Garden"});
}

}  // namespace
