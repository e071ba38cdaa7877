/*
 * Writes traced outlines as SVG in one of two forms. A shape without children becomes a single
 * black path in whole points, with compact relative steps that PathData collects as text before
 * the file is written in one go. An object with children becomes one numbered group for each
 * child, streamed through the SVG writer in internal units and in the child's own colour.
 */
#include "fileio/svg/traced_svg.h"

#include <algorithm>
#include <cmath>

#include "document/object/object.h"
#include "fileio/svg/svg_writer.h"
#include "foundation/number_text.h"
#include "foundation/string_buffer.h"
#include "platform/system/safe_file.h"

namespace {

constexpr double kPointsPerInch = 72;

// The steps of a path in points, each counted from where the last one ended, with y upwards.
class PathData {
public:
    // The division is done in doubles: a page of 36 points puts the corner half an inch down.
    explicit PathData(int height) : corner_{0, height / kPointsPerInch * InternalUnitsPerInch} {}

    void Add(const CRV_VexoSubPath& outline) {
        const bool is_hole = outline.kind == SubPathKind::Interior;
        SubPathWalk(
            outline,
            [&](const CRV_VexoPathNode& node) {
                // An outline that is no hole starts with an absolute "M", so its offset is taken
                // from the page corner. A hole starts with "m", relative to the place where the
                // outline before it ended, and therefore depends on the order of the calls.
                if (!is_hole) at_ = corner_;
                Begin(is_hole ? 'm' : 'M');
                GoTo(node);
            },
            [&](const CRV_VexoPathNode& node) {
                Begin('l');
                GoTo(node);
            },
            [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2,
                const CRV_VexoPathNode& node) {
                Begin('c');
                Put(c1);
                Put(c2);
                GoTo(node);
            });
        text_ += "z ";
    }

    [[nodiscard]] const std::string& Text() const { return text_; }

private:
    // The same step once more needs no letter.
    void Begin(char step) {
        // Moves get their letter each time, because SVG reads further pairs of numbers after a
        // move as lines.
        const bool moves = step == 'm' || step == 'M';
        if (moves || step != step_) text_ += step;
        step_ = step;
    }
    void Put(const CRV_VexoPathNode& node) {
        constexpr int kDecimals = 3;
        // Both handles and the end of a curve are measured from the same at_, as a relative "c"
        // requires; only GoTo moves it on. A node half an inch right of at_ and one inch above it
        // gives 36 and 72, the minus turning y upwards.
        const CRV_Point way = (node.Position() - at_) * (kPointsPerInch / InternalUnitsPerInch);
        text_ += FixedToText(way.x, kDecimals) + ' ' + FixedToText(-way.y, kDecimals) + ' ';
    }
    void GoTo(const CRV_VexoPathNode& node) {
        Put(node);
        at_ = node.Position();
    }

    const CRV_Point corner_;  // at the bottom left, in internal units as all places here
    CRV_Point at_ = corner_;
    char step_ = 0;
    std::string text_;
};

bool WriteShape(const CRV_VexoObject& shape, CRV_Point inches, const std::string& path) {
    const auto points = [](double length) {
        // Rounds up so that the page is not smaller than the picture: 1.01 inches are 72.72 points
        // and become 73. An empty size still gives one point.
        return std::max(1, static_cast<int>(std::ceil(length * kPointsPerInch)));
    };
    const int width = points(inches.x), height = points(inches.y);
    PathData data(height);
    // Add reads the kind of each outline to choose between "M" and "m", so the outlines are
    // classified first.
    ClassifySubPaths(shape.sub_paths);
    for (const auto& outline : shape.sub_paths) data.Add(*outline);
    std::string text =
        "<?xml version=\"1.0\" standalone=\"no\"?>\r\n"
        "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 20010904//EN\"\r\n"
        " \"http://www.w3.org/TR/2001/REC-SVG-20010904/DTD/svg10.dtd\">\r\n"
        "<svg version=\"1.0\" xmlns=\"http://www.w3.org/2000/svg\"\r\n";
    text += FormatText(" width=\"%dpt\" height=\"%dpt\" viewBox=\"0 0 %d %d\"\r\n >\r\n", width,
                       height, width, height);
    // Turns the upward y of the path data back into SVG's downward one: y = 0 lands on the page's
    // lower edge, y = height on the upper one.
    text += FormatText(
        "<g transform=\"translate(0,%d) scale(1.000000,-1.000000)\"\r\n"
        "fill=\"#000000\" stroke=\"none\">\r\n",
        height);
    text += "<path d=\"" + data.Text() + "\"/>\r\n</g>\r\n</svg>\r\n";
    return SafeWriteFile(path, text);
}

bool WriteLayers(const CRV_VexoObject& layers, CRV_Point inches, const std::string& path) {
    svgtk::CRV_SvgWriter writer;
    // With these units the writer's scale is 1, and coordinates go out unchanged.
    if (!writer.Open(path, inches, InternalUnitsPerInch)) return false;
    int number = 0;
    for (const CRV_VexoObject* const layer : layers.children) {
        // The style holds only pointers, so this copy has to live until BeginPath has read it.
        const ObjectColor color = layer->appearance.fill_color;
        writer.BeginGroup(std::to_string(++number));
        // The stroke has SVG's default width of one unit and so reaches half a unit beyond the
        // fill.
        writer.BeginPath({.fill = &color, .stroke = &color});
        for (const auto& outline : layer->sub_paths) writer.AddOutline(*outline);
        writer.EndPath();
        writer.EndGroup();
    }
    return writer.Close();
}

}  // namespace

bool WriteTracedSvg(const CRV_VexoObject& outlines, CRV_Point inches, const std::string& path) {
    return outlines.children.empty() ? WriteShape(outlines, inches, path)
                                     : WriteLayers(outlines, inches, path);
}
