#include "document/object/group.h"

#include <gtest/gtest.h>

#include "tests/document/fake_text.h"

namespace {

std::unique_ptr<CRV_VexoObjectGroup> GroupOf(std::initializer_list<ObjectColor> colors) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    for (const ObjectColor color : colors) {
        auto box = MakeBox(0, 0, 10, 10);
        box->SetFillColor(color);
        group->AddChild(std::move(box));
    }
    return group;
}

}  // namespace

TEST(Group, TellsTheValueThatAllMembersShare) {
    const struct {
        std::initializer_list<ObjectColor> colors;
        ValueAnswer answer;
    } cases[] = {{{}, ValueAnswer::Nothing},
                 {{5}, ValueAnswer::Common},
                 {{5, 5}, ValueAnswer::Common},
                 {{5, 5, 7}, ValueAnswer::Differs}};
    for (const auto& [colors, answer] : cases) {
        ObjectColor color = 99;
        auto group = GroupOf(colors);
        EXPECT_EQ(group->GetFillColor(color), answer);
        EXPECT_EQ(color, colors.size() == 0 ? 99u : 5u);

        auto outer = GroupOf({5});
        outer->AddChild(std::move(group));
        const bool differs = answer == ValueAnswer::Differs;
        EXPECT_EQ(outer->GetFillColor(color), differs ? answer : ValueAnswer::Common);
    }
}

TEST(Group, CodesForMixedValuesAreNeverStored) {
    auto group = GroupOf({1, 2});
    group->SetFillType(FillType::Mixed);
    group->SetStrokeType(StrokeType::Mixed);
    group->SetCutDrawType(CutDrawType::Mixed);
    group->SetStyle(ObjectStyle::Mixed, true);
    group->SetShadowType(ShadowType::Mixed, true);
    for (const CRV_VexoObject* object :
         {static_cast<CRV_VexoObject*>(group.get()), group->children[0]}) {
        EXPECT_EQ(object->appearance.fill_type, FillType::Color);
        EXPECT_EQ(object->appearance.stroke_type, StrokeType::Color);
        EXPECT_EQ(object->appearance.cutdraw_type, CutDrawType::Cut);
        EXPECT_EQ(object->appearance.style, ObjectStyle::Normal);
        EXPECT_EQ(object->appearance.shadow_type, ShadowType::Rounded);
    }
}

TEST(Group, MovesAsOneObject) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    group->AddChild(MakeBox(96, 96, 96, 96));
    group->AddChild(MakeBox(288, 96, 96, 192));
    group->SetPosition(5, 6);
    EXPECT_NEAR(group->children[1]->GetX(), 7, 1e-9);

    group->FlipHorizontal();
    EXPECT_NEAR(group->GetX(), 5, 1e-9);
    EXPECT_NEAR(group->children[0]->GetX(), 7, 1e-9);
    EXPECT_NEAR(group->children[1]->GetX(), 5, 1e-9);

    group->keep_aspect_ratio = true;
    group->SetSize(6, 1);
    EXPECT_NEAR(group->GetWidth(), 6, 1e-9);
    EXPECT_NEAR(group->GetHeight(), 4, 1e-9);

    const CRV_Point centre = group->GetCenter();
    group->SetRotationCenter(centre.x, centre.y);
    group->RotateSkew(450, 450);
    EXPECT_NEAR(group->GetWidth(), 4, 1e-9);
    EXPECT_NEAR(group->GetHeight(), 6, 1e-9);
    group->children[0]->SetRotateType(RotateType::Skew);
    group->RotateBy(90);
    EXPECT_NEAR(group->GetWidth(), 6, 1e-9) << "one member that skews doesn't skew the others";
    EXPECT_NEAR(group->GetHeight(), 4, 1e-9);

    CRV_VexoObjectGroup line;
    line.AddChild(MakeBox(0, 0, 96, 0));
    line.SetSize(2, 2);
    EXPECT_NEAR(line.GetWidth(), 2, 1e-9);
    EXPECT_EQ(line.GetHeight(), 0);
}

TEST(Group, ListsAMemberOnce) {
    CRV_VexoObjectGroup group;
    auto box = MakeBox(0, 0, 10, 10);
    EXPECT_TRUE(group.ListChild(box.get()));
    EXPECT_TRUE(group.ListChild(box.get()));
    EXPECT_EQ(group.children.size(), 1);
    EXPECT_FALSE(group.AddChild(nullptr));
    EXPECT_FALSE(group.ListChild(&group));
    EXPECT_TRUE(group.RemoveChild(box.get()));
    EXPECT_FALSE(group.RemoveChild(box.get()));
}

TEST(TextOnPath, StaysWithItsPath) {
    CRV_VexoObjectGroupPath pair;
    pair.start_offset = 12;
    pair.perm_group = true;
    pair.AddChild(MakeBox(0, 0, 96, 96));
    auto words = std::make_unique<FakeText>("abc", TextSubtype::OnPath);
    FakeText* text = words.get();
    pair.AddChild(std::move(words));
    pair.FinishLinking();
    ASSERT_NE(text->path, nullptr);
    EXPECT_EQ(text->path, pair.children[0]->decorations.path_object.get());
    EXPECT_EQ(text->path->text, text);
    EXPECT_EQ(text->GetStartLength(), 12);

    pair.SetStyle(ObjectStyle::Blackout, false);
    EXPECT_EQ(pair.children[0]->appearance.style, ObjectStyle::Normal);
    EXPECT_EQ(text->appearance.style, ObjectStyle::Blackout);

    text->SetStartLength(30);
    const auto copy = pair.Clone(true);
    auto* copied_text = dynamic_cast<FakeText*>(copy->children[1]);
    ASSERT_NE(copied_text, nullptr);
    EXPECT_EQ(copied_text->path, copy->children[0]->decorations.path_object.get());
    EXPECT_EQ(copied_text->GetStartLength(), 30);

    std::unique_ptr<CRV_VexoObject> shape;
    ASSERT_TRUE(pair.RemoveChild(pair.children[0], &shape));
    shape = nullptr;
    EXPECT_EQ(text->path, nullptr);
    EXPECT_FALSE(pair.perm_group);
    EXPECT_EQ(pair.Clone(true)->children.size(), 1);
}
