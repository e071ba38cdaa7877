#include "workspace/commands/trace_command.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QTest>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <utility>

#include "fileio/svg/svg_importer.h"
#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "raster/png_codec.h"
#include "raster/still_importers.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/app_settings.h"
#include "workspace/importing/placement.h"
#include "workspace/undo/edit_command.h"

namespace {

constexpr int kDialogOk = 1, kDialogCancel = 2, kDialogDetail = 1148;
constexpr CRV_Point kCorners[] = {{10, 5}, {30, 5}, {30, 20}, {10, 20}};  // of the black part

class TraceCommandTest : public PlannedUser {
protected:
    TraceCommandTest() {
        EnterSpecialObjects();
        if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
            RegisterStillImporters(*registry);
    }

    // 40 x 30 pixels, black within the corners. What isn't black is clear, if wanted.
    static CRV_Image Picture(bool clear) {
        CRV_Image image;
        EXPECT_TRUE(image.SetPixels(32, 40, 30));
        for (int y = 0; y < 30; ++y) {
            for (int x = 0; x < 40; ++x) {
                const bool is_black = x >= 10 && x < 30 && y >= 5 && y < 20;
                std::uint8_t* const pixel = image.Row(y) + x * 4;
                std::fill_n(pixel, 3, is_black ? 0 : 255);
                pixel[3] = is_black || !clear ? 255 : 0;
            }
        }
        return image;
    }

    CRV_VexoObjectImage& PlaceTurned() {
        auto image = std::make_unique<CRV_VexoObjectImage>();
        EXPECT_TRUE(image->SaveImageFiles(Picture(false)));
        CRV_VexoObjectImage& placed = *image;
        WorkspacePlaceObject(workspace_, std::move(image), 0);
        placed.SetSize(-4, 2);
        placed.SetPosition(3, 4);
        placed.SetRotationCenter(4, 5);
        placed.RotateBy(33);
        return placed;
    }

    // Every corner of the black part, as the picture lies on the mat, is a corner of the outlines.
    static void ExpectOnPicture(const CRV_VexoObject& outlines, const CRV_VexoObjectImage& image) {
        std::vector<CRV_VexoObject*> leaves;
        ObjectCollectLeaves(const_cast<CRV_VexoObject&>(outlines), leaves);
        for (const CRV_Point corner : kCorners) {
            const CRV_Point wanted = MatrixTransformPoint(image.GetImageMatrix(), corner);
            double nearest = 1e9;
            for (const CRV_VexoObject* const leaf : leaves)
                for (const auto& line : leaf->sub_paths)
                    for (const CRV_VexoPathNode& node : line->nodes)
                        nearest = std::min(nearest, VectorLength(node.Position() - wanted));
            EXPECT_LT(nearest, 1) << corner.x << ' ' << corner.y;
        }
    }

