/*
 * Drives a page with random commands and checks after each one that its structure holds and that
 * objects stay where they belong. A step notes the places of all leaves, runs one command from a
 * table, checks the page with PageCheck, then notes the places again and asks for the geometry
 * anew. The commands compare the number of leaves with the size of places_, which at that moment
 * still describes the page before the command. Those that should move nothing compare the places
 * as well. The choices come from a seeded generator, so a seed and a step number lead back to a
 * failure.
 */
#include <algorithm>
#include <random>

#include "document/page/clipboard.h"
#include "document/page/layer_commands.h"
#include "document/page/merge_commands.h"
#include "document/page/page_commands.h"
#include "tests/document/fake_text.h"
#include "tests/document/page_checks.h"

namespace {

// A user who clicks at random.
using Points = std::vector<CRV_Point>;

// With the characters of texts.
Points AllPlaces(const CRV_VexoObject& object) {
    // The nodes of the object itself come first, then those of each child in order, so two lists
    // of the same text can be compared index by index.
    Points places = Places(object);
    for (const CRV_VexoObject* glyph : object.children) {
        const Points more = Places(*glyph);
        places.insert(places.end(), more.begin(), more.end());
    }
    return places;
}

double FarthestOf(const CRV_VexoObject& object, const Points& expected) {
    const Points places = AllPlaces(object);
    // A text that lost a character has fewer places and must fail, not be compared in part.
    if (places.size() != expected.size()) return 1e300;
    double farthest = 0;
    for (std::size_t i = 0; i < places.size(); ++i) {
        farthest = std::max(farthest, VectorLength(places[i] - expected[i]));
    }
    return farthest;
}

// Those that are no groups; texts are whole.
void CollectWhole(CRV_VexoObject& object, std::vector<CRV_VexoObject*>& leaves) {
    // Follows the members of groups, where CollectLeaves follows rows, so it works from an object
    // alone.
    if (!IsPlainGroup(object)) return leaves.push_back(&object);
    for (CRV_VexoObject* member : object.children) CollectWhole(*member, leaves);
}

class RandomUser {
public:
    // Each user starts with an empty page, and the seed alone decides what it does.
    explicit RandomUser(unsigned seed) : random_(seed), page_(std::make_unique<CRV_VexoPage>()) {}

    void Step() {
        using Command = void (RandomUser::*)();
        // Adding and grouping stand here twice and so come up twice as often, 2 times in 23, which
        // keeps the page supplied for the commands that remove things.
        static constexpr std::pair<const char*, Command> commands[] = {
            {"type", &RandomUser::Type},
            {"add", &RandomUser::Add},
            {"add", &RandomUser::Add},
            {"group", &RandomUser::Group},
            {"group", &RandomUser::Group},
            {"ungroup", &RandomUser::Ungroup},
            {"move rows", &RandomUser::MoveRows},
            {"merge", &RandomUser::Merge},
            {"merge rows", &RandomUser::MergeRows},
            {"duplicate", &RandomUser::Duplicate},
            {"delete", &RandomUser::Delete},
            {"delete row", &RandomUser::DeleteRow},
            {"copy", &RandomUser::Copy},
            {"paste", &RandomUser::Paste},
            {"arrange", &RandomUser::Arrange},
            {"send", &RandomUser::Send},
            {"add folder", &RandomUser::AddFolder},
            {"move", &RandomUser::Transform},
            {"turn", &RandomUser::Turn},
            {"undo", &RandomUser::Undo},
            {"tidy", &RandomUser::Tidy},
            {"break apart", &RandomUser::BreakApart},
            {"convert texts", &RandomUser::ConvertTexts}};
        const auto& [name, command] = commands[Below(std::size(commands))];
        SCOPED_TRACE(name);
        // About one step in six leaves a snapshot for Undo, written before the command changes the
        // page.
        if (Below(6) == 0) snapshots_.push_back(WritePage(*page_));
        // Rebuilt for each step, because objects may be gone since the last one and their
        // addresses in use again.
        places_.clear();
        for (const CRV_VexoObject* leaf : Leaves(*page_)) places_[leaf] = AllPlaces(*leaf);
        (this->*command)();
        PageCheck(*page_).Run();
        // Noted anew after the command, so the check below asks only whether updating the geometry
        // shifts anything. That way it also covers commands that move objects on purpose.
        places_.clear();
        for (const CRV_VexoObject* leaf : Leaves(*page_)) places_[leaf] = AllPlaces(*leaf);
        ExpectNothingMoved();
        for (CRV_VexoObject* leaf : Leaves(*page_)) {
            const auto* text = dynamic_cast<FakeText*>(leaf);
            // A text on a path and its path must point at each other.
            EXPECT_TRUE(!text || !text->path || text->path->text == text);
        }
    }

