#include <gtest/gtest.h>

#include <map>

#include "document/object/group.h"
#include "tests/document/outlines.h"

namespace {

// A random tree of groups, moved at every level, beside which the plain matrix products are kept.
class NestedGroups : public testing::TestWithParam<unsigned> {
protected:
    NestedGroups() : random_(GetParam()) {
        root_ = Grow(0);
        for (int i = 0; i < 30; ++i) MoveOne();
    }

    struct Leaf {
        CRV_VexoObject* object;
        std::vector<CRV_Point> drawn;
    };

    std::unique_ptr<CRV_VexoObject> Grow(int depth) {
        if (depth > 0 && random_() % 3 == 0) {
            auto leaf = MakeRandomShape(random_);
            leaves_.push_back({leaf.get(), Places(*leaf)});
            return leaf;
        }
        auto group = std::make_unique<CRV_VexoObjectGroup>();
        objects_.push_back(group.get());
        for (int i = 0; i < 3; ++i) {
            auto member = depth < 3 ? Grow(depth + 1) : nullptr;
            if (!member) {
                auto leaf = MakeRandomShape(random_);
                leaves_.push_back({leaf.get(), Places(*leaf)});
                member = std::move(leaf);
            }
            if (member->children.empty()) objects_.push_back(member.get());
            group->AddChild(std::move(member));
        }
        return group;
    }

    void MoveOne() {
        CRV_VexoObject& object = *objects_[random_() % objects_.size()];
        std::uniform_real_distribution<double> number(-1, 1);
        const double a = number(random_), b = number(random_);
        CRV_Matrix3& expected = steps_[&object];
        switch (random_() % 3) {
            case 0:
                object.Translate(a, b);
                MatrixTranslate(expected, a * 96, b * 96);
                break;
            case 1:
                object.Scale(1 + a / 2, 1 + b / 2);
                MatrixScale(expected, 1 + a / 2, 1 + b / 2);
                break;
            default:
                object.SetRotationCenter(a, b);
                object.RotateSkew(90 * b, 90 * b);
                MatrixTranslate(expected, -a * 96, -b * 96);
                MatrixRotateDegrees(expected, 90 * b);
                MatrixTranslate(expected, a * 96, b * 96);
        }
    }

    [[nodiscard]] std::vector<CRV_Point> Expected(const Leaf& leaf) {
        std::vector<CRV_Point> places = leaf.drawn;
        for (CRV_Point& place : places) {
            for (const CRV_VexoObject* object = leaf.object; object; object = parents_[object]) {
                place = Mapped(steps_[object], place);
            }
        }
        return places;
    }

    void RememberParents() {
        for (const Leaf& leaf : leaves_) {
            for (CRV_VexoObject* object = leaf.object; object; object = object->parent) {
                parents_[object] = object->parent;
            }
        }
    }

    std::mt19937 random_;
    std::unique_ptr<CRV_VexoObject> root_;
    std::vector<CRV_VexoObject*> objects_;
    std::vector<Leaf> leaves_;
    std::map<const CRV_VexoObject*, CRV_Matrix3> steps_;
    std::map<const CRV_VexoObject*, const CRV_VexoObject*> parents_;
};

constexpr double kExact = 1e-6;

}  // namespace

TEST_P(NestedGroups, MovesAtEveryLevelAddUp) {
    RememberParents();
    CRV_Bounds box = EmptyBounds;
    for (const Leaf& leaf : leaves_) {
        const std::vector<CRV_Point> expected = Expected(leaf);
        EXPECT_LT(FarthestFrom(*leaf.object, expected), kExact);
        BoundsExtend(box, DrawnBox(*leaf.object));
    }
    constexpr double kNear = 0.01;
    EXPECT_NEAR(root_->bounds.min_x, box.min_x, kNear);
    EXPECT_NEAR(root_->bounds.max_y, box.max_y, kNear);
}

TEST_P(NestedGroups, CopiesLieOnTheirOriginals) {
    RememberParents();
    const auto copy = root_->Clone(true);
    std::vector<CRV_VexoObject*> copied;
    ObjectCollectLeaves(*copy, copied);
    ASSERT_EQ(copied.size(), leaves_.size());
    std::vector<CRV_VexoObject*> originals;
    ObjectCollectLeaves(*root_, originals);
    for (std::size_t i = 0; i < copied.size(); ++i) {
        EXPECT_LT(FarthestFrom(*copied[i], Places(*originals[i])), kExact);
    }

    // A member copied alone, out of all its groups.
    for (const Leaf& leaf : leaves_) {
        const auto alone = leaf.object->Clone(true);
        alone->ApplyParentTransforms(leaf.object->parent, true);
        EXPECT_LT(FarthestFrom(*alone, Expected(leaf)), kExact);
        std::vector<std::unique_ptr<CRV_VexoObject>> pieces;
        leaf.object->ExpandToObjects(pieces);
        ASSERT_EQ(pieces.size(), 2u);
        EXPECT_LT(VectorLength(Places(*pieces[0]).front() - Expected(leaf).front()), kExact);
    }
}

TEST_P(NestedGroups, MembersTakenOutStayInPlace) {
    RememberParents();
    std::vector<std::unique_ptr<CRV_VexoObject>> loose;
    for (std::size_t i = 0; i < leaves_.size(); i += 2) {
        const auto detached = leaves_[i].object->DetachFromOwners(Owners::Group | Owners::Layer);
        ASSERT_EQ(leaves_[i].object->parent, nullptr);
        EXPECT_LT(FarthestFrom(*leaves_[i].object, Expected(leaves_[i])), kExact);
        ASSERT_TRUE(detached.object);
    }
}

TEST_P(NestedGroups, UngroupingLeavesEverythingInPlace) {
    RememberParents();
    std::vector<std::unique_ptr<CRV_VexoObject>> loose;
    loose.push_back(std::move(root_));
    for (std::size_t i = 0; i < loose.size(); ++i) {
        auto* const group = dynamic_cast<CRV_VexoObjectGroup*>(loose[i].get());
        if (group) group->UngroupInto(loose);
    }
    for (const Leaf& leaf : leaves_) {
        EXPECT_LT(FarthestFrom(*leaf.object, Expected(leaf)), kExact);
    }
}

TEST_P(NestedGroups, TransformsCanBecomePartOfTheOutlines) {
    RememberParents();
    if (GetParam() % 2) {
        root_->BakeTransformTree();
    } else {
        root_->TransformNodesRecursive({}, BakedOutlines::Displayed);
    }
    for (const Leaf& leaf : leaves_) {
        EXPECT_LT(FarthestFrom(*leaf.object, Expected(leaf)), kExact);
        EXPECT_TRUE(IsIdentityMatrix(ObjectGetWorldMatrix(*leaf.object)));
        const CRV_VexoPathNode& node = leaf.object->sub_paths.front()->nodes.front();
        EXPECT_EQ(node.Source(), node.Position());
    }
}

INSTANTIATE_TEST_SUITE_P(Random, NestedGroups, testing::Range(1u, 25u));
