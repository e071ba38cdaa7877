#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "document/object/object_color.h"
#include "document/outline/sub_path.h"
#include "foundation/matrix.h"
#include "foundation/xml_writer.h"

namespace svgtk {

// The lines that every drawing of this program begins with.
inline constexpr std::array<std::string_view, 3> kFirstLines{
    "<?xml version=\"1.0\" encoding=\"iso-8859-1\"?>",
    "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 20010904//EN\" "
    "\"http://www.w3.org/TR/2001/REC-SVG-20010904/DTD/svg10.dtd\">",
    "<svg version=\"1.0\" xmlns=\"http://www.w3.org/2000/svg\" "
    "xmlns:xlink=\"http://www.w3.org/1999/xlink\"",
};

// Null colours paint nothing.
struct CRV_SvgStyle {
    const ObjectColor* fill = nullptr;
    const ObjectColor* stroke = nullptr;
    std::vector<double> dashes = {};
};

// A PNG or JPEG file as other programs read it.
struct SvgPictureFile {
    std::string_view type;  // "png" or "jpeg"
    CRV_Point size;         // pixels
    std::span<const std::uint8_t> bytes;
};

// Writes an SVG drawing from its beginning to its end. The old file stands until Close.
class CRV_SvgWriter {
public:
    // The drawing's size in inches; coordinates count `units_per_inch`.
    [[nodiscard]] bool Open(const std::string& path, CRV_Point inches, double units_per_inch);
    // False when any byte could not be written.
    [[nodiscard]] bool Close();

    void BeginGroup(std::string_view id);
    void EndGroup();

    // Internal units, as they lie on the mat.
    void BeginPath(const CRV_SvgStyle& style);
    void AddOutline(const CRV_VexoSubPath& sub_path);
    void EndPath();

    // The matrix places the pixels on the mat. The bytes stand in the drawing once: more of the
    // same picture is added by the name that it was given first. False for an unknown name.
    void AddPicture(const std::string& name, const SvgPictureFile& picture,
                    const CRV_Matrix3& placement);
    bool AddPictureAgain(const std::string& name, const CRV_Matrix3& placement);

private:
    struct KnownPicture {
        std::string id;
        CRV_Matrix3 placement;
    };

    void WriteColor(std::string_view property, ObjectColor color);
    void WritePoint(CRV_Point point);
    void WriteTransform(CRV_Matrix3 matrix);

    CRV_XmlWriter file_;
    std::map<std::string, KnownPicture> pictures_;
    double scale_ = 1;  // from internal units to those of the drawing
};

}  // namespace svgtk
