#pragma once

#include <memory>

#include "document/object/object.h"

enum class PathSplitResult {
    Done = 0,
    BrokenCurve = 1,
    TooManyNodes = 2,
    NoObject = 3,
    TooShort = 4,
    TooFewNodes = 5,
};

// The two parts of an outline that was split at its selected nodes.
struct SplitPath {
    std::unique_ptr<CRV_VexoObject> outer;  // before the first node and after the second
    std::unique_ptr<CRV_VexoObject> between;
};

[[nodiscard]] PathSplitResult SplitPathAtSelectedNodes(const CRV_VexoObject* object,
                                                       SplitPath& result);
