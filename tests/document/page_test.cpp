#include <gmock/gmock.h>

#include "document/page/clipboard.h"
#include "document/page/layer_commands.h"
#include "document/page/merge_commands.h"
#include "document/page/page_commands.h"
#include "document/page/selection_text.h"
#include "tests/document/fake_text.h"
#include "tests/document/page_checks.h"
#include "tests/document/project_harness.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> Names(const CRV_VexoLayerList& rows) {
    std::vector<std::string> names;
    for (const auto& row : rows) names.push_back(row->name);
    return names;
}

class Page : public testing::Test {
protected:
    void SetUp() override {
        page = std::make_unique<CRV_VexoPage>();
        RegisterFakeTexts(true);
    }
    void TearDown() override {
        PageCheck(*page).Run();
        RegisterFakeTexts(false);
    }

    CRV_VexoObject& Add(const std::string& name, double x = 0, double y = 0) {
        CRV_VexoObject& box = AddBox(*page, x, y);
        LayerSetName(*box.layer, name);
        return box;
    }
    CRV_VexoLayer& AddFolder(const std::string& name) {
        CRV_VexoLayer& folder = *PageInsertLayer(
            *page, std::make_unique<CRV_VexoLayer>(*page, true, LayerStype::Folder));
        LayerSetName(folder, name);
        return folder;
    }
    void MoveRow(CRV_VexoLayer& row, CRV_VexoLayer* target, int depth) {
        PageClearCurrentLayerFlags(*page);
        row.SetSelected(true, false);
        PageMoveSelectedLayers(*page, target, depth);
    }
    CRV_VexoObject& AddText(const std::string& letters) {
        auto text = std::make_unique<FakeText>(letters);
        text->name = letters + " <text>";
        return *PageAddObject(*page, std::move(text))->Objects().front();
    }

    std::unique_ptr<CRV_VexoPage> page;
};

}  // namespace

TEST_F(Page, NamesAndColoursItsRows) {
    for (int i = 0; i < 18; ++i)
        PageInsertLayer(*page, std::make_unique<CRV_VexoLayer>(*page, false));
    EXPECT_EQ(page->layers.At(0)->name, "Layer 1");
    EXPECT_EQ(page->layers.At(1)->color, 0x00DD00u);
    EXPECT_EQ(page->layers.At(17)->color, 0x0000DDu);

    CRV_VexoObject& box =
        Add("My z\xC3\xA9"
            "bra");
    EXPECT_EQ(box.layer->name, "My_zébra");
    EXPECT_EQ(box.name, "My_zébra");
    EXPECT_EQ(page->current_layer, box.layer);
    EXPECT_TRUE(box.layer->IsSelected());
}

TEST_F(Page, PutsNewObjectsWhereTheUserWorks) {
    Add("a");
    CRV_VexoLayer& folder = AddFolder("f");
    PageAddObject(*page, MakeBox(0, 0, 9, 9), PageAddToFolder);
    EXPECT_EQ(folder.children.size(), 1u);
    PageAddObject(*page, MakeBox(0, 0, 9, 9), PageAddAtBack);
    EXPECT_EQ(page->layers.size(), 3u);
    Select(*page, {folder.children.Front()->Objects().front().get()});
    PageAddObject(*page, MakeBox(0, 0, 9, 9), PageAddToFolder | PageAddAtBack);
    EXPECT_EQ(folder.children.size(), 2u);
    Select(*page, {&Add("front"), folder.children.Back()->Objects().front().get()});
    PageAddObject(*page, MakeBox(0, 0, 9, 9), PageAddBehindSelected);
    EXPECT_EQ(page->current_layer, folder.children.At(1)) << "right behind the backmost one";
}

TEST_F(Page, PutsNothingNewIntoFoldersThatAreHiddenOrLocked) {
    CRV_VexoLayer& outer = AddFolder("outer");
    CRV_VexoLayer& inner = *outer.InsertChild(AddFolder("inner").Detach());
    const auto count_after_adding = [&] {
        PageMakeLayerCurrent(*page, &inner);
        PageAddObject(*page, MakeBox(0, 0, 9, 9), PageAddToFolder);
        return inner.children.size();
    };
    EXPECT_EQ(count_after_adding(), 1U);
    for (CRV_VexoLayer* const folder : {&inner, &outer}) {
        folder->visible = false;
        EXPECT_EQ(count_after_adding(), 1U);
        folder->visible = true;
        folder->locked = true;
        EXPECT_EQ(count_after_adding(), 1U);
        folder->locked = false;
    }
    EXPECT_EQ(page->layers.size(), 5U);
}

