#include "panels/properties/position_section.h"

#include <algorithm>

#include "document/page/page.h"
#include "document/page/selection.h"
#include "document/page/selection_style.h"
#include "toolkit/desktop/message_boxes.h"
#include "workspace/commands/transform_commands.h"

namespace {

constexpr int kTemplate = 251;
constexpr int kX = 3501, kY = 3502, kWidth = 3503, kHeight = 3504;
constexpr int kTitle[] = {3511};
constexpr int kKeepProportions = 3505, kRotateType = 3506, kAngle = 3507;
constexpr int kFirstAlignButton = 3591;

constexpr double kFarthest = 1000;    // inches, more than any mat has
constexpr double kLeastSize = 0.005;  // anything smaller is no size

constexpr double kFullTurn = 360;

constexpr Choice kRotateTypes[] = {{"Rotate", RotateType::Angle}, {"Skew", RotateType::Skew}};

struct Alignment {
    const char* label;
    void (*align)(CRV_VexoSelection& selection, const AlignRect& rect);
};
constexpr Alignment kAlignments[] = {
    {"Align Left", SelectionAlignLeft},     {"Align Center", SelectionAlignCentre},
    {"Align Right", SelectionAlignRight},   {"Align Top", SelectionAlignTop},
    {"Align Middle", SelectionAlignMiddle}, {"Align Bottom", SelectionAlignBottom}};

// The box around the selected objects, in inches.
struct Box {
    explicit Box(const CRV_VexoSelection& selection) {
        if (selection.Objects().empty()) return;
        SelectionGetPosition(selection, x, y);
        SelectionGetSize(selection, width, height);
    }
    double x = 0, y = 0, width = 0, height = 0;
};

// The largest objects, such as the cards of a column. A long name may be larger than the card that
// it lies on.
CRV_VexoSelection FindCards(const ObjectList& objects) {
    constexpr double kAlike = 0.99;
    const auto area = [](const CRV_VexoObject* object) {
        return object->GetWidth() * object->GetHeight();
    };
    ObjectList cards = objects;
    std::erase_if(cards, [&](CRV_VexoObject* name) {
        return name->AsText() && std::ranges::any_of(objects, [&](CRV_VexoObject* card) {
                   return !card->AsText() && ObjectLiesOn(*name, *card);
               });
    });
    double most = 0;
    for (const CRV_VexoObject* const card : cards) most = std::max(most, area(card));
    CRV_VexoSelection largest;
    for (CRV_VexoObject* const card : cards)
        if (area(card) >= kAlike * most) largest.Append(*card);
    return largest;
}

}  // namespace

PositionSection::PositionSection(CRV_VexoWorkspaceUI& workspace)
    : PropertySection(kTemplate, workspace) {}

bool PositionSection::OnInitDialog() {
    // Of place and size only the typed side changes; the rest is what the selection has.
    BindLength(x_, kX, {-kFarthest, kFarthest}, [this](double x) {
        Transform("Move Object", [x](CRV_VexoSelection& selection) {
            SelectionMoveTo(selection, x, Box(selection).y);
        });
    });
    BindLength(y_, kY, {-kFarthest, kFarthest}, [this](double y) {
        Transform("Move Object",
                  [y](CRV_VexoSelection& selection) { SelectionSetY(selection, y); });
    });
    BindLength(width_, kWidth, {kLeastSize, kFarthest}, [this](double width) {
        Transform("Scale Object", [width](CRV_VexoSelection& selection) {
            const Box box(selection);
            SelectionSetSize(selection, SelectionGetKeepAspectRatio(selection), width, box.height);
            SelectionMoveTo(selection, box.x, box.y);
        });
    });
    BindLength(height_, kHeight, {kLeastSize, kFarthest}, [this](double height) {
        Transform("Scale Object", [height](CRV_VexoSelection& selection) {
            const Box box(selection);
            SelectionSetSize(selection, SelectionGetKeepAspectRatio(selection), box.width, height);
            SelectionMoveTo(selection, box.x, box.y);
        });
    });
    Bind(keep_proportions_, kKeepProportions, [this] {
        ChangeObjects("Keep Proportions", [this](CRV_VexoSelection& selection) {
            SelectionSetKeepAspectRatio(selection, keep_proportions_.IsChecked());
        });
    });

    Bind(rotate_type_, kRotateType, [this] {
        ChangeObjects("Rotate or Skew", [this](CRV_VexoSelection& selection) {
            SelectionSetRotateType(selection, rotate_type_.GetValue<RotateType>());
        });
    });
    rotate_type_.SetChoices(kRotateTypes);
    // Clockwise, as the status bar counts during a turn.
    BindNumber(angle_, kAngle, EditKind::SignedDecimal, {-kFullTurn, kFullTurn},
               [this](double degrees) {
                   Transform("Rotate Object", [degrees](CRV_VexoSelection& selection) {
                       if (degrees != 0) SelectionTurn(selection, -degrees);
                   });
               });
    for (std::size_t i = 0; i < align_buttons_.size(); ++i) {
        const Alignment& alignment = kAlignments[i];
        Bind(align_buttons_[i], kFirstAlignButton + static_cast<int>(i),
             [this, &alignment] { Align(alignment.align, alignment.label); });
    }
    return true;
}

// One object goes to the edges of the material, several to those of the box around them. They are
// centred on the largest: cards stay where they are under names that stick out.
void PositionSection::Align(void (*align)(CRV_VexoSelection& selection, const AlignRect& rect),
                            const char* label) {
    const CRV_Bounds material = DocumentGetMaterialPlace(workspace_.document);
    const bool centres = align == SelectionAlignCentre || align == SelectionAlignMiddle;
    Transform(label, [&](CRV_VexoSelection& selection) {
        const Box box(centres ? FindCards(selection.Objects()) : selection);
        AlignRect rect{box.x, box.y, box.x + box.width, box.y + box.height};
        if (selection.Objects().size() == 1)
            rect = {material.min_x, material.min_y, material.max_x, material.max_y};
        align(selection, rect);
    });
}

void PositionSection::Transform(const char* label,
                                const std::function<void(CRV_VexoSelection& selection)>& change) {
    ChangePage(label, [&](CRV_VexoPage& page) {
        if (!TransformSelection(page, change)) Beep();
    });
}

void PositionSection::ShowPlace() {
    const ValueAnswer answer = HasSelection() ? ValueAnswer::Common : ValueAnswer::Nothing;
    const Box box(GetSelection());
    ShowLength(x_, answer, box.x);
    ShowLength(y_, answer, box.y);
    // A line has no breadth that could grow.
    ShowLength(width_, answer, box.width, box.width > 0);
    ShowLength(height_, answer, box.height, box.height > 0);
}

void PositionSection::ShowValues() {
    ShowPlace();
    CRV_VexoSelection& selection = GetSelection();
    const ValueAnswer answer = HasSelection() ? ValueAnswer::Common : ValueAnswer::Nothing;
    const bool keeps = SelectionGetKeepAspectRatio(selection);
    ShowCheck(keep_proportions_, selection.mixed ? ValueAnswer::Differs : answer, keeps);
    RotateType type = SelectionGetRotateType(selection);
    rotate_type_.ShowValue(type == RotateType::Mixed ? ValueAnswer::Differs : answer, type);
    ShowNumber(angle_, answer, "0");
    for (CRV_Control& button : align_buttons_) EnableField(button, HasSelection());
    ShowUnits(kTitle, "Position and Size (", ")");
}
