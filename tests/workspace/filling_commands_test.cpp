/*
 * Runs workspace commands that fill, decorate, group, weed or place objects, and checks what they
 * leave in the document and in the undo history. A test first queues what the user will do in a
 * dialog and only then runs the command that opens it. The project text taken before a command is
 * the yardstick: what is cancelled or has no effect must leave the text equal and add no step. The
 * fixture writes a small picture to disk, which serves as pattern and as photo.
 */
#include "workspace/commands/filling_commands.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "document/page/layer_commands.h"
#include "document/page/selection_style.h"
#include "foundation/files.h"
#include "geometry/engine_object.h"
#include "objects/patterns/pattern_library.h"
#include "objects/special_objects.h"
#include "raster/png_codec.h"
#include "raster/still_importers.h"
#include "tests/document/page_checks.h"
#include "tests/document/project_text.h"
#include "tests/planned_user.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/importing/placement.h"
#include "workspace/undo/edit_command.h"

namespace {

class FillingCommandsTest : public PlannedUser {
protected:
    void SetUp() override {
        PlannedUser::SetUp();
        EnterSpecialObjects();
        if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
            RegisterStillImporters(*registry);
        CRV_Image dot;
        // A fatal failure in SetUp keeps the test body from running, so no test starts without its
        // picture.
        ASSERT_TRUE(dot.SetPixels(24, 20, 10));
        ASSERT_TRUE(WriteImagePngFile(dot, picture_));
    }

    // Types a number into the field of the next dialog, and presses the key.
    void TypeNext(int item, const char* text, Qt::Key key) {
        // The values are captured by copy because the handler runs later, when the dialog opens
        // and this call has long returned.
        InDialogWith(item, [=](HWND dialog) {
            SetFocus(GetDlgItem(dialog, item));
            // Selecting from 0 to -1 marks the whole text of the field, so what is typed replaces
            // the old number instead of being added to it.
            SendMessageA(GetDlgItem(dialog, item), EM_SETSEL, 0, -1);
            Type(dialog, text);
            Key(dialog, key);
        });
    }

    OpenWorkspace workspace_;
    // Takes its folder from workspace_, so it must stay declared after it: members are initialised
    // in the order of declaration.
    const std::string picture_ = workspace_.undo.GetFolder() + "/picture.png";
};

TEST_F(FillingCommandsTest, StonesShowWhileAskedForAndGoWithCancel) {
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    workspace_.Select({&box});
    const std::string before = ProjectText(workspace_.document);
    constexpr int kSize = 3453;
    TypeNext(kSize, "4", Qt::Key_Escape);
    // Run returns true for a cancelled dialog as well, so only the text and the step count show
    // that nothing stayed behind.
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Rhinestones));
    EXPECT_EQ(ProjectText(workspace_.document), before);
    EXPECT_EQ(workspace_.undo.GetCount(), 0u);

    // The focus is still in the field when Enter arrives. The command must take over the typed 4
    // without the field having been left first.
    TypeNext(kSize, "4", Qt::Key_Return);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Rhinestones));
    CRV_VexoRhinestoneSettings settings;
    bool differs = false;
    SelectionGetRhinestone(workspace_.GetPage()->selection, settings, differs);
    EXPECT_EQ(settings.size, 4) << "Enter right after typing";
    EXPECT_TRUE(workspace_.GetPage()->selection.Objects().front()->HasRhinestones());
    EXPECT_EQ(workspace_.undo.GetCount(), 1u);
    WorkspaceUndo(workspace_);
    EXPECT_EQ(ProjectText(workspace_.document), before);
}

