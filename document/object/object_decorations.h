#pragma once

#include <memory>

#include "document/object/object_settings.h"

class CRV_VexoObject;
class CRV_VexoObjectPath;
class CRV_VexoPatternObject;

// What an object carries besides its outline.
struct ObjectDecorations {
    // What the user asked for. Stones and a lattice exclude each other.
    std::unique_ptr<CRV_VexoRhinestoneSettings> rhinestone_settings;
    std::unique_ptr<CRV_VexoLatticeSettings> lattice_settings;

    // Built from the settings, the appearance and the outline.
    std::unique_ptr<CRV_VexoObject> shadow_outline;
    std::unique_ptr<CRV_VexoObject> rhinestone_object;
    std::unique_ptr<CRV_VexoObject> lattice_object;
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
