#pragma once

#include <memory>
#include <vector>

#include "document/object/object_settings.h"
#include "foundation/point.h"

class CRV_VexoObject;
class CRV_VexoObjectPath;
class CRV_VexoPatternObject;

// The outline that a lattice was cut out of, wherever it lies on the mat, and where the strips lie
// in it.
class LatticeGround {
public:
    LatticeGround() = default;
    LatticeGround(const CRV_VexoObject& object, const CRV_VexoObject& strips);

    // Whether the strips of one are those of the other, too.
    [[nodiscard]] bool IsLike(const LatticeGround& other) const;
    // From the strips' place here to that in the other, inches.
    [[nodiscard]] CRV_Point WayTo(const LatticeGround& other) const;

private:
    struct Node {
        CRV_Point place;  // from the corner of the outline's box
        int role;
    };
    std::vector<Node> nodes_;
    CRV_Point strips_place_, strips_size_;  // inches, from there too
};

// What an object carries besides its outline.
struct ObjectDecorations {
    // What the user asked for. Stones and a lattice exclude each other.
    std::unique_ptr<CRV_VexoRhinestoneSettings> rhinestone_settings;
    std::unique_ptr<CRV_VexoLatticeSettings> lattice_settings;

    // Built from the settings, the appearance and the outline.
    std::unique_ptr<CRV_VexoObject> shadow_outline;
    std::unique_ptr<CRV_VexoObject> rhinestone_object;
    std::unique_ptr<CRV_VexoObject> lattice_object;
    LatticeGround lattice_ground;  // when the strips were cut
    std::unique_ptr<CRV_VexoPatternObject> pattern_fill;
    std::unique_ptr<CRV_VexoObjectPath> path_object;  // for the text that runs along the outline

    ObjectDecorations();
    ObjectDecorations(ObjectDecorations&&) noexcept;
    ObjectDecorations& operator=(ObjectDecorations&&) noexcept;
    ~ObjectDecorations();

    // The stones or the strips that are shown and cut in place of the outline; none when it is
    // itself.
    [[nodiscard]] CRV_VexoObject* InPlaceOfOutline() const {
        return rhinestone_object ? rhinestone_object.get() : lattice_object.get();
    }
};