TEST_F(Page, DeletesWhatWasAskedAndNothingElse) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& c = Add("c");
    a.layer->AddObject(MakeBox(0, 0, 5, 5));
    CRV_VexoLayer* shared = a.layer;
    PageDeleteObject(*page, a);
    EXPECT_EQ(shared->Objects().size(), 1u);

    CRV_VexoLayer& folder = AddFolder("f");
    MoveRow(*c.layer, &folder, 1);
    PageDeleteObject(*page, c);
    EXPECT_TRUE(folder.IsEmptyFolder());
    EXPECT_TRUE(page->layers.Contains(folder));

    Select(*page, {&b, shared->Objects().front().get()});
    PageGroupSelection(*page, false);
    CRV_VexoObject& group = *b.parent;
    PageDeleteObject(*page, b);
    EXPECT_EQ(group.children.size(), 1);
    PageDeleteObject(*page, *group.children[0]);
    EXPECT_THAT(Names(page->layers), ElementsAre("f")) << "the group goes with its last member";
}

TEST_F(Page, ArrangesWithinAFolder) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& c = Add("c");
    Add("d");
    const auto order_after = [&](void (*command)(CRV_VexoPage&),
                                 std::initializer_list<CRV_VexoObject*> objects) {
        Select(*page, objects);
        command(*page);
        return Names(page->layers);
    };
    EXPECT_THAT(order_after(PageBringForward, {&a}), ElementsAre("b", "a", "c", "d"));
    EXPECT_THAT(order_after(PageBringToFront, {&c, &b}), ElementsAre("a", "d", "b", "c"));
    EXPECT_THAT(order_after(PageSendToBack, {&c, &b}), ElementsAre("b", "c", "a", "d"));
    const int counter = VexoModificationCounter;
    EXPECT_THAT(order_after(PageSendBackward, {&b}), ElementsAre("b", "c", "a", "d"));
    EXPECT_EQ(VexoModificationCounter, counter);
    EXPECT_THAT(order_after(PageSendBackward, {&a}), ElementsAre("b", "a", "c", "d"));
    EXPECT_NE(VexoModificationCounter, counter);
    // Neighbours keep their order, and stay where there is no room.
    EXPECT_THAT(order_after(PageBringForward, {&b, &a}), ElementsAre("c", "b", "a", "d"));
    EXPECT_THAT(order_after(PageBringForward, {&b, &a}), ElementsAre("c", "d", "b", "a"));
    VexoModificationCounter = 0;
    EXPECT_THAT(order_after(PageBringForward, {&b, &a}), ElementsAre("c", "d", "b", "a"));
    EXPECT_THAT(order_after(PageBringToFront, {&b, &a}), ElementsAre("c", "d", "b", "a"));
    EXPECT_EQ(VexoModificationCounter, 0);
    EXPECT_THAT(order_after(PageSendBackward, {&b, &a}), ElementsAre("c", "b", "a", "d"));
}

