#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <string>
#include <string_view>

#include "document/object/object.h"
#include "document/page/page.h"
#include "document/page/page_render.h"
#include "document/project/document.h"
#include "document/project/project_file.h"
#include "foundation/files.h"
#include "tests/foundation/temporary_folder.h"

inline ObjectColor PixelAt(const CRV_DrawSurface& surface, int x, int y) {
    cairo_surface_t* const image = surface.surface.get();
    cairo_surface_flush(image);
    std::uint32_t pixel;
    std::memcpy(
        &pixel,
        cairo_image_surface_get_data(image) + y * cairo_image_surface_get_stride(image) + 4 * x,
        sizeof pixel);
    return MakeObjectColor(static_cast<int>(pixel >> 16), static_cast<int>(pixel >> 8),
                           static_cast<int>(pixel));
}

// The printable side of a page as pixels; places in inches.
class PagePicture {
public:
    explicit PagePicture(const CRV_VexoDocument& document, double dpi = 96) : dpi_(dpi) {
        PageRenderOptions options;
        options.horizontal_resolution = options.vertical_resolution = dpi;
        EXPECT_TRUE(RenderPageImage(target_, document, document.current_page, options));
    }

    [[nodiscard]] ObjectColor At(double x, double y) const {
        return Pixel(static_cast<int>(x * dpi_), static_cast<int>(y * dpi_));
    }
    // The area covered in exactly this colour, in square inches.
    [[nodiscard]] double Area(ObjectColor color) const {
        int count = 0;
        for (int y = 0; y < target_.surface.Height(); ++y)
            for (int x = 0; x < target_.surface.Width(); ++x) count += Pixel(x, y) == color;
        return count / (dpi_ * dpi_);
    }
    [[nodiscard]] const PageRenderTarget& Target() const { return target_; }

private:
    [[nodiscard]] ObjectColor Pixel(int x, int y) const { return PixelAt(target_.surface, x, y); }

    PageRenderTarget target_;
    double dpi_;
};

// Opens projects written by hand, and saves and draws them.
class ProjectTest : public WithTemporaryFolder {
protected:
    // Puts the wrapper of all our files around the text.
    bool Open(std::string_view content, unsigned flags = 0) {
        return OpenBytes(
            "<xml version=\"1.0\" encoding=\"UTF-8\">" + std::string(content) + "</xml>", flags);
    }
    bool OpenBytes(std::string_view bytes, unsigned flags = 0) {
        const std::string path = In("opened.vexd3");
        std::ofstream(path, std::ios::binary) << bytes;
        CRV_VexoVexd file;
        return ReadProjectFile(file, document, path, flags);
    }
    // A page of the present layout, holding these rows.
    bool OpenRows(const std::string& rows) {
        return Open("<vexora><vexo2_data><pages><page id=\"1\"><layers>" + rows +
                    "</layers></page></pages></vexo2_data></vexora>");
    }
    std::string Save() {
        const std::string path = In("saved.vexd3");
        CRV_VexoVexd file;
        EXPECT_TRUE(WriteProjectFile(document, file, path));
        EXPECT_EQ(file.status, ProjectFileStatus::Success);
        return FileReadText(path).value_or("");
    }
    [[nodiscard]] CRV_VexoObject& Object(int id) {
        CRV_VexoObject* const found = document.current_page->FindObject(id);
        EXPECT_NE(found, nullptr) << "object " << id;
        if (!found) std::abort();
        return *found;
    }

    CRV_VexoDocument document;
};
