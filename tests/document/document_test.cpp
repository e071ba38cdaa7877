#include "document/project/document.h"

#include <gmock/gmock.h>

#include "document/object/object_defaults.h"
#include "document/project/cutter_link.h"
#include "tests/document/project_harness.h"

using testing::ElementsAre;

namespace {

class Document : public ProjectTest {
protected:
    std::vector<int> AddPages(int count) {
        std::vector<int> ids;
        for (int i = 0; i < count; ++i)
            ids.push_back(DocumentAppendPage(document, std::make_unique<CRV_VexoPage>()).id);
        return ids;
    }
    std::vector<int> Ids() {
        std::vector<int> ids;
        for (const auto& page : document.pages) ids.push_back(page->id);
        return ids;
    }
};

TEST_F(Document, RefusesSizesThatNoMatHas) {
    EXPECT_FALSE(DocumentSetZoom(document, 0.01));
    EXPECT_FALSE(DocumentSetZoom(document, 100));
    EXPECT_TRUE(DocumentSetZoom(document, 1));
    EXPECT_FALSE(DocumentSetMaterialSize(document, 999, 5000));
    EXPECT_FALSE(DocumentSetMaterialSize(document, 13000, 12000));
    EXPECT_TRUE(DocumentSetMaterialSize(document, 12000, 1000));
    EXPECT_FALSE(DocumentSetMatSize(document, 0, 12000));
    EXPECT_FALSE(DocumentSetMatSize(document, 12000, 72001));
    EXPECT_EQ(document.material_height, 1000);
    EXPECT_TRUE(DocumentSetMatSize(document, 24000, 6000));
    EXPECT_EQ(document.material_width, 24000);
    EXPECT_EQ(document.mat_size_preset, MatSizePreset::Size12x12);
    EXPECT_DOUBLE_EQ(DocumentGetMatSize(document).width, 24);
    EXPECT_DOUBLE_EQ(DocumentGetMatSizeOriented(document).width, 6) << "the mat stands upright";
}

TEST_F(Document, CutAreaIsTheMatWithoutTheMachinesMargins) {
    struct Machine : CutterLink {
        Margins GetMargins() const override { return {1, 2, 0.25, 0.5}; }
    };
    SetCutterLink(std::make_unique<Machine>());
    DocumentSetMatSize(document, 12000, 6000);
    EXPECT_DOUBLE_EQ(document.cut_area.left, 1);
    EXPECT_DOUBLE_EQ(document.cut_area.top, 0.25);
    EXPECT_DOUBLE_EQ(document.cut_area.right, 10);
    EXPECT_DOUBLE_EQ(document.cut_area.bottom, 5.5);
    SetCutterLink(nullptr);
    DocumentUpdateCutArea(document);
    EXPECT_DOUBLE_EQ(document.cut_area.right, 12);
}

TEST_F(Document, AnotherOneBesideItLeavesNoTrace) {
    DocumentSetMatSize(document, 12000, 6000);
    DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    PageInsertLayer(*document.current_page,
                    std::make_unique<CRV_VexoLayer>(*document.current_page, false));
    {
        CRV_VexoDocument preview;
        DocumentSetMatSize(preview, 24000, 24000);
        DocumentSetZoom(preview, 3);
        CRV_VexoPage& page = DocumentAppendPage(preview, std::make_unique<CRV_VexoPage>());
        for (int i = 0; i < 3; ++i)
            PageInsertLayer(page, std::make_unique<CRV_VexoLayer>(page, false));
    }
    EXPECT_DOUBLE_EQ(document.cut_area.right, 12);
    EXPECT_EQ(PageDefaultName(document), "Page 2");
    EXPECT_EQ(CRV_VexoLayer(*document.current_page, false).name, "Layer 2");
    EXPECT_DOUBLE_EQ(document.zoom, 1);
}

TEST_F(Document, PagesMoveToTheirNewPlace) {
    const std::vector<int> id = AddPages(3);
    DocumentMovePage(document, 0, 2);
    EXPECT_THAT(Ids(), ElementsAre(id[1], id[0], id[2]));
    DocumentMovePage(document, 0, 2);
    DocumentMovePage(document, 2, 0);
    EXPECT_THAT(Ids(), ElementsAre(id[2], id[0], id[1]));
    DocumentMovePage(document, 0, 3);
    EXPECT_THAT(Ids(), ElementsAre(id[0], id[1], id[2]));
    const int edits = VexoModificationCounter;
    DocumentMovePage(document, -4, 0);
    DocumentMovePage(document, 7, 0);
    EXPECT_EQ(VexoModificationCounter, edits);
}

TEST_F(Document, DeletingPagesLeavesOneToWorkOn) {
    AddPages(3);
    CRV_VexoPage* const first = document.pages[0].get();
    EXPECT_TRUE(DocumentDeletePage(document, document.pages[1].get()));
    EXPECT_EQ(document.current_page, first);
    CRV_VexoPage elsewhere;
    EXPECT_FALSE(DocumentDeletePage(document, &elsewhere));
    EXPECT_TRUE(DocumentDeletePage(document, first));
    EXPECT_TRUE(DocumentDeletePage(document, document.pages[0].get()));
    ASSERT_EQ(document.pages.size(), 1u);
    EXPECT_EQ(document.pages[0]->name, "Page 1");
    EXPECT_EQ(document.pages[0]->layers.size(), 1u);
    EXPECT_EQ(document.current_page, document.pages[0].get());
}

}  // namespace
