/*
 * Builds a machine from separate drawings and paints it behind and in front of the mat.
 * MakeMachinePicture looks up the view in kMachines; the picture then loads its parts and hands
 * itself to that row's assemble function. This measures the parts, stretches rail and base to suit
 * the mat, places everything as for a vertical mat, sets the margins, and turns the whole by a
 * quarter for the other orientation. Parts without a drawing stay null and are passed over.
 */
#include "cutdialogs/machine_picture.h"

#include <array>
#include <cmath>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/project/document.h"
#include "fileio/svg/svg_importer.h"
#include "platform/system/resources.h"

namespace {

// The order is that of the numbers in Machine::drawings, and PartCount sizes the arrays.
enum Part : std::size_t { Left, Right, Rail, Base, Carriage, Arm, PartCount };

constexpr std::uint32_t kSolid = DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers;
// Without Stroke, so translucent parts are drawn without their outlines.
constexpr std::uint32_t kClear =
    DrawFlags::Fill | DrawFlags::GroupMembers | DrawFlags::TranslucentFill;

// How a machine is built, and what of it lets the mat show through.
struct Machine {
    MachineView view;
    std::array<int, PartCount> drawings;  // their numbers in the resources; 0 for none
    void (*assemble)(class MachinePicture& picture, const CRV_VexoDocument& document);
    // Painted in this order, so a later part covers an earlier one; opacity goes by the same
    // index. Base is left to DrawBack.
    std::array<Part, 5> front;
    std::array<double, 5> opacity;  // 0 for solid parts
    bool turns_objects = false;
};

class MachinePicture : public CRV_VexoControlCutPreview_Cutter {
public:
    MachinePicture(const Machine& machine, const CRV_VexoDocument& document) : machine_(machine) {
        turns_objects = machine.turns_objects;
        const UncountedEdits assembling;
        // The assemble function works from the sizes of the parts, so they are all loaded first.
        for (std::size_t part = 0; part < PartCount; ++part) Load(static_cast<Part>(part));
        machine.assemble(*this, document);
    }

    void DrawBack(CRV_DrawSurface& surface) const override { Draw(surface, Base, 0); }
    void DrawFront(CRV_DrawSurface& surface) const override {
        for (std::size_t i = 0; i < machine_.front.size(); ++i)
            Draw(surface, machine_.front[i], machine_.opacity[i]);
    }

    // ---- for the assembling; inches

    // Of a part that can't be read: nothing.
    [[nodiscard]] CRV_Point SizeOf(Part part) const {
        return parts_[part] ? parts_[part]->GetSize() : CRV_Point();
    }
    void Put(Part part, double x, double y) {
        if (parts_[part]) parts_[part]->SetPosition(x, y);
    }
    // Only its width changes.
    void Stretch(Part part, double width) {
        if (!parts_[part]) return;
        // The place is put back after the change of size, so that the part stays where it was
        // whatever SetSize does to its corner.
        const CRV_Point place = parts_[part]->GetPosition();
        parts_[part]->keep_aspect_ratio = false;
        parts_[part]->SetSize(width, parts_[part]->GetHeight());
        parts_[part]->SetPosition(place.x, place.y);
    }
    // Turned by a quarter, the right end up; then with its corner there.
    void TurnAndMoveTo(double x, double y) {
        const CRV_Bounds box = Box();
        for (const auto& part : parts_) {
            if (!part) continue;
            // One centre for all parts keeps them together. A box of 10 by 2 around (5, 1) becomes
            // one of 2 by 10 that begins at (4, -4), which is why MoveTo measures again.
            part->SetRotationCenter((box.min_x + box.max_x) / 2, (box.min_y + box.max_y) / 2);
            part->RotateSkew(90, 90);
        }
        MoveTo(x, y);
    }
    void MoveTo(double x, double y) {
        const CRV_Bounds box = Box();
        for (const auto& part : parts_)
            if (part) part->Translate(x - box.min_x, y - box.min_y);
    }

private:
    void Load(Part part) {
        const auto drawing = FindResource("SVGZ", machine_.drawings[part]);
        if (drawing.empty()) return;
        parts_[part] = CRV_VexoObjectImporterSvg().ImportBuffer(
            {reinterpret_cast<const char*>(drawing.data()), drawing.size()},
            ImportFlags::PixelsAre72);
    }

    [[nodiscard]] CRV_Bounds Box() const {
        CRV_Bounds box = EmptyBounds;
        for (const auto& part : parts_) {
            if (!part) continue;
            const CRV_Point corner = part->GetPosition(), far = corner + part->GetSize();
            BoundsExtend(box, {corner.x, corner.y, far.x, far.y});
        }
        return box;
    }

    void Draw(CRV_DrawSurface& surface, Part part, double opacity) const {
        if (!parts_[part]) return;
        // The alpha lies outside this class, so it is put back for whatever is painted next.
        const double usual = std::exchange(TranslucentFillAlpha, opacity);
        parts_[part]->Draw(surface, opacity > 0 ? kClear : kSolid);
        TranslucentFillAlpha = usual;
    }

