#pragma once

#include "document/object/object_color.h"
#include "foundation/point.h"

// Objects keep their outlines in 1/96 inch; positions and sizes are asked and given in inches.
inline constexpr double InternalUnitsPerInch = 96.0;

// Values that all objects share: what new objects start with, and how the mat is looked at.
struct ObjectDefaultValues {
    int next_object_id = 1;
    ObjectColor color = 0x888888;
    double shadow_size = 1.0;
    bool keep_aspect_ratio = false;
    double fill_alpha = 0.8;  // of translucent fills
    double zoom_factor = 1.0;
};

inline ObjectDefaultValues ObjectDefaults;
inline int& NextObjectId = ObjectDefaults.next_object_id;
inline ObjectColor& DefaultObjectColor = ObjectDefaults.color;
inline double& DefaultShadowSize = ObjectDefaults.shadow_size;
inline bool& DefaultKeepAspectRatio = ObjectDefaults.keep_aspect_ratio;
inline double& ZoomFactor = ObjectDefaults.zoom_factor;

// Sets the values aside while a second project is loaded for a preview. Object ids go on counting.
void SaveObjectDefaults();
void RestoreObjectDefaults();

// Grows with every edit; the workspace compares it to know whether the document changed. An edit of
// an object or a row is counted by their own CountEdit.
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
