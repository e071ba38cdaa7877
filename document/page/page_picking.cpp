#include <algorithm>
#include <limits>
#include <ranges>

#include "document/object/group.h"
#include "document/object/text_object.h"
#include "document/outline/path_editing.h"
#include "document/page/layer.h"
#include "document/page/page.h"
#include "document/page/selection.h"

namespace {

// What a click on a member of a group selects.
CRV_VexoObject& Lift(CRV_VexoObject& object) {
    CRV_VexoObject* top = ObjectTopGroup(object);
    return top ? *top : object;
}

bool IsLockedByLayer(const CRV_VexoObject& object) {
    return object.layer && object.layer->locked;
}

bool IsSelectable(CRV_VexoObject& object) {
    if (!object.visible) return false;
    const CRV_VexoObject& top = Lift(object);
    return !top.locked && !IsLockedByLayer(object) && !IsLockedByLayer(top);
}

bool IsTextOnPath(CRV_VexoObject& object) {
    const CRV_VexoTextInterface* text = object.AsText();
    return text && text->GetSubtype() == TextSubtype::OnPath;
}

}  // namespace

bool HasEditableOutline(CRV_VexoObject& object) {
    return IsSelectable(object) && object.HasOutline() && Lift(object).HasOutline();
}

namespace {

// The foremost one that is wanted, in rows that show.
template <class Wanted>
CRV_VexoObject* FindFromFront(const CRV_VexoLayerList& layers, Wanted&& wanted) {
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        if (!(*layer)->visible) continue;
        for (const auto& object : std::views::reverse((*layer)->Objects()))
            if (wanted(*object)) return object.get();
        if (!(*layer)->folder) continue;
        if (CRV_VexoObject* const found = FindFromFront((*layer)->children, wanted)) return found;
    }
    return nullptr;
}

double DistanceToLines(CRV_VexoObject& object, double x, double y, double known) {
    for (CRV_VexoObject* const child : object.children)
        if (child->visible) known = DistanceToLines(*child, x, y, known);
    return ObjectOutlineDistance(object, x, y, known);
}

// What lies in front of the hit object is meant where its lines pass nearer.
template <class Wanted>
CRV_VexoObject* FindNearer(const CRV_VexoPage& page, CRV_VexoObject* hit, double x, double y,
                           double reach, Wanted&& wanted) {
    if (hit) reach = DistanceToLines(*hit, x, y, reach);
    CRV_VexoObject* nearest = hit;
    FindFromFront(page.layers, [&](CRV_VexoObject& object) {
        if (&object == hit) return true;
        if (!object.HitTestBounds(x, y, reach, reach) || !wanted(object)) return false;
        const double distance = DistanceToLines(object, x, y, reach);
        if (distance < reach) nearest = &object;
        reach = distance;
        return false;
    });
    return nearest;
}

bool HasMiddleOn(const CRV_VexoObject& object, const CRV_VexoObject& plate) {
    const CRV_Point middle = object.GetCenter();
    return plate.HitTestBounds(middle.x, middle.y, 0, 0) &&
           plate.HitTestOutline(middle.x, middle.y, 0);
}

// What lies within a letter carries none.
bool CarriesLetters(const CRV_VexoObject& plate, const CRV_VexoObject& text, int at_least) {
    return std::ranges::any_of(text.children, [&](const CRV_VexoObject* letter) {
        return !letter->sub_paths.empty() && !letter->ContainsBoundsOf(&plate) &&
               HasMiddleOn(*letter, plate) && --at_least == 0;
    });
}

}  // namespace

bool ObjectLiesOn(CRV_VexoObject& object, const CRV_VexoObject& plate) {
    const CRV_VexoObject* const text =
        object.AsText() ? &object : GroupFindTextOnPathPair(object).text;
    if (text) return CarriesLetters(plate, *text, 1);
    return plate.ContainsBoundsOf(&object) && HasMiddleOn(object, plate);
}