    CRV_VexoPage& Page() { return *page_; }

private:
    // Gives 0 to count - 1. The count must be at least 1, since 0 - 1 would wrap round to a huge
    // number.
    std::size_t Below(std::size_t count) {
        return std::uniform_int_distribution<std::size_t>(0, count - 1)(random_);
    }

    // Outermost objects, and now and then members of groups, but no line without its text.
    void SelectSome(std::size_t at_most) {
        std::vector<CRV_VexoObject*> chosen;
        const std::vector<CRV_VexoObject*> leaves = Leaves(*page_);
        for (std::size_t i = 0; i < at_most && !leaves.empty(); ++i) {
            CRV_VexoObject* object = leaves[Below(leaves.size())];
            // Climbs from a leaf towards its outermost group and stops at each level one time in
            // five. A leaf two groups deep is chosen itself with 1/5, its inner group with 4/25,
            // the outer one with 16/25. A path object always climbs at least one level. The same
            // object may be chosen twice, so fewer than at_most can end up selected.
            while (object->parent && (object->decorations.path_object || Below(5) != 0))
                object = object->parent;
            chosen.push_back(object);
        }
        Select(*page_, chosen);
    }

    CRV_VexoLayer* AnyRow() {
        std::vector<CRV_VexoLayer*> rows;
        // A lambda can't name itself, so it gets itself as an argument to recurse.
        const auto collect = [&](const auto& self, const CRV_VexoLayerList& list) -> void {
            for (const auto& row : list) {
                rows.push_back(row.get());
                self(self, row->children);
            }
        };
        collect(collect, page_->layers);
        // Null on a page without rows, which callers have to expect.
        return rows.empty() ? nullptr : rows[Below(rows.size())];
    }

    std::size_t SelectedLeaves() {
        std::vector<CRV_VexoObject*> leaves;
        // Topmost objects only, so a member selected together with its group is counted once.
        for (CRV_VexoObject* object : PageTopmostSelected(*page_)) {
            CollectWhole(*object, leaves);
        }
        return leaves.size();
    }

    // Commands call this while places_ still has one entry for each leaf from before the command.
    void ExpectLeaves(std::size_t count) { EXPECT_EQ(Leaves(*page_).size(), count); }

    // Whoever was there before is there still, in its place, and says so when asked anew.
    void ExpectNothingMoved() {
        // The first round looks at the places as they stand, the second after the page has
        // recalculated them, which shows up a stored position that disagrees with its source.
        for (const bool asked_anew : {false, true}) {
            if (asked_anew) PageUpdateGeometry(*page_);
            for (const CRV_VexoObject* leaf : Leaves(*page_)) {
                // Leaves the command created have no entry and are skipped.
                const auto before = places_.find(leaf);
                if (before != places_.end()) {
                    ASSERT_LT(FarthestOf(*leaf, before->second), 1e-6);
                }
            }
        }
    }

    void Add() {
        AddBox(*page_, static_cast<double>(Below(50)) / 7, static_cast<double>(Below(50)) / 7,
               0.3 + static_cast<double>(Below(9)) / 3, 0.7);
        ExpectLeaves(places_.size() + 1);
        ExpectNothingMoved();
    }

    // A letter for the selected text, or a new one, which may run along a shape.
    void Type() {
        SelectSome(1);
        const TextSubtype subtype = Below(2) == 0 ? TextSubtype::OnPath : TextSubtype::Plain;
        // Asked before the letter is added, since adding may change what is selected.
        const CRV_VexoObject* text = PageGetSelectedText(*page_);
        const bool typed = PageAddObjectToCurrent(
            *page_, std::make_unique<FakeGlyph>(u'a', subtype), PageAddToFolder);
        // A letter typed into a selected text leaves the count as it was, and only a new text adds
        // one.
        ExpectLeaves(places_.size() + (typed && !text));
    }