TEST_F(Page, WhatIsClickedFirstCoversNoMoreThanBefore) {
    CRV_VexoObject& card = Add("card");
    CRV_VexoObject& photo = Add("photo");
    CRV_VexoObject& name = Add("name");
    Select(*page, {&name, &card});
    CRV_VexoClipboard clipboard;
    ClipboardCopy(clipboard, &page->selection);
    ClipboardPaste(clipboard, page.get());
    EXPECT_THAT(Names(page->layers), ElementsAre("card", "photo", "name", "card_(1)", "name_(1)"));

    Select(*page, {&name, &card});
    PageSendToBack(*page);
    EXPECT_EQ(page->layers.At(0), card.layer);
    Select(*page, {&name, &photo, &card});
    PageGroupSelection(*page, false);
    CRV_VexoObject& group = *card.parent;
    EXPECT_THAT(Names(group.layer->children), ElementsAre("card", "name", "photo"));
    EXPECT_THAT(ObjectList(group.children.begin(), group.children.end()),
                ElementsAre(&card, &name, &photo));

    Select(*page, {&name, &card});
    EXPECT_EQ(PageFirstInStackOrder(name, card), &card) << "in a group, too";
    PageGroupSelection(*page, false);
    EXPECT_THAT(ObjectList(group.children.begin(), group.children.end()),
                ElementsAre(card.parent, &photo))
        << "what is drawn follows the rows";
    SelectionClear(page->selection);
    PageMakeLayerCurrent(*page, photo.layer);
    PageSendToBack(*page);
    EXPECT_THAT(ObjectList(group.children.begin(), group.children.end()),
                ElementsAre(&photo, card.parent))
        << "also when only a row is chosen";
}

TEST_F(Page, AGroupStandsForItsMembers) {
    CRV_VexoObject& a = Add("a", 1, 1);
    CRV_VexoObject& b = Add("b", 3, 1);
    CRV_VexoObject& c = Add("c", 5, 1);
    Select(*page, {&a, &b});
    PageGroupSelection(*page, false);
    Select(*page, {&a, &c, a.parent});
    EXPECT_THAT(page->selection.Objects(), ElementsAre(&c, a.parent));
    EXPECT_TRUE(a.selected);
    SelectionMoveTo(page->selection, 2, 1);
    EXPECT_NEAR(a.GetX(), 2, 1e-9);
}

TEST_F(Page, AGroupTakesAwayOnlyTheFoldersThatItEmptied) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoLayer& outer = AddFolder("outer");
    CRV_VexoLayer& inner = AddFolder("inner");
    AddFolder("for_later");
    MoveRow(inner, &outer, 1);
    MoveRow(*b.layer, &inner, 2);
    Select(*page, {&a, &b});
    PageGroupSelection(*page, false);
    EXPECT_THAT(Names(page->layers), ElementsAre("<Group>", "for_later"));
    EXPECT_EQ(page->current_layer, a.parent->layer);
}

TEST_F(Page, GroupsAndUngroupsRows) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& c = Add("c");
    CRV_VexoLayer& folder = AddFolder("f");
    MoveRow(*b.layer, &folder, 1);
    Select(*page, {&a, &b});
    ASSERT_TRUE(PageGroupSelection(*page, false));
    EXPECT_THAT(Names(page->layers), ElementsAre("<Group>", "c"));
    EXPECT_EQ(page->selection.Objects(), ObjectList{a.parent});

    Select(*page, {a.parent, &c});
    ASSERT_TRUE(PageGroupSelection(*page, false));
    CRV_VexoObject* outer = c.parent;
    EXPECT_EQ(a.parent->parent, outer);

    Select(*page, {a.parent});
    PageUngroupSelection(*page);
    EXPECT_EQ(a.parent, outer);
    EXPECT_THAT(Names(outer->layer->children), ElementsAre("a", "b", "c"));
    Select(*page, {outer});
    PageUngroupSelection(*page);
    EXPECT_THAT(Names(page->layers), ElementsAre("a", "b", "c"));
    EXPECT_TRUE(page->selection.Objects().empty());
}

TEST_F(Page, SeveralGroupsComeApartAndTextsStayWhole) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& text = AddText("Hi");
    CRV_VexoObject& inner = AddText("there");
    CRV_VexoObject& d = Add("d");
    for (const ObjectList& members : {ObjectList{&a, &b}, {&inner, &d}}) {
        Select(*page, members);
        PageGroupSelection(*page, false);
    }
    CRV_VexoObject* const groups[] = {a.parent, d.parent};
    Select(*page, {&text, &Add("e")});
    EXPECT_FALSE(SelectionCanUngroup(page->selection));
    Select(*page, {groups[1], &text, groups[0]});
    EXPECT_TRUE(SelectionCanUngroup(page->selection));
    PageUngroupSelection(*page);
    EXPECT_THAT(Names(page->layers), ElementsAre("a", "b", "Hi_<text>", "there_<text>", "d", "e"));
}

