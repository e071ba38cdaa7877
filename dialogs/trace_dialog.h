#pragma once

#include <memory>
#include <string>

#include "dialogs/trace_preview.h"
#include "objects/pictures/image_object.h"
#include "raster/trace/trace_settings.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/drawing/control_image.h"
#include "toolkit/windows/ok_cancel_dialog.h"

// Turns a picture into outlines: one from a file, or the one that is selected on the mat. The
// settings are changed in place, also when the dialog is cancelled.
class CRV_VexoAutotraceDialog : public CRV_OkCancelDialog {
public:
    static constexpr int kTemplate = 378;
    // Null without a selected picture.
    CRV_VexoAutotraceDialog(TraceSettings& settings, const CRV_VexoObjectImage* selected);
    ~CRV_VexoAutotraceDialog() override;

    // The outlines, with their picture if that was wanted. Those of a selected picture lie on it.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> TakeResult() { return std::move(result_); }
    [[nodiscard]] bool IsFromSelection() const { return source_ && source_ == selected_; }

protected:
    bool OnInitDialog() override;
    bool Accept() override;

private:
    void BindFields();
    void BindNumber(CRV_ControlEditBox& box, int item, int tip);
    void ShowSettings(const TraceSettings& settings);
    // The contrast of black and white, or the number of colours.
    void ShowFirstNumber(const TraceSettings& settings);
    void EnableTraceControls(bool enable);

    void ChooseImage();
    // False, and nothing changed, for a picture that can't be read.
    [[nodiscard]] bool UseImage(const CRV_VexoObjectImage& image, const std::string& name);

    [[nodiscard]] bool IsColor() const { return mode_.GetSelectedItem() == 1; }
    // Tells of the first wrong number and answers false; what stands before it counts.
    [[nodiscard]] bool ReadSettings();
    // The same for the numbers alone, which count as soon as their field is left.
    [[nodiscard]] bool ReadNumbers(bool tell);
    [[nodiscard]] bool ReadNumber(CRV_ControlEditBox& box, int least, int most, int error_id,
                                  bool tell, int& value);
    // In the picture's pixels; null when there is nothing to be seen. False when it fails.
    [[nodiscard]] bool Trace(std::unique_ptr<CRV_VexoObject>& outlines) const;
    void UpdatePreview();
    [[nodiscard]] CRV_VexoControlAutotracePreview::View GetView() const;
    // Where the picture lies on the mat. Null, and the user is told, when there are none.
    [[nodiscard]] std::unique_ptr<CRV_VexoObject> MakeOutlines();
    void SaveAsSvg();

    TraceSettings& settings_;
    const TraceSettings settings_at_start_;
    const CRV_VexoObjectImage* const selected_;
    std::unique_ptr<CRV_VexoObjectImage> from_file_;
    const CRV_VexoObjectImage* source_ = nullptr;
    std::string file_name_;  // empty for the selected picture
    CRV_Image picture_;      // as it stands on the mat, but for crooked turns
    CRV_Matrix3 to_mat_;     // from its pixels
    std::unique_ptr<CRV_VexoObject> result_;

    CRV_ControlStaticText name_, first_label_, node_count_;
    CRV_ControlImage thumbnail_;
    CRV_ControlDropList mode_;
    CRV_ControlEditBox first_, soften_, detail_, tolerance_;
    CRV_ControlCheckBox optimize_, break_apart_, blackout_, with_picture_, show_nodes_,
        show_source_;
    CRV_VexoControlAutotracePreview preview_;
    CRV_ControlButton restore_, update_, save_, ok_, cancel_;
};
