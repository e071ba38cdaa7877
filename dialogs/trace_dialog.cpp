/*
 * Runs the dialog that turns a bitmap into outlines: a picture is loaded and turned upright, the
 * fields are read into the caller's settings, and the traced result goes to the preview, to an SVG
 * file or to the caller. UseImage has to succeed before anything can be traced, since it sets the
 * pixels, the source and the matrix that leads from pixels back to the mat. Preview, saving and OK
 * each read the fields and trace afresh, so what is delivered follows the fields and not the last
 * preview.
 */
#include "dialogs/trace_dialog.h"

#include <algorithm>
#include <cmath>

#include "dialogs/choose_image.h"
#include "document/object/group.h"
#include "document/outline/traced_outline.h"
#include "document/page/layer.h"
#include "fileio/svg/traced_svg.h"
#include "foundation/paths.h"
#include "foundation/string_buffer.h"
#include "geometry/object_tree.h"
#include "objects/pictures/print_and_cut.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kBrowse = 1143, kName = 1144, kThumbnail = 1145;
constexpr int kMode = 1260, kFirstLabel = 1261, kFirst = 1146, kSoften = 1147, kDetail = 1148;
constexpr int kOptimize = 1149, kTolerance = 1150;
constexpr int kBreakApart = 1169, kBlackout = 1173, kWithPicture = 1171, kNodeCount = 1256;
constexpr int kPreview = 1153, kShowNodes = 1431, kShowSource = 1432;
constexpr int kRestore = 1155, kUpdate = 1151, kSave = 1152;

constexpr int kPercent = 100;
constexpr int kFewestColors = 2, kMostColors = 255;
constexpr double kRoundest = 1.333;  // the roundness at which no corner is left

// The half added before the cast rounds instead of cutting off: 0.456 gives 46.1 and so 46. Shares
// below 0 or above 1 end at 0 and 100.
int ToPercent(double share) {
    return static_cast<int>(std::clamp(share * kPercent + 0.5, 0.0, double{kPercent}));
}

// As the Layers panel shows it; a picture that is cut around has the name of its group.
const std::string& NameOf(const CRV_VexoObject& picture) {
    const CRV_VexoObject* const group = picture.parent;
    // A picture that merely lies in some other group keeps its own name.
    const bool is_cut_around = group && GetPrintAndCutPicture(*group) == &picture;
    const CRV_VexoObject& named = is_cut_around ? *group : picture;
    return named.layer ? named.layer->name : named.name;
}

}  // namespace

CRV_VexoAutotraceDialog::CRV_VexoAutotraceDialog(TraceSettings& settings,
                                                 const CRV_VexoObjectImage* selected)
    : CRV_OkCancelDialog(kTemplate),
      settings_(settings),
      settings_at_start_(settings),
      selected_(selected) {}

CRV_VexoAutotraceDialog::~CRV_VexoAutotraceDialog() = default;

bool CRV_VexoAutotraceDialog::OnInitDialog() {
    BindFields();
    name_.SetText("Click Browse... to choose an image file");
    // IsColor takes the second item for colour, and the mode's value serves as the index, so the
    // order of the items is fixed. The mode has to be selected before ShowSettings, which asks
    // IsColor what the first number means.
    mode_.ClearItems();
    mode_.AddItem("Monochrome");
    mode_.AddItem("Color");
    mode_.SelectItem(static_cast<int>(settings_.colorMode));
    blackout_.SetChecked(settings_.blackout);
    with_picture_.SetChecked(settings_.addImageLayer);
    ShowSettings(settings_);
    // Comes after ShowSettings, which may have enabled the tolerance. UseImage enables the
    // controls again once there is a picture.
    EnableTraceControls(false);
    if (!selected_ || !UseImage(*selected_, "(selection)")) return true;
    UpdatePreview();
    // With a picture there, Enter traces it instead of asking for another one. A letter that comes
    // late doesn't choose another mode.
    first_.TakeFocus();
    first_.SelectAll();
    // As with WM_INITDIALOG, false says that the focus has already been set.
    return false;
}

