#pragma once

#include "document/object/object_color.h"
#include "foundation/point.h"

inline constexpr ObjectColor DefaultObjectColor = 0x888888;

inline int NextObjectId = 1;  // in whatever document

// The user's preferences for new objects.
inline double DefaultShadowSize = 1.0;
inline bool DefaultKeepAspectRatio = false;
inline double TranslucentFillAlpha = 0.8;

// Grows with every edit: a step, or a part of one, compares it to know if it has changed anything.
// An edit of an object or a layer is counted by their own CountEdit.
inline int VexoModificationCounter = 0;
inline void CountDocumentEdit() {
    ++VexoModificationCounter;
}

// What happens to objects while this is there is no edit of the document.
class UncountedEdits {
public:
    UncountedEdits() = default;
    ~UncountedEdits() { VexoModificationCounter = counter_; }
    UncountedEdits(const UncountedEdits&) = delete;
    UncountedEdits& operator=(const UncountedEdits&) = delete;

private:
    int counter_ = VexoModificationCounter;
};

// Whether shadow outlines are simplified, and how far they may move by it.
inline bool AutoSimplifyEnabled = false;
inline double AutoSimplifyThreshold = 1.0;
