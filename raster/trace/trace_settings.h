#pragma once

enum class TraceMode { Monochrome = 0, Color = 1 };

// How a picture is turned into outlines.
struct TraceSettings {
    TraceMode colorMode = TraceMode::Monochrome;
    double threshold = 0.5;     // 0 to 1: from which brightness on a pixel is white
    double alphaMax = 1.0;      // how round corners may become
    int turdSize = 2;           // specks of at most so many pixels are left out
    bool optiCurve = true;      // joins curves where they differ by no more than the tolerance
    double optTolerance = 0.2;  // pixels
    bool blackout = false;      // without holes
    int maxColors = 5;
    bool addImageLayer = false;  // the picture comes along, to be printed

    // False, and nothing changed, for what isn't 0 to 100.
    bool SetOptimizePercent(int percent);

    friend bool operator==(const TraceSettings&, const TraceSettings&) = default;
};
