#pragma once

#include "dialogs/pen_colors.h"
#include "document/style/pen_library.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Chooses the pen for an outline. The user also makes and changes pen sets here; they are written
// at once, whatever becomes of the choice.
class CRV_VexoPenColorDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 419;
    // Begins with that pen, or with none for null.
    CRV_VexoPenColorDialog(CRV_VexoPenLibrary& library, const CRV_VexoStrokePen* pen);

    // One of the library's, after OK.
    [[nodiscard]] const CRV_VexoStrokePen* GetPen() const { return pen_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;
    void OnWheel(int delta, bool across) override;

private:
    // Shows the sets, and the pens of that one.
    void ShowSets(CRV_VexoPenSet* set);
    void ShowPens();
    // False, and the user knows, when the set's file can't be written.
    bool Save(CRV_VexoPenSet& set);

    void AddSet();
    void RenameSet();
    void RemoveSet();
    void AddPen();
    void EditPen();
    void RemovePen();

    CRV_VexoPenLibrary& library_;
    CRV_VexoPenSet* set_ = nullptr;
    const CRV_VexoStrokePen* pen_;
    CRV_ControlDropList sets_;
    CRV_VexoControlPenColors pens_;
    CRV_ControlScrollBar scroll_bar_;
};
