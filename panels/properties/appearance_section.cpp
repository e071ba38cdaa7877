#include "panels/properties/appearance_section.h"

#include "dialogs/line_style_dialog.h"
#include "dialogs/pen_color_dialog.h"
#include "document/object/object.h"
#include "document/page/page.h"
#include "document/page/selection_style.h"
#include "document/page/selection_text.h"
#include "objects/pictures/side_picture_store.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "workspace/commands/filling_commands.h"

namespace {

constexpr int kTemplate = 252;
constexpr int kFill = 3521, kFillButton = 3522, kStroke = 3523, kStrokeButton = 3524;
constexpr int kLineStyle = 3525, kCutType = 3526, kStyle = 3527;
constexpr int kCorners = 3528, kShadowSize = 3529, kWeld = 3530;
constexpr int kUnits[] = {3531};

constexpr double kLargestShadow = 10;  // inches

constexpr Choice kFills[] = {
    {"None", FillType::None}, {"Color", FillType::Color}, {"Pattern", FillType::Pattern}};
constexpr Choice kStrokes[] = {
    {"None", StrokeType::None}, {"Color", StrokeType::Color}, {"Pen", StrokeType::Pen}};
// A project doesn't keep scored lines: they come back as dashed cuts.
constexpr Choice kCutTypes[] = {{"Cut", CutDrawType::Cut},
                                {"Draw", CutDrawType::Draw},
                                {"Score", CutDrawType::Score, false},
                                {"Print and Cut: Outline", CutDrawType::PrintCutCut},
                                {"Print and Cut: Print", CutDrawType::PrintCutPrint}};
constexpr Choice kStyles[] = {{"Normal", ObjectStyle::Normal},
                              {"Shadow", ObjectStyle::Shadow},
                              {"Blackout", ObjectStyle::Blackout},
                              {"Shadow Blackout", ObjectStyle::ShadowBlackout}};
constexpr Choice kShadowCorners[] = {{"Straight", ShadowType::Straight},
                                     {"Rounded", ShadowType::Rounded},
                                     {"Pointed", ShadowType::Pointed}};

}  // namespace

AppearanceSection::AppearanceSection(CRV_VexoWorkspaceUI& workspace)
    : PropertySection(kTemplate, workspace) {}

bool AppearanceSection::OnInitDialog() {
    Bind(fill_, kFill, [this] {
        const auto type = fill_.GetValue<FillType>();
        type == FillType::Pattern ? ChoosePattern() : ChangeFill(type, {});
    });
    // A colour that wasn't chosen after all leaves objects that differ as they are.
    Bind(fill_button_, kFillButton, [this] {
        if (!fill_button_.IsMixed()) ChangeFill(FillType::Color, fill_button_.GetColor());
    });
    Bind(stroke_, kStroke, [this] { ChangeStroke(stroke_.GetValue<StrokeType>(), {}); });
    Bind(stroke_button_, kStrokeButton, [this] {
        if (!stroke_button_.IsMixed()) ChangeStroke(StrokeType::Color, stroke_button_.GetColor());
    });
    fill_button_.pattern_event.AddListener([this](auto*) { ChoosePattern(); });
    stroke_button_.pen_event.AddListener([this](auto*) { ChoosePen(); });
    Bind(line_style_, kLineStyle, [this] { ChooseLineStyle(); });

    Bind(cut_type_, kCutType, [this] {
        if (!SelectionGatherTextStyle(GetSelection()).empty())
            workspace_.document.appearance.text_is_drawn =
                cut_type_.GetValue<CutDrawType>() == CutDrawType::Draw;
        ChangeObjects("Cut Type", [this](CRV_VexoSelection& selection) {
            SelectionSetCutDrawType(selection, cut_type_.GetValue<CutDrawType>());
        });
    });
    Bind(style_, kStyle, [this] {
        ChangeOutlines("Style", [this](CRV_VexoSelection& selection) {
            SelectionSetStyle(selection, style_.GetValue<ObjectStyle>(), true);
        });
    });
    Bind(corners_, kCorners, [this] {
        ChangeOutlines("Corners", [this](CRV_VexoSelection& selection) {
            SelectionSetShadowType(selection, corners_.GetValue<ShadowType>());
        });
    });
    BindLength(shadow_size_, kShadowSize, {0, kLargestShadow}, [this](double inches) {
        ChangeOutlines("Shadow Size", [inches](CRV_VexoSelection& selection) {
            SelectionSetShadowLength(selection, inches);
        });
    });
    Bind(weld_, kWeld, [this] {
        ChangeObjects("Weld", [this](CRV_VexoSelection& selection) {
            SelectionSetWeld(selection, weld_.IsChecked());
        });
    });

    fill_.SetChoices(kFills);
    stroke_.SetChoices(kStrokes);
    cut_type_.SetChoices(kCutTypes);
    style_.SetChoices(kStyles);
    corners_.SetChoices(kShadowCorners);
    return true;
}

