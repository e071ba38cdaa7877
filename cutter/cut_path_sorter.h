#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

class CRV_VexoCommandBuilderBase;
class CRV_VexoObject;
class PathOutputDevice;
struct CRV_VexoSubPath;

// The way in which a machine goes over the mat.
enum class SweepDirection : std::int32_t {
    TopToBottom = 0,
    BottomToTop = 1,
    LeftToRight = 2,
    RightToLeft = 3,
    AsDrawn = 4,
};

enum class CutAction : std::int32_t { Cut = 0, Draw = 1, Score = 2 };

// What the machine goes along for the object: its stones or strips, or its outline without the
// holes that are filled.
[[nodiscard]] std::vector<const CRV_VexoSubPath*> GetCutLines(CRV_VexoObject& object);

struct OrderedCutPath {
    const CRV_VexoSubPath* path = nullptr;
    CutAction action = CutAction::Cut;
};

// Finds the order in which the paths of some objects are cut: each while the material is still
// held, so what lies inside a path comes before it, and from there the nearest one follows that
// isn't too far off the way.
class CRV_VexoCutPathSorter {
public:
    enum Flags : unsigned {
        WholeObjects = 2,  // the paths of an object stay together
        ScoresFirst = 8,   // all score lines before anything else
    };

    void AddObjects(const std::vector<CRV_VexoObject*>& objects);
    void LeaveOut(std::unordered_set<const CRV_VexoSubPath*> paths);
    // The paths must outlive the order.
    void Sort(SweepDirection direction, unsigned flags = WholeObjects);
    [[nodiscard]] const std::vector<OrderedCutPath>& GetPaths() const { return paths_; }

    // Sends the paths in their order, each after what the machine shall do with it.
    void EmitCommands(const PathOutputDevice& cutter, CRV_VexoCommandBuilderBase& builder) const;

private:
    std::vector<CRV_VexoObject*> objects_;
    std::unordered_set<const CRV_VexoSubPath*> left_out_;
    std::vector<OrderedCutPath> paths_;
};
