#include "document/object/object_defaults.h"

#include <algorithm>

namespace {

ObjectDefaultValues ObjectDefaultsSaved;

}  // namespace

void SaveObjectDefaults() {
    ObjectDefaultsSaved = ObjectDefaults;
}

void RestoreObjectDefaults() {
    const int next_id = std::max(NextObjectId, ObjectDefaultsSaved.next_object_id);
    ObjectDefaults = ObjectDefaultsSaved;
    NextObjectId = next_id;
}
