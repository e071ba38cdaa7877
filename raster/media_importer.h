#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/extension_list.h"
#include "foundation/point.h"
#include "raster/image.h"

enum class MediaKind { Jpeg = 6, Png = 7, Bmp = 8, Gif = 9, Tiff = 11 };

// Reads one file of its format and hands out its pixels. To place a picture: find an importer for
// the path, Load, TakePicture.
class CRV_MediaImporter {
public:
    virtual ~CRV_MediaImporter() = default;

    [[nodiscard]] virtual MediaKind Kind() const = 0;
    [[nodiscard]] virtual std::unique_ptr<CRV_MediaImporter> CreateNew() const = 0;
    [[nodiscard]] virtual bool CanRead(const std::string& path) const = 0;
    // A failed load leaves no pixels.
    [[nodiscard]] virtual bool Load(const std::string& path) = 0;

    // Dots per inch; false, and 72, when the file doesn't say.
    [[nodiscard]] bool GetResolution(int& horizontal, int& vertical) const;
    void GetSize(int& width, int& height) const;

    // Makes the target a copy of the picture, or of the rectangle in it, with 24 or 32 bits a
    // pixel. `time` is for moving pictures; these stand still.
    [[nodiscard]] bool CopyPixels(int time, CRV_Image& target, const CRV_IntRect* rect,
                                  int bits_per_pixel) const;
    // Hands the whole picture over, with as many bits as it has; the importer is empty then.
    [[nodiscard]] bool TakePicture(CRV_Image& target);

protected:
    CRV_Image picture_;
    ImageDensity density_;
};

// The importers of the program, each under the extensions of its files.
class CRV_MediaImporterRegistry {
public:
    void Add(CRV_ExtensionList extensions, std::unique_ptr<CRV_MediaImporter> importer);

    struct Entry {
        CRV_ExtensionList extensions;
        std::unique_ptr<CRV_MediaImporter> importer;
    };
    [[nodiscard]] const std::vector<Entry>& Entries() const { return entries_; }

private:
    std::vector<Entry> entries_;
};

// Creates the program's registry; null when it exists already.
CRV_MediaImporterRegistry* RegisterMediaImporter();
[[nodiscard]] CRV_MediaImporterRegistry* GetMediaImporterRegistry();
void ReleaseMediaImporterRegistry();

// A new importer for what the file holds: its extension may be another's. Null when there is none
// for its extension either.
[[nodiscard]] std::unique_ptr<CRV_MediaImporter> FindMediaImporter(
    const CRV_MediaImporterRegistry& registry, const std::string& path);