    void Group() {
        SelectSome(2 + Below(4));
        // SelectSome may pick one object twice or a member along with its group, so fewer than two
        // can remain and grouping must then refuse.
        const bool enough = PageTopmostSelected(*page_).size() >= 2;
        EXPECT_EQ(PageGroupSelection(*page_, false), enough);
        ExpectLeaves(places_.size());
        ExpectNothingMoved();
    }

    void Ungroup() {
        SelectSome(1 + Below(3));
        const ObjectList objects = PageTopmostSelected(*page_);
        std::size_t letters = 0;
        // A single text falls into its characters: three letters make three leaves, two more than
        // before.
        if (objects.size() == 1 && objects.front()->AsText())
            letters = static_cast<std::size_t>(objects.front()->children.size()) - 1;
        PageUngroupSelection(*page_);
        ExpectLeaves(places_.size() + letters);
        if (letters == 0) ExpectNothingMoved();
    }

    void MoveRows() {
        // Drops the rows chosen earlier, so only the one to three picked here are moved.
        PageClearCurrentLayerFlags(*page_);
        for (std::size_t i = Below(3) + 1; i > 0; --i) {
            if (CRV_VexoLayer* row = AnyRow()) row->SetSelected(true, false);
        }
        // Null at least one time in four, so moving without a target row is tried too.
        CRV_VexoLayer* target = Below(4) == 0 ? nullptr : AnyRow();
        PageMoveSelectedLayers(*page_, target, static_cast<int>(Below(4)));
        ExpectLeaves(places_.size());
        ExpectNothingMoved();
    }

    void Merge() {
        if (Below(3) != 0) return;
        SelectSome(2);
        // Counted beforehand, because the merged objects are gone afterwards.
        const std::size_t merged = SelectedLeaves();
        const bool enough = PageTopmostSelected(*page_).size() >= 2;
        EXPECT_EQ(PageMergeSelection(*page_) != nullptr, enough);
        // All selected leaves become one: groups of two and three leave 5 - 1 = 4 fewer.
        ExpectLeaves(enough ? places_.size() - merged + 1 : places_.size());
    }

    void MergeRows() {
        CRV_VexoLayer* row = AnyRow();
        CRV_VexoLayer* other = row ? row->GetPreviousSibling() : nullptr;
        if (!other || Below(3) != 0) return;
        std::vector<CRV_VexoObject*> leaves;
        // Both rows are counted before the merge, which may remove them.
        for (const auto* each : {row, other}) {
            for (const auto& object : each->Objects()) CollectWhole(*object, leaves);
        }
        const bool done = row->MergeWith(*page_, *other);
        // The merge may refuse, and then the count must not change.
        ExpectLeaves(done ? places_.size() - leaves.size() + 1 : places_.size());
    }

    void Duplicate() {
        CRV_VexoLayer* row = AnyRow();
        if (!row) return;
        std::vector<CRV_VexoObject*> leaves;
        for (const auto& object : row->Objects()) CollectWhole(*object, leaves);
        // Only for folders, which hold their leaves in child rows. The members of a group were
        // already collected through the group and would count twice.
        if (row->IsPlainFolder()) CollectLeaves(row->children, leaves);
        std::vector<Points> expected;
        // Noted before copying, for comparison with the leaves that appear.
        for (const CRV_VexoObject* leaf : leaves) expected.push_back(AllPlaces(*leaf));

        ASSERT_TRUE(PageDuplicateLayer(*page_, *row));
        ExpectLeaves(places_.size() + leaves.size());
        ExpectNothingMoved();
        ExpectNewLeavesAt(expected, 0);
    }

    // The copies lie where the originals lie, whatever groups these are in.
    void ExpectNewLeavesAt(std::vector<Points> expected, double offset) {
        for (const CRV_VexoObject* leaf : Leaves(*page_)) {
            // Known addresses are old leaves. This works as long as the command deletes nothing,
            // since a new object could otherwise take over an old address.
            if (places_.contains(leaf)) continue;
            const auto same = [&](Points other) {
                for (CRV_Point& point : other) point = point + CRV_Point{offset, offset};
                return FarthestOf(*leaf, other) < 1e-6;
            };
            const auto found = std::find_if(expected.begin(), expected.end(), same);
            ASSERT_NE(found, expected.end()) << "a copy lies elsewhere";
            // Each original answers for one copy only, so two copies in one place need two
            // originals there, and whatever is left over is a missing copy.
            expected.erase(found);
        }
        EXPECT_TRUE(expected.empty());
    }

