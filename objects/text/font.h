#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/fonts/font_face.h"

class CRV_XmlNodeHandle;
class CRV_XmlWriter;

// Where the letters of a font come from; project files hold it as a word.
enum class FontSource { Unknown = 0, Installed = 1, File = 2, Package = 3 };

// A typeface as letters and lists name it: a family of this computer, a font file of the user's, or
// a font in a content package. A font that isn't here keeps its name, and another one stands in.
class CRV_VexoFont {
public:
    CRV_VexoFont() = default;
    explicit CRV_VexoFont(std::string name) : face_name(std::move(name)) {}

    FontSource source = FontSource::Installed;
    std::string face_name = "Arial";
    std::string path;  // of the font file or the package
    bool bold = false;
    bool italic = false;
    // Letters of single lines, as engravers use: they stay open and take no fill.
    bool open_path = false;
    std::uint32_t package_id = 0;
};

// Reads the name out of a font file; false when it is none.
[[nodiscard]] bool FontLoadFile(CRV_VexoFont& font, const std::string& path);
// Whether both are the same typeface; bold and italic don't count.
[[nodiscard]] bool FontEquals(const CRV_VexoFont& a, const CRV_VexoFont& b);

// Whether another font of this computer stands in for it.
[[nodiscard]] bool FontIsMissing(const CRV_VexoFont& font);
// The name as the user reads it, who learns that the font is missing.
[[nodiscard]] std::string FontShownName(const CRV_VexoFont& font);

// The face that shows the font.
struct ShownFontFace {
    std::shared_ptr<const FontFace> face;  // none only on a computer without fonts
    bool installed = false;  // one of the computer's own, not out of the font's file or package
};
[[nodiscard]] ShownFontFace FontGetFace(const CRV_VexoFont& font);
// What a content package holds as its font. The reader of packages enters itself; without one their
// fonts are passed over.
struct FontPackage {
    std::string face_name;
    std::uint32_t id = 0;
    std::vector<std::uint8_t> data;
};
using FontPackageReader = std::function<std::optional<FontPackage>(const std::string& path)>;
void SetFontPackageReader(FontPackageReader reader);
// False when the file is no package with a font.
[[nodiscard]] bool FontLoadPackage(CRV_VexoFont& font, const std::string& path);

void FontWriteXml(CRV_XmlWriter& writer, const CRV_VexoFont& font);
void FontReadXml(const CRV_XmlNodeHandle& element, CRV_VexoFont& font);
