#pragma once

#include <optional>

#include "document/outline/sub_path_output.h"

class CRV_VexoCutter;
class CRV_VexoDocument;

// What print-and-cut has found out about how the printed page lies in the machine.
struct RegMarkCorrection {
    double factorX = 1, factorY = 1;
    double offsetX = 0, offsetY = 0;  // inches
    double rotation = 0;              // degrees
    double centerX = 0, centerY = 0;  // inches
};

// The marks that were printed around a page, for the machines that find them by themselves.
struct PrintedMarks {
    CRV_Bounds corners;  // inches on the page
    double size = 20;    // mm, as the width of their lines
    double thickness = 0.38;
};

// Where the marks of a printed page are found, in steps on the page.
struct FoundMarks {
    CRV_Point topLeft, topRight, bottomLeft, bottomRight;
};

// The mat of one job. Its sizes are those of the lying mat, and it goes into the machine in one
// way, whether the page stands upright on it or not.
struct CutMat {
    bool upright = true;
    double width = 12, height = 12;  // inches
    // Of a printed page, whose outlines are cut where they lie: how it was found, or what the
    // machine has to find or has found.
    std::optional<RegMarkCorrection> alignment = {};
    std::optional<PrintedMarks> marks = {};

    [[nodiscard]] bool IsPrinted() const { return alignment || marks; }
};
[[nodiscard]] CutMat GetCutMat(const CRV_VexoDocument& document);

// A corner of the page as the user sees it.
struct MatCorner {
    bool right = false;
    bool bottom = false;
};

// Tells the machine where the places of one job are. Both must outlive it.
class CutMatMapping : public PathOutputDevice {
public:
    CutMatMapping(const CRV_VexoCutter& cutter, const CutMat& mat) : cutter_(cutter), mat_(mat) {}

    [[nodiscard]] int GetPasses() const override;
    [[nodiscard]] CRV_Point MapPoint(CRV_Point place) const override;

private:
    const CRV_VexoCutter& cutter_;
    const CutMat& mat_;
};