    OpenWorkspace workspace_;
};

TEST_F(TraceCommandTest, OutlinesLieOnTheSelectedPicture) {
    const CRV_VexoObjectImage& image = PlaceTurned();
    for (const TraceMode mode : {TraceMode::Monochrome, TraceMode::Color}) {
        for (const bool with_picture : {false, true}) {
            workspace_.Select({const_cast<CRV_VexoObjectImage*>(&image)});
            AppSettings.tracebitmap_mode = mode;
            workspace_.trace_settings.addImageLayer = with_picture;
            const std::size_t steps = workspace_.undo.GetCount();
            Press(kDialogOk);
            ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
            EXPECT_EQ(workspace_.undo.GetCount(), steps + 1);
            const CRV_VexoObject& made = *workspace_.GetPage()->selection.Objects().front();
            ASSERT_NE(&made, &image);
            if (with_picture) {
                ASSERT_EQ(made.children.size(), 2u);
                EXPECT_EQ(made.GetChild(0)->name, "Print");
                EXPECT_EQ(made.GetChild(1)->name, "Cut");
                ExpectOnPicture(*made.GetChild(1), image);
            } else {
                ExpectOnPicture(made, image);
            }
        }
    }
}

TEST_F(TraceCommandTest, EnterTracesTheSelectedPicture) {
    CRV_VexoObjectImage& image = PlaceTurned();
    const CRV_VexoObject& name = workspace_.AddBox("name on it", 4, 5);
    workspace_.Select({&image});
    PressNext(Qt::Key_Return);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
    const CRV_VexoObject& made = *workspace_.GetPage()->selection.Objects().front();
    EXPECT_NE(&made, &image);
    EXPECT_EQ(made.layer->GetPreviousSibling(), image.layer);
    EXPECT_EQ(made.layer->GetNextSibling(), name.layer);
}

TEST_F(TraceCommandTest, OutlinesLieOnThePictureInATurnedGroup) {
    const CRV_VexoObjectImage& image = PlaceTurned();
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 1);
    workspace_.Select({const_cast<CRV_VexoObjectImage*>(&image), &box});
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Group));
    CRV_VexoObject& group = *workspace_.GetPage()->selection.Objects().front();
    ASSERT_EQ(group.children.size(), 2u);
    group.SetSize(7, 3);
    group.RotateBy(-20);
    std::vector<CRV_VexoObject*> leaves;
    ObjectCollectLeaves(group, leaves);
    const auto member = std::ranges::find(leaves, ObjectKind::Image, &CRV_VexoObject::kind);
    ASSERT_NE(member, leaves.end());
    const auto& turned = dynamic_cast<const CRV_VexoObjectImage&>(**member);

    workspace_.trace_settings.addImageLayer = true;
    Press(kDialogOk);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
    const CRV_VexoObject& made = *workspace_.GetPage()->selection.Objects().front();
    ASSERT_NE(&made, &group);
    ASSERT_EQ(made.children.size(), 2u);
    ExpectOnPicture(*made.GetChild(1), turned);
    const auto& copy = dynamic_cast<const CRV_VexoObjectImage&>(*made.GetChild(0));
    for (const CRV_Point corner : kCorners) {
        const CRV_Point wanted = MatrixTransformPoint(turned.GetImageMatrix(), corner);
        const CRV_Point place = MatrixTransformPoint(copy.GetImageMatrix(), corner);
        EXPECT_LT(VectorLength(place - wanted), 0.1) << corner.x << ' ' << corner.y;
    }
}

// Colours that lie in each other are one shape to the knife, once they are printed, and a grain of
// dust is none.
TEST_F(TraceCommandTest, EachPrintedShapeIsCutOnce) {
    constexpr struct {
        int left, top, right, bottom;
        std::uint8_t red, green, blue;
    } kBlocks[] = {{50, 50, 350, 350, 255, 230, 0},
                   {100, 100, 300, 300, 230, 0, 0},
                   {150, 150, 250, 250, 0, 0, 0},
                   {450, 100, 550, 300, 0, 0, 200},
                   {480, 340, 483, 343, 0, 0, 200}};
    CRV_Image sticker;
    ASSERT_TRUE(sticker.SetPixels(24, 600, 400));
    sticker.Fill(0xFFFFFF);
    for (const auto& block : kBlocks)
        for (int y = block.top; y < block.bottom; ++y)
            for (int x = block.left; x < block.right; ++x)
                std::ranges::copy(std::array{block.red, block.green, block.blue},
                                  sticker.Row(y) + x * 3);
    auto picture = std::make_unique<CRV_VexoObjectImage>();
    ASSERT_TRUE(picture->SaveImageFiles(sticker));
    CRV_VexoObjectImage& image = *picture;
    WorkspacePlaceObject(workspace_, std::move(picture), 0);

    constexpr int kBreakApart = 1169;
    for (const bool with_picture : {true, false}) {
        for (const bool break_apart : {false, true}) {
            workspace_.Select({&image});
            AppSettings.tracebitmap_mode = TraceMode::Color;
            workspace_.trace_settings.addImageLayer = with_picture;
            InDialogWith(kDialogOk, [break_apart](HWND dialog) {
                if (break_apart) Click(GetDlgItem(dialog, kBreakApart));
                Click(GetDlgItem(dialog, kDialogOk));
            });
            ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
            std::vector<CRV_VexoObject*> leaves;
            ObjectCollectLeaves(*workspace_.GetPage()->selection.Objects().front(), leaves);
            std::size_t lines = 0;
            for (const CRV_VexoObject* const leaf : leaves)
                if (leaf->IsCut()) lines += leaf->sub_paths.size();
            EXPECT_EQ(lines, with_picture ? 2u : 1u + 3u + 3u + 3u) << break_apart;
        }
    }
}

