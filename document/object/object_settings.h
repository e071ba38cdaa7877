#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "document/object/object_color.h"
#include "document/object/side_picture.h"
#include "document/style/line_style_library.h"
#include "document/style/pen_library.h"

class CRV_VexoObject;

// Codes as files and streams store them. A selection whose objects differ reports Mixed; setters
// and readers ignore it.
enum class ObjectKind : std::int32_t {
    Unknown = 0,
    Group = 1,
    Shape = 2,
    Svg = 3,
    GroupSvg = 4,
    Glyph = 5,
    HiliteBox = 6,
    Engine = 7,
    Text = 8,
    Path = 10,
    Rhinestone = 11,
    Image = 13,  // pictures and pattern fills
};
enum class FillType : std::int32_t { None = 0, Color = 1, Pattern = 2, Mixed = 3 };
enum class StrokeType : std::int32_t { None = 0, Color = 1, Pen = 2, Mixed = 3 };
enum class CutDrawType : std::int32_t {
    Cut = 0,
    Draw = 1,
    Score = 2,
    PrintCutCut = 3,
    PrintCutPrint = 4,
    Mixed = 5,
};
enum class ObjectStyle : std::int32_t {
    Normal = 0,
    Shadow = 1,
    Blackout = 2,
    ShadowBlackout = 3,
    Mixed = 4,
};
[[nodiscard]] constexpr bool HasShadow(ObjectStyle style) {
    return style == ObjectStyle::Shadow || style == ObjectStyle::ShadowBlackout;
}
// Sizes of shadows are kept in twentieths of an inch.
inline constexpr double ShadowUnitsPerInch = 20;
enum class ShadowType : std::int32_t { Straight = 0, Rounded = 1, Pointed = 2, Mixed = 3 };
enum class RotateType : std::int32_t { Angle = 0, Skew = 1, Mixed = 2 };

// How a group or a selection answers for the value that its objects share.
enum class ValueAnswer { Common = 0, Nothing = 1, Differs = 2 };

// Stones laid along or inside an outline; lengths in millimetres.
struct CRV_VexoRhinestoneSettings {
    double size = 1.5;
    double spacing = 2.0;
    bool fill = false;
    const CRV_VexoObject* stone = nullptr;  // entry of the stone library
    ObjectColor color = 0xFFFFFF;
    // The stone that a file named and this machine lacks; written back in place of `stone`'s name.
    std::string missing_stone;

    friend bool operator==(const CRV_VexoRhinestoneSettings&,
                           const CRV_VexoRhinestoneSettings&) = default;
};

// Strips that an outline is cut into; lengths in inches, the angle in degrees.
struct CRV_VexoLatticeSettings {
    double w = 0.1;
    double g = 0.3;
    double a = 30.0;
    double r = 0.0;
    bool i = false;  // strips are cut out instead of kept
    bool horizontal = true;
    bool vertical = true;

    friend bool operator==(const CRV_VexoLatticeSettings&,
                           const CRV_VexoLatticeSettings&) = default;
};

enum class PatternSourceType : std::int32_t { Library = 0, File = 1, Package = 2 };
enum class PatternOffsetType : std::int32_t { None = 0, Row = 1, Column = 2 };

// A picture repeated in tiles inside an outline; lengths in inches, angles in degrees.
struct CRV_VexoPatternFill {
    std::string source_path;  // where the picture was chosen from
    SidePicture picture;
    double origin_x = 0, origin_y = 0;
    double width = 1, height = 1;
    double rotate = 0, skew = 0;
    PatternSourceType source_type = PatternSourceType::Library;
    PatternOffsetType offset_type = PatternOffsetType::None;
    double offset = 0;
    bool transform_sync = false;
    bool mirror_h = false, mirror_v = false;
    std::uint32_t content_id = 0;
};

// Whether the two fill an outline differently; where their pictures lie doesn't count.
[[nodiscard]] bool PatternFillDiffers(const CRV_VexoPatternFill& a, const CRV_VexoPatternFill& b);

// What a file named for an object and this machine lacks. The object behaves as if it had none, and
// the names are written back until the user chooses another.
struct CRV_VexoMissingSettings {
    std::optional<CRV_VexoStrokePen> pen;
    std::optional<CRV_VexoLineStyle> dash_pattern;
    // Whole elements, as they stood in the file.
    std::string rhinestone_xml;
    std::string pattern_fill_xml;
};
