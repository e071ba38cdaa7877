/*
 * Writes a shape's directed edges into a path as closed outlines. The walk marks edges as used,
 * goes on from each to the next unused one that leaves its end, and steps back over the way it
 * came when it is stuck, so that loops hanging on an outline are found too.
 */
#include <vector>

#include "geometry/engine_path.h"
#include "geometry/engine_shape.h"

namespace {

// Follows the edges as closed outlines, turning at each point to the next edge that isn't written.
class OutlineWalk {
public:
    OutlineWalk(const Shape& shape, Path& path)
        : shape_(shape),
          path_(path),
          used_(shape.edges().size(), false),
          came_from_(shape.edges().size(), -1) {}

    void Write() {
        for (int point = 0; point < static_cast<int>(shape_.points().size()); point++) {
            const int first = shape_.points()[point].firstEdge;
            if (first < 0 || used_[first]) continue;
            for (int edge = first; edge >= 0; edge = shape_.NextAt(edge, point)) {
                if (shape_.edges()[edge].start != point) continue;
                WriteFrom(edge);
                break;
            }
        }
    }

private:
    void WriteFrom(int edge) {
        // Starting at the end of the first edge leaves that edge to Close: edges 0-1, 1-2 and 2-0
        // give a move to 1, lines to 2 and 0, and the close back to 1.
        path_.MoveTo(PlaceOf(shape_.edges()[edge].end));
        used_[edge] = true;
        came_from_[edge] = -1;
        bool open = true;
        while (edge >= 0) {
            const int next = NextUnused(edge);
            if (next < 0) {
                if (open) path_.Close();
                open = false;
                // Going back ends at the first edge, whose -1 stops the loop.
                edge = came_from_[edge];
                continue;
            }
            if (!open) path_.MoveTo(PlaceOf(shape_.edges()[edge].end));
            open = true;
            used_[next] = true;
            came_from_[next] = edge;
            path_.LineTo(PlaceOf(shape_.edges()[next].end));
            edge = next;
        }
    }

    [[nodiscard]] int NextUnused(int arrived) const {
        const int point = shape_.edges()[arrived].end;
        for (int edge = shape_.CyclicNextAt(arrived, point); edge >= 0 && edge != arrived;
             edge = shape_.CyclicNextAt(edge, point)) {
            if (!used_[edge] && shape_.edges()[edge].start == point) return edge;
        }
        return -1;
    }

    [[nodiscard]] CRV_Point PlaceOf(int point) const {
        return {shape_.points()[point].x, shape_.points()[point].y};
    }

    const Shape& shape_;
    Path& path_;
    std::vector<bool> used_;
    std::vector<int> came_from_;
};

}  // namespace

void Shape::ToPath(Path* path) {
    if (points_.size() < 2 || edges_.size() < 2) return;
    path->Reset();
    // The walk turns by the order around each point, so this must come first.
    SortEdgesAroundPoints();
    OutlineWalk(*this, *path).Write();
}