void CRV_VexoAutotraceDialog::BindFields() {
    const Action show = [this] { preview_.SetView(GetView()); };
    const Action update = [this] { UpdatePreview(); };
    AddTip(Bind(kBrowse, [this] { ChooseImage(); }), TextId::TraceChooseImage);
    Bind(name_, kName);
    thumbnail_.SetBackground(RGB(0xFF, 0xFF, 0xFF));
    Bind(thumbnail_, kThumbnail);
    Bind(mode_, kMode, [this] {
        // The field must get the new mode's number before the trace reads it, or a contrast would
        // be taken for a number of colours. Both numbers are kept in the settings, so each mode
        // finds its own again.
        ShowFirstNumber(settings_);
        UpdatePreview();
    });
    AddTip(mode_, TextId::TraceModeHint);
    Bind(first_label_, kFirstLabel);
    BindNumber(first_, kFirst, TextId::TraceContrastHint);
    BindNumber(soften_, kSoften, TextId::TraceSoftnessHint);
    BindNumber(detail_, kDetail, TextId::TraceDetailHint);
    BindNumber(tolerance_, kTolerance, TextId::HigherValuesFewerNodes);
    Bind(optimize_, kOptimize, [this] { tolerance_.Enable(optimize_.IsChecked()); });
    AddTip(optimize_, TextId::TraceOptimizeHint);
    Bind(break_apart_, kBreakApart);
    AddTip(break_apart_, TextId::TraceSeparateHint);
    Bind(blackout_, kBlackout, update);
    Bind(with_picture_, kWithPicture, update);
    AddTip(with_picture_, TextId::TraceSourceHint);
    Bind(node_count_, kNodeCount);
    Bind(preview_, kPreview);
    Bind(show_nodes_, kShowNodes, show);
    AddTip(show_nodes_, TextId::TraceNodesHint);
    Bind(show_source_, kShowSource, show);
    AddTip(show_source_, TextId::TracePreviewHint);
    Bind(restore_, kRestore, [this] { ShowSettings(settings_at_start_); });
    Bind(update_, kUpdate, update);
    Bind(save_, kSave, [this] { SaveAsSvg(); });
    Bind(ok_, IDOK);
    Bind(cancel_, IDCANCEL);

    Anchor(preview_, Follow::Width | Follow::Height);
    for (CRV_Control* const control : std::initializer_list<CRV_Control*>{
             &show_nodes_, &show_source_, &restore_, &update_, &save_})
        Anchor(*control, Follow::Bottom);
    Anchor(ok_, Follow::Right | Follow::Bottom);
    Anchor(cancel_, Follow::Right | Follow::Bottom);
}

void CRV_VexoAutotraceDialog::BindNumber(CRV_ControlEditBox& box, int item, int tip) {
    // A wrong number is passed over silently here, so that the user isn't interrupted while still
    // filling in the fields; ReadSettings tells of it when a trace is wanted.
    Bind(box, item, [this] { (void)ReadNumbers(false); });
    box.SetKind(EditKind::Integer);
    box.SetSpinRange(0, kPercent, 1);
    AddTip(box, tip);
}

// Turns the settings back into what ReadNumbers reads. An alphaMax of 1 shows as 75, since 1 /
// 1.333 is about 0.7502, and a turdSize of 2 shows as a detail of 98.
void CRV_VexoAutotraceDialog::ShowSettings(const TraceSettings& settings) {
    ShowFirstNumber(settings);
    soften_.SetTextInt(ToPercent(settings.alphaMax / kRoundest));
    detail_.SetTextInt(kPercent - settings.turdSize);
    tolerance_.SetTextInt(ToPercent(settings.optTolerance));
    optimize_.SetChecked(settings.optiCurve);
    // Restore can be pressed while no picture is there. The optimize box is disabled then, and the
    // tolerance must stay so too.
    tolerance_.Enable(optimize_.IsEnabled() && settings.optiCurve);
}

// One box serves for two meanings, so label, range and value have to change together.
void CRV_VexoAutotraceDialog::ShowFirstNumber(const TraceSettings& settings) {
    first_label_.SetTextFromResource(IsColor() ? TextId::MaxColorsLabel : TextId::ContrastLabel);
    if (IsColor()) {
        first_.SetSpinRange(kFewestColors, kMostColors, 1);
        first_.SetTextInt(settings.maxColors);
    } else {
        first_.SetSpinRange(0, kPercent, 1);
        first_.SetTextInt(ToPercent(settings.threshold));
    }
}

void CRV_VexoAutotraceDialog::EnableTraceControls(bool enable) {
    for (CRV_Control* const control : std::initializer_list<CRV_Control*>{
             &update_, &save_, &mode_, &first_, &soften_, &detail_, &optimize_, &break_apart_,
             &with_picture_, &blackout_, &ok_})
        control->Enable(enable);
    // Set apart from the others because it also depends on the optimize box.
    tolerance_.Enable(enable && optimize_.IsChecked());
}

// ---- the picture

void CRV_VexoAutotraceDialog::ChooseImage() {
    const std::string path = ChooseImageFile(GetHandle());
    if (path.empty()) return;
    const WaitCursor wait;
    // Loaded into an object of its own, because source_ may still point into from_file_; if the
    // new file can't be used, the former picture must not have been freed.
    auto image = std::make_unique<CRV_VexoObjectImage>();
    if (!image->LoadFromFile(path) || !UseImage(*image, PathGetFileName(path))) {
        ErrorBoxFromResources(GetHandle(), TextId::InvalidImage, ImageFailureText(path));
        EnableTraceControls(false);
        return;
    }
    // UseImage has already pointed source_ at the new object. Moving the pointer leaves the object
    // where it is, and the former picture is freed only now that nothing here refers to it.
    from_file_ = std::move(image);
    // Has to follow UseImage, which clears the name.
    file_name_ = PathGetFileName(path);
    UpdatePreview();
}

