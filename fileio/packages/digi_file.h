#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/object/object.h"
#include "foundation/bit_reader.h"
#include "raster/image.h"

// The content packages of the shape store. Each kind of them holds one thing.
enum class DigiFileKind { Design, Font, Pattern };

// A package file: its header, and where its parts lie.
class CRV_VexoDigiFile {
public:
    // False for any other file, and for a package of another kind.
    [[nodiscard]] bool Open(const std::string& path, DigiFileKind kind);

    [[nodiscard]] std::uint32_t ContentId() const { return content_id_; }

    enum class Tag : std::uint8_t { Header = 1, Contents = 5, Pattern = 7, Font = 9 };
    // The reader at the start of such a part; null without one. Of several the last one counts.
    [[nodiscard]] CRV_BitReader* GoTo(Tag tag);

private:
    struct Entry {
        std::uint8_t type;
        std::uint64_t position;
    };

    CRV_BitReader reader_;
    std::uint32_t content_id_ = 0;
    std::vector<Entry> directory_;
};

// The design of a package; null when there is none.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ImportDigiContents(const std::string& path);

// The picture of a pattern package, and the package's number; false when it can't be read.
[[nodiscard]] bool LoadDigiPatternImage(const std::string& path, CRV_Image& image,
                                        std::uint32_t* content_id = nullptr);

// The font of a font package.
struct DigiFont {
    std::uint32_t content_id = 0;
    std::string name;
    std::string texts[2];            // of the package
    std::vector<std::uint8_t> data;  // a font file
};
[[nodiscard]] std::optional<DigiFont> LoadDigiFont(const std::string& path);
// Its name alone, and a picture of some letters, which may be empty.
struct DigiFontSample {
    std::string name;
    CRV_Image picture;
};
[[nodiscard]] std::optional<DigiFontSample> LoadDigiFontSample(const std::string& path);

// Lets texts use the fonts of packages, and fills their patterns.
void EnterContentPackages();
