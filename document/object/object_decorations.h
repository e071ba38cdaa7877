#pragma once

#include <cstdint>
#include <memory>

#include "document/object/object_settings.h"
#include "foundation/matrix.h"

class CRV_VexoObject;
class CRV_VexoObjectPath;
class CRV_VexoPatternObject;

// What is built from an object's outline, its size and its settings. All of it stays or goes.
struct BuiltOutlines {
    std::unique_ptr<CRV_VexoObject> shadow_outline;
    std::unique_ptr<CRV_VexoObject> rhinestone_object;
    std::unique_ptr<CRV_VexoObject> lattice_object;
    // Maps stones and strips, which are built at the mat's corner, to the object's own outline.
    CRV_Matrix3 to_outline;
    std::uint64_t digest = 0;  // of all that it was built from

    BuiltOutlines();
    BuiltOutlines(BuiltOutlines&&) noexcept;
    BuiltOutlines& operator=(BuiltOutlines&&) noexcept;
    ~BuiltOutlines();
};

// What an object carries besides its outline.
struct ObjectDecorations : BuiltOutlines {
    // What the user asked for. Stones and a lattice exclude each other.
    std::unique_ptr<CRV_VexoRhinestoneSettings> rhinestone_settings;
    std::unique_ptr<CRV_VexoLatticeSettings> lattice_settings;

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
