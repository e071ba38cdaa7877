#include "workspace/commands/area_commands.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <unordered_set>
#include <utility>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/merge_commands.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "geometry/boolean_operation.h"
#include "geometry/overlap_clusters.h"
#include "geometry/shown_outline.h"
#include "geometry/taken_area.h"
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

// Null when nothing is left of the areas.
std::unique_ptr<CRV_VexoObject> MakeShape(const CRV_VexoObject* outlines) {
    if (!outlines || outlines->sub_paths.empty()) return nullptr;
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->CopyContentFrom(*outlines, true);
    shape->UpdateGeometry();
    return shape;
}

// What becomes of an outline, and what it is then for the others of its group: names, folds, and
// the card that they lie on.
enum class Purpose { Drawn, Dashed, Cut };

Purpose GetPurpose(const CRV_VexoObject& part) {
    CutDrawType type = CutDrawType::Cut;
    part.GetCutDrawType(type);
    if (type != CutDrawType::Cut && type != CutDrawType::PrintCutCut) return Purpose::Drawn;
    const bool is_dashed = part.HasDashPattern() && !part.decorations.InPlaceOfOutline();
    return is_dashed ? Purpose::Dashed : Purpose::Cut;
}

bool HasArea(const CRV_VexoObject& part) {
    return std::ranges::any_of(GetCutOutline(part),
                               [](const auto* line) { return !EnclosesNothing(*line); });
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

// ---- what lies on the areas

// A window, with its edges for the lines that end there, and what the areas are that get it.
struct Window {
    explicit Window(const CRV_VexoObject& taken, Purpose from)
        : area(taken), edges(taken), card(from) {}

    const CRV_VexoObject& area;
    TakenArea edges;
    Purpose card;
};

bool LiesIn(const CRV_VexoObject& part, const TakenArea& area) {
    return std::ranges::all_of(GetCutOutline(part),
                               [&](const auto* line) { return area.Covers(*line); });
}

// A fold on an edge stays: two panels may hang together there.
bool IsTaken(const CRV_VexoObject& part, const Window& window) {
    if (GetPurpose(part) != window.card || !HasArea(part)) {
        return std::ranges::all_of(GetCutOutline(part), [&](const auto* line) {
            const auto left = window.edges.CutOff(*line);
            return left && left->empty();
        });
    }
    const UncountedEdits trying;
    return LiesIn(part, window.edges) &&
           !MakeShape(BooleanOperation(part, window.area, BooleanOp::Difference, {}).get());
}

// None for lines that the window doesn't reach.
std::unique_ptr<CRV_VexoObject> CutOffLines(const CRV_VexoObject& part, const TakenArea& window) {
    auto left = std::make_unique<CRV_VexoObjectShape>();
    left->AppendPathsFrom(part);
    SubPathList outline;
    bool is_cut = false;
    for (auto& line : left->sub_paths) {
        if (auto pieces = window.CutOff(*line)) {
            is_cut = true;
            std::ranges::move(*pieces, std::back_inserter(outline));
        } else {
            outline.push_back(std::move(line));
        }
    }
    left->sub_paths = std::move(outline);
    return is_cut ? std::move(left) : nullptr;
}

// Adds the lines of the areas that have none themselves, such as slits, up to a window.
void AppendLines(const ObjectList& areas, const Window* window, CRV_VexoObject& shape) {
    CRV_VexoObjectShape lines;
    for (const CRV_VexoObject* const area : areas) AppendLinesWithoutArea(*area, lines);
    const auto left = window ? CutOffLines(lines, window->edges) : nullptr;
    std::ranges::move((left ? *left : lines).sub_paths, std::back_inserter(shape.sub_paths));
    shape.UpdateGeometry();
}

bool Reaches(const CRV_VexoObject& window, const CRV_VexoObject& part) {
    const UncountedEdits trying;
    return part.OverlapsBoundsOf(&window) &&
           MakeShape(BooleanOperation(part, window, BooleanOp::Intersection, {}).get());
}

// None where nothing of it is taken.
std::unique_ptr<CRV_VexoObject> WithoutWindow(CRV_VexoObject& part, const Window& window) {
    const UncountedEdits making;
    if (GetPurpose(part) != window.card || !HasArea(part)) return CutOffLines(part, window.edges);
    if (!Reaches(window.area, part)) return nullptr;
    auto left = MakeShape(
        BooleanOperation(part, window.area, BooleanOp::Difference, GetSmoothing({&part})).get());
    if (left) AppendLines({&part}, &window, *left);
    return left;
}

// Names and other drawings stay whole, so that they can be moved: the pen is there before the
// knife.
bool EndsAtEdges(const CRV_VexoObject& part) {
    return part.kind != ObjectKind::Glyph && !part.decorations.InPlaceOfOutline() &&
           (GetPurpose(part) != Purpose::Drawn || !HasArea(part));
}

// What stays of the objects around the window.
ObjectList KeepAround(const Window& window, const ObjectList& objects) {
    ObjectList kept = PickObjects(objects, [&](CRV_VexoObject& object) {
        ObjectList parts;
        ObjectCollectParts(object, parts);
        return parts.empty() ||
               !std::ranges::all_of(parts, [&](auto* part) { return IsTaken(*part, window); });
    });
    ObjectList parts;
    for (CRV_VexoObject* const object : kept) ObjectCollectParts(*object, parts);
    for (CRV_VexoObject* const part : parts) {
        const auto left = EndsAtEdges(*part) ? WithoutWindow(*part, window) : nullptr;
        if (!left) continue;
        ObjectSettleOutline(*part);
        part->pen = {};
        part->sub_paths = std::move(left->sub_paths);
        part->UpdateGeometry();
        part->CountEdit();
    }
    return kept;
}

// ---- what takes their place

// Puts the shape in front of the layer in place of the objects, called and coloured like one of
// them. What is kept of the others lies on it, in one group.
void ReplaceObjects(CRV_VexoPage& page, const ObjectList& objects,
                    std::unique_ptr<CRV_VexoObject> shape, const CRV_VexoLayer& model,
                    const ObjectList& kept, CRV_VexoLayer& place) {
    CRV_VexoObject& made = *shape;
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
    if (shape) AppendLines(Listed(areas), nullptr, *shape);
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

}  // namespace

void UniteAreas(CRV_VexoPage& page) {
    const ObjectList objects = PageTopmostSelected(page);
    const SortedObjects sorted = SortForUnion(objects);
    std::unique_ptr<CRV_VexoObject> shape = MakeUnion(sorted.areas);
    if (!shape) return;
    // A dashed flap takes part, but then the whole has to come free.
    const CRV_VexoObject& first =
        **std::ranges::max_element(sorted.areas, {}, [](auto* area) { return GetPurpose(*area); });
    const CRV_VexoObject* selected = &first;
    while (!ObjectListContains(objects, selected)) selected = selected->parent;
    if (!selected->layer) return;
    ObjectCopyAppearance(first, *shape);
    ReplaceObjects(page, sorted.areas, std::move(shape), *first.layer, sorted.others,
                   *selected->layer);
}

namespace {

// Of a card with others beside it and closed slits in it, only that from which the window is taken.
// The others stay as they are, and the slits are still cut.
ObjectList CollectCard(CRV_VexoObject& object, const CRV_VexoObject& window) {
    ObjectList areas = CollectAreas({&object});
    if (areas.size() < 2 || GetPurpose(*areas.front()) == Purpose::Drawn) return areas;
    const Purpose purpose = GetPurpose(*areas.front());
    const Window taken(window, purpose);
    std::erase_if(areas, [&](const CRV_VexoObject* area) {
        return area->OverlapsBoundsOf(&window) && IsTaken(*area, taken);
    });
    if (areas.empty()) return areas;
    if (purpose == Purpose::Dashed) {
        // A panel of a box. The others lose the window as well, each by itself, and keep the folds
        // between them.
        const auto reached =
            std::ranges::find_if(areas, [&](auto* panel) { return Reaches(window, *panel); });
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
            if (LiesIn(*area, *covered)) inner.insert(area);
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
void KeepLines(const Operand& card, const Operand& other, CRV_VexoObject& shape, ObjectList& kept) {
    const Window window(*other.area, GetPurpose(*card.parts.areas.front()));
    {
        const UncountedEdits making;
        AppendLines(Listed(CopyShapes(card.parts.areas)), &window, shape);
    }
    std::ranges::copy(KeepAround(window, card.parts.others), std::back_inserter(kept));
}

// Which of two objects the result takes its fill, its name and its place from. The other one is the
// window that is taken out of it.
enum class Card { First, Front, Back };

void CombineTwo(CRV_VexoPage& page, BooleanOp op, Card which) {
    const ObjectList objects = page.selection.Objects();
    if (objects.size() != 2 || !objects[0]->layer || !objects[1]->layer) return;
    const bool is_in_order = PageFirstInStackOrder(*objects[0], *objects[1]) == objects[0];
    const bool is_first = which == Card::First || (which == Card::Back) == is_in_order;
    CRV_VexoObject &selected = *objects[is_first ? 0 : 1], &other = *objects[is_first ? 1 : 0];

    const Operand window(other, CollectAreas({&other}));
    if (!window.area) return;
    const Operand card(selected, op == BooleanOp::Difference ? CollectCard(selected, *window.area)
                                                             : CollectAreas({&selected}));
    if (!card.area) return;
    std::unique_ptr<CRV_VexoObject> shape;
    {
        const UncountedEdits making;
        const OutlineSmoothing smoothing = GetSmoothing(objects);
        shape = MakeShape(BooleanOperation(*card.area, *window.area, op, smoothing).get());
    }
    if (!shape) return;
    const CRV_VexoObject& model = *card.parts.areas.front();
    ObjectCopyStyle(*shape, *(is_first ? card : window).parts.areas.front(), StyleParts::Stroke);
    ObjectCopyStyle(*shape, model, StyleParts::Fill);
    if (!is_first) {
        // A card doesn't get the dashes of its window.
        const CRV_VexoLineStyle* dashes = nullptr;
        model.GetLineStyle(dashes);
        shape->SetDashPattern(dashes);
    }
    ObjectList kept;
    if (op != BooleanOp::Intersection) KeepLines(card, window, *shape, kept);
    if (op == BooleanOp::Exclusion) KeepLines(window, card, *shape, kept);
    ReplaceObjects(page, objects, std::move(shape), *model.layer, kept, *selected.layer);
}

}  // namespace

void IntersectAreas(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Intersection, Card::First);
}
void ExcludeAreas(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Exclusion, Card::First);
}
void FrontMinusBack(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Difference, Card::Front);
}
void BackMinusFront(CRV_VexoPage& page) {
    CombineTwo(page, BooleanOp::Difference, Card::Back);
}