TEST_F(FillingCommandsTest, APatternFillsTheSelectedObjects) {
    // Gives the dialog a pattern to choose from; the picture file itself becomes the one pushed
    // entry.
    if (CRV_VexoPatternLibrary* const library = CreatePatternLibrary())
        library->entries.push_back(std::make_unique<CRV_VexoFillPattern>(picture_));
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    workspace_.Select({&box});
    const std::string before = ProjectText(workspace_.document);
    constexpr int kWidth = 3804;
    TypeNext(kWidth, "0.5", Qt::Key_Escape);
    WorkspaceChoosePattern(workspace_);
    EXPECT_EQ(ProjectText(workspace_.document), before);
    TypeNext(kWidth, "0.5", Qt::Key_Return);
    WorkspaceChoosePattern(workspace_);
    const CRV_VexoPatternFill* const fill =
        workspace_.GetPage()->selection.Objects().front()->GetPatternFillSource();
    // Must stop the test here, since the next line reads through the pointer.
    ASSERT_TRUE(fill);
    EXPECT_EQ(fill->width, 0.5);
    EXPECT_EQ(workspace_.undo.GetCount(), 1u);
}

// Each of these commands may change the box while its dialog is open, and Escape has to take that
// back without a trace. The same box goes through all five, so a leftover step from one round
// would also show up in the later ones.
TEST_F(FillingCommandsTest, WhatWasOnlyTriedIsNoStep) {
    EnterPathEngine();
    workspace_.Select({&workspace_.AddBox("box", 2, 2, 2)});
    for (const CommandId::Id command :
         {CommandId::Simplify, CommandId::Duplicate, CommandId::ShadowLayer, CommandId::Lattice,
          CommandId::Rhinestones}) {
        PressNext(Qt::Key_Escape);
        EXPECT_TRUE(workspace_.commands.Run(workspace_, command)) << command;
        EXPECT_FALSE(workspace_.undo.CanUndo()) << command;
    }
}

// Two equal boxes differ only in the stones that one of them wears. Setting the lattice removes
// those stones, and both lattices must lie in the same places. Were the strips cut from the
// stones, the places of the adorned box would differ.
TEST_F(FillingCommandsTest, ALatticeIsCutOutOfTheObjectNotOfItsStones) {
    EnterPathEngine();
    const CRV_VexoRhinestoneSettings stones;
    const CRV_VexoLatticeSettings strips;
    CRV_VexoObject& bare = workspace_.AddBox("bare", 2, 2, 2);
    CRV_VexoObject& adorned = workspace_.AddBox("adorned", 2, 2, 2);
    ASSERT_TRUE(adorned.SetRhinestoneSettings(&stones, true));
    ASSERT_TRUE(adorned.decorations.rhinestone_object);
    for (CRV_VexoObject* const box : {&bare, &adorned}) box->SetLatticeSettings(&strips, true);
    EXPECT_FALSE(adorned.decorations.rhinestone_object);
    EXPECT_EQ(Places(*adorned.decorations.lattice_object),
              Places(*bare.decorations.lattice_object));
}

TEST_F(FillingCommandsTest, StonesAlongTheShadowOfATurnedThingComeBackWhereTheyWere) {
    EnterPathEngine();
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    box.SetStyle(ObjectStyle::Shadow, true);
    workspace_.Select({&box});
    const CRV_VexoRhinestoneSettings stones;
    WorkspaceCommandStep(workspace_, "Turn and adorn", [&](CRV_VexoPage& page) {
        SelectionTurn(page.selection, 25);
        SelectionSetRhinestone(page.selection, &stones);
    });
    // The places are copied before the undo, and the object is looked up afresh after the redo.
    // Undo may put another object on the page, so box is not used from here on.
    const std::vector<CRV_Point> laid = Places(*box.decorations.rhinestone_object);
    WorkspaceUndo(workspace_);
    WorkspaceRedo(workspace_);
    const CRV_VexoObject& again = *Leaves(*workspace_.GetPage()).front();
    EXPECT_LT(FarthestFrom(*again.decorations.rhinestone_object, laid), 0.1);
}

