#include "document/page/selection.h"

#include <gtest/gtest.h>

#include "document/page/selection_style.h"
#include "tests/document/page_checks.h"

namespace {

class Selection : public testing::Test {
protected:
    Selection() {
        for (int i = 0; i < 3; ++i) boxes.push_back(&AddBox(page, i * 2.0, i));
        Select(page, boxes);
    }

    CRV_VexoPage page;
    CRV_VexoSelection& selection = page.selection;
    std::vector<CRV_VexoObject*> boxes;
};

// An outline of lines and curves through these points; "c" marks handles.
void Draw(CRV_VexoObject& object, std::initializer_list<std::pair<CRV_Point, NodeKind>> nodes) {
    object.sub_paths.clear();
    object.sub_paths.push_back(std::make_unique<CRV_VexoSubPath>());
    for (const auto& [point, kind] : nodes) {
        SubPathAppendNode(*object.sub_paths.back(), MakePathNode(point, kind));
    }
    ObjectFinishPaths(object);
}

}  // namespace

TEST_F(Selection, TellsWhatObjectsShare) {
    FillType type{};
    ObjectColor color{};
    EXPECT_EQ(SelectionGetFillType(selection, type), ValueAnswer::Common);
    boxes[1]->SetFillType(FillType::None);
    EXPECT_EQ(SelectionGetFillType(selection, type), ValueAnswer::Differs);
    EXPECT_EQ(type, FillType::Mixed);
    SelectionSetFillType(selection, type);
    EXPECT_EQ(boxes[1]->appearance.fill_type, FillType::None);

    for (const auto& box : boxes) {
        box->keep_aspect_ratio = true;
        EXPECT_TRUE(SelectionGetKeepAspectRatio(selection)) << "one is enough";
        EXPECT_TRUE(selection.mixed);
        box->keep_aspect_ratio = false;
    }
    SelectionGetFillColor(selection, color);
    EXPECT_FALSE(selection.mixed);

    SelectionClear(selection);
    EXPECT_EQ(SelectionGetFillType(selection, type), ValueAnswer::Nothing);
    EXPECT_TRUE(SelectionGetKeepAspectRatio(selection));
    double width, height;
    SelectionGetSize(selection, width, height);
    EXPECT_DOUBLE_EQ(width, -208333.3125);
}

TEST_F(Selection, RecordsDifferByAnyField) {
    CRV_VexoLatticeSettings settings, found;
    settings.w = 0.5;
    for (CRV_VexoObject* box : boxes) box->SetLatticeSettings(&settings, false);
    bool differs = false;
    SelectionGetLattice(selection, found, differs);
    EXPECT_EQ(found, settings);
    EXPECT_FALSE(differs);
    settings.a = 31;
    boxes[2]->SetLatticeSettings(&settings, false);
    SelectionGetLattice(selection, found, differs);
    EXPECT_TRUE(differs);
}

TEST_F(Selection, MovesAndScalesAsOne) {
    SelectionMoveTo(selection, 1, 2);
    EXPECT_NEAR(boxes[2]->GetX(), 5, 1e-9);
    EXPECT_NEAR(boxes[2]->GetY(), 4, 1e-9);
    SelectionSetSize(selection, true, 10, 1);  // 5 x 3 inches: the width decides
    double width, height;
    SelectionGetSize(selection, width, height);
    EXPECT_NEAR(width, 10, 1e-9);
    EXPECT_NEAR(height, 6, 1e-9);

    SelectionAlignRight(selection, {0, 0, 12, 12});
    for (const CRV_VexoObject* box : boxes) EXPECT_NEAR(box->GetX() + box->GetWidth(), 12, 1e-9);
}

