#pragma once

#include <functional>

#include "cutdialogs/cut_job_thread.h"
#include "cutter/cut_path_set.h"
#include "toolkit/windows/window_ref.h"

class CRV_VexoCutter;
class CRV_VexoDocument;

// What a cut needs of the program around it.
struct CutRequest {
    CRV_VexoDocument& document;
    CutJobBlock& job;
    WindowRef owner = nullptr;  // the main window
    bool simplify = false;
    double simplify_tolerance = 0.2;  // 1/96 inch
    bool keep_mat_visible = true;     // while the machine cuts; panels are hidden anyway
    std::function<void()> settings_changed = {};  // the user has confirmed other cutter settings
    // Prints the page with its registration marks, from a dialog of this window.
    std::function<void(WindowRef)> print_sheet = {};
};

// How the objects of a page are prepared for the cut and for its preview on the mat: what hangs
// over the material is left out.
[[nodiscard]] CRV_VexoCutPathSetOptions GetCutOptions(const CRV_VexoDocument& document,
                                                      bool simplify, double tolerance);

// Lets the user cut the current page with this cutter: its settings, the cut itself, and what
// became of it.
void StartCutForCutter(const CutRequest& request, CRV_VexoCutter& cutter);
