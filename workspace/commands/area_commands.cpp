#include "workspace/commands/area_commands.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <unordered_set>
#include <utility>

#include "document/object/group.h"
#include "document/page/merge_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "geometry/boolean_operation.h"
#include "geometry/card_window.h"
#include "geometry/kept_dashes.h"
#include "geometry/overlap_clusters.h"
#include "geometry/shown_outline.h"
#include "geometry/taken_area.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"

namespace {

// Letters are often joined small, and then made many times larger: what is left out of a small
// outline would show there as bumps.
OutlineSmoothing GetSmoothing(const ObjectList& objects) {
    constexpr double kLarge = 10;  // inches
    CRV_Bounds box;
    if (!ObjectListGetPathBounds(objects, box)) return {};
    const double share = std::min(1.0, std::max(box.Width(), box.Height()) / kLarge);
    return {AppSettings.auto_simplify, share * AppSettings.auto_simplify_thresh / 100.0};
}

// Those of some objects that make a common area, and those that stay beside it or on it.
struct SortedObjects {
    ObjectList areas, others;
};

SortedObjects SortOut(const ObjectList& objects,
                      const std::function<bool(const CRV_VexoObject& part)>& is_area) {
    SortedObjects sorted;
    std::unordered_set<const CRV_VexoObject*> found;
    sorted.areas = PickObjects(objects, [&](CRV_VexoObject& object) {
        ObjectList parts;
        ObjectCollectParts(object, parts);
        return std::ranges::any_of(parts, [&](auto* part) { return is_area(*part); }) &&
               found.insert(&object).second;
    });
    sorted.others =
        PickObjects(objects, [&](CRV_VexoObject& object) { return !found.contains(&object); });
    return sorted;
}

// What is cut out counts, or else what is dashed, or what is drawn.
ObjectList CollectAreas(const ObjectList& objects) {
    ObjectList parts;
    for (CRV_VexoObject* const object : objects) ObjectCollectParts(*object, parts);
    std::erase_if(parts, [](const CRV_VexoObject* part) { return !HasArea(*part); });
    Purpose most = Purpose::Drawn;
    for (const CRV_VexoObject* const part : parts) most = std::max(most, GetPurpose(*part));
    std::erase_if(parts, [=](const CRV_VexoObject* part) { return GetPurpose(*part) != most; });
    return parts;
}

SortedObjects SortOut(const ObjectList& objects, const ObjectList& areas) {
    const std::unordered_set<const CRV_VexoObject*> all(areas.begin(), areas.end());
    return SortOut(objects, [&](const CRV_VexoObject& part) { return all.contains(&part); });
}

using Shapes = std::vector<std::unique_ptr<CRV_VexoObject>>;

Shapes CopyShapes(const ObjectList& objects) {
    const UncountedEdits making;
    Shapes shapes;
    for (CRV_VexoObject* const object : objects) CollectLeafShapes(*object, shapes);
    return shapes;
}

ObjectList Listed(const Shapes& shapes) {
    ObjectList list;
    for (const auto& shape : shapes) list.push_back(shape.get());
    return list;
}

// What the objects cover: letters and members that run into each other are one area, without holes
// where they do.
std::unique_ptr<CRV_VexoObject> MakeArea(const ObjectList& objects) {
    const UncountedEdits making;
    Shapes shapes = CopyShapes(objects);
    if (shapes.size() == 1) return std::move(shapes.front());
    constexpr OutlineSmoothing kKeepsCurves{.simplify = true, .tolerance = 0};
    return UnionObjects(Listed(shapes), kKeepsCurves);
}

// ---- what takes their place

// Puts the shape in front of the layer in place of the objects, called and coloured like one of
// them. What is kept of the others lies on it, in one group.
void ReplaceObjects(CRV_VexoPage& page, const ObjectList& objects,
                    std::unique_ptr<CRV_VexoObject> shape, const CRV_VexoLayer& model,
                    const ObjectList& kept, CRV_VexoLayer& place) {
    CRV_VexoObject& made = *shape;
    std::ptrdiff_t behind = 0;
    if (made.HasDashPattern()) {
        // Panels stay in order: the first of two has the say about the fold between them.
        ObjectList row = kept;
        row.push_back(model.GetObject(0));
        row = InStackOrder(row);
        behind = std::ranges::find(row, model.GetObject(0)) - row.begin();
    }
    auto layer = std::make_unique<CRV_VexoLayer>(page, false, LayerStype::Shape);
    layer->color = model.color;
    layer->AddObject(std::move(shape));
    LayerSetName(*layer, model.name);
    PageInsertLayerAfter(page, std::move(layer), &place);
    SelectionClear(page.selection);
    SelectionAddMarked(page.selection, made);
    for (CRV_VexoObject* const object : kept) SelectionAddMarked(page.selection, *object);
    if (PageGroupSelection(page, false)) {
        auto& group = dynamic_cast<CRV_VexoObjectGroup&>(*made.parent);
        if (place.stype == LayerStype::Group) LayerSetName(*group.layer, place.name);
        made.layer->MoveToBack();
        for (; behind > 0; --behind) made.layer->MoveForward();
        group.FollowLayerOrder();
    }
    PageDeleteParts(page, objects);
}

// The union of the objects with the lines that some of them hold beside their areas.
std::unique_ptr<CRV_VexoObject> MakeUnion(const ObjectList& objects) {
    const UncountedEdits making;
    const Shapes areas = CopyShapes(objects);
    std::unique_ptr<CRV_VexoObject> shape =
        MakeShape(UnionObjects(Listed(areas), GetSmoothing(objects)).get());
    if (!shape) return nullptr;
    for (const auto& area : areas) AppendLinesWithoutArea(*area, *shape);
    shape->UpdateGeometry();
    return shape;
}

// Mere lines have no area that could be united with others, and hidden objects take no part.
SortedObjects SortForUnion(const ObjectList& objects) {
    SortedObjects sorted = SortOut(objects, CollectAreas(objects));
    const auto is_dashed_area = [](const CRV_VexoObject* part) {
        return GetPurpose(*part) == Purpose::Dashed && HasArea(*part);
    };
    ObjectList others;
    for (CRV_VexoObject* const object : sorted.others) ObjectCollectParts(*object, others);
    if (std::ranges::none_of(others, is_dashed_area)) return sorted;
    // A dashed shape within the others is a fold, and one that reaches beyond them an area as well.
    const UncountedEdits trying;
    const Shapes areas = CopyShapes(sorted.areas);
    const auto reaches_beyond = [&](const CRV_VexoObject& part) {
        ObjectList around = Listed(areas);
        std::erase_if(around, [&](const auto* area) { return !area->OverlapsBoundsOf(&part); });
        const auto covered = MakeArea(around);
        return !covered ||
               MakeShape(BooleanOperation(part, *covered, BooleanOp::Difference, {}).get());
    };
    return SortOut(objects, [&](const CRV_VexoObject& part) {
        if (is_dashed_area(&part)) return reaches_beyond(part);
        return GetPurpose(part) == Purpose::Cut && HasArea(part);
    });
}

// Why fewer than two of the objects have an area in common.
int FindWhyNotUnited(const ObjectList& objects) {
    ObjectList several = objects;
    if (objects.size() == 1)
        several.assign(objects[0]->children.begin(), objects[0]->children.end());
    ObjectList areas;  // what counts of each
    for (CRV_VexoObject* const object : several) {
        const ObjectList counted = CollectAreas({object});
        if (!counted.empty()) areas.push_back(counted.front());
    }
    if (areas.size() < 2) return TextId::NoClosedShapes;
    const bool is_any_drawn = std::ranges::any_of(
        areas, [](const CRV_VexoObject* part) { return GetPurpose(*part) == Purpose::Drawn; });
    return is_any_drawn ? TextId::DrawnShapeStays : TextId::FoldStays;
}

}  // namespace