TEST_F(Selection, NodesArePickedOnceAndForgottenWithTheirObject) {
    SelectionSelectNodesInRect(selection, 1.5, 1.5, -2, -2);
    EXPECT_EQ(selection.nodes.size(), 4u) << "the start of a closed line counts once";
    CRV_VexoSubPath& outline = *boxes[0]->sub_paths.front();
    NodeSelectionToggle(selection.nodes, boxes[0], {&outline, 2}, false);
    EXPECT_EQ(selection.nodes.size(), 4u);
    NodeSelectionToggle(selection.nodes, boxes[0], {&outline, 2}, true);
    EXPECT_EQ(selection.nodes.size(), 3u);
    EXPECT_FALSE(outline.nodes[2].selected);
    PageDeleteObject(page, *boxes[0]);
    EXPECT_TRUE(selection.nodes.empty());
}

TEST_F(Selection, HandlesFollowTheirNode) {
    using enum NodeKind;
    const auto point = [&](int index) {
        return boxes[0]->sub_paths[0]->nodes[static_cast<std::size_t>(index)].Position();
    };
    const struct {
        NodeSmoothness smoothness;
        CRV_Point across;  // where the other handle ends up
    } cases[] = {{NodeSmoothness::Cusp, {80, 100}},
                 {NodeSmoothness::Smooth, {100, 80}},
                 {NodeSmoothness::Symmetric, {100, 4}}};
    for (const auto& [smoothness, across] : cases) {
        Draw(*boxes[0], {{{0, 100}, Line},
                         {{40, 100}, Control},
                         {{80, 100}, Control},
                         {{100, 100}, CurveEnd},
                         {{100, 100}, Control},
                         {{160, 100}, Control},
                         {{200, 100}, CurveEnd}});
        CRV_VexoSubPath& outline = *boxes[0]->sub_paths[0];
        NodeSetSmoothness({&outline, 3}, smoothness);
        NodeSelectionClear(selection.nodes);
        NodeSelectionToggle(selection.nodes, boxes[0], {&outline, 4}, false);
        NodeSelectionMove(selection.nodes, 0, 1);
        EXPECT_EQ(point(4), (CRV_Point{100, 196}));
        EXPECT_NEAR(point(2).x, across.x, 1e-9);
        EXPECT_NEAR(point(2).y, across.y, 1e-9);

        NodeSelectionDropHandles(selection.nodes);
        NodeSelectionMove(selection.nodes, 1, 0);
        EXPECT_EQ(point(3), (CRV_Point{196, 100}));
        EXPECT_EQ(point(4), (CRV_Point{196, 196}));
        EXPECT_NEAR(point(2).x, across.x + 96, 1e-9);
    }
}

TEST_F(Selection, ClosedLinesStayClosed) {
    CRV_VexoSubPath& outline = *boxes[0]->sub_paths[0];
    NodeSelectionClear(selection.nodes);
    NodeSelectionToggle(selection.nodes, boxes[0], {&outline, 4}, false);
    NodeSelectionMove(selection.nodes, -1, 0);
    EXPECT_EQ(outline.nodes.front().Position(), outline.nodes.back().Position());
    EXPECT_NEAR(boxes[0]->GetX(), -1, 1e-9);
}

TEST_F(Selection, ConvertedAndDeletedNodesAreKeptTrackOf) {
    SelectionSelectNodesInRect(selection, -0.1, -0.1, 2.2, 1.2);
    ASSERT_EQ(selection.nodes.size(), 4u + 1u) << "and a corner of the next box";
    EXPECT_EQ(NodeSelectionConvertNodes(selection.nodes, NodeSmoothness::Smooth), 5);
    for (const CRV_VexoNodeSelectionEntry& entry : selection.nodes) {
        ASSERT_TRUE(entry.node);
        EXPECT_TRUE(entry.node->selected);
        EXPECT_FALSE(entry.node->IsControl());
    }
    std::vector<CRV_VexoObject*> emptied;
    NodeSelectionDeleteNodes(selection.nodes, emptied);
    EXPECT_TRUE(selection.nodes.empty());
    EXPECT_EQ(emptied, ObjectList{boxes[0]});
    EXPECT_EQ(boxes[1]->CountAnchorNodes(), 3);
    EXPECT_EQ(NodeSelectionConvertNodes(selection.nodes, NodeSmoothness::Corner), 0);
}