    void Delete() {
        SelectSome(1 + Below(2));
        const std::size_t deleted = SelectedLeaves();
        PageDeleteSelection(*page_);
        ExpectLeaves(places_.size() - deleted);
        ExpectNothingMoved();
    }

    void DeleteRow() {
        CRV_VexoLayer* row = AnyRow();
        if (!row || Below(3) != 0) return;
        std::vector<CRV_VexoObject*> leaves;
        for (const auto& object : row->Objects()) {
            // Groups are skipped because their members are picked up from the child rows below.
            if (!IsPlainGroup(*object)) leaves.push_back(object.get());
        }
        CollectLeaves(row->children, leaves);
        // The deletion acts on the current row, so the chosen one is made current first.
        PageMakeLayerCurrent(*page_, row);
        EXPECT_TRUE(PageDeleteCurrentLayer(*page_));
        ExpectLeaves(places_.size() - leaves.size());
        ExpectNothingMoved();
    }

    void Copy() {
        SelectSome(1 + Below(3));
        ASSERT_TRUE(ClipboardCopy(clipboard_, &page_->selection));
        copied_.clear();
        // Keeps the places as they are at this moment, because the originals may move or vanish
        // before the paste.
        for (CRV_VexoObject* object : page_->selection.Objects()) {
            std::vector<CRV_VexoObject*> leaves;
            CollectWhole(*object, leaves);
            for (const CRV_VexoObject* leaf : leaves) copied_.push_back(AllPlaces(*leaf));
        }
        // The offset of pasted copies starts again with each copy.
        pasted_ = 0;
    }

    void Paste() {
        // Stops pasting above 150 leaves, as copies of copies would otherwise swell the page.
        if (Leaves(*page_).size() > 150) return;
        const bool in_place = Below(2) == 0;
        if (in_place) {
            ASSERT_TRUE(ClipboardPasteInPlace(clipboard_, page_.get()));
        } else {
            ASSERT_TRUE(ClipboardPaste(clipboard_, page_.get()));
            ++pasted_;
        }
        ExpectNothingMoved();
        // The n-th ordinary paste since the copy lies n * 24 units to the right and down, 72 for
        // the third. Pasting in place has no offset and doesn't advance the count.
        ExpectNewLeavesAt(copied_, in_place ? 0 : pasted_ * 24.0);
    }

    void Arrange() {
        SelectSome(1 + Below(3));
        const std::string before = WritePage(*page_);
        const int counter = VexoModificationCounter;
        switch (Below(4)) {
            case 0:
                PageBringToFront(*page_);
                break;
            case 1:
                PageBringForward(*page_);
                break;
            case 2:
                PageSendBackward(*page_);
                break;
            default:
                PageSendToBack(*page_);
                break;
        }
        // A page that reads differently must have counted an edit. Counting one without a change
        // is allowed.
        EXPECT_TRUE(WritePage(*page_) == before || VexoModificationCounter != counter);
        ExpectLeaves(places_.size());
        ExpectNothingMoved();
    }

    // To another page, and back.
    void Send() {
        SelectSome(Below(4));
        // May become null, so sending is also tried without a current row.
        if (Below(2) == 0) page_->current_layer = AnyRow();
        CRV_VexoPage other;
        PageSendLayersTo(*page_, other);
        PageCheck(other).Run();
        // Everything is selected so that all of it comes back; whatever stayed behind would go
        // with the other page and be missing from the count.
        PageSelectAll(other, true);
        PageSendLayersTo(other, *page_);
        ExpectLeaves(places_.size());
        ExpectNothingMoved();
    }

    void AddFolder() {
        auto folder = std::make_unique<CRV_VexoLayer>(*page_, true, LayerStype::Folder);
        if (Below(2) == 0) page_->current_layer = AnyRow();
        PageAddLayerAfterCurrent(*page_, std::move(folder));
        ExpectLeaves(places_.size());
    }

