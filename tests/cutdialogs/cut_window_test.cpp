#include <gmock/gmock.h>

#include <QImage>
#include <QRegion>
#include <QScrollBar>
#include <QTreeWidget>
#include <algorithm>
#include <utility>

#include "foundation/string_buffer.h"
#include "geometry/engine_object.h"
#include "platform/windows/native_windows.h"
#include "tests/cutdialogs/cut_user.h"
#include "tests/cutter/spoken_lines.h"

namespace {

constexpr int kCut = IDOK, kStop = IDCANCEL;
constexpr int kSettings = 3609;

// What the user sees before the cut.
class CutWindow : public CutUser {
protected:
    static void ChooseTool(HWND dialog, int tool) {
        constexpr int kTool = 3614;
        const HWND tools = GetDlgItem(dialog, kTool);
        SendMessageA(tools, CB_SETCURSEL, static_cast<WPARAM>(tool), 0);
        SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(kTool, CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(tools));
    }
};

TEST_F(CutWindow, TellsWhenShapesReachBeyondTheMaterial) {
    constexpr int kNote = 3640;
    AddBox(500, 200, 96, 96, 0x0000FF);
    struct Case {
        int width, height;
        MatUnits units;
        const char* size;
    };
    for (const auto& [width, height, units, size] :
         {Case{12000, 12000, MatUnits::Inches, ""},
          {7000, 6500, MatUnits::Inches, ""},
          {5000, 6000, MatUnits::Inches, "6 x 5 inches"},
          {3940, 5830, MatUnits::Millimetres, "148 x 100 mm"},
          {3940, 5830, MatUnits::Centimetres, "14.8 x 10 cm"}}) {
        ASSERT_TRUE(DocumentSetMaterialSize(document_, width, height));
        document_.units = units;
        const std::string text =
            FormatText("Shapes reach beyond the material (%s). Only what lies on it is cut.", size);
        const std::string note = *size == 0 ? "" : text;
        InDialogWith(kSettings, [note](HWND dialog) {
            EXPECT_EQ(WindowText(GetDlgItem(dialog, kNote)), note);
            EXPECT_EQ(IsWindowVisible(GetDlgItem(dialog, kNote)), !note.empty());
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
}

// What lies beside the mat was put aside.
TEST_F(CutWindow, TellsWhenAShapeReachesOverTheEdgeOfTheMat) {
    ASSERT_TRUE(DocumentSetMatSize(document_, 12000, 12000));
    AddBox(500, 200, 96, 96, 0x0000FF);
    for (const double x : {12 * 96 + 10, 12 * 96 - 95}) {
        AddBox(x, 200, 96, 96, 0x0000FF);
        const bool told = x < 12 * 96;
        InDialogWith(kSettings, [told](HWND dialog) {
            EXPECT_EQ(IsWindowVisible(GetDlgItem(dialog, 3640)), told);
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
}

// On a roll of 23.62 inches, whose whole length shows.
TEST_F(CutWindow, ThePictureShowsWhereTheMachineCuts) {
    constexpr double kLength = 72, kWidth = 23.62, kSteps = 1016;
    constexpr int kAround = 20;  // pixels
    ASSERT_TRUE(DocumentSetMatSize(document_, 72000, 23620));
    AddBox(96, 96, 960, 480, 0x0000FF);
    AddBox(1440, 1152, 384, 864, 0x0000FF);
    CRV_VexoObject& far_box = AddBox(0, 0, 576, 672, 0x0000FF);
    PlayedCutter roland(clock_, "Roland");
    const auto expect_shown = [&](CRV_VexoCutter& cutter, const PlayedMachine& machine) {
        CutterManagerFind(kUserCutters)->current = &cutter;
        QImage picture;
        InDialogWith(kSettings, [&picture](HWND dialog) {
            picture = NativeWidget(GetDlgItem(dialog, kSettings))->grab().toImage();
            Click(GetDlgItem(dialog, kCut));
        });
        Answer("Cutting data was sent to the cutting machine");
        StartCut(cutter);

        const bool upright = document_.orientation == MatOrientation::Vertical;
        const QSizeF mat = upright ? QSizeF(kWidth, kLength) : QSizeF(kLength, kWidth);
        const double inch = std::min((picture.width() - 2 * kAround) / mat.width(),
                                     (picture.height() - 2 * kAround) / mat.height());
        const CutLines lines = FollowPlotter(machine.Received());
        EXPECT_EQ(lines.size(), 3U);
        QRegion inside, around;
        for (const CutLine& line : lines) {
            QPolygonF shape;
            for (const CRV_Point steps : line) {
                const double along = kLength - steps.y / kSteps;
                const double from_left =
                    &cutter == &roland ? steps.x / kSteps : kWidth - steps.x / kSteps;
                shape << (upright ? QPointF(from_left, along)
                                  : QPointF(along, kWidth - from_left)) *
                                 inch +
                             QPointF(kAround, kAround);
            }
            const QRect box = shape.boundingRect().toRect();
            inside += box.adjusted(1, 1, -1, -1);
            around += box.adjusted(-1, -1, 1, 1);
        }
        int wrong = 0;
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x) {
                const QColor color = picture.pixelColor(x, y);
                const bool red = color.red() > 200 && color.green() < 100;
                wrong += red ? !around.contains(QPoint(x, y)) : inside.contains(QPoint(x, y));
            }
        }
        EXPECT_EQ(wrong, 0) << cutter.brand.company << upright;
    };
    for (const bool upright : {true, false}) {
        document_.orientation = upright ? MatOrientation::Vertical : MatOrientation::Horizontal;
        far_box.SetPosition(upright ? 2 : 60, upright ? 60 : 2);
        for (const CutMode mode : {CutMode::Wysiwyg, CutMode::Origin}) {
            for (CRV_VexoCutter* const cutter : {&cutter_, &roland}) {
                cutter->GetSettings().cutMode = mode;
                cutter->GetSettings().holder = ToolHolder::Pen;
            }
            expect_shown(cutter_, PlayedMachine());
            expect_shown(roland, PlayedMachine({.vendorId = 0x0B75, .productId = 0x017D}));
        }
    }
}

// Also a name on a card that is welded to what was added later.
TEST_F(CutWindow, ThePictureShowsWhatLiesOnTop) {
    constexpr ObjectColor kRed = 0x0000FF, kGreen = 0x00FF00;
    AddBox(200, 200, 752, 752, kRed);
    AddBox(300, 300, 552, 552, kGreen);
    CRV_VexoObject& name = AddBox(476, 476, 200, 200, kRed);
    AddBox(900, 200, 152, 152, kGreen);
    for (const bool welds : {false, true}) {
        if (welds) {
            for (CRV_VexoObject* const object : PageCollectCutObjects(document_.current_page))
                object->SetWeld(true);
            name.SetCutDrawType(CutDrawType::Draw);
        }
        InDialogWith(kSettings, [welds](HWND dialog) {
            const QImage picture = NativeWidget(GetDlgItem(dialog, kSettings))->grab().toImage();
            const int middle = std::min(picture.width(), picture.height()) / 2;
            EXPECT_EQ(picture.pixelColor(middle, middle), QColor(Qt::red)) << welds;
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
}

// A seam would look like a line to cut.
TEST_F(CutWindow, ThePictureShowsNoSeamsInWeldedShapes) {
    EnterPathEngine();
    for (const auto& [x, width] : {std::pair{200.0, 372.4}, {572.4, 379.6}}) {
        CRV_VexoObject& half = AddBox(x, 200, width, 752, 0x0000FF);
        half.SetStrokeType(StrokeType::None);
        half.SetWeld(true);
    }
    InDialogWith(kSettings, [](HWND dialog) {
        const QImage picture = NativeWidget(GetDlgItem(dialog, kSettings))->grab().toImage();
        const int middle = std::min(picture.width(), picture.height()) / 2;
        for (int x = middle - 20; x < middle + 20; ++x)
            EXPECT_EQ(picture.pixelColor(x, middle), QColor(Qt::red)) << x - middle;
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
}

TEST_F(CutWindow, TellsWhichLinesLieOnOthers) {
    constexpr int kNote = 3644, kColors = 3612;
    const auto note = [](HWND dialog) { return WindowText(GetDlgItem(dialog, kNote)); };
    cutter_.GetSettings().holder = ToolHolder::Blade;
    AddBox(100, 200, 96, 96, 0x0000FF);
    InDialogWith(kSettings, [](HWND dialog) {
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, kNote)));
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
    AddBox(100, 200, 96, 96, 0x0000FF);
    AddBox(100, 200, 96, 96, 0x00FF00);
    InDialogWith(kSettings, [&](HWND dialog) {
        constexpr char kTwo[] = "2 lines lie exactly on others. The blade goes there only once.";
        EXPECT_EQ(note(dialog), kTwo);
        ChooseTool(dialog, 1);
        EXPECT_EQ(note(dialog), "") << "a pen does no harm";
        ChooseTool(dialog, 0);
        EXPECT_EQ(note(dialog), kTwo);
        const HWND colors = GetDlgItem(dialog, kColors);
        SetFocus(colors);
        Key(dialog, Qt::Key_Down);
        Key(dialog, Qt::Key_Space);
        WindowTest::Run(dialog);
        EXPECT_EQ(note(dialog), "1 line lies exactly on another. The blade goes there only once.");
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
}

TEST_F(CutWindow, TellsWhichSidesAreCutTwice) {
    constexpr int kNote = 3647;
    cutter_.GetSettings().holder = ToolHolder::Blade;
    AddBox(100, 200, 96, 96, 0x0000FF);
    CRV_VexoObject& neighbor = AddBox(196, 200, 96, 96, 0x00FF00);
    for (const bool draws : {false, true}) {
        if (draws) neighbor.SetCutDrawType(CutDrawType::Draw);
        InDialogWith(kSettings, [&](HWND dialog) {
            EXPECT_EQ(WindowText(GetDlgItem(dialog, kNote)),
                      draws ? ""
                            : "1 side lies on another and is cut twice. Leave a gap, or choose "
                              "Union to make one piece.");
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
}

// A card keeps its slits, but a sticker would be slit.
TEST_F(CutWindow, TellsWhichLinesGetNoBorder) {
    constexpr int kNote = 3648, kColors = 3612;
    EnterPathEngine();
    cutter_.GetSettings().holder = ToolHolder::Blade;
    CRV_VexoObject& icon = AddBox(100, 200, 96, 96, 0x888888);
    for (const double y : {230, 260}) {
        icon.PathBeginAt(120, y);
        icon.PathLineToDeferred(180, y);
    }
    ObjectFinishPaths(icon);
    InDialogWith(kSettings, [](HWND dialog) {
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, kNote)));
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();

    icon.SetStyle(ObjectStyle::Shadow, true);
    PlayedMachine machine;
    for (const bool only_prints_them : {false, true}) {
        InDialogWith(kSettings, [&](HWND dialog) {
            const HWND note = GetDlgItem(dialog, kNote);
            EXPECT_THAT(WindowText(note), testing::StartsWith("2 lines get no border"));
            ChooseTool(dialog, 1);
            EXPECT_EQ(WindowText(note), "") << "a pen does no harm";
            ChooseTool(dialog, 0);
            EXPECT_NE(WindowText(note), "");
            if (only_prints_them) {
                SetFocus(GetDlgItem(dialog, kColors));
                Key(dialog, Qt::Key_Home);  // before all other colors
                Key(dialog, Qt::Key_Space);
                WindowTest::Run(dialog);
                EXPECT_EQ(WindowText(note), "");
            }
            Click(GetDlgItem(dialog, kCut));
        });
        Answer("Cutting data was sent to the cutting machine");
        machine.Clear();
        StartCut();
        EXPECT_EQ(FollowPlotter(machine.Received()).size(), only_prints_them ? 1U : 3U);
    }
}

// At the machine's origin the picture shows a drawn name beside its card, not in the corner.
TEST_F(CutWindow, TellsWhenTheRestWouldBeginElsewhere) {
    constexpr int kNote = 3646, kPlace = 3615, kColors = 3612;
    const auto is_told = [](HWND dialog) {
        WindowTest::Run(dialog);
        return !WindowText(GetDlgItem(dialog, kNote)).empty();
    };
    const auto choose_place = [](HWND dialog, int place) {
        const HWND places = GetDlgItem(dialog, kPlace);
        SendMessageA(places, CB_SETCURSEL, static_cast<WPARAM>(place), 0);
        SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(kPlace, CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(places));
    };
    AddBox(100, 200, 96, 96, 0x0000FF);
    CRV_VexoObject& other = AddBox(400, 200, 96, 96, 0x00FF00);
    for (const bool draws : {false, true}) {
        if (draws) other.SetCutDrawType(CutDrawType::Draw);
        InDialogWith(kSettings, [&](HWND dialog) {
            choose_place(dialog, 1);
            EXPECT_FALSE(is_told(dialog));
            SetFocus(GetDlgItem(dialog, kColors));
            Key(dialog, Qt::Key_Space);
            EXPECT_EQ(is_told(dialog), !draws) << "a pen and a blade go by all colours";
            choose_place(dialog, 0);
            EXPECT_FALSE(is_told(dialog));
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
    other.SetVisible(false, true);
    InDialogWith(kSettings, [&](HWND dialog) {
        choose_place(dialog, 1);
        EXPECT_TRUE(is_told(dialog)) << "what is hidden may be cut later";
        choose_place(dialog, 0);
        EXPECT_FALSE(is_told(dialog));
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
}

TEST_F(CutWindow, TellsWhenARollGoesInWithItsLongSide) {
    constexpr int kNote = 3650, kOtherNote = 3640;
    AddBox(100, 200, 96, 96, 0x0000FF);
    // Lettering that is longer than the mat is cut in two goes.
    AddBox(100, 200, 96 * 100, 96, 0x0000FF);
    struct Case {
        int width, height;  // of the lying mat
        MatUnits units;
        const char* side;
    };
    for (const auto& [width, height, units, side] :
         {Case{23620, 72000, MatUnits::Inches, "72 inches"},
          {12000, 59055, MatUnits::Millimetres, "1500 mm"},
          {72000, 23620, MatUnits::Inches, nullptr},
          {24000, 24000, MatUnits::Inches, nullptr},
          {12000, 24000, MatUnits::Inches, nullptr},
          {48000, 30000, MatUnits::Inches, nullptr}}) {
        ASSERT_TRUE(DocumentSetMatSize(document_, width, height));
        document_.units = units;
        InDialogWith(kSettings, [side](HWND dialog) {
            const HWND note = GetDlgItem(dialog, kNote);
            EXPECT_EQ(IsWindowVisible(note), side != nullptr);
            EXPECT_THAT(WindowText(note), testing::HasSubstr(side ? side : ""));
            EXPECT_TRUE(IsWindowVisible(GetDlgItem(dialog, kOtherNote)));
            Click(GetDlgItem(dialog, kStop));
        });
        StartCut();
    }
}

// A bar below the colours would hide the last one that has room.
TEST_F(CutWindow, ShowsThatThereAreMoreColours) {
    EnterPathEngine();
    cutter_.GetSettings().holder = ToolHolder::Blade;
    AddBox(1100, 200, 96, 96, 0);
    AddBox(196, 200, 96, 96, 0);
    CRV_VexoObject& stroke = AddBox(500, 200, 96, 96, 0);
    stroke.sub_paths.front()->nodes.pop_back();
    stroke.SetStyle(ObjectStyle::Shadow, true);
    for (const int color : {0, 0xFF, 0xFF00, 0xFF0000, 0xFFFF, 0xFFFF00, 0xFF00FF})
        AddBox(100, 200, 96, 96, static_cast<ObjectColor>(color));
    ASSERT_TRUE(DocumentSetMatSize(document_, 12000, 12000));
    InDialogWith(kSettings, [](HWND dialog) {
        for (const int note : {3640, 3644, 3647, 3648})
            EXPECT_NE(WindowText(GetDlgItem(dialog, note)), "") << note;
        const auto* const colors =
            qobject_cast<QTreeWidget*>(NativeWidget(GetDlgItem(dialog, 3612)));
        ASSERT_NE(colors, nullptr);
        WindowTest::Run(dialog);
        const QRect third = colors->visualItemRect(colors->topLevelItem(2));
        EXPECT_TRUE(colors->viewport()->rect().contains(third)) << "below four notes";
        EXPECT_TRUE(colors->verticalScrollBar()->isVisible());
        EXPECT_FALSE(colors->horizontalScrollBar()->isVisible());
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();
}

// Names that a pen has written aren't cut out.
TEST_F(CutWindow, LeavesWhatIsDrawnToThePen) {
    constexpr int kNote = 3645, kColors = 3612;
    const auto expect = [](HWND dialog, const std::string& ticks, const std::string& note) {
        std::string shown;
        for (WPARAM row = 0; row < ticks.size(); ++row) {
            const LRESULT state =
                SendDlgItemMessageA(dialog, kColors, LVM_GETITEMSTATE, row, LVIS_STATEIMAGEMASK);
            shown += state == 0x2000 ? 'x' : '-';
        }
        EXPECT_EQ(shown, ticks);
        EXPECT_EQ(WindowText(GetDlgItem(dialog, kNote)), note);
    };
    constexpr char kBladeCuts[] = "The blade cuts the lines that are to be drawn.";
    constexpr char kPenDraws[] = "The pen draws the lines that are to be cut.";
    CRV_VexoObject& name = AddBox(100, 200, 96, 96, 0);
    name.SetCutDrawType(CutDrawType::Draw);
    InDialogWith(kSettings, [&](HWND dialog) {
        expect(dialog, "x", "");
        ChooseTool(dialog, 0);
        expect(dialog, "x", kBladeCuts);
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();

    CRV_VexoObject& card = AddBox(400, 200, 96, 96, 0);  // of the same color
    card.SetStrokeType(StrokeType::Pen);
    InDialogWith(kSettings, [&](HWND dialog) {
        expect(dialog, "xx", kPenDraws);
        ChooseTool(dialog, 0);
        expect(dialog, "-x", kBladeCuts);
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();

    card.SetStrokeType(StrokeType::Color);
    InDialogWith(kSettings, [&](HWND dialog) {
        expect(dialog, "xx", kPenDraws);
        ChooseTool(dialog, 0);
        expect(dialog, "-x", "");
        ChooseTool(dialog, 1);
        expect(dialog, "xx", kPenDraws);
        ChooseTool(dialog, 0);
        SetFocus(GetDlgItem(dialog, kColors));
        Key(dialog, Qt::Key_Space);
        WindowTest::Run(dialog);
        expect(dialog, "xx", kBladeCuts);
        Click(GetDlgItem(dialog, kStop));
    });
    StartCut();

    cutter_.GetSettings().holder = ToolHolder::Blade;
    PlayedMachine machine;
    InDialogWith(kSettings, [&](HWND dialog) {
        expect(dialog, "-x", "");
        Key(dialog, Qt::Key_Return);
    });
    Answer("Cutting data was sent to the cutting machine");
    StartCut();
    EXPECT_EQ(FollowPlotter(machine.Received()).size(), 1U);
}

}  // namespace