namespace {

// Whether the place is neither on the letters along a line nor on the line, but within it. The
// object is the line or its group.
bool IsInRing(const CRV_VexoObject& object, double x, double y, double reach) {
    const bool is_line = object.parent && object.decorations.path_object;
    const TextOnPathPair pair = GroupFindTextOnPathPair(is_line ? *object.parent : object);
    return pair && !pair.text->HitTestOutline(x, y, reach) &&
           ObjectOutlineDistance(*pair.companion, x, y, reach) >= reach;
}

// `stands_for` gives what is to be found in place of an object, if anything.
template <class StandsFor>
CRV_VexoObject* FindClicked(const CRV_VexoPage& page, double x, double y, double reach,
                            StandsFor&& stands_for) {
    // What stands in a ring of letters is meant before the ring, also when it lies behind it.
    CRV_VexoObject* ring = nullptr;
    CRV_VexoObject* hit = FindFromFront(page.layers, [&](CRV_VexoObject& object) {
        if (!object.HitTestBounds(x, y, reach, reach) || (ring && object.parent == ring))
            return false;
        const bool in_name = ring && object.AsText() && object.AsText()->HasLettersAround(x, y);
        if ((!in_name && !object.HitTestOutline(x, y, reach)) || !stands_for(object)) return false;
        if ((ring && !ring->ContainsBoundsOf(&object)) || !IsInRing(object, x, y, reach))
            return true;
        ring = &object;
        return false;
    });
    if (ring && (!hit || !ring->ContainsBoundsOf(hit))) hit = ring;
    CRV_VexoObject* const found = FindNearer(page, hit, x, y, reach, [&](CRV_VexoObject& object) {
        CRV_VexoObject* const whole = stands_for(object);
        return whole && (!hit || ObjectLiesOn(*whole, *stands_for(*hit)));
    });
    return found ? stands_for(*found) : nullptr;
}

}  // namespace

CRV_VexoObject* PageHitTestObject(const CRV_VexoPage& page, double x, double y, double tolerance_x,
                                  double tolerance_y) {
    return FindFromFront(page.layers, [&](CRV_VexoObject& object) {
        return object.HitTestBounds(x, y, tolerance_x, tolerance_y) && HasEditableOutline(object) &&
               !IsTextOnPath(Lift(object));
    });
}

namespace {

// A text along a line is found with it.
CRV_VexoObject& WithItsLine(CRV_VexoObject& text) {
    return text.parent && GroupFindTextOnPathPair(*text.parent) ? *text.parent : text;
}

// Of several texts around a place the one whose letters, or whose line, are nearest.
struct TextAround {
    CRV_VexoObject* text = nullptr;
    double distance = std::numeric_limits<double>::infinity();

    void Offer(CRV_VexoObject& other, double x, double y) {
        const double its =
            other.HitTestOutline(x, y, 0) ? 0 : DistanceToLines(WithItsLine(other), x, y, distance);
        if (!text || its < distance) text = &other;
        distance = std::min(distance, its);
    }
};

// Whether nobody sees what lies behind it there. A picture may be clear in places, and dashes,
// stones and strips leave no fill.
bool Covers(const CRV_VexoObject& object, double x, double y) {
    const bool filled = object.appearance.fill_type != FillType::None &&
                        object.kind != ObjectKind::Image && !object.HasDashPattern() &&
                        !object.decorations.InPlaceOfOutline();
    return filled && object.children.empty() && object.HitTestBounds(x, y, 0, 0) &&
           ObjectTakesPart(object) && object.HitTestOutline(x, y, 0);
}

}  // namespace

CRV_VexoObject* PageFindText(const CRV_VexoPage& page, double x, double y, double reach) {
    TextAround found;
    FindFromFront(page.layers, [&](CRV_VexoObject& object) {
        if (!object.AsText()) return Covers(object, x, y);
        CRV_VexoObject& whole = WithItsLine(object);
        const bool on_line = &whole != &object && DistanceToLines(whole, x, y, reach) < reach;
        if (HasEditableOutline(object) && (on_line || object.AsText()->TakesCaretAt(x, y, reach)))
            found.Offer(object, x, y);
        return found.distance == 0;
    });
    return found.text ? &WithItsLine(*found.text) : nullptr;
}

namespace {

bool HasNodesToFind(CRV_VexoObject& object) {
    return HasEditableOutline(object) && !ObjectTopGroup(object) &&
           EditedOutlineOf(&object)->children.empty();
}

}  // namespace

