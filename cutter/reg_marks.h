#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cutter/cut_mat.h"
#include "foundation/point.h"

struct CRV_DrawSurface;
class CRV_VexoCutter;
class CRV_VexoPage;

// What the user has chosen for the marks that are printed around a page. A machine that finds them
// by itself wants them of its own size.
struct RegMarkSettings {
    double margin = 0.25;                      // inches between the artwork and the marks
    double size = 20, thickness = 0.25;        // mm
    CRV_Bounds edges{.625, .625, .625, .625};  // inches from the material's edges, for a Silhouette
    bool show = false;                         // they are printed with the page
};
[[nodiscard]] const RegMarkSettings& GetRegMarkSettings();
// A size that no machine can use is left as it was.
void SetRegMarkSettings(const RegMarkSettings& settings);
void ShowRegMarks(bool show);

// The marks around a page by which a printed sheet is found again in the machine. Places are inches
// on the mat, as it lies.
class CRV_VexoRegMarks {
public:
    // They stand around all that is on the page, so that those of a printed sheet stay where they
    // are when something is hidden. There are none for a machine that can't find them, and on an
    // empty page.
    CRV_VexoRegMarks(const CRV_VexoCutter& cutter, const CRV_VexoDocument& document,
                     const CRV_VexoPage& page);

    struct Mark {
        CRV_Point place;  // that is to be found
        std::string label;
        std::vector<std::vector<CRV_Point>> lines;
        std::vector<CRV_Point> filled;
    };

    [[nodiscard]] const std::vector<Mark>& GetMarks() const { return marks_; }
    // The same marks for the machines that search them.
    [[nodiscard]] const PrintedMarks& GetPrintedMarks() const { return printed_; }
    [[nodiscard]] bool AreInside(const CRV_Bounds& area) const;
    // The unit of the surface is 1/96 inch.
    void Draw(const CRV_DrawSurface& surface) const;

    // How the page lies, and how much larger it was printed, from where its marks were found.
    // Nothing when no sheet can lie so.
    [[nodiscard]] std::optional<RegMarkCorrection> ComputeAlignment(const CRV_VexoCutter& cutter,
                                                                    const FoundMarks& found) const;
    // From the places of the labelled marks, in their order.
    [[nodiscard]] static FoundMarks FromLabelled(const std::vector<CRV_Point>& places,
                                                 bool upright);

private:
    PrintedMarks printed_;
    std::vector<Mark> marks_;
    std::vector<CRV_Point> arrow_;  // towards the machine
};