// ---- what shows

void AppearanceSection::ShowValues() {
    CRV_VexoSelection& selection = GetSelection();
    ShowFill();
    ShowStroke();
    const CRV_VexoLineStyle* line = nullptr;
    const ValueAnswer lines = SelectionGetLineStyle(selection, line);
    line_style_.ShowStyle(lines, line);
    CutDrawType cut_type = CutDrawType::Cut;
    const ValueAnswer cut_types = SelectionGetCutDrawType(selection, cut_type);
    cut_type_.ShowValue(cut_types, cut_type);
    ShowShadow();
    bool weld = false;
    const ValueAnswer welds = SelectionGetWeld(selection, weld);
    ShowCheck(weld_, welds, weld);
    ShowUnits(kUnits);
}

void AppearanceSection::ShowFill() {
    const AppearanceHolder& next = workspace_.document.appearance;
    FillType type = next.fill_type;
    ObjectColor color = next.fill_color;
    ValueAnswer types = ValueAnswer::Common, colors = ValueAnswer::Common;
    const CRV_VexoObject* const sample =
        workspace_.sample.stroke ? nullptr : workspace_.sample.object;
    if (sample) {
        types = sample->GetFillType(type);
        colors = sample->GetFillColor(color);
    } else if (HasSelection()) {
        types = SelectionGetFillType(GetSelection(), type);
        colors = SelectionGetFillColor(GetSelection(), color);
    }
    fill_.ShowValue(types, type);
    if (types == ValueAnswer::Common && type == FillType::Pattern) {
        ShowPattern(sample);
    } else if (types == ValueAnswer::Common && type == FillType::None) {
        fill_button_.SetNone(false);
    } else {
        fill_button_.SetColor(color, types != ValueAnswer::Common || colors != ValueAnswer::Common);
    }
}

void AppearanceSection::ShowPattern(const CRV_VexoObject* sample) {
    CRV_VexoPatternFill fill;
    bool differs = false;
    if (!sample) {
        SelectionGetPatternFill(GetSelection(), fill, differs);
    } else if (const CRV_VexoPatternFill* const source = sample->GetPatternFillSource()) {
        fill = *source;
    }
    const std::string& path = fill.picture.thumbnail_path;
    if (fill_button_.GetMode() == FillButtonMode::Pattern && path == shown_pattern_ &&
        differs == fill_button_.IsMixed())
        return;
    CRV_Image picture;
    if (!SidePictureLoadThumbnail(fill.picture, picture)) return fill_button_.SetNone(false);
    fill_button_.SetPatternImage(picture, differs);
    shown_pattern_ = path;
}

void AppearanceSection::ShowStroke() {
    const AppearanceHolder& next = workspace_.document.appearance;
    StrokeType type = next.stroke_type;
    ObjectColor color = next.stroke_color;
    const CRV_VexoStrokePen* pen = next.stroke_pen ? &*next.stroke_pen : nullptr;
    ValueAnswer types = ValueAnswer::Common, values = ValueAnswer::Common;
    const CRV_VexoObject* const sample =
        workspace_.sample.stroke ? workspace_.sample.object : nullptr;
    if (sample) {
        types = sample->GetStrokeType(type);
        values = sample->GetStrokeColor(color);
        if (type == StrokeType::Pen) values = sample->GetStrokePen(pen);
    } else if (HasSelection()) {
        types = SelectionGetStrokeType(GetSelection(), type);
        values = SelectionGetStrokeColor(GetSelection(), color);
        if (type == StrokeType::Pen) values = SelectionGetStrokePen(GetSelection(), pen);
    }
    stroke_.ShowValue(types, type);
    const bool differs = types != ValueAnswer::Common || values != ValueAnswer::Common;
    if (types == ValueAnswer::Common && type == StrokeType::None) {
        stroke_button_.SetNone(false);
    } else if (types == ValueAnswer::Common && type == StrokeType::Pen) {
        CRV_VexoStrokePen missing;  // this computer lacks it
        missing.color = color;
        stroke_button_.SetPen(pen ? *pen : missing, differs);
    } else {
        stroke_button_.SetColor(color, differs);
    }
}

