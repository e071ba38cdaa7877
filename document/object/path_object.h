#pragma once

#include "document/object/shape_object.h"

// The line on which the text on a path stands: a polyline along the first sub-path of its source,
// rebuilt whenever the source moves.
class CRV_VexoObjectPath : public CRV_VexoObjectShape {
public:
    CRV_VexoObjectPath();

    double start_distance = 0;         // where the text begins, internal units
    CRV_VexoObject* text = nullptr;    // runs along this path
    CRV_VexoObject* source = nullptr;  // whose outline the path follows

    [[nodiscard]] std::unique_ptr<CRV_VexoObject> CreateEmpty() const override;
    void Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a = 0,
              ObjectColor color_b = 0) override;
    [[nodiscard]] unsigned Refusals() const override {
        return Refusal::Dashes | Refusal::Rhinestones | Refusal::Lattice | Refusal::PatternFill;
    }
};

[[nodiscard]] bool PathBuildFromObject(CRV_VexoObjectPath& path, CRV_VexoObject& object);

// The only sub-path of an outline with its length measured, as seen by a text that runs along it.
// Distances are internal units.
class MeasuredLine {
public:
    struct Place {
        CRV_Point point;
        CRV_Point direction;  // of length 1
    };

    // `placed` acts on the points first. Nothing for outlines of several sub-paths or none.
    explicit MeasuredLine(const CRV_VexoObject& path, const CRV_Matrix3& placed = {});

    [[nodiscard]] bool empty() const { return points_.size() < 2; }
    // Beyond the ends of an open line it is where its last piece leads; a closed line starts again.
    [[nodiscard]] Place At(double distance) const;
    // How far along the line its point nearest to the given one lies.
    [[nodiscard]] double NearestTo(CRV_Point point) const;

private:
    std::vector<CRV_Point> points_;  // no two neighbours are the same
    std::vector<double> distances_;
    bool closed_ = false;
};
