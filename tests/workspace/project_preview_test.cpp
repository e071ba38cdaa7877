#include "workspace/project_preview.h"

#include <gtest/gtest.h>

#include "tests/workspace/open_workspace.h"

namespace {

// Red, green and blue of the pixel; inches of the mat.
std::uint32_t ColorAt(const CRV_VexoProjectPreview& preview, double x, double y) {
    cairo_surface_t* const surface = preview.surface.surface.get();
    cairo_surface_flush(surface);
    const int column = preview.origin_x + static_cast<int>(x * 96 * preview.zoom);
    const int row = preview.origin_y + static_cast<int>(y * 96 * preview.zoom);
    const unsigned char* const pixel = cairo_image_surface_get_data(surface) +
                                       row * cairo_image_surface_get_stride(surface) + column * 4;
    return static_cast<std::uint32_t>(pixel[2] << 16 | pixel[1] << 8 | pixel[0]);
}

TEST(ProjectPreview, ShowsWhatIsVisibleOnThePage) {
    OpenWorkspace workspace;
    workspace.AddBox("shown", 2.3, 2.3);
    workspace.AddBox("hidden", 6.3, 6.3).layer->SetVisible(false);
    CRV_VexoProjectPreview preview;
    ASSERT_TRUE(ProjectPreviewLayout(12, 12, true, preview));
    EXPECT_EQ(preview.width, 12);
    const std::uint32_t mat = ColorAt(preview, 2.6, 2.6);
    ASSERT_TRUE(ProjectPreviewDrawPage(workspace.GetPage(), preview));
    EXPECT_NE(ColorAt(preview, 2.6, 2.6), mat);
    EXPECT_EQ(ColorAt(preview, 6.6, 6.6), mat);
    EXPECT_FALSE(ProjectPreviewDrawPage(nullptr, preview));
}

TEST(ProjectPreview, AStandingMatIsCutOffToWholeInches) {
    CRV_VexoProjectPreview preview;
    ASSERT_TRUE(ProjectPreviewLayout(11, 8.5, false, preview));
    EXPECT_EQ(preview.width, 8);
    EXPECT_EQ(preview.height, 11);
    EXPECT_NE(ColorAt(preview, 0.1, 10.9), ColorAt(preview, 7.9, 10.9)) << "the origin's mark";
}

}  // namespace