TEST_F(Page, MovesRowsAsThePanelShowsThem) {
    CRV_VexoLayer& a = *Add("a").layer;
    CRV_VexoLayer& b = *Add("b").layer;
    CRV_VexoLayer& outer = AddFolder("outer");
    CRV_VexoLayer& inner = AddFolder("inner");
    MoveRow(inner, &outer, 1);
    MoveRow(a, &inner, 2);
    EXPECT_THAT(Names(inner.children), ElementsAre("a"));
    MoveRow(b, &a, 1);
    EXPECT_THAT(Names(outer.children), ElementsAre("b", "inner"));
    MoveRow(b, &a, 2);
    EXPECT_THAT(Names(inner.children), ElementsAre("b", "a"));

    // Into itself, or beside itself inside itself.
    MoveRow(outer, &inner, 2);
    MoveRow(outer, &a, 2);
    MoveRow(outer, &outer, 1);
    EXPECT_THAT(Names(page->layers), ElementsAre("outer"));

    PageClearCurrentLayerFlags(*page);
    a.SetSelected(true, false);
    b.SetSelected(true, false);
    PageMoveSelectedLayers(*page, nullptr, 0);
    EXPECT_THAT(Names(page->layers), ElementsAre("outer", "a", "b"));

    PageRemoveEmptyLayers(*page);
    EXPECT_THAT(Names(page->layers), ElementsAre("a", "b"));

    CRV_VexoLayer& full = AddFolder("full");
    MoveRow(a, &full, 1);
    MoveRow(AddFolder("empty"), &full, 1);
    VexoModificationCounter = 0;
    PageRemoveEmptyLayers(*page);
    EXPECT_THAT(Names(full.children), ElementsAre("a"));
    EXPECT_GT(VexoModificationCounter, 0);
}

TEST_F(Page, FindsRowsAsThePanelShowsThem) {
    CRV_VexoLayer& a = *Add("a").layer;
    CRV_VexoLayer& folder = AddFolder("f");
    CRV_VexoLayer& b = *Add("b").layer;
    MoveRow(a, &folder, 1);
    EXPECT_EQ(PageFindLayerByRow(*page, 0), &b);
    EXPECT_EQ(PageFindLayerByRow(*page, 1), &folder);
    EXPECT_EQ(PageFindLayerByRow(*page, 2), nullptr);
    folder.expanded = true;
    EXPECT_EQ(PageFindLayerByRow(*page, 2), &a);
}

TEST_F(Page, TheSmallPictureOfAFolderShowsWhatLiesOnTop) {
    constexpr ObjectColor kRed = 0x0000FF;
    constexpr int kSize = 32;
    CRV_VexoLayer& folder = AddFolder("folder");
    for (const ObjectColor color : {ObjectColor{0}, kRed}) {
        auto box = MakeBox(0, 0, 96, 96);
        box->SetFillType(FillType::Color);
        box->SetFillColor(color);
        PageAddObject(*page, std::move(box), PageAddToFolder);
    }
    ASSERT_EQ(folder.children.size(), 2U);
    CRV_DrawSurface picture;
    ASSERT_TRUE(DrawSurfaceCreate(picture, kSize, kSize, DrawSurfaceKind::Image));
    folder.DrawThumbnail(picture, {0, 0, kSize, kSize});
    EXPECT_EQ(PixelAt(picture, kSize / 2, kSize / 2), kRed);
}

TEST_F(Page, PicturesCanBeSelectedButHaveNoNodes) {
    struct Picture : CRV_VexoObjectShape {
        bool HasOutline() const override { return false; }
    };
    auto made = std::make_unique<Picture>();
    made->AppendPathsFrom(*MakeBox(0, 0, 96, 96));
    made->UpdateGeometry();
    CRV_VexoObject& picture = *made;
    PageAddObject(*page, std::move(made));
    EXPECT_EQ(PageSelectAt(*page, nullptr, true, 0.5, 0.5, 0), &picture);
    SelectionClear(page->selection);
    EXPECT_EQ(PageHitTestObject(*page, 0.5, 0.5, 0, 0), nullptr);
    EXPECT_EQ(PageSelectIntersecting(*page, 0, 0, 2, 2), 0);

    CRV_VexoObject& box = Add("box", 3, 3);
    EXPECT_EQ(PageHitTestObject(*page, 3.5, 3.5, 0, 0), &box);
    box.layer->visible = false;
    EXPECT_EQ(PageHitTestObject(*page, 3.5, 3.5, 0, 0), nullptr) << "its row is hidden";
}

