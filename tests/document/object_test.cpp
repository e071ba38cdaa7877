#include "document/object/object.h"

#include <gmock/gmock.h>

#include <cmath>

#include "document/object/group.h"
#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "foundation/xml_reader.h"
#include "tests/document/outlines.h"

using testing::ElementsAre;

namespace {

int EditsBy(const std::function<void()>& change) {
    const int before = VexoModificationCounter;
    change();
    return VexoModificationCounter - before;
}

std::unique_ptr<CRV_VexoObjectShape> BoxLike(const CRV_Bounds& bounds, double grow) {
    return MakeBox(bounds.min_x - grow, bounds.min_y - grow, bounds.Width() + 2 * grow,
                   bounds.Height() + 2 * grow);
}

// Answers with boxes, which is enough to see what objects do with the answers.
class BoxEngine : public PathEngine {
public:
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> GrowOutline(
        const CRV_VexoObject& source, const OutlineGrowth& growth) const override {
        CRV_Bounds shown = EmptyBounds;
        for (const auto& sub_path : source.sub_paths) {
            BoundsExtend(shown, SubPathGetBounds(*sub_path));
        }
        return BoxLike(shown, growth.distance);
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> SimplifyOutline(const CRV_VexoObject&,
                                                                  double) const override {
        return nullptr;
    }
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> ApplyLattice(
        const CRV_VexoLatticeSettings&, const CRV_VexoObject& object) const override {
        return BoxLike(object.bounds, 0);
    }
};

class WithEngine : public testing::Test {
protected:
    WithEngine() { SetPathEngine(std::make_unique<BoxEngine>()); }
    ~WithEngine() override { SetPathEngine(nullptr); }
};

using Decorated = WithEngine;

}  // namespace

TEST(Object, CodesForMixedValuesChangeNothing) {
    const auto box = MakeBox(0, 0, 9, 9);
    EXPECT_EQ(EditsBy([&] {
                  box->SetFillType(FillType::Mixed);
                  box->SetStrokeType(StrokeType::Mixed);
                  box->SetCutDrawType(CutDrawType::Mixed);
                  box->SetStyle(ObjectStyle::Mixed, true);
                  box->SetShadowType(ShadowType::Mixed, true);
                  EXPECT_FALSE(box->SetStrokeWidth(0));
                  EXPECT_FALSE(box->SetStrokeWidth(-1));
              }),
              0);
    EXPECT_EQ(box->appearance.style, ObjectStyle::Normal);
    EXPECT_EQ(EditsBy([&] {
                  EXPECT_TRUE(box->SetStrokeWidth(2.5));
                  EXPECT_TRUE(box->SetStrokeWidth(2.5));
              }),
              1);
}

TEST(Object, APenThatTheUserHasChangedIsAnotherOne) {
    const auto box = MakeBox(0, 0, 9, 9);
    CRV_VexoStrokePen pen;
    const auto take = [&] { box->SetStrokePen(&pen); };
    EXPECT_GT(EditsBy(take), 0);
    EXPECT_EQ(EditsBy(take), 0);
    pen.color = 0x0000FF;
    EXPECT_GT(EditsBy(take), 0);
}

TEST(Object, ContentPackagesAreListedOnce) {
    CRV_VexoObject object;
    object.AddDigiId(1, true);
    object.AddDigiId(0, true);
    object.AddDigiId(7, true);
    object.AddDigiId(7, true);
    EXPECT_THAT(object.content_ids, ElementsAre(1, 7));
    object.AddDigiId(9, false);
    EXPECT_THAT(object.content_ids, ElementsAre(9));
    CRV_VexoObject group;
    group.AddChild(std::make_unique<CRV_VexoObject>());
    EXPECT_FALSE(group.HasDigiIds());
    group.children.front()->AddDigiId(3, true);
    EXPECT_TRUE(group.HasDigiIds());
}

TEST(Object, CopiesLieWhereTheOriginalLiesAndKeepItsNodes) {
    std::mt19937 random(1);
    const auto shape = MakeRandomShape(random);
    shape->sub_paths.front()->nodes[3].smoothness = NodeSmoothness::Smooth;
    shape->SetFillColor(0x123456);
    shape->SetWeld(true);
    shape->name = "leaf";
    shape->keep_aspect_ratio = !DefaultKeepAspectRatio;
    shape->rotate_type = RotateType::Skew;
    const std::vector<CRV_Point> drawn = Places(*shape);
    shape->RotateBy(30);
    shape->Translate(2, 1);

    const auto copy = shape->Clone(true);
    EXPECT_LT(FarthestFrom(*copy, Places(*shape)), 1e-9);
    EXPECT_EQ(copy->sub_paths.front()->nodes[3].smoothness, NodeSmoothness::Smooth);
    EXPECT_TRUE(copy->sub_paths.front()->closed);
    EXPECT_EQ(copy->appearance.fill_color, 0x123456u);
    EXPECT_TRUE(copy->weld);
    EXPECT_EQ(copy->keep_aspect_ratio, !DefaultKeepAspectRatio);
    EXPECT_EQ(copy->rotate_type, RotateType::Skew);
    EXPECT_EQ(copy->name, "leaf");
    EXPECT_EQ(copy->kind, ObjectKind::Shape);
    EXPECT_NE(copy->id, shape->id);

    EXPECT_LT(FarthestFrom(*shape->Clone(false), drawn), 1e-9) << "as it was drawn";
    EXPECT_LT(FarthestFrom(*shape->ToShape(false), Places(*shape)), 1e-9);
}

TEST(Object, TakesApartIntoOneShapeForEachLine) {
    const auto rings = MakeBox(0, 0, 100, 100);
    ObjectAddRectangle(*rings, {30, 30, 70, 70});
    ObjectMoveTo(*rings, 5, 5);
    ObjectFinishPaths(*rings);
    rings->Translate(1, 0);
    rings->SetCutDrawType(CutDrawType::Draw);
    rings->SetDashPattern(LineStyleForScore());
    rings->SetWeld(true);
    std::vector<std::unique_ptr<CRV_VexoObject>> pieces;
    rings->ExpandToObjects(pieces);
    ASSERT_EQ(pieces.size(), 2u) << "a single point is no shape";
    EXPECT_NEAR(pieces[1]->GetX(), 1 + 30 / 96.0, 1e-9);
    EXPECT_EQ(pieces[1]->appearance.cutdraw_type, CutDrawType::Draw);
    EXPECT_EQ(pieces[1]->GetDashPattern(), LineStyleForScore());
    EXPECT_FALSE(pieces[1]->weld) << "they would grow together again";
    EXPECT_TRUE(rings->ToShape(false)->weld);

    rings->SetStyle(ObjectStyle::Blackout, true);
    pieces.clear();
    rings->ExpandToObjects(pieces);
    EXPECT_EQ(pieces.size(), 1u) << "without the filled hole";
}

TEST(Object, HolesCanBeFilledOrRemoved) {
    const auto letter = MakeBox(0, 0, 100, 100);
    ObjectAddRectangle(*letter, {30, 30, 70, 70});
    ObjectFinishPaths(*letter);
    letter->SetStyle(ObjectStyle::Blackout, true);
    EXPECT_TRUE(IsFilledHole(*letter, *letter->sub_paths[1]));
    EXPECT_FALSE(IsFilledHole(*letter, *letter->sub_paths[0]));
    EXPECT_EQ(letter->ToShape(false)->sub_paths.size(), 1u);
    letter->SetStyle(ObjectStyle::Normal, true);
    EXPECT_EQ(letter->ToShape(false)->sub_paths.size(), 2u);
    EXPECT_EQ(EditsBy([&] { letter->RemoveHoles(); }), 1);
    EXPECT_EQ(letter->sub_paths.size(), 1u);
}

TEST_F(Decorated, AShadowStandsForTheOutlineAndFollowsIt) {
    const auto box = MakeBox(0, 0, 96, 96);
    box->SetStyle(ObjectStyle::Shadow, true);
    EXPECT_NEAR(box->GetWidth(), 1.1, 1e-9) << "a twentieth of an inch on each side";
    box->Translate(1, 0);
    box->SetShadowSize(2);
    EXPECT_NEAR(box->GetX(), 0.9, 1e-9);
    EXPECT_EQ(EditsBy([&] { box->SetShadowSize(2); }), 0);
    const auto copy = box->Clone(true);
    EXPECT_NEAR(copy->GetX(), 0.9, 1e-9);
    const auto other = MakeBox(0, 0, 96, 96);
    ObjectCopyStyle(*other, *box, StyleParts::Style | StyleParts::Shadow);
    EXPECT_NEAR(other->GetWidth(), 1.2, 1e-9);
    box->SetStyle(ObjectStyle::Normal, true);
    EXPECT_FALSE(box->decorations.shadow_outline);
    EXPECT_NEAR(box->GetX(), 1, 1e-9);

    CRV_VexoObjectShape line;
    ObjectMoveTo(line, 0, 0);
    line.PathLineTo(50, 50);
    line.SetStyle(ObjectStyle::Shadow, true);
    EXPECT_FALSE(line.decorations.shadow_outline);
    line.PathLineTo(0, 50);
    line.ClosePaths();
    line.RebuildDecorations();
    EXPECT_TRUE(line.decorations.shadow_outline) << "as soon as there is something to surround";
}

TEST_F(Decorated, ALatticeMovesWithItsObjectAndTakesItsColours) {
    const auto box = MakeBox(0, 0, 96, 96);
    const CRV_VexoLatticeSettings settings;
    EXPECT_TRUE(box->SetLatticeSettings(&settings, true));
    ASSERT_TRUE(box->decorations.lattice_object);
    box->Translate(2, 0);
    box->SetRotationCenter(2.5, 0.5);
    box->RotateBy(90);
    EXPECT_NEAR(box->decorations.lattice_object->GetX(), box->GetX(), 1e-9);
    EXPECT_NEAR(box->decorations.lattice_object->GetY(), box->GetY(), 1e-9);
    box->SetFillColor(0xABCDEF);
    EXPECT_EQ(box->decorations.lattice_object->appearance.fill_color, 0xABCDEFu);

    const CRV_VexoRhinestoneSettings stones;
    EXPECT_TRUE(box->SetRhinestoneSettings(&stones, false));
    EXPECT_FALSE(box->decorations.lattice_settings) << "stones and a lattice exclude each other";
    EXPECT_FALSE(CRV_VexoObjectShape().SetLatticeSettings(&settings, true)) << "no outline";
}

// Like a picture.
class RefusingObject : public CRV_VexoObjectShape {
public:
    [[nodiscard]] unsigned Refusals() const override { return Refusal::All; }
};

TEST_F(Decorated, WhatAKindRefusesReachesOnlyItsNeighbours) {
    CRV_VexoObjectGroup group;
    group.AddChild(MakeBox(0, 0, 96, 96));
    auto refusing = std::make_unique<RefusingObject>();
    ObjectAddRectangle(*refusing, {100, 0, 196, 96});
    group.AddChild(std::move(refusing));
    const CRV_VexoLatticeSettings strips;
    group.SetStyle(ObjectStyle::Shadow, true);
    group.SetDashPattern(LineStyleForScore());
    EXPECT_TRUE(group.SetLatticeSettings(&strips, true));
    group.SetWeld(true);
    group.SetFillType(FillType::Color);

    const CRV_VexoObject& box = *group.children[0];
    const CRV_VexoObject& picture = *group.children[1];
    EXPECT_TRUE(box.decorations.shadow_outline && box.decorations.lattice_object && box.weld);
    EXPECT_EQ(box.GetDashPattern(), LineStyleForScore());
    EXPECT_FALSE(picture.decorations.shadow_outline || picture.decorations.lattice_object);
    EXPECT_FALSE(picture.GetDashPattern() || picture.weld);
    EXPECT_EQ(picture.appearance.style, ObjectStyle::Normal);
    EXPECT_EQ(picture.appearance.fill_type, FillType::None);
    bool weld = false;
    const CRV_VexoLineStyle* line = nullptr;
    EXPECT_EQ(group.GetWeld(weld), ValueAnswer::Common) << "the picture has no say";
    EXPECT_EQ(group.GetLineStyle(line), ValueAnswer::Common);
}

TEST(Object, IdsReadFromAFileAreNotGivenAgain) {
    ObjectReserveId(NextObjectId + 100);
    const int reserved = NextObjectId - 1;
    EXPECT_GT(CRV_VexoObject().id, reserved);
}

TEST(PathObject, FollowsItsShapeAsAPolyline) {
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 0);
    shape.PathCurveTo(0, 100, 100, 100, 100, 0);
    EXPECT_TRUE(ObjectMakePathObject(shape, false));
    ASSERT_EQ(shape.decorations.path_object->sub_paths.size(), 1u);
    EXPECT_EQ(shape.decorations.path_object->sub_paths.front()->nodes.size(), 101u);
    shape.Translate(1, 0);
    EXPECT_NEAR(shape.decorations.path_object->GetX(), 1, 1e-9);
    EXPECT_FALSE(shape.IsCut()) << "it only carries its text";