// Photographed on paper: a hole of a millimetre to hang it, and grain everywhere.
TEST_F(TraceCommandTest, AnEarringKeepsItsHole) {
    constexpr int kSide = 600, kEarring = 250, kHoleAt = 80, kNodeCount = 1256;
    constexpr int kWithPicture = 1171, kBlackout = 1173;
    for (const double millimetres : {20.0, 70.0}) {
        const double hole = kEarring / millimetres;  // its radius
        CRV_Image photo;
        ASSERT_TRUE(photo.SetPixels(24, kSide, kSide));
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x) {
                const bool is_earring = std::hypot(x - kSide / 2, y - kSide / 2) < kEarring &&
                                        std::hypot(x - kSide / 2, y - kHoleAt) > hole;
                const bool is_grain = x % 40 < 2 && y % 40 < 2;
                std::fill_n(photo.Row(y) + x * 3, 3, is_earring != is_grain ? 20 : 230);
            }
        auto picture = std::make_unique<CRV_VexoObjectImage>();
        ASSERT_TRUE(picture->SaveImageFiles(photo));
        CRV_VexoObjectImage& image = *picture;
        WorkspacePlaceObject(workspace_, std::move(picture), 0);
        const double inches = millimetres / 25.4 * kSide / (2 * kEarring);
        image.SetSize(inches, inches);
        for (const TraceMode mode : {TraceMode::Monochrome, TraceMode::Color}) {
            SCOPED_TRACE(std::to_string(millimetres) + (mode == TraceMode::Color ? " color" : ""));
            workspace_.Select({&image});
            AppSettings.tracebitmap_mode = mode;
            workspace_.trace_settings.addImageLayer = false;
            const auto nodes = [] {
                return WindowText(GetDlgItem(FindDialog(kNodeCount), kNodeCount));
            };
            const auto tick = [](int box) {
                ClickAt(GetDlgItem(FindDialog(kNodeCount), box), {8, 8});
            };
            std::string before, shown;
            InDialogWith(kDialogOk, [&](HWND) {
                before = nodes();
                tick(kWithPicture);
            });
            When(
                "a preview without grain", [&] { return nodes() != before; },
                [&] {
                    shown = nodes();
                    tick(kBlackout);
                });
            When(
                "a preview without holes", [&] { return nodes() != shown; },
                [&] { tick(kBlackout); });
            When(
                "the earlier one", [&] { return nodes() == shown; },
                [&] { Click(GetDlgItem(FindDialog(kDialogOk), kDialogOk)); });
            ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
            const CRV_VexoObject& made = *workspace_.GetPage()->selection.Objects().front();
            ASSERT_EQ(made.children.size(), 2U);
            std::vector<CRV_VexoObject*> leaves;
            ObjectCollectLeaves(*made.children[1], leaves);
            ASSERT_EQ(leaves.size(), 1U);
            EXPECT_EQ(leaves.front()->sub_paths.size(), 2U) << "the earring and its hole";
            EXPECT_EQ(std::to_string(made.children[1]->CountAnchorNodes()), shown);
        }
    }
}