bool CRV_VexoAutotraceDialog::UseImage(const CRV_VexoObjectImage& image, const std::string& name) {
    // Source, name and controls are touched only after the pixels have been loaded.
    if (!image.LoadSourceImage(picture_)) return false;
    picture_.turn = ImageTurnNearest(image.GetImageMatrix());
    // Turn, width and height are needed as they are before TurnUpright. The inverse takes upright
    // pixels back to the stored ones, and the image's own matrix then takes those to the mat, so
    // the rest of a crooked turn is kept in to_mat_.
    to_mat_ = MatrixInverse(ImageTurnMatrix(picture_.turn, picture_.width, picture_.height));
    MatrixConcat(to_mat_, image.GetImageMatrix());
    picture_.TurnUpright();
    source_ = &image;
    file_name_.clear();
    thumbnail_.SetImage(picture_);
    preview_.SetSourceImage(picture_);
    name_.SetText(FormatText("%s (%d x %d)", name.c_str(), picture_.width, picture_.height));
    EnableTraceControls(true);
    return true;
}

// ---- settings

bool CRV_VexoAutotraceDialog::ReadNumber(CRV_ControlEditBox& box, int least, int most, int error_id,
                                         bool tell, int& value) {
    // The value is written even when it is out of range, so callers may use it only after true.
    value = box.GetIntValue();
    if (value >= least && value <= most) return true;
    if (!tell) return false;
    ErrorBoxFromResources(GetHandle(), TextId::InvalidInput, error_id);
    box.TakeFocus();
    return false;
}

// Stores each number as soon as it has passed its check. Every early return therefore leaves the
// later settings at their former values.
bool CRV_VexoAutotraceDialog::ReadNumbers(bool tell) {
    int value = 0;
    if (IsColor()) {
        if (!ReadNumber(first_, kFewestColors, kMostColors, TextId::MaxColorsRange, tell, value))
            return false;
        settings_.maxColors = value;
    } else {
        if (!ReadNumber(first_, 0, kPercent, TextId::ContrastRange, tell, value)) return false;
        settings_.threshold = static_cast<double>(value) / kPercent;
    }
    if (!ReadNumber(soften_, 0, kPercent, TextId::SoftnessRange, tell, value)) return false;
    // A softness of 50 gives 0.5 * 1.333 = 0.6665.
    settings_.alphaMax = static_cast<double>(value) / kPercent * kRoundest;
    if (!ReadNumber(detail_, 0, kPercent, TextId::DetailRange, tell, value)) return false;
    // Runs the other way round: a detail of 100 gives 0, and one of 98 gives 2.
    settings_.turdSize = kPercent - value;
    // A switched-off tolerance is neither checked nor stored, so a wrong number in its disabled
    // field can't hold up the trace.
    if (!optimize_.IsChecked()) return true;
    return ReadNumber(tolerance_, 0, kPercent, TextId::OptimizeRange, tell, value) &&
           settings_.SetOptimizePercent(value);
}

bool CRV_VexoAutotraceDialog::ReadSettings() {
    settings_.colorMode = IsColor() ? TraceMode::Color : TraceMode::Monochrome;
    if (!ReadNumbers(true)) return false;
    // These switches are stored only after all numbers have passed.
    settings_.optiCurve = optimize_.IsChecked();
    settings_.blackout = blackout_.IsChecked();
    settings_.addImageLayer = with_picture_.IsChecked();
    return true;
}

// ---- outlines

bool CRV_VexoAutotraceDialog::Trace(std::unique_ptr<CRV_VexoObject>& outlines) const {
    // Works on the stored settings and not on the fields, so ReadSettings has to come first. On
    // failure the outlines stay as the caller passed them, which is null for both callers.
    const WaitCursor wait;
    if (settings_.colorMode == TraceMode::Color) {
        CRV_TraceBitmapColor trace;
        if (!trace.Trace(picture_, settings_)) return false;
        // Around what is printed one line is cut, not one for each colour: the lightest layer goes
        // around all others.
        if (settings_.addImageLayer && !trace.layers.empty())
            trace.layers.erase(trace.layers.begin(), trace.layers.end() - 1);
        outlines = GroupFromTrace(trace);
    } else {
        CRV_TraceBitmap trace;
        if (!trace.Trace(picture_, settings_)) return false;
        outlines = ShapeFromTrace(trace.curves);
    }
    // The outlines are still in pixels, so the scale to the mat goes along. A trace may succeed
    // without finding any outline, hence the tests for null.
    if (outlines && settings_.addImageLayer) RemoveSpecks(*outlines, MatrixEnlargement(to_mat_));
    if (outlines && settings_.blackout) outlines->RemoveHoles();
    return true;
}

