#pragma once

#include <string>
#include <vector>

// What an SVG drawing says of itself.
struct DrawingTags {
    std::string title;
    std::string artist;
    std::string category;
    std::string description;
    std::vector<std::string> keywords;  // none is empty

    friend bool operator==(const DrawingTags&, const DrawingTags&) = default;
};

// Of plain and compressed drawings. False, and the tags as they were, for a file that is none.
[[nodiscard]] bool ReadDrawingTags(const std::string& path, DrawingTags& tags);
// Writes the drawing with these tags to the target, which may be the drawing itself. Nothing else
// of the drawing changes. False when that fails; the target is then as it was.
[[nodiscard]] bool WriteDrawingTags(const std::string& path, const DrawingTags& tags,
                                    const std::string& target);