// Whatever is selected, and however the picture was mirrored and turned.
TEST_F(TraceCommandTest, ASecondTraceTakesThePlaceOfTheFirst) {
    CRV_VexoObjectImage& image = PlaceTurned();
    image.name = "photo";
    workspace_.trace_settings.addImageLayer = true;
    const auto trace = [&](CRV_VexoObject* picture) {
        if (picture) workspace_.Select({picture});
        Press(kDialogOk);
        ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
        workspace_.GetPage()->selection.Objects().front()->name = "sticker";
    };
    const auto count_cut = [&] { return PageCollectCutObjects(workspace_.GetPage()).size(); };
    trace(&image);
    EXPECT_EQ(count_cut(), 1u);
    workspace_.AddBox("text on it", 3, 4);
    const std::string rows = workspace_.Rows();
    const std::size_t steps = workspace_.undo.GetCount();
    trace(&image);
    trace(nullptr);
    EXPECT_EQ(workspace_.Rows(), rows);
    EXPECT_EQ(workspace_.undo.GetCount(), steps + 2);
    WorkspaceUndo(workspace_);
    EXPECT_EQ(count_cut(), 2u);
    EXPECT_EQ(workspace_.Rows(), rows);

    // One that lies elsewhere is another sticker.
    const auto object_at = [&](int row) {
        return workspace_.GetPage()->layers.At(row)->GetObject(0);
    };
    object_at(1)->SetRotationCenter(object_at(1)->GetCenter().x, object_at(1)->GetCenter().y);
    object_at(1)->RotateBy(180);
    trace(object_at(0));
    EXPECT_EQ(count_cut(), 2u);
    object_at(1)->Translate(3, 0);
    trace(object_at(0));
    EXPECT_EQ(count_cut(), 3u);
    trace(object_at(1));
    EXPECT_EQ(count_cut(), 3u);
}

TEST_F(TraceCommandTest, AStickerTracedAgainStaysInItsGroup) {
    CRV_VexoObjectImage& image = PlaceTurned();
    workspace_.trace_settings.addImageLayer = true;
    Press(kDialogOk);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
    PageDeleteObject(*workspace_.GetPage(), image);
    CRV_VexoObject& sticker = *workspace_.GetPage()->selection.Objects().front();
    workspace_.Select({&sticker, &workspace_.AddBox("caption", 3, 8)});
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Group));
    CRV_VexoObject* const group = workspace_.GetPage()->selection.Objects().front();
    const std::string rows = workspace_.Rows();
    for (int i = 0; i < 2; ++i) {
        Press(kDialogOk);
        ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
        EXPECT_EQ(workspace_.Rows(), rows);
        EXPECT_EQ(workspace_.GetPage()->selection.Objects(), ObjectList{group});
        group->RotateBy(20);
    }
}

TEST_F(TraceCommandTest, ATypedNumberIsKeptWhenTheDialogIsCancelled) {
    workspace_.Select({&PlaceTurned()});
    InDialogWith(kDialogOk, [](HWND dialog) {
        const HWND detail = GetDlgItem(dialog, kDialogDetail);
        Click(detail);
        Key(detail, Qt::Key_A, Qt::ControlModifier);
        Type(detail, "10");
        Click(GetDlgItem(dialog, kDialogCancel));
    });
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
    EXPECT_EQ(workspace_.trace_settings.turdSize, 90);
}

