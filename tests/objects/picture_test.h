#pragma once

#include <memory>
#include <string>

#include "foundation/special_folders.h"
#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "raster/png_codec.h"
#include "raster/still_importers.h"
#include "tests/document/project_harness.h"

inline constexpr ObjectColor kRed = 0x0000FF, kBlue = 0xFF0000, kWhite = 0xFFFFFF;

// An empty page, and pictures to put on it.
class PictureTest : public ProjectTest {
protected:
    PictureTest() {
        EnterSpecialObjects();
        if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
            RegisterStillImporters(*registry);
        document.current_page = &DocumentAppendPage(document, std::make_unique<CRV_VexoPage>());
    }

    // Red above blue.
    static CRV_Image TwoColors(int width, int height) {
        CRV_Image image;
        EXPECT_TRUE(image.SetPixels(24, width, height));
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) image.Row(y)[x * 3 + (y < height / 2 ? 0 : 2)] = 255;
        return image;
    }

    std::string PngFile(int width, int height) {
        const std::string path = In("photo.png");
        EXPECT_TRUE(WriteImagePngFile(TwoColors(width, height), path));
        return path;
    }

    CRV_VexoObjectImage& Place(const std::string& path) {
        auto image = std::make_unique<CRV_VexoObjectImage>();
        EXPECT_TRUE(image->LoadFromFile(path));
        CRV_VexoObjectImage& placed = *image;
        PageAddObject(*document.current_page, std::move(image));
        return placed;
    }

    static std::size_t AssetCount() { return FolderListEntries(GetAssetsFolder()).size(); }
};
