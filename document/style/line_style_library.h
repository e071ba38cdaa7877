#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

// A dash pattern for outlines: dash, gap, dash, gap, ... in internal units.
struct CRV_VexoLineStyle {
    static constexpr int kCountedLengths = 10;

    CRV_VexoLineStyle() = default;
    explicit CRV_VexoLineStyle(std::span<const double> first_lengths, bool is_custom = false);

    std::array<double, 32> lengths{};
    bool custom = false;
    // Lengths in use; 0 is a solid line.
    int count = 0;
};

// Counts the lengths before the first that is no length, and repeats an odd last one.
void LineStyleCountDashes(CRV_VexoLineStyle& style);
void LineStyleCopy(CRV_VexoLineStyle& destination, const CRV_VexoLineStyle& source);
[[nodiscard]] bool LineStyleEquals(const CRV_VexoLineStyle& a, const CRV_VexoLineStyle& b);

// A horizontal piece of a sample line, in pixels.
struct LineStyleSampleDash {
    int x1, x2, y;
};
// The dashes that show the style inside a rectangle.
[[nodiscard]] std::vector<LineStyleSampleDash> LineStyleSample(const CRV_VexoLineStyle& style,
                                                               int left, int top, int right,
                                                               int bottom);

// The built-in patterns and every custom one met so far. Objects point at its entries, which live
// until the program ends.
class CRV_VexoLineStyleLibrary {
public:
    std::vector<std::unique_ptr<CRV_VexoLineStyle>> styles;
};

// None when there is a library already.
CRV_VexoLineStyleLibrary* CreateLineStyleLibrary();
[[nodiscard]] CRV_VexoLineStyleLibrary* GetLineStyleLibrary();
void LineStyleLibraryDestroyAll();

void LineStyleLibraryLoadDefaults(CRV_VexoLineStyleLibrary& library);
void LineStyleLibraryClear(CRV_VexoLineStyleLibrary& library);
[[nodiscard]] CRV_VexoLineStyle* LineStyleLibraryFind(const CRV_VexoLineStyleLibrary& library,
                                                      const CRV_VexoLineStyle& style);
[[nodiscard]] int LineStyleLibraryIndexOf(const CRV_VexoLineStyleLibrary& library,
                                          const CRV_VexoLineStyle* style);
CRV_VexoLineStyle* LineStyleLibraryAdd(CRV_VexoLineStyleLibrary& library,
                                       std::unique_ptr<CRV_VexoLineStyle> style);

// The library's entry for a pattern that was read from a file: an equal one, or the pattern itself
// when it is custom and new. None for a built-in pattern that this library lacks.
[[nodiscard]] CRV_VexoLineStyle* LineStyleLibraryShare(const CRV_VexoLineStyle& style);

// The pattern that scored lines are cut with; none when the library is too short.
[[nodiscard]] CRV_VexoLineStyle* LineStyleForScore();