    EXPECT_NEAR(MeasuredLine(*shape.decorations.path_object).At(0).point.x, 96, 1e-9);
}

TEST(PathObject, GoesOnBeyondItsEnds) {
    CRV_VexoObjectShape line;
    ObjectMoveTo(line, 0, 0);
    line.PathLineTo(30, 40);
    EXPECT_EQ(MeasuredLine(line).At(100).point, (CRV_Point{60, 80}));
    EXPECT_EQ(MeasuredLine(line).At(-50).point, (CRV_Point{-30, -40}));
    CRV_VexoObjectShape box;
    ObjectAddRectangle(box, {0, 0, 10, 20});
    ObjectFinishPaths(box);
    EXPECT_EQ(MeasuredLine(box).At(65).point, (CRV_Point{5, 0})) << "round again";
    EXPECT_EQ(MeasuredLine(box).At(-5).point, (CRV_Point{0, 5}));
}

TEST(PathObject, FindsItsPointNearestToThePointer) {
    CRV_VexoObjectShape line;
    ObjectMoveTo(line, 0, 0);
    line.PathLineTo(96, 0);
    line.PathLineTo(96, 96);
    EXPECT_NEAR(MeasuredLine(line).NearestTo({48, 30}), 48, 1e-9);
    EXPECT_NEAR(MeasuredLine(line).NearestTo({200, 48}), 144, 1e-9);
    EXPECT_NEAR(MeasuredLine(line).NearestTo({-500, -9}), 0, 1e-9);
}