// A ring on a picture that is larger than its pixels, and turned.
TEST_F(TraceCommandTest, TheSavedDrawingHasTheOutlinesThatOkMakes) {
    const UserFolder folder;
    const std::string path = folder.In("traced.svg");
    CRV_Image ring = Picture(false);
    for (int y = 10; y < 15; ++y) std::fill_n(ring.Row(y) + 15 * 4, 10 * 4, 255);
    auto picture = std::make_unique<CRV_VexoObjectImage>();
    ASSERT_TRUE(picture->SaveImageFiles(ring));
    CRV_VexoObjectImage& image = *picture;
    WorkspacePlaceObject(workspace_, std::move(picture), 0);
    image.SetSize(4, 3);
    image.SetPosition(3, 4);
    image.RotateBy(20);
    constexpr int kSave = 1152, kBlackout = 1173;
    for (const TraceMode mode : {TraceMode::Monochrome, TraceMode::Color}) {
        for (const bool blackout : {false, true}) {
            AppSettings.tracebitmap_mode = mode;
            workspace_.trace_settings.blackout = false;
            workspace_.Select({&image});
            InDialogWith(kSave, [blackout](HWND dialog) {
                if (blackout) ClickAt(GetDlgItem(dialog, kBlackout), {8, 8});
                Click(GetDlgItem(dialog, kSave));
            });
            When(
                "the file dialog",
                [] { return qobject_cast<QFileDialog*>(QApplication::activeModalWidget()); },
                [&path] {
                    auto* const dialog = QApplication::activeModalWidget();
                    dialog->findChild<QLineEdit*>("fileNameEdit")->setText(path.c_str());
                    QTest::keyClick(dialog->windowHandle(), Qt::Key_Return);
                });
            Press(kDialogOk);
            ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
            const CRV_VexoObject& made = *workspace_.GetPage()->selection.Objects().front();
            const auto read = CRV_VexoObjectImporterSvg().Import(path);
            ASSERT_TRUE(read);
            EXPECT_NEAR(read->GetWidth(), made.GetWidth(), 0.001);
            EXPECT_NEAR(read->GetHeight(), made.GetHeight(), 0.001);
            const auto count = [](const CRV_VexoObject& outlines) {
                std::vector<CRV_VexoObject*> leaves;
                ObjectCollectLeaves(const_cast<CRV_VexoObject&>(outlines), leaves);
                std::size_t lines = 0;
                for (const CRV_VexoObject* const leaf : leaves) lines += leaf->sub_paths.size();
                return lines;
            };
            EXPECT_EQ(count(*read), count(made));
            EXPECT_EQ(count(made), blackout ? 1u : 2u);
            std::remove(path.c_str());
        }
    }
}

TEST_F(TraceCommandTest, APngIsCutAroundItsOpaqueParts) {
    const UserFolder folder;
    const std::string path = folder.In("logo.png");
    ASSERT_TRUE(WriteImagePngFile(Picture(true), path));
    ASSERT_TRUE(WorkspaceImportFile(workspace_, path));
    const CRV_VexoObject& group = *workspace_.GetPage()->selection.Objects().front();
    ASSERT_EQ(group.children.size(), 2u);
    const auto* const image = dynamic_cast<const CRV_VexoObjectImage*>(group.GetChild(0));
    ASSERT_NE(image, nullptr);
    ExpectOnPicture(*group.GetChild(1), *image);

    const auto count_cut = [&] { return PageCollectCutObjects(workspace_.GetPage()).size(); };
    EXPECT_EQ(count_cut(), 1u);
    Press(kDialogOk);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
    EXPECT_EQ(count_cut(), 1u) << "the new outlines alone";
    EXPECT_TRUE(workspace_.GetPage()->selection.Objects().front()->IsCut());
    WorkspaceUndo(workspace_);
    EXPECT_EQ(count_cut(), 1u);
    EXPECT_EQ(workspace_.GetPage()->layers.size(), 1u);

    workspace_.Select({workspace_.GetPage()->layers.At(0)->GetObject(0)});
    workspace_.trace_settings.addImageLayer = true;
    Press(kDialogOk);
    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
    EXPECT_EQ(workspace_.GetPage()->layers.size(), 1u) << "it isn't cut twice";

    ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::Ungroup));
    EXPECT_EQ(count_cut(), 1u);
    for (const bool with_picture : {false, true}) {
        workspace_.trace_settings.addImageLayer = with_picture;
        PageSelectAll(*workspace_.GetPage(), true);
        Press(kDialogOk);
        ASSERT_TRUE(workspace_.commands.Run(workspace_, CommandId::TraceImage));
        EXPECT_EQ(count_cut(), 1u) << workspace_.Rows();
        WorkspaceUndo(workspace_);
    }
}

}  // namespace