int UniteAreas(CRV_VexoPage& page) {
    const ObjectList objects = PageTopmostSelected(page);
    const SortedObjects sorted = SortForUnion(objects);
    std::unique_ptr<CRV_VexoObject> shape = MakeUnion(sorted.areas);
    if (!shape) return FindWhyNotUnited(objects);
    // A dashed flap takes part, but then the whole has to come free.
    const CRV_VexoObject& first = **std::ranges::max_element(
        sorted.areas, {},
        [](CRV_VexoObject* area) { return GetPurpose(*CollectAreas({area}).front()); });
    const CRV_VexoObject* selected = &first;
    while (!ObjectListContains(objects, selected)) selected = selected->parent;
    if (!selected->layer) return 0;
    ObjectCopyAppearance(first, *shape);
    ReplaceObjects(page, sorted.areas, std::move(shape), *first.layer, sorted.others,
                   *selected->layer);
    return 0;
}

namespace {

// Of a card with others beside it and closed slits in it, only that from which the window is taken.
// The others stay as they are, and the slits are still cut.
ObjectList CollectCard(ObjectList areas, const CRV_VexoObject& window) {
    if (areas.size() < 2 || GetPurpose(*areas.front()) == Purpose::Drawn) return areas;
    const Purpose purpose = GetPurpose(*areas.front());
    const CardWindow taken(window, purpose);
    std::erase_if(areas, [&](const CRV_VexoObject* area) {
        return area->OverlapsBoundsOf(&window) && taken.Takes(*area);
    });
    if (areas.empty()) return areas;
    if (purpose == Purpose::Dashed) {
        // A panel of a box. The others lose the window as well, each by itself, and keep the folds
        // between them.
        const auto reached =
            std::ranges::find_if(areas, [&](auto* panel) { return taken.Reaches(*panel); });
        return {reached == areas.end() ? areas.front() : *reached};
    }
    ObjectList card;
    for (const ObjectCluster& cluster : ClusterOverlappingObjects(areas)) {
        if (std::ranges::any_of(cluster.objects,
                                [&](auto* area) { return area->OverlapsBoundsOf(&window); }))
            std::ranges::copy(cluster.objects, std::back_inserter(card));
    }
    if (card.empty()) return {areas.front()};

    std::unordered_set<const CRV_VexoObject*> inner;
    for (CRV_VexoObject* const outer : card) {
        std::optional<TakenArea> covered;
        for (CRV_VexoObject* const area : card) {
            if (inner.contains(area) || !outer->ContainsBoundsOf(area) ||
                area->ContainsBoundsOf(outer))
                continue;
            if (!covered) covered.emplace(*outer);
            if (covered->Covers(*area)) inner.insert(area);
        }
    }
    std::erase_if(card, [&](const CRV_VexoObject* area) { return inner.contains(area); });
    return card;
}

// One of two selected objects.
struct Operand {
    Operand(CRV_VexoObject& selected, const ObjectList& areas)
        : object(selected), parts(SortOut({&selected}, areas)), area(MakeArea(parts.areas)) {}