    // Refers to a row of kMachines, which lasts as long as the program.
    const Machine& machine_;
    std::array<std::unique_ptr<CRV_VexoObject>, PartCount> parts_;
};

bool Stands(const CRV_VexoDocument& document) {
    return document.orientation == MatOrientation::Vertical;
}

// A rail between two blocks, as long as the mat asks for, with the carriage near its right end.
void AssembleRail(MachinePicture& picture, const CRV_VexoDocument& document, double from_end) {
    const SizeInches mat = DocumentGetMatSize(document);
    // Whole feet, counted in inches: a height of 12 gives 12 and a rail of 13, while 13 gives
    // trunc(24 / 12) * 12 = 24 and a rail of 25. A height below 1 gives 0, and the rail gets 13 as
    // well.
    const double feet = std::trunc((mat.height + 11) / 12) * 12;
    const double length = feet < 9 ? 13 : feet + 1;
    const double start = picture.SizeOf(Left).x, end = start + length;
    picture.Stretch(Rail, length);
    picture.Stretch(Base, length);
    const CRV_Point rail = picture.SizeOf(Rail), carriage = picture.SizeOf(Carriage);
    picture.Put(Left, 0, 0);
    picture.Put(Rail, start, 0);
    picture.Put(Right, end, 0);
    picture.Put(Base, start, 0);
    picture.Put(Carriage, end - carriage.x - from_end, (rail.y - carriage.y) / 2);
    if (Stands(document)) {
        picture.MoveTo(0, mat.width - rail.y);
        // The mat ends at the right block, and what the rail has over stays on the left: a height
        // of 24 with a rail of 25 leaves 1 inch after the left block.
        picture.left_margin = end - mat.height;
    } else {
        // After the turn the right block is on top, and its width is the height that the mat has
        // to leave free.
        picture.top_margin = picture.SizeOf(Right).x;
        picture.TurnAndMoveTo(mat.width - rail.y, 0);
    }
}

void AssembleSilverBullet(MachinePicture& picture, const CRV_VexoDocument& document) {
    AssembleRail(picture, document, 0);
}

void AssembleGazelle(MachinePicture& picture, const CRV_VexoDocument& document) {
    AssembleRail(picture, document, 2);
}

void AssembleEcraft(MachinePicture& picture, const CRV_VexoDocument& document) {
    const SizeInches mat = DocumentGetMatSizeOriented(document);
    const double across = Stands(document) ? mat.width : mat.height;
    picture.Stretch(Rail, across);
    picture.Stretch(Base, across);
    const double start = picture.SizeOf(Left).x, end = start + across;
    const CRV_Point rail = picture.SizeOf(Rail), carriage = picture.SizeOf(Carriage);
    // The carriage hangs below the rail, and its lower edge meets the mat's: a mat of 12, a rail
    // of 2 and a carriage of 1 give 9.
    const double top = (Stands(document) ? mat.height : mat.width) - rail.y - carriage.y;
    picture.Put(Left, 0, top);
    picture.Put(Rail, start, top);
    picture.Put(Base, start, top);
    picture.Put(Right, end, top);
    picture.Put(Carriage, end - carriage.x, top + rail.y);
    if (Stands(document)) {
        picture.left_margin = start;
    } else {
        picture.top_margin = picture.SizeOf(Right).x;
        picture.TurnAndMoveTo(top, 0);
    }
}

void AssemblePazzles(MachinePicture& picture, const CRV_VexoDocument& document) {
    const SizeInches mat = DocumentGetMatSize(document);
    // The mat lies between the left block and the arm.
    const CRV_Point arm = picture.SizeOf(Arm), carriage = picture.SizeOf(Carriage);
    // The rail spans the arm, too. With a left block of 3, a mat of 12 and an arm of 1 it runs
    // from 3 to 16, the arm from 15 to 16, and the mat from 3 to 15.
    const double length = mat.height + arm.x;
    picture.Stretch(Rail, length);
    picture.Stretch(Base, length);
    const double start = picture.SizeOf(Left).x, end = start + length;
    const double below = picture.SizeOf(Rail).y;
    picture.Put(Left, 0, 0);
    picture.Put(Rail, start, 0);
    picture.Put(Right, end, 0);
    picture.Put(Base, start, below);
    picture.Put(Arm, end - arm.x, below);
    picture.Put(Carriage, end - carriage.x, (below - carriage.y) / 2);
    if (Stands(document)) {
        picture.left_margin = start;
        picture.top_margin = below;
    } else {
        picture.left_margin = below;
        picture.top_margin = picture.SizeOf(Right).x + arm.x;
        picture.TurnAndMoveTo(0, 0);
    }
}

constexpr Machine kMachines[] = {
    {MachineView::SilverBullet,
     {547, 548, 549, 545, 546, 0},
     AssembleSilverBullet,
     {Left, Right, Rail, Carriage, Arm},
     {0.4, 0.4, 0.4, 0.4, 0.4}},
    {MachineView::Gazelle,
     {560, 561, 562, 558, 559, 0},
     AssembleGazelle,
     {Left, Right, Rail, Carriage, Arm},
     {0, 0, 0.5, 0.4, 0}},
    {MachineView::ECraft,
     {577, 578, 579, 580, 581, 0},
     AssembleEcraft,
     {Left, Right, Rail, Carriage, Arm},
     {0, 0, 0.3, 0.3, 0},
     true},
    {MachineView::Pazzles,
     {542, 543, 544, 540, 541, 539},
     AssemblePazzles,
     {Left, Rail, Right, Carriage, Arm},
     {0, 0, 0, 0, 0}},
};

}  // namespace

std::unique_ptr<CRV_VexoControlCutPreview_Cutter> MakeMachinePicture(
    MachineView view, const CRV_VexoDocument& document) {
    for (const Machine& machine : kMachines)
        if (machine.view == view) return std::make_unique<MachinePicture>(machine, document);
    return nullptr;
}
