/*
 * Paints a pattern by rendering a small cell of tiles in pixels and letting cairo repeat it. A
 * plan is worked out first from the fill and the surface; it settles the cell's pixels and is part
 * of the key under which cells are shared. Origin, turn and skew are left out of it and applied
 * only when the cell is painted, so fills that differ in nothing else use the same cell. Lengths
 * are forced into a usable range at the start, as the later steps divide by them.
 */
#include "objects/patterns/pattern_tiles.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <tuple>
#include <utility>

#include "document/object/object_defaults.h"
#include "document/page/page_drawing.h"
#include "foundation/memory_limit.h"
#include "objects/pictures/picture_painting.h"
#include "objects/pictures/side_picture_files.h"
#include "objects/pictures/side_picture_store.h"
#include "raster/image.h"

namespace {

constexpr double kLeastTile = 1;  // internal units
constexpr double kMostTile = 1000 * InternalUnitsPerInch;
constexpr int kMostCellPixels = 8192;  // on a side

// Sizes, starts and shifts may come from anywhere.
double TileLength(double inches) {
    const double length = inches * InternalUnitsPerInch;
    // NaN fails the comparison and becomes the least length, like zero and negative sizes, so a
    // tile is never shorter than 1.
    return length >= kLeastTile ? std::min(length, kMostTile) : kLeastTile;
}

double Sound(double value) {
    return std::isfinite(value) ? value : 0;
}

// Where the first tile begins that reaches into the object: its corner, or somewhat before it.
double FirstTile(double origin, double tile) {
    // The remainder has the sign of the origin; a positive one moves back by a tile, so the start
    // lies above -tile and at most at 0. With a tile of 100 units, an origin of 30 gives -70 and
    // one of -130 gives -30.
    double start = std::fmod(Sound(origin) * InternalUnitsPerInch, tile);
    if (start > 0) start -= tile;
    return start;
}

// Where every second row or column begins, as seen from the others.
double SecondStart(double offset, double tile) {
    double shift = Sound(offset) * InternalUnitsPerInch;
    // Brings a positive shift into the first tile, its far end included. With a tile of 100, a
    // shift of 250 becomes 50 and the result is -50; 100 gives 0, and no shift gives -100. A shift
    // of -30 skips this step and gives -130. The result is never positive and stays above minus
    // two tiles.
    if (shift > 0) shift -= tile * (std::ceil(shift / tile) - 1);
    return std::fmod(shift - tile, 2 * tile);
}

// How many tiles side by side and one above the other differ.
struct CellTiles {
    int columns, rows;
};
CellTiles TilesInCell(const CRV_VexoPatternFill& fill) {
    // Mirroring sideways needs a second column and shifting rows needs a second row, so both
    // together make a cell of four tiles.
    return {fill.mirror_h || fill.offset_type == PatternOffsetType::Column ? 2 : 1,
            fill.mirror_v || fill.offset_type == PatternOffsetType::Row ? 2 : 1};
}

// A tile's size in pixels, and how the cell is made of tiles.
struct CellPlan {
    int tile_width = 1, tile_height = 1;
    int columns = 1, rows = 1;
    int second_start = 0;  // of the second row or column
    PatternOffsetType offset_type = PatternOffsetType::None;
    bool mirror_h = false, mirror_v = false;

    // Compares all the fields, since the plan is part of the key for shared cells. Whatever else
    // comes to change a cell's pixels has to become a field too, or unlike fills would get the
    // same cell.
    friend auto operator<=>(const CellPlan&, const CellPlan&) = default;
};

// More pixels than the picture has would show nothing more.
int TilePixels(double length, double per_unit, double in_picture, int tiles) {
    // The limit is for the whole cell, so two tiles on a side get 4096 pixels each.
    const double most = std::min(in_picture, static_cast<double>(kMostCellPixels / tiles));
    // Limited before the cast, so a huge length can't overflow the int. 100 units at 3 dots each
    // ask for 300 pixels, but a picture 200 wide gets 200. A size of 0 still gives one pixel.
    return std::max(1, static_cast<int>(std::min(most, std::round(length * per_unit))));
}

CellPlan PlanCell(const CRV_VexoPatternFill& fill, const CRV_DrawSurface& surface,
                  TileSource source) {
    CellPlan plan;
    plan.offset_type = fill.offset_type;
    plan.mirror_h = fill.mirror_h;
    plan.mirror_v = fill.mirror_v;
    const auto [columns, rows] = TilesInCell(fill);
    plan.columns = columns;
    plan.rows = rows;

    const CRV_Point dots = PictureDotsPerUnit(surface);
    const bool full = source == TileSource::FullSize;
    const SidePicture& picture = fill.picture;
    const double width = TileLength(fill.width), height = TileLength(fill.height);
    plan.tile_width =
        TilePixels(width, dots.x, full ? picture.width : picture.thumbnail_width, plan.columns);
    plan.tile_height =
        TilePixels(height, dots.y, full ? picture.height : picture.thumbnail_height, plan.rows);
    const auto second_start = [&](double tile, int pixels) {
        // Turns the start from units into pixels of the tile: -50 in a tile of 100 units and 200
        // pixels becomes -100.
        return static_cast<int>(std::round(SecondStart(fill.offset, tile) / tile * pixels));
    };
    // Without a shift the start stays 0, so a leftover offset value doesn't keep equal cells
    // apart.
    if (fill.offset_type == PatternOffsetType::Row)
        plan.second_start = second_start(width, plan.tile_width);
    if (fill.offset_type == PatternOffsetType::Column)
        plan.second_start = second_start(height, plan.tile_height);
    return plan;
}

void PaintTile(cairo_t* cairo, const CRV_DrawSurface& tile, int x, int y, bool flip_x,
               bool flip_y) {
    cairo_save(cairo);
    // A flipped tile is painted backwards from its far edge: 40 pixels wide at x 80, it starts at
    // 120 and reaches back to 80.
    cairo_translate(cairo, flip_x ? x + tile.Width() : x, flip_y ? y + tile.Height() : y);
    cairo_scale(cairo, flip_x ? -1 : 1, flip_y ? -1 : 1);
    cairo_set_source_surface(cairo, tile.surface.get(), 0, 0);
    // Tiles lie on whole pixels at their own size, so nothing needs to be blended.
    cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_NEAREST);
    cairo_paint(cairo);
    cairo_restore(cairo);
}