    // Moves and resizes on purpose, so only the count is compared here; the step itself still
    // checks that the new places are stable.
    void Transform() {
        SelectSome(1 + Below(3));
        SelectionMoveTo(page_->selection, static_cast<double>(Below(10)),
                        static_cast<double>(Below(10)));
        SelectionSetSize(page_->selection, false, 1 + static_cast<double>(Below(3)), 2);
        ExpectLeaves(places_.size());
    }

    void Turn() {
        SelectSome(1);
        SelectionSetRotationCentre(page_->selection, 3, 4);
        SelectionRotate(page_->selection, static_cast<double>(Below(360)));
        ExpectLeaves(places_.size());
    }

    void Undo() {
        if (snapshots_.empty()) return;
        const std::string snapshot = snapshots_.back();
        snapshots_.pop_back();
        auto restored = ReadPage(snapshot);
        // The snapshot may differ from the second text, since reading makes ids unique. After that
        // one trip, reading and writing again must reproduce the text exactly.
        const std::string second = WritePage(*restored);
        restored = ReadPage(second);
        EXPECT_EQ(WritePage(*restored), second);
        // The old page goes with all its objects, so the addresses in places_ no longer lead
        // anywhere; the step clears them before the next comparison.
        page_ = std::move(restored);
    }

    void Tidy() {
        // Only rows may go, not objects.
        PageRemoveEmptyLayers(*page_);
        ExpectLeaves(places_.size());
        ExpectNothingMoved();
    }

    void BreakApart() {
        if (Below(3) != 0) return;
        SelectSome(1 + Below(3));
        std::vector<CRV_VexoObject*> leaves;
        for (CRV_VexoObject* object : PageTopmostSelected(*page_)) CollectWhole(*object, leaves);
        std::size_t pieces = 0;
        for (CRV_VexoObject* leaf : leaves) {
            // The path of a text adds no pieces but is among the broken leaves, so it is expected
            // to disappear with its text.
            if (leaf->decorations.path_object) continue;
            // A text gives one piece per character and a shape one per sub path: a shape of three
            // and a text of two letters turn 2 leaves into 5.
            pieces += leaf->AsText() ? static_cast<std::size_t>(leaf->children.size())
                                     : leaf->sub_paths.size();
        }
        const std::size_t broken = leaves.size();
        PageBreakApartSelection(*page_);
        ExpectLeaves(places_.size() - broken + pieces);
        ExpectNothingMoved();
    }

    void ConvertTexts() {
        if (Below(3) != 0) return;
        SelectSome(1 + Below(3));
        std::vector<CRV_VexoObject*> leaves;
        for (CRV_VexoObject* object : PageTopmostSelected(*page_)) CollectWhole(*object, leaves);
        // A new shape may get the memory of a text.
        for (CRV_VexoObject* leaf : leaves)
            if (leaf->AsText() || leaf->decorations.path_object) places_.erase(leaf);
        PageSelectionTextToPath(*page_);
        // Compares just the leaves still noted, those that were neither texts nor their paths.
        ExpectNothingMoved();
    }

    std::mt19937 random_;
    // Replaced as a whole by Undo, so references from Page() last only until then.
    std::unique_ptr<CRV_VexoPage> page_;
    // The keys serve for comparison and aren't followed, since a command may have deleted the
    // object.
    std::map<const CRV_VexoObject*, Points> places_;
    std::vector<std::string> snapshots_;
    CRV_VexoClipboard clipboard_;
    std::vector<Points> copied_;
    int pasted_ = 0;
};

}  // namespace

TEST(PageCommandsAtRandom, KeepEveryObjectInItsPlace) {
    // Has to come before the first step, as typing and rereading pages both deal with the fake
    // texts.
    RegisterFakeTexts(true);
    for (unsigned seed = 1; seed <= 100; ++seed) {
        RandomUser user(seed);
        for (int step = 0; step < 150; ++step) {
            // Names the seed and step in each failure message, enough to repeat the run up to that
            // point.
            SCOPED_TRACE("seed " + std::to_string(seed) + ", step " + std::to_string(step));
            user.Step();
            // Later steps on a damaged page would only bury the first failure. This leaves the
            // inner loop and the check below the outer one, so the fake texts are still
            // unregistered for the tests that follow.
            if (testing::Test::HasFailure()) break;
        }
        if (testing::Test::HasFailure()) break;
    }
    RegisterFakeTexts(false);
}
