#include "cutter/alike_clusters.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <utility>

#include "document/object/object.h"
#include "foundation/box_index.h"
#include "geometry/joints.h"
#include "geometry/line_tree.h"
#include "geometry/shown_outline.h"

namespace {

bool HasStroke(const CRV_VexoObject& object) {
    return object.appearance.stroke_type != StrokeType::None;
}

// Each pattern is laid from the corner of its own shape.
bool HaveSameFill(const CRV_VexoObject& one, const CRV_VexoObject& other) {
    const FillType type = one.appearance.fill_type;
    return type == other.appearance.fill_type && type != FillType::Pattern &&
           (type != FillType::Color || one.appearance.fill_color == other.appearance.fill_color);
}

// Parts that are laid edge to edge by rounded numbers touch.
constexpr double kNear = kWidestJoint;

// What an object covers.
class Silhouette {
public:
    explicit Silhouette(const CRV_VexoObject& object) {
        for (const CRV_VexoSubPath* const line : GetCutOutline(object))
            if (line->nodes.size() > 1) lines_.emplace_back(*line);
    }

    // Counts the steps that it takes off those that are left, and answers yes when none is.
    [[nodiscard]] bool Touches(const Silhouette& other, std::int64_t& left) const {
        // A picture has no lines, and fills its box.
        return lines_.empty() || other.lines_.empty() || Meets(other, left) || ReachesInto(other) ||
               other.ReachesInto(*this);
    }

    // Counts and answers in the same way.
    [[nodiscard]] bool Meets(const Silhouette& other, std::int64_t& left) const {
        std::vector<LineTree::Meeting> meetings;
        for (const LineTree& line : lines_) {
            for (const LineTree& there : other.lines_) {
                left -= 1 + line.FindMeetings(there, kNear, left, meetings);
                if (!meetings.empty() || left < 0) return true;
            }
        }
        return false;
    }

private:
    // For those whose lines don't meet.
    [[nodiscard]] bool ReachesInto(const Silhouette& other) const {
        return std::ranges::any_of(lines_, [&](const LineTree& line) {
            LineTree::Winding winding;
            for (const LineTree& around : other.lines_)
                around.AddWinding(line.At(0), false, kNear, winding);
            return winding.beyond % 2 != 0;
        });
    }

    std::vector<LineTree> lines_;
};

class AlikeClusters {
public:
    explicit AlikeClusters(const std::vector<DrawnObject>& objects)
        : objects_(objects), silhouettes_(objects.size()) {
        for (const DrawnObject& drawn : objects) {
            clusters_.push_back({boxes_.size(), {boxes_.size()}});
            cluster_of_.push_back(boxes_.size());
            boxes_.push_back(BoxOf(*drawn.object));
        }
        index_.emplace(boxes_);
    }

    [[nodiscard]] std::vector<ObjectCluster> Find() {
        for (std::size_t i = 0; i < objects_.size(); ++i) {
            if (!objects_[i].joins) continue;
            std::vector<std::size_t> below;
            ForEachBeside(i, [&](std::size_t other) {
                if (other < i && objects_[other].joins &&
                    LookAlike(*objects_[i].object, *objects_[other].object))
                    below.push_back(other);
            });
            std::ranges::sort(below, std::greater());
            for (const std::size_t other : below)
                if (cluster_of_[i] != cluster_of_[other] && Touch(i, other) &&
                    !HaveStrokesWithin(cluster_of_[i], cluster_of_[other]))
                    Join(cluster_of_[i], cluster_of_[other]);
        }
        std::vector<ObjectCluster> found;
        for (Cluster& cluster : clusters_) {
            if (cluster.members.empty() || !objects_[cluster.place].joins) continue;
            std::ranges::iter_swap(cluster.members.begin(),
                                   std::ranges::find(cluster.members, cluster.place));
            found.push_back(List(cluster));
        }
        return found;
    }

    // Whatever they look like, the frontmost first.
    [[nodiscard]] std::vector<ObjectCluster> FindTouching() {
        for (std::size_t i = 0; i < objects_.size(); ++i) {
            ForEachBeside(i, [&](std::size_t other) {
                if (other >= i || cluster_of_[i] == cluster_of_[other] || !Touch(i, other)) return;
                const auto [small, large] = std::minmax(
                    cluster_of_[i], cluster_of_[other], [&](std::size_t a, std::size_t b) {
                        return clusters_[a].members.size() < clusters_[b].members.size();
                    });
                Move(small, large);
            });
        }
        std::vector<ObjectCluster> found;
        for (Cluster& cluster : clusters_) {
            if (cluster.members.empty()) continue;
            std::ranges::sort(cluster.members, std::greater());
            found.push_back(List(cluster));
        }
        return found;
    }

private:
    struct Cluster {
        std::size_t place;  // that of a member, with which all are drawn
        std::vector<std::size_t> members;
    };

