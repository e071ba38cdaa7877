#include "fileio/svg/traced_svg.h"

#include <algorithm>

#include "document/object/object.h"
#include "document/outline/traced_outline.h"
#include "fileio/svg/svg_writer.h"
#include "foundation/number_text.h"
#include "foundation/string_buffer.h"
#include "platform/system/safe_file.h"

namespace {

// The steps of a path, each counted from where the last one ended, with y upwards.
class PathData {
public:
    explicit PathData(int height) : height_(height) {}

    void Add(const TracedCurve& curve) {
        Begin(curve.hole ? 'm' : 'M');
        Put(curve.Start(), curve.hole ? at_ : CRV_Point{0, height_});
        at_ = curve.Start();
        for (const TracedCurve::Piece& piece : curve.pieces) {
            Begin(piece.corner ? 'l' : 'c');
            if (piece.corner) {
                Put(piece.c1, at_);
                at_ = piece.c1;
            } else {
                Put(piece.c0, at_);
                Put(piece.c1, at_);
            }
            Put(piece.end, at_);
            at_ = piece.end;
        }
        text_ += "z ";
    }

    [[nodiscard]] const std::string& Text() const { return text_; }

private:
    // The same step once more needs no letter.
    void Begin(char step) {
        const bool moves = step == 'm' || step == 'M';
        if (moves || step != step_) text_ += step;
        step_ = step;
    }
    void Put(CRV_Point point, CRV_Point from) {
        constexpr int kDecimals = 3;
        text_ += FixedToText(point.x - from.x, kDecimals) + ' ';
        text_ += FixedToText(from.y - point.y, kDecimals) + ' ';
    }

    double height_;
    CRV_Point at_{0, height_};
    char step_ = 0;
    std::string text_;
};

bool WriteTracedSvg(const CRV_TraceBitmap& trace, const std::string& path) {
    const int width = trace.width, height = trace.height;
    PathData data(height);
    for (const TracedCurve& curve : trace.curves) data.Add(curve);
    std::string text =
        "<?xml version=\"1.0\" standalone=\"no\"?>\r\n"
        "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 20010904//EN\"\r\n"
        " \"http://www.w3.org/TR/2001/REC-SVG-20010904/DTD/svg10.dtd\">\r\n"
        "<svg version=\"1.0\" xmlns=\"http://www.w3.org/2000/svg\"\r\n";
    text += FormatText(" width=\"%dpt\" height=\"%dpt\" viewBox=\"0 0 %d %d\"\r\n >\r\n", width,
                       height, width, height);
    text += FormatText(
        "<g transform=\"translate(0,%d) scale(1.000000,-1.000000)\"\r\n"
        "fill=\"#000000\" stroke=\"none\">\r\n",
        height);
    text += "<path d=\"" + data.Text() + "\"/>\r\n</g>\r\n</svg>\r\n";
    return SafeWriteFile(path, text);
}

bool WriteTracedSvg(const CRV_TraceBitmapColor& trace, const std::string& path) {
    const CRV_Point pixels{static_cast<double>(trace.width), static_cast<double>(trace.height)};
    const std::unique_ptr<CRV_VexoObject> layers = GroupFromTrace(trace);
    svgtk::CRV_SvgWriter writer;
    if (!layers || !writer.Open(path, pixels * (1 / InternalUnitsPerInch), InternalUnitsPerInch))
        return false;
    int number = 0;
    for (const CRV_VexoObject* const layer : layers->children) {
        const ObjectColor color = layer->appearance.fill_color;
        writer.BeginGroup(std::to_string(++number));
        writer.BeginPath({.fill = &color, .stroke = &color});
        for (const auto& outline : layer->sub_paths) writer.AddOutline(*outline);
        writer.EndPath();
        writer.EndGroup();
    }
    return writer.Close();
}

}  // namespace

bool TraceToSvgFile(const CRV_Image& image, const std::string& path,
                    const TraceSettings& settings) {
    if (settings.colorMode == TraceMode::Color) {
        CRV_TraceBitmapColor trace;
        return trace.Trace(image, settings) && WriteTracedSvg(trace, path);
    }
    CRV_TraceBitmap trace;
    return trace.Trace(image, settings) && WriteTracedSvg(trace, path);
}