CRV_VexoObject* PageFindOutline(const CRV_VexoPage& page, double x, double y, double reach) {
    CRV_VexoObject* hit = FindFromFront(page.layers, [&](CRV_VexoObject& object) {
        return object.HitTestBounds(x, y, 0, 0) && HasEditableOutline(object) &&
               !IsTextOnPath(Lift(object)) && object.HitTestOutline(x, y, reach);
    });
    // The box around a slanting line holds much that isn't meant by it.
    if (!hit) hit = PageHitTestObject(page, x, y, 0, 0);
    return FindNearer(page, hit, x, y, reach, HasNodesToFind);
}

CRV_VexoObject* PageFindLine(const CRV_VexoPage& page, double x, double y, double reach) {
    return FindNearer(page, nullptr, x, y, reach, HasNodesToFind);
}

namespace {

CRV_VexoObject* WholeOf(CRV_VexoObject& object) {
    return IsSelectable(object) && Lift(object).visible ? &Lift(object) : nullptr;
}

}  // namespace

CRV_VexoObject* PageFindTextAround(const CRV_VexoPage& page, CRV_VexoObject* found, double x,
                                   double y, double reach) {
    TextAround around;
    FindFromFront(page.layers, [&](CRV_VexoObject& object) {
        if (&Lift(object) == found) return true;
        if (object.AsText() && object.AsText()->HasLettersAround(x, y) && WholeOf(object) &&
            (!found || CarriesLetters(*found, object, 2)))  // or it isn't their plate
            around.Offer(object, x, y);
        return false;
    });
    if (!around.text || (found && DistanceToLines(*found, x, y, reach) < reach)) return nullptr;
    return WholeOf(*around.text);
}

CRV_VexoObject* PageSelectAt(CRV_VexoPage& page, CRV_VexoSelection* selection, bool clear_first,
                             double x, double y, double reach) {
    if (!selection) selection = &page.selection;
    if (clear_first) SelectionClear(*selection);
    CRV_VexoObject* const found = FindClicked(page, x, y, reach, WholeOf);
    if (found && !SelectionRemove(*selection, *found)) SelectionAddMarked(*selection, *found);
    return found;
}

CRV_VexoObject* PageFindMember(const CRV_VexoPage& page, double x, double y, double reach) {
    return FindClicked(page, x, y, reach, [](CRV_VexoObject& object) {
        return IsSelectable(object) && !IsPlainGroup(object) ? &object : nullptr;
    });
}

int CRV_VexoLayer::SelectIntersecting(CRV_VexoSelection& selection, double x, double y,
                                      double width, double height) {
    int count = 0;
    if (!visible) return count;
    for (const auto& object : objects_) {
        if (!HasEditableOutline(*object) || !object->IntersectsRect(x, y, width, height)) continue;
        SelectionAddMarked(selection, Lift(*object));
        ++count;
    }
    if (!folder) return count;
    for (const auto& child : children) {
        count += child->SelectIntersecting(selection, x, y, width, height);
    }
    return count;
}

int CRV_VexoLayer::SelectInside(CRV_VexoSelection& selection, bool inside, double x, double y,
                                double width, double height) {
    if (!visible || locked) return 0;
    int count = 0;
    if (IsPlainFolder()) {
        for (const auto& child : children) {
            count += child->SelectInside(selection, inside, x, y, width, height);
        }
        return count;
    }
    for (const auto& object : objects_) {
        if (!object->IsInRect(x, y, width, height, inside)) continue;
        CRV_VexoObject& top = Lift(*object);
        if (!top.visible || top.locked) continue;
        SelectionAddMarked(selection, top);
        ++count;
    }
    return count;
}

void CRV_VexoLayer::SelectAll(CRV_VexoSelection& selection) {
    if (!visible) return;
    for (const auto& object : objects_) {
        if (!object->visible || object->locked) continue;
        CRV_VexoObject& top = Lift(*object);
        if (top.visible && !top.locked) SelectionAddMarked(selection, top);
    }
    if (!folder) return;
    for (const auto& child : children) child->SelectAll(selection);
}
