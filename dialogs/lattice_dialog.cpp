#include "dialogs/lattice_dialog.h"

#include "document/object/object.h"
#include "geometry/lattice.h"

namespace {

constexpr int kPreview = 3461;
constexpr int kDirectionList = 3462;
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
constexpr Direction kDirections[] = {
    {"Both Directions", true, true}, {"Horizontal", true, false}, {"Vertical", false, true}};

}  // namespace

CRV_VexoLatticeDialog::CRV_VexoLatticeDialog(const CRV_VexoObject& sample,
                                             const CRV_VexoLatticeSettings& settings)
    : CRV_OkCancelDialog(kTemplate), sample_(sample), settings_(settings) {}

CRV_VexoLatticeDialog::~CRV_VexoLatticeDialog() = default;

bool CRV_VexoLatticeDialog::OnInitDialog() {
    const Action show = [this] { ShowLattice(); };
    std::vector<std::string> directions;
    for (const Direction& direction : kDirections) {
        if (direction.horizontal == settings_.horizontal &&
            direction.vertical == settings_.vertical)
            direction_ = static_cast<int>(directions.size());
        directions.emplace_back(direction.text);
    }
    Bind(preview_, kPreview);
    Bind(kDirectionList, direction_, directions, show);
    for (const Number& number : kNumbers)
        Bind(number.id, settings_.*number.value, number.kind, show);
    Bind(kInvert, settings_.i, show);
    ShowLattice();
    return true;
}

bool CRV_VexoLatticeDialog::Accept() {
    if (direction_ >= 0) {
        settings_.horizontal = kDirections[direction_].horizontal;
        settings_.vertical = kDirections[direction_].vertical;
    }
    return settings_.w > 0 && settings_.g > 0;
}

void CRV_VexoLatticeDialog::ShowLattice() {
    std::vector<CRV_VexoObject*> shown;
    preview_.SetContent(nullptr, 0);
    TakeValues();
    lattice_ = Accept() ? LatticeApplyToObject(settings_, sample_) : nullptr;
    if (lattice_) shown.push_back(lattice_.get());
    preview_.SetContent(&shown, 0);
}