    [[nodiscard]] ObjectCluster List(const Cluster& cluster) const {
        ObjectCluster listed;
        for (const std::size_t member : cluster.members) {
            listed.objects.push_back(objects_[member].object);
            BoundsExtend(listed.bounds, boxes_[member]);
        }
        return listed;
    }

    static CRV_Bounds BoxOf(const CRV_VexoObject& object) {
        CRV_Bounds box = object.bounds;
        for (const CRV_VexoSubPath* const line : GetCutOutline(object))
            BoundsExtend(box, SubPathGetBounds(*line));
        return BoundsGrown(box, kNear);
    }

    template <class Visit>
    void ForEachBeside(std::size_t object, Visit&& visit) const {
        index_->ForEachTouching(boxes_[object],
                                [&](int other) { visit(static_cast<std::size_t>(other)); });
    }

    [[nodiscard]] const Silhouette& SilhouetteOf(std::size_t object) {
        if (!silhouettes_[object]) silhouettes_[object].emplace(*objects_[object].object);
        return *silhouettes_[object];
    }

    [[nodiscard]] bool Touch(std::size_t one, std::size_t other) {
        return SilhouetteOf(one).Touches(SilhouetteOf(other), steps_left_);
    }

    // Whether one lies on the other without a line in common, as an eye on its face.
    [[nodiscard]] bool IsWithin(std::size_t one, std::size_t other) {
        return BoundsInsideBounds(boxes_[one], boxes_[other]) &&
               !SilhouetteOf(one).Meets(SilhouetteOf(other), steps_left_) && Touch(one, other);
    }

    // Whether a stroke that shows on a shape of the other cluster would be lost.
    [[nodiscard]] bool HaveStrokesWithin(std::size_t one, std::size_t other) {
        if (!HasStroke(*objects_[clusters_[one].place].object)) return false;
        if (clusters_[one].members.size() > clusters_[other].members.size()) std::swap(one, other);
        return std::ranges::any_of(clusters_[one].members, [&](std::size_t member) {
            bool is_within = false;
            ForEachBeside(member, [&](std::size_t there) {
                is_within = is_within || (cluster_of_[there] == other &&
                                          (IsWithin(member, there) || IsWithin(there, member)));
            });
            return is_within;
        });
    }

    // Whether nothing lies between the cluster and the place of the other one.
    [[nodiscard]] bool CanMove(std::size_t cluster, std::size_t to) {
        const auto [low, high] = std::minmax({clusters_[cluster].place, clusters_[to].place});
        return std::ranges::all_of(clusters_[cluster].members, [&](std::size_t member) {
            if (steps_left_ < 0) return false;
            bool is_free = true;
            ForEachBeside(member, [&](std::size_t other) {
                --steps_left_;
                const std::size_t place = clusters_[cluster_of_[other]].place;
                is_free = is_free && (place <= low || place >= high || !Touch(member, other));
            });
            return is_free;
        });
    }

    void Join(std::size_t one, std::size_t other) {
        if (!CanMove(one, other)) {
            if (!CanMove(other, one)) return;
            std::swap(one, other);
        }
        Move(one, other);
    }

    void Move(std::size_t cluster, std::size_t to) {
        for (const std::size_t member : clusters_[cluster].members) {
            cluster_of_[member] = to;
            clusters_[to].members.push_back(member);
        }
        clusters_[cluster].members.clear();
    }

    const std::vector<DrawnObject>& objects_;
    std::vector<CRV_Bounds> boxes_;
    std::optional<BoxIndex> index_;
    std::vector<std::optional<Silhouette>> silhouettes_;  // once they are asked for
    std::vector<Cluster> clusters_;
    std::vector<std::size_t> cluster_of_;
    // What isn't joined in time is drawn for itself, as on the mat.
    std::int64_t steps_left_ = 50'000'000;
};

}  // namespace

// Values that don't show may differ.
bool LookAlike(const CRV_VexoObject& one, const CRV_VexoObject& other) {
    if (IsDrawn(&one) != IsDrawn(&other) || one.HasDashPattern() != other.HasDashPattern() ||
        one.decorations.rhinestone_object || other.decorations.rhinestone_object)
        return false;
    // Dashes leave no fill.
    if (one.HasDashPattern() ? one.GetDashPattern() != other.GetDashPattern()
                             : !HaveSameFill(one, other))
        return false;
    if (HasStroke(one) != HasStroke(other)) return false;
    ObjectColor color = 0, other_color = 0;
    one.GetStrokeColor(color);
    other.GetStrokeColor(other_color);
    return !HasStroke(one) || color == other_color;
}

std::vector<ObjectCluster> ClusterAlikeObjects(const std::vector<DrawnObject>& objects) {
    return AlikeClusters(objects).Find();
}

std::vector<ObjectCluster> ClusterTouchingObjects(const CutObjectList& objects) {
    std::vector<DrawnObject> drawn;
    for (CRV_VexoObject* const object : objects) drawn.push_back({object, true});
    return AlikeClusters(drawn).FindTouching();
}
