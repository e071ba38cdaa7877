#include "document/project/project_file.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "tests/cutter/cut_session.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/workspace/kinds_of_things.h"
#include "tests/workspace/mat_look.h"
#include "workspace/commands/transform_commands.h"
#include "workspace/undo/edit_command.h"

namespace {

constexpr double kInches = 24;
constexpr double kPixelsPerInch = 50;

// A sign as large as its mat, and a machine that cuts the project in which it was saved.
class CutSignTest : public CutSession {
protected:
    CutSignTest() {
        EnterSpecialObjects();
        EnterPathEngine();
    }

    static void Type(const ThingDrawer& drawer, std::u32string_view letters, double y,
                     MatToolId tool) {
        drawer.Type(letters, tool);
        SelectionMoveTo(drawer.Selection(), 3, y);
    }

    // Two lines of text, one of them on a wave, in a frame; mirrored for the back of a window.
    static void DrawSign(CRV_VexoWorkspaceUI& workspace) {
        DocumentSetMatSize(workspace.document, 24000, 24000);
        DocumentSetMaterialSize(workspace.document, 24000, 24000);
        CurrentTextStyle(workspace).settings.size = 5;
        const ThingDrawer drawer(workspace);
        CRV_VexoObject& frame = drawer.Box(0.5, 0.5, 23, 23);
        ObjectAddRectangle(frame, {150, 150, 2154, 2154});
        ObjectFinishPaths(frame);
        drawer.Wave().SetSize(16, 4);
        Type(drawer, U"Baker", 3, MatToolId::TextOnPath);
        Type(drawer, U"& Son", 14, MatToolId::Type);
        PageSelectAll(drawer.Page(), true);
        SelectionSetFillColor(drawer.Selection(), 0);
        SelectionSetStrokeType(drawer.Selection(), StrokeType::None);
        WorkspaceCommandStep(workspace, "Mirror", [](CRV_VexoPage& page) {
            static_cast<void>(TransformSelection(page, SelectionFlipHorizontal));
        });
    }

    // The foil that remains, black.
    [[nodiscard]] MatPicture FillPlot(const CutLines& lines) const {
        MatPicture picture(kInches, kPixelsPerInch);
        DrawSurfaceClear(picture.surface, 0xFFFFFF);
        DrawSurfaceSetColor(picture.surface, 0);
        for (const CutLine& line : lines) {
            cairo_new_sub_path(picture.Cairo());
            for (const CRV_Point point : line)
                cairo_line_to(picture.Cairo(), point.x / kSteps, point.y / kSteps);
        }
        cairo_fill(picture.Cairo());
        return picture;
    }

    UserFolder user_;
};

TEST_F(CutSignTest, WhateverWasDoneToItTheSignIsCutAsItWasSeen) {
    for (const CommandId::Id command :
         {CommandId::Copy, CommandId::Union, CommandId::Merge, CommandId::BreakApart}) {
        OpenWorkspace workspace;
        DrawSign(workspace);
        const MatPicture seen =
            DrawOnPaper(workspace.document, MatPicture(kInches, kPixelsPerInch));
        ASSERT_TRUE(workspace.commands.Run(workspace, command));
        CRV_VexoVexd file;
        ASSERT_TRUE(WriteProjectFile(workspace.document, file, user_.In("sign.vexd3")));
        ASSERT_TRUE(ReadProjectFile(file, document_, user_.In("sign.vexd3"), 0));

        PlayedMachine machine;
        ASSERT_TRUE(Cut());
        const auto place = seen.FindDifference(FillPlot(Plot(machine.Received())));
        EXPECT_FALSE(place) << "command " << command << " near " << place->x << ", " << place->y;
    }
}

}  // namespace
