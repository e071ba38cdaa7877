#include "geometry/path_split.h"

#include <vector>

#include "document/object/shape_object.h"

namespace {

using Nodes = std::vector<CRV_VexoPathNode>;

// Splits one sub-path after the other. A stretch ends at a selected node, where the next begins.
class PathSplitter {
public:
    [[nodiscard]] PathSplitResult Add(const CRV_VexoSubPath& sub_path) {
        const Nodes& nodes = sub_path.nodes;
        if (nodes.size() < 2) return PathSplitResult::Done;
        stretch_.clear();
        const size_t parts = outer_->sub_paths.size();
        int passed = 0;
        const CRV_VexoPathNode* before = nullptr;
        for (size_t i = 0; i < nodes.size(); i++) {
            size_t end = i;
            if (nodes[i].IsControl()) {
                end = i + 2;
                if (end >= nodes.size()) return PathSplitResult::BrokenCurve;
            }
            const CRV_VexoPathNode& node = nodes[end];
            if (node.selected && passed == 2) {
                if (before->selected && before->Position() == node.Position()) continue;
                // The last node of a closed outline is its first one once more.
                const bool closes = end + 1 == nodes.size() && nodes.front().selected &&
                                    nodes.front().Position() == node.Position();
                if (!closes) return PathSplitResult::TooManyNodes;
            }
            stretch_.insert(stretch_.end(), nodes.begin() + static_cast<std::ptrdiff_t>(i),
                            nodes.begin() + static_cast<std::ptrdiff_t>(end) + 1);
            if (node.selected && passed < 2) {
                Finish(passed == 1 ? *between_ : *outer_);
                passed++;
                stretch_.push_back(node);
            }
            before = &node;
            i = end;
        }
        // Around the first node of a closed outline, both ends of the outer part are one line.
        if (passed == 2 && stretch_.size() >= 2 && outer_->sub_paths.size() > parts &&
            nodes.front().Position() == nodes.back().Position()) {
            const Nodes& start = outer_->sub_paths.back()->nodes;
            stretch_.insert(stretch_.end(), start.begin() + 1, start.end());
            outer_->sub_paths.pop_back();
        }
        Finish(passed == 1 ? *between_ : *outer_);
        return PathSplitResult::Done;
    }

    [[nodiscard]] SplitPath Take() { return {std::move(outer_), std::move(between_)}; }

    [[nodiscard]] bool HasTwoParts() const {
        return CountSegments(*outer_) >= 2 && CountSegments(*between_) >= 2;
    }

private:
    void Finish(CRV_VexoObject& part) {
        if (stretch_.size() >= 2) {
            auto sub_path = std::make_unique<CRV_VexoSubPath>();
            for (const CRV_VexoPathNode& node : stretch_) {
                sub_path->nodes.push_back(
                    MakePathNode(node.Position(), node.kind, node.smoothness));
            }
            SubPathUpdateClosed(*sub_path);
            part.sub_paths.push_back(std::move(sub_path));
        }
        stretch_.clear();
    }

    static int CountSegments(const CRV_VexoObject& part) {
        int count = 0;
        for (const auto& sub_path : part.sub_paths) {
            SubPathForEachSegment(
                *sub_path, [&](CRV_Point, CRV_Point) { count++; },
                [&](const CRV_CubicBezier&) { count++; });
        }
        return count;
    }

    std::unique_ptr<CRV_VexoObject> outer_ = std::make_unique<CRV_VexoObjectShape>();
    std::unique_ptr<CRV_VexoObject> between_ = std::make_unique<CRV_VexoObjectShape>();
    Nodes stretch_;
};

int CountSelectedNodes(const CRV_VexoObject& object) {
    int count = 0;
    for (const auto& sub_path : object.DisplayedOutline()) {
        const Nodes& nodes = sub_path->nodes;
        for (size_t i = 0; i < nodes.size(); i++) {
            // The last node of a closed outline is its first one once more.
            const bool closes = i > 0 && i + 1 == nodes.size() &&
                                nodes.front().Position() == nodes.back().Position();
            if (nodes[i].selected && !(closes && nodes.front().selected)) count++;
        }
    }
    return count;
}

}  // namespace

PathSplitResult SplitPathAtSelectedNodes(const CRV_VexoObject* object, SplitPath& result) {
    result = {};
    if (!object) return PathSplitResult::NoObject;
    PathSplitter splitter;
    for (const auto& sub_path : object->DisplayedOutline()) {
        const PathSplitResult failure = splitter.Add(*sub_path);
        if (failure != PathSplitResult::Done) return failure;
    }
    if (!splitter.HasTwoParts())
        return CountSelectedNodes(*object) < 2 ? PathSplitResult::TooFewNodes
                                               : PathSplitResult::TooShort;
    result = splitter.Take();
    for (CRV_VexoObject* const part : {result.outer.get(), result.between.get()}) {
        part->RecomputeBounds();
        ObjectCopyAppearance(*object, *part);
    }
    result.outer->name = object->name + " (Split 1)";
    result.between->name = object->name + " (Split 2)";
    return PathSplitResult::Done;
}