TEST(Shape, ReadsTheElementsOfTheEarlierFormats) {
    const std::string outline =
        R"(><outlines><path><pt x="10" y="20"/><pt x="106" y="20"/><pt x="106" y="116"/>)"
        R"(<pt x="10" y="116"/><pt x="10" y="20"/></path></outlines></shape>)";
    CRV_XmlReader reader;
    ASSERT_TRUE(reader.LoadFromText(R"(<shape x="3" y="4" w="2" h="0.5" weld="true")" + outline));
    CRV_VexoObjectShape newer;
    EXPECT_TRUE(newer.ReadXmlV2(reader.GetFirstChild()));
    EXPECT_NEAR(newer.GetX(), 3, 1e-9);
    EXPECT_NEAR(newer.GetY(), 4, 1e-9);
    EXPECT_NEAR(newer.GetWidth(), 2, 1e-9);
    EXPECT_NEAR(newer.GetHeight(), 0.5, 1e-9);
    EXPECT_TRUE(newer.weld);

    ASSERT_TRUE(
        reader.LoadFromText(R"(<shape x="1" y="5" w="50" h="32" advance_width="48")" + outline));
    CRV_VexoObjectShape oldest;
    EXPECT_TRUE(oldest.ReadXmlV1(reader.GetFirstChild()));
    EXPECT_NEAR(oldest.GetWidth(), 100, 1e-6);
    EXPECT_NEAR(oldest.GetHeight(), 3, 1e-6);
    EXPECT_NEAR(oldest.GetX(), 1 + 10 / 96.0, 1e-6);
    EXPECT_NEAR(oldest.GetY(), 20 / 96.0, 1e-6);

    // Their sizes and places are those of the box around the handles.
    ASSERT_TRUE(reader.LoadFromText(
        R"(<shape x="3" y="4" w="2" h="4"><outlines><path><pt x="0" y="96"/>)"
        R"(<pt x="0" y="0" t="co"/><pt x="96" y="0" t="co"/><pt x="96" y="96" t="c"/>)"
        R"(</path></outlines></shape>)"));
    CRV_VexoObjectShape curved;
    EXPECT_TRUE(curved.ReadXmlV2(reader.GetFirstChild()));
    EXPECT_NEAR(curved.GetX(), 3, 1e-9);
    EXPECT_NEAR(curved.GetY(), 5, 1e-9);
    EXPECT_NEAR(curved.GetHeight(), 3, 1e-9);

    ASSERT_TRUE(reader.LoadFromText("<shape w=\"2\"" + outline));
    CRV_VexoObjectShape broken;
    EXPECT_TRUE(broken.ReadXmlV1(reader.GetFirstChild()));
    EXPECT_TRUE(std::isfinite(broken.GetWidth()));
}
