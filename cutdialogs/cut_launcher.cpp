#include "cutdialogs/cut_launcher.h"

#include <vector>

#include "cutdialogs/cut_outcome.h"
#include "cutdialogs/cut_settings_dialog.h"
#include "cutdialogs/print_and_cut_dialog.h"
#include "cutdialogs/progress_dialog.h"
#include "cutter/cut_plan.h"
#include "cutter/cutter.h"
#include "document/project/document.h"
#include "platform/system/resources.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"

namespace {

// The panels go while the machine cuts, the mat as well if the user wants. They all come back,
// whatever becomes of the cut.
class HiddenWindows {
public:
    HiddenWindows(WindowRef main_window, bool keep_main_window) : main_window_(main_window) {
        if (main_window == nullptr) return;
        windows_ = GetShownWindows();
        if (keep_main_window) std::erase(windows_, main_window);
        for (const WindowRef window : windows_) ShowWindowRef(window, false);
    }
    ~HiddenWindows() {
        for (const WindowRef window : windows_) ShowWindowRef(window, true);
        if (main_window_ != nullptr) ActivateWindow(main_window_);
    }
    HiddenWindows(const HiddenWindows&) = delete;
    HiddenWindows& operator=(const HiddenWindows&) = delete;

private:
    WindowRef main_window_;
    std::vector<WindowRef> windows_;
};

CutOutcome Cut(const CutRequest& request, const CutPlan& plan, const CutMat& mat) {
    const HiddenWindows hidden(request.owner, request.keep_mat_visible);
    CutJobBlock& job = request.job;
    job.work = [&](CRV_VexoProgress& progress) {
        return job.device->CutPass(plan, mat, &progress);
    };
    CRV_VexoProgressDialog dialog(job);
    const bool cancelled = dialog.Run(LoadString(TextId::CutWithCutter), request.owner) == IDCANCEL;
    return {job.succeeded, cancelled, job.device->errorCode};
}

}  // namespace

CRV_VexoCutPathSetOptions GetCutOptions(const CRV_VexoDocument& document, bool simplify,
                                        double tolerance) {
    const CRV_Bounds material = DocumentGetMaterialPlace(document);
    return {.clipLeft = material.min_x,
            .clipRight = material.max_x,
            .clipTop = material.min_y,
            .clipBottom = material.max_y,
            .tolerance = tolerance,
            .simplify = simplify};
}

void StartCutForCutter(const CutRequest& request, CRV_VexoCutter& cutter) {
    JoinCutJobThread(request.job);
    request.job.device = cutter.CreateDevice();

    const CRV_VexoCutPathSetOptions options =
        GetCutOptions(request.document, request.simplify, request.simplify_tolerance);
    CutPlan plan = [&] {
        const WaitCursor cursor;
        return MakeCutPlan(request.document.current_page, options);
    }();
    CRV_VexoCutSettingsDialog dialog(request.document, cutter, request.job, plan);
    const bool confirmed = dialog.Run(request.owner) == IDOK;
    if (dialog.HasChanged() && request.settings_changed) request.settings_changed();
    if (!confirmed) return;
    CutMat mat = GetCutMat(request.document);
    if (dialog.IsForPrintedSheet() &&
        CRV_VexoPrintAndCutDialog(request.document, cutter, request.job, mat, request.print_sheet)
                .Run(request.owner) != IDOK)
        return;
    ShowCutOutcome(request.owner, Cut(request, plan, mat));
}