    CRV_VexoObject& object;
    SortedObjects parts;
    std::unique_ptr<CRV_VexoObject> area;  // none of a mere line
};

// What lies on the one, around the other.
void KeepLines(const CRV_VexoPage& page, const Operand& card, const Operand& other,
               CRV_VexoObject& shape, ObjectList& kept) {
    const CardWindow window(*other.area, GetPurpose(*card.parts.areas.front()),
                            FindSharedDashes(PageCollectCutObjects(&page)));
    {
        const UncountedEdits making;
        window.AppendLines(Listed(CopyShapes(card.parts.areas)), shape);
    }
    std::ranges::copy(window.KeepAround(card.parts.others, GetSmoothing), std::back_inserter(kept));
}

// Which of two objects the result takes its fill, its name and its place from. The other one is the
// window that is taken out of it.
enum class Card { First, Front, Back };

int FindWhyNothingIsLeft(BooleanOp op, Card which, const ObjectList& areas,
                         const CRV_VexoObject& window) {
    if (op == BooleanOp::Intersection) return TextId::ShapesDontOverlap;
    const UncountedEdits trying;
    const auto card = MakeArea(areas);
    if (op == BooleanOp::Exclusion ||
        (card && !MakeShape(BooleanOperation(window, *card, BooleanOp::Difference, {}).get())))
        return TextId::ShapesAreTheSame;
    return which == Card::Front ? TextId::NothingLeftOfFront : TextId::NothingLeftOfBack;
}

int CombineTwo(CRV_VexoPage& page, BooleanOp op, Card which) {
    const ObjectList objects = page.selection.Objects();
    if (objects.size() != 2 || !objects[0]->layer || !objects[1]->layer) return 0;
    const bool is_in_order = PageFirstInStackOrder(*objects[0], *objects[1]) == objects[0];
    const bool is_first = which == Card::First || (which == Card::Back) == is_in_order;
    CRV_VexoObject &selected = *objects[is_first ? 0 : 1], &other = *objects[is_first ? 1 : 0];

    const ObjectList areas = CollectAreas({&selected});
    const Operand window(other, CollectAreas({&other}));
    if (areas.empty() || !window.area) return TextId::NoClosedShapes;
    const Operand card(selected,
                       op == BooleanOp::Difference ? CollectCard(areas, *window.area) : areas);
    std::unique_ptr<CRV_VexoObject> shape;
    if (card.area) {
        const UncountedEdits making;
        const OutlineSmoothing smoothing = GetSmoothing(objects);
        shape = MakeShape(BooleanOperation(*card.area, *window.area, op, smoothing).get());
    }
    if (!shape) return FindWhyNothingIsLeft(op, which, areas, *window.area);
    const CRV_VexoObject& model = *card.parts.areas.front();
    ObjectCopyStyle(*shape, *(is_first ? card : window).parts.areas.front(), StyleParts::Stroke);
    ObjectCopyStyle(*shape, model, StyleParts::Fill);
    if (!is_first) {
        // A card that is a mere outline would vanish with a window that has no stroke.
        if (shape->appearance.fill_type == FillType::None &&
            shape->appearance.stroke_type == StrokeType::None)
            ObjectCopyStyle(*shape, model, StyleParts::Stroke);
        // A card doesn't get the dashes of its window.
        const CRV_VexoLineStyle* dashes = nullptr;
        model.GetLineStyle(dashes);
        shape->SetDashPattern(dashes);
    }
    BeginAsBefore(*shape, card.area->sub_paths);
    ObjectList kept;
    if (op != BooleanOp::Intersection) KeepLines(page, card, window, *shape, kept);
    if (op == BooleanOp::Exclusion) KeepLines(page, window, card, *shape, kept);
    ReplaceObjects(page, objects, std::move(shape), *model.layer, kept, *selected.layer);
    return 0;
}

}  // namespace

int IntersectAreas(CRV_VexoPage& page) {
    return CombineTwo(page, BooleanOp::Intersection, Card::First);
}
int ExcludeAreas(CRV_VexoPage& page) {
    return CombineTwo(page, BooleanOp::Exclusion, Card::First);
}
int FrontMinusBack(CRV_VexoPage& page) {
    return CombineTwo(page, BooleanOp::Difference, Card::Front);
}
int BackMinusFront(CRV_VexoPage& page) {
    return CombineTwo(page, BooleanOp::Difference, Card::Back);
}
