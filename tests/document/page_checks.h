/*
 * Builds, selects, lists and rereads pages for the tests, and checks that the structures of a page
 * agree with each other. PageCheck walks the row tree when it is constructed and remembers each
 * row and object it meets; Run then holds the selection, the current row and the groups against
 * these sets. The page must therefore not change between the two. WritePage and ReadPage together
 * make a round trip through the XML text.
 */
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "document/object/group.h"
#include "document/page/page.h"
#include "document/page/page_xml.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "tests/document/outlines.h"

// An upright rectangle on the page, in inches.
inline CRV_VexoObject& AddBox(CRV_VexoPage& page, double x, double y, double width = 1,
                              double height = 1) {
    auto box = MakeBox(x * 96, y * 96, width * 96, height * 96);
    // Taken before the move, which leaves box empty; the object itself stays at its address.
    CRV_VexoObject& added = *box;
    PageAddObject(page, std::move(box));
    return added;
}

inline void Select(CRV_VexoPage& page, const std::vector<CRV_VexoObject*>& objects) {
    // Without this the objects would join whatever was selected before.
    SelectionClear(page.selection);
    for (CRV_VexoObject* object : objects) SelectionAddMarked(page.selection, *object);
}

// Every object of the page that is no group, in stacking order.
inline void CollectLeaves(const CRV_VexoLayerList& rows, std::vector<CRV_VexoObject*>& leaves) {
    for (const auto& row : rows) {
        for (const auto& object : row->Objects()) {
            // Members of a plain group are found in the child rows, so the group itself is passed
            // over. A text counts as one leaf, and its characters aren't listed.
            if (!IsPlainGroup(*object)) leaves.push_back(object.get());
        }
        CollectLeaves(row->children, leaves);
    }
}

inline std::vector<CRV_VexoObject*> Leaves(const CRV_VexoPage& page) {
    std::vector<CRV_VexoObject*> leaves;
    CollectLeaves(page.layers, leaves);
    return leaves;
}

// Rows, groups, selection and index tell the same story.
class PageCheck {
public:
    // Checks the rows and fills the sets that Run looks things up in, so it has to come first.
    explicit PageCheck(const CRV_VexoPage& page) : page_(page) { Rows(page.layers, nullptr); }

    void Run() {
        // Pointers are only looked up here, not followed, so one to a deleted object is reported
        // instead of read.
        for (const CRV_VexoObject* object : page_.selection.Objects()) {
            EXPECT_TRUE(objects_.contains(object)) << "selected, but not on the page";
        }
        EXPECT_TRUE(!page_.current_layer || rows_.contains(page_.current_layer));
        for (const CRV_VexoLayer* row : page_.selected_rows) EXPECT_TRUE(rows_.contains(row));
        for (const CRV_VexoObject* object : objects_) Object(*object);
    }

private:
    void Rows(const CRV_VexoLayerList& rows, const CRV_VexoLayer* parent) {
        for (const auto& row : rows) {
            EXPECT_EQ(row->parent, parent);
            EXPECT_EQ(row->page, &page_);
            // The insertion fails when the same row is reached by two ways.
            EXPECT_TRUE(rows_.insert(row.get()).second);
            EXPECT_TRUE(row_ids_.insert(row->id).second) << "row id used twice";
            for (const auto& object : row->Objects()) {
                EXPECT_EQ(object->layer, row.get());
                EXPECT_TRUE(objects_.insert(object.get()).second);
                EXPECT_TRUE(object_ids_.insert(object->id).second) << "object id used twice";
                // The page's index must lead from the id back to this very object.
                EXPECT_EQ(page_.FindObject(object->id), object.get());
            }
            Rows(row->children, row.get());
        }
    }

    void Object(const CRV_VexoObject& object) {
        // The row tree decides which group an object belongs to; an object in a top row must have
        // no parent.
        const CRV_VexoObjectGroup* around =
            object.layer->parent ? object.layer->parent->GetGroupForChildren() : nullptr;
        EXPECT_EQ(object.parent, around) << "member of another group than its row tells";
        EXPECT_TRUE(!object.parent || object.parent->children.IndexOf(&object) >= 0);
        // The rest holds for plain groups only: the children of a text are its characters, which
        // have no rows of their own.
        if (!IsPlainGroup(object)) return;

        EXPECT_FALSE(object.children.empty()) << "empty group";
        CRV_Bounds bounds = EmptyBounds;
        std::set<const CRV_VexoObject*> members;
        for (int i = 0; i < object.children.size(); ++i) {
            const CRV_VexoObject* member = object.children[i];
            // Leaves the function at once, because the lines below read the member.
            ASSERT_TRUE(objects_.contains(member)) << "a group lists what isn't on the page";
            EXPECT_TRUE(members.insert(member).second) << "member listed twice";
            // A group's list only refers to its members and must not own them.
            EXPECT_FALSE(object.children.Owns(i));
            EXPECT_EQ(member->parent, &object);
            BoundsExtend(bounds, member->bounds);
        }
        // The left and lower sides of the group's box must match the union of its members' boxes.
        EXPECT_NEAR(object.bounds.min_x, bounds.min_x, 1e-6);
        EXPECT_NEAR(object.bounds.max_y, bounds.max_y, 1e-6);
    }

    const CRV_VexoPage& page_;
    std::set<const CRV_VexoLayer*> rows_;
    std::set<const CRV_VexoObject*> objects_;
    // Kept apart, so a row and an object may share a number.
    std::set<int> row_ids_, object_ids_;
};

inline std::string WritePage(const CRV_VexoPage& page) {
    CRV_XmlWriterMemory writer;
    CRV_VexoProjectXmlContext context;
    writer.OpenBuffer();
    PageWriteXml(page, writer, context);
    EXPECT_TRUE(writer.Close());
    return writer.Text();
}

// From a text with the page element inside one other element.
inline std::unique_ptr<CRV_VexoPage> ReadPage(const std::string& text) {
    // The first child is the enclosing element, and the page element is looked for inside it.
    CRV_XmlReader reader;
    EXPECT_TRUE(reader.LoadFromText(text));
    auto page = std::make_unique<CRV_VexoPage>();
    CRV_VexoProjectXmlContext context;
    EXPECT_TRUE(PageReadXml(*page, XmlNodeFindChild(reader.GetFirstChild(), "page"), context));
    // Starts with no ids taken, so uniqueness is settled within this page alone.
    DocumentIds ids;
    PageMakeIdsUnique(*page, ids);
    return page;
}