TEST_F(Page, HitsTheTopmostAndItsGroup) {
    CRV_VexoObject& low = Add("low", 1, 1);
    CRV_VexoObject& high = Add("high", 1.5, 1.5);
    EXPECT_EQ(PageHitTestObject(*page, 1.7, 1.7, 0, 0), &high);
    EXPECT_EQ(PageSelectAt(*page, nullptr, true, 1.7, 1.7, 0), &high);
    EXPECT_TRUE(high.selected);
    PageSelectAt(*page, nullptr, false, 1.7, 1.7, 0);
    EXPECT_TRUE(page->selection.Objects().empty()) << "a second click lets it go";

    Select(*page, {&low, &high});
    PageGroupSelection(*page, false);
    EXPECT_EQ(PageSelectAt(*page, nullptr, true, 1.1, 1.1, 0), low.parent);
    SelectionClear(page->selection);
    EXPECT_EQ(PageSelectIntersecting(*page, 0, 0, 1.2, 1.2), 1);
    EXPECT_EQ(page->selection.Objects(), ObjectList{low.parent});

    PageSetAllLayersLocked(*page, true);
    EXPECT_EQ(PageSelectAt(*page, nullptr, true, 1.7, 1.7, 0), nullptr);
    PageSetAllLayersLocked(*page, false);
    PageSetAllLayersVisible(*page, false);
    PageSelectAll(*page, true);
    EXPECT_TRUE(page->selection.Objects().empty());
    EXPECT_TRUE(PageCollectPrintObjects(*page).empty());
    PageSetAllLayersVisible(*page, true);
    EXPECT_THAT(PageCollectPrintObjects(*page), ElementsAre(&low, &high));
}

TEST_F(Page, TextsFallIntoLettersAndShapes) {
    CRV_VexoObject& text = AddText("Hi");
    EXPECT_EQ(text.layer->stype, LayerStype::Text);
    EXPECT_EQ(text.layer->name, "Hi_<text>");
    Select(*page, {&text});
    PageUngroupSelection(*page);
    ASSERT_THAT(Names(page->layers), ElementsAre("Hi__<Folder>"));
    EXPECT_THAT(Names(page->layers.Front()->children), ElementsAre("H_<text>", "i_<text>"));

    CRV_VexoObject& word = AddText("abc");
    Select(*page, {&word});
    PageSelectionTextToPath(*page);
    ASSERT_THAT(Names(page->layers), ElementsAre("Hi__<Folder>", "abc_<group>"));
    EXPECT_EQ(page->layers.Back()->Objects().front()->children.size(), 3);

    CRV_VexoObject& empty = AddText("");
    CRV_VexoObject& box = Add("box");
    Select(*page, {&empty, &box});
    EXPECT_TRUE(SelectionDeleteEmptyTexts(page->selection, *page));
    EXPECT_FALSE(box.selected);
}