void CRV_VexoAutotraceDialog::UpdatePreview() {
    std::unique_ptr<CRV_VexoObject> outlines;
    // With a wrong number the former preview stays as it was.
    if (!source_ || !ReadSettings()) return;
    // Goes on after a failure with null outlines, which empties the preview and sets the node
    // count to 0.
    if (!Trace(outlines)) ErrorBoxFromResources(GetHandle(), TextId::Error, TextId::TraceFailed);
    const CRV_VexoControlAutotracePreview::View view = GetView();
    if (outlines && !view.filled) {
        // The lowest byte is red, as in a Windows COLORREF.
        constexpr ObjectColor kRed = 0x0000FF;
        outlines->SetStrokeType(StrokeType::Color);
        outlines->SetStrokeColor(kRed);
    }
    // Counted before the next line gives the outlines away.
    node_count_.SetTextInt(outlines ? outlines->CountAnchorNodes() : 0);
    preview_.SetResult(std::move(outlines), view);
}

CRV_VexoControlAutotracePreview::View CRV_VexoAutotraceDialog::GetView() const {
    // Filled areas are shown only for a colour trace without its picture. With the picture just
    // one layer is left as the cut line, and that is better seen as a stroke.
    return {IsColor() && !with_picture_.IsChecked(), show_nodes_.IsChecked(),
            show_source_.IsChecked()};
}

std::unique_ptr<CRV_VexoObject> CRV_VexoAutotraceDialog::MakeOutlines() {
    std::unique_ptr<CRV_VexoObject> outlines;
    // The outlines can be null in two cases, and the answer tells which message fits: a failed
    // trace, or one that found nothing.
    const bool is_traced = Trace(outlines);
    if (outlines) {
        outlines->ApplyMatrix(to_mat_, true);
    } else {
        ErrorBoxFromResources(GetHandle(), TextId::Error,
                              is_traced ? TextId::NoOutlines : TextId::TraceFailed);
    }
    return outlines;
}

bool CRV_VexoAutotraceDialog::Accept() {
    if (!source_ || !ReadSettings()) return false;
    std::unique_ptr<CRV_VexoObject> outlines = MakeOutlines();
    if (!outlines) return false;
    // Colour traces keep the stroke and fill that came with their layers.
    if (!IsColor()) {
        outlines->SetStrokeType(StrokeType::Color);
        outlines->SetFillType(FillType::Color);
    }
    // The old tree is freed by the assignment, after the new group has been built from it. Name
    // and library are set afterwards because they belong on the object that remains.
    if (break_apart_.IsChecked()) outlines = ObjectTreeToGroup({outlines.get()});
    outlines->name = NameOf(*source_);
    outlines->library = file_name_;
    if (settings_.addImageLayer) {
        outlines->SetCutDrawType(CutDrawType::PrintCutCut);
        // The picture is cloned since source_ may be the selected one, which the dialog doesn't
        // own. The cut type is set first, while the variable still means the outlines alone and
        // not the group.
        outlines = MakePrintAndCutGroup(CloneInPlace(*source_), std::move(outlines));
    }
    result_ = std::move(outlines);
    return true;
}

void CRV_VexoAutotraceDialog::SaveAsSvg() {
    // Wrong numbers are told before the user is asked for a file name.
    if (!source_ || !ReadSettings()) return;
    CRV_FileFilterList filters;
    FileFilterListAddPattern(filters, "*.svg");
    FileFilterListAddAllFiles(filters);
    FileDialogRequest request;
    request.default_extension = "svg";
    request.filters = &filters;
    request.initial_name =
        file_name_.empty() ? "trace.svg" : PathGetFileName(file_name_, true) + ".svg";
    FileDialogResult chosen;
    if (!ShowFileDialog(GetHandle(), request, FileDialogKind::Save, chosen)) return;
    // Traced only once a file has been chosen, so a cancelled file dialog costs no trace.
    const std::unique_ptr<CRV_VexoObject> outlines = MakeOutlines();
    CRV_Bounds place;
    if (!outlines || !source_->GetPathBounds(place)) return;
    // Moves the picture's corner to the origin, as the page is just as large as the picture. If it
    // lies from x = 3 to 8, the page is 5 wide and a point at 4 goes to 1.
    outlines->Translate(-place.min_x, -place.min_y);
    if (!WriteTracedSvg(*outlines, {place.Width(), place.Height()}, chosen.path))
        ErrorBoxFromResources(GetHandle(), TextId::Export, TextId::FileNotWritten,
                              chosen.path.c_str());
}