TEST_F(FillingCommandsTest, TheCopyOfAFolderHasStonesOfTheSameSize) {
    CRV_VexoPage& page = *workspace_.GetPage();
    workspace_.Select({&workspace_.AddBox("a", 1, 1), &workspace_.AddBox("b", 3, 1)});
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Group));
    const CRV_VexoRhinestoneSettings stones;
    CRV_VexoObject& group = *page.selection.Objects().front();
    // The group is stretched before it gets its stones, so the stretching must not reach their
    // size, neither here nor in the duplicate.
    group.SetSize(9, 3);
    group.SetRhinestoneSettings(&stones, true);
    auto folder = std::make_unique<CRV_VexoLayer>(page, true, LayerStype::Folder);
    CRV_VexoLayer& around = *PageInsertLayer(page, std::move(folder));
    // Detach hands the group's layer over to the folder, which then owns it. The reference to the
    // folder stays usable because the page took the folder over by pointer.
    around.InsertChild(group.layer->Detach());
    WorkspaceCommandStep(workspace_, "Duplicate Layer", [&](CRV_VexoPage& same) {
        EXPECT_TRUE(PageDuplicateLayer(same, around));
    });
    std::vector<double> widths;
    for (const CRV_VexoObject* const box : Leaves(page)) {
        const CRV_VexoObject& laid = *box->decorations.rhinestone_object;
        // The page counts 96 units to the inch, and the stone size is in millimetres: a width of
        // 96 becomes 1 inch, thus 25.4. Two boxes in the folder and two in its copy make the four
        // expected widths.
        widths.push_back(SubPathGetBounds(*laid.sub_paths.front()).Width() / 96 * 25.4);
    }
    EXPECT_THAT(widths, ::testing::ElementsAreArray(
                            std::vector(4, ::testing::DoubleNear(stones.size, 1e-6))));
}

TEST_F(FillingCommandsTest, LayerPropertiesChangeOnlyWhatTheUserChanged) {
    CRV_VexoPage& page = *workspace_.GetPage();
    CRV_VexoObject& hidden = workspace_.AddBox("hidden", 1, 1);
    CRV_VexoObject& locked = workspace_.AddBox("locked", 3, 1);
    workspace_.Select({&hidden, &locked});
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Group));
    // Set directly on the layers and not through commands, so these changes add no undo step, and
    // the count at the end is still that of the group.
    hidden.layer->SetVisible(false);
    locked.layer->SetLocked(true);
    hidden.layer->SetColor(0x123456);
    PageMakeLayerCurrent(page, page.selection.Objects().front()->layer);
    const std::string before = ProjectText(workspace_.document);
    // The dialog is confirmed with nothing touched. It shows one set of values for a group whose
    // members differ, and must not spread these values over them.
    PressNext(Qt::Key_Return);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::LayerProperties));
    EXPECT_EQ(ProjectText(workspace_.document), before);
    EXPECT_FALSE(hidden.visible);
    EXPECT_TRUE(locked.locked);
    EXPECT_EQ(workspace_.undo.GetCount(), 1u) << "the group";
}

TEST_F(FillingCommandsTest, NoCommandLeavesAStepThatChangesNothing) {
    EnterPathEngine();
    // The commands that open a dialog here. An answer is planned for these alone, as one that no
    // dialog takes would be left over.
    const std::set<int> asking{CommandId::Simplify};
    for (const bool photo : {false, true}) {
        DocumentReset(workspace_.document);
        DocumentAppendPage(workspace_.document, std::make_unique<CRV_VexoPage>());
        workspace_.DocumentReplaced();
        if (photo)
            ASSERT_TRUE(WorkspacePlaceImageFile(workspace_, picture_));
        else
            workspace_.Select({&workspace_.AddBox("box", 2, 2)});
        // The commands run one after another on the same page, so each meets what the former ones
        // left. AutoFit stands twice, which lets the second run meet a page that is already
        // fitted.
        for (const CommandId::Id command :
             {CommandId::Simplify, CommandId::ReversePath, CommandId::ClosePath,
              CommandId::SelectAll, CommandId::BringForward, CommandId::SendToBack,
              CommandId::Group, CommandId::Ungroup, CommandId::Merge, CommandId::AutoFit,
              CommandId::AutoFit, CommandId::RemoveEmptyLayers, CommandId::Union}) {
            const std::string before = ProjectText(workspace_.document);
            const DocumentRevision revision = workspace_.undo.GetRevision();
            if (asking.contains(command)) PressNext(Qt::Key_Return);
            workspace_.commands.Run(workspace_, command);
            // Compares two yes-or-no answers, so it fails both for a step without a change and for
            // a change without a step. The result of Run is ignored, because not every command
            // applies to a photo or to a lone box.
            EXPECT_EQ(workspace_.undo.GetRevision() != revision,
                      ProjectText(workspace_.document) != before)
                << command << (photo ? " on a photo" : " on a box");
        }
    }
}