TEST_F(Page, TypingStartsATextAndGoesOnInIt) {
    const auto type = [&](char16_t letter, TextSubtype subtype) {
        return PageAddObjectToCurrent(*page, std::make_unique<FakeGlyph>(letter, subtype));
    };
    EXPECT_TRUE(type(u'a', TextSubtype::Plain));
    EXPECT_TRUE(type(u'b', TextSubtype::Plain));
    ASSERT_THAT(Names(page->layers), ElementsAre("ab_<text>"));
    EXPECT_EQ(page->layers.Front()->Objects().front()->children.size(), 2);

    SelectionClear(page->selection);
    EXPECT_FALSE(type(u'c', TextSubtype::OnPath)) << "there is no path to run on";
    EXPECT_EQ(page->layers.size(), 1u);

    CRV_VexoObject& box = Add("box");
    Select(*page, {&box});
    EXPECT_TRUE(type(u'd', TextSubtype::OnPath));
    ASSERT_NE(box.parent, nullptr);
    EXPECT_TRUE(box.parent->perm_group);
    EXPECT_TRUE(SelectionIsAllTextOnPath(page->selection));
    EXPECT_TRUE(type(u'e', TextSubtype::OnPath));
    PageUngroupSelection(*page);
    EXPECT_NE(box.parent, nullptr) << "a text stays on its path";

    // Without the shape the text has nothing to run along.
    auto* text = dynamic_cast<FakeText*>(PageGetSelectedText(*page));
    Select(*page, {box.parent});
    text = dynamic_cast<FakeText*>(PageGetSelectedText(*page));
    ASSERT_NE(text, nullptr);
    PageDeleteObject(*page, box);
    EXPECT_EQ(text->path, nullptr);
}

TEST_F(Page, TellsTheFontsOfAllCharacters) {
    AddText("ab");
    CRV_VexoObject& inner = AddText("c");
    Select(*page, {&inner, &Add("box")});
    PageGroupSelection(*page, false);
    std::vector<const CRV_VexoFont*> fonts;
    PageCollectFonts(*page, fonts);
    ASSERT_EQ(fonts.size(), 3u);
    EXPECT_EQ(fonts[2], &inner.children[0]->AsGlyph()->GetFont());
}

TEST_F(Page, MergesAndBreaksApart) {
    CRV_VexoObject& a = Add("a", 0, 0);
    CRV_VexoObject& b = Add("b", 3, 0);
    a.SetFillColor(77);
    Select(*page, {&a});
    EXPECT_EQ(PageMergeSelection(*page), nullptr);
    EXPECT_EQ(page->selection.Objects().size(), 1u);
    Select(*page, {&a, &b});
    CRV_VexoObject* merged = PageMergeSelection(*page);
    ASSERT_NE(merged, nullptr);
    EXPECT_EQ(merged->sub_paths.size(), 2u);
    EXPECT_EQ(merged->appearance.fill_color, 77u);
    EXPECT_NEAR(merged->GetWidth(), 4, 1e-9);
    EXPECT_THAT(Names(page->layers), ElementsAre("a_<M>"));

    Select(*page, {merged});
    PageBreakApartSelection(*page);
    ASSERT_THAT(Names(page->layers), ElementsAre("a_<M>_(Break)"));
    EXPECT_THAT(Names(page->layers.Front()->children), ElementsAre("a_<M>_(1)", "a_<M>_(2)"));

    PageSelectAll(*page, true);
    PageGroupSelection(*page, false);
    ASSERT_TRUE(PageDuplicateLayer(*page, *page->current_layer));
    EXPECT_THAT(Names(page->layers.Back()->children), ElementsAre("a_<M>_(1)", "a_<M>_(2)"));
}

TEST_F(Page, MergingRowsTakesTheMembersOfGroups) {
    CRV_VexoObject& a = Add("a", 0, 0);
    CRV_VexoObject& b = Add("b", 3, 0);
    Select(*page, {&a, &b});
    PageGroupSelection(*page, false);
    CRV_VexoLayer& group = *a.parent->layer;
    CRV_VexoLayer& other = *Add("c", 6, 0).layer;
    EXPECT_TRUE(group.MergeWith(*page, other));
    ASSERT_EQ(page->layers.size(), 1u);
    EXPECT_EQ(page->layers.Front()->Objects().front()->sub_paths.size(), 3u);

    CRV_VexoLayer& text = *AddText("abc").layer;
    EXPECT_FALSE(text.MergeWith(*page, *page->layers.Front()));
    CRV_VexoObject& picture = Add("photo");
    picture.kind = ObjectKind::Image;
    EXPECT_FALSE(picture.layer->MergeWith(*page, *page->layers.Front())) << "it would be lost";

    CRV_VexoLayer& box = *Add("d").layer;
    const auto can_merge = [&] { return box.CanMergeWith(*page->layers.Front()); };
    EXPECT_TRUE(can_merge());
    page->layers.Front()->SetLocked(true);
    EXPECT_FALSE(can_merge());
    page->layers.Front()->SetLocked(false);
    box.SetVisible(false);
    EXPECT_FALSE(can_merge()) << "a hidden one would only lend its colour";
}

