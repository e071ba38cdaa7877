#include "document/object/object_bit_stream.h"

#include <gtest/gtest.h>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "foundation/bit_reader.h"
#include "foundation/bit_stream.h"
#include "tests/document/fake_text.h"

namespace {

class ObjectBitStream : public testing::Test {
protected:
    void SetUp() override { LineStyleLibraryLoadDefaults(*CreateLineStyleLibrary()); }
    void TearDown() override { LineStyleLibraryDestroyAll(); }

    static CRV_BitReader ReaderOf(const CRV_BitStream& stream) {
        CRV_BitReader reader;
        reader.OpenMemory(stream.Bytes());
        return reader;
    }
};

void ExpectSameOutline(const CRV_VexoObject& a, const CRV_VexoObject& b) {
    ASSERT_EQ(a.sub_paths.size(), b.sub_paths.size());
    for (std::size_t i = 0; i < a.sub_paths.size(); ++i) {
        const auto& first = a.sub_paths[i]->nodes;
        const auto& second = b.sub_paths[i]->nodes;
        EXPECT_EQ(a.sub_paths[i]->closed, b.sub_paths[i]->closed);
        ASSERT_EQ(first.size(), second.size());
        for (std::size_t n = 0; n < first.size(); ++n) {
            EXPECT_EQ(first[n].Source(), second[n].Source());
            EXPECT_EQ(first[n].Position(), second[n].Position());
            EXPECT_EQ(first[n].kind, second[n].kind);
        }
    }
}

TEST_F(ObjectBitStream, GroupsComeBackWhole) {
    std::mt19937 random(8);
    CRV_VexoObjectGroup group;
    group.name = "Größe";
    auto scored = MakeRandomShape(random);
    scored->SetCutDrawType(CutDrawType::Score);
    scored->SetFillType(FillType::Pattern);
    scored->SetStrokeWidth(0.1);
    auto dashed = MakeRandomShape(random);
    dashed->SetDashPattern(GetLineStyleLibrary()->styles[3].get());
    dashed->Translate(1, 2);
    group.AddChild(std::move(scored));
    group.AddChild(std::move(dashed));

    CRV_BitStream stream;
    ASSERT_TRUE(group.WriteBitStream(stream));
    CRV_BitReader reader = ReaderOf(stream);
    CRV_VexoObjectGroup read;
    ASSERT_TRUE(read.ReadBitStream(reader));
    EXPECT_TRUE(reader.AtEnd());
    EXPECT_EQ(read.name, "Größe");
    ASSERT_EQ(read.children.size(), 2);
    ExpectSameOutline(*group.children[0], *read.children[0]);
    ExpectSameOutline(*group.children[1], *read.children[1]);
    EXPECT_EQ(read.children[0]->appearance.cutdraw_type, CutDrawType::Cut);
    EXPECT_EQ(read.children[0]->GetDashPattern(), GetLineStyleLibrary()->styles[1].get());
    EXPECT_EQ(read.children[0]->appearance.fill_type, FillType::Color)
        << "there is no picture to fill it";
    EXPECT_FLOAT_EQ(static_cast<float>(read.children[0]->appearance.stroke_width), 0.1f);
    EXPECT_EQ(read.children[1]->GetDashPattern(), GetLineStyleLibrary()->styles[3].get());
    EXPECT_EQ(read.bounds, group.bounds);
}

TEST_F(ObjectBitStream, GroupsAndTextsInsideKeepTheirMembers) {
    CRV_VexoObjectGroup group;
    auto inner = std::make_unique<CRV_VexoObjectGroup>();
    inner->AddChild(MakeBox(0, 0, 10, 10));
    inner->AddChild(MakeBox(50, 0, 10, 10));
    inner->Translate(1, 0);
    group.AddChild(std::move(inner));
    group.AddChild(std::make_unique<FakeText>("ab"));
    group.AddChild(MakeBox(0, 200, 10, 10));
    group.Scale(2, 2);

    CRV_BitStream stream;
    ASSERT_TRUE(group.WriteBitStream(stream));
    CRV_BitReader reader = ReaderOf(stream);
    CRV_VexoObjectGroup read;
    ASSERT_TRUE(read.ReadBitStream(reader));
    EXPECT_TRUE(reader.AtEnd());
    ASSERT_EQ(read.children.size(), 3);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(read.children[i]->children.size(), group.children[i]->children.size());
        EXPECT_EQ(read.children[i]->bounds, group.children[i]->bounds);
    }
}

TEST_F(ObjectBitStream, DamagedRecordsAreRefusedInBoundedTime) {
    std::mt19937 random(9);
    CRV_VexoObjectGroup group;
    for (int i = 0; i < 3; ++i) group.AddChild(MakeRandomShape(random));
    CRV_BitStream stream;
    ASSERT_TRUE(group.WriteBitStream(stream));
    const std::vector<std::uint8_t> whole = stream.Bytes();
    for (std::size_t length = 0; length < whole.size(); ++length) {
        CRV_BitReader reader;
        reader.OpenMemory(std::span(whole).first(length));
        CRV_VexoObjectGroup read;
        EXPECT_FALSE(read.ReadBitStream(reader)) << length;
    }
    for (int i = 0; i < 5000; ++i) {
        std::vector<std::uint8_t> damaged = whole;
        damaged[random() % damaged.size()] = static_cast<std::uint8_t>(random());
        CRV_BitReader reader;
        reader.OpenMemory(damaged);
        CRV_VexoObjectGroup read;
        (void)read.ReadBitStream(reader);
    }
    CRV_VexoObjectShape crowded;
    for (int i = 0; i < 70000; ++i)
        crowded.sub_paths.push_back(std::make_unique<CRV_VexoSubPath>());
    EXPECT_FALSE(crowded.WriteBitStream(stream)) << "the count has no room in the record";
}

TEST_F(ObjectBitStream, LibraryShapesTakeTheirSize) {
    CRV_BitStream stream;
    for (const double number : {1.0, 1.0, 0.0, 1000.0}) stream.WriteDouble(number);
    stream.WriteUInt32(1);
    stream.WriteUInt32(2);
    for (const float x : {0.0f, 500.0f}) {
        stream.WriteFloat(x);
        stream.WriteFloat(0);
        stream.WriteUInt32(0);
    }
    CRV_BitReader reader = ReaderOf(stream);
    CRV_VexoObjectShape shape;
    ASSERT_TRUE(ObjectReadLibraryShape(shape, reader));
    EXPECT_DOUBLE_EQ(shape.outline_scale, 0.096);
    EXPECT_DOUBLE_EQ(shape.GetWidth(), 0.5);
}

}  // namespace
