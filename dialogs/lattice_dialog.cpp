#include "dialogs/lattice_dialog.h"

#include "document/object/object.h"
#include "geometry/lattice.h"

namespace {

constexpr int kPreview = 3461;
constexpr int kDirections = 3462;
constexpr int kInvert = 3467;

struct Number {
    int id;
    double CRV_VexoLatticeSettings::*value;
    EditKind kind;
};
constexpr Number kNumbers[] = {
    {3463, &CRV_VexoLatticeSettings::w, EditKind::Decimal},
    {3464, &CRV_VexoLatticeSettings::g, EditKind::Decimal},
    {3465, &CRV_VexoLatticeSettings::a, EditKind::SignedDecimal},
    {3466, &CRV_VexoLatticeSettings::r, EditKind::SignedDecimal},
};

struct Direction {
    const char* text;
    bool horizontal, vertical;
};
constexpr Direction kDirectionItems[] = {
    {"Both Directions", true, true}, {"Horizontal", true, false}, {"Vertical", false, true}};

}  // namespace

CRV_VexoLatticeDialog::CRV_VexoLatticeDialog(const CRV_VexoObject& sample,
                                             const CRV_VexoLatticeSettings& settings)
    : sample_(sample), settings_(settings) {}

CRV_VexoLatticeDialog::~CRV_VexoLatticeDialog() = default;

bool CRV_VexoLatticeDialog::OnInitDialog() {
    preview_.Attach(kPreview, window_);
    directions_.Attach(kDirections, window_);
    for (const Direction& direction : kDirectionItems) {
        const int item = directions_.AddItem(direction.text);
        if (direction.horizontal == settings_.horizontal &&
            direction.vertical == settings_.vertical)
            directions_.SelectItem(item);
    }
    for (std::size_t i = 0; i < numbers_.size(); ++i) {
        numbers_[i].Attach(kNumbers[i].id, window_);
        numbers_[i].SetKind(kNumbers[i].kind);
        numbers_[i].SetDoubleText(2, settings_.*kNumbers[i].value);
    }
    invert_.Attach(kInvert, window_);
    invert_.SetChecked(settings_.i);
    ShowLattice();
    return true;
}

bool CRV_VexoLatticeDialog::ReadSettings() {
    for (std::size_t i = 0; i < numbers_.size(); ++i)
        settings_.*kNumbers[i].value = numbers_[i].GetDoubleValue();
    const int item = directions_.GetSelectedItem();
    if (item >= 0) {
        settings_.horizontal = kDirectionItems[item].horizontal;
        settings_.vertical = kDirectionItems[item].vertical;
    }
    settings_.i = invert_.IsChecked();
    return settings_.w > 0 && settings_.g > 0;
}

void CRV_VexoLatticeDialog::ShowLattice() {
    std::vector<CRV_VexoObject*> shown;
    preview_.SetContent(nullptr, 0);
    lattice_ = ReadSettings() ? LatticeApplyToObject(settings_, sample_) : nullptr;
    if (lattice_) shown.push_back(lattice_.get());
    preview_.SetContent(&shown, 0);
}

bool CRV_VexoLatticeDialog::OnCommand(int command, const DialogMessage& message) {
    if (command == kInvert || (command == kDirections && HIWORD(message.wParam) == CBN_SELCHANGE)) {
        ShowLattice();
        return true;
    }
    return CRV_OkCancelDialog::OnCommand(command, message);
}

bool CRV_VexoLatticeDialog::OnUserMessage(WPARAM, LPARAM) {
    ShowLattice();
    return true;
}

bool CRV_VexoLatticeDialog::Accept() {
    return ReadSettings();
}
