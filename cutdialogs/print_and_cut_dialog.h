#pragma once

#include <functional>
#include <vector>

#include "cutdialogs/controller_dialog.h"
#include "cutter/reg_marks.h"

// Print and cut: the page is printed with its marks, the sheet is laid into the machine, and its
// marks are found there. Ends with OK when the sheet can be cut, and the mat tells how it lies.
class CRV_VexoPrintAndCutDialog : public CRV_VexoControllerDialogBase {
public:
    CRV_VexoPrintAndCutDialog(const CRV_VexoDocument& document, const CRV_VexoCutter& cutter,
                              CutJobBlock& job, CutMat& mat, std::function<void(WindowRef)> print);

protected:
    bool OnInitDialog() override;
    void GoOn() override;
    void OnPlace() override;
    void StartAgain() override;

private:
    enum class Step { Sheet, Marks, Cut };

    void FindMarks();
    // Leads the head to where the next labelled mark should be.
    void GoToMark();
    void Search();
    // Marks that stand closer together than those of the page, or further apart, may be those of
    // another one, or of the page as it was: the user knows.
    [[nodiscard]] bool IsOfThisPage(const RegMarkCorrection& sheet);
    void ShowFound();
    // Where a mark is found that has not moved since it was drawn, in steps of the machine.
    [[nodiscard]] CRV_Point GetExpected(CRV_Point place) const;

    const CRV_VexoCutter& cutter_;
    const CRV_VexoRegMarks marks_;
    CutMat& mat_;
    std::function<void(WindowRef)> print_;
    Step step_ = Step::Sheet;
    std::vector<CRV_Point> found_;  // in the order of the labels
};
