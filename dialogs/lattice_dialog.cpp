/*
 * Lets the user set the strips of a lattice and tries them on copies of the objects. After a pause
 * ShowEffect reads the direction, drops the old results and has AddLattice fill lattices_, which
 * preview_ then shows. The given objects are only read; the results belong to the dialog. Accept
 * reads the direction once more, as GetSettings depends on it.
 */
#include "dialogs/lattice_dialog.h"

#include "document/object/shape_object.h"
#include "geometry/lattice.h"

namespace {

constexpr int kPreview = 3461;
constexpr int kDirectionList = 3462;
constexpr int kInvert = 3467;

constexpr int kWidth = 3463, kWidthUnit = 3468, kGap = 3464, kGapUnit = 3469;
constexpr int kAngle = 3465, kRotation = 3466;

struct Direction {
    const char* text;
    bool horizontal, vertical;
};
constexpr Direction kDirections[] = {{"Both Directions", true, true},
                                     {"Horizontal", true, false},
                                     {"Vertical", false, true},
                                     {"None", false, false}};

}  // namespace

CRV_VexoLatticeDialog::CRV_VexoLatticeDialog(const std::vector<CRV_VexoObject*>& objects,
                                             const CRV_VexoLatticeSettings& settings,
                                             MatUnits units)
    : LiveDialog(kTemplate), objects_(objects), units_(units), settings_(settings) {}

CRV_VexoLatticeDialog::~CRV_VexoLatticeDialog() = default;

bool CRV_VexoLatticeDialog::OnInitDialog() {
    const Action show = [this] { ShowEffectSoon(); };
    std::vector<std::string> directions;
    for (const Direction& direction : kDirections) {
        // The size of the list so far is the index of this entry: strips that are only horizontal
        // give 1. The table holds all four pairs of flags, so one entry fits.
        if (direction.horizontal == settings_.horizontal &&
            direction.vertical == settings_.vertical)
            direction_ = static_cast<int>(directions.size());
        directions.emplace_back(direction.text);
    }
    Bind(preview_, kPreview);
    Bind(kDirectionList, direction_, directions, show);
    BindLength(kWidth, kWidthUnit, settings_.w, units_);
    BindLength(kGap, kGapUnit, settings_.g, units_);
    Bind(kAngle, settings_.a, EditKind::SignedDecimal);
    Bind(kRotation, settings_.r, EditKind::SignedDecimal);
    Bind(kInvert, settings_.i, show);
    ShowEffectSoon();
    return true;
}

void CRV_VexoLatticeDialog::TakeDirection() {
    // With nothing chosen in the list, the flags stay as they were.
    if (direction_ < 0) return;
    settings_.horizontal = kDirections[direction_].horizontal;
    settings_.vertical = kDirections[direction_].vertical;
}

int CRV_VexoLatticeDialog::FindImpossible() const {
    // Without strips the width and the gap don't matter, so zeros are no obstacle to taking the
    // lattice away.
    if (!HasStrips()) return 0;
    if (!(settings_.w > 0)) return kWidth;
    return settings_.g > 0 ? 0 : kGap;
}

bool CRV_VexoLatticeDialog::Accept() {
    // The pause may still be running, so the choice is taken here, before the base class calls
    // FindImpossible, which looks at the flags.
    TakeDirection();
    return LiveDialog::Accept();
}

void CRV_VexoLatticeDialog::ShowEffect() {
    std::vector<CRV_VexoObject*> shown;
    // The preview lets go of the old lattices before clear deletes them.
    preview_.SetContent(nullptr, 0);
    TakeDirection();
    lattices_.clear();
    if (FindImpossible() == 0)
        for (const CRV_VexoObject* const object : objects_) AddLattice(*object);
    for (const auto& lattice : lattices_) shown.push_back(lattice.get());
    preview_.SetContent(&shown, 0);
}

// Each member of a group gets its own.
void CRV_VexoLatticeDialog::AddLattice(const CRV_VexoObject& object) {
    for (const CRV_VexoObject* const member : object.children) AddLattice(*member);
    if (object.sub_paths.empty()) return;
    // Where it lies on the mat, without the lattice that it has now.
    auto outline = std::make_unique<CRV_VexoObjectShape>();
    ObjectBuildShapeFromPathList(ObjectGetPathList(object, 0), *outline);
    ObjectCopyAppearance(object, *outline);
    outline->UpdateGeometry();
    // Without strips the plain outline is shown. An object for which LatticeApplyToObject returns
    // null is left out.
    if (!HasStrips())
        lattices_.push_back(std::move(outline));
    else if (auto lattice = LatticeApplyToObject(settings_, *outline))
        lattices_.push_back(std::move(lattice));
}