void PaintCell(const CRV_DrawSurface& cell, const CRV_DrawSurface& tile, const CellPlan& plan) {
    const bool by_row = plan.offset_type == PatternOffsetType::Row;
    const bool by_column = plan.offset_type == PatternOffsetType::Column;
    // A line that begins up to two tiles before the cell needs as many more to fill it.
    const int columns = plan.columns + (by_row ? 2 : 0), rows = plan.rows + (by_column ? 2 : 0);
    // With one column of 100 pixels and a start of -150, the second row's tiles lie at -150, -50
    // and 50 and cover the cell. What sticks out is cut off by the surface.
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const bool odd_row = row & 1, odd_column = column & 1;
            PaintTile(cell.Cairo(), tile,
                      column * plan.tile_width + (by_row && odd_row ? plan.second_start : 0),
                      row * plan.tile_height + (by_column && odd_column ? plan.second_start : 0),
                      plan.mirror_h && odd_column, plan.mirror_v && odd_row);
        }
    }
}

// Null for a lost picture, and where there is no memory for it.
std::shared_ptr<CRV_DrawSurface> MakeCell(const CRV_VexoPatternFill& fill, const CellPlan& plan,
                                          TileSource source) {
    std::shared_ptr<CRV_DrawSurface> cell;
    const bool has_room = ReadWithinMemory([&] {
        CRV_Image picture;
        const CRV_Point size{static_cast<double>(plan.tile_width),
                             static_cast<double>(plan.tile_height)};
        // When the thumbnail is the working copy itself, it is loaded like the whole picture, with
        // the wanted size passed along.
        const bool is_whole = source == TileSource::FullSize ||
                              fill.picture.thumbnail_path == fill.picture.working_copy_path;
        const bool loaded = is_whole ? SidePictureLoad(fill.picture, picture, size)
                                     : SidePictureLoadThumbnail(fill.picture, picture);
        // True with no cell made: a lost picture isn't reported as a lack of memory below.
        if (!loaded) return true;
        // Stretched to the tile exactly, whatever the proportions of the picture.
        picture.Resize(plan.tile_width, plan.tile_height, false);
        const auto tile = PictureMakeSurface(picture);
        auto painted = std::make_shared<CRV_DrawSurface>();
        if (!tile || !DrawSurfaceCreate(*painted, plan.tile_width * plan.columns,
                                        plan.tile_height * plan.rows, DrawSurfaceKind::Image))
            return false;
        PaintCell(*painted, *tile, plan);
        cell = std::move(painted);
        return true;
    });
    if (!has_room) PageDrawing::NoteMissingPicture();
    return cell;
}

}  // namespace

std::shared_ptr<CRV_DrawSurface> PatternFillRenderTiles(const CRV_VexoPatternFill& fill,
                                                        const CRV_DrawSurface& surface,
                                                        TileSource source) {
    if (fill.picture.working_copy_path.empty()) return nullptr;
    static SharedPixels<std::tuple<std::string, TileSource, CellPlan>> cells;
    const CellPlan plan = PlanCell(fill, surface, source);
    auto cell = cells.Get({fill.picture.working_copy_path, source, plan},
                          [&] { return MakeCell(fill, plan, source); });
    // It outlives the object, which Undo reads anew.
    if (source == TileSource::Thumbnail && fill.picture.files)
        fill.picture.files->pattern_cell = cell;
    return cell;
}

void PatternFillPaint(const CRV_VexoPatternFill& fill, const CRV_DrawSurface& surface,
                      const CRV_DrawSurface& cell, const CRV_Bounds& box) {
    constexpr double kDegree = std::numbers::pi / 180;
    const double width = TileLength(fill.width), height = TileLength(fill.height);
    const auto [columns, rows] = TilesInCell(fill);
    const double centre_x = box.Width() / 2, centre_y = box.Height() / 2;
    // Moves x by the angle in radians for each unit of y, not by its tangent: 45 degrees give
    // about 0.785.
    const cairo_matrix_t skew{1, 0, std::fmod(Sound(fill.skew), 360) * kDegree, 1, 0, 0};

    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    // Cairo applies the last of these calls to the cell first. It is scaled, moved to its start
    // relative to the centre, skewed, turned, and only then brought to the box. Another order
    // would turn it about a different point.
    cairo_translate(cairo, box.min_x + centre_x, box.min_y + centre_y);
    cairo_rotate(cairo, std::fmod(Sound(fill.rotate), 360) * kDegree);
    cairo_transform(cairo, &skew);
    cairo_translate(cairo, FirstTile(fill.origin_x, width) - centre_x,
                    FirstTile(fill.origin_y, height) - centre_y);
    // From cell pixels to units: two tiles of 100 units in 400 pixels make 0.5 units a pixel.
    cairo_scale(cairo, width * columns / cell.Width(), height * rows / cell.Height());
    cairo_set_source_surface(cairo, cell.surface.get(), 0, 0);
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_REPEAT);
    cairo_paint(cairo);
    cairo_restore(cairo);
}
