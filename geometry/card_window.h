#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "document/object/dash_object.h"
#include "document/page/selection.h"
#include "geometry/boolean_operation.h"
#include "geometry/taken_area.h"

// What becomes of an outline, and what it is then for the others of its group: names, folds, and
// the card that they lie on.
enum class Purpose { Drawn, Dashed, Cut };

[[nodiscard]] Purpose GetPurpose(const CRV_VexoObject& part);

// Null when nothing is left of the areas.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> MakeShape(const CRV_VexoObject* outlines);

// A window that is taken out of a card, and out of the folds and slits on it. The object has to
// stay as long.
class CardWindow {
public:
    using SharedDashes =
        std::unordered_map<const CRV_VexoObject*, std::unique_ptr<CRV_VexoObjectDash>>;

    // The card is what a part has to be to lose its area there, and not only lines. All dashes keep
    // their places, also those that come from others.
    CardWindow(const CRV_VexoObject& area, Purpose card, SharedDashes dashes = {})
        : area_(area), edges_(area), card_(card), shared_dashes_(std::move(dashes)) {}

    [[nodiscard]] bool Reaches(const CRV_VexoObject& part) const;
    // Nothing of the part stays.
    [[nodiscard]] bool Takes(const CRV_VexoObject& part) const;
    // Cuts off the objects around the window, and tells of which something stays.
    [[nodiscard]] ObjectList KeepAround(const ObjectList& objects,
                                        OutlineSmoothing (*smoothing_of)(const ObjectList&)) const;
    // Adds the lines of the areas that have none themselves, such as slits, up to the window.
    void AppendLines(const ObjectList& areas, CRV_VexoObject& shape) const;

private:
    [[nodiscard]] std::vector<std::optional<SubPathList>> CutOffEach(
        const CRV_VexoObject& part) const;
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CutOffLines(const CRV_VexoObject& part) const;

    const CRV_VexoObject& area_;
    TakenArea edges_;  // for the lines that end there
    Purpose card_;
    SharedDashes shared_dashes_;
};