TEST_F(FillingCommandsTest, WeedingIsOneStep) {
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    workspace_.Select({&box});
    constexpr int kPreview = 3481;
    InDialogWith(kPreview, [](HWND dialog) {
        Click(GetDlgItem(dialog, kPreview));  // puts a line through its middle
        Key(dialog, Qt::Key_Return);
    });
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Weeding));
    // The command leaves its new object selected. The line through the middle is split by the box,
    // so there are two pieces and the frame: 1 + 2 = 3.
    const CRV_VexoObject& weeding = *workspace_.GetPage()->selection.Objects().front();
    EXPECT_EQ(weeding.name, "<Weeding>");
    EXPECT_EQ(weeding.sub_paths.size(), 3u) << "the frame, and a line on both sides of the box";
    EXPECT_EQ(workspace_.undo.GetCount(), 1u);
}

TEST_F(FillingCommandsTest, APictureIsPlacedOrRefused) {
    EXPECT_TRUE(WorkspacePlaceImageFile(workspace_, picture_));
    EXPECT_EQ(workspace_.property_sections, PropertySections::PositionAndImage);
    EXPECT_EQ(workspace_.undo.GetCount(), 1u);
    EXPECT_EQ(workspace_.GetPage()->layers.Front()->name, PathGetFileName(picture_));
    const auto bytes = FileReadAll(picture_).value();
    // Half of the file keeps the beginning that tells its type, so the importer is found and fails
    // while reading. The text written further down has no such beginning and is refused as an
    // unknown type.
    ASSERT_TRUE(FileWriteAll(picture_, std::span(bytes).first(bytes.size() / 2)));
    Answer("Failed to load the image. The file is damaged");
    EXPECT_FALSE(WorkspacePlaceImageFile(workspace_, picture_));
    ASSERT_TRUE(FileWriteAll(picture_, std::string_view("no picture")));
    Answer("The image type is not supported.");
    EXPECT_FALSE(WorkspacePlaceImageFile(workspace_, picture_));
    // Still the one step of the first placement: a refused picture adds none.
    EXPECT_EQ(workspace_.undo.GetCount(), 1u);
}

TEST_F(FillingCommandsTest, NoPathCommandEatsAPhoto) {
    for (const CommandId::Id command :
         {CommandId::Union, CommandId::Intersection, CommandId::Exclude, CommandId::FrontMinusBack,
          CommandId::BackMinusFront, CommandId::ReversePath, CommandId::ClosePath,
          CommandId::ObjectToPath, CommandId::Merge, CommandId::BreakApart}) {
        DocumentReset(workspace_.document);
        DocumentAppendPage(workspace_.document, std::make_unique<CRV_VexoPage>());
        workspace_.DocumentReplaced();
        ASSERT_TRUE(WorkspacePlaceImageFile(workspace_, picture_));
        CRV_VexoObject& photo = *workspace_.GetPage()->selection.Objects().front();
        CRV_VexoObject& box = workspace_.AddBox("box", photo.GetX() + 0.05, photo.GetY() + 0.05);
        workspace_.Select({&photo, &box});
        // The result is not checked, because a command may refuse the photo or work on the box
        // alone. What counts is that an image object is still on the page afterwards.
        workspace_.commands.Run(workspace_, command);
        const std::vector<CRV_VexoObject*> objects = Leaves(*workspace_.GetPage());
        EXPECT_TRUE(std::ranges::any_of(objects, [](const CRV_VexoObject* object) {
            return object->kind == ObjectKind::Image;
        })) << command;
    }
}

}  // namespace