TEST_F(Page, CopiesHideWhatTheOriginalHides) {
    const auto shown = [&] { return PageCollectCutObjects(page.get()).size(); };
    CRV_VexoObject& hidden = Add("hidden", 3, 0);
    Select(*page, {&Add("shown"), &hidden});
    PageGroupSelection(*page, false);
    CRV_VexoLayer& group = *hidden.parent->layer;
    hidden.layer->SetVisible(false);
    ASSERT_TRUE(PageDuplicateLayer(*page, group));
    EXPECT_EQ(shown(), 2u);
    CRV_VexoClipboard clipboard;
    Select(*page, {hidden.parent});
    ASSERT_TRUE(ClipboardCopy(clipboard, &page->selection));
    ASSERT_TRUE(ClipboardPaste(clipboard, page.get()));
    EXPECT_EQ(shown(), 3u);

    CRV_VexoLayer& folder = AddFolder("folder");
    folder.InsertChild(Add("lamp").layer->Detach());
    folder.InsertChild(Add("switch").layer->Detach());
    folder.children.Front()->SetVisible(false);
    ASSERT_TRUE(PageDuplicateLayer(*page, folder));
    EXPECT_EQ(shown(), 5u);
    PageSetAllLayersVisible(*page, true);
    EXPECT_EQ(shown(), 10u) << "nothing is lost";
}

TEST_F(Page, RowsMoveToAnotherPage) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& c = Add("c");
    Select(*page, {&a, &b, &c});
    PageGroupSelection(*page, false);
    CRV_VexoPage target;
    EXPECT_TRUE(a.layer->MoveToPage(target));
    EXPECT_EQ(a.parent, nullptr);
    EXPECT_EQ(b.parent, nullptr) << "a group that loses a member falls apart";
    EXPECT_EQ(target.current_layer, a.layer);
    EXPECT_EQ(target.FindObject(a.id), &a);
    EXPECT_EQ(page->FindObject(a.id), nullptr);
    EXPECT_TRUE(page->layers.Front()->MoveToPage(target));
    EXPECT_EQ(page->layers.size(), 1u) << "a page always has a row";

    CRV_VexoObject& d = Add("d");
    CRV_VexoObject& e = Add("e");
    CRV_VexoObject& f = Add("f");
    Select(*page, {&d, &e});
    PageGroupSelection(*page, false);
    CRV_VexoObject* const inner = d.parent;
    Select(*page, {inner, &f});
    PageGroupSelection(*page, false);
    EXPECT_TRUE(inner->layer->MoveToPage(target));
    EXPECT_EQ(d.parent, inner) << "it has lost nothing";
    EXPECT_EQ(f.parent, nullptr);
    PageCheck(target).Run();
}

TEST_F(Page, AllThatIsSelectedGoesToAnotherPage) {
    CRV_VexoObject& a = Add("a");
    CRV_VexoLayer& folder = AddFolder("folder");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& c = Add("c");
    folder.InsertChild(b.layer->Detach());
    CRV_VexoObject& d = Add("d");
    CRV_VexoObject& e = Add("e");
    folder.InsertChild(e.layer->Detach());
    Select(*page, {&c, &d});
    PageGroupSelection(*page, false);
    CRV_VexoObject* const group = c.parent;
    LayerSetName(*group->layer, "group");

    CRV_VexoPage target;
    Select(target, {&AddBox(target, 1, 1)});
    LayerSetName(*target.layers.Front(), "there");
    PageMakeLayerCurrent(*page, &folder);
    Select(*page, {group, &b, &a});
    PageSendLayersTo(*page, target);
    EXPECT_THAT(Names(page->layers), ElementsAre("folder"));
    EXPECT_THAT(Names(target.layers), ElementsAre("there", "a", "b", "group"));
    EXPECT_THAT(target.selection.Objects(), ElementsAre(&a, &b, group));
    EXPECT_TRUE(page->selection.Objects().empty());
    EXPECT_EQ(c.parent, group);
    PageCheck(target).Run();

    PageMakeLayerCurrent(*page, &folder);
    PageSendLayersTo(*page, target);
    EXPECT_EQ(target.layers.Back(), &folder) << "it was marked, and nothing selected";
    EXPECT_THAT(target.selection.Objects(), ElementsAre(&e));
}