void AppearanceSection::ShowShadow() {
    const CRV_VexoSelection& selection = GetSelection();
    ObjectStyle style = ObjectStyle::Normal;
    const ValueAnswer styles = SelectionGetStyle(selection, style);
    style_.ShowValue(styles, style);

    const bool has_shadow = styles == ValueAnswer::Differs || HasShadow(style);
    ShadowType corners = ShadowType::Rounded;
    const ValueAnswer types = SelectionGetShadowType(selection, corners);
    corners_.ShowValue(has_shadow ? types : ValueAnswer::Nothing, corners);
    double inches = 0;
    const ValueAnswer sizes = SelectionGetShadowLength(selection, inches);
    ShowLength(shadow_size_, has_shadow ? sizes : ValueAnswer::Nothing, inches);
}

// ---- what the user chooses

void AppearanceSection::ChangeOutlines(
    const char* label, const std::function<void(CRV_VexoSelection& selection)>& change) {
    ChangeObjects(label, [&](CRV_VexoSelection& selection) {
        const WaitCursor wait;
        change(selection);
    });
}

void AppearanceSection::ChangeFill(FillType type, std::optional<ObjectColor> color) {
    AppearanceHolder& next = workspace_.document.appearance;
    next.fill_type = type;
    if (color) next.fill_color = *color;
    if (!HasSelection()) return ShowValues();
    ChangeObjects("Fill", [&](CRV_VexoSelection& selection) {
        if (color) SelectionSetFillColor(selection, *color);
        SelectionSetFillType(selection, type);
    });
}

void AppearanceSection::ChangeStroke(StrokeType type, std::optional<ObjectColor> color) {
    AppearanceHolder& next = workspace_.document.appearance;
    next.stroke_type = type;
    if (color) next.stroke_color = *color;
    if (type == StrokeType::Pen && !next.stroke_pen && GetPenLibrary())
        SetStrokePenCopy(next, PenLibraryFindNearestPen(*GetPenLibrary(), next.stroke_color));
    if (!HasSelection()) return ShowValues();
    ChangeObjects("Stroke", [&](CRV_VexoSelection& selection) {
        if (color) SelectionSetStrokeColor(selection, *color);
        SelectionSetStrokeType(selection, type);
    });
}

void AppearanceSection::ChoosePattern() {
    const DocumentRevision before = workspace_.undo.GetRevision();
    if (HasSelection()) WorkspaceChoosePattern(workspace_);
    if (workspace_.undo.GetRevision() != before) {
        CRV_VexoPatternFill fill;
        bool differs = false;
        SelectionGetPatternFill(GetSelection(), fill, differs);
        workspace_.document.appearance.fill_type = FillType::Pattern;
        SetFillPatternCopy(workspace_.document.appearance, &fill);
    }
    ShowValues();
}

void AppearanceSection::ChoosePen() {
    CRV_VexoPenLibrary* const library = GetPenLibrary();
    if (!library) return;
    AppearanceHolder& next = workspace_.document.appearance;
    const CRV_VexoStrokePen* pen = next.stroke_pen ? &*next.stroke_pen : nullptr;
    if (HasSelection() && SelectionGetStrokePen(GetSelection(), pen) != ValueAnswer::Common)
        pen = nullptr;
    CRV_VexoPenColorDialog dialog(*library, pen);
    if (!dialog.Ask(window_) || !dialog.GetPen()) return ShowValues();
    SetStrokePenCopy(next, dialog.GetPen());
    if (!HasSelection()) return ShowValues();
    ChangeObjects("Stroke Pen", [&](CRV_VexoSelection& selection) {
        SelectionSetStrokePen(selection, dialog.GetPen());
    });
}

void AppearanceSection::ChooseLineStyle() {
    const CRV_VexoLineStyle* style = line_style_.GetStyle();
    if (line_style_.IsCustomChosen()) {
        SelectionGetLineStyle(GetSelection(), style);
        CRV_VexoEditLineStyleDialog dialog(style, workspace_.document.units);
        if (!dialog.Ask(window_)) return ShowValues();
        style = dialog.GetStyle();
    }
    ChangeObjects("Line Style", [style](CRV_VexoSelection& selection) {
        SelectionSetLineStyle(selection, style);
    });
}