TEST_F(Page, FoldersGoToAnotherPageWithAllThatIsInThem) {
    CRV_VexoLayer& outer = AddFolder("outer");
    CRV_VexoLayer& inner = AddFolder("inner");
    AddFolder("empty");
    CRV_VexoObject& a = Add("a");
    CRV_VexoObject& b = Add("b");
    CRV_VexoObject& c = Add("c");
    inner.InsertChild(a.layer->Detach());
    inner.InsertChild(b.layer->Detach());
    outer.InsertChild(inner.Detach());
    outer.InsertChild(c.layer->Detach());
    CRV_VexoPage target;
    Select(*page, {&a, &b});
    PageSendLayersTo(*page, target);
    EXPECT_THAT(Names(target.layers), ElementsAre("inner"));
    EXPECT_THAT(target.selection.Objects(), ElementsAre(&a, &b));
    PageSendLayersTo(target, *page);
    outer.InsertChild(inner.Detach());
    PageSelectAll(*page, true);
    PageSendLayersTo(*page, target);
    EXPECT_THAT(Names(page->layers), ElementsAre("empty"));
    EXPECT_EQ(target.layers.Back(), &outer);
    EXPECT_THAT(Names(outer.children), ElementsAre("c", "inner"));
}

TEST_F(Page, PastesSideBySideOrInPlace) {
    CRV_VexoClipboard clipboard;
    CRV_VexoObject& box = Add("box", 1, 1);
    Select(*page, {&box});
    EXPECT_FALSE(ClipboardCopy(clipboard, nullptr));
    EXPECT_TRUE(ClipboardPaste(clipboard, page.get()));
    EXPECT_EQ(page->layers.size(), 1u);

    ClipboardCopy(clipboard, &page->selection);
    ClipboardPaste(clipboard, page.get());
    EXPECT_NEAR(page->selection.Objects().front()->GetX(), 1.25, 1e-9);
    ClipboardPasteInPlace(clipboard, page.get());
    EXPECT_NEAR(page->selection.Objects().front()->GetX(), 1, 1e-9);
    ClipboardPaste(clipboard, page.get());
    EXPECT_NEAR(page->selection.Objects().front()->GetY(), 1.5, 1e-9);
    EXPECT_THAT(Names(page->layers), ElementsAre("box", "box_(1)", "box_(2)", "box_(3)"));
    EXPECT_FALSE(ClipboardPaste(clipboard, nullptr));
}

TEST_F(Page, FillsTheMatWithCopies) {
    CRV_VexoClipboard clipboard;
    CRV_VexoObject& box = Add("box", 1, 1);
    Select(*page, {&box});
    ClipboardCopy(clipboard, &page->selection);
    const struct {
        double side, width;
        std::size_t copies;
    } cases[] = {{12, 1, 100}, {12, 2.2, 25}, {12, 2.2003, 25},
                 {11, 1, 81},  {0.9, 1, 0},   {12, -0.2, 0}};
    for (const auto& [side, width, copies] : cases) {
        AutoFillArea area;
        area.object_width = area.object_height = width;
        area.right = area.bottom = side;
        area.spacing = 0.2;
        const std::size_t rows = page->layers.size();
        ASSERT_TRUE(AutoFillIntoNewLayer(clipboard, page.get(), area));
        EXPECT_EQ(page->layers.size(), rows + (copies > 0 ? 1 : 0)) << side;
        if (copies == 0) continue;
        const CRV_VexoLayer& folder = *page->layers.Back();
        EXPECT_EQ(folder.children.size(), copies) << side;
        EXPECT_NEAR(folder.children.Front()->Objects().front()->GetX(), 0.2, 5e-4);
        const CRV_VexoObject& last = *folder.children.Back()->Objects().front();
        EXPECT_LE(std::max(last.GetX(), last.GetY()) + width, side + 1e-9);
    }
}
